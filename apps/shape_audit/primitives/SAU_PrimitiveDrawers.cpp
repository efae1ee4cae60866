#include "primitives/SAU_PrimitiveDrawers.h"

#include <typeindex>

#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Axis.h"
#include "primitives/SAU_Circle.h"
#include "primitives/SAU_Cylinder.h"
#include "primitives/SAU_Planes.h"

namespace SAU {
namespace {
constexpr auto DASHED = GSV::LineStyleT(2), DOTTED = GSV::LineStyleT(3);

template <class T>
class PlaneDrawerT : public ReferenceDrawer {
 public:
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    const auto& plane = static_cast<const T&>(reference);
    if (!canvas.Options.primitives || plane.GetDefiningPoints().empty()) return;
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    DrawOutline(canvas, plane, canvas.Options.invert ? -1 : 1);
  }

 protected:
  virtual void DrawOutline(Canvas&, const T&, double sign) const = 0;
  static bool DrawFlags(Canvas& canvas, const T& plane, size_t needed) {
    for (const NamedPoint& point : plane.GetDefiningPoints()) canvas.DrawSymbol(point.place, GSV::SYM_Flag);
    return plane.GetDefiningPoints().size() == needed && Length(plane.GetNormal()) > 0;
  }
};

class PlaneHzDrawer : public PlaneDrawerT<PlaneHz> {
  void DrawOutline(Canvas& canvas, const PlaneHz& plane, double sign) const override {
    constexpr double side = 10, height = 5;
    const Point p = plane.GetDefiningPoints()[0].place;
    canvas.DrawArrow(p, p + Point{side, 0, 0});
    canvas.DrawArrow(p, p + Point{0, side, 0});
    canvas.SetStyle(DASHED, COLOUR_Reference);
    canvas.DrawArrow(p, p + Point{0, 0, height * sign});
  }
};

class PlaneVtDrawer : public PlaneDrawerT<PlaneVt> {  // an upright square between the two points
  void DrawOutline(Canvas& canvas, const PlaneVt& plane, double sign) const override {
    if (!DrawFlags(canvas, plane, 2)) return;
    const Point from = plane.GetDefiningPoints()[0].place, to = plane.GetDefiningPoints()[1].place;
    const double length = Length(to - from);
    Point a = from, b = to;
    a.z = b.z = std::min(a.z, b.z);
    const Point up{0, 0, length};
    canvas.DrawLine(std::array{a, b, b + up, a + up}, true);
    const Point middle = 0.5 * (a + b + up);
    canvas.SetStyle(DASHED, COLOUR_Reference);
    canvas.DrawLine(std::array{from, to});
    canvas.DrawArrow(middle, middle + sign * length * plane.GetNormal());
  }
};

class PlaneDrawer : public PlaneDrawerT<Plane> {
  void DrawOutline(Canvas& canvas, const Plane& plane, double sign) const override {
    if (!DrawFlags(canvas, plane, 3)) return;
    const auto& points = plane.GetDefiningPoints();
    const Point a = points[0].place, b = points[1].place, c = points[2].place;
    canvas.DrawLine(std::array{a, b, c}, true);
    const Point middle = 1.0 / 3 * (a + b + c);
    const double length = (Length(b - a) + Length(c - b) + Length(a - c)) / 3;
    canvas.SetStyle(DASHED, COLOUR_Reference);
    canvas.DrawArrow(middle, middle + sign * length * plane.GetNormal());
  }
};

class TriangleDrawer : public PlaneDrawer {
 public:
  // The distances from its sides, named as on the page; with an offset on the triangle that lies so far out.
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data, const Point&) const override {
    const auto& triangle = static_cast<const Triangle&>(reference);
    const double offset = canvas.Options.offset;
    const Point shift = offset * data.Normal, foot = data.GetFoot();
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    if (offset != 0) {
      const std::array corners{triangle.GetCorner(0), triangle.GetCorner(1), triangle.GetCorner(2)};
      canvas.DrawLine(std::array{corners[0] + shift, corners[1] + shift, corners[2] + shift}, true);
      canvas.SetStyle(DOTTED, COLOUR_Reference);
      for (const Point& corner : corners) canvas.DrawLine(std::array{corner, corner + shift});
    }
    canvas.SetStyle(DASHED, COLOUR_Reference);
    for (size_t side = 0; side < 3; ++side) {
      const Point onSide = triangle.GetFootOnSide(foot - shift, side) + shift;
      canvas.DrawLine(std::array{foot, onSide});
      canvas.DrawLabel(0.5 * (foot + onSide), std::array{L"a", L"b", L"c"}[side]);
      canvas.DrawLine(std::array{triangle.GetCorner(side) + shift, onSide});
    }
  }
};

class RoundDrawer : public ReferenceDrawer {
 public:
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    const auto& solid = static_cast<const RoundSolid&>(reference);
    Point from, to;
    if (!canvas.Options.primitives || solid.GetDefiningPoints().size() != 2 || !solid.GetAxis(from, to)) return;
    const Point axis = to - from;
    if (!(Length(axis) > 0)) return;
    canvas.SetStyle(DASHED, COLOUR_Reference);
    canvas.DrawLine(std::array{from, to});
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    DrawMantle(canvas, from, to, solid.GetRadiusAt(0), solid.GetRadiusAt(Length(axis)));
    if (solid.GetInnerRadius() > 0) DrawMantle(canvas, from, to, solid.GetInnerRadius(), solid.GetInnerRadius());
  }
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData& data, const Point&) const override {
    const auto& solid = static_cast<const RoundSolid&>(reference);
    const double along = data[ProjectionData::S_DistAlongLine];
    Point from, to;
    if (std::isnan(along) || !solid.GetAxis(from, to)) return;
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    const Point direction = 1 / Length(to - from) * (to - from);
    if (solid.GetInnerRadius() > 0) canvas.DrawCircle(solid.GetPlaceOnAxis(along), direction, solid.GetInnerRadius());
    canvas.DrawCircle(solid.GetPlaceOnAxis(along), direction, solid.GetRadiusAt(along));
  }

 private:
  static void DrawMantle(Canvas& canvas, const Point& from, const Point& to, double fromRadius, double toRadius) {
    constexpr int lines = 9;
    const Point direction = 1 / Length(to - from) * (to - from);
    canvas.DrawCircle(from, direction, fromRadius);
    canvas.DrawCircle(to, direction, toRadius);
    const Point side = std::abs(direction.z) < 0.9 ? Point{0, 0, 1} : Point{1, 0, 0};
    Point x = Cross(direction, side);
    x = 1 / Length(x) * x;
    const Point y = Cross(direction, x);
    for (int i = 0; i < lines; ++i) {
      const double angle = 2 * std::numbers::pi * i / lines;
      const Point outward = std::cos(angle) * x + std::sin(angle) * y;
      canvas.DrawLine(std::array{from + fromRadius * outward, to + toRadius * outward});
    }
  }
};

class AxisDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    Point from, to;
    if (!reference.GetAxis(from, to)) return;
    canvas.SetStyle(DASHED, COLOUR_Reference);
    canvas.DrawLine(std::array{from, to});
  }
};

class CircleDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    const auto& circle = static_cast<const Circle3D&>(reference);
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    for (const double radius : circle.GetRadii()) canvas.DrawCircle(circle.GetCentre(), circle.GetNormal(), radius);
  }
};
}

const ReferenceDrawer* FindPrimitiveDrawer(const ReferenceI& reference) {
  static const PlaneHzDrawer horizontal;
  static const PlaneVtDrawer vertical;
  static const PlaneDrawer plane;
  static const TriangleDrawer triangle;
  static const RoundDrawer round;
  static const CircleDrawer circle;
  static const AxisDrawer axis;
  static const std::map<std::type_index, const ReferenceDrawer*> drawers{
      {typeid(PlaneHz), &horizontal}, {typeid(PlaneVt), &vertical}, {typeid(Plane), &plane},
      {typeid(Triangle), &triangle},  {typeid(Cylinder), &round},   {typeid(HollowCylinder), &round},
      {typeid(Cone), &round},         {typeid(Circle3D), &circle},  {typeid(Axis), &axis}};
  const auto found = drawers.find(typeid(reference));
  return found == drawers.end() ? nullptr : found->second;
}
}
