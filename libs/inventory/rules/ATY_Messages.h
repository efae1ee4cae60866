#pragma once
#include "ATY_Texts.h"
#include "gui/Message.h"

namespace ATY {
// A numbered message of this library. Answers false, so that a check can end with it.
template <class... A>
bool Warn(int number, TextTokenT text, const A&... args) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, ATY_APP_ID, int(text), GUI::MessageDialogC::MBR_Ok, -1,
                   args...);
  return false;
}
// The same as a question. False: the user declines.
template <class... A>
bool Ask(int number, TextTokenT text, const A&... args) {
  return GUI::Ask(number, Text(text, args...));
}
}
