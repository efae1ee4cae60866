#pragma once
#include "brannlib/run/UTLEx_SessionRecord.h"
#include "model/PRY_Models.h"

namespace PRY {
// An automatic run that was cut off is offered again at the next start, with its reference.
class SessionGuard {
 public:
  SessionGuard();
  bool Begin();       // true: there is one
  bool AskRestore();  // false: the user does not want it; it is forgotten. No answer is a yes
  const ReferenceT& GetReference() const { return m_reference; }

  void Save(bool running, const ReferenceT&);  // at each start and end of a run
  bool IsRunning() const { return m_running; }
  void Release();  // the app ends and nothing is to be offered

 private:
  bool m_running = false;
  ReferenceT m_reference;
  UTLEx::SessionRecordC m_record;
};
}
