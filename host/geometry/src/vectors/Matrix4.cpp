#include "geometry/Vector.h"

namespace ZETA {
// Gauss-Jordan with row exchange
Matrix4C Matrix4C::Inverse() const {
  constexpr int n = 4;
  Matrix4C a = *this, out;
  double largest = 0;
  for (const auto& row : m)
    for (double v : row) largest = std::max(largest, std::abs(v));
  for (int c = 0; c < n; ++c) {
    int pivot = c;
    for (int r = c + 1; r < n; ++r)
      if (std::abs(a.m[r][c]) > std::abs(a.m[pivot][c])) pivot = r;
    if (!(std::abs(a.m[pivot][c]) > 1e-14 * largest)) {
      for (auto& row : out.m) std::fill(std::begin(row), std::end(row), std::numeric_limits<double>::quiet_NaN());
      return out;
    }
    std::swap(a.m[c], a.m[pivot]);
    std::swap(out.m[c], out.m[pivot]);
    const double p = a.m[c][c];
    for (int k = 0; k < n; ++k) a.m[c][k] /= p, out.m[c][k] /= p;
    for (int r = 0; r < n; ++r) {
      if (r == c) continue;
      const double f = a.m[r][c];
      for (int k = 0; k < n; ++k) a.m[r][k] -= f * a.m[c][k], out.m[r][k] -= f * out.m[c][k];
    }
  }
  return out;
}
Matrix4C Matrix4C::operator*(const Matrix4C& o) const {
  Matrix4C out;
  for (int r = 0; r < 4; ++r)
    for (int c = 0; c < 4; ++c) {
      out.m[r][c] = 0;
      for (int k = 0; k < 4; ++k) out.m[r][c] += m[r][k] * o.m[k][c];
    }
  return out;
}
Vector3T Matrix4C::Apply(const Vector3T& v) const {
  const auto row = [&](int r) { return m[r][0] * v.x + m[r][1] * v.y + m[r][2] * v.z + m[r][3]; };
  const double w = row(3);
  return {row(0) / w, row(1) / w, row(2) / w};
}

bool PlaneThroughPoints(const Vector3T& a, const Vector3T& b, const Vector3T& c, Vector3T& normal, double& k) {
  const Vector3T u{b.x - a.x, b.y - a.y, b.z - a.z}, v{c.x - a.x, c.y - a.y, c.z - a.z};
  const Vector3T n{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
  const double length = std::hypot(n.x, n.y, n.z);
  normal = NULL_DIRECTION3;
  k = 0;
  if (!(length > 1e-12 * std::hypot(u.x, u.y, u.z) * std::hypot(v.x, v.y, v.z)) || std::isinf(length)) return false;
  normal = {n.x / length, n.y / length, n.z / length};
  k = normal.x * a.x + normal.y * a.y + normal.z * a.z;
  return true;
}
}
