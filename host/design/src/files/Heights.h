#pragma once
#include "geometry/Line.h"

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
// A plan has zeros in place of heights: whoever sets up on one of its points has none then, not the sea's.
inline void DropZeros(const std::vector<GMP::GeometryC*>& all) {
  if (std::ranges::any_of(all, [](GMP::GeometryC* shape) { return HasHeights(*shape); })) return;
  for (GMP::GeometryC* shape : all) DropHeights(*shape);
}
}
