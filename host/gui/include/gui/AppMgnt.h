#pragma once
#include "base/Std.h"
#include "gui/Application.h"

namespace GUI {
class AppMgntC {
 public:
  static AppMgntC* Instance();
  // start on top; kind 1: the station setup, 2: apps
  bool SetActiveApp(std::unique_ptr<ApplicationC>, int appId = 0, int commandId = 0, int kind = 2);
  bool SetActiveApp(int appId);        // bring a running app to the front
  ApplicationC* GetActiveApp() const;  // the one in front; null when none
  // INNERMOST full-screen controller of that app (not a tab's page): list handlers cast it to their own
  // class and press its F1
  ControllerC* GetActiveController() const;
  ApplicationC* GetApp(int appId) const;     // running app by id; `TagPicker` reaches 10000 and 15003 this way
  int GetCount() const;                      // running apps, the asking one included; those with id 0 not counted
  int GetCount(int fromId, int toId) const;  // inclusive: (10000, 65535) means "any app"
  // an app of kind k counts as bit 1 << k. `HeightTraverse` asks 2 and 254 before it starts
  int GetCountOfKinds(unsigned mask) const;
  bool IsRunning(int appId) const;
  BaseDialogC* GetCurrentDialog() const;  // what the user sees now, modal boxes included
  void RefreshFunctionKeys();             // key bar of the current dialog
  // F7 to F12 when no page took them; set by the application layer
  void SetUserKeyHandler(std::function<bool(int)>);
  OBS::SubjectC& GetAppStartedSubject();  // (app id, command id), after OnInitApplication, before it is shown
  // (app id, command id), after OnApplicationClosed, app already off the stack. Always from the queue:
  // callers attach after Execute returned
  OBS::SubjectC& GetAppClosedSubject();
  // for commands without a screen, when the motion or task has ended: queues the closed notice (number,
  // number)
  void CommandEnded(int commandId);
  bool IsInputBlocked() const;  // message box, progress or busy sign up; quick coding asks
  bool IsEscPending() const;    // an Escape waits: long cycles ask between two steps
  void CloseAll(int result);    // shutdown, asks nobody
};
}
