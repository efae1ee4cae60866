#pragma once
#include "base/Obs.h"
#include "base/Queue.h"
#include "base/Std.h"

namespace BSS {
class ClockC {
 public:
  static ClockC& Instance();
  // days; local and UTC
  double Now() const;
  double NowUtc() const;
  // TickMs wraps after 49 days: subtract unsigned
  ClockTimeT Tick() const;
  std::uint32_t TickMs() const;
  void Sleep(unsigned ms);  // the only sleep on the user-interface thread; runs no events
  void SetManual(double mjdUtc, double localOffsetDays = 0);
  void SetRealTime();
  bool IsManual() const;
  void AdvanceTo(ClockTimeT);  // manual time only; whoever drives the loop calls it, then RunOne until false

 private:
  ClockC();
  struct StateT;
  std::shared_ptr<StateT> m;
};

// GUI::TimerC is this class
class TimerC {
 public:
  // destruction stops it
  TimerC();
  ~TimerC();
  TimerC(const TimerC&) = delete;
  TimerC& operator=(const TimerC&) = delete;
  // "one-shot" timers pass false. Restarts a running timer; 0: in the next turn, never at once
  void Start(int ms, bool repeat = true);
  void StartDelayed(int firstMs, int repeatMs);  // repeatMs 0: once
  // a stopped timer never fires, even when it was already due
  void Stop();
  bool IsRunning() const;
  OBS::SubjectC& GetSubject();  // Notify(0, 0) per tick, on the user-interface thread

 private:
  friend class TimerListC;
  OBS::SubjectC m_subject;
  ClockTimeT m_due{};
  int m_period = 0;           // 0: once
  std::uint64_t m_order = 0;  // of starting, among timers due at the same time; 0: not running
};
}
