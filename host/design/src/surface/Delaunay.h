#pragma once
#include "surface/Vectors.h"

namespace QTN {
// Triangles over points in plan, each with an empty circumcircle. Points on one place count once. None: all in a row,
// or more than 200 km apart.
std::vector<std::array<uint32_t, 3>> Triangulate(const std::vector<ZETA::Vector2T>&);
}
