#include "resection/WZD_StationGuard.h"

namespace WZD {
StationGuardC::StationGuardC() {
  TPI::InstrumentSetupC station;
  if (!station.Get()) return;
  m_station = station;
  m_trial.emplace();
}
StationGuardC::~StationGuardC() { Restore(); }

void StationGuardC::Release() {
  m_station.reset();
  m_trial.reset();
}
void StationGuardC::Restore() {
  if (!m_station) return;
  TPI::InstrumentSetupC station = *std::exchange(m_station, std::nullopt);
  QTN_ASSERT(station.Activate());
  m_trial.reset();
}
}
