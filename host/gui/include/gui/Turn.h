#pragma once
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
// THE loop: posted events until nothing is left, then the front end's OnIdle. The program calls it once, modal dialogs
// nest it.
void RunUntil(const std::function<bool()>& done);
int RunModal(BaseDialogC&);  // what DoModal does: RunUntil(the dialog is closed)
void ProcessEvents(int ms);  // for code that must wait until a screen is up
}
