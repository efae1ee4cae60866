#pragma once
#include "RTK_Writers.h"
#include "job/CoordSystem.h"

namespace RTK {
// The chapter on the coordinate system: its parts with their parameters and control points. Lengths in metres.
void WriteCoordSystem(WriterI&, const ODM::DbTransformationSetC&);
}
