#pragma once
#include "base/Clock.h"
#include "base/Obs.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace GUIEx {
// Base of objects that call themselves later.
class AsyncCommand {
 public:
  AsyncCommand();
  virtual ~AsyncCommand();
  // Once for each call, after the present handler, never after destruction.
  void ExecuteAsync(int a, int b);

 protected:
  virtual void OnExecuteAsync(int a, int b) = 0;

 private:
  OBS::SubjectC m_subject;
  OBS::ObserverC m_observer{this, &AsyncCommand::OnExecuteAsync};
};

// Waits for hours without drifting, also while the controller sleeps. It is never early. When the clock is set back, a
// number of seconds begins anew at most; StartUntil waits for its time.
class SleepTimer {
 public:
  SleepTimer();
  virtual ~SleepTimer();
  void Start(unsigned seconds);
  void StartUntil(double utc);
  void StartRepeating(unsigned seconds);
  void Stop();
  bool IsRunning() const;
  bool IsRepeating() const;
  int GetRemainingSeconds() const;
  double GetDueTime() const;       // UTC, days
  double GetDueTimeLocal() const;  // for display
  OBS::SubjectC& GetSubject();     // (1, 0) when due. Handlers may stop, restart and destroy the timer

 protected:
  virtual void OnElapsed();  // before the notice

 private:
  void Begin(double due, unsigned period, double longest);
  void Arm();
  void OnTimer(int, int);
  BSS::TimerC m_timer;
  OBS::ObserverC m_observer{this, &SleepTimer::OnTimer};
  OBS::SubjectC m_subject;
  bool m_running = false;
  double m_due = 0, m_longest = 0;
  unsigned m_period = 0;
  std::shared_ptr<char> m_life = std::make_shared<char>();
};
}

namespace UTLEx {
// Writes "name" and, at the end of the block, "name end" into the log, at level 1.
struct TraceScope {
  explicit TraceScope(const char* name);
  ~TraceScope();
  TraceScope(const TraceScope&) = delete;
  TraceScope& operator=(const TraceScope&) = delete;

 private:
  const char* m_name;
};

// Writes how long the block took into the log, at level 4.
struct ScopedTimer {
  explicit ScopedTimer(const char* name);
  ~ScopedTimer();
  ScopedTimer(const ScopedTimer&) = delete;
  ScopedTimer& operator=(const ScopedTimer&) = delete;
  StringC ElapsedText() const;  // "1.500 s."

 private:
  const char* m_name;
  BSS::ClockTimeT m_start;
};
}
