#pragma once
#include "base/Std.h"
#include "base/StringC.h"

using StringHelperC = StringC;
bool IsDigits(const StringC&);                           // each character 0 to 9; true when empty
std::string ToNarrow(const StringC&, char replacement);  // what no byte can hold becomes the replacement
// Runs of digits count by their value: P9 comes before P10. 0 for equal texts alone.
int CompareWithNumbers(const StringC&, const StringC&, bool caseSensitive = true);
