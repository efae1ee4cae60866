#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace GUI {
StringC Value2String(double std, int kind, bool withUnit = false, int decimals = -1);
// what the inputs use; false for a text that is no value
bool String2Value(const StringC& typed, int kind, double& std);
StringC GetUnitText(int kind);  // column titles, texts that add the unit later; "" when the kind has none
StringC CutFill2String(double value, bool above);  // cut and fill lines of Causeway
StringC Date2String(double day, bool fourDigitYear = false);
StringC Time2String(double day);
double GetActualTime();  // local time now, from the host clock

// Piles: (11, 1)
class UnitConfiguratorC {
 public:
  explicit UnitConfiguratorC(int kind, int option = 0);
  int GetKind() const;
  int GetOption() const;

 private:
  int m_kind, m_option;
};
}
