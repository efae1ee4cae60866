#pragma once
#include "gui/TabbedController.h"
#include "model/WPX_AppModel.h"

namespace WPX {
// The app's settings. F1 stores them all, going back changes nothing. F2 shows what the app did.
class AppConfigController : public GUI::TabbedControllerC {
 public:
  explicit AppConfigController(AppModel&);
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  enum { CTL_ActivityTable = 409 };
  void WarnOfAccount() const;
  AppModel& m_model;
};
}
