#pragma once
#include "base/Std.h"
#include "records/Position.h"

namespace ABL {
// Given or computed coordinates count before measured ones: a point elsewhere would not be seen under their id. Asks
// the user when the measuring job has such a point, and not at this place of its grid. True: the id may be used.
bool CheckKnownPoint(const StringC& id, const SDI::PositionC&);
}
