#include "resection/WZD_StationGuard.h"

#include "base/Queue.h"
#include "measure/Setup.h"
#include "resection/WZD_ResectionTarget.h"
#include "screens/Marks.h"

namespace WZD {
namespace {
// A station that comes back into force with the instrument. Until then the disk keeps it.
class WaitingStationC {
 public:
  static void Wait(const TPI::InstrumentSetupC& station) { Current().reset(new WaitingStationC(station)); }

 private:
  explicit WaitingStationC(const TPI::InstrumentSetupC& station) : m_station(station) {
    m_onInstrument.Attach(TPI::Sensor()->GetSubject(TPI::SensorC::SU_Power));
  }
  // Never destroyed at the program's end, when there is no instrument any more.
  static std::unique_ptr<WaitingStationC>& Current() {
    static auto& waiting = *new std::unique_ptr<WaitingStationC>;
    return waiting;
  }
  void OnInstrument(int, int) {
    if (!m_station.Activate()) return;
    m_onInstrument.Detach();
    BSS::EventQueueC::Ui().Post([] { Current().reset(); });
  }
  TPI::InstrumentSetupC m_station;
  TPI::StationTrialC m_trial;
  OBS::ObserverC m_onInstrument{this, &WaitingStationC::OnInstrument};
};
}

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
  if (!station.Activate()) WaitingStationC::Wait(station);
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
