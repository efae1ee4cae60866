#pragma once
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Controller.h"
#include "model/WPX_AppModel.h"
#include "schedule/WPX_ScheduleControls.h"

namespace WPX {
// How often the set is to be measured. Closes with EC_KEY_CONT when the run may begin.
class MonitoringMeasMenuCtl : public GUI::ControllerC {
 public:
  explicit MonitoringMeasMenuCtl(AppModel&);
  void OnF1Pressed() override;
  void OnShown() override;

 private:
  void ShowModes();
  void ShowLines(int = 0, int = 0);
  void StoreSetSettings();
  AppModel::ModeT GetMode() const;

  AppModel& m_model;
  GUI::StandardDialogC* m_page;
  std::vector<GUI::RadioButtonCtrlC*> m_modes;
  GUI::ComboLineCtrlC *m_cycles, *m_cyclesWithResults;
  GUIEx::TimeSpanComboLineCtrl* m_interval;
  ScheduleControls m_schedule;
  OBS::ObserverC m_onMode{this, &MonitoringMeasMenuCtl::ShowLines};
};
}
