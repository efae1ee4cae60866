#pragma once
#include "base/Std.h"
#include "base/StringC.h"
#include "gui/Types.h"

// How a window or a script reads a control and acts on it, without knowing its class.
namespace GUI {
// What CtrlC::Describe tells.
struct CtrlInfoT {
  // Command: shows no value; OpenList carries it out.
  enum KindT { Line, Check, Radio, Text, Image, List, Declarative, Map, Row, Command } kind = Text;

  int id = 0;
  int inputKind = 0;  // of lines the kind of input, of texts 1 for a heading
  int group = 0;      // neighbours with the same number above 0 stand in one frame
  StringC label, text, unit;
  bool hidden = false, enabled = false, reachable = false, editable = false, focused = false, checked = false,
       hiddenText = false;
  bool hasList = false;          // OpenList brings a choice or a page; on lists NextView brings other columns
  std::vector<StringC> choices;  // fixed entries, and visible rows for drop-downs
  int current = -1;              // of choices or rows
  // Lists: the titles first, then the rows on the screen, of which `current` counts. Declarative: number, name and
  // value of each property.
  std::vector<std::vector<StringC>> rows;
  // Of the rows on the screen, where they are switched on.
  std::vector<StringC> icons;
  std::vector<bool> marks;
};

// What CtrlC::Perform does.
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
    // on maps, with x, y and factor
    Tap,
    LongTap,
    Pan,
    Zoom
  } kind;

  StringC text = {};  // Choose, MoveTo, CheckRow: the entry; empty: number is its position on the screen
  int number = 0;
  int x = 0, y = 0;
  double factor = 1;
};

// One line, lists more: "[3] Offset = 12.500 m *", * the focus, - hidden, # output only.
std::string DumpCtrl(const CtrlInfoT&);
std::string DumpDialog(const BaseDialogC&);  // all controls of a dialog in their order
}
