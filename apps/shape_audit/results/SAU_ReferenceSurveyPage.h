#pragma once
#include "colours/SAU_ColorScaleCtrl.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The lines of a point and of its foot, in the user's order of coordinates.
void AddPlaceLines(GUI::StandardDialogC&);

// The values of the chosen point. What it does not have has no line; the deviation always has one.
class ReferenceSurveyPage : public GUI::GControllerC {
 public:
  explicit ReferenceSurveyPage(AppModel&, ABL::SurveyModelC* = nullptr);
  bool CanRun(WhereToRunFlagT) const override;
  void OnPageShown() override;
  void ShowColours();

 private:
  void ShowLines();
  AppModel& m_model;
  GUI::StandardDialogC* m_page;
  ColorScaleHorizontalCtrl* m_scale;
  OBS::ObserverC m_items{[this](int, int) { ShowLines(); }};
};
}
