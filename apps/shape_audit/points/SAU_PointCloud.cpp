#include "points/SAU_PointCloud.h"

#include "app/Helpers.h"

namespace SAU {
Point GetKnownPlace(const ODM::DbTechnicalPointRefC& point) {
  GMP::Point3DC place;
  ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place);
  return ToPoint(place);
}
std::optional<Point> FindPlace(ODM::KeptPointC& point) {
  const Point place = GetKnownPlace(point.Find());
  return IsFinite(place) ? std::optional(place) : std::nullopt;
}

VectorPointCloud::VectorPointCloud(std::vector<Point> points, std::vector<ODM::KeptPointC> sources)
    : m_points(std::move(points)), m_sources(std::move(sources)) {}
void VectorPointCloud::Reserve(size_t count) { m_points.reserve(count); }
void VectorPointCloud::AddPoint(const Point& point, const ODM::KeptPointC& source) {
  if (!source.GetId().IsEmpty()) m_sources.push_back(source);
  m_points.push_back(point);
  for (size_t i = 0; i < m_scalars.size(); ++i) {
    if (m_prepared & 1u << i) m_scalars[i].push_back(std::numeric_limits<double>::quiet_NaN());
  }
}
bool VectorPointCloud::FollowPoints(std::set<uint32_t>& counted,
                                    const std::function<ProjectionData(const Point&)>& compare) {
  if (!HasJobPoints()) return false;
  const Point nowhere{GMP::NaN(), GMP::NaN(), GMP::NaN()};
  for (const ODM::KeptPointC& deleted : std::exchange(m_deleted, {})) AddPoint(nowhere, deleted);
  std::vector<char> isGone(m_points.size());
  bool hasChanged = false;
  for (size_t i = m_points.size(); i-- > 0;) {  // the newest measurement first
    const auto place = FindPlace(m_sources[i]);
    if (!place) m_deleted.push_back(m_sources[i]);
    isGone[i] = !place || !counted.insert(m_sources[i].Get()->GetAbstractPoint().GetUniqueId()).second;
    if (isGone[i] ? !IsFinite(m_points[i]) : IsSame(*place, m_points[i])) continue;
    hasChanged = true;
    if (isGone[i]) continue;
    m_points[i] = *place;
    if (IsCalculated()) SetProjection(i, compare(*place));
  }
  const auto remove = [&](auto& values) {
    size_t i = 0;
    std::erase_if(values, [&](const auto&) { return isGone[i++] != 0; });
  };
  remove(m_points), remove(m_sources);
  for (auto& values : m_scalars) remove(values);
  return hasChanged;
}
size_t VectorPointCloud::GetPointCount() const { return m_points.size(); }
const std::vector<Point>& VectorPointCloud::GetPoints() const { return m_points; }
bool VectorPointCloud::HasJobPoints() const { return !m_sources.empty() || !m_deleted.empty(); }
const ODM::KeptPointC& VectorPointCloud::GetSource(size_t i) const {
  static const ODM::KeptPointC none;
  return i < m_sources.size() ? m_sources[i] : none;
}

void VectorPointCloud::PrepareScalars(unsigned scalars) {
  m_prepared = scalars;
  for (size_t i = 0; i < m_scalars.size(); ++i) {
    if (scalars & 1u << i)
      m_scalars[i].assign(m_points.size(), std::numeric_limits<double>::quiet_NaN());
    else
      m_scalars[i] = {};
  }
}
void VectorPointCloud::SetProjection(size_t point, const ProjectionData& data) {
  for (size_t i = 0; i < m_scalars.size(); ++i) {
    if (m_prepared & 1u << i)
      m_scalars[i][point] = data.IsValid() ? data.Scalars[i] : std::numeric_limits<double>::quiet_NaN();
  }
}
ProjectionData VectorPointCloud::GetProjection(size_t point) const {
  ProjectionData data;
  for (size_t i = 0; i < m_scalars.size(); ++i) {
    if (m_prepared & 1u << i) data.Scalars[i] = m_scalars[i][point];
  }
  return data;
}
std::span<const double> VectorPointCloud::GetScalars(ProjectionData::ScalarT scalar) const { return m_scalars[scalar]; }
bool VectorPointCloud::IsCalculated() const {
  return !m_points.empty() && m_scalars[ProjectionData::S_Distance].size() == m_points.size();
}
}
