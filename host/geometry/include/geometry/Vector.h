#pragma once
#include "base/Std.h"

namespace ZETA {
struct Vector3T {
  double x = 0, y = 0, z = 0;
};

struct Vector2T {
  double x, y;
};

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
