/*
 * Plane geometry on places in the grid, and the way between them and the host's position types.
 * Bare coordinates are taken as grid values, while a position is first brought into the local
 * grid. An undefined place holds NaN, which runs on through later sums instead of stopping them.
 */
#include "brannlib/math/GMPEx_Point.h"

#include "brannlib/run/UTLEx_ThisApp.h"
#include "geometry/Cvt.h"

namespace GMPEx {
namespace {
constexpr double SAME_PLACE = 1e-4;

Point Take(const GMP::Point3DC& place) { return {place.GetX(), place.GetY(), place.GetZ()}; }
}

Point::Point() : Point(GMP::NaN(), GMP::NaN(), GMP::NaN()) {}
Point::Point(double easting, double northing, double height) : x(easting), y(northing), z(height) {}
Point::Point(const SDI::CoordinatePointC& point)
    : Point(Take(GMP::ToPoint(SDI::PositionC::InGrid(point.GetOrd1(), point.GetOrd2(), point.GetOrd3())))) {}

// Starts as the undefined point, so a failed transformation leaves NaN in all three values.
Point::Point(const SDI::PositionC& position) : Point() {
  SDI::PositionC local;
  if (CVT::TryToLocalGrid(position, local))
    *this = Take(GMP::ToPoint(local));
  else
    UTLEx::ThisAppC::Log().Write(6, "Can not transform position");
}

double Point::Distance2DTo(const Point& other) const { return std::hypot(other.x - x, other.y - y); }
double Point::Distance3DTo(const Point& other) const { return std::hypot(other.x - x, other.y - y, other.z - z); }

double Point::AzimuthTo(const Point& other) const {
  // East is the first argument, which makes the angle run clockwise from north: due east gives
  // pi/2, due west -pi/2 and then 3/2 pi.
  const double azimuth = std::atan2(other.x - x, other.y - y);
  if (azimuth >= 0) return azimuth + 0.0;  // never -0
  if (std::isnan(azimuth)) return azimuth;
  const double positive = azimuth + 2 * std::numbers::pi;
  // A tiny negative angle such as -1e-20 rounds to exactly 2 pi in the sum, which is outside the
  // range.
  return positive < 2 * std::numbers::pi ? positive : 0;
}

double Point::ElevationAngleTo(const Point& other) const {
  const double rise = other.z - z, distance = Distance2DTo(other);
  if (std::abs(rise) < SAME_PLACE) return 0;
  return distance < SAME_PLACE ? std::copysign(std::numbers::pi / 2, rise) : std::atan2(rise, distance);
}

Point Point::Polar(double distance, double azimuth) const {
  return {x + distance * std::sin(azimuth), y + distance * std::cos(azimuth), z};
}
GMP::Point3DC Point::ToGMP() const { return {x, y, z}; }
SDI::CoordinatePointC Point::ToSDI() const { return GMP::ToPosition(ToGMP()).GetCoordinates(); }

Point Line::Project2D(const Point& p) const {
  const double dx = to.x - from.x, dy = to.y - from.y, length2 = dx * dx + dy * dy;
  if (length2 < 1e-8) return from;
  // From (0,0) to (10,0), the point (15,3) gives t = 150 / 100 = 1.5 and the foot (15,0).
  const double t = ((p.x - from.x) * dx + (p.y - from.y) * dy) / length2;
  return {from.x + t * dx, from.y + t * dy, GMP::NaN()};
}
std::vector<SDI::CoordinatePointC> Line::ToSDI() const { return {from.ToSDI(), to.ToSDI()}; }
}
