#pragma once
#include "brannlib/pages/GUIEx_Containers.h"
#include "schedule/WPX_Time.h"

namespace WPX {
// The lines for a task by the calendar: how often, and when for the first time. The date counts from a week on.
class ScheduleControls {
 public:
  explicit ScheduleControls(std::span<const int> minutes = REPEAT_MINUTES);  // repeats to choose from
  void AddTo(GUI::StandardDialogC&);
  void AddTo(GUIEx::ComboBoxContainerCtrl&);  // there they belong to the choice FT_Scheduled

  void Show(double firstLocal, int fixTime);  // a start before 2020 becomes that year's first day
  double GetFirstLocal() const;
  int GetFixTime() const;  // FT_Auto: none is chosen
  void SetHidden(bool);

 private:
  void UpdateDate(int = 0, int = 0);
  bool m_isHidden = false;
  std::unique_ptr<GUI::ComboLineCtrlC> m_new[3];  // until they are added
  GUI::ComboLineCtrlC *m_repeat, *m_date, *m_time;
  OBS::ObserverC m_onRepeat{this, &ScheduleControls::UpdateDate};
};
}
