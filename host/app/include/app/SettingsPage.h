#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace ABL {
// A page of settings. Each line shows a value and takes it back when the page is confirmed: a member of the model,
// which outlives the page, or whatever two functions read and write. The lines have the ids 1, 2, 3, ...; remarks have
// none.
//
//   auto* method = page->AddChoice(Text(P_METHOD), methods, config->Method);
//   auto* limit = page->AddLength(Text(P_LIMIT), 0.001, 10, config->Limit);
//   page->EnableWhile(limit, [=] { return method->GetComboBoxInputCtrl()->GetSelectedId() == METHOD_Fixed; });
class SettingsPageC : public GUI::StandardDialogC {
 public:
  using ChoicesT = std::vector<std::pair<int, StringC>>;  // value and words
  template <class T>
  using GetT = std::function<T()>;
  template <class T>
  using SetT = std::function<void(T)>;

  // ---- Lines, in the order in which they are added

  GUI::CheckBoxCtrlC* AddCheck(const StringC& text, bool&);
  GUI::CheckBoxCtrlC* AddCheck(const StringC& text, GetT<bool>, SetT<bool>);

  // A value that is none of the choices shows nothing, and stays until the user chooses.
  template <class T>
  GUI::ComboLineCtrlC* AddChoice(const StringC& caption, const ChoicesT& choices, T& value) {
    static_assert(std::is_integral_v<T> || std::is_enum_v<T>);
    return AddChoice(
        caption, choices, [&value] { return int(value); }, [&value](int chosen) { value = T(chosen); });
  }
  GUI::ComboLineCtrlC* AddChoice(const StringC& caption, const ChoicesT&, GetT<int>, SetT<int>);

  // Metres.
  GUI::ComboLineCtrlC* AddLength(const StringC& caption, double low, double high, double&);
  GUI::ComboLineCtrlC* AddLength(const StringC& caption, double low, double high, GetT<double>, SetT<double>);
  // Kind: GUI::ComboLineCtrlC::IC_Value, IC_Angle or another one for numbers, in the unit that is said there.
  GUI::ComboLineCtrlC* AddNumber(int kind, const StringC& caption, double low, double high, double&);
  GUI::ComboLineCtrlC* AddNumber(int kind, const StringC& caption, double low, double high, GetT<double>, SetT<double>);

  // Length: the most characters. None are a value too.
  GUI::ComboLineCtrlC* AddText(const StringC& caption, int length, StringC&);
  GUI::ComboLineCtrlC* AddText(const StringC& caption, int length, GetT<StringC>, SetT<const StringC&>);

  template <class LineT>
  LineT* AddOwnLine(const StringC& caption, std::unique_ptr<LineT> line, SetT<std::type_identity_t<LineT>&> show,
                    SetT<std::type_identity_t<LineT>&> take) {
    LineT* placed = AddCtrl(std::move(line));
    placed->SetCaption(caption);
    Bind(
        placed, [=, show = std::move(show)] { show(*placed); }, [=, take = std::move(take)] { take(*placed); });
    return placed;
  }

  GUI::TextCtrlC* AddRemark(const StringC&);

  // ---- Lines that count only while something holds

  // Else the line is hidden, or grey, and its value stays as it was. Asked after each edit: the condition looks at what
  // the lines show, for the model still has the former values.
  void ShowWhile(GUI::BaseCtrlC*, GetT<bool> condition);
  void EnableWhile(GUI::BaseCtrlC*, GetT<bool> condition);

  // ---- Calls of the framework

  void RefreshControls() override;
  void UpdateData() override;

 private:
  struct LineS {
    GUI::BaseCtrlC* ctrl;
    std::function<void()> show, take;
  };
  struct ConditionS {
    GUI::BaseCtrlC* ctrl;
    GetT<bool> holds;
    bool hides;
  };

  void Bind(GUI::BaseCtrlC*, std::function<void()> show, std::function<void()> take);
  GUI::ComboLineCtrlC* AddLine(int kind, const StringC& caption);
  void UpdateStates(int = 0, int = 0);

  std::vector<LineS> m_lines;
  std::vector<ConditionS> m_conditions;
  OBS::ObserverC m_onChange{this, &SettingsPageC::UpdateStates};
};
}
