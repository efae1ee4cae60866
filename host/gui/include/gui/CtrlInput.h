#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Types.h"

namespace GUI {
// inputKind: of lines the kind of input, of texts 1 for a heading. group: neighbours with the same number above 0 stand
// in one frame.
struct CtrlInfoT {
  // Command: shows no value; OpenList carries it out.
  enum KindT { Line, Check, Radio, Text, Image, List, Declarative, Map, Row, Command } kind = Text;

  int id = 0, inputKind = 0, group = 0;
  StringC label, text, unit;
  bool hidden = false, enabled = false, reachable = false, editable = false, focused = false, checked = false,
       hiddenText = false,
       hasList = false;  // OpenList brings a choice or a page
  // fixed entries, and visible rows for drop-downs
  std::vector<StringC> choices;
  int current = -1;
  // lists: titles first, then rows on screen, of which `current` counts; declarative: number, name, value
  // of each property
  std::vector<std::vector<StringC>> rows;
  // of the rows on screen, where they are switched on
  std::vector<StringC> icons;
  std::vector<bool> marks;
};

struct ActionT {
  enum KindT {
    Focus,
    BeginEdit,
    SetEditText,
    EndEdit,
    CancelEdit,
    Step,
    OpenList,
    Choose,
    Toggle,
    MoveTo,
    Confirm,
    CheckRow,
    NextView,
    SetProperty,
    // the four last ones: maps, with x, y and factor
    Tap,
    LongTap,
    Pan,
    Zoom
  } kind;

  // Choose, MoveTo, CheckRow: the text, or with an empty one the position on the screen
  StringC text = {};
  int number = 0;
  int x = 0, y = 0;
  double factor = 1;
};

// one line, lists more: "[3] Offset = 12.500 m *", * the focus, - hidden, # output only
std::string DumpCtrl(const CtrlInfoT&);
std::string DumpDialog(const BaseDialogC&);  // all controls of a dialog in their order
}
