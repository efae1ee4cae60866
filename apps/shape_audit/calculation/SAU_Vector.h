#pragma once
#include "points/SAU_PointCloud.h"

namespace SAU {
inline bool IsFinite(const Point& p) { return std::isfinite(p.x + p.y + p.z); }
}
