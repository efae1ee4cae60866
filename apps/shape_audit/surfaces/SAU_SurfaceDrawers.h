#pragma once
#include "map/SAU_Canvas.h"
#include "surfaces/SAU_Surface.h"

namespace SAU {
const ReferenceDrawer* FindSurfaceDrawer(const ReferenceI&);  // null: it is no mesh and no outline
// All triangles as one item; the element that is tapped is the number of the triangle. -1: none.
int DrawTriangles(Canvas&, const Mesh&, uint32_t argb);
}
