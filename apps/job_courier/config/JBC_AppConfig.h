#pragma once
#include "gui/TabbedController.h"
#include "model/JBC_AppModel.h"

namespace JBC {
// The user's settings: his login, and from there the server and the types of tasks; the coordinate system of new jobs.
class AppConfigController : public GUI::TabbedControllerC {
 public:
  explicit AppConfigController(AppModel&);
  void OnF1Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum { CTL_CfgPlotDeskServer = 2, CTL_CfgTaskTable = 3, CTL_AdminLock = 4 };
  AppModel& m_model;
};
}
