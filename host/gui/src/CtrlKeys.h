#pragma once
#include "base/Clock.h"
#include "base/StringC.h"
#include "gui/ListIterator.h"

namespace GUI {
// Keys that controls know beside characters.
enum CtrlKeyT {
  K_Escape = 0x01000000,
  K_Backspace = 0x01000003,
  K_Return = 0x01000004,
  K_Enter = 0x01000005,
  K_End = 0x01000011,
  K_Left = 0x01000012,
  K_Up = 0x01000013,
  K_Right = 0x01000014,
  K_Down = 0x01000015,
  K_PageUp = 0x01000016,
  K_PageDown = 0x01000017
};
constexpr bool IsCharacter(int key) { return key >= 0x20 && key < 0x01000000; }

// What is typed to search a choice or a table; after a pause it begins anew. False: the key changes nothing of it.
inline bool TypeSearch(StringC& search, int key) {
  constexpr std::uint32_t PAUSE_MS = 2000;
  static std::uint32_t last = 0;
  const std::uint32_t now = BSS::ClockC::Instance().TickMs();
  if (now - std::exchange(last, now) > PAUSE_MS && IsCharacter(key)) search.Empty();
  if (IsCharacter(key)) return search += static_cast<wchar_t>(key), true;
  if (key != K_Backspace || search.IsEmpty()) return false;
  search = search.Left(search.GetLength() - 1);
  return true;
}

bool BeginsWith(const StringC& text, const StringC& typed);  // in capitals or not
// The row that the user searches. False: none begins so, and the rows stand anywhere.
bool SearchBeginning(ListIteratorC&, const StringC& typed);
}
