#include "KNM_Application.h"

#include "KNM_JobSelection.h"
#include "KNM_Setup.h"
#include "KNM_Texts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace KNM {
namespace {
enum ControllerT { CTL_Setup = 1, CTL_JobSelection = 2 };
constexpr int CMD_Survey = 10000, LAST_APP = 0xFFFF;
}

FastStationAppC::FastStationAppC()
    : m_model(new FastSetupModelC), m_closedApps(this, &FastStationAppC::OnOtherApplicationClosed) {
  SetApplId(KNM_APP_ID);
  QTN_ASSERT(ModelHandlerC::SetModel(m_model.Get()));
  ConfigControllerC(static_cast<GUI::ApplicationC*>(this), &m_model->GetConfigModel());  // reads the stored settings
  m_closedApps.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}

void FastStationAppC::OnInitApplication() {
  ApplicationC::OnInitApplication();
  QTN_ASSERT(AddController(CTL_JobSelection, std::make_unique<JobSelectionControllerC>(m_model.Get())));
  QTN_ASSERT(SetActiveController(CTL_JobSelection, false));
  if (GUI::AppMgntC::Instance()->GetCount(CMD_Survey, LAST_APP) < 2) return;  // this one alone
  GUI::ShowHostMessage(MESSAGE_CloseOtherApps);
  Close(GUI::EC_KEY_ESC);
}

void FastStationAppC::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || (id == CTL_JobSelection && result == GUI::EC_KEY_ESC)) {
    Close(result);
  } else if (id == CTL_JobSelection) {
    AddController(CTL_Setup, std::make_unique<SetupControllerC>(m_model.Get()));
    QTN_ASSERT(SetActiveController(CTL_Setup, true));
  } else if (id == CTL_Setup) {
    RemoveController(CTL_Setup);
    if (result != GUI::EC_KEY_CONT)
      QTN_ASSERT(SetActiveController(CTL_JobSelection, true));
    else if (!QTN_ASSERT(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_Survey)))
      Close(result);
  }
}

void FastStationAppC::OnOtherApplicationClosed(int appId, int) {
  if (appId == CMD_Survey) Close(GUI::EC_KEY_CONT);
}

namespace {
const ABL::ApplicationCommandFactoryC<FastStationAppC, KNM_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15029(int, int) {
  return ABL::RunApplication(std::make_unique<KNM::FastStationAppC>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             KNM::KNM_APP_ID);
}
