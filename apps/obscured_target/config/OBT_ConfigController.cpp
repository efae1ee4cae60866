/*
 * Builds the settings screen with its two pages and guards its exit. The lines write into the
 * shared ConfigModelC, while ConfirmRod reads the rod as it stands in the controls and lets F1
 * close the screen only if CheckRod finds no fault. The general page also keeps the F3 key in step
 * with focus, check box and chosen mask. On closing, the configuration is stored and, unless the
 * user backed out, observers are told.
 */
#include "config/OBT_ConfigController.h"

#include "OBT_DistanceLines.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace OBT {
namespace {
std::unique_ptr<ABL::SettingsPageC> MakeAuxiliaryRodPage(ConfigModelC& config) {
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddCheck(
      Text(P_OBT_USE_AUXILIARY_ROD), [&config] { return config.useAuxiliaryRod; },
      [&config](bool use) {
        // exchange returns the old value, so observers hear of a real change only: false to true
        // notifies, true to true does not.
        if (std::exchange(config.useAuxiliaryRod, use) != use) config.GetConfigSubject().Notify(CFG_AuxiliaryRod);
      });
  return page;
}
}

void TellRodFault(RodFaultT fault) {
  // The order must follow RodFaultT, as the fault's value less one is the index: value 3 shows
  // 5304.
  static constexpr std::pair<int, TextTokenT> MESSAGES[] = {
      {5305, M_OBT_ERROR_5305}, {5310, M_OBT_ERROR_5310}, {5304, M_OBT_ERROR_5304}};
  if (fault == RodFaultT::None) return;
  const auto& [number, text] = MESSAGES[int(fault) - 1];
  GUI::ShowMessage(GUI::MessageDialogC::MT_Question, number, Text(text));
}

GeneralDialogC::GeneralDialogC(ConfigModelC* config) : m_changes([this](int, int) { UpdateMaskKey(); }) {
  m_showMask = AddCheck(Text(P_OBT_SHOW_USER_PAGE), config->showUserPage);
  auto mask = std::make_unique<ABL::DisplayMaskCtrlC>(config);
  // Taken before the call below, because the move there may empty the pointer before another
  // argument is evaluated.
  const StringC caption = mask->GetCaption();
  m_mask = AddOwnLine(
      caption, std::move(mask), [config](ABL::DisplayMaskCtrlC& line) { line.Select(config->GetDisplayMask()); },
      [config](ABL::DisplayMaskCtrlC& line) { config->SetDisplayMask(line.GetShownText()); });
  auto* tolerance = AddDistanceLine(*this, P_OBT_MEAS_TOLERANCE, config->tolerance);
  auto* deleteThem = AddCheck(Text(P_OBT_DEL_AUX_PT), config->deleteAuxiliaryPoints);
  m_count = AddChoice(Text(P_OBT_NO_OF_REFLECTORS), {{2, L"2"}, {3, L"3"}}, config->reflectorCount);
  auto* turns = AddCheck(Text(P_OBT_AUTO_POSITION), config->autoPosition);
  m_length = AddDistanceLine(*this, P_OBT_ROD_LENGTH, config->rod.length);
  m_r1r2 = AddDistanceLine(*this, P_OBT_DIST_R1R2, config->rod.r1r2);
  m_r1r3 = AddDistanceLine(*this, P_OBT_DIST_R1R3, config->rod.r1r3);

  const auto hasThree = [this] { return m_count->GetComboBoxInputCtrl()->GetSelectedId() == 3; };
  EnableWhile(m_mask, [this] { return m_showMask->IsChecked(); });
  // Automatic positioning needs both a motorised instrument and three reflectors, judged by the
  // count now chosen on the page.
  EnableWhile(turns, [=] { return config->motorised && hasThree(); });
  EnableWhile(m_r1r3, hasThree);
  QTN_ASSERT(Group(m_showMask, m_mask));
  QTN_ASSERT(Group(tolerance, deleteThem));
  QTN_ASSERT(Group(m_count, m_r1r3));
  m_changes.Attach(m_showMask->GetSubject());
  m_changes.Attach(m_mask->GetSubject());
}

void GeneralDialogC::RefreshControls() {
  SettingsPageC::RefreshControls();
  UpdateMaskKey();
}

void GeneralDialogC::OnChildFocusGot(int ctrlId) {
  SettingsPageC::OnChildFocusGot(ctrlId);
  m_isAtMask = ctrlId == m_mask->GetId();
  UpdateMaskKey();
}

void GeneralDialogC::UpdateMaskKey() {
  if (m_isAtMask && m_showMask->IsChecked() && m_mask->IsPageChosen())
    SetFunctionKey(GUI::FK3, HostText(HOST_Edit), this);
  else
    SetFunctionKey(GUI::FK3, HostText(NO_TEXT), nullptr, false);
}

void GeneralDialogC::OnF3Pressed() { QTN_ASSERT(m_mask->Edit()); }

bool GeneralDialogC::ConfirmRod() {
  const RodFaultT fault = CheckRod(m_count->GetComboBoxInputCtrl()->GetSelectedId(),
                                   {ReadDistance(m_length), ReadDistance(m_r1r2), ReadDistance(m_r1r3)});
  if (fault == RodFaultT::None) return true;
  TellRodFault(fault);
  (fault == RodFaultT::WrongOrder ? m_r1r2 : m_length)->SetFocus();
  return false;
}

ConfigControllerC::ConfigControllerC(ConfigModelC* config) : AppConfigControllerC(OBT_APP_ID) {
  // If Open fails, m_general stays null and ConfirmRod answers false.
  if (!Open(config, Text(T_OBT_CONFIGURATION))) return;
  m_general = GetTabbedDialog()->AddPage(std::make_unique<GeneralDialogC>(config), Text(TT_OBT_GENERAL));
  GetTabbedDialog()->AddPage(MakeAuxiliaryRodPage(*config), Text(TT_OBT_AUXILIARY_ROD));
}

void ConfigControllerC::OnF1Pressed() {
  // Page 0 is the general page, added first, which holds the line that ConfirmRod has focused.
  if (ConfirmRod())
    Close(GUI::EC_KEY_CONT, true);
  else
    GetTabbedDialog()->SetActivePage(0);
}

void ConfigControllerC::OnControllerClosed(int result) {
  // Runs for every result, escape included, and before the notification, so observers react after
  // the attempt to store.
  StoreConfigData();  // tells when it fails
  if (result != GUI::EC_KEY_ESC && result != GUI::EC_KEY_QUIT)
    dynamic_cast<ConfigModelC&>(*GetModel()).GetConfigSubject().Notify(CFG_Confirmed);
  AppConfigControllerC::OnControllerClosed(result);
}
}
