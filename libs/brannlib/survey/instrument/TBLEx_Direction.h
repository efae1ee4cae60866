#pragma once
#include "base/Std.h"
#include "records/Position.h"

// Where the telescope must point for a reflector of that height to stand over the target, from the tilting axis of the
// station in force. hz is oriented to north; v is NaN when a height is missing: turn hz alone then. False without a
// station or plan coordinates, or right above the station.
namespace TBLEx {
bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, double& hz, double& v);
}
