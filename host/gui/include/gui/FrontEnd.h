#pragma once
#include "base/Queue.h"
#include "base/Std.h"
#include "gui/FunctionKeys.h"

// The way between the apps and whoever shows them: a window, or a script. It draws what Screen() describes, and hands
// in what the user does through InputC.
namespace GUI {
// One at a time.
class FrontEndI {
 public:
  virtual ~FrontEndI();

  enum IdleT { Acted, Exhausted };  // input was delivered or time has passed; nothing will ever come

  virtual IdleT OnIdle(std::optional<BSS::ClockTimeT> nextTimer) = 0;
  virtual void Wake() = 0;           // any thread: something was posted, leave OnIdle
  virtual void ScreenChanged() = 0;  // read the new state with Screen()
  // During long work: draw, and let nothing else in. True when the cancel key was pressed.
  virtual bool DrawNow() = 0;
};

void SetFrontEnd(FrontEndI*);  // also puts Wake and the turn hook into the queue

// What is to be seen. It names the controls and copies none.
struct ScreenC {
  int appId, controllerId, dialogId;
  StringC title, infoText, messageText;
  BaseDialogC* dialog;         // the current one; walk its tree and ask Describe
  std::array<FKDef, 12> keys;  // F1 to F6, then with SHIFT; page, controller and application taken together
  bool shift;                  // the second row shows
  bool busy;
  const ProgressDialogC* progress;
  int modalDepth;
  const MessageInfoC* message;  // null unless a message box waits
};

const ScreenC& Screen();

// The only way in, beside CtrlC::Perform. Each call is one turn. False: the user could not do that now; nothing
// happened.
struct InputC {
  static bool FunctionKey(int key);
  static bool KeyPress(Key);
  static bool KeyRelease(Key);
  static bool Back();  // Escape
  static bool Quit();  // Home
  static bool SelectTab(int index);
  static bool MenuItem(int id);
  static void SetShift(bool);
};
}
