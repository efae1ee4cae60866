#include "brannlib/run/GUIEx_SleepTimer.h"

#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_ThisApp.h"

namespace GUIEx {
AsyncCommand::AsyncCommand() { m_observer.Attach(m_subject); }
AsyncCommand::~AsyncCommand() = default;
void AsyncCommand::ExecuteAsync(int a, int b) { m_subject.Post(a, b); }

namespace {
constexpr double DAY_MS = 86'400'000;
constexpr int LONGEST_ARMING = 3600;

double MsUntil(double due) { return std::round((due - BSS::ClockC::Instance().NowUtc()) * DAY_MS); }
}

SleepTimer::SleepTimer() { m_observer.Attach(m_timer.GetSubject()); }
SleepTimer::~SleepTimer() = default;

void SleepTimer::Start(unsigned seconds) {
  const double wait = UTLEx::SecondsToDays(seconds);
  Begin(BSS::ClockC::Instance().NowUtc() + wait, 0, wait);
}
void SleepTimer::StartUntil(double utc) { Begin(utc, 0, std::numeric_limits<double>::max()); }
void SleepTimer::StartRepeating(unsigned seconds) {
  const unsigned period = std::max(seconds, 1u);
  const double wait = UTLEx::SecondsToDays(period);
  Begin(BSS::ClockC::Instance().NowUtc() + wait, period, wait);
}

void SleepTimer::Begin(double due, unsigned period, double longest) {
  m_running = true;
  m_due = due;
  m_longest = longest;
  m_period = period;
  Arm();
}

void SleepTimer::Stop() {
  m_timer.Stop();
  m_running = false;
  m_due = m_period = 0;
}

bool SleepTimer::IsRunning() const { return m_running; }
bool SleepTimer::IsRepeating() const { return m_period > 0; }
double SleepTimer::GetDueTime() const { return m_due; }
double SleepTimer::GetDueTimeLocal() const { return m_due + GetLocalTimeOffset(); }
int SleepTimer::GetRemainingSeconds() const {
  return m_running ? static_cast<int>(std::clamp(MsUntil(m_due) / 1000, -2e9, 2e9)) : 0;
}
OBS::SubjectC& SleepTimer::GetSubject() { return m_subject; }
void SleepTimer::OnElapsed() {}

// Half of what is left and then measured again, since one long arming drifts.
void SleepTimer::Arm() {
  m_due = std::min(m_due, BSS::ClockC::Instance().NowUtc() + m_longest);
  const double left = std::max(MsUntil(m_due), 0.0);
  const double seconds = std::min<double>(std::ceil(std::ceil(left / 1000) / 2), LONGEST_ARMING);
  m_timer.Start(static_cast<int>(left <= 1000 ? left : seconds * 1000), false);
}

void SleepTimer::OnTimer(int, int) {
  if (!m_running) return;
  if (MsUntil(m_due) > 0) return Arm();
  m_running = m_period > 0;
  if (m_running) {
    const double period = UTLEx::SecondsToDays(m_period), late = BSS::ClockC::Instance().NowUtc() - m_due;
    m_due += period * (1 + std::floor(std::max(late, 0.0) / period));  // after a long sleep once, not once for each
    Arm();
  }
  const std::weak_ptr<char> life = m_life;
  OnElapsed();
  if (!life.expired()) m_subject.Notify(1, 0);
}
}

namespace UTLEx {
TraceScope::TraceScope(const char* name) : m_name(name) { ThisAppC::Log().Write(1, "%s", m_name); }
TraceScope::~TraceScope() { ThisAppC::Log().Write(1, "%s end", m_name); }

ScopedTimer::ScopedTimer(const char* name) : m_name(name), m_start(BSS::ClockC::Instance().Tick()) {}
ScopedTimer::~ScopedTimer() { ThisAppC::Log().Write(4, "%s took %s", m_name, ElapsedText()); }
StringC ScopedTimer::ElapsedText() const {
  return StringC::Formatted(L"%.3f s.", static_cast<double>((BSS::ClockC::Instance().Tick() - m_start).count()) / 1000);
}
}
