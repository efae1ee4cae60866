#pragma once
#include "base/Obs.h"
#include "base/Queue.h"
#include "base/Std.h"

namespace BSS {
// The time that the program lives in: the real one, or in tests one that somebody moves by hand.
class ClockC {
 public:
  static ClockC& Instance();

  // ---- Date and time: days, Modified Julian Date

  double Now() const;  // local
  double NowUtc() const;

  // ---- Time that has passed; it never goes back

  ClockTimeT Tick() const;
  std::uint32_t TickMs() const;  // begins anew after 49 days: subtract unsigned
  void Sleep(unsigned ms);       // the only sleep on the user-interface thread; nothing runs meanwhile

  // ---- Time by hand

  void SetManual(double mjdUtc, double localOffsetDays = 0);
  void SetRealTime();
  bool IsManual() const;
  void AdvanceTo(ClockTimeT);  // runs no timer: call EventQueueC::RunOne afterwards until it answers false

 private:
  ClockC();
  struct StateT;
  std::shared_ptr<StateT> m;
};

// Notifies its subject at an interval, on the user-interface thread. Also called GUI::TimerC.
class TimerC {
 public:
  TimerC();
  ~TimerC();  // stops it
  TimerC(const TimerC&) = delete;
  TimerC& operator=(const TimerC&) = delete;

  // Begins anew when it runs. 0 ms: in the next turn, never at once.
  void Start(int ms, bool repeat = true);
  void StartDelayed(int firstMs, int repeatMs);  // repeatMs 0: once
  void Stop();                                   // it does not fire any more, even when it was due
  bool IsRunning() const;

  OBS::SubjectC& GetSubject();  // Notify(0, 0) each time

 private:
  friend class TimerListC;
  OBS::SubjectC m_subject;
  ClockTimeT m_due{};
  int m_period = 0;           // 0: once
  std::uint64_t m_order = 0;  // of starting, among timers due at the same time; 0: not running
};
}
