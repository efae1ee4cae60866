/*
 * Fits a circle to points in x and y by least squares of their distances from it. FitCircle moves
 * the points to their middle and divides by the largest distance from there, FindStart solves a
 * linear problem for a first circle, and Gauss-Newton steps then improve centre and radius until
 * they hardly move. The result is scaled back at the end. Only then is fit written, so a false
 * answer leaves it as it was.
 */
#include "brannlib/math/GMPEx_Circle.h"

#include "geometry/Mat.h"

namespace GMPEx {
namespace {
constexpr int MOST_STEPS = 100;
constexpr double FLAT = 1e-6, SMALLEST_STEP = 1e-10;  // both in lengths of the field of points

struct CircleT {
  double x, y, radius;
};

// Least squares of the points' powers instead of their distances: it needs no start values and is exact for three
// points.
bool FindStart(const std::vector<ZETA::Vector2T>& points, CircleT& circle) {
  double xx = 0, xy = 0, yy = 0, xz = 0, yz = 0;
  for (const auto& [x, y] : points) {
    const double z = x * x + y * y;
    xx += x * x, xy += x * y, yy += y * y, xz += x * z / 2, yz += y * z / 2;
  }
  // The sums are taken about the middle of the points, so the terms linear in x and y vanish and
  // two equations for the centre remain. For (1,0), (0,1), (-1,0), (0,-1): xx = yy = 2, xy = 0,
  // area = 4, centre (0,0), radius sqrt(4 / 4) = 1.
  const double area = xx * yy - xy * xy, size = xx + yy;
  if (!(area > FLAT * FLAT * size * size)) return false;
  circle.x = (yy * xz - xy * yz) / area;
  circle.y = (xx * yz - xy * xz) / area;
  circle.radius = std::sqrt(circle.x * circle.x + circle.y * circle.y + size / double(points.size()));
  return true;
}
}

bool FitCircle(std::span<const ZETA::Vector3T> points, CircleFitT& fit) {
  const size_t count = points.size();
  if (count < 3) return false;
  double middleX = 0, middleY = 0, size = 0;  // measured from the first point: grid coordinates have seven digits
  for (const auto& p : points) {
    middleX += (p.x - points[0].x) / double(count);
    middleY += (p.y - points[0].y) / double(count);
  }
  middleX += points[0].x;
  middleY += points[0].y;
  for (const auto& p : points) size = std::max(size, std::hypot(p.x - middleX, p.y - middleY));
  std::vector<ZETA::Vector2T> scaled;
  for (const auto& p : points) scaled.push_back({(p.x - middleX) / size, (p.y - middleY) / size});

  CircleT circle;
  if (!(size > 0) || !FindStart(scaled, circle)) return false;
  MAT::MatrixC inverse(3, 3);
  double squares = 0;
  for (int step = 0;; ++step) {
    if (step == MOST_STEPS) return false;
    MAT::MatrixC normal(3, 3), right(3, 1);
    squares = 0;
    for (const auto& [x, y] : scaled) {
      const double dx = x - circle.x, dy = y - circle.y, distance = std::hypot(dx, dy);
      // The rates at which off falls as centre x, centre y and radius grow. That is why the solved
      // change is added below, not subtracted.
      const double row[] = {dx / distance, dy / distance, 1}, off = distance - circle.radius;
      squares += off * off;
      for (int r = 0; r < 3; ++r) {
        for (int c = 0; c < 3; ++c) normal(r, c) += row[r] * row[c];
        right(r, 0) += row[r] * off;
      }
    }
    inverse = normal.Inverse();
    const MAT::MatrixC change = inverse * right;
    const double largest = std::max({std::abs(change(0, 0)), std::abs(change(1, 0)), std::abs(change(2, 0))});
    if (!std::isfinite(largest)) return false;
    circle.x += change(0, 0);
    circle.y += change(1, 0);
    circle.radius += change(2, 0);
    if (largest <= SMALLEST_STEP * std::max(1.0, circle.radius)) break;
  }

  // The three unknowns use up three points: seven points leave a divisor of 4, three leave none
  // and so NaN.
  const double unit = count > 3 ? size * std::sqrt(squares / double(count - 3)) : NAN;
  const auto sigma = [&](int i) { return unit * std::sqrt(inverse(i, i)); };
  fit = {middleX + size * circle.x, middleY + size * circle.y, size * circle.radius, sigma(0), sigma(1), sigma(2), {}};
  for (const auto& [x, y] : scaled)
    fit.Residuals.push_back(size * (std::hypot(x - circle.x, y - circle.y) - circle.radius));
  return true;
}
}
