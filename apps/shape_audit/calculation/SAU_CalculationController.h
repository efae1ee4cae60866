#pragma once
#include "brannlib/pages/GUIEx_Containers.h"
#include "model/SAU_AppModel.h"

namespace SAU {
// Shows what will be compared with what, asks for the offset, and calculates.
class CalculationController : public GUI::GControllerC {
 public:
  explicit CalculationController(AppModel&);
  void OnControllerActivated() override;
  void OnF1Pressed() override;

 private:
  void ShowCounts();
  AppModel& m_model;
  GUI::StandardDialogC* m_page;
  double m_offset = 0;  // of the deviations that are there
};
}
