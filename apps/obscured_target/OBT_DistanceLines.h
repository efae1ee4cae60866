#pragma once
#include "OBT_Texts.h"
#include "gui/StandardDialog.h"

// Lines for the lengths on a rod. Nothing entered is 0 for the app and an empty line for the user.
namespace OBT {
void AddDistanceLine(GUI::StandardDialogC&, int id, TextTokenT caption);  // 0 to 100 m
void ShowDistance(const GUI::DialogC&, int id, double value);
double ReadDistance(const GUI::DialogC&, int id);
}
