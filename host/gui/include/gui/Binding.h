#pragma once
#include "base/Std.h"
#include "gui/Ctrl.h"
#include "gui/Model.h"

// Values between a model's items and controls with the same ids.
namespace GUI {
// Shows the item in its control. False, untouched: no such item. Sends no event.
bool ItemToCtrl(const GModelC&, CtrlC&);
void ItemsToDialog(const GModelC&, BaseDialogC&);  // for every control, on its pages too
// Stores what the control holds if the event fits it; event 0: in any case. False: nothing stored.
bool CtrlToItem(GModelC&, const CtrlC&, int event);
}
