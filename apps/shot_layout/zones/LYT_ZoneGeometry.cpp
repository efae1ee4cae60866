#include "zones/LYT_ZoneGeometry.h"

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wpragmas"
#pragma GCC diagnostic ignored "-Wunknown-warning-option"
#pragma GCC diagnostic ignored "-Wmaybe-uninitialized"  // false alarm of optimised builds inside the buffer
#include <boost/geometry.hpp>
#pragma GCC diagnostic pop

#include "zones/LYT_Zones.h"

namespace LYT {
namespace {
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
    if (!box.Touches(other.box)) return false;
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
  for (size_t i = 0; i < bySize.size(); ++i) {
    const RingShapeS& ring = shapes[bySize[i]];
    for (size_t j = i; j-- > 0;) {  // the smallest one around it
      const size_t around = bySize[j];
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

std::vector<RingsT> Widen(const RingT& outline, double distance) {
  namespace bg = boost::geometry;
  using PlaceT = bg::model::d2::point_xy<double>;
  using PolygonT = bg::model::polygon<PlaceT>;
  if (outline.size() < 3) return {};
  const ZETA::Vector2T origin = outline.front();  // grid coordinates would cost digits
  PolygonT polygon;
  for (const auto& corner : outline) polygon.outer().emplace_back(corner.x - origin.x, corner.y - origin.y);
  bg::correct(polygon);
  bg::model::multi_polygon<PolygonT> widened;
  bg::buffer(polygon, widened, bg::strategy::buffer::distance_symmetric<double>(distance),
             bg::strategy::buffer::side_straight(), bg::strategy::buffer::join_miter(),
             bg::strategy::buffer::end_flat(), bg::strategy::buffer::point_square());
  const auto toRing = [&](const PolygonT::ring_type& ring) {
    RingT corners;
    for (size_t i = 0; i + 1 < ring.size(); ++i) corners.push_back({ring[i].x() + origin.x, ring[i].y() + origin.y});
    return corners;
  };
  std::vector<RingsT> zones;
  for (const PolygonT& part : widened) {
    zones.push_back({toRing(part.outer())});
    for (const auto& hole : part.inners()) zones.back().push_back(toRing(hole));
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
