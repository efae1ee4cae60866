#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace WPX {
// The names of the instrument's reflectors: as users read them, and as files and peers write them.
class ReflectorNames {
 public:
  ReflectorNames();
  StringC GetGuiName(const StringC& reflector) const;  // unknown: the name itself
  // "OrrinRoundPrism" in any letter case, or the reflector's own name. Empty: the instrument has none.
  StringC ToReflectorName(const StringC& fromPeerOrFile) const;

 private:
  std::map<std::wstring, int> m_types;  // by the instrument's names
  std::map<int, StringC> m_names;       // the first of each type
};

void LogReflectors();  // all that the instrument has, with their constants
}
