#pragma once
#include "geometry/Line.h"
#include "geometry/Vector.h"

// Shapes of zones out of the numbers of a file. Places: x east, y north.
namespace LYT {
using RingT = std::vector<ZETA::Vector2T>;  // the last corner isn't the first one again
using RingsT = std::vector<RingT>;          // an outline, then its holes

// Sorts the rings of one record: each hole comes to the outline around it, whatever their order. What runs the same way
// round as the ring around it is an outline of its own.
std::vector<RingsT> GroupRings(std::vector<RingT>);
// Everything that lies no further than that from the outline, with sharp corners.
std::vector<RingsT> Widen(const RingT& outline, double distance);
// The rectangle around the way from one place to the other: half as wide, and as much longer at either end.
RingT MakeCorridor(const ZETA::Vector2T& from, const ZETA::Vector2T& to, double halfWidth);
// False: a ring has fewer than three corners.
bool MakeOutline(const RingsT&, GMP::PolycurveC&);
bool MakeCircle(const ZETA::Vector2T& centre, double radius, GMP::PolycurveC&);
}
