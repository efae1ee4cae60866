#pragma once
#include "brannlib/run/UTLEx_SessionRecord.h"
#include "model/PRY_Models.h"

namespace PRY {
struct SightT {  // the reading under which the telescope found the prism
  double hz = GMP::NaN(), v = GMP::NaN();
  double orientation = GMP::NaN();  // of the circle then; unknown: as it is now
  StringC reflector;
  double reflectorHeight = GMP::NaN();
  static SightT Of(const SDI::TPSMeasDataC&);
  bool IsKnown() const { return !GMP::IsNAN(hz); }
  double GetHz() const;                        // as the circle reads it now, also from a new station on the same tripod
  bool CanBe(const SDI::TPSMeasDataC&) const;  // false: too far off for the telescope to find it there
  bool HasSameReflector(const SightT&) const;
  void TakeReflector() const;  // the instrument may have that of the user's pole
};

// An automatic run that was cut off is offered again at the next start, with its reference and the way to its prism.
class SessionGuard {
 public:
  SessionGuard();
  bool Begin();       // true: there is one
  bool AskRestore();  // false: the user does not want it; it is forgotten. No answer is a yes
  const ReferenceT& GetReference() const { return m_reference; }

  const SightT& GetSight() const { return m_sight; }

  void Save(bool running, const ReferenceT&, const SightT&);  // at each start and end of a run
  bool IsRunning() const { return m_running; }
  void Release();  // the app ends and nothing is to be offered

 private:
  bool m_running = false;
  ReferenceT m_reference;
  SightT m_sight;
  UTLEx::SessionRecordC m_record;
};
}
