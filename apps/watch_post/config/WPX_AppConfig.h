#pragma once
#include "gui/TabbedController.h"
#include "model/WPX_AppModel.h"

namespace WPX {
// The app's settings. F1 stores them all, going back changes nothing.
class AppConfigController : public GUI::TabbedControllerC {
 public:
  explicit AppConfigController(AppModel&);
  void OnF1Pressed() override;

 private:
  AppModel& m_model;
};
}
