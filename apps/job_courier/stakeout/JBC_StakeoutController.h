#pragma once
#include "gui/Controller.h"
#include "map/MapCtrl.h"
#include "model/JBC_AppModel.h"

namespace JBC {
// The map of the open task. From it the host's stake-out starts with the next corner; after the last one the task can
// be sent. Closes with EC_KEY_CONT when it was.
class StakeoutController : public GUI::ControllerC {
 public:
  explicit StakeoutController(AppModel&);
  ~StakeoutController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;

 private:
  enum { DLG_Map = 1, CTL_TaskEditor = 12 };
  enum ChangeT { PointStored = 2, PointRemoved = 3 };

  void OnJobChanged(int event, int id);
  void TakeChanges(int, int);
  void OnAppStarted(int appId, int);
  void OnAppClosed(int appId, int);
  void ApplyGraphicFilter();
  void GoOnAroundPlot(const std::vector<TaskPoint>& former);

  AppModel& m_model;
  GSV::GeospatialViewCtrlC* m_map;
  bool m_wasAllStaked = false, m_hasStored = false, m_isWaiting = false, m_opensEditor = false;
  OBS::SubjectC m_changed;
  OBS::ObserverC m_onJob{this, &StakeoutController::OnJobChanged}, m_onChanged{this, &StakeoutController::TakeChanges},
      m_onAppStarted{this, &StakeoutController::OnAppStarted}, m_onAppClosed{this, &StakeoutController::OnAppClosed},
      m_onUncovered{[this](int, int) { ApplyGraphicFilter(); }};
};
}
