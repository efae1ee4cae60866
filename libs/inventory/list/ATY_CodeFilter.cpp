#include "app/HostNumbers.h"
#include "base/HostTexts.h"
#include "brannlib/pages/GUIEx_Lines.h"
#include "inventory/list/ATY_Items.h"
#include "inventory/rules/ATY_Messages.h"

namespace ATY {
ItemCodeFilterControllerC::ItemCodeFilterControllerC(CodeFilterS& filter)
    : m_filter(filter),
      m_codes(filter.codes),
      m_dialog(AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true)),
      m_code(new ABL::CommonSurveyModelC) {
  m_dialog->SetTitle(Text(T_ATY_ITEM_CODE_FILTER));
  m_directive = m_dialog->AddCtrl(std::make_unique<GUI::TextCtrlC>());
  GUIEx::AddHostLine(*m_dialog, ABL::LINE_CODE, m_code.Get())->SetId(1);
  m_multiple = m_dialog->AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  m_multiple->SetId(2);
  m_multiple->SetText(Text(P_ATY_ENABLE_MULTIPLE_CODES_FILTERING));
  m_multiple->SetChecked(filter.multiple);
  m_list = m_dialog->AddCtrl(std::make_unique<GUI::TextCtrlC>());
  m_list->SetId(3);
  const StringC shown = filter.multiple && !filter.codes.empty() ? filter.codes.front() : filter.code;
  ODM::DbDatabaseC* job = ABL::JobHelperC().Open(ABL::JobHelperC::JUT_MeasJob);
  if (job) m_code->SetCode(FindPointCode(*job, shown));
  SetFunctionKey(GUI::FK1, HostText(HOST_Ok), this);
  m_onChange.Attach(m_code->GetCodeSubject());
  m_onChange.Attach(m_multiple->GetSubject());
  Refresh();
}

StringC ItemCodeFilterControllerC::GetCode() const { return m_code->GetCodeText(); }

void ItemCodeFilterControllerC::Refresh(int, int) {
  const bool isMultiple = m_multiple->IsChecked();
  const bool isListed = std::ranges::find(m_codes, GetCode()) != m_codes.end();
  const auto lay = [this](int key, unsigned text, bool offered) {
    offered ? SetFunctionKey(key, HostText(text), this) : RemoveFunctionKey(key);
  };
  lay(GUI::FK2, HOST_Add, isMultiple && !GetCode().IsEmpty() && !isListed);
  lay(GUI::FK4, HOST_Remove, isMultiple && isListed);
  lay(GUI::FK5, HOST_Clear, isMultiple && !m_codes.empty());
  m_directive->SetText(Text(isMultiple ? L_ATY_ADD_REMOVE_POINT_CODE : L_ATY_SPECIFY_POINT_CODE));
  m_list->SetText(JoinNames(m_codes, L"\n"));
  m_list->SetHidden(!isMultiple);
  RefreshFunctionKeys();
}

void ItemCodeFilterControllerC::OnF2Pressed() {
  if (m_codes.size() >= CodeFilterS::MAX_CODES)
    Warn(8444, M_ATY_WRN_8444, GetCode());
  else
    m_codes.push_back(GetCode());
  Refresh();
}
void ItemCodeFilterControllerC::OnF4Pressed() {
  std::erase(m_codes, GetCode());
  Refresh();
}
void ItemCodeFilterControllerC::OnF5Pressed() {
  m_codes.clear();
  Refresh();
}
void ItemCodeFilterControllerC::OnF1Pressed() {
  m_filter = {m_multiple->IsChecked(), GetCode(), m_codes};
  Close(GUI::EC_KEY_CONT);
}
}
