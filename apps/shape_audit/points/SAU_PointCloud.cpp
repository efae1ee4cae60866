#include "points/SAU_PointCloud.h"

namespace SAU {
void VectorPointCloud::Reserve(size_t count) { m_points.reserve(count); }
void VectorPointCloud::AddPoint(const Point& point, const JobPointS& source) {
  if (source.id != 0 || HasIds()) m_sources.resize(m_points.size()), m_sources.push_back(source);
  m_points.push_back(point);
  for (size_t i = 0; i < m_scalars.size(); ++i) {
    if (m_prepared & 1u << i) m_scalars[i].push_back(std::numeric_limits<double>::quiet_NaN());
  }
}
void VectorPointCloud::MovePoint(size_t i, const Point& place, const JobPointS& source) {
  m_points[i] = place;
  if (HasIds()) m_sources[i] = source;
}
void VectorPointCloud::RemovePoints(const std::function<bool(uint32_t id)>& isGone) {
  std::vector<char> gone;
  for (const JobPointS& source : m_sources) gone.push_back(source.id != 0 && isGone(source.id));
  if (std::ranges::find(gone, char(true)) == gone.end()) return;
  gone.resize(m_points.size());
  const auto remove = [&](auto& values) {
    size_t i = 0;
    std::erase_if(values, [&](const auto&) { return gone[i++] != 0; });
  };
  remove(m_points), remove(m_sources);
  for (auto& values : m_scalars) remove(values);
}
size_t VectorPointCloud::GetPointCount() const { return m_points.size(); }
std::span<const Point> VectorPointCloud::GetPoints() const { return m_points; }
const JobPointS& VectorPointCloud::GetSource(size_t i) const {
  static const JobPointS none;
  return i < m_sources.size() ? m_sources[i] : none;
}
bool VectorPointCloud::HasIds() const { return !m_sources.empty(); }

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
