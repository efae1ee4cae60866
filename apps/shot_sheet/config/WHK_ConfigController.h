#pragma once
#include "config/WHK_ConfigModel.h"
#include "config/WHK_FileLine.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"

namespace WHK {
// Which files the survey uses, who measures, and how high the reflector stands.
class ConfigDialogC : public GUI::StandardDialogC {
 public:
  explicit ConfigDialogC(ConfigModelC&);
  void OnInitDialog() override;
  void RefreshControls() override;
  bool ConfirmClose(bool esc) override;
  void FollowDevice();
  // Checks what the page holds and takes it over: files are read, made and proved to be writable. False: the user knows
  // what is wrong and stands on it, and the survey is as before.
  bool Accept();

 private:
  void ShowFiles();
  bool Refuse(GUI::ComboLineCtrlC*, unsigned text);
  bool CheckReflectorHeight(const ParametersC&);
  bool ReadPoints(const FilesInfoC&);
  ConfigModelC& m_model;
  FileLineC *m_pclFileParameters = nullptr, *m_pclFileLayout = nullptr, *m_pclFileTie = nullptr,
            *m_pclFileCHE = nullptr;
  GUI::ComboLineCtrlC *m_pclSurveyor = nullptr, *m_pclReflectorHgt = nullptr;
  bool m_bQuitConfirmed = false;
};

// The first screen, and the way back to it from the menu. Closes with EC_KEY_CONT when the survey can go on.
class ConfigControllerC : public GUI::ControllerC {
 public:
  ConfigControllerC(ConfigModelC&, bool isStart);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnSHF1Pressed() override;

 private:
  ConfigModelC& m_model;
  ConfigDialogC* m_files = nullptr;
  bool m_bStartup;
};
}
