#include "stream/PLF_Condition.h"

#include "geometry/Mat.h"

namespace PLF {
namespace {
constexpr uint32_t TOLERANCE = 49;  // milliseconds; measurements come at their own rhythm

double Height(const GMP::Point3DC& a, const GMP::Point3DC& b) {
  return std::isfinite(a.GetZ()) && std::isfinite(b.GetZ()) ? std::abs(a.GetZ() - b.GetZ()) : 0;
}
}

void StreamConditionC::Reset() {
  m_last.reset();
  m_standing.reset();
}

bool StreamConditionC::IsDue(uint32_t ms, const GMP::Point3DC& here) {
  if (!m_last) {
    m_last = m_standing = PlaceS{ms, here};
    return false;
  }
  const bool isFar = MAT::GetPlanDistance(m_last->point, here) >= m_config.DistDiff;
  const bool isHigh = Height(m_last->point, here) >= m_config.HeightDiff;
  switch (m_config.Condition) {
    case SC_Time:
      return ms - m_last->ms >= uint32_t(m_config.TimeDiff) - TOLERANCE;
    case SC_Distance:
      return isFar;
    case SC_Height:
      return isHigh;
    case SC_DistanceOrHeight:
      return isFar || isHigh;
    case SC_Stationary:
      return HasStoodStill(ms, here);
    default:
      return false;
  }
}

// Once at each place: after its record the prism has to move on first.
bool StreamConditionC::HasStoodStill(uint32_t ms, const GMP::Point3DC& here) {
  const GMP::Point3DC& from = m_standing ? m_standing->point : m_last->point;
  if (std::hypot(MAT::GetPlanDistance(from, here), Height(from, here)) > m_config.StationaryLimit) {
    m_standing = PlaceS{ms, here};
    return false;
  }
  return m_standing && ms - m_standing->ms > uint32_t(m_config.StationaryTime) * 1000;
}

void StreamConditionC::OnSent(uint32_t ms, const GMP::Point3DC& here) {
  m_last = PlaceS{ms, here};
  m_standing.reset();
}
}
