#include "CW_SlopePage.h"

#include "CW_SlopeMethod.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_InputLines.h"

namespace CW {
namespace {
class RatioLineC : public DistanceInComboLineC {
 public:
  RatioLineC(int item, TextTokenT caption) : DistanceInComboLineC(IC_SlopeRatio, item, DT_Grid, Text(caption)) {
    RefreshControl();
  }

 protected:
  bool Accept(const RCL::DoubleC& ratio) override {
    GetSetoutModel()->SetDouble(GetItem(), ratio);  // emptied: these items have no value to go back to
    return true;
  }
};
}

SlopePageC::SlopePageC() {
  ObjectWizardModelC& task = *ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  constexpr int CATCH_POINTS = -1;
  task.SetApplyAdvancedSlope(true), task.SetSlopeMethod(CATCH_POINTS);
  for (auto line : {ObjectWizardModelC::LINE_LftSlope, ObjectWizardModelC::LINE_RgtSlope})
    task.SetSelectedLine({}, line);  // of a layer that was staked before
  m_choice.Update(true);
  m_hinge = AddLines(SelectElementListC::ROLE_Working, P_CW_NAM_HNG_TOK);
  AddCtrl(std::make_unique<RatioLineC>(MVI_ManSlpCutRatio, P_CW_SLOPE_CUT_RATIO_TOK));
  AddCtrl(std::make_unique<RatioLineC>(MVI_ManSlpFillRatio, P_CW_SLOPE_FILL_RATIO_TOK));
  m_second = AddLines(SelectElementListC::ROLE_Second, P_CW_2ND_LINE_TOK);
  const int none = int(m_choice.GetList(SelectElementListC::ROLE_Second)->GetItemCount());
  m_second->AddItem(L"----", none);
  if (!task.IsCalcProjToSecondLine()) m_second->SetSelectedId(none);
  for (GUI::ComboBoxCtrlC* box : {m_hinge, m_second}) m_lineObserver.Attach(box->GetSubject());
}

GUI::ComboBoxCtrlC* SlopePageC::AddLines(SelectElementModelC::RoleT role, TextTokenT caption) {
  const auto lines = m_choice.GetList(role);
  auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  line->SetCaption(Text(caption));
  GUI::ComboBoxCtrlC* const box = line->GetComboBoxInputCtrl();
  for (size_t i = 0; const auto item = lines->GetListItem(i); ++i) box->AddItem(item->Name, int(i));
  if (const auto chosen = lines->FindListItem(m_choice.GetSelectedLineIdForType(role)))
    box->SetSelectedId(int(*chosen));
  return box;
}

void SlopePageC::OnLineChosen(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  const auto choose = [this](const GUI::ComboBoxCtrlC* box, SelectElementModelC::RoleT role) {
    const auto list = m_choice.GetList(role);
    const auto line = list->GetListItem(size_t(box->GetSelectedId()));
    return line && m_choice.SetSelectedLine(line->Identity, list->GetLines().front());
  };
  ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  choose(m_hinge, SelectElementListC::ROLE_Working);
  task->SetCalcProjToSecondLine(choose(m_second, SelectElementListC::ROLE_Second));
  if (const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer())) layer->UpdateDefinedStation();
}

SlopeControllerC::SlopeControllerC() {
  auto page = std::make_unique<SlopePageC>();
  page->SetTitle(Text(T_CW_MANUAL_SLOPE_TOK));
  page->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  AddDialog(1, std::move(page));
}
}
