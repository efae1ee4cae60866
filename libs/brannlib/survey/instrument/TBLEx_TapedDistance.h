#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace TBLEx {
// What was taped level, from a point in the local grid on, as long as it is in the grid. With the total station by the
// corrections in force, like all that it measures; with satellites by the projection there, NaN outside of it.
double GetGridDistance(double taped, const SDI::PositionC& from);
}
