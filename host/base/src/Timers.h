#pragma once
#include "base/Clock.h"

namespace BSS {
// The running timers, by due time. User-interface thread only.
class TimerListC {
 public:
  static TimerListC& Instance();
  void Start(TimerC&, int firstMs, int periodMs);
  void Stop(TimerC&);
  bool FireOne();  // the due timer with the oldest due time; false: none is due
  std::optional<ClockTimeT> GetNext() const;
  bool HasDue() const;
  void StopAll();

 private:
  void Insert(TimerC&);
  std::map<std::pair<ClockTimeT, std::uint64_t>, TimerC*> m_timers;
  std::uint64_t m_started = 0;
};
}
