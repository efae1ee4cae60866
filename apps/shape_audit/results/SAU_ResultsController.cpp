#include "results/SAU_ResultsController.h"

#include "SAU_Texts.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "results/SAU_MapCommands.h"

namespace SAU {
namespace {
enum MessageT { MSG_LeaveApp = 8001, MSG_LeaveResults = 8002 };
}

ResultsController::ResultsController(AppModel& model, ActionsS actions)
    : m_actions(std::move(actions)), m_view(*this, model) {
  SetTitle(Text(T_SAU_RESULTS_COMP));
  m_view.AddPages();
  GetTabbedDialog()->SetMapCtrl(m_view.CreateMap());
  m_view.GetCanvas().FitViews([this](int) { return m_view.HasComparedPoints(); });
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK4, Text(K_SAU_SWITCH_MEAS), this);
  SetFunctionKey(GUI::FK5, Text(K_SAU_SCREEN_SHOT), this);
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), this);
  AddMapCommands(m_view, m_actions.defineReference);
}

void ResultsController::OnReturned() {
  TabbedControllerC::OnReturned();
  m_view.RefreshOnReturn();
}
void ResultsController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
void ResultsController::OnF4Pressed() { m_actions.measure(); }

void ResultsController::OnControllerActivated() {
  m_view.Refresh();
  GetTabbedDialog()->ShowMap();
  TabbedControllerC::OnControllerActivated();
}

bool ResultsController::ConfirmClose(bool esc) {
  return (!esc || GUI::Ask(MSG_LeaveResults, Text(M_SAU_CONFIRM_EXIT_COMP))) && TabbedControllerC::ConfirmClose(esc);
}
void ResultsController::OnF1Pressed() {
  if (GUI::Ask(MSG_LeaveApp, Text(M_SAU_CONFIRM_EXIT_APP))) Close(GUI::EC_KEY_CONT);
}
void ResultsController::OnF5Pressed() {
  ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_SCREENSHOT);
}
void ResultsController::OnSHF2Pressed() { m_view.GetCanvas().GetGsvCtrl()->OnSHF2Pressed(); }
}
