#include "PRY_Application.h"

#include "PRY_Texts.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Message.h"
#include "reference/PRY_ReferenceMenu.h"
#include "survey/PRY_VerticalPlumb.h"

namespace PRY {
namespace {
constexpr uint32_t CAP_FindsPrisms = 0x10;
constexpr int MSG_NoAtr = 9001;
}

Application::Application() {
  SetApplId(PRY_APP_ID);
  AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
  m_onStarted.Attach(m_started);
}

void Application::OnInitApplication() {
  auto& log = UTLEx::ThisAppC::Log();
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(PRY_APP_ID, version));
  log.Write(LOG::Detail, "==============   OnInitApplication    ==============");
  log.Write(LOG::Detail, "Version: %.15s", version.GetText(0));
  log.Write(LOG::Detail, "----------------------------------------------------");
  ApplicationC::OnInitApplication();
  if (!TakeInstrumentSettings()) {
    GUI::ShowMessage(GUI::MessageDialogC::MT_Error, MSG_NoAtr, Text(M_PRY_NO_ATR));
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  m_model = new AppModel;
  SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  QTN_ASSERT(RunController(CID_ReferenceMenu));
  if (m_session.Begin()) m_started.Post(0);
}

bool Application::TakeInstrumentSettings() {
  TPI::InstrumentInfoC instrument;
  if (!instrument.Get() || !(instrument.GetCapabilities() & CAP_FindsPrisms)) return false;
  TPI::MeasConfigC config;
  if (!QTN_ASSERT(config.Get())) return true;
  m_measConfigBackup = config;
  config.SetLowVisibility(1);
  if (config.GetATRMode() == TPI::MeasDataC::AM_Off) config.SetATRMode(TPI::MeasDataC::AM_On);
  if (config.GetEDMMode() == TPI::MeasDataC::EM_Averaging) config.SetEDMMode(TPI::MeasDataC::EM_Standard);
  QTN_ASSERT(config.Activate());
  return true;
}

void Application::OfferRestore(int, int) {
  if (!m_session.AskRestore()) return;
  TPI::InstrumentSetupC setup;
  if (!setup.Get() || setup.GetStationId().IsEmpty()) return GUI::ShowInfo(Text(M_PRY_NO_STATION));
  m_model->SetReference(m_session.GetReference());
  m_resume = true;
  QTN_ASSERT(RunController(CID_VerticalPlumb));
}

bool Application::RunController(ControllerIdT id) {
  if (id == CID_VerticalPlumb) {
    const auto start =
        std::exchange(m_resume, false) ? VerticalPlumbController::ResumeRun : VerticalPlumbController::ByHand;
    if (!QTN_ASSERT(AddController(id, std::make_unique<VerticalPlumbController>(m_model.Get(), m_session, start))))
      return false;
  } else if (!GetController(id)) {
    QTN_ASSERT(AddController(id, std::make_unique<ReferenceMenuController>(m_model.Get())));
  }
  return SetActiveController(id, IsActive());
}

void Application::OnActiveControllerClosed(int id, int result) {
  ApplicationC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT || (id == CID_ReferenceMenu && result != GUI::EC_KEY_CONT)) {
    Close(result);
  } else if (id == CID_ReferenceMenu) {
    QTN_ASSERT(RunController(CID_VerticalPlumb));
  } else if (id == CID_VerticalPlumb) {
    RemoveController(id);
    QTN_ASSERT(RunController(CID_ReferenceMenu));
  } else if (id == CID_AppSettings) {
    if (result == GUI::EC_KEY_CONT) TakeSettings();
    RemoveController(id);
  }
}

void Application::OnSHF1Pressed() {
  if (!GetController(CID_AppSettings))
    QTN_ASSERT(AddController(CID_AppSettings, std::make_unique<ConfigControllerC>()));
  QTN_ASSERT(SetActiveController(CID_AppSettings, IsActive()));
}

void Application::TakeSettings() {
  const Ptr<AppConfigModel> former = &m_model->GetConfigModel();
  m_model->SetConfigModel(dynamic_cast<ConfigControllerC&>(*GetController(CID_AppSettings)).GetCfgModel());
  if (auto* plumb = dynamic_cast<VerticalPlumbController*>(GetController(CID_VerticalPlumb)))
    plumb->OnConfigChanged(*former);
}

void Application::OnApplicationClosed(int result) {
  if (m_measConfigBackup) QTN_ASSERT(m_measConfigBackup->Activate());
  ApplicationC::OnApplicationClosed(result);
  if (m_model && !m_session.IsRunning()) m_session.Release();
}

namespace {
const ABL::ApplicationCommandFactoryC<Application, PRY_APP_ID> s_factory;
}
}

extern "C" __attribute__((visibility("default"))) int Start15018(int, int) {
  return ABL::RunApplication(std::make_unique<PRY::Application>(), std::make_unique<ABL::DefaultExecuteTesterC>(),
                             PRY::PRY_APP_ID);
}
