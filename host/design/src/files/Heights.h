#pragma once
#include "geometry/Line.h"

// A plan has zeros in place of heights: whoever sets up on one of its points has none then, not the sea's.
namespace RCL {
inline bool HasHeights(GMP::GeometryC& shape) {
  bool has = false;
  shape.MapPoints([&has](GMP::Point3DC& point) {
    has = has || std::abs(point.GetZ()) > 0;
    return !has;
  });
  return has;
}
inline void DropHeights(GMP::GeometryC& shape) {
  shape.MapPoints([](GMP::Point3DC& point) { return point.SetZ(GMP::NaN()), true; });
}
}
