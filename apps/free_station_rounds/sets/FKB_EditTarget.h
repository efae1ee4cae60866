#pragma once
#include "gui/TabbedController.h"
#include "run/FKB_SurveyModel.h"

namespace FKB {
// How a ValueT is shown: a difference, and the value itself.
int KindOf(int value);
int KindOfMean(int value);

// One target: its statistics, the tests of its sets, and the sets themselves, which can be left out. F1 keeps what was
// changed, Escape forgets it; a corrected reflector height holds at once.
class EditTargetControllerC : public GUI::TabbedControllerC {
 public:
  EditTargetControllerC(SurveyModelC&, TargetT);
  void OnInitController() override;
  void OnShown() override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;

 private:
  bool HasUsedSet();  // else the user is told
  void OnConfig(int event, int);
  SurveyModelC& m_run;
  const TargetT m_target;
  const std::vector<SetS> m_setsBefore;
  const TargetStatisticsT m_statisticsBefore;
  OBS::ObserverC m_onConfig{this, &EditTargetControllerC::OnConfig};
};
}
