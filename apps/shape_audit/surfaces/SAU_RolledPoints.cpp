#include "surfaces/SAU_RolledPoints.h"
#include "points/SAU_PointCloud.h"

#include <random>

namespace SAU {
RolledPoints::RolledPoints(const std::vector<Point>& points, const std::vector<Point>& places) : m_points(points) {
  constexpr double looseness = 0.001;  // regular rings would leave the choice of the diagonal open
  double radius = 0;
  for (const Point& p : places) radius += std::hypot(p.y, p.z) / double(places.size());
  m_halfTurn = std::numbers::pi * radius;
  std::minstd_rand random;
  std::uniform_real_distribution<double> shake(-looseness / 2, looseness / 2);
  for (uint32_t i = 0; i < places.size(); ++i) {
    const Point& p = places[i];
    const double around = std::atan2(p.z, p.y) * radius + shake(random);
    for (const double y : {around, around > 0 ? around - 2 * m_halfTurn : around + 2 * m_halfTurn}) {
      m_flat.push_back({p.x, y, AreFew() ? 0 : std::hypot(p.y, p.z)});
      m_numbers[GetKey(m_flat.back())] = i;
    }
  }
}

bool RolledPoints::AreFew() const {
  constexpr size_t few = 3000;
  return m_points.size() <= few;
}

// Much wider triangles than usual lead over what nobody measured, a floor or what stood in the way. Usual is what a
// quarter of the surface has at most: so much is there of a pipe that was measured from above, too.
void RolledPoints::DropWide(std::vector<TriangleT>& triangles) {
  constexpr double part = 0.25;
  const auto getWidth = [](const TriangleT& t) {
    return std::max({t[0].y, t[1].y, t[2].y}) - std::min({t[0].y, t[1].y, t[2].y});
  };
  const auto getArea = [](const TriangleT& t) {
    return std::abs((t[1].x - t[0].x) * (t[2].y - t[0].y) - (t[1].y - t[0].y) * (t[2].x - t[0].x));
  };
  double rest = 0, usual = 0;
  for (const TriangleT& triangle : triangles) rest += part * getArea(triangle);
  std::ranges::sort(triangles, {}, getWidth);
  for (size_t i = 0; i < triangles.size() && rest >= 0; ++i)
    usual = getWidth(triangles[i]), rest -= getArea(triangles[i]);
  std::erase_if(triangles, [&](const TriangleT& triangle) { return getWidth(triangle) > FARTHER * usual; });
}

std::shared_ptr<RolledPoints::HostSurfaceT> RolledPoints::RollUp(const HostSurfaceT& flat) const {
  std::map<double, std::vector<TriangleT>> stretches;  // far from a scanner all points lie farther apart
  uint32_t count = 0;
  flat.GetNumberTriangles(count);
  TriangleT next;
  for (uint32_t i = 0; i < count; ++i) {
    flat.GetTriangle(i, next);
    const double middle = (next[0].y + next[1].y + next[2].y) / 3;
    if (middle < -m_halfTurn || middle >= m_halfTurn) continue;  // its twin counts
    stretches[std::floor((next[0].x + next[1].x + next[2].x) / m_halfTurn)].push_back(next);
  }
  std::vector<TriangleT> triangles;
  for (auto& [at, stretch] : stretches) {
    DropWide(stretch);
    triangles.insert(triangles.end(), stretch.begin(), stretch.end());
  }
  std::vector<uint32_t> corners;
  for (const TriangleT& triangle : triangles) {
    std::array<uint32_t, 3> numbers{};
    for (size_t k = 0; k < 3; ++k) {
      const auto found = m_numbers.find(GetKey(triangle[k]));
      if (!QTN_ASSERT(found != m_numbers.end())) return nullptr;
      numbers[k] = found->second;
    }
    if (numbers[0] != numbers[1] && numbers[1] != numbers[2] && numbers[2] != numbers[0])
      corners.insert(corners.end(), numbers.begin(), numbers.end());
  }
  auto surface = std::make_shared<HostSurfaceT>();
  return !corners.empty() && QTN::isSuccess(surface->SetTriangles(m_points, corners)) ? surface : nullptr;
}
}
