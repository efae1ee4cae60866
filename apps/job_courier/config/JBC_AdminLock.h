#pragma once
#include "gui/ComboLine.h"
#include "gui/Controller.h"

namespace JBC {
// Asks for the administrator's code; whoever comes first chooses it. Closes with EC_KEY_CONT when it was right.
class AdminLockController : public GUI::ControllerC {
 public:
  AdminLockController();
  void OnF1Pressed() override;

 private:
  struct StateS {
    StringC hash;  // empty: no code was chosen yet
    int errors = 0;
    double lastError = 0;  // UTC
  };
  static StateS Load();
  static bool Store(const StateS&);
  bool ChooseCode(const StringC& code);
  bool CheckCode(const StringC& code);

  StateS m_state = Load();
  GUI::ComboLineCtrlC *m_code, *m_repeated = nullptr;
};
}
