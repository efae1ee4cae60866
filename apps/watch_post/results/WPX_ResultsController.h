#pragma once
#include "model/WPX_AppModel.h"
#include "sets/WPX_SetList.h"

namespace WPX {
// Chooses a set and a time, and shows their results.
class ResultsController : public GUI::ControllerC {
 public:
  explicit ResultsController(AppModel&);
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;

 private:
  void ShowResults();
  AppModel& m_app;
  const Ptr<MonitoringModel> m_model{new MonitoringModel};
  SetListPage* m_list;
};
}
