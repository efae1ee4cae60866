#pragma once
#include "OBT_Texts.h"
#include "app/SettingsPage.h"
#include "config/OBT_ConfigModel.h"

// Lines for the lengths on a rod. Nothing entered is 0 for the app and an empty line for the user.
namespace OBT {
GUI::ComboLineCtrlC* AddDistanceLine(ABL::SettingsPageC&, TextTokenT caption, double&);
double ReadDistance(GUI::ComboLineCtrlC*);  // as it is shown
}
