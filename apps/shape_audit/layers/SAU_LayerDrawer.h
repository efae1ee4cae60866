#pragma once
#include "map/SAU_Canvas.h"

namespace SAU {
const ReferenceDrawer* FindLayerDrawer(const ReferenceI&);  // null: it is no layer of a road or tunnel
}
