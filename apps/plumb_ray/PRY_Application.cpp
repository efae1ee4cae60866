#include "PRY_Texts.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/run/BRANN_App.h"
#include "brannlib/run/UTLEx_StartLog.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "gui/Message.h"
#include "model/PRY_SessionGuard.h"
#include "reference/PRY_ReferenceMenu.h"
#include "survey/PRY_VerticalPlumb.h"

namespace PRY {
// Is the prism plumb with the reference? First the reference is chosen, then measured against it.
class Application : public ABL::StandardAppC {
 public:
  Application() : StandardAppC(PRY_APP_ID) {
    AddActivateListener(std::make_unique<ABL::LockActiveMeasSysC>());
    m_onStarted.Attach(m_started);
  }
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;
  void OnJobEdited() override;
  bool HoldsJob() const override { return m_session.IsRunning(); }
  bool UsesDataJob() const override { return true; }

 private:
  enum ControllerIdT { CID_ReferenceMenu = 2, CID_VerticalPlumb };
  bool TakeInstrumentSettings();  // false: the instrument does not find prisms
  void ChooseReference();
  void Measure(VerticalPlumbController::StartT);
  void OfferRestore(int, int);

  Ptr<AppModel> m_model;
  SessionGuard m_session;
  TBLEx::OwnSightsC m_sights{TBLEx::MeasConfigGuardC::Measuring};
  AppConfigModel::SettingsT m_formerSettings;  // while they are edited
  OBS::SubjectC m_started;
  OBS::ObserverC m_onStarted{this, &Application::OfferRestore};
};

void Application::OnInitApplication() {
  constexpr int noAtr = 9001;
  UTLEx::LogStart();
  if (TakeInstrumentSettings()) m_model = new AppModel;
  StandardAppC::OnInitApplication();
  if (!m_model) {
    if (TPI::Sensor()->IsConnected())
      GUI::ShowMessage(GUI::MessageDialogC::MT_Error, noAtr, Text(M_PRY_NO_ATR));
    else
      TBL::MeasurementC::CheckSensor(true);  // says so
    Close(GUI::EC_KEY_QUIT);
    return;
  }
  ChooseReference();
  if (m_session.Begin()) m_started.Post(0);
}

bool Application::TakeInstrumentSettings() {
  TPI::InstrumentInfoC instrument;
  if (!instrument.Get() || !(instrument.GetCapabilities() & TPI::CAP_Aiming)) return false;
  TPI::MeasConfigC config;
  if (!QTN_ASSERT(config.Get())) return true;
  m_sights.OnActivated();
  AddActivateListener(m_sights);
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
  m_model->FollowReference();  // corrected since the run was cut off
  m_session.GetSight().TakeReflector();
  Measure(VerticalPlumbController::ResumeRun);
}

void Application::ChooseReference() {
  QTN_ASSERT(Run(CID_ReferenceMenu, [this] { return std::make_unique<ReferenceMenuController>(m_model.Get()); }));
}
void Application::Measure(VerticalPlumbController::StartT start) {
  QTN_ASSERT(Run(CID_VerticalPlumb, [this, start] {
    return std::make_unique<VerticalPlumbController>(m_model.Get(), m_session, m_sights, start);
  }));
}

Application::ScreenT Application::CreateSettings() {
  if (!m_model) return nullptr;
  m_formerSettings = m_model->GetConfigModel().settings;
  return std::make_unique<ConfigControllerC>(&m_model->GetConfigModel());
}

void Application::OnJobEdited() {
  if (auto* plumb = dynamic_cast<VerticalPlumbController*>(GetController(CID_VerticalPlumb))) plumb->FollowReference();
}

void Application::OnActiveControllerClosed(int id, int result) {
  StandardAppC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  if (id == CID_VerticalPlumb) {
    RemoveController(id);
    ChooseReference();
  } else if (id == CID_ReferenceMenu) {
    if (result == GUI::EC_KEY_CONT)
      Measure(VerticalPlumbController::ByHand);
    else
      Close(result);
  } else if (auto* plumb = dynamic_cast<VerticalPlumbController*>(GetController(CID_VerticalPlumb));
             plumb && id == CTL_Settings && result == GUI::EC_KEY_CONT) {
    plumb->OnConfigChanged(m_formerSettings);
  }
}

void Application::OnApplicationClosed(int result) {
  StandardAppC::OnApplicationClosed(result);
  if (m_model && !m_session.IsRunning()) m_session.Release();
}
}

BRANN_APP(PRY::Application, 15018, "PRY_PlumbRay")
