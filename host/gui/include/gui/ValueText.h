#pragma once
#include "base/Std.h"
#include "base/StringC.h"

// Values as the user wants to read them (gui/Config.h). Kind: GUI::ComboLineCtrlC::InputControlT, which also says the
// standard unit of the value.
namespace GUI {
// Decimals -1: as many as the user wants for this kind.
StringC Value2String(double std, int kind, bool withUnit = false, int decimals = -1);
// As inputs read what was typed. False: no value.
bool String2Value(const StringC& typed, int kind, double& std);
StringC GetUnitText(int kind);                     // for column titles; "" when the kind has none
StringC CutFill2String(double value, bool above);  // metres, with the word for cut or fill

// Day values: the whole part is the date, the rest the time of day.
StringC Date2String(double day, bool fourDigitYear = false);
StringC Time2String(double day);
double GetActualTime();  // local time now, from the host clock

// A kind with one of its variants. IC_Slope has two: 0 in percent, 1 as a ratio.
class UnitConfiguratorC {
 public:
  explicit UnitConfiguratorC(int kind, int option = 0);
  int GetKind() const;
  int GetOption() const;

 private:
  int m_kind, m_option;
};
}
