#include "zones/LYT_ZoneGeometry.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wpragmas"
#pragma GCC diagnostic ignored "-Wunknown-warning-option"
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"  // false alarms of optimised builds
#include <boost/geometry.hpp>
#include <boost/geometry/index/rtree.hpp>
#pragma GCC diagnostic pop

#include "zones/LYT_Zones.h"

namespace LYT {
namespace {
namespace bg = boost::geometry;
using PlaceT = bg::model::d2::point_xy<double>;

double GetArea(const RingT& ring) {  // twice the area; above zero when it runs counter-clockwise
  double area = 0;
  for (size_t i = 0; i < ring.size(); ++i) {
    const auto &a = ring[i], &b = ring[(i + 1) % ring.size()], &first = ring[0];
    area += (a.x - first.x) * (b.y - first.y) - (b.x - first.x) * (a.y - first.y);
  }
  return area;
}

struct RingShapeS {
  RingT ring;
  double area;
  GMP::PolycurveC curve;
  WindowS box;
  std::optional<size_t> zone;  // of which it is the outline

  explicit RingShapeS(RingT corners) : ring(std::move(corners)), area(GetArea(ring)) {
    MakeOutline({ring}, curve);
    box = WindowS::Of(curve);
  }
  // A hole may touch the outline with a corner, so the middles of its sides are asked too.
  bool IsAround(const RingShapeS& other) const {
    size_t inside = 0, asked = 0;
    const size_t step = std::max<size_t>(1, other.ring.size() / 8);
    for (size_t i = 0; i < other.ring.size(); i += step, ++asked) {
      const auto &a = other.ring[i], &b = other.ring[(i + 1) % other.ring.size()];
      inside += curve.Contains(GMP::VertexC((a.x + b.x) / 2, (a.y + b.y) / 2));
    }
    return 2 * inside > asked;
  }
};
}

std::vector<RingsT> GroupRings(std::vector<RingT> rings) {
  std::vector<RingShapeS> shapes;
  shapes.reserve(rings.size());
  for (RingT& ring : rings)
    if (ring.size() >= 3) shapes.emplace_back(std::move(ring));
  std::vector<size_t> bySize(shapes.size());
  std::iota(bySize.begin(), bySize.end(), size_t(0));
  std::stable_sort(bySize.begin(), bySize.end(),
                   [&](size_t a, size_t b) { return std::abs(shapes[a].area) > std::abs(shapes[b].area); });
  std::vector<std::optional<size_t>> outlineOf(shapes.size());  // of each hole
  using BoxT = std::pair<bg::model::box<PlaceT>, size_t>;
  bg::index::rtree<BoxT, bg::index::quadratic<16>> larger;
  std::vector<BoxT> touching;
  for (size_t i = 0; i < bySize.size(); ++i) {
    const RingShapeS& ring = shapes[bySize[i]];
    const bg::model::box<PlaceT> box{{ring.box.east[0], ring.box.north[0]}, {ring.box.east[1], ring.box.north[1]}};
    touching.clear();
    larger.query(bg::index::intersects(box), std::back_inserter(touching));
    larger.insert({box, i});
    std::sort(touching.begin(), touching.end(), [](const BoxT& a, const BoxT& b) { return a.second > b.second; });
    for (const BoxT& candidate : touching) {  // the smallest one around it
      const size_t around = bySize[candidate.second];
      if (!shapes[around].IsAround(ring)) continue;
      if (!outlineOf[around] && (shapes[around].area > 0) != (ring.area > 0)) outlineOf[bySize[i]] = around;
      break;
    }
  }
  std::vector<RingsT> zones;
  for (size_t i = 0; i < shapes.size(); ++i) {
    if (outlineOf[i]) continue;
    shapes[i].zone = zones.size();
    zones.push_back({shapes[i].ring});
  }
  for (size_t i = 0; i < shapes.size(); ++i)
    if (outlineOf[i]) zones[*shapes[*outlineOf[i]].zone].push_back(std::move(shapes[i].ring));
  return zones;
}

// ---- what lies near an outline

namespace {
using VectorT = ZETA::Vector2T;
using PolygonT = bg::model::polygon<PlaceT>;
using ShapeT = bg::model::multi_polygon<PolygonT>;

// Clockwise, and counted from the first corner: grid coordinates would cost digits. At least two places.
RingT MakeLocal(const RingT& outline) {
  RingT ring;
  constexpr double sameCorner = 0.05;  // metres: a receiver that stands still goes round in circles
  for (const VectorT& corner : outline) {
    const VectorT place{corner.x - outline[0].x, corner.y - outline[0].y};
    if (ring.empty() || std::hypot(place.x - ring.back().x, place.y - ring.back().y) > sameCorner)
      ring.push_back(place);
  }
  while (ring.size() > 1 && std::hypot(ring.back().x, ring.back().y) <= sameCorner) ring.pop_back();
  if (ring.size() == 1) ring.push_back({sameCorner, 0});
  if (GetArea(ring) > 0) std::reverse(ring.begin(), ring.end());
  return ring;
}

// Along one side of a clockwise ring, with the corner at its start. On both hands: recorded outlines cross themselves.
PolygonT MakeStrip(const RingT& ring, size_t side, double distance) {
  constexpr double longestCorner = 5;  // times the distance; sharper ones are cut off, as a line's ends
  constexpr double shortSide = 0.5;    // metres: at a corner that was measured twice the outline may run back
  // Shapes that only touch each other may leave gaps, and where their edges coincide a part may be lost.
  const double overlap = distance * double(1 + side % 3) / 1e4;
  distance += overlap;
  const size_t count = ring.size();
  const VectorT &last = ring[(side + count - 1) % count], &from = ring[side], &to = ring[(side + 1) % count];
  const double lengthBefore = std::hypot(from.x - last.x, from.y - last.y);
  const double length = std::hypot(to.x - from.x, to.y - from.y);
  const VectorT before{(last.y - from.y) / lengthBefore, (from.x - last.x) / lengthBefore};
  const VectorT outward{(from.y - to.y) / length, (to.x - from.x) / length};
  const double turn =  // above zero: the corner stands out
      std::atan2(before.y * outward.x - before.x * outward.y, before.x * outward.x + before.y * outward.y);
  const double reach = std::tan(std::abs(turn) / 2);
  const bool isWhole = turn > 0 && reach <= longestCorner && std::min(lengthBefore, length) > shortSide;
  const double corner = distance * (isWhole ? reach : std::min(1.0, reach));
  const double gap = turn > 0 ? distance : -distance;  // on the hand where two strips leave one
  PolygonT strip;
  const auto add = [&strip](const VectorT& place, const VectorT& direction, double out, double along) {
    strip.outer().emplace_back(place.x + out * direction.x + along * direction.y,
                               place.y + out * direction.y - along * direction.x);
  };
  add(from, outward, -gap, 0);
  add(from, before, gap, 0);
  add(from, before, gap, corner);
  add(from, outward, gap, -corner);
  add(to, outward, gap, overlap);
  add(to, outward, -gap, overlap);
  bg::correct(strip);
  return strip;
}

// Two by two: neighbours hide most of each other's corners, so that a jagged outline stays small on the way.
ShapeT Join(std::vector<ShapeT> shapes) {
  while (shapes.size() > 1) {
    std::vector<ShapeT> joined((shapes.size() + 1) / 2);
    for (size_t i = 0; i < shapes.size(); i += 2)
      if (i + 1 < shapes.size())
        bg::union_(shapes[i], shapes[i + 1], joined[i / 2]);
      else
        joined[i / 2] = std::move(shapes[i]);
    shapes = std::move(joined);
  }
  return std::move(shapes[0]);
}
}

std::vector<RingsT> Widen(const RingT& outline, double distance) {
  const RingT ring = MakeLocal(outline);
  const VectorT& origin = outline.front();
  std::vector<ShapeT> shapes(ring.size());
  for (size_t i = 0; i < ring.size(); ++i) shapes[i].push_back(MakeStrip(ring, i, distance));
  PolygonT inside;  // not joined: who stood still with a receiver has sides that cross each other
  for (const VectorT& corner : ring) inside.outer().emplace_back(corner.x, corner.y);
  bg::correct(inside);
  const auto toGrid = [&origin](const PolygonT::ring_type& local) {
    RingT corners;
    for (size_t i = 0; i + 1 < local.size(); ++i) corners.push_back({local[i].x() + origin.x, local[i].y() + origin.y});
    return corners;
  };
  std::vector<RingsT> zones;
  for (const PolygonT& part : Join(std::move(shapes))) {
    zones.push_back({toGrid(part.outer())});
    for (const auto& hole : part.inners())
      if (!bg::within(hole.front(), inside)) zones.back().push_back(toGrid(hole));
  }
  return zones;
}

RingT MakeCorridor(const ZETA::Vector2T& from, const ZETA::Vector2T& to, double halfWidth) {
  const double length = std::hypot(to.x - from.x, to.y - from.y);
  if (length == 0) return {};
  const double x = halfWidth * (to.x - from.x) / length, y = halfWidth * (to.y - from.y) / length;
  return {{from.x - x - y, from.y - y + x},
          {to.x + x - y, to.y + y + x},
          {to.x + x + y, to.y + y - x},
          {from.x - x + y, from.y - y - x}};
}

bool MakeOutline(const RingsT& rings, GMP::PolycurveC& outline) {
  outline.SetEmpty();
  for (const RingT& ring : rings) {
    if (ring.size() < 3) return false;
    std::vector<GMP::Point3DC> inner;
    for (size_t i = 1; i < ring.size(); ++i) inner.emplace_back(ring[i].x, ring[i].y);
    GMP::MultipointCurveC corners;
    const GMP::Point3DC first(ring[0].x, ring[0].y);
    corners.SetFromPoint(first);
    corners.SetToPoint(first);
    GMP::PathC path;
    if (corners.AddPoints(int(inner.size()), inner.data()) < 0 || path.AddSegment(corners) < 0 ||
        outline.AddPath(path) < 0)
      return false;
  }
  return !rings.empty();
}

bool MakeCircle(const ZETA::Vector2T& centre, double radius, GMP::PolycurveC& outline) {
  GMP::CircularArcC circle;
  outline.SetEmpty();
  return circle.CreateCircle(GMP::Point3DC(centre.x, centre.y), radius) >= 0 && outline.AddSegment(circle) >= 0;
}
}
