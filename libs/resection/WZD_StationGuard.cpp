#include "resection/WZD_StationGuard.h"

#include "measure/Setup.h"
#include "resection/WZD_ResectionTarget.h"
#include "screens/Marks.h"

namespace WZD {
StationGuardC::StationGuardC() {
  m_station.emplace().Get();
  m_trial.emplace();
}
StationGuardC::~StationGuardC() { Restore(); }

void StationGuardC::Release() {
  m_station.reset();
  m_trial.reset();
}
void StationGuardC::Restore() {
  if (m_station) std::exchange(m_station, std::nullopt)->Activate();
  m_trial.reset();
}

// The reflector and its height stay as they are.
SetupSettingsC::SetupSettingsC()
    : OwnSightsC(TBLEx::MeasConfigGuardC::Measuring, &TBL::STP::SetupHelperC::ActivateSetupMeasConfig) {}

void SetupSettingsC::AskForPole(const ResectionTargetList& targets) {
  if (targets.Count() == 0) return;
  // Where the pole was raised for one, it has the height of the last.
  std::vector<SDI::TPSMeasDataC> sights;
  for (size_t i = 0; i < targets.Count(); ++i) sights.push_back(targets.Get(i)->GetMeasurement());
  std::ranges::stable_sort(sights, {}, &SDI::TPSMeasDataC::GetTime);  // the surest match comes first in the list
  const SDI::TPSMeasDataC& last = sights.back();
  OnDeactivated();  // the survey's are in force again
  const ABL::FormerPoleC former;
  TPI::MeasConfigC pole;
  if (!pole.Get() || !pole.SetReflector(last.GetReflectorName()) || pole.GetReflector().IsNone()) return;
  pole.SetReflectorHeight(last.GetReflectorHeight());
  if (pole.Activate()) former.AskFor(sights);
}
}
