#pragma once
#include "CDT_Texts.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"

namespace CDT {
// A numbered message, and the same as a question. The first answers false, so that a check can end with it.
template <class... A>
bool Warn(int number, TextTokenT text, const A&... args) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, Text(text, args...));
  return false;
}
template <class... A>
bool Ask(int number, TextTokenT text, const A&... args) {
  return GUI::Ask(number, Text(text, args...));
}
// In the user's unit, with its name.
inline StringC LengthText(double metres) { return GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true); }
}
