#include "geometry/WHK_Line2D.h"

namespace WHK {
namespace {
struct PlaceOnLineS {
  double along, across;
};
PlaceOnLineS See(const GMP::Point3DC& place, const GMP::Point3DC& from, double azimuth) {
  const double east = place.GetX() - from.GetX(), north = place.GetY() - from.GetY();
  const double sine = std::sin(azimuth), cosine = std::cos(azimuth);
  return {east * sine + north * cosine, east * cosine - north * sine};
}
}

bool Line2D::AddWaypoint(const LayoutRowT& row, const FileUnitsS& units) {
  std::array<double, LAYOUT_FIELDS - 1> values;
  for (int i = 0; i < int(values.size()); ++i)
    if (row.GetNumber(i, values[i]) != LayoutRowT::FT_Ok) return false;
  const auto [line, first, east, north, last, interval, azimuth, scale] = values;
  WaypointSegmentC segment{std::trunc(first),
                           std::trunc(last),
                           ToMetres(interval, units.distance),
                           ToRadians(azimuth, units.angle),
                           scale > 0 ? scale : 1,
                           {ToMetres(east, units.distance), ToMetres(north, units.distance)}};
  if (row.GetCount() < LAYOUT_FIELDS || !(segment.lastPoint > segment.firstPoint) || !(segment.interval > 0))
    return false;
  m_number = std::trunc(line);
  m_segments.push_back(segment);
  return true;
}

const Line2D::WaypointSegmentC* Line2D::Find(double point) const {
  const auto found = std::find_if(m_segments.begin(), m_segments.end(), [point](const WaypointSegmentC& segment) {
    return segment.firstPoint <= point && point <= segment.lastPoint;
  });
  return found == m_segments.end() ? nullptr : &*found;
}

bool Line2D::GetPosition(const StakeNumberS& number, double along, double across, GMP::Point3DC& place) const {
  const WaypointSegmentC* segment = Find(number.point);
  if (!segment) return false;
  const double distance = (number.point - segment->firstPoint) * segment->interval + along;
  place = MovePoint(segment->start, segment->azimuth, distance, across);
  return true;
}

// The first piece goes on before its beginning, the last one beyond its end.
bool Line2D::Project(const GMP::Point3DC& place, StakeNumberS& number, double& across) const {
  const WaypointSegmentC* nearest = nullptr;
  PlaceOnLineS best{};
  for (const WaypointSegmentC& segment : m_segments) {
    const PlaceOnLineS seen = See(place, segment.start, segment.azimuth);
    const double length = (segment.lastPoint - segment.firstPoint) * segment.interval;
    const bool isBefore = seen.along < 0 && &segment != &m_segments.front();
    const bool isBeyond = seen.along > length && &segment != &m_segments.back();
    if (isBefore || isBeyond || !std::isfinite(seen.across)) continue;
    if (nearest && std::abs(seen.across) >= std::abs(best.across)) continue;
    nearest = &segment;
    best = seen;
  }
  if (!nearest) return false;
  number.line = m_number;
  number.point = nearest->firstPoint + best.along / nearest->interval;
  across = best.across;
  return true;
}

bool Line2D::GetWay(const StakeNumberS& number, const GMP::Point3DC& from, const GMP::Point3DC& to, double& along,
                    double& across) const {
  const WaypointSegmentC* segment = Find(number.point);
  if (!segment) return false;
  const PlaceOnLineS way = See(to, from, segment->azimuth);
  along = way.along / segment->scale;
  across = way.across / segment->scale;
  return std::isfinite(along);
}

double Line2D::GetScaleFactor(const StakeNumberS& number) const {
  const WaypointSegmentC* segment = Find(number.point);
  return segment ? segment->scale : 1;
}

bool Line2D::GetLimits(int, StakeNumberS& first, StakeNumberS& last) const {
  if (IsEmpty()) return false;
  first = last = {GK_Line, m_number, m_segments.front().firstPoint};
  for (const WaypointSegmentC& segment : m_segments) {
    first.point = std::min(first.point, segment.firstPoint);
    last.point = std::max(last.point, segment.lastPoint);
  }
  return true;
}
}
