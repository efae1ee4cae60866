#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace GUI {
struct CtrlInfoT { enum KindT { Line, Check, Radio, Text, Image, List, Declarative, Map, Row } kind;  int id, inputKind, group;
  StringC label, text, unit;  bool hidden, enabled, reachable, editable, focused, checked, hiddenText;
  std::vector<StringC> choices;  int current;                             // fixed entries, and visible rows for drop-downs
  std::vector<std::vector<StringC>> rows; };                              // lists: titles first, then rows on screen
struct ActionT { enum KindT { Focus, BeginEdit, SetEditText, EndEdit, CancelEdit, Step, OpenList, Choose, Toggle, MoveTo, Confirm, CheckRow, NextView, SetProperty } kind;
  StringC text;  int number; };
}
