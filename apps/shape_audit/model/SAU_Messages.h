#pragma once
#include "gui/Message.h"

namespace SAU {
inline void Warn(int number, const StringC& text) { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, text); }
}
