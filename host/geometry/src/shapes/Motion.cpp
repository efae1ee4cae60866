/*
 * Turns and shifts points in space: the matrix is applied first, the shift afterwards. SetRotation
 * and SetTranslation each replace their own part, while SetRotationAboutPoint replaces both.
 * Transform and its inverse share one loop, which also copes with points that have no height.
 */
#include "geometry/Types.h"

namespace GMP {
// The matrix is the product Z * Y * X: a point turns about X first, then about Y, then about Z.
// Angles are in radians.
void TransformationC::SetRotation(double aboutX, double aboutY, double aboutZ) {
  const double sx = std::sin(aboutX), cx = std::cos(aboutX), sy = std::sin(aboutY), cy = std::cos(aboutY);
  const double sz = std::sin(aboutZ), cz = std::cos(aboutZ);
  const double m[3][3] = {{cz * cy, cz * sy * sx - sz * cx, cz * sy * cx + sz * sx},
                          {sz * cy, sz * sy * sx + cz * cx, sz * sy * cx - cz * sx},
                          {-sy, cy * sx, cy * cx}};
  std::memcpy(m_rotation, m, sizeof m);
}

// Accepts a matrix whose rows have length 1 and are each the cross product of the other two. That
// excludes scaling and skewing, and also mirroring: rows X, Y, -Z fail because X x Y is +Z. A
// refused matrix leaves the old rotation in place.
void TransformationC::SetRotation(const double m[3][3]) {
  bool isRotation = true;
  for (int i = 0; i < 3; ++i) {
    const double *a = m[i], *b = m[(i + 1) % 3], *c = m[(i + 2) % 3];
    const double cross[3] = {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
    isRotation &= std::abs(std::hypot(a[0], a[1], a[2]) - 1) < 1e-9;
    for (int k = 0; k < 3; ++k)
      isRotation &= std::abs(cross[k] - c[k]) < 1e-9;  // each row is the product of the two others
  }
  if (!QTN_ASSERT(isRotation)) return;
  std::memcpy(m_rotation, m, sizeof m_rotation);
}

void TransformationC::SetRotationAboutPoint(const VertexC& pivot, double angle) {
  SetRotation(0, 0, angle);
  const VectorC turned = Rotate({pivot.GetX(), pivot.GetY(), 0});
  // The shift brings the pivot back to its place. For pivot (10, 0) and a quarter turn, turned is
  // (0, 10) and the shift (10, -10).
  m_shift = {pivot.GetX() - turned.x, pivot.GetY() - turned.y, 0};
}
void TransformationC::SetTranslation(double dx, double dy, double dz) { m_shift = {dx, dy, dz}; }
VectorC TransformationC::GetTranslation() const { return m_shift; }
// This element is the cosine of the tilt of the Z axis. At 1, heights don't enter the plan
// coordinates.
bool TransformationC::IsAboutVertical() const { return std::abs(m_rotation[2][2] - 1) < 1e-15; }

VectorC TransformationC::Rotate(const VectorC& v) const {
  const auto row = [&](const double* r) { return r[0] * v.x + r[1] * v.y + r[2] * v.z; };
  return {row(m_rotation[0]), row(m_rotation[1]), row(m_rotation[2])};
}

namespace {
// A point without height is moved in plan, as long as that doesn't depend on its height.
HRESULT Move(const TransformationC& rotation, const VectorC& before, const VectorC& after, int n, const Point3DC* in,
             Point3DC* out) {
  HRESULT result = 0;
  for (int i = 0; i < n; ++i) {
    // Working on a copy lets in and out be the same array, and keeps whatever else the point
    // carries.
    Point3DC point = in[i];
    const bool hasHeight = !std::isnan(point.GetZ());
    if (!point.HasPlan() || (!hasHeight && !rotation.IsAboutVertical())) {
      // One unusable point is emptied and makes the result -1, but the others are still moved.
      point.SetEmpty();
      result = -1;
    } else {
      const VectorC v =
          rotation.Rotate({point.GetX() + before.x, point.GetY() + before.y, hasHeight ? point.GetZ() + before.z : 0});
      point.SetX(v.x + after.x);
      point.SetY(v.y + after.y);
      if (hasHeight) point.SetZ(v.z + after.z);
    }
    out[i] = point;
  }
  return result;
}
}

HRESULT TransformationC::Transform(int n, const Point3DC* in, Point3DC* out) const {
  return Move(*this, {}, m_shift, n, in, out);
}
// The transposed matrix is the inverse of a rotation. The shift has to come off before turning
// back, which is why Move takes a shift for either side.
HRESULT TransformationC::TransformInverse(int n, const Point3DC* in, Point3DC* out) const {
  TransformationC back;
  for (int r = 0; r < 3; ++r)
    for (int c = 0; c < 3; ++c) back.m_rotation[r][c] = m_rotation[c][r];
  return Move(back, {-m_shift.x, -m_shift.y, -m_shift.z}, {}, n, in, out);
}
}
