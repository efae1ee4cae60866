#pragma once
#include "gui/Model.h"
#include "job/Points.h"

namespace MMR {
enum class InverseResultT {
  Computed,
  NoPoint,        // From or To is missing
  NothingShared,  // one point has only a height, the other only plan coordinates
  FromNotConverted,
  ToNotConverted
};

// From one point to another, in the grid of the job; radians and metres. What the points do not give stays empty.
struct InverseC {
  std::optional<double> azimuth, trueAzimuth, horizontalDist, deltaEast, deltaNorth, heightDiff, slopeDist;
  std::optional<double> zenith;  // of the line: right angle when level
  bool vertical = false;         // the points lie above one another: there is no azimuth

  // message: number of the host's message when a point cannot be converted, else 0
  static InverseResultT Compute(SDI::PositionC from, SDI::PositionC to, InverseC& out, int& message);
};

class InverseModelC : public GUI::ModelC {
 public:
  struct EndC {
    StringC name;
    ODM::DbTechnicalPointRefC point;
  };
  EndC from, to;
  InverseC result;
  ODM::DbApplicationRefC application;  // record of this run

  InverseResultT Compute(int& message);  // from the two points; the result is empty when it fails
};
}
