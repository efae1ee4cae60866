#pragma once
#include "base/Obs.h"
#include "base/Std.h"

namespace ABLEx {
// Gets the code of a point from the code app that the user has chosen, before or after the store.
class CodeRequestC {
 public:
  enum WhenT { Before = 1, After = 2 };

  // answered: when the code app has ended and no other one runs any more.
  explicit CodeRequestC(std::function<void(WhenT)> answered);
  // codeMode: 1 none, 2 typed, 3 from the job's list, 4 from the app in the group Codes. recordCode: WhenT.
  void Set(int codeMode, int recordCode);
  // True: it runs, and the store stops here. False: there is nothing to ask, it was asked for this point, or the app
  // could not start.
  bool Ask(WhenT);
  bool IsWaiting() const;
  void Reset();

 private:
  void OnAppClosed(int appId, int commandId);
  std::function<void(WhenT)> m_answered;
  int m_command = 0;
  WhenT m_when = Before;
  bool m_isWaiting = false, m_isAnswered = false;
  OBS::ObserverC m_closed{this, &CodeRequestC::OnAppClosed};
};
}
