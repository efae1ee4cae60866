#include "surfaces/SAU_Profiles.h"
#include "points/SAU_PointCloud.h"

namespace SAU {
namespace {
constexpr double SAME = 1e-6;
Point Normalized(const Point& p) {
  const double length = Length(p);
  return length > 0 ? 1 / length * p : p;
}
}

Profiles::Profiles(ChainsT chains, const Point& normal) : m_chains(std::move(chains)), m_normal(Normalized(normal)) {
  std::vector<QTN::BoxS> boxes;
  for (uint32_t chain = 0; chain < m_chains.size(); ++chain) {
    auto& points = m_chains[chain];
    points.erase(
        std::unique(points.begin(), points.end(), [](const Point& a, const Point& b) { return Length(b - a) < SAME; }),
        points.end());
    for (uint32_t i = 1; i < points.size(); ++i) {
      m_segments.push_back({chain, i - 1});
      QTN::BoxS& box = boxes.emplace_back();
      for (const Point& end : {points[i - 1], points[i]}) box.Add(end), m_box.Add(end);
    }
  }
  m_index.emplace(boxes);
}

std::shared_ptr<Profiles> Profiles::Create(ChainsT chains, const Point& normal, const Point& origin, double size) {
  ChainsT near;
  for (const auto& chain : chains) {
    bool isOpen = false;
    for (size_t i = 1; i < chain.size(); ++i) {
      const Point way = chain[i] - chain[i - 1];
      const double at = std::clamp(Dot(origin - chain[i - 1], way) / std::max(Dot(way, way), SAME * SAME), 0.0, 1.0);
      const bool isNear = Length(chain[i - 1] + at * way - origin) <= size;
      if (isNear && !isOpen) near.push_back({chain[i - 1]});
      if (isNear) near.back().push_back(chain[i]);
      isOpen = isNear;
    }
  }
  auto profiles = std::make_shared<Profiles>(std::move(near), normal);
  return profiles->m_segments.empty() ? nullptr : profiles;
}

// Noise turns the short straights at the border of a scan any way: the surface knows its sides there.
Point Profiles::GetSide(const Point& from, const Point& to) const {
  Point foot, normal;
  uint32_t triangle = 0;
  if (m_surface &&
      QTN::isSuccess(QTN::Calculation3D().ProjectPoint(*m_surface, 0.5 * (from + to), foot, triangle, &normal))) {
    const Point side = normal - Dot(normal, m_normal) * m_normal;
    if (Length(side) > SAME) return Normalized(side);
  }
  return Normalized(Cross(m_normal, to - from));
}

// To the positive side. At a corner the mean of both segments: it is right for sharp ones too.
Point Profiles::GetOutward(const PlaceS& place, const Point& foot) const {
  const auto& points = m_chains[place.chain];
  const auto getSide = [&](size_t segment) { return GetSide(points[segment], points[segment + 1]); };
  const size_t at = place.segment, last = points.size() - 2;
  const bool isClosed = points.size() > 2 && Length(points.back() - points.front()) < SAME;
  Point side = getSide(at);
  if (Length(foot - points[at]) < SAME && (at > 0 || isClosed))
    side = side + getSide(at > 0 ? at - 1 : last);
  else if (Length(foot - points[at + 1]) < SAME && (at < last || isClosed))
    side = side + getSide(at < last ? at + 1 : 0);
  return Normalized(side);
}

void Profiles::Project(ProjectionData& data, const Point& point) const {
  double best = HUGE_VAL;
  uint32_t nearest = UINT32_MAX;
  Point foot;
  m_index->FindNearest(point, [&](uint32_t i) {
    const auto& [chain, segment] = m_segments[i];
    const Point from = m_chains[chain][segment], way = m_chains[chain][segment + 1] - from;
    const Point place = from + std::clamp(Dot(point - from, way) / Dot(way, way), 0.0, 1.0) * way;
    const double distance = Dot(point - place, point - place);
    if (distance < best || (distance == best && i < nearest)) best = distance, nearest = i, foot = place;
    return best;
  });
  if (nearest == UINT32_MAX) return;
  data.Normal = GetOutward(m_segments[nearest], foot);
  data[ProjectionData::S_Distance] = std::copysign(std::sqrt(best), Dot(point - foot, data.Normal));
  data.SetFoot(foot);
}

QTN::BoxS Profiles::GetBox() const { return m_box; }
void Profiles::WriteXml(IO::XmlStreamWriterC& writer) const {
  for (const auto& chain : m_chains) {
    writer.StartElement("Polyline3D");
    for (const Point& p : chain)
      writer.StartElement("Pt").WriteAttribute("x", p.x).WriteAttribute("y", p.y).WriteAttribute("z", p.z).EndElement();
    writer.EndElement();
  }
}
}
