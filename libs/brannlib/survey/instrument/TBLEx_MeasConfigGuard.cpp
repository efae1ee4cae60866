#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"

#include "base/TestHost.h"

namespace TBLEx {
// Copies that found no instrument. The next one that connects gets them, in the order in which they came.
class WaitingSettingsC {
 public:
  using CopyT = std::shared_ptr<MeasConfigGuardC::CopyS>;
  static WaitingSettingsC& Instance() {
    static WaitingSettingsC instance;
    return instance;
  }
  void Add(CopyT copy) {
    if (!m_onInstrument.IsAttached()) m_onInstrument.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Power));
    m_copies.push_back(std::move(copy));
  }
  void Remove(const CopyT& copy) { std::erase(m_copies, copy); }

 private:
  WaitingSettingsC() {
    BSS::TestHostC::AtReset([this] {
      m_onInstrument.Detach();
      m_copies.clear();
    });
  }
  void OnInstrument(int, int) {
    if (!TPI::Sensor()->IsConnected()) return;
    m_onInstrument.Detach();
    for (const CopyT& copy : std::exchange(m_copies, {})) copy->Restore();
  }
  std::vector<CopyT> m_copies;
  OBS::ObserverC m_onInstrument{this, &WaitingSettingsC::OnInstrument};
};

MeasConfigGuardC::~MeasConfigGuardC() { Restore(); }

bool MeasConfigGuardC::Keep(unsigned what) {
  if (m_copy) return true;
  if ((m_copy = m_waiting.lock())) {
    WaitingSettingsC::Instance().Remove(m_copy);
    return true;
  }
  auto copy = std::make_shared<CopyS>();
  if (!copy->config.Get() || !copy->corrections.Get() || !copy->search.Get()) return false;
  copy->what = what;
  copy->trial.emplace(what);
  m_copy = std::move(copy);
  return true;
}

bool MeasConfigGuardC::Restore() {
  const auto copy = std::exchange(m_copy, nullptr);
  if (!copy) return true;
  if (TPI::Sensor()->IsConnected()) return copy->Restore();
  m_waiting = copy;
  WaitingSettingsC::Instance().Add(copy);
  return false;
}

namespace {
// The reflector decides what distance meter and aiming may do, so it comes first.
void TakeOver(const TPI::MeasConfigC& config, unsigned what, TPI::MeasConfigC& now) {
  using GuardT = MeasConfigGuardC;
  if ((what & GuardT::Measuring) == GuardT::Measuring) {
    const TPI::MeasConfigC before = std::exchange(now, config);
    const auto& known = config.GetReflectors();
    for (const TPI::ReflectorC& reflector : before.GetReflectors())  // its constant was mended meanwhile
      if (std::find(known.begin(), known.end(), reflector) == known.end()) now.SetReflector(reflector);
  }
  if (what & GuardT::Reflector) now.SetReflector(config.GetReflectorName());
  if (what & GuardT::Edm) now.SetEDMKind(config.GetEDMKind());
  if (what & (GuardT::Edm | GuardT::EdmMode)) {
    now.SetEDMMode(config.GetEDMMode());
    now.SetAvgNumber(config.GetAvgNumber());
  }
  if (what & GuardT::Atr) {
    now.SetATRMode(config.GetATRMode());
    now.SetATRVisibility(config.GetATRVisibility());
    now.SetLowVisibility(config.GetLowVisibility());
  }
  if (what & GuardT::ReflectorHeight) now.TakeOverReflectorHeights(config);
}
}

bool MeasConfigGuardC::CopyS::Restore() {
  TPI::MeasConfigC now;
  if (!now.Get()) return false;
  const TPI::MeasConfigC before = now;
  TakeOver(config, what, now);
  if ((what & Search) && !search.Activate()) return false;
  const bool isDone = now == before || now.Activate();
  if (!(what & Corrections)) return isDone;
  trial.reset();
  TPI::CorrectionsC scales;
  if (!scales.Get()) return false;
  scales.TakeOverScales(corrections);
  return scales.Activate() && isDone;
}

void OwnMeasConfigC::OnActivated() {
  m_users.Keep(m_what);
  if (!std::exchange(m_isInForce, true)) TakeOwn();
}

void OwnMeasConfigC::OnDeactivated() {
  if (!std::exchange(m_isInForce, false)) return;
  KeepOwn();
  m_users.Restore();
}

void OwnMeasConfigC::KeepOwn() {
  TPI::MeasConfigC own;
  if (own.Get()) m_own = own;
}

void OwnMeasConfigC::TakeOwn() {
  TPI::MeasConfigC now;
  if (!m_own || !now.Get()) return;
  TakeOver(*m_own, m_what, now);
  now.Activate();
}

OwnSightsC::OwnSightsC(unsigned what) : OwnMeasConfigC(what) { m_onTimer.Attach(m_timer.GetSubject()); }

void OwnSightsC::Begin(std::function<void()> measure) {
  m_next = std::move(measure);
  Go(0, 0);
}

void OwnSightsC::End() {
  m_next = nullptr;
  m_timer.Stop();
  if (m_beneath) m_beneath->TurnBack();
  LeaveInstrument();
}

void OwnSightsC::Go(int, int) {
  constexpr int soonMs = 100;
  if (TPI::Sensor()->IsBusy()) {
    if (m_next) LeaveInstrument();
    return m_timer.Start(soonMs, false);
  }
  if (!m_next) return LeaveInstrument();
  const auto measure = std::exchange(m_next, nullptr);
  if (m_isInFront) return measure();
  const bool isFirst = !m_beneath;
  if (isFirst) m_beneath.emplace();
  TPI::SettingsBeneathC::Use([&] {
    if (isFirst) TakeOwn();
    measure();
  });
}

void OwnSightsC::LeaveInstrument() {
  if (!m_beneath) return;
  TPI::SettingsBeneathC::Use([this] { KeepOwn(); });
  m_beneath.reset();
}

void OwnSightsC::OnActivated() {
  m_isInFront = true;
  LeaveInstrument();
  OwnMeasConfigC::OnActivated();
}

void OwnSightsC::OnDeactivated() {
  m_isInFront = false;
  const bool isOthersSight = !m_beneath && TPI::SettingsBeneathC::IsOneThere();
  if (!TPI::Sensor()->IsBusy() || isOthersSight) {
    LeaveInstrument();
    return OwnMeasConfigC::OnDeactivated();
  }
  if (!m_beneath) m_beneath.emplace();
  OwnMeasConfigC::OnDeactivated();
  Go(0, 0);
}
}
