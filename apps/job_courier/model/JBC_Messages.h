#pragma once
#include "JBC_Texts.h"
#include "gui/Message.h"

// The boxes of this app. Each has the number of its text.
namespace JBC {
template <class... A>
bool Ask(TextTokenT question, const A&... args) {
  return GUI::Ask(question, Text(question, args...));
}

// Always false: for failures that end what runs.
template <class... A>
bool Refuse(TextTokenT reason, const A&... args) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Error, reason, Text(reason, args...));
  return false;
}

template <class... A>
void Inform(TextTokenT token, const A&... args) {
  GUI::ShowMessage(GUI::MessageDialogC::MT_Info, token, Text(token, args...));
}
}
