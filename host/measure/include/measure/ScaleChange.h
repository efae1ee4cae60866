#pragma once
#include "records/Position.h"

namespace TPI {
// What a distance that was reduced for the station in force is to be multiplied by when it was measured from another
// one: sea level and projection have a scale of their own there. Without a height that for sea level stays.
double GetScaleChange(const SDI::PositionC& station);
}
