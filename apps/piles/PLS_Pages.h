#pragma once
#include "app/SettingsPage.h"

namespace PLS {
// A line that only shows a number; NaN: nothing. Kind: of GUI::ComboLineCtrlC.
GUI::ComboLineCtrlC* AddShown(ABL::SettingsPageC&, int kind, const StringC& caption, std::function<double()>);
GUI::ComboLineCtrlC* AddShown(ABL::SettingsPageC&, const StringC& caption, std::function<StringC()>);
}
