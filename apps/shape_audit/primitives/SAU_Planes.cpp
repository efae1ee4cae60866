#include "primitives/SAU_Planes.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
void PrimitiveI::AddPoint(const Point& place, const StringC& name, const ODM::KeptPointC& source) {
  m_points.push_back({place, name, source});
}
bool PrimitiveI::IsEnough(const Point& place) const { return IsFinite(place); }
bool PrimitiveI::FollowPoints() {
  std::vector<NamedPoint> former = m_points;
  bool hasMoved = false;
  for (NamedPoint& point : m_points) {
    const Point place = GetKnownPlace(point.source.Find());
    if (!IsEnough(place)) continue;
    point.name = point.source.GetId();
    if (IsSame(place, point.place)) continue;
    point.place = place;
    hasMoved = true;
  }
  if (!hasMoved || Compute()) return hasMoved;
  m_points = std::move(former);
  Compute();
  return false;
}
void PrimitiveI::SetLength(size_t, double) { QTN_ASSERT(!"no length defines this"); }
void PrimitiveI::WritePoint(IO::XmlStreamWriterC& writer, const char* element, const NamedPoint& point,
                            bool alwaysNamed) {
  writer.StartElement(element);
  if (alwaysNamed || !point.name.IsEmpty()) writer.WriteAttribute("name", point.name);
  for (const auto& [name, value] : {std::pair("x", point.place.x), {"y", point.place.y}, {"z", point.place.z}})
    if (!std::isnan(value)) writer.WriteAttribute(name, value);
  writer.EndElement();
}

void PlaneBase::Project(ProjectionData& data, const Point& point) const {
  const double distance = Dot(point - m_onPlane, m_normal);
  data[ProjectionData::S_Distance] = distance;
  data.SetFoot(point - distance * m_normal);
  data.Normal = m_normal;
}
QTN::BoxS PlaneBase::GetBox() const { return {{-HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL, HUGE_VAL}}; }
void PlaneBase::WriteXml(IO::XmlStreamWriterC& writer) const {
  writer.StartElement(GetElement());
  for (const NamedPoint& point : m_points) WritePoint(writer, "Point", point, true);
  writer.EndElement();
}

bool PlaneHz::Compute() {
  if (m_points.size() != 1 || !std::isfinite(m_points[0].place.z)) return false;
  m_onPlane = {0, 0, m_points[0].place.z};
  m_normal = {0, 0, 1};
  return true;
}

bool PlaneVt::Compute() {
  constexpr double apart = 1e-5;
  if (m_points.size() != 2) return false;
  const Point way = m_points[1].place - m_points[0].place;
  if (!(std::max(std::abs(way.x), std::abs(way.y)) >= apart)) return false;
  const double length = std::hypot(way.x, way.y);
  m_onPlane = m_points[0].place;
  m_onPlane.z = 0;
  m_normal = {way.y / length, -way.x / length, 0};
  return true;
}

bool Plane::Compute() {
  if (m_points.size() != 3) return false;
  m_onPlane = m_points[0].place;
  double distance = 0;
  return ZETA::PlaneThroughPoints(m_points[0].place, m_points[1].place, m_points[2].place, m_normal, distance);
}

bool Triangle::Compute() {
  return Plane::Compute() && Length(GetCorner(1) - GetCorner(0)) > 0 && Length(GetCorner(2) - GetCorner(1)) > 0 &&
         Length(GetCorner(0) - GetCorner(2)) > 0;
}
Point Triangle::GetFootOnSide(const Point& point, size_t side) const {
  const Point from = GetCorner(side), way = GetCorner((side + 1) % 3) - from;
  return from + Dot(point - from, way) / Dot(way, way) * way;
}
void Triangle::Project(ProjectionData& data, const Point& point) const {
  Plane::Project(data, point);
  for (size_t side = 0; side < 3; ++side)
    data.Scalars[ProjectionData::S_DistA + side] = Length(data.GetFoot() - GetFootOnSide(data.GetFoot(), side));
}
unsigned Triangle::GetScalars() const {
  return SCALARS_Projection | 1u << ProjectionData::S_DistA | 1u << ProjectionData::S_DistB |
         1u << ProjectionData::S_DistC;
}
}
