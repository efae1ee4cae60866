#include "model/HYB_Geometry.h"

namespace HYB {
namespace {
constexpr double SHORTEST = 1e-6, PARALLEL = 1e-8;
}

bool HasPlan(const Point& p) { return !std::isnan(p.x) && !std::isnan(p.y); }
Point GetMiddle(const Point& a, const Point& b) { return {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2}; }

Line Extend(const Line& line, double length) {
  const bool hasHeights = !std::isnan(line.from.z) && !std::isnan(line.to.z);
  const double former = hasHeights ? line.from.Distance3DTo(line.to) : line.from.Distance2DTo(line.to);
  if (!(former > SHORTEST)) return line;
  const double part = length / 2 / former;
  const Point way{(line.to.x - line.from.x) * part, (line.to.y - line.from.y) * part, (line.to.z - line.from.z) * part};
  return {{line.from.x - way.x, line.from.y - way.y, line.from.z - way.z},
          {line.to.x + way.x, line.to.y + way.y, line.to.z + way.z}};
}

Point Intersect(const Line& a, const Line& b) {
  const double ax = a.to.x - a.from.x, ay = a.to.y - a.from.y, bx = b.to.x - b.from.x, by = b.to.y - b.from.y;
  const double lengths = std::hypot(ax, ay) * std::hypot(bx, by), cross = ax * by - ay * bx;
  if (!(lengths > SHORTEST * SHORTEST) || std::abs(cross) < PARALLEL * lengths) return {};
  const double along = ((b.from.x - a.from.x) * by - (b.from.y - a.from.y) * bx) / cross;
  return {a.from.x + along * ax, a.from.y + along * ay, GMP::NaN()};
}

// Twice the radius of the inner circle by that of the outer one.
double GetTriangleQuality(double a, double b, double c) {
  const double product = a * b * c;
  return product < 1e-10 ? 0 : (a + b - c) * (c + b - a) * (c + a - b) / product;
}

void SortClockwise(std::vector<Point>& points, const Point& centre) {
  std::sort(points.begin(), points.end(),
            [&](const Point& a, const Point& b) { return centre.AzimuthTo(a) < centre.AzimuthTo(b); });
}
}
