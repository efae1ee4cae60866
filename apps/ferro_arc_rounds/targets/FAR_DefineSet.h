#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "model/FAR_AppModel.h"

namespace FAR {
// The targets one after the other, typed: name, reflector, and coordinates where they are known.
class DefineSetController : public GUI::ControllerC {
 public:
  explicit DefineSetController(AppModel&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override { GoTo(m_index - 1); }
  void OnF4Pressed() override { GoTo(m_index + 1); }
  void OnSHF5Pressed() override;

 private:
  bool TakePage();  // false: the user knows what is wrong
  void GoTo(int index);
  void AddTarget();
  void ShowTarget();
  AppModel& m_model;
  GUI::StandardDialogC* m_page = nullptr;
  GUI::ComboLineCtrlC *m_count = nullptr, *m_id = nullptr;
  std::array<GUI::ComboLineCtrlC*, 3> m_place{};  // easting, northing, height
  std::vector<TargetT> m_targets;
  int m_index = 0;
};
}
