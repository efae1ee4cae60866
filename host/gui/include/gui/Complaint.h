#pragma once
#include "base/StringC.h"

namespace GUI {
class BaseDialogC;

// What is wrong with the user's last key, at the foot of the page. The next key takes it away; a text of SetMessageText
// stays.
void Complain(BaseDialogC&, const StringC&);
}
