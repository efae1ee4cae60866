#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "measure/SurveyModel.h"
#include "results/WPX_Calculators.h"

namespace WPX {
class MeasController;
class AppModel;

// Where the instrument is in its turn, and what it measures now.
class MeasPage : public GUI::StandardDialogC {
 public:
  explicit MeasPage(const MeasController&);
  void RefreshControls() override;

 private:
  const MeasController& m_run;
  GUI::ComboLineCtrlC *m_position, *m_height, *m_easting, *m_northing, *m_elevation, *m_hz, *m_v, *m_slope, *m_plan,
      *m_distances;
  OBS::ObserverC m_onMeasured{[this](int, int) { RefreshControls(); }};
  OBS::ObserverC m_onTurned{[this](int, int) { RefreshControls(); }};
};

// How far the prism has moved that was measured last. A "!" marks what exceeds its tolerance.
class CalcsPage : public GUI::StandardDialogC {
 public:
  CalcsPage();
  void Show(const PositionResults&);
  void Clear();

 private:
  GUI::ComboLineCtrlC* m_position;
  struct LineS {
    int component;
    StringC caption;
    GUI::ComboLineCtrlC* ctrl;
  };
  std::vector<LineS> m_lines;
};

// The cycle, and what happens when.
class InfoPage : public GUI::StandardDialogC {
 public:
  InfoPage(const MeasController&, AppModel&);
  void RefreshControls() override;

 private:
  const MeasController& m_run;
  AppModel& m_model;
  GUI::ComboLineCtrlC *m_set, *m_cycle, *m_position;
  GUI::TextCtrlC* m_heading;
  std::vector<GUI::ComboLineCtrlC*> m_events;
  OBS::ObserverC m_onScheduler{[this](int, int) { RefreshControls(); }};
};
}
