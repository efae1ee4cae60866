#pragma once
#include "base/Std.h"

namespace ZETA {
struct Vector3T {
  double x = 0, y = 0, z = 0;
};

inline Vector3T operator+(const Vector3T& a, const Vector3T& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline Vector3T operator-(const Vector3T& a, const Vector3T& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline Vector3T operator*(double factor, const Vector3T& a) { return {factor * a.x, factor * a.y, factor * a.z}; }
inline double Dot(const Vector3T& a, const Vector3T& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vector3T Cross(const Vector3T& a, const Vector3T& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
inline double Length(const Vector3T& a) { return std::sqrt(Dot(a, a)); }

struct Vector2T {
  double x, y;
};

inline Vector2T operator+(const Vector2T& a, const Vector2T& b) { return {a.x + b.x, a.y + b.y}; }
inline Vector2T operator-(const Vector2T& a, const Vector2T& b) { return {a.x - b.x, a.y - b.y}; }
inline Vector2T operator*(double factor, const Vector2T& a) { return {factor * a.x, factor * a.y}; }
inline double Dot(const Vector2T& a, const Vector2T& b) { return a.x * b.x + a.y * b.y; }
inline double Cross(const Vector2T& a, const Vector2T& b) { return a.x * b.y - a.y * b.x; }
inline double Length(const Vector2T& a) { return std::hypot(a.x, a.y); }

// what normalising a null vector gives
constexpr Vector3T NULL_DIRECTION3{0, 0, 0};
constexpr Vector2T NULL_DIRECTION2{0, 0};

// 4 x 4, identity by default; rows can be written directly
class Matrix4C {
 public:
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
  Matrix4C Inverse() const;
  Matrix4C operator*(const Matrix4C&) const;
  // Inverse of a singular matrix: all NaN
  Vector3T Apply(const Vector3T&) const;  // divides by the fourth component
};

// (b-a) x (c-a) at unit length; normal.p = k; false on one line
bool PlaneThroughPoints(const Vector3T& a, const Vector3T& b, const Vector3T& c, Vector3T& normal, double& k);
bool InterpolateCurve(const std::vector<Vector3T>& points, double sagitta, int maxPoints, std::vector<Vector3T>& out);
}
