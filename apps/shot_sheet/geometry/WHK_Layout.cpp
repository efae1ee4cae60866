#include "geometry/WHK_Layout.h"

#include "geometry/Mat.h"

namespace WHK {
LayoutI::~LayoutI() = default;

GMP::Point3DC MovePoint(const GMP::Point3DC& from, double azimuth, double along, double right) {
  const double sine = std::sin(azimuth), cosine = std::cos(azimuth);
  return {from.GetX() + along * sine + right * cosine, from.GetY() + along * cosine - right * sine};
}

void GetDirectionAndDistance(const GMP::Point3DC& to, const GMP::Point3DC& from, double* azimuth, double* distance) {
  const double east = to.GetX() - from.GetX(), north = to.GetY() - from.GetY();
  if (distance) *distance = std::hypot(east, north);
  if (!azimuth) return;
  *azimuth = east == 0 && north == 0 ? GMP::NaN() : std::atan2(east, north);
  MAT::AdjustAngle(*azimuth);
}
}
