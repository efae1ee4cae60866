#include "config/PRY_ConfigPages.h"

#include "PRY_Texts.h"
#include "app/Controls.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"

namespace PRY {
namespace {
using LineC = GUI::ComboLineCtrlC;
enum GeneralT { L_Interval = 1, L_StoreToJob, L_TwoFaces, L_AffixType, L_AffixName };
enum QualityT { L_CheckTolerance = 1, L_Tolerance };
enum LogT { L_WriteLog = 1, L_LogFile, L_SendResults, L_Port };

template <class CtrlT>
std::unique_ptr<CtrlT> WithId(std::unique_ptr<CtrlT> ctrl, int id) {
  ctrl->SetId(id);
  return ctrl;
}
std::unique_ptr<LineC> MakeLine(int id, int kind, const StringC& caption) {
  auto line = WithId(std::make_unique<LineC>(kind), id);
  line->SetCaption(caption);
  return line;
}
GUI::CheckBoxCtrlC* AddCheck(GUI::StandardDialogC& page, int id, TextTokenT text) {
  auto* check = page.AddCtrl(WithId(std::make_unique<GUI::CheckBoxCtrlC>(), id));
  check->SetText(Text(text));
  return check;
}
GUIEx::CheckBoxContainerCtrl* MakeContainer(GUI::StandardDialogC& page, int id, TextTokenT text) {
  auto* check = page.KeepCtrl(WithId(std::make_unique<GUIEx::CheckBoxContainerCtrl>(), id));
  check->SetText(Text(text));
  return check;
}
LineC& Line(const GUI::DialogC& page, int id) { return *page.GetCtrlAs<LineC>(id); }
}

// ---- general

GeneralPage::GeneralPage(AppConfigModel* config)
    : m_config(config), m_affixType([this](int, int) { EnableAffixName(); }) {
  AddCheck(*this, L_TwoFaces, P_PRY_MEAS_TWO_FACES);
  auto* interval = AddCtrl(WithId(std::make_unique<GUIEx::TimeSpanComboLineCtrl>(), L_Interval));
  interval->SetCaption(Text(P_PRY_INTERVAL));
  interval->SetRange(SHORTEST_INTERVAL, LONGEST_INTERVAL);
  AddCheck(*this, L_StoreToJob, P_PRY_STORE_TO_QVB);
  QTN_ASSERT(Group(L_Interval, L_StoreToJob));
  auto* type = AddCtrl(MakeLine(L_AffixType, LineC::IC_ComboBox, Text(P_PRY_AFFIX_TYPE)));
  type->GetComboBoxInputCtrl()->AddItem(Text(V_PRY_AFFIX_NONE), AFFIX_None);
  type->GetComboBoxInputCtrl()->AddItem(Text(V_PRY_AFFIX_PREFIX), AFFIX_Prefix);
  type->GetComboBoxInputCtrl()->AddItem(Text(V_PRY_AFFIX_SUFFIX), AFFIX_Suffix);
  m_affixType.Attach(type->GetSubject());
  auto* name = AddCtrl(MakeLine(L_AffixName, LineC::IC_String, Text(P_PRY_AFFIX_NAME)))->GetStringInputCtrl();
  name->SetCharsCountMax(LONGEST_AFFIX);
  QTN_ASSERT(name->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId));
  QTN_ASSERT(Group(L_AffixType, L_AffixName));
}

void GeneralPage::EnableAffixName() {
  Line(*this, L_AffixName).SetEnabled(Line(*this, L_AffixType).GetComboBoxInputCtrl()->GetSelectedId() > AFFIX_None);
}

void GeneralPage::RefreshControls() {
  StandardDialogC::RefreshControls();
  const auto& s = m_config->settings;
  GetCtrlAs<GUIEx::TimeSpanComboLineCtrl>(L_Interval)->SetSeconds(s.interval);
  GetCtrlAs<GUI::CheckBoxCtrlC>(L_StoreToJob)->SetChecked(s.storeToJob);
  GetCtrlAs<GUI::CheckBoxCtrlC>(L_TwoFaces)->SetChecked(s.twoFaces);
  Line(*this, L_AffixType).GetComboBoxInputCtrl()->SetSelectedId(s.affixType);
  Line(*this, L_AffixName).GetStringInputCtrl()->SetString(s.affixName);
  EnableAffixName();
}

void GeneralPage::UpdateData() {
  StandardDialogC::UpdateData();
  auto& s = m_config->settings;
  s.interval = GetCtrlAs<GUIEx::TimeSpanComboLineCtrl>(L_Interval)->GetSeconds();
  s.storeToJob = GetCtrlAs<GUI::CheckBoxCtrlC>(L_StoreToJob)->IsChecked();
  s.twoFaces = GetCtrlAs<GUI::CheckBoxCtrlC>(L_TwoFaces)->IsChecked();
  s.affixType = Line(*this, L_AffixType).GetComboBoxInputCtrl()->GetSelectedId();
  s.affixName = Line(*this, L_AffixName).GetStringInputCtrl()->GetString();
}

// ---- quality

QualityPage::QualityPage(AppConfigModel* config) : m_config(config) {
  m_check = MakeContainer(*this, L_CheckTolerance, P_PRY_BEEP);
  auto* tolerance = m_check->AddChild(MakeLine(L_Tolerance, LineC::IC_Distance, Text(P_PRY_BEEP_DISTANCE)));
  tolerance->GetDistanceInputCtrl()->SetRangeStd(SMALLEST_TOLERANCE, LARGEST_TOLERANCE);
  QTN_ASSERT(m_check->AddToDialog(this, true));
  AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(L_PRY_HLP_CQCFG));
}

void QualityPage::RefreshControls() {
  StandardDialogC::RefreshControls();
  m_check->SetChecked(m_config->settings.checkTolerance);
  Line(*this, L_Tolerance).GetDistanceInputCtrl()->SetValue(m_config->settings.tolerance);
}

void QualityPage::UpdateData() {
  StandardDialogC::UpdateData();
  m_config->settings.checkTolerance = m_check->IsChecked();
  m_config->settings.tolerance = Line(*this, L_Tolerance).GetDistanceInputCtrl()->GetValue();
}

// ---- log

LogPage::LogPage(AppConfigModel* config) : m_config(config) {
  m_write = MakeContainer(*this, L_WriteLog, P_PRY_LOG_FILE);
  auto* name = m_write->AddChild(MakeLine(L_LogFile, LineC::IC_String, Text(P_PRY_LOG_FILE_NAME)));
  QTN_ASSERT(name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName));
  QTN_ASSERT(m_write->AddToDialog(this, true));
  m_send = MakeContainer(*this, L_SendResults, P_PRY_SEND_MESSAGE);
  auto* port = m_send->AddChild(MakeLine(L_Port, LineC::IC_ComboBox, HostText(HOST_Port)))->GetComboBoxInputCtrl();
  using PortT = ABL::ApplRemoteInterfaceC;
  for (int id = PortT::AI_Port1; id <= PortT::AI_ParlanceMode; ++id)
    port->AddItem(PortT::GetInterfacePort(PortT::ApplInterfaceT(id)), id);
  QTN_ASSERT(m_send->AddToDialog(this, true));
}

void LogPage::RefreshControls() {
  StandardDialogC::RefreshControls();
  const auto& s = m_config->settings;
  m_write->SetChecked(s.writeLog);
  Line(*this, L_LogFile).GetStringInputCtrl()->SetString(s.logFile);
  m_send->SetChecked(s.sendResults);
  Line(*this, L_Port).GetComboBoxInputCtrl()->SetSelectedId(s.port);
}

void LogPage::UpdateData() {
  StandardDialogC::UpdateData();
  auto& s = m_config->settings;
  const StringC name = Line(*this, L_LogFile).GetStringInputCtrl()->GetString();
  s.writeLog = m_write->IsChecked();
  if (IO::Path::IsValidFileName(name)) s.logFile = name;  // another one is possible only while no log is written
  s.sendResults = m_send->IsChecked();
  s.port = Line(*this, L_Port).GetComboBoxInputCtrl()->GetSelectedId();
}

GUI::InputValidationC::ResultT LogPage::ValidateInput(GUI::BaseCtrlC*& wrong) {
  if (const auto result = StandardDialogC::ValidateInput(wrong); result != GUI::InputValidationC::VR_Ok) return result;
  const StringC name = Line(*this, L_LogFile).GetStringInputCtrl()->GetString();
  if (!m_write->IsChecked() || IO::Path::IsValidFileName(name)) return GUI::InputValidationC::VR_Ok;
  GUI::ShowHostMessage(MESSAGE_BadFileName, 0, name);
  wrong = &Line(*this, L_LogFile);
  return GUI::InputValidationC::VR_Invalid;
}
}
