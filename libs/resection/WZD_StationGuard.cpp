#include "resection/WZD_StationGuard.h"

#include "gui/AppMgnt.h"
#include "measure/Setup.h"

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

SetupSettingsC::SetupSettingsC()
    : m_onAppClosed([](int, int) {  // the reflector and its height stay as they are now
        QTN_ASSERT(TBL::STP::SetupHelperC::ActivateSetupMeasConfig());
        QTN_ASSERT(TBL::STP::SetupHelperC::ActivateSurveyConfig());
      }) {
  QTN_ASSERT(TBL::STP::SetupHelperC::ActivateSetupMeasConfig());
  m_onAppClosed.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
}
SetupSettingsC::~SetupSettingsC() { QTN_ASSERT(TBL::STP::SetupHelperC::ActivateSurveyConfig()); }
}
