#include "result/OBT_ResultPage.h"

#include "OBT_Texts.h"
#include "app/HostNumbers.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Config.h"

namespace OBT {
namespace {
constexpr int DLG_PAGE_Result = 1;
enum CtrlIdT {
  ID_PointId = 1,
  ID_Hz,
  ID_V,
  ID_SlopeDist,
  ID_HeightDiff,
  ID_North,
  ID_East,
  ID_Height,
  ID_QualityNorth,
  ID_QualityEast,
  ID_QualityHeight,
  ID_DistanceError,
  ID_Scale
};
using LineC = GUI::ComboLineCtrlC;
}

HptResultPageDialogC::HptResultPageDialogC(OBTModelC* poObtModel)
    : m_model(*poObtModel), m_settings(this, &HptResultPageDialogC::OnSettings) {
  SetId(DLG_PAGE_Result);
}

void HptResultPageDialogC::OnInitDialog() {
  BuildControls();
  StandardDialogC::OnInitDialog();
}

void HptResultPageDialogC::BuildControls() {
  const auto add = [&](int id, int kind, const StringC& caption) {
    LineC* line = GUI::AddOutput(*this, kind, caption);
    line->SetId(id);
    return line;
  };
  const auto addPlan = [&](int north, const StringC& northText, int east, const StringC& eastText) {
    const auto [first, second] = GUI::InPlanOrder(std::pair(east, eastText), std::pair(north, northText));
    for (const auto& [id, caption] : {first, second}) add(id, LineC::IC_Distance, caption);
    return first.first;
  };
  m_coordinateOrder = GUI::ConfigC::Instance()->GetCoordinateOrder();

  auto* m_poPointID = GUIEx::AddHostLine(*this, ABL::LINE_POINT_ID, &m_model);
  if (QTN_ASSERT(m_poPointID)) {
    m_poPointID->SetId(ID_PointId);
    QTN_ASSERT(Group(m_poPointID, m_poPointID));
  }
  const int firstPlace = addPlan(ID_North, HostText(HOST_Northing), ID_East, HostText(HOST_Easting));
  add(ID_Height, LineC::IC_Distance, HostText(HOST_Height));
  QTN_ASSERT(Group(firstPlace, ID_Height));
  const int firstQuality = addPlan(ID_QualityNorth, Text(P_OBT_QUALITY_X), ID_QualityEast, Text(P_OBT_QUALITY_Y));
  add(ID_QualityHeight, LineC::IC_Distance, Text(P_OBT_QUALITY_Z));
  QTN_ASSERT(Group(firstQuality, ID_QualityHeight));
  const bool auxiliary = m_model.method == METHOD_AuxiliaryRod;
  add(ID_DistanceError, LineC::IC_Distance, Text(auxiliary ? P_OBT_AUX_ROD_DISTANCE_ERROR : P_OBT_ROD_DISTANCE_ERROR));
  add(ID_Scale, LineC::IC_Float, Text(auxiliary ? P_OBT_AUX_ROD_SCALE : P_OBT_ROD_SCALE))
      ->GetFloatInputCtrl()
      ->SetDecimalPlaces(6);
  QTN_ASSERT(Group(ID_DistanceError, ID_Scale));
  add(ID_Hz, LineC::IC_AngleHz, HostText(HOST_HorizontalAngle));
  add(ID_V, LineC::IC_AngleVt, HostText(HOST_VerticalAngle));
  add(ID_SlopeDist, LineC::IC_Distance, HostText(HOST_SlopeDistance));
  add(ID_HeightDiff, LineC::IC_Distance, HostText(HOST_HeightDifference));
  QTN_ASSERT(Group(ID_Hz, ID_HeightDiff));
}

void HptResultPageDialogC::RefreshControls() {
  StandardDialogC::RefreshControls();
  const RodC* rod = m_model.GetResultRod();
  if (!QTN_ASSERT(rod)) return;
  const RodPointC& hidden = rod->GetHiddenPoint();
  const RodResultC& result = rod->result;
  const std::pair<int, double> values[] = {{ID_Hz, hidden.polar.hz},
                                           {ID_V, hidden.polar.v},
                                           {ID_SlopeDist, hidden.polar.slopeDist},
                                           {ID_HeightDiff, hidden.polar.heightDiff},
                                           {ID_North, hidden.place.north},
                                           {ID_East, hidden.place.east},
                                           {ID_Height, hidden.place.height},
                                           {ID_QualityNorth, result.qualityNorth},
                                           {ID_QualityEast, result.qualityEast},
                                           {ID_QualityHeight, result.qualityHeight},
                                           {ID_DistanceError, result.distanceError},
                                           {ID_Scale, result.scale}};
  for (const auto& [id, value] : values) {
    auto* line = GetCtrlAs<LineC>(id);
    if (!line) continue;
    if (std::isfinite(value))
      line->GetValueInputCtrl()->SetValue(value);
    else
      line->GetValueInputCtrl()->SetEmpty();
  }
}

void HptResultPageDialogC::OnDialogActivated() {
  StandardDialogC::OnDialogActivated();
  m_settings.Attach(GUI::ConfigC::Instance()->GetSubject());
}

void HptResultPageDialogC::OnSettings(int, int) {
  if (GUI::ConfigC::Instance()->GetCoordinateOrder() == m_coordinateOrder) return;
  for (int id = ID_PointId; id <= ID_Scale; ++id)
    if (GUI::CtrlC* ctrl = GetCtrl(id)) DeleteCtrl(ctrl);
  BuildControls();
  RefreshControls();
}

HiddenPtResultControllerC::HiddenPtResultControllerC(OBTModelC* poObtModel) {
  QTN_ASSERT(ModelHandlerC::SetModel(poObtModel));
  m_page = AddDialog(DLG_PAGE_Result, std::make_unique<HptResultPageDialogC>(poObtModel), true);
  QTN_ASSERT(m_page);
  QTN_ASSERT(SetActiveDialog(DLG_PAGE_Result, false));
}
}
