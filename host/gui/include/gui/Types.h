#pragma once
#include "base/Clock.h"
#include "base/Std.h"

namespace GUI {
enum ExitCodeT { EC_KEY_CONT = 1, EC_KEY_ESC = 2, EC_KEY_QUIT = 3 };
}

namespace GUI {
enum FncKeys {
  FK1,
  FK2,
  FK3,
  FK4,
  FK5,
  FK6,  // 0..5   F1..F6
  SHFK1,
  SHFK2,
  SHFK3,
  SHFK4,
  SHFK5,
  SHFK6,  // 6..11  SHIFT+F1..SHIFT+F6
  FK_COUNT
};
class ControllerC;
class BaseDialogC;
class ApplicationC;
class TabbedDialogC;
class ListIteratorC;
class GeospatialViewCtrlC;
class ProgressDialogC;
struct MessageInfoC;
struct CtrlInfoT;
struct ActionT;
using TimerC = BSS::TimerC;
// Unicode for characters; else 0x01000000 Escape, 0x01000004 Return, 0x01000005 Enter, 0x01000010.. cursor
// block, 0x01000030.. Key_F1 and on
using Key = int;
}
