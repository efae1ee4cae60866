#pragma once
#include "colours/SAU_ColorScaleCtrl.h"
#include "gui/StandardDialog.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// The lines of a point and of its foot, in the user's order of coordinates.
class PlaceLinesC {
 public:
  explicit PlaceLinesC(GUI::StandardDialogC&);

 private:
  void PutInOrder();
  GUI::StandardDialogC& m_page;
  OBS::ObserverC m_settings{[this](int, int) { PutInOrder(); }};
};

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
  std::optional<PlaceLinesC> m_places;
  OBS::ObserverC m_items{[this](int, int) { ShowLines(); }};
};
}
