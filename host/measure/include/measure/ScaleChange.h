#pragma once
#include "records/Position.h"

namespace TPI {
// What a distance that was reduced for the station in force is to be multiplied by when it was measured from another
// one: sea level and projection have a scale of their own there. Without a height that for sea level stays.
double GetScaleChange(const SDI::PositionC& station);

// A station that nobody knows coordinates of is the job's first, second, ... of them. Each lies by itself, on no map,
// with all that is seen from there.
SDI::PositionC GetAssumedPlace(int number);
constexpr double ASSUMED_REACH = 700;  // metres, not quite half way to the next one
// False once it was given its true coordinates.
bool IsAssumed(const SDI::PositionC& station);
}
