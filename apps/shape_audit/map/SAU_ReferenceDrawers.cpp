#include "ifc/SAU_IfcDrawers.h"
#include "layers/SAU_LayerDrawer.h"
#include "map/SAU_Canvas.h"
#include "primitives/SAU_PrimitiveDrawers.h"
#include "surfaces/SAU_SurfaceDrawers.h"

namespace SAU {
const ReferenceDrawer& GetDrawer(const ReferenceI& reference) {
  static const ReferenceDrawer plain;
  if (const ReferenceDrawer* drawer = FindPrimitiveDrawer(reference)) return *drawer;
  if (const ReferenceDrawer* drawer = FindIfcDrawer(reference)) return *drawer;
  if (const ReferenceDrawer* drawer = FindLayerDrawer(reference)) return *drawer;
  if (const ReferenceDrawer* drawer = FindSurfaceDrawer(reference)) return *drawer;
  return plain;
}
}
