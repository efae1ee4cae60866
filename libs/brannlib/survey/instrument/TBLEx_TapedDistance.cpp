#include "brannlib/survey/instrument/TBLEx_TapedDistance.h"

#include "app/SystemState.h"
#include "geometry/Mat.h"
#include "measure/Sensor.h"

namespace TBLEx {
double GetGridDistance(double taped, const SDI::PositionC& from) {
  if (TPI::CorrectionsC corrections; !ABL::QuerySystemState()) {
    double inGrid = taped, up = 0;
    corrections.Get();  // a tape needs no instrument
    MAT::ReduceDistance(taped, ZETA::PI / 2, corrections, inGrid, up);
    return inGrid;
  }
  SDI::PositionC end;
  const bool isThere = MAT::PolarPoint(end, from, taped, 0, false, 0, MAT::DK_Ground) == MAT::MAT_2DSolution;
  return isThere ? end.GetOrd1() - from.GetOrd1() : NAN;
}
}
