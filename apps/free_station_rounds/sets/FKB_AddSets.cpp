#include "sets/FKB_AddSets.h"

#include "FKB_Texts.h"
#include "gui/Message.h"

namespace FKB {
AddSetsControllerC::AddSetsControllerC(SurveyModelC& run) : m_run(run) {
  SetTitle(Text(T_FKB_ADD_SETS));
  m_page = AddDialog(1, std::make_unique<GUI::StandardDialogC>());
  const int most = MAX_SETS - run.GetLastSet();
  m_count = m_page->AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Int));
  m_count->SetCaption(Text(P_FKB_SETS_TO_ADD));
  QTN_ASSERT(m_count->GetValueInputCtrl()->SetRangeStd(1, most));
  m_count->GetValueInputCtrl()->SetValue(1);
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(I_FKB_SETS_LEFT, most));
  m_page->AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(Text(I_FKB_TICK_TARGETS));
  for (size_t i = 0; i < run.m_targets.size(); ++i)
    m_targets.emplace_back(m_page->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>()))->SetChecked(true);
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  QTN_ASSERT(SetActiveDialog(1, false));
}

bool AddSetsControllerC::CanAdd(const SurveyModelC& run) {
  constexpr int message = 9201;
  if (run.GetLastSet() < MAX_SETS) return true;
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, message, Text(M_FKB_ALL_SETS_MEASURED));
  return false;
}

void AddSetsControllerC::OnShown() {  // marks may have other ids now
  for (size_t i = 0; i < m_targets.size(); ++i) m_targets[i]->SetText(m_run.m_targets[i]->GetName());
}

void AddSetsControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  const auto isTicked = [](const GUI::CheckBoxCtrlC* tick) { return tick->IsChecked(); };
  if (std::none_of(m_targets.begin(), m_targets.end(), isTicked)) {
    m_page->SetMessageText(Text(M_FKB_NO_TARGET_TICKED));
    return;
  }
  const int before = m_run.GetLastSet();
  m_run.m_nFirstSet = before + 1;
  for (size_t i = 0; i < m_targets.size(); ++i)
    if (isTicked(m_targets[i])) m_run.m_targets[i]->lastSet = before + int(m_count->GetValueInputCtrl()->GetValue());
  Close(GUI::EC_KEY_CONT);
}
}
