/*
 * Fits a plane to points by least squares: it finds their centroid, builds the 3x3 scatter matrix
 * about it and reads the plane's normal and directions off the eigenvectors.
 */
#include "geometry/Mat.h"
#include "geometry/Plane.h"

namespace GMP {
bool FitPlane(std::span<const VectorC> points, PlaneFitS& plane) {
  constexpr double THIN = 1e-6;  // as wide as that part of its length, the field is a line
  plane = {};
  if (points.empty()) return false;
  const VectorC& first = points.front();  // grid coordinates have seven digits
  VectorC middle;
  for (const VectorC& p : points) {
    middle.x += (p.x - first.x) / double(points.size());
    middle.y += (p.y - first.y) / double(points.size());
    middle.z += (p.z - first.z) / double(points.size());
  }
  plane.middle = {first.x + middle.x, first.y + middle.y, first.z + middle.z};

  MAT::MatrixC spread(3, 3), axes(3, 3), squares(3, 1);
  for (const VectorC& p : points) {
    const double d[] = {p.x - plane.middle.x, p.y - plane.middle.y, p.z - plane.middle.z};
    for (int r = 0; r < 3; ++r) {
      for (int c = 0; c < 3; ++c) spread(r, c) += d[r] * d[c];
    }
  }
  if (!spread.CalcEigenvalueSym(axes, squares)) return false;
  const auto axis = [&axes](int c) { return VectorC{axes(0, c), axes(1, c), axes(2, c)}; };
  // Needs the eigenvalues in ascending order: column 0 must be the direction of least spread,
  // column 2 that of the greatest.
  const VectorC normal = plane.normal = axis(0), along = plane.along = axis(2);
  plane.across = {normal.y * along.z - normal.z * along.y, normal.z * along.x - normal.x * along.z,
                  normal.x * along.y - normal.y * along.x};
  // Eigenvalues are squared lengths, so THIN is squared too. A false here still leaves plane
  // filled, while no points leaves it reset.
  return points.size() >= 3 && squares(1, 0) > THIN * THIN * squares(2, 0);
}
}
