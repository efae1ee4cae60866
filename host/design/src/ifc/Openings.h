#pragma once
#include "ifc/Body.h"

namespace IFC {
// What is left of an area with holes when others are taken out of it; each piece is an outline with its holes.
std::vector<std::vector<RingT>> Subtract(const std::vector<RingT>& area, const std::vector<std::vector<RingT>>& cuts);

// A solid with openings that go right through it, all the same way: windows of a wall, shafts of a slab. All places are
// in one system. Throws UnknownS for recesses and openings that run askew.
std::vector<TriangleT> CutOpenings(const ExtrusionS& solid, const std::vector<ExtrusionS>& openings);
}
