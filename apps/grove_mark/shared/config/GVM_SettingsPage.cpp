#include "config/GVM_SettingsPage.h"

namespace GVM {
GUI::CheckBoxCtrlC* SettingsPageC::AddCheck(const StringC& text, std::function<bool()> get,
                                            std::function<void(bool)> set) {
  auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
  box->SetText(text);
  m_onChange.Attach(box->GetSubject());
  m_lines.push_back({[=] { box->SetChecked(get()); }, [=] { set(box->IsChecked()); }});
  return box;
}

GUI::ComboLineCtrlC* SettingsPageC::AddChoice(const StringC& caption, const ChoicesT& choices, std::function<int()> get,
                                              std::function<void(int)> set) {
  auto* line = Place(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_ComboBox), caption);
  GUI::ComboBoxCtrlC* box = line->GetComboBoxInputCtrl();
  for (const auto& [value, text] : choices) box->AddItem(text, value);
  m_lines.push_back({[=] { QTN_ASSERT(box->SetSelectedId(get())); }, [=] { set(box->GetSelectedId()); }});
  return line;
}

GUI::ComboLineCtrlC* SettingsPageC::AddLength(const StringC& caption, double min, double max,
                                              std::function<double()> get, std::function<void(double)> set) {
  auto* line = Place(std::make_unique<GUI::ComboLineCtrlC>(GUI::ComboLineCtrlC::IC_Distance), caption);
  GUI::EditValueCtrlC* input = line->GetValueInputCtrl();
  input->SetRangeStd(min, max);
  m_lines.push_back({[=] { input->SetValue(get()); },
                     [=] {
                       constexpr double SAME = 1e-10;
                       if (std::abs(input->GetValue() - get()) > SAME) set(input->GetValue());
                     }});
  return line;
}

void SettingsPageC::AddRemark(const StringC& text) { AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(text); }

void SettingsPageC::ShowWhile(GUI::BaseCtrlC* line, std::function<bool()> condition) {
  m_dependents.push_back({line, std::move(condition)});
}

void SettingsPageC::RefreshControls() {
  for (const LineS& line : m_lines) line.show();
  UpdateStates();
}
void SettingsPageC::UpdateData() {
  for (const LineS& line : m_lines) line.take();
}

void SettingsPageC::UpdateStates(int, int) {
  for (const DependentS& dependent : m_dependents) {
    const bool shown = dependent.condition();
    dependent.line->SetCtrlState(shown ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
    dependent.line->SetHidden(!shown);
  }
}
}
