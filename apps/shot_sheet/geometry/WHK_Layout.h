#pragma once
#include "base/StringC.h"
#include "brannlib/files/IO_TextRecord.h"
#include "files/WHK_Units.h"
#include "geometry/Types.h"

namespace WHK {
enum GridKindT { GK_Line = 0, GK_Receiver = 1, GK_Source = 2 };

// Numbers may lie between two stakes.
struct StakeNumberS {
  int kind = GK_Line;
  double line = 0, point = 0;
};

// Where the stakes of a survey stand. Places are grid coordinates without a height. "Along" follows the rising point
// numbers; "across" goes to the right of them, in a grid in the direction of the rising line numbers.
class LayoutI {
 public:
  virtual ~LayoutI();
  virtual bool IsGrid() const = 0;
  // False: there is no such number.
  virtual bool GetPosition(const StakeNumberS&, double along, double across, GMP::Point3DC&) const = 0;
  // The number of a place, of the kind that the number has. Across: from the line; a grid has none. False: no stake is
  // near it, as outside of a bend.
  virtual bool Project(const GMP::Point3DC&, StakeNumberS&, double& across) const = 0;
  // The way from one place to another, in metres on the ground, as the stake's line or grid runs.
  virtual bool GetWay(const StakeNumberS&, const GMP::Point3DC& from, const GMP::Point3DC& to, double& along,
                      double& across) const = 0;
  virtual double GetScaleFactor(const StakeNumberS&) const = 0;  // 1 where none applies
  virtual bool GetLimits(int kind, StakeNumberS& first, StakeNumberS& last) const = 0;
};

// A row of the parameter file, nine fields of it.
using LayoutRowT = IO::TextRecordC;
constexpr int LAYOUT_FIELDS = 9;

// ---- In the plane. Azimuths run clockwise from north

GMP::Point3DC MovePoint(const GMP::Point3DC& from, double azimuth, double along, double right);
// NaN for the azimuth between equal places.
void GetDirectionAndDistance(const GMP::Point3DC& to, const GMP::Point3DC& from, double* azimuth, double* distance);
}
