#pragma once
#include "geometry/Vector.h"

namespace GMPEx {
struct CircleFitT {
  double X, Y, Radius;
  double SigmaX, SigmaY, SigmaRadius;  // standard deviations, from the residuals
  std::vector<double> Residuals;       // distance from the centre minus the radius: positive outside
};

// The circle with the least squares of these residuals, in x and y. Exact for three points: residuals 0, deviations
// NaN. False, and nothing changed, with fewer than three points or all of them in a line.
bool FitCircle(std::span<const ZETA::Vector3T>, CircleFitT&);
}
