#include "Curves.h"
#include "MapState.h"
#include "design/Drawing.h"

namespace GSV {
using DrawingT = RCL::DrawingC;

void MapStateC::VisitDrawings(const ViewC& view, const ItemFn& visit) const {
  if (std::ranges::none_of(std::array{OT_CadPoint, OT_CadLine, OT_CadArea, OT_CadText},
                           [&](ObjectTypeT t) { return filter.kinds.Contains(t); }))
    return;
  constexpr std::array types{OT_CadPoint, OT_CadLine, OT_CadArea, OT_CadText, OT_CadArea};  // by DrawingC::KindT
  const BoxS bounds = view.GetBounds();
  for (const auto& drawing : DrawingT::GetAll()) {
    for (const auto& shape : drawing->GetItems()) {
      BoxS box;
      box.Add(shape.extent.GetMin().GetY(), shape.extent.GetMin().GetX());
      box.Add(shape.extent.GetMax().GetY(), shape.extent.GetMax().GetX());
      const ObjectTypeT type = types[shape.kind];
      if (!bounds.Touches(box) || DrawingT::GetHiddenLayers().contains(shape.layer) ||
          !filter.Shows(ItemT(nullptr, type, shape.id)))
        continue;
      DrawItemS item{};
      Prepare(item, {nullptr, type, shape.id});
      item.argb = shape.colour;
      item.lineWidth = 1;
      item.label = shape.text;
      item.points = SplitGeometry(*shape.shape, view.GetSagitta());
      item.closed = shape.kind == DrawingT::DK_Area || shape.kind == DrawingT::DK_Mesh;
      item.kind = shape.kind == DrawingT::DK_Text    ? SceneItemS::Symbol
                  : shape.kind == DrawingT::DK_Point ? SceneItemS::Dot
                                                     : SceneItemS::Line;
      item.symbol = SYM_NoSymbol;
      item.size = 4;
      if (const auto* point = dynamic_cast<const GMP::Point3DC*>(shape.shape.Get())) item.points = {CoordPntC(*point)};
      visit(item);
    }
  }
}
}
