#pragma once
#include "gui/Application.h"
#include "model/PRY_SessionGuard.h"

namespace PRY {
class VerticalPlumbController;

// Is the prism plumb with the reference? First the reference is chosen, then measured against it.
class Application : public GUI::ApplicationC {
 public:
  Application();
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;
  void OnSHF1Pressed() override;

 private:
  enum ControllerIdT { CID_AppSettings = 1, CID_ReferenceMenu, CID_VerticalPlumb };
  bool TakeInstrumentSettings();  // false: the instrument does not find prisms
  bool RunController(ControllerIdT);
  void OfferRestore(int, int);
  void TakeSettings();

  Ptr<AppModel> m_model;
  SessionGuard m_session;
  std::optional<TPI::MeasConfigC> m_measConfigBackup;  // the user's, put back at the end
  bool m_resume = false;
  OBS::SubjectC m_started;
  OBS::ObserverC m_onStarted{this, &Application::OfferRestore};
};
}
