#pragma once
#include "gui/ComboLine.h"
#include "gui/Model.h"

namespace ABL {
struct SurveyLineS;

// A line that shows one value of a survey model, follows it and writes the user's input back.
class SurveyLineC : public GUI::ComboLineCtrlC, public GUI::ModelHandlerC {
 public:
  explicit SurveyLineC(const SurveyLineS&);
  bool SetModel(GUI::ModelC*) override;  // false for a model that lacks the value
  void Refresh();
  bool FinishEdit() override;  // a function key also takes the entry that the arrow keys have chosen

 protected:
  void OnFocusLost() override;

 private:
  void OnModel(int, int);
  void OnUser(int event, int id);
  void Take();

  const SurveyLineS& m_line;
  bool m_chosen = false;  // another entry is shown, not yet in force
  OBS::ObserverC m_onModel, m_onUser;
};

class PointIdLineC : public SurveyLineC {
 public:
  using SurveyLineC::SurveyLineC;
};
}
