#pragma once
#include "base/Std.h"

namespace MAT {
enum ResultT {
  MAT_Ok = 0,
  MAT_NotConverged = 2,  // an adjustment that finds no end
  MAT_Singular = 3,      // the sights don't determine the station
  MAT_NoSolution = 6,    // or nothing usable in the input
  MAT_OneSolution = 7,
  MAT_TwoSolutions = 8,
  MAT_1DSolution = 9,          // height only
  MAT_2DSolution = 10,         // plan only
  MAT_3DSolution = 11,         // plan and height
  MAT_TooFewData = 12,         // adjustments only
  MAT_BadInput = 13,           // a distance or azimuth that is not a number
  MAT_SamePoint = 14,          // the two points coincide in plan (1e-4 m)
  MAT_NoCoordSystem = 17,      // a position can't be converted: CVT errors 11, 12
  MAT_OutsideProjection = 18,  // 21
  MAT_OutsideGeoid = 19,       // 61
  MAT_OutsideGridShift = 20,   // 71
  MAT_ConversionFailed = 21    // any other CVT error
};
}
