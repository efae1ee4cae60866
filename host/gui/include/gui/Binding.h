#pragma once
#include "base/Std.h"
#include "gui/Model.h"
#include "gui/Ctrl.h"

namespace GUI {
bool ItemToCtrl(const GModelC&, CtrlC&);      // shows the item whose id is the control's id. False, untouched, when there is none. No event
bool CtrlToItem(GModelC&, const CtrlC&, int event);     // stores it if the event fits the control; event 0: whatever it holds. False: nothing stored
void ItemsToDialog(const GModelC&, BaseDialogC&);       // ItemToCtrl for every control, pages included
}
