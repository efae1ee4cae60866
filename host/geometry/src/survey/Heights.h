#pragma once
#include "survey/Resection.h"

namespace MAT {
// Height of the station as weighted mean of what each target gives; `weight` takes the plan distance. 7, or 12 without
// a usable target.
ResultT AdjustHeight(const std::vector<TargetT>&, size_t count, double acceptance, bool robust,
                     const std::function<double(double)>& weight, SDI::PositionC& station,
                     std::vector<ResidualT>& height);
}
