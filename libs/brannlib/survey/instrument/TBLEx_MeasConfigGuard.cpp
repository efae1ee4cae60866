#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"

namespace TBLEx {
void MeasConfigGuardC::Keep(unsigned what) {
  if (!m_copy) m_copy = std::make_unique<CopyS>(what);
}

void MeasConfigGuardC::Restore() {
  if (const auto copy = std::exchange(m_copy, nullptr)) copy->settings.PutInForce(copy->what);
}

MeasConfigGuardC::SettingsS::SettingsS() {
  config.Get();
  corrections.Get();
  search.Get();
}

// The reflector decides what distance meter and aiming may do, so it comes first.
void MeasConfigGuardC::SettingsS::PutInForce(unsigned what) const {
  TPI::MeasConfigC now;
  now.Get();
  const TPI::MeasConfigC before = now;
  if ((what & Measuring) == Measuring) {
    now = config;
    const auto& known = config.GetReflectors();
    for (const TPI::ReflectorC& reflector : before.GetReflectors())  // its constant was mended meanwhile
      if (std::find(known.begin(), known.end(), reflector) == known.end()) now.SetReflector(reflector);
  }
  if (what & Reflector) now.SetReflector(config.GetReflectorName());
  if (what & Edm) now.SetEDMKind(config.GetEDMKind());
  if (what & (Edm | EdmMode)) {
    now.SetEDMMode(config.GetEDMMode());
    now.SetAvgNumber(config.GetAvgNumber());
  }
  if (what & Atr) {
    now.SetATRMode(config.GetATRMode());
    now.SetATRVisibility(config.GetATRVisibility());
    now.SetLowVisibility(config.GetLowVisibility());
  }
  if (what & ReflectorHeight) now.TakeOverReflectorHeights(config);
  if (!(now == before)) now.Activate();
  if (what & Search) search.Activate();
  if (!(what & Scale)) return;
  TPI::CorrectionsC scales;
  scales.Get();
  scales.TakeOverScales(corrections);
  scales.Activate();
}

// Not before the app comes to the front: until then the one beneath measures with settings of its own.
void OwnMeasConfigC::OnActivated() {
  if (IsInForce()) return;
  m_users.Keep(m_what);
  m_own ? TakeOwn() : m_begin();
}

void OwnMeasConfigC::OnDeactivated() {
  if (!IsInForce()) return;
  KeepOwn();
  m_users.Restore();
}

void OwnMeasConfigC::TakeOwn() {
  if (m_own) m_own->PutInForce(m_what);
}

OwnSightsC::OwnSightsC(unsigned what, std::function<void()> begin) : OwnMeasConfigC(what, std::move(begin)) {
  m_onTimer.Attach(m_timer.GetSubject());
}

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
