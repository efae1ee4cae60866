#include "primitives/SAU_Cylinder.h"

#include "brannlib/math/ZETAEx_Vector.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Circle.h"

namespace SAU {
namespace {
constexpr double SMALLEST = 1e-4;  // radius
}

bool RoundSolid::Compute() {
  if (m_points.size() != 2) return false;
  m_direction = m_points[1].place - m_points[0].place;
  m_length = ZETAEx::Normalize(m_direction);
  return m_length > 1e-6 && std::isfinite(m_length);
}

double RoundSolid::GetInnerRadius() const { return 0; }
Point RoundSolid::GetPlaceOnAxis(double along) const { return m_points[0].place + along * m_direction; }

void RoundSolid::Project(ProjectionData& data, const Point& point) const {
  constexpr double same = 1e-9;
  const double along = Dot(point - m_points[0].place, m_direction), onSolid = std::clamp(along, 0.0, m_length);
  Point outward = point - GetPlaceOnAxis(along);
  const double fromAxis = Length(outward);
  if (fromAxis > same) {
    outward = 1 / fromAxis * outward;
  } else {
    std::vector<Point> basis{m_direction};
    ZETAEx::ComputeOrthogonalComplement(basis);
    outward = basis[1];
  }
  data[ProjectionData::S_DistAlongLine] = onSolid;
  const double radius = GetRadiusAt(onSolid);
  if (along > same && along < m_length - same) {
    const WallS wall = FindWall(fromAxis, radius, GetInnerRadius());
    data[ProjectionData::S_Distance] = wall.distance;
    data.SetFoot(GetPlaceOnAxis(along) + wall.radius * outward);
    data.Normal = wall.radius == GetInnerRadius() ? -1 * outward : outward;
    return;
  }
  const Point foot =
      GetPlaceOnAxis(onSolid) + std::clamp(fromAxis, std::min(GetInnerRadius(), radius), radius) * outward;
  data[ProjectionData::S_Distance] = Length(point - foot);
  data.SetFoot(foot);
  data.Normal = (along > same ? 1 : -1) * m_direction;
}

unsigned RoundSolid::GetScalars() const { return SCALARS_Projection | 1u << ProjectionData::S_DistAlongLine; }
QTN::BoxS RoundSolid::GetBox() const {
  const double radius = std::max(GetRadiusAt(0), GetRadiusAt(m_length));
  const Point reach{radius, radius, radius};
  QTN::BoxS box;
  for (const NamedPoint& end : m_points) box.Add(end.place - reach), box.Add(end.place + reach);
  return box;
}
bool RoundSolid::HasSections() const { return true; }
std::shared_ptr<ReferenceI> RoundSolid::GetSection(const Point& origin, const Point& normal, double) const {
  constexpr double parallel = 1e-4, tolerance = 1e-4;
  const double along = Dot(origin - m_points[0].place, m_direction);
  if (Length(Cross(normal, m_direction)) > parallel || along < -tolerance || along > m_length + tolerance) return {};
  const double radius = GetRadiusAt(std::clamp(along, 0.0, m_length));
  return std::make_shared<Circle3D>(GetPlaceOnAxis(along), m_direction, radius, std::min(GetInnerRadius(), radius));
}
bool RoundSolid::GetAxis(Point& from, Point& to) const {
  from = m_points[0].place, to = m_points[1].place;
  return true;
}
double RoundSolid::GetRadius(const ProjectionData& data) const {
  const double along = data[ProjectionData::S_DistAlongLine];
  if (std::isnan(along)) return GMP::NaN();
  const double fromAxis = Length(data.GetFoot() - GetPlaceOnAxis(along)), radius = GetRadiusAt(along);
  return GetInnerRadius() > 0 && fromAxis < (radius + GetInnerRadius()) / 2 ? GetInnerRadius() : radius;
}
void RoundSolid::WriteAxis(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("Axis");
  WritePoint(writer, "Start", m_points[0], false);
  WritePoint(writer, "End", m_points[1], false);
  writer.EndElement();
}

void Cylinder::SetLength(size_t, double radius) { m_radius = radius; }
bool Cylinder::Compute() { return m_radius >= SMALLEST && RoundSolid::Compute(); }
double Cylinder::GetRadiusAt(double) const { return m_radius; }
void Cylinder::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("Cylinder").WriteAttribute("radio", m_radius);
  WriteAxis(writer);
  writer.EndElement();
}

HollowCylinder::HollowCylinder(double innerRadius) : m_innerRadius(innerRadius) {}
bool HollowCylinder::Compute() { return m_innerRadius >= 0 && m_innerRadius < m_radius && Cylinder::Compute(); }
double HollowCylinder::GetInnerRadius() const { return m_innerRadius; }
void HollowCylinder::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("HollowCylinder").WriteAttribute("radius", m_radius);
  writer.WriteAttribute("innerRadius", m_innerRadius);
  WriteAxis(writer);
  writer.EndElement();
}

void Cone::SetLength(size_t end, double radius) {
  if (QTN_ASSERT(end < m_radii.size())) m_radii[end] = radius;
}
bool Cone::Compute() {
  return m_radii[0] >= 0 && m_radii[1] >= 0 && std::max(m_radii[0], m_radii[1]) >= SMALLEST && RoundSolid::Compute();
}
double Cone::GetRadiusAt(double along) const { return m_radii[0] + (m_radii[1] - m_radii[0]) * along / m_length; }
void Cone::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement("Cone").WriteAttribute("radioA", m_radii[0]).WriteAttribute("radioB", m_radii[1]);
  WriteAxis(writer);
  writer.EndElement();
}
}
