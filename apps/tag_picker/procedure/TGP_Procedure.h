#pragma once
#include "TGP_Model.h"
#include "base/Clock.h"
#include "gui/StandardDialog.h"

namespace TGP {
// Runs the commands of a procedure: they write on a small display, ask for values, and end with a code.
class TGPDialogC : public GUI::StandardDialogC {
 public:
  TGPDialogC(TGPModelC*, std::vector<CommandC>, const StringC& path);
  ~TGPDialogC() override;
  void OnInitDialog() override;
  void OnF1Pressed() override;  // goes on; what was typed last counts

 private:
  struct LineS {
    GUI::CtrlC* ctrl = nullptr;
    StringC text;    // of the display, or the caption of an input
    int input = -1;  // command that asks here
  };
  void BuildPage();  // the lines that the commands up to the next clearing use
  void ShowLine(int line);
  void ShowVariable(GUI::ComboLineCtrlC&, const CommandC& input) const;
  void Write(const CommandC&);
  StringC GetShownText(const CommandC&) const;
  void ExecuteCommands();
  void ExecuteSoon();
  void WaitForUser();
  void ClearDisplay(const CommandC&);
  void Calculate(const CommandC&);
  void CopyText(const CommandC&);
  void StoreAndClose();
  void OnInput(int event, int line);
  bool HasNumbers();  // false: one is missing, and the user knows

  Ptr<TGPModelC> m_model;
  std::vector<CommandC> m_commands;
  StringC m_path;
  size_t m_next = 0;  // command to run, or the input that is waited for
  bool m_isPosted = false;
  std::map<int, LineS> m_lines;  // by their line on the display
  BSS::TimerC m_delay;
  OBS::ObserverC m_inputs, m_delayOver;
};
}
