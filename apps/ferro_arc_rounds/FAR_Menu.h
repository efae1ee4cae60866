#pragma once
#include "app/SettingsPage.h"
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "model/FAR_AppModel.h"

namespace FAR {
// What a run needs, in the order in which it is entered. Closes with 1 to measure.
class MenuController : public GUI::ControllerC {
 public:
  explicit MenuController(AppModel&);
  void OnInitController() override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF5Pressed() override;

 private:
  void Open(int item);
  std::unique_ptr<GUI::ControllerC> CreatePage(int id);
  AppModel& m_model;
  GUIEx::MenuDialog* m_menu = nullptr;
  OBS::ObserverC m_onMenu{[this](int event, int item) {
    constexpr int chosen = 7;
    if (event == chosen) Open(item);
  }};
};

// One page of the settings. F1 takes it.
class MenuItemController : public GUI::ControllerC {
 public:
  MenuItemController(const StringC& title, std::unique_ptr<ABL::SettingsPageC>);
  void OnF1Pressed() override;

 protected:
  ABL::SettingsPageC* m_page;
};

// The files for the measurements and the results.
class SetupRlxController : public MenuItemController {
 public:
  explicit SetupRlxController(AppModel&);
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  GUIEx::FileComboLineCtrlC* AddFile(const StringC& caption, const StringC& title, unsigned folder,
                                     const wchar_t* pattern, int key, GUI::ComboLineCtrlC*& device);
  void ShowKeys();
  AppModel& m_model;
  GUI::ComboLineCtrlC *m_target, *m_rlxDevice, *m_meoDevice;
  GUIEx::FileComboLineCtrlC *m_rlxFile, *m_meoFile;
  OBS::ObserverC m_onTarget{[this](int, int) { ShowKeys(); }};
};
}
