#pragma once
#include "ATY_Texts.h"
#include "gui/Message.h"

namespace ATY {
// While one lives, Warn says nothing: for a check of which only the answer counts.
class QuietC {
 public:
  QuietC() { ++s_count; }
  ~QuietC() { --s_count; }
  QuietC(const QuietC&) = delete;
  QuietC& operator=(const QuietC&) = delete;
  static bool IsOn() { return s_count > 0; }

 private:
  inline static int s_count = 0;
};

// A numbered message of this library. Answers false, so that a check can end with it.
template <class... A>
bool Warn(int number, TextTokenT text, const A&... args) {
  if (!QuietC::IsOn()) GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, number, Text(text, args...));
  return false;
}
// The same as a question. False: the user declines.
template <class... A>
bool Ask(int number, TextTokenT text, const A&... args) {
  return GUI::Ask(number, Text(text, args...));
}
}
