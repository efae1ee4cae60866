#pragma once
#include "map/SAU_Canvas.h"

namespace SAU {
const ReferenceDrawer* FindPrimitiveDrawer(const ReferenceI&);  // null: it is no primitive
}
