#pragma once
#include "survey/DZH_PointOffModel.h"

namespace DZH {
struct ConstructionT {  // a point on, or at a right angle to, the line through two points
  MeasMethodC::OffsetKindT kind = MeasMethodC::OFF_Prolo;
  SDI::PositionC first, second;  // of any system that the job can convert
  double distance = 0;  // taped metres from the second point on, away from the first, or to the right of the line;
                        // negative: back, or to the left
  int zChoice = Z_None;
};
struct ConstructionFaultT {
  int failedPoint;  // 1 or 2; 0: both together
  int message;      // of the host
};
std::variant<SDI::PositionC, ConstructionFaultT> Construct(ConstructionT);

// What the total station would have read on the point; level and without height when one of both has none.
std::optional<SDI::TPSMeasDataC> ObserveFromStation(const SDI::PositionC&);
}
