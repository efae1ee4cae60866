#pragma once
#include "design/Nearest.h"

namespace QTN {
using PointT = ZETA::Vector3T;
inline PointT Unit(const PointT& a) {
  const double length = Length(a);
  return length > 0 ? 1 / length * a : PointT{};
}
inline double Get(const PointT& p, int axis) { return axis == 0 ? p.x : axis == 1 ? p.y : p.z; }
inline double GetSquaredDistance(const BoxS& box, const PointT& p) {  // 0 inside
  const auto beside = [](double at, double from, double to) { return std::max({0.0, from - at, at - to}); };
  const PointT d{beside(p.x, box.low.x, box.high.x), beside(p.y, box.low.y, box.high.y),
                 beside(p.z, box.low.z, box.high.z)};
  return Dot(d, d);
}
}
