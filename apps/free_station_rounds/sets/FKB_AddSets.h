#pragma once
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "run/FKB_SurveyModel.h"

namespace FKB {
// How many further sets are measured, and to which targets. Closes with 1 when the run is ready for them.
class AddSetsControllerC : public GUI::ControllerC {
 public:
  explicit AddSetsControllerC(SurveyModelC&);
  // False: a target has all its sets, and the user knows it.
  static bool CanAdd(const SurveyModelC&);
  void OnShown() override;
  void OnF1Pressed() override;

 private:
  SurveyModelC& m_run;
  GUI::StandardDialogC* m_page;
  GUI::ComboLineCtrlC* m_count;
  std::vector<GUI::CheckBoxCtrlC*> m_targets;
};
}
