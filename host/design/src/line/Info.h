#pragma once
#include "line/Axis.h"

namespace RCL {
Ptr<Polyline3DInfoI> MakeInfo(const AxisC&, double distance, ExtStatusT plan,
                              ExtStatusT height);  // keeps nothing of the line
}
