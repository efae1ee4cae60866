#pragma once
#include "geometry/Vector.h"

namespace IFC {
using PointT = ZETA::Vector2T;
using RingT = std::vector<PointT>;  // its first point does not come again
double GetArea(const RingT&);       // positive: counter-clockwise
// Corners that are rounded have a radius. Empty when an arc does not fit.
RingT Round(const RingT&, const std::vector<double>& radii);
int CountChords(double radius, double angle);  // that stay within a millimetre of an arc
// Triangles of an area with holes, counter-clockwise; corners count through all rings. False when the rings cross.
bool Triangulate(const std::vector<RingT>&, std::vector<std::array<uint32_t, 3>>&);
}
