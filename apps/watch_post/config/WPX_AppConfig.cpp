#include "config/WPX_AppConfig.h"

#include "WPX_Texts.h"
#include "app/SettingsPage.h"
#include "brannlib/run/UTLEx_Secret.h"
#include "gui/TabbedDialog.h"
#include "schedule/WPX_ScheduleControls.h"

namespace WPX {
namespace {
using M = AppModel;
constexpr int RESTART_MINUTES[] = {60, 120, 180, 360, 720, 1440, 2880, 4320, 10080, 20160, 40320};

// When the program restarts by itself.
class CfgRebootPage : public GUI::StandardDialogC {
 public:
  explicit CfgRebootPage(M& model) : m_model(model) {
    m_rate = KeepCtrl(std::make_unique<GUIEx::ComboBoxContainerCtrl>());
    m_rate->SetId(M::MI_RebootScheduleRepeat);
    m_rate->SetCaption(Text(P_WPX_REBOOT_EVERY));
    m_rate->GetComboBoxInputCtrl()->AddItem(HostText(HOST_None), Time::FT_Auto);
    m_rate->GetComboBoxInputCtrl()->AddItem(Text(V_WPX_RATE_SCHEDULED), Time::FT_Scheduled);
    m_schedule.AddTo(*m_rate);
    m_rate->AddToDialog(this);
    AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(H_WPX_REBOOT_HELP));
  }
  void RefreshControls() override {
    int rate = Time::FT_Auto;
    double first = 0;
    std::string recurrence;
    m_model.GetItemVal(M::MI_RebootScheduleRepeat, rate);
    m_model.GetItemVal(M::MI_RebootScheduleStart, first);
    m_model.GetItemVal(M::MI_RebootScheduleRecurrenceCfgStr, recurrence);
    m_schedule.Show(first, ParseFixId(recurrence));
    m_rate->SelectChoice(rate);
    m_rate->UpdateChildren();
    StandardDialogC::RefreshControls();
  }
  void UpdateData() override {
    m_model.SetItemVal(M::MI_RebootScheduleRepeat, m_rate->GetComboBoxInputCtrl()->GetSelectedId());
    m_model.SetItemVal(M::MI_RebootScheduleStart, m_schedule.GetFirstLocal());
    m_model.SetItemVal(M::MI_RebootScheduleRecurrenceCfgStr, MakeRecurrence(m_schedule.GetFixTime()));
  }

 private:
  M& m_model;
  GUIEx::ComboBoxContainerCtrl* m_rate;
  ScheduleControls m_schedule{RESTART_MINUTES};
};

// For commissioning. The lines can be changed once the access code was typed; the owner can set another code then.
class CfgEngineeringPage : public ABL::SettingsPageC {
 public:
  explicit CfgEngineeringPage(M& model) : m_model(model), m_settings(model.GetEngineeringSettings()) {
    const auto isUnlocked = [this] { return m_isUnlocked; };
    m_code = AddText(
        Text(P_ACCESS_CODE), LONGEST_CODE, [] { return StringC(); }, [](const StringC&) {});
    m_code->GetStringInputCtrl()->SetHiddenText(true);
    m_onCode.Attach(m_code->GetSubject());
    EnableWhile(m_code, [this] { return !m_isUnlocked; });
    EnableWhile(AddCheck(Text(P_WPX_SET_STORE_PTS), m_settings.StoreMeasPoint), isUnlocked);
    m_newCode = AddText(
        Text(P_NEW_ACCESS_CODE), LONGEST_CODE, [] { return StringC(); },
        [this](const StringC& code) {
          if (m_isUnlocked && !code.IsEmpty()) QTN_ASSERT(m_access.Set(code));
        });
    m_newCode->GetStringInputCtrl()->SetHiddenText(true);
    EnableWhile(m_newCode, isUnlocked);
    AddRemark(Text(L_WPX_ENGINEERING_HLP));
  }
  void UpdateData() override {
    SettingsPageC::UpdateData();
    if (m_isUnlocked) m_model.SetEngineeringSettings(m_settings);
  }
  void OnF5Pressed() override {
    m_settings = {};
    RefreshControls();
  }

 private:
  void OnCode(int event, int) {
    if (event != GUI::CE_EditEnd || m_isUnlocked || !m_access.Check(m_code->GetStringInputCtrl()->GetString())) return;
    m_isUnlocked = true;
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
    RefreshControls();
    RefreshFunctionKeys();
  }

  static constexpr int LONGEST_CODE = 6;
  static constexpr unsigned ARCHIVE_AccessCode = 57;
  M& m_model;
  M::EngineeringSettings m_settings;
  bool m_isUnlocked = false;
  UTLEx::AccessCodeC m_access{WPX_APP_ID, ARCHIVE_AccessCode, L"6279"};
  GUI::ComboLineCtrlC *m_code, *m_newCode;
  OBS::ObserverC m_onCode{this, &CfgEngineeringPage::OnCode};
};
}

AppConfigController::AppConfigController(AppModel& model) : m_model(model) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(HostText(HOST_Settings));
  GetTabbedDialog()->AddPage(std::make_unique<CfgRebootPage>(model), Text(TT_WPX_CFG_REBOOT));
  GetTabbedDialog()->AddPage(std::make_unique<CfgEngineeringPage>(model), Text(TT_WPX_CFG_ENGINEERING));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

void AppConfigController::OnF1Pressed() {
  GetTabbedDialog()->UpdateData();
  m_model.StoreConfig();
  Close(GUI::EC_KEY_CONT);
}
}
