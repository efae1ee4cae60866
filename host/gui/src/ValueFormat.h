#pragma once
#include "base/StringC.h"

namespace GUI {
class CtrlC;
// How one input or table cell writes and reads its value.
struct FormatT {
  int kind = 0, decimals = -1;  // decimals of the shown unit; -1: the user's setting
  bool span = false;            // time: hours instead of a time of day
  bool ratio = false;           // slope: vertical to horizontal instead of percent
  StringC unit = {};            // of plain numbers
};
bool IsNoValue(double);                           // NaN and everything beyond the largest number
StringC FormatValue(double std, const FormatT&);  // "-----" for no value
StringC UnitOf(const FormatT&);                   // what follows the text; empty where the text marks its unit itself
bool ParseValue(const StringC& typed, const FormatT&, double& std);
// Asks for the value of a line by its name. Null, or a line without a name: "A value is missing.".
StringC GetValueWish(const CtrlC*);
StringC KeepTypeable(const StringC& typed,
                     const FormatT&);  // without the characters that cannot belong to such a value
}
