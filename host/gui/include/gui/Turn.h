#pragma once
#include "base/Std.h"
#include "gui/Types.h"

namespace GUI {
// THE loop: EventQueueC::RunOne until nothing is left, then FrontEndI::OnIdle. The program calls it once,
// modal dialogs nest it
void RunUntil(const std::function<bool()>& done);
int RunModal(BaseDialogC&);  // what DoModal does: RunUntil(the dialog is closed)
void ProcessEvents(int ms);  // for app code that must wait until a screen is up
}
