#pragma once
#include "base/Std.h"
#include "records/Position.h"
#include "records/Tps.h"

// Where the telescope must point for a reflector of that height to stand over the target, from the tilting axis of the
// station in force. hz is oriented to north; v is NaN when a height is missing: turn hz alone then. False without a
// station or plan coordinates, or right above the station.
namespace TBLEx {
bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, double& hz, double& v);
// From a station that is computed but not in force: hz as the circle reads it under the one that is.
bool DirectionToPoint(const SDI::PositionC& target, double reflectorHeight, const SDI::TPSSetupDataC& from, double& hz,
                      double& v);
}
