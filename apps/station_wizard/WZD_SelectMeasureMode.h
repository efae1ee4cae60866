#pragma once
#include "WZD_AppModel.h"
#include "brannlib/pages/GUIEx_Containers.h"
#include "brannlib/pages/GUIEx_Menus.h"

namespace WZD {
bool IsSingleBandInstrument();  // it searches near the horizon only, and stops at each prism

// How the prisms are found: by the user, or by a search of the instrument.
class SelectMeasureModeController : public GUI::ControllerC {
 public:
  explicit SelectMeasureModeController(AppModel&);
  void OnInitController() override;
  void OnActiveDialogClosed(int id, int result) override;

 private:
  void ShowLines(int, int);
  void TakeFormerPrisms();
  void GivePoleBack();
  AppModel& m_model;
  std::optional<TPI::MeasConfigC> m_pole;  // as long as the prisms of the last search are in force
  GUIEx::RadioButtonMenuDialog* m_menu = nullptr;
  GUI::ComboLineCtrlC* m_mode = nullptr;
  GUIEx::CheckBoxContainerCtrl* m_sameReflector = nullptr;
  OBS::ObserverC m_onChoice{this, &SelectMeasureModeController::ShowLines};
};
}
