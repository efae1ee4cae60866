#pragma once
#include "base/Std.h"

namespace MAT {
enum ResultT {
  // 2, 3: adjustment failed; the geometry does not determine the station
  MAT_Ok = 0,
  MAT_NotConverged = 2,
  MAT_Singular = 3,
  // 6: no solution, or nothing usable in the input
  MAT_NoSolution = 6,
  MAT_OneSolution = 7,
  MAT_TwoSolutions = 8,
  MAT_1DSolution = 9,
  MAT_2DSolution = 10,
  MAT_3DSolution = 11,     // height only; plan only; plan and height
  MAT_TooFewData = 12,     // adjustments only
  MAT_BadInput = 13,       // a distance or azimuth that is not a number
  MAT_SamePoint = 14,      // the two points coincide in plan (1e-4 m)
  MAT_NoCoordSystem = 17,  // conversion impossible: CVT errors 11, 12
  MAT_OutsideProjection = 18,
  MAT_OutsideGeoid = 19,
  MAT_OutsideGridShift = 20,  // CVT errors 21, 61, 71
  MAT_ConversionFailed = 21
};  // any other CVT error
}
