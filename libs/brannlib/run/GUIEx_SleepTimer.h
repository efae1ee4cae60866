#pragma once
#include "base/Clock.h"
#include "base/Obs.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace GUIEx {
// base of objects that post to themselves
class AsyncCommand {
 public:
  AsyncCommand();
  virtual ~AsyncCommand();
  void ExecuteAsync(int a, int b);  // once per call, after the present handler, never after destruction

 protected:
  virtual void OnExecuteAsync(int a, int b) = 0;

 private:
  OBS::SubjectC m_subject;
  OBS::ObserverC m_observer{this, &AsyncCommand::OnExecuteAsync};
};

// waits hours without drifting; survives a sleeping controller; never early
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
  // UTC; for display
  double GetDueTime() const;
  double GetDueTimeLocal() const;
  OBS::SubjectC& GetSubject();  // (1, 0) when due. Handlers may stop, restart and destroy the timer

 protected:
  virtual void OnElapsed();  // before the notice

 private:
  void Begin(double due, unsigned period);
  void Arm();
  void OnTimer(int, int);
  BSS::TimerC m_timer;
  OBS::ObserverC m_observer{this, &SleepTimer::OnTimer};
  OBS::SubjectC m_subject;
  bool m_running = false;
  double m_due = 0;
  unsigned m_period = 0;
  std::shared_ptr<char> m_life = std::make_shared<char>();
};
}

namespace UTLEx {
struct TraceScope {
  explicit TraceScope(const char* name);
  ~TraceScope();
  TraceScope(const TraceScope&) = delete;
  TraceScope& operator=(const TraceScope&) = delete;

 private:
  // level 1: "name", "name end"
  const char* m_name;
};

struct ScopedTimer {
  explicit ScopedTimer(const char* name);
  ~ScopedTimer();
  ScopedTimer(const ScopedTimer&) = delete;
  ScopedTimer& operator=(const ScopedTimer&) = delete;
  StringC ElapsedText() const;  // "1.500 s."

 private:
  // level 4: "%s took %s"
  const char* m_name;
  BSS::ClockTimeT m_start;
};
}
