#include "ifc/Polygon.h"

namespace IFC {
namespace {
double Cross(const PointT& a, const PointT& b, const PointT& c) {
  return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}
bool IsSame(const PointT& a, const PointT& b) { return a.x == b.x && a.y == b.y; }
bool DoCross(const PointT& a, const PointT& b, const PointT& c, const PointT& d) {
  if (IsSame(a, c) || IsSame(a, d) || IsSame(b, c) || IsSame(b, d)) return false;
  return Cross(a, b, c) * Cross(a, b, d) <= 0 && Cross(c, d, a) * Cross(c, d, b) <= 0;
}
}

double GetArea(const RingT& ring) {
  double area = 0;
  for (size_t i = 0; i < ring.size(); ++i) {
    const PointT &a = ring[i], &b = ring[(i + 1) % ring.size()];
    area += ((a.x - ring[0].x) * (b.y - ring[0].y) - (b.x - ring[0].x) * (a.y - ring[0].y)) / 2;
  }
  return area;
}

int CountChords(double radius, double angle) {
  constexpr double sagitta = 1e-3;
  const double step =
      radius > sagitta ? std::min(std::numbers::pi / 8, 2 * std::acos(1 - sagitta / radius)) : std::numbers::pi / 4;
  return std::max(1, int(std::ceil(std::abs(angle) / step)));
}

RingT Round(const RingT& corners, const std::vector<double>& radii) {
  RingT ring;
  for (size_t i = 0; i < corners.size(); ++i) {
    const PointT &at = corners[i], &before = corners[(i + corners.size() - 1) % corners.size()],
                 &behind = corners[(i + 1) % corners.size()];
    const double radius = i < radii.size() ? radii[i] : 0;
    const double in = std::atan2(at.y - before.y, at.x - before.x), out = std::atan2(behind.y - at.y, behind.x - at.x);
    const double turn = std::remainder(out - in, 2 * std::numbers::pi);
    if (!(radius > 0) || std::abs(turn) < 1e-6) {
      ring.push_back(at);
      continue;
    }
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
  if (rings.empty() || rings[0].size() < 3) return false;
  RingT points;
  std::vector<std::vector<uint32_t>> loops;  // the outer one counter-clockwise, holes clockwise
  double expected = 0;
  for (size_t r = 0; r < rings.size(); ++r) {
    auto& loop = loops.emplace_back(rings[r].size());
    std::iota(loop.begin(), loop.end(), uint32_t(points.size()));
    points.insert(points.end(), rings[r].begin(), rings[r].end());
    const double area = GetArea(rings[r]);
    expected += r == 0 ? std::abs(area) : -std::abs(area);
    if ((area > 0) != (r == 0)) std::reverse(loop.begin(), loop.end());
  }
  // Holes are joined to the outline by the shortest way that crosses nothing.
  auto& outline = loops[0];
  while (loops.size() > 1) {
    struct WayS {
      double length;
      size_t hole, from, to;
    };
    std::vector<WayS> ways;
    for (size_t hole = 1; hole < loops.size(); ++hole) {
      for (size_t from = 0; from < outline.size(); ++from) {
        for (size_t to = 0; to < loops[hole].size(); ++to) {
          const PointT &a = points[outline[from]], &b = points[loops[hole][to]];
          ways.push_back({std::hypot(a.x - b.x, a.y - b.y), hole, from, to});
        }
      }
    }
    std::stable_sort(ways.begin(), ways.end(), [](const WayS& a, const WayS& b) { return a.length < b.length; });
    const auto way = std::find_if(ways.begin(), ways.end(), [&](const WayS& w) {
      const PointT &a = points[outline[w.from]], &b = points[loops[w.hole][w.to]];
      return std::all_of(loops.begin(), loops.end(), [&](const auto& loop) {
        for (size_t i = 0; i < loop.size(); ++i) {
          if (DoCross(a, b, points[loop[i]], points[loop[(i + 1) % loop.size()]])) return false;
        }
        return true;
      });
    });
    if (way == ways.end()) return false;
    auto hole = loops[way->hole];
    std::rotate(hole.begin(), hole.begin() + std::ptrdiff_t(way->to), hole.end());
    hole.push_back(hole.front());
    hole.push_back(outline[way->from]);
    outline.insert(outline.begin() + std::ptrdiff_t(way->from) + 1, hole.begin(), hole.end());
    loops.erase(loops.begin() + std::ptrdiff_t(way->hole));
  }
  double area = 0;
  for (size_t i = 0, missed = 0; outline.size() > 2 && missed < outline.size();) {
    const size_t count = outline.size(), before = (i + count - 1) % count, behind = (i + 1) % count;
    const PointT &a = points[outline[before]], &b = points[outline[i % count]], &c = points[outline[behind % count]];
    const double size = Cross(a, b, c);
    const bool isEar = size > 0 && std::none_of(outline.begin(), outline.end(), [&](uint32_t k) {
                         const PointT& p = points[k];
                         return !IsSame(p, a) && !IsSame(p, b) && !IsSame(p, c) && Cross(a, b, p) >= 0 &&
                                Cross(b, c, p) >= 0 && Cross(c, a, p) >= 0;
                       });
    const bool isFlat = std::abs(size) < 1e-14;
    if (!isEar && !isFlat) {
      i = (i + 1) % count, ++missed;
      continue;
    }
    if (isEar) triangles.push_back({outline[before], outline[i % count], outline[behind]}), area += size / 2;
    outline.erase(outline.begin() + std::ptrdiff_t(i % count));
    i %= std::max<size_t>(1, outline.size()), missed = 0;
  }
  return std::abs(area - expected) <= 1e-6 * std::abs(expected);
}
}
