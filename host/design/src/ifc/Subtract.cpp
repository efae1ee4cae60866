#include <boost/polygon/polygon.hpp>

#include "ifc/Openings.h"

namespace IFC {
namespace {
namespace bp = boost::polygon;
using AreaT = bp::polygon_with_holes_data<int>;
constexpr double UNIT = 1e-4;  // whole numbers keep the arithmetic exact

AreaT Convert(const RingT& ring) {
  constexpr double widest = 1e5;  // metres
  std::vector<bp::point_data<int>> points;
  for (const auto& p : ring) {
    if (!(std::abs(p.x) < widest) || !(std::abs(p.y) < widest)) throw UnknownS{"a shape far from its own place"};
    points.emplace_back(int(std::lround(p.x / UNIT)), int(std::lround(p.y / UNIT)));
  }
  AreaT area;
  area.set(points.begin(), points.end());
  return area;
}
bp::polygon_set_data<int> Convert(const std::vector<RingT>& rings) {
  bp::polygon_set_data<int> area;
  for (size_t i = 0; i < rings.size(); ++i) area.insert(Convert(rings[i]), i > 0);
  return area;
}
template <class It>
RingT Convert(It from, It to) {
  RingT ring;
  for (; from != to; ++from) ring.push_back({from->x() * UNIT, from->y() * UNIT});
  if (ring.size() > 1 && ring.front().x == ring.back().x && ring.front().y == ring.back().y) ring.pop_back();
  return ring;
}
}

std::vector<std::vector<RingT>> Subtract(const std::vector<RingT>& area, const std::vector<std::vector<RingT>>& cuts) {
  using namespace bp::operators;
  auto left = Convert(area);
  for (const auto& cut : cuts) left -= Convert(cut);
  std::vector<AreaT> pieces;
  left.get(pieces);
  std::vector<std::vector<RingT>> out;
  for (const auto& piece : pieces) {
    auto& rings = out.emplace_back();
    rings.push_back(Convert(piece.begin(), piece.end()));
    for (auto hole = piece.begin_holes(); hole != piece.end_holes(); ++hole)
      rings.push_back(Convert(hole->begin(), hole->end()));
  }
  return out;
}
}
