#pragma once
#include "brannlib/pages/GUIEx_Containers.h"
#include "layers/SAU_DesignLines.h"

namespace SAU {
// Shows what will be compared with what, asks for the offset and the centre line, and calculates.
class CalculationController : public GUI::GControllerC {
 public:
  explicit CalculationController(AppModel&);
  void OnControllerActivated() override;
  void OnF1Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void AddDesign(GUI::StandardDialogC&);
  bool TakeCentreLine();  // false: it can't be loaded, and the user knows
  void ShowCounts();
  AppModel& m_model;
  GUI::StandardDialogC* m_page;
  GUIEx::CheckBoxContainerCtrl* m_useOffset;
  GUI::ComboLineCtrlC* m_offsetLine;
  GUIEx::CheckBoxContainerCtrl* m_useDesign = nullptr;  // null: there is no centre line to choose
  std::unique_ptr<DesignLinesC> m_design;
  double m_offset = 0;  // of the deviations that are there
};
}
