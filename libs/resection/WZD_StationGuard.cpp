#include "resection/WZD_StationGuard.h"

namespace WZD {
StationGuardC::StationGuardC() {
  if (TPI::InstrumentSetupC station; station.Get()) m_station = station;
}
StationGuardC::~StationGuardC() { Restore(); }

void StationGuardC::Release() { m_station.reset(); }
void StationGuardC::Restore() {
  if (!m_station) return;
  TPI::InstrumentSetupC station = *std::exchange(m_station, std::nullopt);
  QTN_ASSERT(station.Activate());
}
}
