#pragma once
#include "GVM_Api.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"

namespace GVM {
// A page of settings: each line shows and takes its value by two functions, and may depend on what other lines show
// now.
class GVM_API SettingsPageC : public GUI::StandardDialogC {
 public:
  using ChoicesT = std::vector<std::pair<int, StringC>>;

  GUI::CheckBoxCtrlC* AddCheck(const StringC& text, std::function<bool()> get, std::function<void(bool)> set);
  GUI::ComboLineCtrlC* AddChoice(const StringC& caption, const ChoicesT&, std::function<int()> get,
                                 std::function<void(int)> set);
  GUI::ComboLineCtrlC* AddLength(const StringC& caption, double min, double max, std::function<double()> get,
                                 std::function<void(double)> set);
  template <class LineT>
  LineT* AddOwnLine(const StringC& caption, std::unique_ptr<LineT> line, std::function<void(LineT&)> show,
                    std::function<void(LineT&)> take) {
    LineT* placed = Place(std::move(line), caption);
    m_lines.push_back({[=] { show(*placed); }, [=] { take(*placed); }});
    return placed;
  }
  void AddRemark(const StringC& text);
  void ShowWhile(GUI::BaseCtrlC*, std::function<bool()> condition);  // else it is hidden and takes no input

  void RefreshControls() override;
  void UpdateData() override;

 private:
  template <class LineT>
  LineT* Place(std::unique_ptr<LineT> line, const StringC& caption) {
    LineT* placed = AddCtrl(std::move(line));
    placed->SetCaption(caption);
    m_onChange.Attach(placed->GetSubject());
    return placed;
  }
  void UpdateStates(int = 0, int = 0);

  struct LineS {
    std::function<void()> show, take;
  };
  struct DependentS {
    GUI::BaseCtrlC* line;
    std::function<bool()> condition;
  };
  std::vector<LineS> m_lines;
  std::vector<DependentS> m_dependents;
  OBS::ObserverC m_onChange{this, &SettingsPageC::UpdateStates};
};
}
