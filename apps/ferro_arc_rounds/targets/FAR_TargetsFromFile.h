#pragma once
#include "app/SettingsPage.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "model/FAR_AppModel.h"

namespace FAR {
// Reads the targets from a file. Those from before stay unless the file has some.
class DefineSetFromFileController : public GUI::ControllerC {
 public:
  explicit DefineSetFromFileController(AppModel&);
  void OnInitController() override;
  void OnF1Pressed() override;

 private:
  void ListFiles();
  AppModel& m_model;
  ABL::SettingsPageC* m_page = nullptr;
  GUI::ComboLineCtrlC* m_type = nullptr;
  GUIEx::FileComboLineCtrlC* m_file = nullptr;
  OBS::ObserverC m_onType{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ListFiles();
  }};
};
}
