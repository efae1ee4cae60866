#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "records/Position.h"

namespace GMPEx {
// easting, northing, height; undefined at first
struct Point {
  double x, y, z;
  // the second into the job's grid; undefined, with a line in the log, when that cannot be done
  Point();
  Point(double, double, double);
  explicit Point(const SDI::CoordinatePointC&);
  explicit Point(const SDI::PositionC&);
  // azimuth clockwise from north in [0, 2 pi), 0 for equal places, NaN for an undefined one; elevation 0
  // below 0.1 mm of height difference
  double Distance2DTo(const Point&) const;
  double Distance3DTo(const Point&) const;
  double AzimuthTo(const Point&) const;
  double ElevationAngleTo(const Point&) const;
  Point Polar(double distance, double azimuth) const;
  GMP::Point3DC ToGMP() const;
  SDI::CoordinatePointC ToSDI() const;
};

// the foot may lie beyond the ends and has no height; on a line without length it is its start
struct Line {
  Point from, to;
  Point Project2D(const Point&) const;
  std::vector<SDI::CoordinatePointC> ToSDI() const;
};
}
