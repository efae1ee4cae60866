#include "base/Clock.h"

#include <ctime>
#include <thread>

#include "Timers.h"

namespace BSS {
using std::chrono::milliseconds;

namespace {
constexpr double DAY_MS = 86400000.0, MJD_1970 = 40587.0;

ClockTimeT Steady() {
  return ClockTimeT(std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch()));
}

double SystemUtc() {
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  return MJD_1970 + std::chrono::duration<double, std::milli>(now).count() / DAY_MS;
}

double SystemOffset() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  tzset();  // the user may have set the time zone right
  localtime_r(&now, &local);
  return static_cast<double>(local.tm_gmtoff) / 86400.0;
}
}

struct ClockC::StateT {
  mutable std::mutex mutex;
  bool manual = false;
  milliseconds ahead{0};  // of the steady clock, after manual time
  ClockTimeT tick{};      // manual time
  ClockTimeT tickAtSet{};
  double utcAtSet = 0, offset = 0;

  ClockTimeT Tick() const { return manual ? tick : Steady() + ahead; }
  double Utc() const {
    return manual ? utcAtSet + static_cast<double>((tick - tickAtSet).count()) / DAY_MS : SystemUtc();
  }
};

ClockC::ClockC() : m(std::make_shared<StateT>()) {}

ClockC& ClockC::Instance() {
  static auto* clock = new ClockC;
  return *clock;
}

double ClockC::Now() const {
  std::lock_guard lock(m->mutex);
  return m->Utc() + (m->manual ? m->offset : SystemOffset());
}

double ClockC::NowUtc() const {
  std::lock_guard lock(m->mutex);
  return m->Utc();
}

ClockTimeT ClockC::Tick() const {
  std::lock_guard lock(m->mutex);
  return m->Tick();
}

std::uint32_t ClockC::TickMs() const { return static_cast<std::uint32_t>(Tick().time_since_epoch().count()); }

void ClockC::Sleep(unsigned ms) {
  if (!IsManual() || !EventQueueC::Ui().IsUiThread()) return std::this_thread::sleep_for(milliseconds(ms));
  {
    std::lock_guard lock(m->mutex);
    m->tick += milliseconds(ms);
  }
  std::this_thread::sleep_for(milliseconds(1));
}

void ClockC::SetManual(double mjdUtc, double localOffsetDays) {
  std::lock_guard lock(m->mutex);
  m->tick = m->tickAtSet = m->Tick();
  m->manual = true;
  m->utcAtSet = mjdUtc;
  m->offset = localOffsetDays;
}

void ClockC::SetRealTime() {
  std::lock_guard lock(m->mutex);
  if (m->manual) m->ahead = m->tick - Steady();
  m->manual = false;
}

bool ClockC::IsManual() const {
  std::lock_guard lock(m->mutex);
  return m->manual;
}

void ClockC::AdvanceTo(ClockTimeT time) {
  if (!QTN_ASSERT(IsManual())) return;
  std::lock_guard lock(m->mutex);
  m->tick = std::max(m->tick, time);
}

TimerListC& TimerListC::Instance() {
  static auto* list = new TimerListC;
  return *list;
}

void TimerListC::Start(TimerC& timer, int firstMs, int periodMs) {
  Stop(timer);
  timer.m_due = ClockC::Instance().Tick() + milliseconds(std::max(firstMs, 0));
  timer.m_period = periodMs;
  Insert(timer);
}

void TimerListC::Insert(TimerC& timer) {
  timer.m_order = ++m_started;
  m_timers.emplace(std::pair(timer.m_due, timer.m_order), &timer);
}

void TimerListC::Stop(TimerC& timer) {
  if (timer.m_order) m_timers.erase({timer.m_due, timer.m_order});
  timer.m_order = 0;
}

bool TimerListC::HasDue() const {
  return !m_timers.empty() && m_timers.begin()->first.first <= ClockC::Instance().Tick();
}

bool TimerListC::FireOne() {
  if (!HasDue()) return false;
  TimerC& timer = *m_timers.begin()->second;
  Stop(timer);
  if (timer.m_period > 0) {  // goes on before its handler runs, which may stop it or open a dialog
    const ClockTimeT now = ClockC::Instance().Tick();
    const milliseconds period(timer.m_period);
    timer.m_due += period;
    if (timer.m_due <= now) timer.m_due = now + period;
    Insert(timer);
  }
  timer.m_subject.Notify(0, 0);
  return true;
}

std::optional<ClockTimeT> TimerListC::GetNext() const {
  if (m_timers.empty()) return {};
  return m_timers.begin()->first.first;
}

void TimerListC::StopAll() {
  while (!m_timers.empty()) Stop(*m_timers.begin()->second);
}

TimerC::TimerC() = default;
TimerC::~TimerC() { Stop(); }
void TimerC::Start(int ms, bool repeat) { TimerListC::Instance().Start(*this, ms, repeat ? std::max(ms, 1) : 0); }
void TimerC::StartDelayed(int firstMs, int repeatMs) {
  TimerListC::Instance().Start(*this, firstMs, std::max(repeatMs, 0));
}
void TimerC::Stop() { TimerListC::Instance().Stop(*this); }
bool TimerC::IsRunning() const { return m_order != 0; }
OBS::SubjectC& TimerC::GetSubject() { return m_subject; }
}
