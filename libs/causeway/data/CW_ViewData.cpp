#include "causeway/data/CW_ViewData.h"

#include "CW_Texts.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_PanelInfo.h"
#include "causeway/data/CW_ViewDataMap.h"
#include "causeway/data/CW_ViewDataPages.h"
#include "causeway/data/CW_ViewSegData.h"
#include "causeway/setout/CW_Items.h"
#include "gui/TabbedDialog.h"
#include "gui/ValueText.h"

namespace CW {
namespace {
constexpr int CTL_ID_VIEW_DATA_SEG = 2024;
}

ViewDataTabbedControllerC::ViewDataTabbedControllerC(ViewDataModelC& model, ODM::DbDatabaseC* roadJob)
    : m_model(model) {
  SetModel(&model);
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  const PanelInfoViewEditC* panels = config ? config->GetPanelInfoViewEdit() : nullptr;
  GUI::TabbedDialogC* pages = GetTabbedDialog();
  pages->AddPage(std::make_unique<ViewDataLineInfoDialogC>(model), Text(TT_CW_VD_LINE_INFO_TOK));
  if (!panels || panels->IsLinesPageVisible())
    pages->AddPage(std::make_unique<ViewDataLinesDialogC>(model), Text(TT_CW_VD_LINES_TOK));
  m_map = AddPage(std::make_unique<ViewDataMapControllerC>(roadJob, model), Text(TT_CW_VD_PLOT_TOK));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, Text(K_CW_DEC_STA_TOK), this);
  SetFunctionKey(GUI::FK3, Text(K_CW_INC_STA_TOK), this);
  SetFunctionKey(GUI::FK4, Text(K_CW_VD_SEG_TOK), this);
  SetFunctionKey(GUI::SHFK5, Text(K_CW_INIT_TOK), this);
  m_modelObserver.Attach(model.GetSubject());

  // A line that was picked on another map
  ConfigContainerC* container = ConfigContainerC::Instance();
  if (container->GetSelectionCmd() == ABL::SelectionItemsC::CI_ViewLine && !container->SelectionItemsEmpty())
    model.SetSelectedLineId(container->GetSelectionItems()->Items.front().UniqueId);
}

void ViewDataTabbedControllerC::ShowChainage() {
  const RCL::DoubleC chainage = m_model.GridToGround(m_model.GetChainage());
  SetTitle(chainage.IsValid() ? GUI::Value2String(chainage.GetDbl(), GUI::ComboLineCtrlC::IC_Chainage) : StringC());
}
void ViewDataTabbedControllerC::OnControllerActivated() {
  GetTabbedDialog()->SetActivePage(GetLastPage(SCR_View));
  ShowChainage();
  TabbedControllerC::OnControllerActivated();
}
void ViewDataTabbedControllerC::OnReturned() {  // lengths may have another unit now
  TabbedControllerC::OnReturned();
  m_model.Notify(EV_Calculated);
}
void ViewDataTabbedControllerC::OnControllerClosed(int result) {
  GetLastPage(SCR_View) = GetTabbedDialog()->GetActivePage();
  TabbedControllerC::OnControllerClosed(result);
}

void ViewDataTabbedControllerC::OnF2Pressed() { Step(false); }
void ViewDataTabbedControllerC::OnF3Pressed() { Step(true); }
void ViewDataTabbedControllerC::Step(bool forward) {
  if (forward ? m_model.IncrementChainage() : m_model.DecrementChainage()) return;
  if (const auto line = m_model.GetChainageStringline()) TellChainageRange(*line);
}
void ViewDataTabbedControllerC::OnF4Pressed() {
  QTN_ASSERT(Run(CTL_ID_VIEW_DATA_SEG, [this] { return std::make_unique<ViewSegDataControllerC>(m_model); }));
}
void ViewDataTabbedControllerC::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_ID_VIEW_DATA_SEG) RemoveController(id);
}
void ViewDataTabbedControllerC::OnSHF5Pressed() {
  m_model.IntersectLayer();
  m_map->Fit();
}
}
