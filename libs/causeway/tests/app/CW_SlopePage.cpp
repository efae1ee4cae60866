#include "CW_SlopePage.h"

#include "CW_SlopeMethod.h"
#include "CW_Texts.h"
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
  constexpr int c_catchPoints = -1;
  task.SetApplyAdvancedSlope(true), task.SetSlopeMethod(c_catchPoints);
  for (auto line : {ObjectWizardModelC::LINE_LftSlope, ObjectWizardModelC::LINE_RgtSlope})
    task.SetSelectedLine({}, line);  // of a layer that was staked before
  m_choice.Update(true);
  const auto lines = m_choice.GetList(SelectElementListC::ROLE_Working);
  m_hinge = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox));
  m_hinge->SetCaption(Text(P_CW_NAM_HNG_TOK));
  for (size_t i = 0; const auto line = lines->GetListItem(i); ++i)
    m_hinge->GetComboBoxInputCtrl()->AddItem(line->Name, int(i));
  if (const auto chosen = lines->FindListItem(task.GetSelectedLineId(ObjectWizardModelC::LINE_Mid)))
    m_hinge->GetComboBoxInputCtrl()->SetSelectedId(int(*chosen));
  m_hingeObserver.Attach(m_hinge->GetSubject());
  AddCtrl(std::make_unique<RatioLineC>(SLI_CutRatio, P_CW_SLOPE_CUT_RATIO_TOK));
  AddCtrl(std::make_unique<RatioLineC>(SLI_FillRatio, P_CW_SLOPE_FILL_RATIO_TOK));
}

void SlopePageC::OnHingeChosen(int event, int) {
  if (event != GUI::CE_SelectionChanged) return;
  const auto line = m_choice.GetList(SelectElementListC::ROLE_Working)
                        ->GetListItem(size_t(m_hinge->GetComboBoxInputCtrl()->GetSelectedId()));
  const auto* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  if (!line || !m_choice.SetSelectedLine(line->Identity, ObjectWizardModelC::LINE_Mid)) return;
  if (const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer())) layer->UpdateDefinedStation();
}

SlopeControllerC::SlopeControllerC() {
  auto page = std::make_unique<SlopePageC>();
  page->SetTitle(Text(T_CW_MANUAL_SLOPE_TOK));
  page->SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  AddDialog(1, std::move(page));
}
}
