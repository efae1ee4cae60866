#pragma once
#include "gui/Controller.h"
#include "results/WPX_ActivityLog.h"
#include "schedule/WPX_Time.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// What the app did while nobody was there, the newest first.
class ActivityTableController : public GUI::ControllerC {
 public:
  ActivityTableController();
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override { Close(GUI::EC_KEY_CONT); }
  void OnF4Pressed() override { StepDay(-1); }
  void OnF5Pressed() override { StepDay(1); }
  void OnSHF4Pressed() override;
  void OnSHF5Pressed() override;

 private:
  void Read();
  void ReadAll();
  bool HasOlder() const;  // than the first view
  void StepDay(int by);
  double GetDay(int row) const;
  int FindDay(int by) const;  // -1: it stands there
  void ShowKeys();
  TimeRange m_range;  // UTC
  bool m_isFiltered = false;
  std::vector<Activity> m_activities;
  LongTablePage* m_table;
  OBS::ObserverC m_onTable{[this](int, int) { ShowKeys(); }};
};
}
