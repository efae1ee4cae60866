#include "protocol/TBU_Communicator.h"

#include "TBU_Texts.h"
#include "base/Cpi.h"
#include "base/Platform.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace TBU {
namespace {
constexpr int MSG_Tabuloplan = 8002;
}

CommunicatorC::CommunicatorC(DeskLinkModelC& model) : m_tps(model), m_gps(model), m_tas(model) {
  m_onProject.Attach(m_tas.GetSubject());
  m_tas.Connect();
}

void CommunicatorC::OnProject(int event, int) {
  if (event == LE_Connected) {
    m_tps.Listen();
    m_gps.Listen();
  } else if (event == LE_Lost) {
    m_tps.StopListening();
    m_gps.StopListening();
  }
}

void CommunicatorC::SendCurrentBatteryStatus() {
  int percent = 0;
  if (CPI::Sensor()->GetPowerState(&percent) != CPI::RC_OK) return;
  const StringC state = StringC::Formatted(L"POWERSTATE=%d", percent);
  if (m_tps.IsConnected()) m_tps.SendMessage(state);
  if (m_gps.IsConnected()) m_gps.SendMessage(state);
}

void RestoreHostWindow(DeskLinkModelC& model) {
  model.GetCommunicator().GetDriverTas().Minimize();
  PLT::ShowMainWindow(true);
}

void MinimizeHostWindow() { PLT::ShowMainWindow(false); }

void ActivateDeskLinkApp(DeskLinkModelC& model) {
  DriverTasC& tas = model.GetCommunicator().GetDriverTas();
  if (!tas.IsRegistered()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_Tabuloplan, Text(M_TBU_TABULO_FELD_SERVER_INACTIVE));
    return;
  }
  model.GetCommunicator().GetDriverTps().SendState();
  tas.MaximizeDeskLink();
}

bool MayLeaveSurvey(DeskLinkModelC& model) {
  DriverTasC& tas = model.GetCommunicator().GetDriverTas();
  if (!tas.IsRegistered() || model.GetProjectInfo().JobName.IsEmpty()) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, MSG_Tabuloplan, Text(M_TBU_ESC_NOT_POSSIBLE));
  tas.MaximizeDeskLink();
  return false;
}

void ShowLinkNotice(DeskLinkModelC& model, GUI::TabbedDialogC& survey, int event) {
  if (event == LE_ShowPoint || event == LE_SelectPoint) survey.ShowMap();
  if (event == LE_Lost) GUI::ShowInfo(Text(I_TBU_LINK_LOST));
  if (event == LE_Connected) GUI::ShowInfo(Text(I_TBU_LINK_BACK));
  if (event != LE_OtherProject) return;
  GUI::ShowInfo(Text(I_TBU_OTHER_PROJECT));
  RestoreHostWindow(model);
}
}
