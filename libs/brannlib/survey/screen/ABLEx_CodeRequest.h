#pragma once
#include "base/Obs.h"
#include "base/Std.h"

namespace ABLEx {
// a code from another app before or after a store (SideShift, twice)
class CodeRequestC {
 public:
  enum WhenT { Before = 1, After = 2 };

  // when the code app has ended and none of the three runs any more
  explicit CodeRequestC(std::function<void(WhenT)> answered);
  // 1 none, 2 command 32, 3 command 19, 4 app 15004; 1 before, 2 after
  void Set(int codeMode, int recordCode);
  // true: it RUNS, the store stops here. False: nothing to ask, it was asked for this point, or the app
  // could not start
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
