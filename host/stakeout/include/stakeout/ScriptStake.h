#pragma once
#include "base/Std.h"
#include "gui/Script.h"
#include "stakeout/Controller.h"

namespace STO {
// The stake-out that a script has in front. In words: "stake select P7"; "stake results" prints them.
class ScriptStakeC {
 public:
  explicit ScriptStakeC(GUI::ScriptC&);
  StakeoutControllerC& Controller() const;  // throws std::runtime_error when there is none
  void Select(const StringC& pointId);      // as a user does in the point line
  std::string Results() const;              // a name and a value in each line, "-" for one that is not valid

 private:
  GUI::ScriptC* m_script;
};
}
