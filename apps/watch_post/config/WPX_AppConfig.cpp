#include "config/WPX_AppConfig.h"

#include "WPX_Texts.h"
#include "base/Cloud.h"
#include "brannlib/run/UTLEx_AccessCode.h"
#include "config/WPX_SendPages.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "report/WPX_Sending.h"
#include "results/WPX_ActivityTable.h"
#include "schedule/WPX_ScheduleControls.h"

namespace WPX {
namespace {
using M = AppModel;
constexpr int MSG_Account = 9999;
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
  explicit CfgEngineeringPage(M& model)
      : m_model(model),
        m_settings(model.GetEngineeringSettings()),
        m_isExportingReadings(model.IsExportingReadings()),
        m_isRemoteModeSet(model.IsRemoteModeSet()),
        m_termsAddress(model.GetTermsAddress()),
        m_account(model.GetVigilAccount()) {
    const auto isUnlocked = [this] { return m_isUnlocked; };
    m_code = AddText(
        Text(P_ACCESS_CODE), LONGEST_CODE, [] { return StringC(); }, [](const StringC&) {});
    m_code->GetStringInputCtrl()->SetHiddenText(true);
    m_onCode.Attach(m_code->GetSubject());
    EnableWhile(m_code, [this] { return !m_isUnlocked; });
    m_first = AddCheck(Text(P_WPX_SET_STORE_PTS), m_settings.StoreMeasPoint);
    EnableWhile(m_first, isUnlocked);
    EnableWhile(AddCheck(Text(P_WPX_EXPORT_TPSMEAS), m_isExportingReadings), isUnlocked);
    EnableWhile(AddCheck(Text(P_REMOTE_MODE), m_isRemoteModeSet), isUnlocked);
    EnableWhile(AddCheck(Text(P_WPX_RESEND_MESSAGES_LOST), m_settings.ResendMessagesLost), isUnlocked);
    AddRemark(Text(TT_WPX_CFG_SEND2VIGIL));
    EnableWhile(AddText(Text(P_WPX_S2V_SERVER), LONGEST_ADDRESS, m_account.Server), isUnlocked);
    EnableWhile(AddText(Text(P_WPX_S2V_PATH), LONGEST_ADDRESS, m_account.Path), isUnlocked);
    EnableWhile(AddText(Text(P_TERMS_ADDRESS), LONGEST_ADDRESS, m_termsAddress), isUnlocked);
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
    if (!m_isUnlocked) return;
    m_model.SetEngineeringSettings(m_settings);
    m_model.SetItemVal(M::MI_EngineeExportTpsObs, m_isExportingReadings);
    m_model.SetRemoteMode(m_isRemoteModeSet);
    m_model.SetTermsAddress(m_termsAddress);
    // Another server is not to get the login that was meant for this one. A password that was typed on this visit is.
    const VigilantCloud::AccountS former = m_model.GetVigilAccount();
    if (!former.Server.IsEmpty() && !(m_account.Server == former.Server)) {
      if (former.Password == m_account.Password) m_model.SetItemVal(M::MI_VigilPass, StringC());
      m_model.SetItemVal(M::MI_VigilManualUploadPass, StringC());
    }
    m_model.SetItemVal(M::MI_VigilServer, m_account.Server);
    m_model.SetItemVal(M::MI_VigilPath, m_account.Path);
  }
  void OnF5Pressed() override {
    m_settings = {};
    m_isExportingReadings = m_isRemoteModeSet = false;
    m_account.Server.Empty();
    m_termsAddress.Empty();
    m_account.Path = M::DEFAULT_VigilPath;
    RefreshControls();
  }

 private:
  void OnCode(int event, int) {
    if (event != GUI::CE_EditEnd || m_isUnlocked || !m_access.Check(m_code->GetStringInputCtrl()->GetString())) return;
    m_isUnlocked = true;
    SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
    RefreshControls();
    m_first->SetFocus();
    RefreshFunctionKeys();
  }

  static constexpr int LONGEST_CODE = 6, LONGEST_ADDRESS = 160;
  static constexpr unsigned ARCHIVE_AccessCode = 57;
  M& m_model;
  M::EngineeringSettings m_settings;
  bool m_isExportingReadings, m_isRemoteModeSet;
  StringC m_termsAddress;
  VigilantCloud::AccountS m_account;
  bool m_isUnlocked = false;
  UTLEx::AccessCodeC m_access{WPX_APP_ID, ARCHIVE_AccessCode, L"6279"};
  GUI::ComboLineCtrlC *m_code, *m_newCode;
  GUI::CheckBoxCtrlC* m_first;
  OBS::ObserverC m_onCode{this, &CfgEngineeringPage::OnCode};
};
}

AppConfigController::AppConfigController(AppModel& model) : m_model(model) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(HostText(HOST_Settings));
  GetTabbedDialog()->AddPage(std::make_unique<CfgSendToMailPage>(model), Text(TT_WPX_CFG_SEND2MAIL));
  GetTabbedDialog()->AddPage(std::make_unique<CfgSendToVigilPage>(model), Text(TT_WPX_CFG_SEND2VIGIL));
  GetTabbedDialog()->AddPage(std::make_unique<CfgSendToStrongboxPage>(model), Text(TT_WPX_CFG_STRONGBOX));
  GetTabbedDialog()->AddPage(std::make_unique<CfgRebootPage>(model), Text(TT_WPX_CFG_REBOOT));
  GetTabbedDialog()->AddPage(std::make_unique<CfgEngineeringPage>(model), Text(TT_WPX_CFG_ENGINEERING));
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_Log), this);
}

void AppConfigController::OnF1Pressed() {
  GUI::TabbedDialogC& tabs = *GetTabbedDialog();
  const auto check = [](GUI::StandardDialogC& page) {  // lines may stay empty: without a time results go at midnight
    auto* sending = dynamic_cast<SendPage*>(&page);
    return !sending || sending->Validate();
  };
  if (!tabs.ConfirmInput(check)) return;
  tabs.UpdateData();
  m_model.StoreConfig();
  m_model.StoreServices();
  WarnOfAccount();
  TellMissingSheets(m_model);
  Close(GUI::EC_KEY_CONT);
}

// The settings are stored all the same: the address may follow later.
void AppConfigController::WarnOfAccount() const {
  const bool isMailing = m_model.IsMailingAlarms() || m_model.GetSendRate(SERVICE_Mail) != M::SR_Never;
  if (isMailing && Cloud::GetFacade()->GetPreSendResult() == Cloud::PreSendResult::NoAccount)
    GUI::ShowHostMessage(MESSAGE_NoMailAccount);
  const VigilantCloud::AccountS account = m_model.GetVigilAccount();
  if (m_model.GetSendRate(SERVICE_Vigil) == M::SR_Never || account.IsComplete()) return;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_Account,
                   Text(account.Server.IsEmpty() ? M_NO_SERVER : M_NO_ACCOUNT));
}

void AppConfigController::OnF2Pressed() {
  QTN_ASSERT(Run(CTL_ActivityTable, [] { return std::make_unique<ActivityTableController>(); }));
}

void AppConfigController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
}
}
