#include "primitives/SAU_Circle.h"

#include "brannlib/math/ZETAEx_Vector.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
WallS FindWall(double fromAxis, double outer, double inner) {
  if (inner <= 0 || fromAxis >= outer) return {fromAxis - outer, outer};
  if (fromAxis < inner) return {inner - fromAxis, inner};
  return outer - fromAxis <= fromAxis - inner ? WallS{fromAxis - outer, outer} : WallS{inner - fromAxis, inner};
}

Circle3D::Circle3D(const Point& centre, const Point& normal, double radius, double innerRadius)
    : m_centre(centre), m_normal(normal), m_radius(radius), m_innerRadius(innerRadius) {}

void Circle3D::Project(ProjectionData& data, const Point& point) const {
  constexpr double onAxis = 1e-9;
  const Point way = point - m_centre;
  Point outward = way - Dot(way, m_normal) * m_normal;
  const double fromAxis = Length(outward);
  if (fromAxis > onAxis) {
    outward = 1 / fromAxis * outward;
  } else {
    std::vector<Point> basis{m_normal};
    ZETAEx::ComputeOrthogonalComplement(basis);
    outward = basis[1];
  }
  const WallS wall = FindWall(fromAxis, m_radius, m_innerRadius);
  const Point foot = m_centre + wall.radius * outward;
  data.SetFoot(foot);
  data[ProjectionData::S_Distance] = std::copysign(Length(point - foot), wall.distance);
  data.Normal = m_innerRadius > 0 && wall.radius == m_innerRadius ? -1 * outward : outward;
}

QTN::BoxS Circle3D::GetBox() const {
  const Point reach{m_radius, m_radius, m_radius};
  return {m_centre - reach, m_centre + reach};
}

std::vector<double> Circle3D::GetRadii() const {
  return m_innerRadius > 0 ? std::vector{m_innerRadius, m_radius} : std::vector{m_radius};
}

void Circle3D::WriteXml(IO::XmlStreamWriterC& writer) const {
  constexpr double sagitta = 0.005;
  for (const double radius : GetRadii()) {
    writer.StartElement("Polyline3D");
    std::vector<Point> basis{m_normal};
    const double degrees = 2 * std::acos((radius - sagitta) / radius) * 180 / std::numbers::pi;
    int step = degrees >= 2 ? int(degrees) / 2 * 2 : 2;
    while (360 % step != 0) step -= 2;  // so that it closes
    const bool isPlane = ZETAEx::ComputeOrthogonalComplement(basis) > 1e-10;
    for (int angle = 0; isPlane && angle <= 360; angle += step) {
      const double a = angle % 360 * std::numbers::pi / 180;
      const Point p = m_centre + radius * std::cos(a) * basis[1] + radius * std::sin(a) * basis[2];
      writer.StartElement("Pt").WriteAttribute("x", p.x).WriteAttribute("y", p.y).WriteAttribute("z", p.z).EndElement();
    }
    writer.EndElement();
  }
}
}
