#include "View.h"

namespace GSV {
namespace {
constexpr double NEAREST = 0.1;  // metres before the camera
}

void BoxS::Add(double northing, double easting) {
  if (std::isnan(northing) || std::isnan(easting)) return;
  minN = std::min(minN, northing), maxN = std::max(maxN, northing);
  minE = std::min(minE, easting), maxE = std::max(maxE, easting);
}
bool BoxS::Touches(const BoxS& b) const { return minN <= b.maxN && b.minN <= maxN && minE <= b.maxE && b.minE <= maxE; }

ViewC::ViewC(GeospatialViewTypeT type, const ViewportS& port, int width, int height, double ground, double heightScale)
    : m_type(type),
      m_port(port),
      m_width(width),
      m_height(height),
      m_ground(ground),
      m_heightScale(heightScale),
      m_sinA(std::sin(port.azimuth)),
      m_cosA(std::cos(port.azimuth)) {
  if (type == GSV_Orbital) m_sinE = std::sin(port.elevation), m_cosE = std::cos(port.elevation);
  if (IsSection(type)) m_sinA = 0, m_cosA = 1;
}

void ViewC::SetCamera(const CameraS& camera) { m_camera = camera; }

double ViewC::GetCameraDepth(const CoordPntC& p) const {
  const CameraS& c = *m_camera;
  const double n = p.GetNorthing() - c.northing, e = p.GetEasting() - c.easting;
  const double h = (p.HasHeight() ? p.GetHeight() : m_ground) - c.height;
  return (n * std::cos(c.azimuth) + e * std::sin(c.azimuth)) * std::sin(c.zenith) + h * std::cos(c.zenith);
}

std::optional<PixelS> ViewC::ToPixel(const CoordPntC& p) const {
  const double middleX = m_width / 2.0, middleY = m_height / 2.0;
  if (IsSection(m_type)) {
    const double up = GetUp(m_type, p);
    if (std::isnan(p.GetEasting()) || !(up > SDI::NO_HEIGHT)) return {};
    return PixelS{middleX + (p.GetEasting() - m_port.easting) / m_port.metresPerPixel,
                  middleY - (up - m_port.northing) * m_heightScale / m_port.metresPerPixel};
  }
  if (std::isnan(p.GetNorthing()) || std::isnan(p.GetEasting())) return {};
  if (m_camera) {
    const CameraS& c = *m_camera;
    const double n = p.GetNorthing() - c.northing, e = p.GetEasting() - c.easting;
    const double h = (p.HasHeight() ? p.GetHeight() : m_ground) - c.height;
    const double ahead = n * std::cos(c.azimuth) + e * std::sin(c.azimuth);
    const double right = e * std::cos(c.azimuth) - n * std::sin(c.azimuth);
    const double depth = GetCameraDepth(p), up = h * std::sin(c.zenith) - ahead * std::cos(c.zenith);
    if (depth < NEAREST) return {};
    const double focal = middleX / std::tan(c.width / 2);
    return PixelS{middleX + focal * right / depth, middleY - focal * up / depth};
  }
  const double n = p.GetNorthing() - m_port.northing, e = p.GetEasting() - m_port.easting;
  const double h = m_cosE != 0 && p.HasHeight() ? p.GetHeight() - m_ground : 0;
  return PixelS{middleX + (e * m_cosA - n * m_sinA) / m_port.metresPerPixel,
                middleY - ((e * m_sinA + n * m_cosA) * m_sinE + h * m_cosE) / m_port.metresPerPixel};
}

std::optional<PixelS> ViewC::FindEdge(const CoordPntC& from, const CoordPntC& to) const {
  const double depth = GetCameraDepth(from), t = (1.001 * NEAREST - depth) / (GetCameraDepth(to) - depth);
  const auto between = [t](double a, double b) { return a + t * (b - a); };
  const auto getHeight = [this](const CoordPntC& p) { return p.HasHeight() ? p.GetHeight() : m_ground; };
  return ToPixel({between(from.GetNorthing(), to.GetNorthing()), between(from.GetEasting(), to.GetEasting()),
                  between(getHeight(from), getHeight(to))});
}

void ViewC::VisitParts(std::span<const CoordPntC> line, const PartFn& visit) const {
  std::vector<PixelS> part;
  double depth = 0;
  const auto end = [&] {
    if (!part.empty()) visit(part, depth / double(part.size()));
    part.clear(), depth = 0;
  };
  for (size_t i = 0; i < line.size(); ++i) {
    const auto pixel = ToPixel(line[i]);
    const bool isOnEdge = m_camera && i > 0 && pixel.has_value() == part.empty();  // it comes into sight, or leaves it
    if (const auto edge = isOnEdge ? FindEdge(line[i - 1], line[i]) : std::nullopt) part.push_back(*edge);
    if (pixel)
      part.push_back(*pixel), depth += GetDepth(line[i]);
    else
      end();
  }
  end();
}

CoordPntC ViewC::ToMap(PixelS p) const {
  if (m_camera) {
    constexpr double FAR = 100;
    const CameraS& c = *m_camera;
    const double pixel = FAR * std::tan(c.width / 2) / (m_width / 2.0);
    const double right = (p.x - m_width / 2.0) * pixel, up = (m_height / 2.0 - p.y) * pixel;
    const double ahead = FAR * std::sin(c.zenith) - up * std::cos(c.zenith);
    return {c.northing + ahead * std::cos(c.azimuth) - right * std::sin(c.azimuth),
            c.easting + ahead * std::sin(c.azimuth) + right * std::cos(c.azimuth),
            c.height + FAR * std::cos(c.zenith) + up * std::sin(c.zenith)};
  }
  const double right = (p.x - m_width / 2.0) * m_port.metresPerPixel;
  const double up = (m_height / 2.0 - p.y) * m_port.metresPerPixel;
  const double nan = std::numeric_limits<double>::quiet_NaN();
  if (m_type == GSV_CrossSection) return {nan, m_port.easting + right, m_port.northing + up / m_heightScale};
  if (m_type == GSV_Profile) return {m_port.northing + up / m_heightScale, m_port.easting + right, nan};
  const double ahead = up / m_sinE;
  return {m_port.northing + ahead * m_cosA - right * m_sinA, m_port.easting + ahead * m_sinA + right * m_cosA, nan};
}

double ViewC::GetDepth(const CoordPntC& p) const {
  if (m_type != GSV_Orbital) return 0;
  const double h = p.HasHeight() ? p.GetHeight() - m_ground : 0;
  return (p.GetEasting() * m_sinA + p.GetNorthing() * m_cosA) * m_cosE - h * m_sinE;
}

BoxS ViewC::GetBounds() const {
  BoxS box;
  if (m_camera || m_type == GSV_Orbital) {  // heights move things into the picture from far outside
    const double all = std::numeric_limits<double>::max();
    box.Add(-all, -all);
    box.Add(all, all);
    return box;
  }
  for (double x : {0.0, double(m_width)}) {
    for (double y : {0.0, double(m_height)}) {
      const CoordPntC corner = ToMap({x, y});
      box.Add(corner.GetNorthing(), corner.GetEasting());
    }
  }
  return box;
}

double DistanceToSegment(PixelS p, PixelS a, PixelS b) {
  const double dx = b.x - a.x, dy = b.y - a.y, length2 = dx * dx + dy * dy;
  const double t = length2 > 0 ? std::clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / length2, 0.0, 1.0) : 0;
  return std::hypot(p.x - a.x - t * dx, p.y - a.y - t * dy);
}
bool IsInside(PixelS p, std::span<const PixelS> ring) {
  bool inside = false;
  for (size_t i = 0, j = ring.size() - 1; i < ring.size(); j = i++) {
    const PixelS a = ring[i], b = ring[j];
    if ((a.y > p.y) != (b.y > p.y) && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
  }
  return inside;
}
}
