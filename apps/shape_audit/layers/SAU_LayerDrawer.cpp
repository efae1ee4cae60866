#include "layers/SAU_LayerDrawer.h"

#include "layers/SAU_TunnelLayer.h"

namespace SAU {
namespace {
// The lines of the layer, and the surface of a tunnel; for a point the design as it is there.
class LayerDrawer : public ReferenceDrawer {
  void DrawModel(Canvas& canvas, const ReferenceI& reference) const override {
    const RCL::LayerC& layer = static_cast<const CausewayLayer&>(reference).GetLayer();
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    for (size_t i = 0; const auto line = layer.GetStringline(i); ++i) canvas.DrawShape(*line->GetPolyline());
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
