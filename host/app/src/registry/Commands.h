#pragma once
#include "base/Std.h"

namespace ABL {
// What was executed by number, refused numbers negative; with the reason of the last refusal.
struct CommandLogC {
  std::vector<int> Numbers;
  std::string Refusal;
  static CommandLogC& Instance();
  void Refused(int id, const std::string& reason);
};
}
