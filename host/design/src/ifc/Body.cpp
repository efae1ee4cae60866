#include "ifc/Body.h"

#include "surface/Vectors.h"

namespace IFC {
namespace {
using namespace QTN;  // the arithmetic of its points
using Point3T = ZETA::Vector3T;
constexpr int DEEPEST = 20;

MatrixT MakeMatrix(const Point3T& x, const Point3T& y, const Point3T& z, const Point3T& origin) {
  MatrixT m;
  const std::array columns{x, y, z, origin};
  for (int c = 0; c < 4; ++c) {
    for (int r = 0; r < 3; ++r) m.m[r][c] = Get(columns[size_t(c)], r);
  }
  return m;
}

class ReaderC {
 public:
  ReaderC(const StepC& step, const UnitsS& units) : m_step(step), m_units(units) {}

  BodyS ReadItems(const ValueS& items, int depth = 0) const {
    if (depth > DEEPEST) throw UnknownS{"shapes within shapes"};
    BodyS body;
    for (const auto& ref : items.items) {
      BodyS part = ReadItem(m_step.Get(ref), depth);
      body.triangles.insert(body.triangles.end(), part.triangles.begin(), part.triangles.end());
      body.extrusion = items.items.size() == 1 ? part.extrusion : std::nullopt;
    }
    return body;
  }
  Point3T ReadPoint(const ValueS& ref) const { return ReadTriple(m_step.Get(ref)[0], m_units.length); }

 private:
  static Point3T ReadTriple(const ValueS& list, double unit) {
    return {list[0].number * unit, list[1].number * unit, list[2].number * unit};
  }

  BodyS ReadItem(const EntityS& item, int depth) const {
    if (item.type == "IFCEXTRUDEDAREASOLID") return Extrude(item);
    if (item.type == "IFCMAPPEDITEM") return ReadMapped(item, depth);
    BodyS body;
    if (item.type == "IFCFACETEDBREP") {
      AddFaces(m_step.Get(item[0]), body.triangles);
    } else if (item.type == "IFCFACEBASEDSURFACEMODEL" || item.type == "IFCSHELLBASEDSURFACEMODEL") {
      for (const auto& shell : item[0].items) AddFaces(m_step.Get(shell), body.triangles);
    } else if (item.type == "IFCTRIANGULATEDFACESET") {
      AddTriangles(item, body.triangles);
    } else if (item.type == "IFCPOLYGONALFACESET") {
      AddPolygons(item, body.triangles);
    } else {
      throw UnknownS{item.type.empty() ? "a shape that is not there" : item.type};
    }
    TurnOutward(body.triangles);
    return body;
  }

  // A shape that is closed encloses a volume; when that counts negative its faces look inward.
  static void TurnOutward(std::vector<TriangleT>& triangles) {
    Point3T sum;
    double volume = 0, area = 0;
    for (const auto& t : triangles) {
      const Point3T a = t[0] - triangles[0][0], b = t[1] - triangles[0][0], c = t[2] - triangles[0][0],
                    normal = Cross(b - a, c - a);
      sum = sum + normal, area += Length(normal), volume += Dot(a, Cross(b, c));
    }
    if (Length(sum) > 1e-6 * area || volume >= 0) return;
    for (auto& t : triangles) std::swap(t[1], t[2]);
  }

  BodyS Extrude(const EntityS& solid) const {
    ExtrusionS extrusion{ReadProfile(m_step, m_step.Get(solid[0]), m_units),
                         ReadPlacement(m_step, m_step.Get(solid[1]), m_units),
                         Unit(ReadTriple(m_step.Get(solid[2])[0], 1)), solid[3].number * m_units.length};
    const ProfileS& profile = extrusion.profile;
    if (profile.rings.empty()) throw UnknownS{std::string(m_step.GetType(solid[0].ref))};
    if (!(extrusion.length > 0) || std::abs(extrusion.direction.z) < 1e-6) throw UnknownS{"an extrusion without depth"};
    const double cosine = std::cos(profile.angle), sine = std::sin(profile.angle);
    const MatrixT own = MakeMatrix({cosine, sine, 0}, {-sine, cosine, 0}, {0, 0, 1}, {profile.x, profile.y, 0});
    const Point3T way = extrusion.length * extrusion.direction;  // in the place of the solid
    const Point3T lift = extrusion.place.Apply(way) - extrusion.place.Apply({});
    BodyS body;
    extrusion.place = extrusion.place * own;
    AddPrism(profile.rings, extrusion.place, lift, body.triangles);
    extrusion.direction = {0, 0, way.z > 0 ? 1.0 : -1.0};
    if (std::abs(way.x) + std::abs(way.y) < 1e-9 * extrusion.length) body.extrusion = extrusion;
    return body;
  }

  BodyS ReadMapped(const EntityS& item, int depth) const {
    const EntityS source = m_step.Get(item[0]), target = m_step.Get(item[1]);
    BodyS body = ReadItems(m_step.Get(source[1])[3], depth + 1);
    const auto axis = [&](const ValueS& ref, const Point3T& missing) {
      const EntityS direction = m_step.Get(ref);
      return direction ? Unit(ReadTriple(direction[0], 1)) : missing;
    };
    const Point3T z = axis(target[4], {0, 0, 1}), x0 = axis(target[0], {1, 0, 0}), x = Unit(x0 - Dot(x0, z) * z);
    const double scale = target[3].kind == ValueS::Number ? target[3].number : 1;
    Point3T y = Cross(z, x);
    const bool isMirrored = target[1].kind == ValueS::Ref && Dot(axis(target[1], y), y) < 0;
    if (isMirrored) y = -1.0 * y;
    if (target.type != "IFCCARTESIANTRANSFORMATIONOPERATOR3D" || !(scale > 0)) throw UnknownS{target.type};
    const MatrixT moved = MakeMatrix(scale * x, scale * y, scale * z, ReadPoint(target[2])) *
                          ReadPlacement(m_step, m_step.Get(source[0]), m_units).Inverse();
    for (auto& t : body.triangles) {
      for (auto& p : t) p = moved.Apply(p);
      if (isMirrored) std::swap(t[1], t[2]);
    }
    if (scale != 1 || isMirrored) body.extrusion.reset();
    if (body.extrusion) body.extrusion->place = moved * body.extrusion->place;
    return body;
  }

  // --- faces of corners in space

  static void AddFace(const std::vector<std::vector<Point3T>>& loops, std::vector<TriangleT>& triangles) {
    if (loops.empty() || loops[0].size() < 3) return;
    Point3T normal;  // of the outline, whatever its shape
    for (size_t i = 0; i < loops[0].size(); ++i)
      normal = normal + Cross(loops[0][i] - loops[0][0], loops[0][(i + 1) % loops[0].size()] - loops[0][0]);
    if (Length(normal) < 1e-12) return;  // without area
    normal = Unit(normal);
    const Point3T x = Unit(std::abs(normal.z) < 0.9 ? Cross({0, 0, 1}, normal) : Cross({0, 1, 0}, normal)),
                  y = Cross(normal, x);
    std::vector<RingT> rings;
    std::vector<Point3T> points;
    for (const auto& loop : loops) {
      auto& ring = rings.emplace_back();
      for (const auto& p : loop)
        points.push_back(p), ring.push_back({Dot(p - loops[0][0], x), Dot(p - loops[0][0], y)});
    }
    std::vector<std::array<uint32_t, 3>> faces;
    if (!Triangulate(rings, faces)) throw UnknownS{"a face that crosses itself"};
    for (const auto& f : faces) triangles.push_back({points[f[0]], points[f[1]], points[f[2]]});
  }

  void AddFaces(const EntityS& shell, std::vector<TriangleT>& triangles) const {
    for (const auto& ref : shell[0].items) {
      std::vector<std::vector<Point3T>> loops;
      for (const auto& bound : m_step.Get(ref)[0].items) {
        const EntityS entity = m_step.Get(bound), loop = m_step.Get(entity[0]);
        if (loop.type != "IFCPOLYLOOP") throw UnknownS{loop.type};
        std::vector<Point3T> points;
        for (const auto& p : loop[0].items) points.push_back(ReadPoint(p));
        if (!entity[1].IsTrue()) std::reverse(points.begin(), points.end());
        loops.insert(entity.type == "IFCFACEOUTERBOUND" ? loops.begin() : loops.end(), std::move(points));
      }
      AddFace(loops, triangles);
    }
  }

  std::vector<Point3T> ReadPointList(const ValueS& ref) const {
    std::vector<Point3T> points;
    for (const auto& p : m_step.Get(ref)[0].items) points.push_back(ReadTriple(p, m_units.length));
    return points;
  }
  static Point3T Find(const std::vector<Point3T>& points, const ValueS& numbers, double index) {
    if (!numbers.items.empty())
      index = index >= 1 && index <= double(numbers.items.size()) ? numbers[size_t(index) - 1].number : 0;
    if (!(index >= 1 && index <= double(points.size()))) throw UnknownS{"a corner that is not there"};
    return points[size_t(index) - 1];
  }
  void AddTriangles(const EntityS& set, std::vector<TriangleT>& triangles) const {
    const auto points = ReadPointList(set[0]);
    for (const auto& t : set[3].items)
      triangles.push_back(
          {Find(points, set[4], t[0].number), Find(points, set[4], t[1].number), Find(points, set[4], t[2].number)});
  }
  void AddPolygons(const EntityS& set, std::vector<TriangleT>& triangles) const {
    const auto points = ReadPointList(set[0]);
    const auto read = [&](const ValueS& indexes) {
      std::vector<Point3T> loop;
      for (const auto& i : indexes.items) loop.push_back(Find(points, set[3], i.number));
      return loop;
    };
    for (const auto& ref : set[2].items) {
      const EntityS face = m_step.Get(ref);
      std::vector<std::vector<Point3T>> loops{read(face[0])};
      for (const auto& hole : face[1].items) loops.push_back(read(hole));
      AddFace(loops, triangles);
    }
  }

  const StepC& m_step;
  const UnitsS& m_units;
};
}

void AddPrism(const std::vector<RingT>& rings, const MatrixT& place, const Point3T& way,
              std::vector<TriangleT>& triangles) {
  std::vector<std::array<uint32_t, 3>> faces;
  if (!Triangulate(rings, faces)) throw UnknownS{"a profile that crosses itself"};
  const bool isUp = Dot(place.Apply({0, 0, 1}) - place.Apply({}), way) > 0;
  const auto add = [&](const Point3T& a, const Point3T& b, const Point3T& c) {
    triangles.push_back(isUp ? TriangleT{a, b, c} : TriangleT{a, c, b});
  };
  std::vector<Point3T> points;
  for (const auto& ring : rings) {
    const bool isOutline = &ring == &rings[0], isLeft = (GetArea(ring) > 0) == isOutline;
    for (size_t i = 0; i < ring.size(); ++i) {
      const PointT &p = ring[i], &q = ring[(i + 1) % ring.size()];
      Point3T from = place.Apply({p.x, p.y, 0}), to = place.Apply({q.x, q.y, 0});
      points.push_back(from);
      if (!isLeft) std::swap(from, to);
      add(from, to, to + way);
      add(from, to + way, from + way);
    }
  }
  for (const auto& f : faces) {
    add(points[f[0]], points[f[2]], points[f[1]]);
    add(points[f[0]] + way, points[f[1]] + way, points[f[2]] + way);
  }
}

MatrixT ReadPlacement(const StepC& step, const EntityS& axes, const UnitsS& units) {
  if (!axes) return {};
  const auto direction = [&](const ValueS& ref, const Point3T& missing) {
    const EntityS entity = step.Get(ref);
    return entity ? Unit({entity[0][0].number, entity[0][1].number, entity[0][2].number}) : missing;
  };
  const Point3T z = direction(axes[1], {0, 0, 1}), x0 = direction(axes[2], {1, 0, 0});
  const Point3T x = Unit(x0 - Dot(x0, z) * z);
  return MakeMatrix(x, Cross(z, x), z, ReaderC(step, units).ReadPoint(axes[0]));
}

std::optional<BodyS> ReadBody(const StepC& step, const EntityS& shape, const UnitsS& units) {
  for (const auto& ref : shape[2].items) {
    const EntityS representation = step.Get(ref);
    if (representation[1].text == "Body" || representation[1].text == "Facetation")
      return ReaderC(step, units).ReadItems(representation[3]);
  }
  return {};
}
}
