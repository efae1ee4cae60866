#include "layers/SAU_LayerDrawer.h"

#include "layers/SAU_CausewayLayer.h"

namespace SAU {
namespace {
// The design as it is where the point lies. The map draws the layer itself.
class LayerDrawer : public ReferenceDrawer {
  void Draw(Canvas& canvas, const ReferenceI& reference, const ProjectionData&, const Point& measured) const override {
    canvas.SetStyle(GSV::LS_Solid, COLOUR_Reference);
    for (const auto& chain : static_cast<const CausewayLayer&>(reference).GetCrossSection(measured))
      canvas.DrawLine(chain);
  }
};
}

const ReferenceDrawer* FindLayerDrawer(const ReferenceI& reference) {
  static const LayerDrawer layer;
  return dynamic_cast<const CausewayLayer*>(&reference) ? &layer : nullptr;
}
}
