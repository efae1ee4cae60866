#pragma once
#include "map/SAU_Canvas.h"

namespace SAU {
const ReferenceDrawer* FindIfcDrawer(
    const ReferenceI&);  // also of several references as one; null: it is none of these
}
