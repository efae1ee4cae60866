#include "geometry/Mat.h"
#include "survey/Place.h"

namespace MAT {
bool AdjustAngle(double& angle, double lower, double upper) {
  if (!std::isfinite(angle) || !std::isfinite(lower) || !(upper > lower)) return false;
  if (lower <= angle && angle < upper) return true;
  const double adjusted = angle - TURN * std::floor((angle - lower) / TURN);
  angle = adjusted >= lower && adjusted < upper ? adjusted : lower;
  return true;
}
double SwitchMathSurveyAngle(double angle) {
  double switched = std::numbers::pi / 2 - angle;
  return AdjustAngle(switched) ? switched : GMP::NaN();
}
double AngleDifference(double from, double to) {
  double back = from - to;  // turned round, since the result may be pi but not -pi
  return AdjustAngle(back, -std::numbers::pi, std::numbers::pi) ? -back : GMP::NaN();
}
double MeanDirection(std::span<const double> directions) {
  if (directions.empty()) return GMP::NaN();
  double sum = 0;
  for (const double direction : directions) sum += AngleDifference(directions.front(), direction);
  double mean = directions.front() + sum / double(directions.size());
  return AdjustAngle(mean) ? mean : GMP::NaN();
}
bool AngleAtPoint(const SDI::PositionC& a, const SDI::PositionC& at, const SDI::PositionC& b, double& angle) {
  PlaceT pa, pAt, pb;
  angle = GMP::NaN();
  if (Localise(a, pa) != MAT_Ok || Localise(at, pAt) != MAT_Ok || Localise(b, pb) != MAT_Ok) return false;
  if (!(PlanDistance(pAt, pa) > SAME_PLACE) || !(PlanDistance(pAt, pb) > SAME_PLACE)) return false;
  angle = std::abs(AngleDifference(Azimuth(pAt, pa), Azimuth(pAt, pb)));
  return true;
}
}
