#pragma once
#include "points/SAU_PointCloud.h"

namespace SAU {
inline Point operator+(const Point& a, const Point& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Point operator-(const Point& a, const Point& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Point operator*(double f, const Point& a) { return {f * a.x, f * a.y, f * a.z}; }
inline double Dot(const Point& a, const Point& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Point Cross(const Point& a, const Point& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Point& a) { return std::sqrt(Dot(a, a)); }
inline bool IsFinite(const Point& p) { return std::isfinite(p.x + p.y + p.z); }
}
