#pragma once
#include "base/StringC.h"

namespace WPX {
// A stylesheet with its tick, as the settings keep it: "U1:WatchPostReport[EN].xsl".
struct ReportChoiceS {
  bool IsUsed = false;
  StringC Sheet;

  static ReportChoiceS Parse(const StringC&);  // not readable: not used, and no sheet
  StringC ToText() const;
};
}
