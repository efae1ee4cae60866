#include "causeway/data/CW_ViewDataPages.h"

#include "CW_Texts.h"
#include "base/TestHost.h"
#include "causeway/lines/CW_SelectScope.h"
#include "causeway/map/CW_SectionView.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "geometry/Mat.h"
#include "gui/Config.h"
#include "gui/ValueText.h"

namespace CW {
using LineT = GUI::ComboLineCtrlC;

void ShowValue(LineT& line, const RCL::DoubleC& value) { line.GetValueInputCtrl()->SetValue(value.GetDbl()); }
void ShowSegmentType(LineT& line, int elementType) {
  StringC text;
  GetSegmentTypeStr(elementType, text);
  line.GetStringInputCtrl()->SetString(text);
}

void PlaceLinesS::Show(const GMP::Point3DC& point) const {
  ShowValue(*easting, point.GetX());
  ShowValue(*northing, point.GetY());
  ShowValue(*height, point.GetZ());
}
PlaceLinesS AddPlaceLines(GUI::StandardDialogC& page) {
  PlaceLinesS lines{};
  const auto [first, second] = GUI::InPlanOrder(std::pair(&lines.easting, P_CW_VD_EASTING_TOK),
                                                std::pair(&lines.northing, P_CW_VD_NORTHING_TOK));
  for (const auto& [line, caption] : {first, second, std::pair(&lines.height, P_CW_VD_HEIGHT_TOK)})
    *line = GUI::AddOutput(page, LineT::IC_Distance, Text(caption));
  QTN_ASSERT(page.Group(*first.first, lines.height));
  return lines;
}

int& GetLastPage(DataScreenT screen) {
  static std::array<int, SCR_Count> pages{};
  [[maybe_unused]] static const bool s_reset = (BSS::TestHostC::AtReset([] { pages.fill(0); }), true);
  return pages[screen];
}

// ---- Chainage

ViewChainageLineC::ViewChainageLineC(ViewDataModelC& model) : ComboLineCtrlC(IC_Chainage), m_model(model) {
  SetCaption(Text(P_CW_VED_CHAINAGE_TOK));
  m_inputObserver.Attach(GetSubject());
}
void ViewChainageLineC::RefreshControl() {
  const auto line = m_model.GetChainageStringline();
  const bool hasChainage = line && SetChainageRanges(*GetValueInputCtrl(), *line);
  SetCtrlState(hasChainage ? CS_ReadWrite : CS_FocusUnable);
  ShowValue(*this, m_model.GridToGround(m_model.GetChainage()));
}
bool ViewChainageLineC::FinishEdit() {
  m_isRefused = false;
  return ComboLineCtrlC::FinishEdit() && !m_isRefused;
}
void ViewChainageLineC::OnCtrlChanged(int event, int) {
  if (event != GUI::CE_EditEnd || GetValueInputCtrl()->IsEditCancelled()) return;
  const auto line = m_model.GetChainageStringline();
  const RCL::DoubleC typed = GetValueInputCtrl()->GetValue();
  RCL::ChainageC chainage = m_model.GetChainage();
  if (!line) return;
  m_isRefused = !typed.IsValid() || !SelectScope(*line, typed, chainage) || !m_model.SetChainage(chainage);
  if (m_isRefused) RefreshControl();
}

// ---- One line

ViewDataLineInfoDialogC::ViewDataLineInfoDialogC(ViewDataModelC& model) : m_model(model) {
  SetContext(490);
  m_lineName = AddCtrl(std::make_unique<LineT>(LineT::IC_ComboBox));
  m_lineName->SetCaption(Text(P_CW_VD_LINE_NAME_TOK));
  m_chainage = AddCtrl(std::make_unique<ViewChainageLineC>(model));
  m_place = AddPlaceLines(*this);
  m_tangent = GUI::AddOutput(*this, LineT::IC_AngleHz, {});
  m_radius = GUI::AddOutput(*this, LineT::IC_Distance, {});
  m_type = GUI::AddOutput(*this, LineT::IC_String, {});
  m_offset = GUI::AddOutput(*this, LineT::IC_Distance, {});
  QTN_ASSERT(Group(m_lineName, m_chainage) && Group(m_tangent, m_offset));
  ShowCaptions();
  m_modelObserver.Attach(model.GetSubject());
  m_lineObserver.Attach(m_lineName->GetSubject());
}
void ViewDataLineInfoDialogC::ShowCaptions() {
  SetFunctionKey(GUI::FK5, Text(m_showsPlan ? K_CW_VD_VT_TOK : K_CW_VD_HZ_TOK), this);
  m_tangent->SetInputInputControlType(m_showsPlan ? LineT::IC_AngleHz : LineT::IC_Grade);
  m_tangent->SetCaption(Text(m_showsPlan ? P_CW_VD_HZ_TANGENT_TOK : P_CW_LAYER_CL_INFO_V_CURR_GRADE_TOK));
  m_radius->SetCaption(Text(m_showsPlan ? P_CW_VD_HZ_RADIUS_TOK : P_CW_VD_VT_RADIUS_TOK));
  m_type->SetCaption(Text(m_showsPlan ? P_CW_VD_HZ_TYPE_TOK : P_CW_VD_VT_TYPE_TOK));
  m_offset->SetCaption(Text(m_showsPlan ? P_CW_VD_HZ_OFFSET_TOK : P_CW_VD_VT_OFFSET_TOK));
}
void ViewDataLineInfoDialogC::OnF5Pressed() {
  m_showsPlan = !m_showsPlan;
  ShowCaptions();
  RefreshControls();
  RefreshFunctionKeys();
}
void ViewDataLineInfoDialogC::OnLineChosen(int event, int) {
  if (event == GUI::CE_SelectionChanged)
    m_model.SetSelectedLineId(uint32_t(m_lineName->GetComboBoxInputCtrl()->GetSelectedId()));
}

void ViewDataLineInfoDialogC::RefreshControls() {
  m_chainage->RefreshControl();
  GUI::ComboBoxCtrlC* names = m_lineName->GetComboBoxInputCtrl();
  names->RemoveAllItems();
  for (const auto& line : m_model.GetLines()) names->AddItem(line->Name, int(line->Identity.GetUniqueId()));
  m_lineName->SetCtrlState(m_model.GetLines().empty() ? LineT::CS_FocusUnable : LineT::CS_ReadWrite);

  const uint32_t id = m_model.GetSelectedLineId();
  const auto node = m_model.GetNode(id);
  const auto layer = m_model.GetSelectedLayer();
  SetMessageText(layer && !node ? Text(L_CW_VD_IN_GAP_ALIGNMENT_TOK) : StringC());
  if (!node || !layer) {
    m_place.Show({});
    for (LineT* line : {m_tangent, m_radius, m_offset}) ShowValue(*line, {});
    m_type->GetStringInputCtrl()->SetEmpty();
    return StandardDialogC::RefreshControls();
  }
  names->SetSelectedId(int(id));
  const bool hasHeight = !HasStringlineCutFailed(node, true);
  const RCL::DoubleC height = hasHeight ? node->GetHeight() : RCL::DoubleC();
  m_place.Show({node->GetBasePt().GetX(), node->GetBasePt().GetY(), height.GetDbl()});
  const bool isShown = m_showsPlan || hasHeight, isCentreline = id == layer->GetCentrelineId();
  const RCL::AlignmentT alignment = m_showsPlan ? RCL::ALN_Horizontal : RCL::ALN_Vertical;
  const auto section = m_model.GetSelectedCrossSection();
  ShowValue(*m_tangent, isShown ? MAT::SwitchMathSurveyAngle(node->GetDirection(alignment).GetDbl()) : GMP::NaN());
  ShowValue(*m_radius, isShown ? GridDistToGround(node->GetRadius(alignment)) : RCL::DoubleC());
  ShowSegmentType(*m_type, isShown ? node->GetElementType(alignment) : int(RCL::ET_None));
  ShowValue(*m_offset, isCentreline && isShown ? 0.0
                       : m_showsPlan           ? GridDistToGround(node->GetOffset())
                                     : height - SectionViewC::GetBaseHeight(*section, layer->GetCentrelineId()));
  StandardDialogC::RefreshControls();
}

// ---- All lines

ViewDataLinesDialogC::ViewDataLinesDialogC(ViewDataModelC& model)
    : m_model(model), m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  SetContext(491);
  enum { COL_StringlineName, COL_Offset, COL_HtDiff, COL_Height };
  m_list->AddCol(Text(MD_CW_VD_LINE_NAME_TOK), COL_StringlineName);
  m_list->AddCol(Text(MD_CW_VD_CL_OFF_TOK), COL_Offset);
  m_list->AddCol(Text(MD_CW_VD_HT_DIFF_TOK), COL_HtDiff);
  m_list->AddCol(Text(MD_CW_LAYER_VERTEX_HEIGHT_TOK), COL_Height);
  m_list->AddColSelection(COL_StringlineName, COL_Offset, COL_HtDiff);
  m_list->AddColSelection(COL_StringlineName, COL_Offset, COL_Height);
  m_modelObserver.Attach(model.GetSubject());
  m_listObserver.Attach(m_list->GetSubject());
}
void ViewDataLinesDialogC::OnListChanged(int event, int) {
  if (event == GUI::EV_TableSelection) m_model.SetSelectedLineId(uint32_t(m_list->GetSelectedId()));
}
void ViewDataLinesDialogC::RefreshControls() {
  const auto section = m_model.GetSelectedCrossSection();
  const auto layer = m_model.GetSelectedLayer();
  const RCL::DoubleC base =
      section && layer ? SectionViewC::GetBaseHeight(*section, layer->GetCentrelineId()) : RCL::DoubleC();
  m_list->RemoveAllRows();
  for (const auto& line : m_model.GetLines()) {
    const int row = int(line->Identity.GetUniqueId());
    m_list->AddRow(row);
    m_list->SetCellText(0, row, line->Name);
    for (int column = 1;
         const RCL::DoubleC& value : {GridDistToGround(line->Offset), line->Height - base, line->Height}) {
      m_list->SetCellText(column++, row,
                          value.IsValid() ? GUI::Value2String(value.GetDbl(), LineT::IC_Distance) : StringC(L"----"));
    }
  }
  m_list->SetSelectedId(int(m_model.GetSelectedLineId()));
  TableDialogC::RefreshControls();
}
}
