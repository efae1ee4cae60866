#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "records/Position.h"

namespace GMPEx {
// A place in the grid: easting, northing, height. Undefined at first.
struct Point {
  double x, y, z;
  Point();
  Point(double, double, double);
  explicit Point(const SDI::CoordinatePointC&);
  // Brought into the grid of the job. Undefined, with a line in the log, when that cannot be done.
  explicit Point(const SDI::PositionC&);
  double Distance2DTo(const Point&) const;
  double Distance3DTo(const Point&) const;
  // Clockwise from north in [0, 2 pi). 0 for equal places, NaN for an undefined one.
  double AzimuthTo(const Point&) const;
  double ElevationAngleTo(const Point&) const;  // 0 below 0.1 mm of height difference
  Point Polar(double distance, double azimuth) const;
  GMP::Point3DC ToGMP() const;
  SDI::CoordinatePointC ToSDI() const;
};

// A straight between two places.
struct Line {
  Point from, to;
  // The foot may lie beyond the ends. It has no height. On a line without length it is its start.
  Point Project2D(const Point&) const;
  std::vector<SDI::CoordinatePointC> ToSDI() const;
};
}
