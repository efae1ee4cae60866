#pragma once
#include "app/Controls.h"
#include "brannlib/run/GUIEx_Background.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "model/WPX_AppModel.h"

namespace WPX {
// Sends the results of the whole job to the monitoring server now, with a login that the user types.
class UploadController : public GUI::ControllerC {
 public:
  explicit UploadController(AppModel&);
  void OnF1Pressed() override;
  void OnF6Pressed() override { Close(GUI::EC_KEY_CONT); }

 private:
  void OnLogin(int result);
  void OnUploaded(int result);
  void Run(std::function<int(std::stop_token)> work, void (UploadController::*done)(int));
  void ShowKeys();
  void ShowAddress();
  AppModel& m_model;
  VigilantCloud::AccountS m_account;
  GUI::StandardDialogC* m_page;
  GUI::ComboLineCtrlC* m_user;
  ABL::PasswordCtrlC* m_password;
  StringC m_file;
  GUIEx::BackgroundC m_work;
};
}
