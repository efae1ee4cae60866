#include "panel/VIZ_ClassSelection.h"

#include "gui/CtrlInput.h"
#include "gui/Message.h"

namespace VIZ {
namespace {
constexpr GUI::Key KEY_Return = 0x01000004, KEY_Enter = 0x01000005;

struct GroupS {
  int key;
  TextTokenT keyText;
  wchar_t letter;
  const wchar_t* kind;  // of the codes; null: any
  TextTokenT description;
};
constexpr GroupS GROUPS[] = {
    {GUI::FK1, K_VIZ_B, L'B', nullptr, L_VIZ_CCD_B},   {GUI::FK2, K_VIZ_V, L'V', nullptr, L_VIZ_CCD_V},
    {GUI::FK3, K_VIZ_W, L'W', nullptr, L_VIZ_CCD_W},   {GUI::FK4, K_VIZ_T, L'T', nullptr, L_VIZ_CCD_T},
    {GUI::FK5, K_VIZ_G, L'G', nullptr, L_VIZ_CCD_G},   {GUI::SHFK2, K_VIZ_QL, L'Q', L"L", L_VIZ_CCD_QL},
    {GUI::SHFK3, K_VIZ_L, L'L', nullptr, L_VIZ_CCD_L}, {GUI::SHFK4, K_VIZ_M, L'M', nullptr, L_VIZ_CCD_M},
    {GUI::SHFK5, K_VIZ_QP, L'Q', L"P", L_VIZ_CCD_QL}};

bool Contains(const GroupS& group, const BaseSurveyModelC::ClassCodeT& code) {
  return code.code.GetAt(0) == group.letter && (!group.kind || code.kind.Compare(group.kind, false) == 0);
}
}

bool AutomaticSelector::ProcessKey(GUI::ComboBoxCtrlC& box, GUI::Key key) {
  if (key > 0x7F || !std::isalnum(key)) return false;
  if (m_typed.GetLength() >= m_length) Reset();
  const StringC wanted = m_typed + StringC(std::wstring(1, wchar_t(key)));
  GUI::CtrlInfoT info;
  box.Describe(info);
  for (size_t i = 0; i < info.choices.size(); ++i) {
    if (info.choices[i].Left(wanted.GetLength()).Compare(wanted, false) != 0) continue;
    m_typed = wanted;
    return box.SetSelectedId(box.GetItemId(int(i)));
  }
  return false;
}

LineClassSelectionDialogC::LineClassSelectionDialogC(BaseSurveyModelC* model) : m_model(model) {
  SetTitle(Text(L_VIZ_CLASS_CODE));
  using LineC = GUI::ComboLineCtrlC;
  m_group = GUI::AddOutput(*this, LineC::IC_String, Text(L_VIZ_CLASS_GROUP))->GetStringInputCtrl();
  LineC* const codes = AddCtrl(std::make_unique<LineC>(LineC::IC_ComboBox));
  codes->SetCaption(Text(L_VIZ_CLASS_CODE));
  m_codes = codes->GetComboBoxInputCtrl();
  m_onCode.Attach(codes->GetSubject());
  for (const GroupS& group : GROUPS) SetFunctionKey(group.key, Text(group.keyText), this);
  SetFunctionKey(GUI::FK6, HostText(HOST_Ok), this);
  for (const int key : {GUI::SHFK1, GUI::SHFK6}) SetFunctionKey(key, StringC(), nullptr);
}

StringC LineClassSelectionDialogC::GetSelectedCode() const {
  const int index = m_codes->GetSelectedId();
  return index < 0 ? StringC() : m_model->GetClassCodes().at(size_t(index)).code;
}

void LineClassSelectionDialogC::OnDialogActivated() {
  const StringC& chosen = m_model->GetClassCode();
  const auto* now = m_model->SearchClassCode(chosen);
  const auto group = std::find_if(std::begin(GROUPS), std::end(GROUPS), [&](const GroupS& one) {
    return now ? Contains(one, *now) : one.letter == chosen.GetAt(0);  // the table may lack it
  });
  ShowGroup(group == std::end(GROUPS) ? 0 : int(group - GROUPS));
  StandardDialogC::OnDialogActivated();
  m_codes->SetFocus();
}

void LineClassSelectionDialogC::ShowGroup(int number) {
  const GroupS& group = GROUPS[number];
  const auto& all = m_model->GetClassCodes();
  m_codes->RemoveAllItems();
  m_selector.Reset();
  int chosen = -1;
  for (size_t i = 0; i < all.size(); ++i) {
    if (!Contains(group, all[i])) continue;
    m_codes->AddItem(all[i].code.Mid(1) + L" " + all[i].description, int(i));
    if (chosen < 0 || all[i].code == m_model->GetClassCode()) chosen = int(i);
  }
  m_codes->SetSelectedId(chosen);
  m_group->SetString(StringC::Formatted(L"%s = %s", StringC(std::wstring(1, group.letter)), Text(group.description)));
}

// Taken from the list; one that only shows may still be changed.
void LineClassSelectionDialogC::OnCodeTaken(int event, int) {
  if (event == GUI::CE_SelectionTaken) OnF6Pressed();
}

bool LineClassSelectionDialogC::OnKeyPress(GUI::Key key) {
  if (m_selector.ProcessKey(*m_codes, key)) return false;
  if (key != KEY_Return && key != KEY_Enter) return StandardDialogC::OnKeyPress(key);
  OnF6Pressed();
  return false;
}

void LineClassSelectionDialogC::OnF6Pressed() {
  if (GetSelectedCode().IsEmpty())
    GUI::ShowInfo(Text(I_VIZ_EMPTY_GROUP));
  else
    Close(GUI::EC_KEY_CONT);
}
}
