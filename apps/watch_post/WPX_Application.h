#pragma once
#include "WPX_SessionGuard.h"
#include "app/StandardApp.h"
#include "app/SystemState.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "model/WPX_AppModel.h"
#include "remote/WPX_RemoteController.h"

namespace WPX {
// Watches prisms for weeks: sets of them, the station they are seen from, cycles by themselves, and what has moved.
class Application : public ABL::StandardAppC {
 public:
  Application();
  ~Application() override;
  void OnInitApplication() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnApplicationClosed(int result) override;

 protected:
  ScreenT CreateSettings() override;

 private:
  enum ControllerT {
    CTL_Remote = 2,
    CTL_Setup = 100,
    CTL_MonitoringSets = 200,
    CTL_MonitoringMenu = 202,
    CTL_MonitoringSurvey = 203,
    CTL_Results = 300,
    CTL_SetResults = 302,
    CTL_Export = 400
  };
  enum { DLG_MainMenu = 100 };

  void AddMainMenu();
  void ShowMainMenu();
  void Show(int id);
  void StartRun(bool now);
  void EndRun(int result);
  void Restore(int, int);
  void SendPending();
  void SendMessages();
  void OnEngine(int event, int state);
  void UpdateFirstApp(bool isMeasuring);
  void OnMenu(int event, int entry);

  // ---- Control from outside

  void ChangeAppState(Message&);
  void AskForControl(Message);
  void HandOver();
  void UpdateRemoteMode();
  RemoteController* GetRemote() const;

  const Ptr<AppModel> m_model{new AppModel};
  SessionGuard m_session;
  ComAdapter m_link{*m_model, m_session};
  bool m_isAskedForControl = false, m_isHandingOver = false;
  OBS::SubjectC m_started;
  OBS::ObserverC m_onStarted{this, &Application::Restore}, m_onMenu{this, &Application::OnMenu},
      m_onEngine{this, &Application::OnEngine};
};
}
