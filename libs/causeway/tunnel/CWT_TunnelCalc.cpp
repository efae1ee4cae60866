#include "causeway/tunnel/CWT_TunnelCalc.h"

namespace CWT {
namespace {
// Positive: the point lies to the left of a way through the corner, along the middle of its two directions
double GetSide(const GMP::Point3DC& corner, double before, double behind, double x, double y) {
  const double alongX = std::cos(before) + std::cos(behind), alongY = std::sin(before) + std::sin(behind);
  return alongX * (y - corner.GetY()) - alongY * (x - corner.GetX());
}
}

bool IsProfileClosed(const CW::CrossSectionC& section) {
  Ptr<RCL::SectionEdgeC> first, last;
  if (section.GetEdgeCount() < 2 || !section.GetEdge(0, first) || !section.GetEdge(section.GetEdgeCount() - 1, last))
    return false;
  const GMP::Point3DC from = first->GetFromNode()->GetSectionPt(), to = last->GetToNode()->GetSectionPt();
  return std::hypot(from.GetX() - to.GetX(), from.GetY() - to.GetY()) < 0.01;
}

TunnelCalcC::TunnelCalcC(const CW::CrossSectionC& section, const TunnelLayerC& layer, const RCL::DoubleC& rotation)
    : m_rotation(rotation), m_isClockwise(layer.IsProfileClockwise()), m_isClosed(IsProfileClosed(section)) {
  layer.GetSectionReferenceHeight(section, m_height);
  double length = 0;
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; section.GetEdge(i, edge); ++i) {
    const auto geometry = edge->GetGeometry();
    if (!geometry) {  // a profile with a hole is none
      m_elements.clear(), m_starts.clear(), length = 0;
      break;
    }
    m_elements.push_back(geometry);
    m_starts.push_back(length);
    length += geometry->GetLength();
  }
  m_starts.push_back(length);
}

bool TunnelCalcC::IsProfileValid() const { return !m_elements.empty() && m_height.IsValid(); }
bool TunnelCalcC::IsClosed() const { return m_isClosed; }
double TunnelCalcC::GetLength() const { return m_starts.back(); }
size_t TunnelCalcC::GetElementCount() const { return m_elements.size(); }

// ---- Places

int TunnelCalcC::ToPlace(const GMP::Point3DC& found, HRESULT result, double& x, double& y) const {
  if (result != 0) return TS_BeyondProfile;
  x = found.GetX(), y = found.GetY() - m_height.GetDbl();
  return TS_Ok;
}
int TunnelCalcC::CalcPointByDistAlong(double distance, double profileOffset, double& x, double& y) const {
  if (!IsProfileValid()) return TS_EmptyProfile;
  if (!(distance >= 0 && distance <= GetLength())) return TS_BeyondProfile;
  const auto next = std::upper_bound(m_starts.begin() + 1, m_starts.end() - 1, distance);
  const size_t element = size_t(next - m_starts.begin()) - 1;
  return CalcPointOnElement(element, distance - m_starts[element], profileOffset, x, y);
}
int TunnelCalcC::CalcPointByElementPercent(size_t element, double percent, double profileOffset, double& x,
                                           double& y) const {
  if (!IsProfileValid()) return TS_EmptyProfile;
  if (element >= m_elements.size()) return TS_NoSuchElement;
  GMP::Point3DC found;
  const auto& segment = *m_elements[element];
  const HRESULT result =
      segment.ComputePointAlongCurve(percent / 100 * segment.GetLength(), GetRightOffset(profileOffset), found);
  return ToPlace(found, result, x, y);
}
int TunnelCalcC::CalcPointOnElement(size_t element, double distance, double profileOffset, double& x, double& y) const {
  if (!IsProfileValid()) return TS_EmptyProfile;
  if (element >= m_elements.size()) return TS_NoSuchElement;
  if (distance > m_elements[element]->GetLength() + 1e-6) return TS_BeyondElement;
  GMP::Point3DC found;
  const HRESULT result = m_elements[element]->ComputePointAlongCurve(distance, GetRightOffset(profileOffset), found);
  return ToPlace(found, result, x, y);
}
int TunnelCalcC::GetDistAlongForElement(size_t element, double percent, double& distance) const {
  if (element >= m_elements.size()) return TS_NoSuchElement;
  distance = m_starts[element] + percent / 100 * m_elements[element]->GetLength();
  return TS_Ok;
}

// ---- The top

// Highest and lowest place on the upright through the axis. No lower one: it meets the profile once
bool TunnelCalcC::IntersectAxis(GMP::Point3DC& upper, std::optional<GMP::Point3DC>& lower) const {
  constexpr double FAR = 1e4, SAME = 1e-5;
  const double direction = std::numbers::pi / 2 - (m_rotation.IsValid() ? m_rotation.GetDbl() : 0);
  const double x = FAR * std::cos(direction), y = FAR * std::sin(direction), h = m_height.GetDbl();
  const GMP::LineC upright({-x, h - y}, {x, h + y});
  std::optional<GMP::Point3DC> highest, lowest;
  for (const auto& element : m_elements) {
    GMP::Point3DCollectionC crossings;
    if (element->Intersect(upright, crossings) != 0) continue;
    GMP::Point3DC place;
    for (int i = 0; crossings.GetPoint(i, place) == 0; ++i) {
      if (!highest || place.GetY() > highest->GetY()) highest = place;
      if (!lowest || place.GetY() < lowest->GetY()) lowest = place;
    }
  }
  if (!highest) return false;
  upper = *highest;
  lower = highest->GetY() - lowest->GetY() > SAME ? lowest : std::nullopt;
  return true;
}

int TunnelCalcC::GetTopPosition(double& top, double& before, double& behind) const {
  GMP::Point3DC upper;
  std::optional<GMP::Point3DC> lower;
  if (!IsProfileValid() || !IntersectAxis(upper, lower)) return TS_BadInput;
  const auto getAlong = [this](const GMP::Point3DC& place) {
    FootS foot;
    ProjectPoint(place.GetX(), place.GetY() - m_height.GetDbl(), foot);
    return foot.along;
  };
  top = getAlong(upper);
  before = top;
  if (lower) {  // as far as the lowest place, on both ways
    const double bottom = getAlong(*lower);
    before = top >= bottom ? top - bottom : GetLength() - (bottom - top);
  }
  behind = GetLength() - before;
  return TS_Ok;
}

int TunnelCalcC::CalcPointByDistFromTop(double distance, double profileOffset, double& x, double& y) const {
  if (!IsProfileValid()) return TS_EmptyProfile;
  double top = 0, before = 0, behind = 0;
  if (GetTopPosition(top, before, behind) != TS_Ok) return TS_NoTop;
  const double way = m_isClockwise ? distance : -distance;
  if (-way > before || way > behind) return TS_BeyondTop;
  double along = top + way;
  if (!m_isClosed) along = std::clamp(along, 0.0, GetLength());  // the last digit must not lead to the other end
  if (along < 0) along += GetLength();
  if (along > GetLength()) along -= GetLength();
  return CalcPointByDistAlong(along, profileOffset, x, y);
}
bool TunnelCalcC::IsDistanceFromTopOutOfRange(double distance, double& limit) const {
  double top = 0, before = 0, behind = 0;
  limit = 0;
  if (GetTopPosition(top, before, behind) != TS_Ok) return false;
  const double sign = m_isClockwise ? 1 : -1, way = sign * distance;
  if (way > behind) limit = sign * behind;
  if (-way > before) limit = -sign * before;
  return way > behind || -way > before;
}
// ---- Points beside the profile

int TunnelCalcC::ProjectPoint(double x, double y, FootS& foot, std::optional<size_t> only) const {
  if (!IsProfileValid()) return TS_EmptyProfile;
  if (!std::isfinite(x + y)) return TS_BadInput;
  const double height = y + m_height.GetDbl();
  const GMP::Point3DC point(x, height);
  double nearest = std::numeric_limits<double>::infinity();
  const size_t count = m_elements.size();
  const auto take = [&](size_t element, const GMP::Point3DC& place, double onElement, double distance, bool isRight) {
    if (!(distance < nearest)) return;
    nearest = distance;
    foot = {place.GetX(),
            place.GetY() - m_height.GetDbl(),
            isRight == m_isClockwise ? -distance : distance,
            m_starts[element] + onElement,
            element,
            onElement};
  };
  for (size_t i = only.value_or(0); i < (only ? *only + 1 : count) && i < count; ++i) {
    const GMP::SegmentC& element = *m_elements[i];
    GMP::Point3DC place;
    double along = 0, right = 0;
    if (element.ProjectPointToCurve(point, place, along, right) == 0) take(i, place, along, std::abs(right), right > 0);
    // Beyond an end the corner is the nearest place
    for (const bool isEnd : {false, true}) {
      const GMP::Point3DC& corner = isEnd ? *element.GetToPoint() : *element.GetFromPoint();
      const bool hasNeighbour = m_isClosed || (isEnd ? i + 1 < count : i > 0);
      const GMP::SegmentC& other = *m_elements[(i + (isEnd ? 1 : count - 1)) % count];
      const double own = isEnd ? element.GetEndDirection() : element.GetStartDirection();
      const double next = !hasNeighbour ? own : isEnd ? other.GetStartDirection() : other.GetEndDirection();
      take(i, corner, isEnd ? element.GetLength() : 0, std::hypot(x - corner.GetX(), height - corner.GetY()),
           GetSide(corner, own, next, x, height) < 0);
    }
  }
  if (!std::isfinite(nearest)) return TS_NothingNear;
  if (FootS any; only && ProjectPoint(x, y, any) == TS_Ok) foot.offset = std::copysign(foot.offset, any.offset);
  return TS_Ok;
}

int TunnelCalcC::ProjectShiftedPoint(double shiftX, double shiftY, double x, double y, FootS& foot) const {
  if (!IsProfileValid()) return TS_BadInput;
  const int status = ProjectPoint(x - shiftX, y - shiftY, foot);
  if (status == TS_Ok) foot.x += shiftX, foot.y += shiftY;
  return status;
}

int TunnelCalcC::CalcActualValues(double x, double y, ActualS& actual, std::optional<size_t> element) const {
  if (const int status = ProjectPoint(x, y, actual, element); status != TS_Ok) return status;
  actual.percent = 100 * actual.onElement / m_elements[actual.element]->GetLength();
  actual.distanceFromTop.SetInvalid();
  double top = 0, before = 0, behind = 0;
  if (GetTopPosition(top, before, behind) != TS_Ok) return TS_Ok;
  double way = actual.along - top;
  if (-way > before) way += GetLength();
  if (way > behind) way -= GetLength();
  actual.distanceFromTop = m_isClockwise ? way : -way;
  return TS_Ok;
}

int TunnelCalcC::ProjectOnAxis(double x, double y, double& across, double& along) const {
  if (!IsProfileValid() || !m_rotation.IsValid() || !std::isfinite(x + y)) return TS_BadInput;
  const double c = std::cos(m_rotation.GetDbl()), s = std::sin(m_rotation.GetDbl());
  across = x * c - y * s, along = x * s + y * c;
  return TS_Ok;
}
}
