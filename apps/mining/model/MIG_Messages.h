#pragma once
#include "gui/Message.h"

namespace MIG {
constexpr int MSG_Mining = 8000;  // of all boxes during setup and setting out

inline void Warn(const StringC& text) { GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, MSG_Mining, text); }
}
