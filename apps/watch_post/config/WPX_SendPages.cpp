#include "config/WPX_SendPages.h"

#include "WPX_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "cloud/WPX_Outbox.h"
#include "config/WPX_AgreementTerms.h"
#include "gui/Message.h"
#include "gui/TabbedController.h"
#include "model/WPX_ReportChoice.h"

namespace WPX {
namespace {
using M = AppModel;
using BoxT = GUI::MessageDialogC;
using LineC = GUI::ComboLineCtrlC;
constexpr int CTL_UploadQueue = 404, CTL_Agreement = 405, MSG_Hint = 9999, LONGEST_NAME = 60, LONGEST_MAIL = 512;

void Warn(TextTokenT text) { GUI::ShowMessage(BoxT::MT_Warning, MSG_Hint, Text(text)); }
}

// ---- What all of them have

SendPage::SendPage(M& model, const char* service) : m_model(model), m_service(M::GetService(service)) {
  SetFunctionKey(GUI::FK3, Text(K_WPX_OUTBOX), this);
}

GUI::CheckBoxCtrlC* SendPage::AddItemCheck(const StringC& text, int item) {
  return AddCheck(
      text,
      [this, item] {
        bool isOn = false;
        return m_model.GetItemVal(item, isOn) && isOn;
      },
      [this, item](bool on) { m_model.SetItemVal(item, on); });
}

GUI::CheckBoxCtrlC* SendPage::AddActive(const StringC& text) {
  m_active = AddItemCheck(text, m_service.IsActive);
  m_onChange.Attach(m_active->GetSubject());
  return m_active;
}

LineC* SendPage::AddItemText(const StringC& caption, int item, int length) {
  return AddText(
      caption, length, [this, item] { return m_model.GetText(item); },
      [this, item](const StringC& text) { m_model.SetItemVal(item, text); });
}

GUIEx::FileComboLineCtrlC* SendPage::AddSheet(int item) {
  auto line = std::make_unique<GUIEx::FileComboLineCtrlC>();
  line->GetModel()->SetTitle(Text(T_WPX_STYLESHEETS));
  line->GetModel()->SetDevicesAvailable(ABL::AppSystemInfoC::eLocalMemory);
  line->GetModel()->SetFolder(IO::F_Stylesheets);
  line->GetModel()->SetFilter(L"*.xsl");
  return AddOwnLine(
      Text(P_WPX_STYLESHEET), std::move(line),
      [this, item](GUIEx::FileComboLineCtrlC& sheets) {
        sheets.GetComboBoxDynInputCtrl()->SetSelectedStr(ReportChoiceS::Parse(m_model.GetText(item)).Sheet);
      },
      [this, item](GUIEx::FileComboLineCtrlC& sheets) {
        const StringC chosen = IO::Path::GetFileName(sheets.GetModel()->GetPathToFile());
        if (chosen.IsEmpty()) return;  // the file is not there now
        ReportChoiceS choice = ReportChoiceS::Parse(m_model.GetText(item));
        choice.Sheet = chosen;
        m_model.SetItemVal(item, choice.ToText());
      });
}

void SendPage::AddSchedule(GUI::CheckBoxCtrlC* report) {
  m_rate = AddChoice(
      Text(P_WPX_SEND_RATE),
      {{Time::FT_Auto, Text(V_WPX_RATE_CYCLE)}, {Time::FT_Scheduled, Text(V_WPX_RATE_SCHEDULED)}},
      [this] {
        int repeat = Time::FT_Scheduled;
        m_model.GetItemVal(m_service.Repeat, repeat);
        return repeat;
      },
      [this](int repeat) { m_model.SetItemVal(m_service.Repeat, repeat); });
  ShowWhile(m_rate, [this, report] { return IsActive() && (!report || report->IsChecked()); });
  m_onChange.Attach(m_rate->GetSubject());
  if (report) m_onChange.Attach(report->GetSubject());
  m_schedule.AddTo(*this);
}

void SendPage::ShowSchedule() {
  m_schedule.SetHidden(!IsActive() || m_rate->IsHidden() ||
                       m_rate->GetComboBoxInputCtrl()->GetSelectedId() != Time::FT_Scheduled);
}

void SendPage::RefreshControls() {
  double first = 0;
  std::string recurrence;
  m_model.GetItemVal(m_service.Start, first);
  m_model.GetItemVal(m_service.Recurrence, recurrence);
  m_schedule.Show(first, ParseFixId(recurrence));
  SettingsPageC::RefreshControls();
  ShowSchedule();
}

void SendPage::UpdateData() {
  SettingsPageC::UpdateData();
  m_model.SetItemVal(m_service.Start, m_schedule.GetFirstLocal());
  m_model.SetItemVal(m_service.Recurrence, MakeRecurrence(m_schedule.GetFixTime()));
}

void SendPage::OnF3Pressed() {
  QTN_ASSERT(GetController()->Run(CTL_UploadQueue, [this] {
    return std::make_unique<UploadQueueController>(m_model.GetUploader(), m_service.Id);
  }));
}

// ---- Mail

CfgSendToMailPage::CfgSendToMailPage(M& model) : SendPage(model, SERVICE_Mail) {
  const auto isActive = [this] { return IsActive(); };
  m_active = AddActive(Text(P_WPX_S2M_ACTIVE));
  m_onActive.Attach(m_active->GetSubject());
  m_address = AddItemText(Text(P_WPX_S2M_EMAILS), M::MI_MailAddress, LONGEST_MAIL);
  m_alert = AddItemCheck(Text(P_WPX_S2M_WHEN_TOLERANCE), M::MI_MailAlert);
  auto* alertSheet = AddSheet(M::MI_MailAlertReportStr);
  m_report = AddCheck(
      Text(P_WPX_S2M_ATTACH_ONE),
      [this] { return ReportChoiceS::Parse(GetAppModel().GetText(M::MI_MailReportStr1)).IsUsed; },
      [this](bool on) {
        ReportChoiceS choice = ReportChoiceS::Parse(GetAppModel().GetText(M::MI_MailReportStr1));
        choice.IsUsed = on;
        GetAppModel().SetItemVal(M::MI_MailReportStr1, choice.ToText());
      });
  auto* reportSheet = AddSheet(M::MI_MailReportStr1);
  for (GUI::BaseCtrlC* line : std::initializer_list<GUI::BaseCtrlC*>{m_address, m_alert, m_report})
    ShowWhile(line, isActive);
  ShowWhile(alertSheet, [this] { return IsActive() && m_alert->IsChecked(); });
  ShowWhile(reportSheet, [this] { return IsActive() && m_report->IsChecked(); });
  AddSchedule(m_report);
}

// Without an agreement the box stays empty.
void CfgSendToMailPage::AskForTerms(int event, int) {
  if (event != GUI::CE_Toggled || !IsActive() || !GetAppModel().AreTermsOpen()) return;
  const auto setActive = [this](bool isOn) {
    m_active->SetChecked(isOn);
    m_active->GetSubject().Notify(GUI::CE_Toggled);
  };
  setActive(false);
  QTN_ASSERT(GetController()->Run(CTL_Agreement, [&] {
    return std::make_unique<AgreementTermsController>(GetAppModel().GetTermsAddress(), [this, setActive] {
      GetAppModel().AcceptTerms();
      setActive(true);
    });
  }));
}

bool CfgSendToMailPage::Validate() {
  if (!IsActive()) return true;
  if (!SendToMailCloud::ValidateMails(m_address->GetStringInputCtrl()->GetString())) {
    GUI::ShowHostMessage(MESSAGE_BadMailAddress);
    return false;
  }
  if (m_alert->IsChecked() || m_report->IsChecked()) return true;
  Warn(M_WPX_S2M_SEND_NOTHING);
  return false;
}

// ---- The monitoring server

CfgSendToVigilPage::CfgSendToVigilPage(M& model) : SendPage(model, SERVICE_Vigil) {
  AddActive(Text(P_WPX_S2V_ACTIVE));
  auto* user = AddItemText(HostText(HOST_User), M::MI_VigilUser, LONGEST_NAME);
  auto* password = AddOwnLine(
      HostText(HOST_Password), std::make_unique<ABL::PasswordCtrlC>(),
      [this](ABL::PasswordCtrlC& line) {
        line.GetStringInputCtrl()->SetString(GetAppModel().GetText(M::MI_VigilPass));
      },
      [this](ABL::PasswordCtrlC& line) {
        GetAppModel().SetItemVal(M::MI_VigilPass, line.GetStringInputCtrl()->GetString());
      });
  for (LineC* line : std::initializer_list<LineC*>{user, password}) ShowWhile(line, [this] { return IsActive(); });
  AddSchedule();
}

// ---- The drive

CfgSendToStrongboxPage::CfgSendToStrongboxPage(M& model)
    : SendPage(model, SERVICE_Strongbox), m_path(model.GetText(M::MI_StrongboxPath)) {
  m_onActive.Attach(AddActive(Text(P_WPX_STRONGBOX_ACTIVE))->GetSubject());
  AddRemark(Text(H_WPX_STRONGBOX));
  m_folder = AddItemText(Text(P_WPX_STRONGBOX_PATH), M::MI_StrongboxFolderName, LONGEST_NAME);
  m_folder->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  auto* sheet = AddSheet(M::MI_StrongboxReportStr);
  for (LineC* line : std::initializer_list<LineC*>{m_folder, sheet}) ShowWhile(line, [this] { return IsActive(); });
  AddSchedule();
}

void CfgSendToStrongboxPage::RefreshControls() {
  SendPage::RefreshControls();
  ShowKey();
}

void CfgSendToStrongboxPage::ShowKey() {
  if (IsActive())
    SetFunctionKey(GUI::FK4, Text(K_WPX_STRONGBOX_SETTING), this);
  else
    RemoveFunctionKey(GUI::FK4);
  RefreshFunctionKeys();
}

void CfgSendToStrongboxPage::OnF4Pressed() {
  const auto drive = GetDrive();
  if (!drive) return;
  drive->ChooseFolder([this](const std::vector<ABL::VaultnetDriveHelper::CloudItem>& folders, int result) {
    if (result != GUI::EC_KEY_CONT || folders.empty()) return;
    m_path = folders.front().ParentPath + folders.front().Name;
    const StringC& name = folders.front().ShownName;
    m_folder->GetStringInputCtrl()->SetString(name.IsEmpty() ? m_path : name);  // the drive itself has none
  });
}

void CfgSendToStrongboxPage::UpdateData() {
  SendPage::UpdateData();
  GetAppModel().SetItemVal(M::MI_StrongboxPath, m_path);
}

bool CfgSendToStrongboxPage::Validate() {
  if (!IsActive()) return true;
  const auto drive = GetDrive();
  const bool isSignedIn = drive && drive->IsSignedIn();
  if (isSignedIn && !m_path.IsEmpty()) return true;
  Warn(isSignedIn ? M_WPX_STRONGBOX_PATH : M_WPX_STRONGBOX_LOGIN);
  return false;
}
}
