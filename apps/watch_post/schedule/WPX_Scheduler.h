#pragma once
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "schedule/WPX_Time.h"

namespace WPX {
// What may be scheduled. Due together, they run in this order.
constexpr const char *EVENT_StationWizard = "StationWizard", *EVENT_MeasSet = "MeasSet",
                     *EVENT_SendPending = "SendPending", *EVENT_SendToVigil = "SendToVigil",
                     *EVENT_SendToMail = "SendToMail", *EVENT_Strongbox = "Strongbox", *EVENT_AutoReboot = "AutoReboot";

struct ScheduleEvent {
  std::string Id;
  double StartUtc = 0;
  double Repeat = 0;  // days; 0: once
  // By the local clock; goes before StartUtc and Repeat.
  double FirstLocal = 0;
  int Recurrence = Time::FT_Auto;
};

class SchedulerCommand {
 public:
  virtual ~SchedulerCommand();
  // It never blocks and never asks. False: not yet, it is called again after two seconds.
  virtual bool Execute(const ScheduleEvent&) = 0;
};

// Runs commands at their times, with one event for each id. A clock that is set back makes nobody wait for longer than
// a period, or than a single event was planned ahead.
class Scheduler {
 public:
  Scheduler();

  // ---- Events

  void Add(const ScheduleEvent&, std::unique_ptr<SchedulerCommand>);  // replaces the one of that id
  bool Remove(const std::string& id);                                 // false: there is none
  void Clear();
  std::vector<ScheduleEvent> GetEvents() const;  // in the order in which they run
  std::optional<ScheduleEvent> GetEvent(const std::string& id) const;
  std::optional<ScheduleEvent> GetFirstEvent() const;

  // ---- Life

  // What is overdue: an event that repeats moves to its next time, a single one runs at once.
  void Start();
  void Stop();
  bool IsActive() const { return m_isActive; }
  // While a holder lives nothing runs. When the last one ends, what fell due runs, once each.
  [[nodiscard]] std::shared_ptr<void> Lock();
  bool IsLocked() const { return !m_lock.expired(); }

  OBS::SubjectC& GetSubject() { return m_subject; }  // (0, 0): the events or a time have changed

 private:
  struct EntryS {
    ScheduleEvent Event;
    std::unique_ptr<SchedulerCommand> Command;
    double LongestWait;   // days
    double RetryUtc = 0;  // 0: it was not refused
    double GetDueUtc() const { return std::max(Event.StartUtc, RetryUtc); }
  };

  void Sort();
  void Arm();
  bool FollowClock();  // true: a time has changed
  void OnTimer(int, int);
  void Run(EntryS&);
  std::vector<std::shared_ptr<EntryS>> m_entries;
  std::weak_ptr<void> m_lock;
  bool m_isActive = false;
  GUIEx::SleepTimer m_timer;
  BSS::TimerC m_clockTimer;
  OBS::SubjectC m_subject;
  OBS::ObserverC m_onTimer{this, &Scheduler::OnTimer}, m_onClockTimer{[this](int, int) {
    if (FollowClock()) Arm();
  }};
  const std::shared_ptr<Scheduler*> m_self = std::make_shared<Scheduler*>(this);
};
}
