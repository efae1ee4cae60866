#include "QRB_Map.h"

#include "brannlib/math/GMPEx_Point.h"
#include "brannlib/survey/map/ABLEx_GsvTool.h"

namespace QRB {
std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  QTN_ASSERT(ABLEx::SetUpSurveyMap(*map));
  return map;
}

void DrawArray(GSV::GeospatialViewCtrlC& map, const CoronaModelC& model) {
  GSV::AppDataManagerI* drawing = map.GetViewAppDataManager(GSV::GSV_Plan);
  if (!QTN_ASSERT(drawing)) return;
  drawing->RemoveAll();
  const auto& points = model.GetData().points;
  const GMPEx::Point from(points[MS_Mic1].position);
  for (const MeasStatusT mic : {MS_Mic2, MS_Mic3})
    if (const GMPEx::Point to(points[mic].position);
        model.GetMeasStatus() > mic && std::isfinite(from.x) && std::isfinite(to.x))
      drawing->AddLine(GSV::CoordPntVecT(from.ToGMP(), to.ToGMP()), GSV::LS_Solid, "black", GSV::ADF_Emphasised);
}
}
