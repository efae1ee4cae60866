#pragma once
#include "gui/Script.h"

namespace KNM {
inline long CountBeeps(GUI::ScriptC& script) {  // near the point, in the next three seconds
  const auto count = [&] { return std::ranges::count(script.Host().Sounds(), "Reverse_Beep"); };
  const long before = count();
  script.Advance(3);
  return count() - before;
}
}
