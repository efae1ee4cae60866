#pragma once
#include "gui/ComboBox.h"

namespace GUI {
// For entries and rows that stand in the order of their texts, or of the numbers in them; a text that is no number
// counts as 0.
bool IsSortedBefore(const StringC& a, const StringC& b, ComboBoxCtrlC::SortModeT);
}
