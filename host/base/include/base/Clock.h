#pragma once
#include "base/Std.h"
#include "base/Queue.h"
#include "base/Obs.h"

namespace BSS {
class ClockC {
 public:
  static ClockC& Instance();
  double Now() const;  double NowUtc() const;      // days; local and UTC
  ClockTimeT Tick() const;  std::uint32_t TickMs() const;          // TickMs wraps after 49 days: subtract unsigned
  void Sleep(unsigned ms);                         // the only sleep on the user-interface thread; runs no events
  void SetManual(double mjdUtc, double localOffsetDays = 0);  void SetRealTime();  bool IsManual() const;
  void AdvanceTo(ClockTimeT);                      // manual time only; whoever drives the loop calls it, then RunOne until false

 private:
  ClockC();
  struct StateT;
  std::shared_ptr<StateT> m;
};
class TimerC {                                     // GUI::TimerC is this class
 public:
  TimerC();  ~TimerC();                            // destruction stops it
  TimerC(const TimerC&) = delete;  TimerC& operator=(const TimerC&) = delete;
  void Start(int ms, bool repeat = true);          // "one-shot" timers pass false. Restarts a running timer; 0: in the next turn, never at once
  void StartDelayed(int firstMs, int repeatMs);    // repeatMs 0: once
  void Stop();  bool IsRunning() const;            // a stopped timer never fires, even when it was already due
  OBS::SubjectC& GetSubject();                     // Notify(0, 0) per tick, on the user-interface thread

 private:
  friend class TimerListC;
  OBS::SubjectC m_subject;
  ClockTimeT m_due{};
  int m_period = 0;                                // 0: once
  std::uint64_t m_order = 0;                       // of starting, among timers due at the same time; 0: not running
};
}
