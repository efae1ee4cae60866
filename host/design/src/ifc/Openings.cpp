/*
 * Cuts openings out of an extruded solid in two dimensions. Solid and openings become slabs, the
 * outlines of the openings are moved into the plane of the solid's slab, Subtract takes them out
 * of its area, and what is left is extruded again. That needs openings along the slab's axis, so
 * the first opening decides whether a box is turned beforehand; what doesn't fit throws UnknownS.
 */
#include "ifc/Openings.h"

#include "surface/Vectors.h"

namespace IFC {
namespace {
using namespace QTN;
using Point3T = ZETA::Vector3T;
constexpr double SAME = 1e-3, PARALLEL = 1e-6;

struct SlabS {  // an area and how far it reaches to both sides
  std::vector<RingT> area;
  MatrixT place;
  double low, high;
};
SlabS MakeSlab(const ExtrusionS& solid) {
  // A direction.z of -1 with a length of 3 gives low -3 and high 0, so low is the smaller one for
  // solids that go down too.
  const double end = solid.direction.z * solid.length;
  return {solid.profile.rings, solid.place, std::min(0.0, end), std::max(0.0, end)};
}

// A box can be seen as an extrusion along each of its sides. axis: 0 its x, 1 its y
SlabS Turn(const SlabS& box, int axis) {
  BoxS size;
  for (const auto& p : box.area[0]) size.Add({p.x, p.y, 0});
  const double whole = (size.high.x - size.low.x) * (size.high.y - size.low.y);
  // Compared with the box around the corners, so a rectangle that stands at an angle in its
  // profile is refused as well.
  if (box.area.size() != 1 || std::abs(std::abs(GetArea(box.area[0])) - whole) > 1e-6 * whole)
    throw UnknownS{"openings across a profile that is no rectangle"};
  const auto ring = [](double x1, double x2, double y1, double y2) {
    return RingT{{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}};
  };
  MatrixT turn;  // columns: where the new axes point to
  for (int r = 0; r < 3; ++r) {
    // Axis 0 takes the old y, z, x as new x, y, z; axis 1 takes z, x, y. Both are cyclic, so the
    // system stays right-handed.
    for (int c = 0; c < 3; ++c) turn.m[r][c] = r == (c + axis + 1) % 3;
  }
  if (axis == 0) return {{ring(size.low.y, size.high.y, box.low, box.high)}, box.place * turn, size.low.x, size.high.x};
  return {{ring(box.low, box.high, size.low.x, size.high.x)}, box.place * turn, size.low.y, size.high.y};
}
}

std::vector<TriangleT> CutOpenings(const ExtrusionS& solid, const std::vector<ExtrusionS>& openings) {
  SlabS slab = MakeSlab(solid);
  // Holds slab by reference: once Turn has replaced it, ways are measured against the turned axes.
  const auto getWay = [&](const ExtrusionS& opening) {
    const MatrixT relative = slab.place.Inverse() * opening.place;
    return Unit(relative.Apply({0, 0, 1}) - relative.Apply({}));
  };
  const auto isAlong = [](double part) { return std::abs(part) > 1 - PARALLEL; };
  if (!openings.empty() && !isAlong(getWay(openings[0]).z)) {
    const Point3T way = getWay(openings[0]);
    if (!isAlong(way.x) && !isAlong(way.y)) throw UnknownS{"an opening that runs askew"};
    slab = Turn(slab, isAlong(way.x) ? 0 : 1);
  }
  std::vector<std::vector<RingT>> cuts;
  for (const auto& opening : openings) {
    if (!isAlong(getWay(opening).z)) throw UnknownS{"openings in different directions"};
    const SlabS cut = MakeSlab(opening);
    const MatrixT relative = slab.place.Inverse() * opening.place;
    const double a = relative.Apply({0, 0, cut.low}).z, b = relative.Apply({0, 0, cut.high}).z;
    if (std::max(a, b) <= slab.low + SAME || std::min(a, b) >= slab.high - SAME) continue;  // beside the solid
    // In a slab from 0 to 0.3, an opening from -0.1 to 0.4 goes through, one from 0.1 to 0.4 is a
    // recess.
    if (std::min(a, b) > slab.low + SAME || std::max(a, b) < slab.high - SAME) throw UnknownS{"a recess"};
    auto& area = cuts.emplace_back(cut.area);
    for (auto& ring : area) {
      for (auto& p : ring) {
        const Point3T moved = relative.Apply({p.x, p.y, 0});
        p = {moved.x, moved.y};
      }
    }
  }
  MatrixT lowest;
  lowest.m[2][3] = slab.low;
  const MatrixT place = slab.place * lowest;
  std::vector<TriangleT> triangles;
  for (const auto& piece : Subtract(slab.area, cuts))
    AddPrism(piece, place, place.Apply({0, 0, slab.high - slab.low}) - place.Apply({}), triangles);
  return triangles;
}
}
