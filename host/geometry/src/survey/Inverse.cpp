#include "survey/Place.h"

namespace MAT {
ResultT Inverse(double& azimuth, double& zenith, double& slopeDist, double& horizontalDist, double& heightDiff,
                const SDI::PositionC& from, const SDI::PositionC& to, DistanceKindT kind, double instrumentHeight,
                double reflectorHeight) {
  azimuth = zenith = slopeDist = horizontalDist = heightDiff = GMP::NaN();
  PlaceT a, b;
  for (auto [position, place] : {std::pair(&from, &a), std::pair(&to, &b)})
    if (const ResultT result = Localise(*position, *place); result != MAT_Ok) return result;

  heightDiff = b.height - a.height;
  const double up = heightDiff + reflectorHeight - instrumentHeight;  // from the tilting axis to the reflector
  if (!a.HasPlan() || !b.HasPlan()) return MAT_1DSolution;
  horizontalDist = PlanDistance(a, b);
  if (horizontalDist <= SAME_PLACE) {
    horizontalDist = 0;
    slopeDist = std::abs(up);
    zenith = std::isnan(up) ? up : up >= 0 ? 0 : std::numbers::pi;
    return MAT_SamePoint;
  }
  azimuth = Azimuth(a, b);
  if (double factor; kind == DK_Ground) {
    if (const ResultT result = GroundToGrid(a, b, factor); result != MAT_Ok) return result;
    horizontalDist /= factor;
  }
  if (std::isnan(heightDiff)) return MAT_2DSolution;
  slopeDist = std::hypot(horizontalDist, up);
  zenith = std::atan2(horizontalDist, up);
  return MAT_3DSolution;
}

ResultT Inverse(SDI::TPSMeasDataC& out, const SDI::PositionC& from, const SDI::PositionC& to,
                double /* the direction is the one to aim at */, double instrumentHeight, double reflectorHeight) {
  using M = SDI::TPSMeasDataC;
  double azimuth, zenith, slope, horizontal, height;
  const ResultT result =
      Inverse(azimuth, zenith, slope, horizontal, height, from, to, DK_Grid, instrumentHeight, reflectorHeight);
  out = M();
  unsigned valid = 0;
  const auto set = [&](double value, void (M::*setter)(double), unsigned bit) {
    if (std::isnan(value)) return;
    (out.*setter)(value);
    valid |= bit;
  };
  set(azimuth, &M::SetHzAngle, M::V_HzAngle);
  set(zenith, &M::SetVAngle, M::V_VAngle);
  set(slope, &M::SetSlopeDist, M::V_SlopeDist);
  set(horizontal, &M::SetHorizontalDist, M::V_HzDist);
  set(height, &M::SetHeightDiff, M::V_HeightDiff);
  out.SetValidFlags(valid);
  out.SetFaceKind(M::FK_Face1);
  return result;
}
}
