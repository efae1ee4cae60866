#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"

namespace TBLEx {
MeasConfigGuardC::~MeasConfigGuardC() { Restore(); }

bool MeasConfigGuardC::Keep(unsigned what) {
  if (m_what) return true;
  if (!m_config.Get() || !m_corrections.Get()) return false;
  m_what = what;
  return true;
}

// The reflector decides what distance meter and aiming may do, so it comes first.
bool MeasConfigGuardC::Restore() {
  const unsigned what = std::exchange(m_what, 0);
  if (!what) return true;
  TPI::MeasConfigC now;
  if (!now.Get()) return false;
  const TPI::MeasConfigC before = now;
  if (what & Reflector) now.SetReflector(m_config.GetReflectorName());
  if (what & Edm) {
    now.SetEDMKind(m_config.GetEDMKind());
    now.SetEDMMode(m_config.GetEDMMode());
    now.SetAvgNumber(m_config.GetAvgNumber());
  }
  if (what & Atr) {
    now.SetATRMode(m_config.GetATRMode());
    now.SetATRVisibility(m_config.GetATRVisibility());
  }
  if (what & ReflectorHeight) now.SetReflectorHeight(m_config.GetReflectorHeight());
  const bool isDone = now == before || now.Activate();
  return (!(what & Corrections) || m_corrections.Activate()) && isDone;
}
}
