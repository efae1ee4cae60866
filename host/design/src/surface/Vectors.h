#pragma once
#include "design/Nearest.h"

namespace QTN {
using PointT = ZETA::Vector3T;
inline PointT operator-(const PointT& a, const PointT& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline PointT operator+(const PointT& a, const PointT& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline PointT operator*(double f, const PointT& a) { return {f * a.x, f * a.y, f * a.z}; }
inline double Dot(const PointT& a, const PointT& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline PointT Cross(const PointT& a, const PointT& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const PointT& a) { return std::sqrt(Dot(a, a)); }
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
