/*
 * Works on plain rings of points: signed areas, chords for arcs, rounded corners, and triangles
 * for an area with holes. Triangulate joins the holes to the outline until a single loop is left,
 * cuts ears off that loop and checks the sum of the triangles against the area of the rings. Arcs
 * take their number of chords from CountChords, which keeps their fineness alike.
 */
#include "ifc/Polygon.h"

namespace IFC {
namespace {
// Twice the signed area of the triangle; positive when c lies left of the way from a to b.
double Cross(const PointT& a, const PointT& b, const PointT& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
bool IsSame(const PointT& a, const PointT& b) { return a.x == b.x && a.y == b.y; }
bool DoCross(const PointT& a, const PointT& b, const PointT& c, const PointT& d) {
  // A shared end is no crossing, since bridges start and end on corners where edges meet. Other
  // touches count, through the <= 0 below.
  if (IsSame(a, c) || IsSame(a, d) || IsSame(b, c) || IsSame(b, d)) return false;
  return Cross(a, b, c) * Cross(a, b, d) <= 0 && Cross(c, d, a) * Cross(c, d, b) <= 0;
}
}

double GetArea(const RingT& ring) {
  double area = 0;
  for (size_t i = 0; i < ring.size(); ++i) {
    const PointT &a = ring[i], &b = ring[(i + 1) % ring.size()];
    // Measured from ring[0], so that coordinates far from the origin don't use up the digits of a
    // small area.
    area += ((a.x - ring[0].x) * (b.y - ring[0].y) - (b.x - ring[0].x) * (a.y - ring[0].y)) / 2;
  }
  return area;
}

int CountChords(double radius, double angle) {
  constexpr double sagitta = 1e-3;
  // A chord over an angle s leaves the arc by radius * (1 - cos(s / 2)), solved here for s. Radius
  // 1 gives steps of 0.0894 and so 71 chords for a full circle. Small radii still get 16, and
  // those up to the sagitta get 8, where acos could leave its range.
  const double step =
      radius > sagitta ? std::min(std::numbers::pi / 8, 2 * std::acos(1 - sagitta / radius)) : std::numbers::pi / 4;
  constexpr double most = 2000;  // of a radius that no building has
  return std::max(1, int(std::min(most, std::ceil(std::abs(angle) / step))));
}

RingT Round(const RingT& corners, const std::vector<double>& radii) {
  RingT ring;
  for (size_t i = 0; i < corners.size(); ++i) {
    const PointT &at = corners[i], &before = corners[(i + corners.size() - 1) % corners.size()],
                 &behind = corners[(i + 1) % corners.size()];
    const double radius = i < radii.size() ? radii[i] : 0;
    const double in = std::atan2(at.y - before.y, at.x - before.x), out = std::atan2(behind.y - at.y, behind.x - at.x);
    // Wraps the turn to half a circle at most: 270 degrees to the left become 90 to the right.
    const double turn = std::remainder(out - in, 2 * std::numbers::pi);
    if (!(radius > 0) || std::abs(turn) < 1e-6) {
      ring.push_back(at);
      continue;
    }
    // How far before the corner the arc starts: a right angle with radius 0.1 takes 0.1 off both
    // edges.
    const double tangent = radius * std::tan(std::abs(turn) / 2), side = turn > 0 ? 1 : -1;
    if (tangent > std::hypot(at.x - before.x, at.y - before.y) + 1e-9 ||
        tangent > std::hypot(at.x - behind.x, at.y - behind.y) + 1e-9)
      return {};
    const PointT from{at.x - tangent * std::cos(in), at.y - tangent * std::sin(in)};
    const PointT centre{from.x - side * radius * std::sin(in), from.y + side * radius * std::cos(in)};
    const int count = CountChords(radius, turn);
    for (int k = 0; k <= count; ++k) {
      const double angle = in + turn * k / count;
      ring.push_back({centre.x + side * radius * std::sin(angle), centre.y - side * radius * std::cos(angle)});
    }
  }
  return ring;
}

bool Triangulate(const std::vector<RingT>& rings, std::vector<std::array<uint32_t, 3>>& triangles) {
  triangles.clear();
  if (rings.empty() || std::any_of(rings.begin(), rings.end(), [](const RingT& ring) { return ring.size() < 3; }))
    return false;
  RingT points;
  std::vector<std::vector<uint32_t>> loops;  // the outer one counter-clockwise, holes clockwise
  double expected = 0;
  for (size_t r = 0; r < rings.size(); ++r) {
    auto& loop = loops.emplace_back(rings[r].size());
    std::iota(loop.begin(), loop.end(), uint32_t(points.size()));
    points.insert(points.end(), rings[r].begin(), rings[r].end());
    const double area = GetArea(rings[r]);
    expected += r == 0 ? std::abs(area) : -std::abs(area);
    // Only the indices are reversed, so triangles still count through the rings as the caller gave
    // them.
    if ((area > 0) != (r == 0)) std::reverse(loop.begin(), loop.end());
  }
  constexpr size_t mostCorners = 20000;
  if (points.size() > mostCorners) return false;
  // The rightmost hole is joined to the outline by the shortest way from its rightmost corner that crosses nothing.
  auto& outline = loops[0];
  const auto isLeft = [&](uint32_t a, uint32_t b) { return points[a].x < points[b].x; };
  const auto getRightmost = [&](auto& loop) { return std::max_element(loop.begin(), loop.end(), isLeft); };
  while (loops.size() > 1) {
    const auto hole = std::max_element(loops.begin() + 1, loops.end(), [&](const auto& a, const auto& b) {
      return isLeft(*getRightmost(a), *getRightmost(b));
    });
    std::rotate(hole->begin(), getRightmost(*hole), hole->end());
    const PointT from = points[hole->front()];
    std::vector<size_t> ends(outline.size());
    std::iota(ends.begin(), ends.end(), 0);
    const auto distance = [&](size_t i) {
      return std::hypot(points[outline[i]].x - from.x, points[outline[i]].y - from.y);
    };
    std::stable_sort(ends.begin(), ends.end(), [&](size_t a, size_t b) { return distance(a) < distance(b); });
    const auto end = std::find_if(ends.begin(), ends.end(), [&](size_t i) {
      return std::none_of(loops.begin(), loops.end(), [&](const auto& loop) {
        for (size_t k = 0; k < loop.size(); ++k) {
          if (DoCross(from, points[outline[i]], points[loop[k]], points[loop[(k + 1) % loop.size()]])) return true;
        }
        return false;
      });
    });
    if (end == ends.end()) return false;
    // With outline 0 1 2 3, hole 4 5 6 and a bridge at 2, the loop becomes 0 1 2 4 5 6 4 2 3. The
    // bridge is walked both ways and adds no area.
    std::vector<uint32_t> detour = *hole;
    detour.push_back(hole->front());
    detour.push_back(outline[*end]);
    // Erasing behind loops[0] leaves the reference outline valid; the hole has been copied by now.
    loops.erase(hole);
    outline.insert(outline.begin() + std::ptrdiff_t(*end) + 1, detour.begin(), detour.end());
  }
  double area = 0;
  // missed counts the corners passed since the last cut; a full round without a cut ends the loop.
  for (size_t i = 0, missed = 0; outline.size() > 2 && missed < outline.size();) {
    const size_t count = outline.size(), before = (i + count - 1) % count, behind = (i + 1) % count;
    const PointT &a = points[outline[before]], &b = points[outline[i % count]], &c = points[outline[behind % count]];
    const double size = Cross(a, b, c);
    const bool isEar = size > 0 && std::none_of(outline.begin(), outline.end(), [&](uint32_t k) {
                         const PointT& p = points[k];
                         // Bridge ends stand in the loop twice, so points that coincide with a
                         // corner must not spoil the ear.
                         return !IsSame(p, a) && !IsSame(p, b) && !IsSame(p, c) && Cross(a, b, p) >= 0 &&
                                Cross(b, c, p) >= 0 && Cross(c, a, p) >= 0;
                       });
    // Flat corners are dropped without a triangle, as they add no area.
    const bool isFlat = std::abs(size) < 1e-14;
    if (!isEar && !isFlat) {
      i = (i + 1) % count, ++missed;
      continue;
    }
    if (isEar) triangles.push_back({outline[before], outline[i % count], outline[behind]}), area += size / 2;
    outline.erase(outline.begin() + std::ptrdiff_t(i % count));
    i %= std::max<size_t>(1, outline.size()), missed = 0;
  }
  // Overlaps and corners left over show up as a difference in area; triangles may then hold a
  // partial result.
  return std::abs(area - expected) <= 1e-6 * std::abs(expected);
}
}
