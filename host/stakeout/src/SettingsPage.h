#pragma once
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace STO {
// A settings page as a table: each line knows how to show and how to take its value.
class SettingsPageC final : public GUI::StandardDialogC {
 public:
  SettingsPageC() = default;
  template <class GetT, class SetT>
  void AddCheck(unsigned token, GetT get, SetT set) {
    auto* box = AddCtrl(std::make_unique<GUI::CheckBoxCtrlC>());
    box->SetText(StringC(10005, token));
    Bind([=] { box->SetChecked(get()); }, [=] { set(box->IsChecked()); });
  }
  struct WordsS : StringC {
    WordsS(unsigned token) : StringC(10005, token) {}
    WordsS(const StringC& text) : StringC(text) {}
  };
  template <class GetT, class SetT>
  void AddChoice(unsigned token, const std::vector<std::pair<int, WordsS>>& entries, GetT get, SetT set) {
    GUI::ComboBoxCtrlC* box = AddLine(GUI::ComboLineCtrlC::IC_ComboBox, token)->GetComboBoxInputCtrl();
    for (const auto& [value, text] : entries) box->AddItem(text, value);
    Bind([=] { box->SetSelectedId(get()); },
         [=] {
           if (box->GetSelectedId() >= 0) set(box->GetSelectedId());
         });
  }
  template <class GetT, class SetT>
  void AddLength(unsigned token, double min, double max, GetT get, SetT set) {
    GUI::EditValueCtrlC* input = AddLine(GUI::ComboLineCtrlC::IC_Distance, token)->GetValueInputCtrl();
    input->SetRangeStd(min, max);
    Bind([=] { input->SetValue(get()); }, [=] { set(input->GetValue()); });
  }
  template <class GetT, class SetT>
  void AddText(unsigned token, int length, GetT get, SetT set) {
    GUI::EditStringCtrlC* input = AddLine(GUI::ComboLineCtrlC::IC_String, token)->GetStringInputCtrl();
    input->SetCharsCountMax(length);
    input->SetEmptyAllowed(true);
    Bind([=] { input->SetString(get()); }, [=] { set(input->GetString()); });
  }
  template <class LineT, class GetT, class SetT>
  void AddOwnLine(std::unique_ptr<LineT> line, unsigned token, GetT get, SetT set) {
    LineT* placed = AddCtrl(std::move(line));
    placed->SetCaption(StringC(10005, token));
    placed->SetEmptyAllowed(true);
    Bind([=] { get(*placed); }, [=] { set(*placed); });
  }
  void AddRemark(unsigned token) { AddCtrl(std::make_unique<GUI::TextCtrlC>())->SetText(StringC(10005, token)); }

  void RefreshControls() override {
    for (const auto& line : m_lines) line.show();
  }
  void UpdateData() override {
    for (const auto& line : m_lines) line.take();
  }

 private:
  struct LineS {
    std::function<void()> show, take;
  };
  GUI::ComboLineCtrlC* AddLine(int kind, unsigned token) {
    auto* line = AddCtrl(std::make_unique<GUI::ComboLineCtrlC>(kind));
    line->SetCaption(StringC(10005, token));
    return line;
  }
  void Bind(std::function<void()> show, std::function<void()> take) {
    m_lines.push_back({std::move(show), std::move(take)});
  }
  std::vector<LineS> m_lines;
};
}
