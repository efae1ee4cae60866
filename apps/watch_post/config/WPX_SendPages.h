#pragma once
#include "app/Controls.h"
#include "app/SettingsPage.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "model/WPX_AppModel.h"
#include "schedule/WPX_ScheduleControls.h"

namespace WPX {
// How one service gets the results: whether, how often, and with which stylesheet. F3 shows what waits for it.
class SendPage : public ABL::SettingsPageC {
 public:
  virtual bool Validate() { return true; }  // false: the user knows why
  void RefreshControls() override;
  void UpdateData() override;
  void OnF3Pressed() override;

 protected:
  SendPage(AppModel&, const char* service);
  GUI::CheckBoxCtrlC* AddActive(const StringC& text);
  GUI::CheckBoxCtrlC* AddItemCheck(const StringC& text, int item);
  GUI::ComboLineCtrlC* AddItemText(const StringC& caption, int item, int length);
  GUIEx::FileComboLineCtrlC* AddSheet(int item);           // of a ReportChoiceS, whose tick stays
  void AddSchedule(GUI::CheckBoxCtrlC* report = nullptr);  // report: without its tick there is nothing to plan
  bool IsActive() const { return m_active->IsChecked(); }
  AppModel& GetAppModel() const { return m_model; }

 private:
  void ShowSchedule();
  AppModel& m_model;
  const AppModel::ServiceS& m_service;
  GUI::CheckBoxCtrlC* m_active = nullptr;
  GUI::ComboLineCtrlC* m_rate = nullptr;
  ScheduleControls m_schedule;
  OBS::ObserverC m_onChange{[this](int, int) { ShowSchedule(); }};
};

class CfgSendToMailPage : public SendPage {
 public:
  explicit CfgSendToMailPage(AppModel&);
  bool Validate() override;

 private:
  void AskForTerms(int event, int);
  GUI::CheckBoxCtrlC* m_active;
  GUI::ComboLineCtrlC* m_address;
  GUI::CheckBoxCtrlC *m_alert, *m_report;
  OBS::ObserverC m_onActive{this, &CfgSendToMailPage::AskForTerms};
};

class CfgSendToVigilPage : public SendPage {
 public:
  explicit CfgSendToVigilPage(AppModel&);
};

class CfgSendToStrongboxPage : public SendPage {
 public:
  explicit CfgSendToStrongboxPage(AppModel&);
  bool Validate() override;
  void RefreshControls() override;
  void UpdateData() override;
  void OnF4Pressed() override;

 private:
  void ShowKey();
  GUI::ComboLineCtrlC* m_folder;
  StringC m_path;
  OBS::ObserverC m_onActive{[this](int, int) { ShowKey(); }};
};
}
