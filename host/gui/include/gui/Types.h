#pragma once
#include "base/Clock.h"
#include "base/Std.h"

namespace GUI {
// How a page was left, and what Close gets: the user went on, went back, or quits the app.
enum ExitCodeT { EC_KEY_CONT = 1, EC_KEY_ESC = 2, EC_KEY_QUIT = 3 };

// Function keys by number: F1 to F6, and the same with SHIFT.
enum FncKeys { FK1, FK2, FK3, FK4, FK5, FK6, SHFK1, SHFK2, SHFK3, SHFK4, SHFK5, SHFK6, FK_COUNT };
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
// A key of the keyboard: Unicode for characters; else 0x01000000 Escape, 0x01000004 Return, 0x01000005 Enter,
// 0x01000010 and on the cursor block, 0x01000030 and on F1, F2, ...
using Key = int;
}
