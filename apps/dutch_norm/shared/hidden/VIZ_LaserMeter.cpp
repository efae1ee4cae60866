#include "hidden/VIZ_LaserMeter.h"

namespace VIZ {
double LaserMeterC::GetDistance(bool& isLevel) {
  isLevel = IsInclinationValid();
  std::array<double, 4> edges{};  // by DistanceOriginT
  if (!IsMeasurementValid() || !GetRangeletEDMOffsets(edges[0], edges[1], edges[2], edges[3])) return NAN;
  double distance = GetSlopeDistance() + edges[m_config.DistanceOrigin];
  if (isLevel) distance = std::abs(std::cos(GetInclination()) * distance);
  if (m_config.DistanceOrigin < DO_PoleFront) return distance;
  double left = 0, right = 0;  // the beam runs beside the pole
  GetLateralOffsets(left, right);
  return std::hypot(distance, m_config.IsMeterOnTheLeft ? left : right);
}
}
