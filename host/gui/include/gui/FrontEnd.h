#pragma once
#include "base/Queue.h"
#include "base/Std.h"
#include "gui/FunctionKeys.h"

namespace GUI {
// a window, or a script; one at a time
class FrontEndI {
 public:
  virtual ~FrontEndI();

  enum IdleT { Acted, Exhausted };  // input was delivered or time has passed; nothing will ever come

  virtual IdleT OnIdle(std::optional<BSS::ClockTimeT> nextTimer) = 0;
  virtual void Wake() = 0;           // any thread: something was posted, leave OnIdle
  virtual void ScreenChanged() = 0;  // read the new state with Screen()
  virtual bool DrawNow() = 0;        // during long work: draw; true when the cancel key was pressed
};

void SetFrontEnd(FrontEndI*);  // also puts Wake and the turn hook into the queue

// what is to be seen; no copies of controls
struct ScreenC {
  int appId, controllerId, dialogId;
  StringC title, infoText, messageText;
  BaseDialogC* dialog;  // current dialog; walk it and ask Describe
  // resolved bar
  std::array<FKDef, 12> keys;
  bool shift;
  bool busy;
  const ProgressDialogC* progress;
  int modalDepth;
  const MessageInfoC* message;
};

const ScreenC& Screen();

// the only way in, beside CtrlC::Perform; each call is one turn (EventQueueC::RunNow)
struct InputC {
  static bool FunctionKey(int key);
  static bool KeyPress(Key);
  static bool KeyRelease(Key);
  static bool Back();  // Escape
  static bool Quit();  // Home
  static bool SelectTab(int index);
  static bool MenuItem(int id);
  static void SetShift(bool);
};  // false: the user could not do that now; nothing happened
}
