#pragma once
#include "geometry/Line.h"
#include "map/Values.h"

namespace GSV {
// The points of a shape, curves split so that no chord is farther than `sagitta` from its curve. Parts are separated by
// an empty point. Empty for a shape without any.
std::vector<CoordPntC> SplitGeometry(const GMP::GeometryBaseC&, double sagitta);
bool IsClosedCurve(const GMP::GeometryBaseC&);
}
