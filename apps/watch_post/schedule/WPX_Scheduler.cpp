#include "schedule/WPX_Scheduler.h"

#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace WPX {
namespace {
constexpr double SECOND = 1.0 / 86400, RETRY = 2 * SECOND;
constexpr int LOOK_AT_CLOCK_MS = 60'000;

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }
double Now() { return BSS::ClockC::Instance().NowUtc(); }

size_t GetRank(const std::string& id) {
  static constexpr std::array order{EVENT_StationWizard, EVENT_MeasSet,   EVENT_SendPending, EVENT_SendToVigil,
                                    EVENT_SendToMail,    EVENT_Strongbox, EVENT_AutoReboot};
  return static_cast<size_t>(std::ranges::find(order, id) - order.begin());
}

// The first one that lies ahead.
double GetNextStart(const ScheduleEvent& event, double now) {
  if (event.Recurrence != Time::FT_Auto) return GetNextStartUtc(event.FirstLocal, event.Recurrence, now);
  const double past = now + SECOND / 2 - event.StartUtc;  // what is due within this second counts as run
  return event.StartUtc + event.Repeat * std::max(std::floor(past / event.Repeat) + 1, 0.0);
}

bool Repeats(const ScheduleEvent& event) { return event.Recurrence != Time::FT_Auto || event.Repeat > SECOND; }
}

SchedulerCommand::~SchedulerCommand() = default;

Scheduler::Scheduler() {
  m_onTimer.Attach(m_timer.GetSubject());
  m_onClockTimer.Attach(m_clockTimer.GetSubject());
}

void Scheduler::Add(const ScheduleEvent& event, std::unique_ptr<SchedulerCommand> command) {
  if (!QTN_ASSERT(command)) return;
  const double period = event.Recurrence != Time::FT_Auto ? TimeRangeToDays(event.Recurrence) : event.Repeat;
  auto entry = std::make_shared<EntryS>(
      EntryS{event, std::move(command), Repeats(event) ? period : std::max(event.StartUtc - Now(), 0.0)});
  if (event.Recurrence != Time::FT_Auto) entry->Event.StartUtc = GetNextStart(event, Now());
  Log().Write(LOG::Detail, "Schedule [%s] at %s", event.Id, GUIEx::TimeToIsoString(entry->Event.StartUtc));
  const auto same = std::ranges::find(m_entries, event.Id, [](const auto& known) { return known->Event.Id; });
  if (same == m_entries.end())
    m_entries.push_back(std::move(entry));
  else
    *same = std::move(entry);
  Sort();
  Arm();
}

bool Scheduler::Remove(const std::string& id) {
  if (!std::erase_if(m_entries, [&](const auto& entry) { return entry->Event.Id == id; })) return false;
  Arm();
  return true;
}

void Scheduler::Clear() {
  m_entries.clear();
  Arm();
}

std::vector<ScheduleEvent> Scheduler::GetEvents() const {
  std::vector<ScheduleEvent> events;
  for (const auto& entry : m_entries) events.push_back(entry->Event);
  return events;
}

std::optional<ScheduleEvent> Scheduler::GetEvent(const std::string& id) const {
  for (const auto& entry : m_entries)
    if (entry->Event.Id == id) return entry->Event;
  return {};
}

std::optional<ScheduleEvent> Scheduler::GetFirstEvent() const {
  return m_entries.empty() ? std::nullopt : std::optional(m_entries.front()->Event);
}

void Scheduler::Start() {
  const double now = Now();
  for (const auto& entry : m_entries) {
    ScheduleEvent& event = entry->Event;
    if (event.StartUtc > now || !Repeats(event)) continue;
    if (event.Recurrence == Time::FT_Auto)
      event.StartUtc = std::ceil(now / event.Repeat) * event.Repeat;  // full multiples, so that runs stay comparable
    else
      event.StartUtc = GetNextStart(event, now);
  }
  m_isActive = true;
  Sort();
  Arm();
}

void Scheduler::Stop() {
  m_isActive = false;
  Arm();
}

std::shared_ptr<void> Scheduler::Lock() {
  if (IsLocked()) return m_lock.lock();
  const std::shared_ptr<void> lock(nullptr, [self = std::weak_ptr(m_self)](void*) {
    if (const auto scheduler = self.lock()) (*scheduler)->Arm();
  });
  m_lock = lock;
  m_subject.Notify(0);
  return lock;
}

void Scheduler::Sort() {
  std::ranges::stable_sort(m_entries, [](const auto& a, const auto& b) {
    const auto key = [](const EntryS& entry) {
      return std::pair(std::llround(entry.Event.StartUtc / SECOND), GetRank(entry.Event.Id));
    };
    return key(*a) < key(*b);
  });
}

void Scheduler::Arm() {
  FollowClock();
  m_timer.Stop();
  m_clockTimer.Stop();
  if (m_isActive && !IsLocked() && !m_entries.empty()) {
    m_timer.StartUntil(
        (*std::ranges::min_element(m_entries, {}, [](const auto& e) { return e->GetDueUtc(); }))->GetDueUtc());
    m_clockTimer.Start(LOOK_AT_CLOCK_MS);
  }
  m_subject.Notify(0);
}

bool Scheduler::FollowClock() {
  const double now = Now();
  bool hasChanged = false;
  for (const auto& entry : m_entries) {
    ScheduleEvent& event = entry->Event;
    entry->RetryUtc = std::min(entry->RetryUtc, now + RETRY);
    const double wait = event.StartUtc - now;
    if (wait <= entry->LongestWait + SECOND) continue;
    const double former = event.StartUtc;
    if (event.Recurrence != Time::FT_Auto)
      event.StartUtc = GetNextStart(event, now);
    else
      event.StartUtc = now + (Repeats(event) ? std::fmod(wait, event.Repeat) : entry->LongestWait);
    hasChanged |= event.StartUtc != former;  // the first one may be planned far ahead
  }
  if (hasChanged) Sort();
  return hasChanged;
}

void Scheduler::OnTimer(int, int) {
  const double now = Now();
  auto due = m_entries;
  std::erase_if(due, [&](const auto& entry) { return entry->GetDueUtc() > now + SECOND / 2; });
  const std::weak_ptr<Scheduler*> life = m_self;
  // A late cycle waits for the setup. Else what is late longest goes first: cycles that take longer than their interval
  // would hold back all reports.
  std::ranges::stable_sort(due, {}, [](const auto& entry) { return entry->Event.Id != EVENT_StationWizard; });
  for (const auto& entry : due) {
    // A command may have taken the lock, changed the events or ended the run.
    if (!m_isActive || IsLocked()) break;
    if (std::ranges::find(m_entries, entry) == m_entries.end()) continue;
    Run(*entry);
    if (life.expired()) return;
  }
  Sort();
  Arm();
}

void Scheduler::Run(EntryS& entry) {
  const std::weak_ptr<Scheduler*> life = m_self;
  bool isDone = true;
  try {
    isDone = entry.Command->Execute(entry.Event);
  } catch (const std::exception& error) {
    Log().Write(LOG::Error, "Scheduled [%s]: %s", entry.Event.Id, error.what());
  }
  if (life.expired()) return;
  Log().Write(LOG::Detail, "Scheduled [%s]: %s", entry.Event.Id, isDone ? "done" : "not yet");
  entry.RetryUtc = isDone ? 0 : Now() + RETRY;
  if (!isDone) return;
  if (Repeats(entry.Event))
    entry.Event.StartUtc = GetNextStart(entry.Event, Now());
  else
    std::erase_if(m_entries, [&](const auto& known) { return known.get() == &entry; });
}
}
