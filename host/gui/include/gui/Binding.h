#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/Model.h"

namespace GUI {
// shows the item whose id is the control's id. False, untouched, when there is none. No event
bool ItemToCtrl(const GModelC&, CtrlC&);
// stores it if the event fits the control; event 0: whatever it holds. False: nothing stored
bool CtrlToItem(GModelC&, const CtrlC&, int event);
void ItemsToDialog(const GModelC&, BaseDialogC&);  // ItemToCtrl for every control, pages included
}
