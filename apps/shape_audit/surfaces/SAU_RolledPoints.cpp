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
      m_flat.push_back({p.x, y, points.size() <= FEW ? 0 : std::hypot(p.y, p.z)});
      m_numbers[GetKey(m_flat.back())] = i;
    }
  }
}

std::vector<RolledPoints::FaceS> RolledPoints::GetFaces(const HostSurfaceT& flat) const {
  std::vector<FaceS> faces;
  uint32_t count = 0;
  flat.GetNumberTriangles(count);
  std::array<Point, 3> corners;
  for (uint32_t i = 0; i < count; ++i) {
    flat.GetTriangle(i, corners);
    const double middle = (corners[0].y + corners[1].y + corners[2].y) / 3;
    if (middle < -m_halfTurn || middle >= m_halfTurn) continue;  // its twin counts
    const auto [low, high] = std::minmax({corners[0].y, corners[1].y, corners[2].y});
    FaceS face{{}, high - low};
    for (size_t k = 0; k < 3; ++k) {
      const auto found = m_numbers.find(GetKey(corners[k]));
      if (!QTN_ASSERT(found != m_numbers.end())) return {};
      face.points[k] = found->second;
    }
    const auto& p = face.points;
    if (p[0] != p[1] && p[1] != p[2] && p[2] != p[0]) faces.push_back(face);
  }
  return faces;
}

// Around a floor that nobody measured, or what stood in the way, points have much narrower faces, too. Above a scanner
// they lie so close together that all others are wide beside them: those are as wide as most.
void RolledPoints::DropBridges(std::vector<FaceS>& faces) const {
  if (faces.empty()) return;
  std::vector<std::vector<double>> widths(m_points.size());  // at each point
  for (const FaceS& face : faces) {
    for (const uint32_t point : face.points) widths[point].push_back(face.width);
  }
  for (auto& around : widths) std::ranges::sort(around);
  const auto half = faces.begin() + std::ptrdiff_t(faces.size() / 2);
  std::ranges::nth_element(faces, half, {}, &FaceS::width);
  std::erase_if(faces, [&, usual = half->width](const FaceS& face) {
    const auto isWideAt = [&](uint32_t point) {
      return face.width > FARTHER * std::max(usual, widths[point][widths[point].size() / 4]);
    };
    return std::ranges::count_if(face.points, isWideAt) > 1;
  });
}

std::shared_ptr<RolledPoints::HostSurfaceT> RolledPoints::RollUp(const HostSurfaceT& flat) const {
  std::vector<FaceS> faces = GetFaces(flat);
  DropBridges(faces);
  std::vector<uint32_t> corners;
  for (const FaceS& face : faces) corners.insert(corners.end(), face.points.begin(), face.points.end());
  auto surface = std::make_shared<HostSurfaceT>();
  return !corners.empty() && QTN::isSuccess(surface->SetTriangles(m_points, corners)) ? surface : nullptr;
}
}
