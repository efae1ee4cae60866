#include "app/SettingsPage.h"

namespace ABL {
void SettingsPageC::Bind(GUI::BaseCtrlC* ctrl, std::function<void()> show, std::function<void()> take) {
  m_lines.push_back({ctrl, std::move(show), std::move(take)});
  if (ctrl->GetId() == 0) ctrl->SetId(int(m_lines.size()));
  m_onChange.Attach(ctrl->GetSubject());
}

GUI::ComboLineCtrlC* SettingsPageC::AddLine(int kind, const StringC& caption) {
  auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(kind));
  line->SetCaption(caption);
  return line;
}

GUI::CheckBoxCtrlC* SettingsPageC::AddCheck(const StringC& text, bool& value) {
  return AddCheck(
      text, [&value] { return value; }, [&value](bool checked) { value = checked; });
}
GUI::CheckBoxCtrlC* SettingsPageC::AddCheck(const StringC& text, GetT<bool> get, SetT<bool> set) {
  auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  box->SetText(text);
  Bind(
      box, [=] { box->SetChecked(get()); }, [=] { set(box->IsChecked()); });
  return box;
}

GUI::ComboLineCtrlC* SettingsPageC::AddChoice(const StringC& caption, const ChoicesT& choices, GetT<int> get,
                                              SetT<int> set) {
  auto* line = AddLine(GUI::ComboLineCtrlC::IC_ComboBox, caption);
  GUI::ComboBoxCtrlC* box = line->GetComboBoxInputCtrl();
  for (const auto& [value, text] : choices) QTN_ASSERT(box->AddItem(text, value) == value);
  Bind(
      line,
      [=] {
        if (!box->SetSelectedId(get())) box->SetSelectedId(-1);
      },
      [=] {
        if (!box->IsEmpty()) set(box->GetSelectedId());
      });
  return line;
}

GUI::ComboLineCtrlC* SettingsPageC::AddLength(const StringC& caption, double low, double high, double& value) {
  return AddNumber(GUI::ComboLineCtrlC::IC_Distance, caption, low, high, value);
}
GUI::ComboLineCtrlC* SettingsPageC::AddLength(const StringC& caption, double low, double high, GetT<double> get,
                                              SetT<double> set) {
  return AddNumber(GUI::ComboLineCtrlC::IC_Distance, caption, low, high, std::move(get), std::move(set));
}
GUI::ComboLineCtrlC* SettingsPageC::AddNumber(int kind, const StringC& caption, double low, double high,
                                              double& value) {
  return AddNumber(
      kind, caption, low, high, [&value] { return value; }, [&value](double typed) { value = typed; });
}
GUI::ComboLineCtrlC* SettingsPageC::AddNumber(int kind, const StringC& caption, double low, double high,
                                              GetT<double> get, SetT<double> set) {
  auto* line = AddLine(kind, caption);
  GUI::EditValueCtrlC* input = line->GetValueInputCtrl();
  if (!QTN_ASSERT(input)) return line;
  QTN_ASSERT(input->SetRangeStd(low, high));
  Bind(
      line, [=] { input->SetValue(get()); }, [=] { set(input->GetValue()); });
  return line;
}

GUI::ComboLineCtrlC* SettingsPageC::AddText(const StringC& caption, int length, StringC& value) {
  return AddText(
      caption, length, [&value] { return value; }, [&value](const StringC& typed) { value = typed; });
}
GUI::ComboLineCtrlC* SettingsPageC::AddText(const StringC& caption, int length, GetT<StringC> get,
                                            SetT<const StringC&> set) {
  auto* line = AddLine(GUI::ComboLineCtrlC::IC_String, caption);
  GUI::EditStringCtrlC* input = line->GetStringInputCtrl();
  QTN_ASSERT(input->SetCharsCountMax(length));
  line->SetEmptyAllowed(true);
  Bind(
      line, [=] { input->SetString(get()); }, [=] { set(input->GetString()); });
  return line;
}

GUI::TextCtrlC* SettingsPageC::AddRemark(const StringC& text) {
  auto* remark = AddCtrl(std::make_unique<GUI::TextCtrlC>());
  remark->SetText(text);
  return remark;
}

void SettingsPageC::ShowWhile(GUI::BaseCtrlC* ctrl, GetT<bool> condition) {
  m_conditions.push_back({ctrl, std::move(condition), true});
}
void SettingsPageC::EnableWhile(GUI::BaseCtrlC* ctrl, GetT<bool> condition) {
  m_conditions.push_back({ctrl, std::move(condition), false});
}

void SettingsPageC::UpdateStates(int, int) {
  for (const ConditionS& condition : m_conditions) {
    const bool holds = condition.holds();
    if (condition.hides)
      condition.ctrl->SetHidden(!holds);
    else
      condition.ctrl->SetEnabled(holds);
  }
}

void SettingsPageC::RefreshControls() {
  StandardDialogC::RefreshControls();
  for (const LineS& line : m_lines) line.show();
  UpdateStates();
}

void SettingsPageC::UpdateData() {
  StandardDialogC::UpdateData();
  std::vector<const LineS*> counting;  // asked before any value changes
  for (const LineS& line : m_lines)
    if (std::all_of(m_conditions.begin(), m_conditions.end(),
                    [&](const ConditionS& c) { return c.ctrl != line.ctrl || c.holds(); }))
      counting.push_back(&line);
  for (const LineS* line : counting) line->take();
}
}
