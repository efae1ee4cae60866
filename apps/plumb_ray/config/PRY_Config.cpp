#include "config/PRY_Config.h"

#include "PRY_Texts.h"
#include "app/Controls.h"
#include "app/SettingsPage.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "job/Points.h"
#include "measure/IdGenerator.h"

namespace PRY {
namespace {
using SettingsT = AppConfigModel::SettingsT;
using LineC = GUI::ComboLineCtrlC;
constexpr unsigned ARCHIVE_KEY = 1;
constexpr double SHORTEST_INTERVAL = 1, LONGEST_INTERVAL = 99 * 3600;  // seconds
constexpr double SMALLEST_TOLERANCE = 0.001, LARGEST_TOLERANCE = 10;   // metres
constexpr int LONGEST_AFFIX = 4, LONGEST_FILE_NAME = 255;

using PageT = std::unique_ptr<ABL::SettingsPageC>;

PageT MakeGeneralPage(SettingsT& s) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* twoFaces = page->AddCheck(Text(P_PRY_MEAS_TWO_FACES), s.twoFaces);
  auto* interval = page->AddOwnLine(
      Text(P_PRY_INTERVAL), std::make_unique<GUIEx::TimeSpanComboLineCtrl>(),
      [&s](GUIEx::TimeSpanComboLineCtrl& line) { line.SetSeconds(unsigned(s.interval)); },
      [&s](GUIEx::TimeSpanComboLineCtrl& line) { s.interval = line.GetSeconds(); });
  interval->SetRange(unsigned(SHORTEST_INTERVAL), unsigned(LONGEST_INTERVAL));
  auto* storeToJob = page->AddCheck(Text(P_PRY_STORE_TO_QVB), s.storeToJob);
  interval->SetId(1);  // scripts know the lines by these numbers
  storeToJob->SetId(2);
  twoFaces->SetId(3);
  QTN_ASSERT(page->Group(interval, storeToJob));
  LineC* type = page->AddChoice(Text(P_PRY_AFFIX_TYPE),
                                {{AFFIX_None, Text(V_PRY_AFFIX_NONE)},
                                 {AFFIX_Prefix, Text(V_PRY_AFFIX_PREFIX)},
                                 {AFFIX_Suffix, Text(V_PRY_AFFIX_SUFFIX)}},
                                s.affixType);
  LineC* name = page->AddText(Text(P_PRY_AFFIX_NAME), LONGEST_AFFIX, s.affixName);
  QTN_ASSERT(name->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_PointId));
  name->GetStringInputCtrl()->SetKeepsBlanks();
  name->SetEmptyAllowed(false);
  page->EnableWhile(name, [=] { return type->GetComboBoxInputCtrl()->GetSelectedId() > AFFIX_None; });
  QTN_ASSERT(page->Group(type, name));
  return page;
}

PageT MakeQualityPage(SettingsT& s) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  auto* check = page->AddCheck(Text(P_PRY_BEEP), s.checkTolerance);
  LineC* tolerance = page->AddLength(Text(P_PRY_BEEP_DISTANCE), SMALLEST_TOLERANCE, LARGEST_TOLERANCE, s.tolerance);
  page->ShowWhile(tolerance, [=] { return check->IsChecked(); });
  QTN_ASSERT(page->Group(check, tolerance));
  page->AddRemark(Text(L_PRY_HLP_CQCFG));
  return page;
}

// The log file, and the port that results go to.
class LogPageC : public ABL::SettingsPageC {
 public:
  explicit LogPageC(SettingsT& s) {
    m_write = AddCheck(Text(P_PRY_LOG_FILE), s.writeLog);
    m_file = AddText(Text(P_PRY_LOG_FILE_NAME), LONGEST_FILE_NAME, s.logFile);
    QTN_ASSERT(m_file->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditStringCtrlC::AC_FileName));
    ShowWhile(m_file, [this] { return m_write->IsChecked(); });
    QTN_ASSERT(Group(m_write, m_file));
    using PortT = ABL::ApplRemoteInterfaceC;
    ChoicesT ports;
    for (int id = PortT::AI_Port1; id <= PortT::AI_ParlanceMode; ++id)
      ports.emplace_back(id, PortT::GetInterfacePort(PortT::ApplInterfaceT(id)));
    auto* send = AddCheck(Text(P_PRY_SEND_MESSAGE), s.sendResults);
    LineC* port = AddChoice(HostText(HOST_Port), ports, s.port);
    ShowWhile(port, [=] { return send->IsChecked(); });
    QTN_ASSERT(Group(send, port));
  }

  GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& wrong) override {
    const auto result = SettingsPageC::ValidateInput(wrong);
    const StringC name = m_file->GetStringInputCtrl()->GetString();
    if (result != GUI::InputValidationC::VR_Ok || !m_write->IsChecked() || IO::Path::IsValidFileName(name))
      return result;
    GUI::ShowHostMessage(MESSAGE_BadFileName, 0, name);
    wrong = m_file;
    return GUI::InputValidationC::VR_Invalid;
  }

 private:
  GUI::CheckBoxCtrlC* m_write;
  LineC* m_file;
};
}

StringC AppConfigModel::SettingsT::GetPointId(const StringC& reference) const {
  if (affixType == AFFIX_None) return reference;
  const StringC affix = affixName.Left(LONGEST_AFFIX);
  const StringC name = reference.Left(ODM::DbAbstractPointC::MAX_POINT_ID_SIZE - affix.GetLength());
  return ABL::JoinPointId(name, affix, affixType == AFFIX_Prefix);
}

AppConfigModel::AppConfigModel() {
  SetApplicationId(PRY_APP_ID);
  SetName(Text(T_PRY_VERTICAL_PLUMB));
  SetCaption(Text(T_PRY_VERTICAL_PLUMB));
  SetArchiveKey(ARCHIVE_KEY);
  SetArchiveVersion(1);
  SettingsT& s = settings;
  Keep(s.interval, SHORTEST_INTERVAL, LONGEST_INTERVAL);
  Keep(s.checkTolerance);
  Keep(s.tolerance, SMALLEST_TOLERANCE, LARGEST_TOLERANCE);
  Keep(s.storeToJob);
  Keep(s.twoFaces);
  Keep(s.writeLog);
  Keep(s.logFile);
  Keep(s.sendResults);
  Keep(s.port);
  Keep(s.affixType, AFFIX_None, AFFIX_Suffix);
  Keep(s.affixName);
}

ConfigControllerC::ConfigControllerC(AppConfigModel* config) : AppConfigControllerC(PRY_APP_ID) {
  if (!Open(config, HostText(HOST_Settings))) return;
  GetTabbedDialog()->AddPage(MakeGeneralPage(config->settings), Text(TT_PRY_GENERAL));
  GetTabbedDialog()->AddPage(MakeQualityPage(config->settings), Text(TT_PRY_QUALITY));
  GetTabbedDialog()->AddPage(std::make_unique<LogPageC>(config->settings), Text(TT_PRY_LOG));
  SetFunctionKey(GUI::FK5, HostText(HOST_Default), this);
}

void ConfigControllerC::OnF5Pressed() {
  SettingsT& s = dynamic_cast<AppConfigModel&>(*GetModel()).settings;
  const SettingsT kept = std::exchange(s, {});
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  const int shown = pages.GetActivePage();
  for (int i = 0; i < pages.GetPageCount(); ++i) pages.SetActivePage(i);  // only pages that were seen are taken
  pages.SetActivePage(shown);
  pages.RefreshControls();
  s = kept;  // until the user confirms
}
}
