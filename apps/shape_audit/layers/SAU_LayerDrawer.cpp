#include "layers/SAU_LayerDrawer.h"

#include "layers/SAU_TunnelLayer.h"

namespace SAU {
namespace {
// The design as it is where the point lies, and the surface of a tunnel.
class LayerDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    if (const Mesh* surface = reference.GetMesh()) GetDrawer(*surface).DrawModel(canvas, *surface);
  }
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData&, const Point& measured) const override {
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    for (const auto& chain : static_cast<const CausewayLayer&>(reference).GetCrossSection(measured))
      canvas.DrawLine(chain);
    const Mesh* const surface = reference.GetMesh();
    ProjectionData onSurface;
    if (!surface || !canvas.Options.meshFaces) return;
    surface->Project(onSurface, measured);
    GetDrawer(*surface).Draw(canvas, *surface, onSurface, measured);
  }
};
}

const ReferenceDrawer* FindLayerDrawer(const ReferenceI& reference) {
  static const LayerDrawer layer;
  return dynamic_cast<const CausewayLayer*>(&reference) ? &layer : nullptr;
}
}
