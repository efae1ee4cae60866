#pragma once
#include "base/Std.h"
#include "gui/Application.h"

namespace GUI {
// The running applications, one above the other, and what is in front.
class AppMgntC {
 public:
  static AppMgntC* Instance();

  // ---- Starting and finding

  // Starts it on top. Its OnInitApplication has run when this returns; true even if the app closed itself there. Kind
  // 1: the station setup, 2: apps.
  bool SetActiveApp(std::unique_ptr<ApplicationC>, int appId = 0, int commandId = 0, int kind = 2);
  bool SetActiveApp(int appId);  // brings a running one to the front
  // In the place of an app that ends, as soon as no message waits: what lies beneath does not come back in between.
  void StartNext(std::function<void()> start);
  bool IsRunning(int appId) const;
  ApplicationC* GetApp(int appId) const;  // null: does not run
  ApplicationC* GetActiveApp() const;     // the one in front; null when none

  int GetCount() const;                      // the asking one included; those with id 0 do not count
  int GetCount(int fromId, int toId) const;  // both included: (10000, 65535) means "any app"
  int GetCountOfKinds(unsigned mask) const;  // an app of kind k has the bit 1 << k

  void CloseAll(int result);  // at the program's end; asks nobody

  // ---- What the user sees

  ControllerC* GetActiveController() const;  // the innermost one that fills the screen, not one on a tab
  BaseDialogC* GetCurrentDialog() const;     // message boxes included
  bool IsInputBlocked() const;               // by a message box, a progress box or the busy sign
  void RefreshFunctionKeys();                // of the current dialog
  // For F7 to F12 when no page took them.
  void SetUserKeyHandler(std::function<bool(int)>);

  // ---- Notices (app id, command id)

  OBS::SubjectC& GetAppStartedSubject();  // after OnInitApplication, before it shows
  // After OnApplicationClosed, when the app is off the stack. Always from the queue, so whoever started it may still
  // attach.
  OBS::SubjectC& GetAppClosedSubject();
  // For a command without a screen, when its work has ended: sends the closed notice (number, number).
  void CommandEnded(int commandId);
};
}
