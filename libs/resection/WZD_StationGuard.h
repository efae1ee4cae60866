#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"

namespace WZD {
// The station from before comes back when a new one isn't accepted, also after a cut in the middle. A member of the
// app's application or run controller.
class StationGuardC {
 public:
  StationGuardC();  // copies the station in force; none yet: the provisional one
  StationGuardC(const StationGuardC&) = delete;
  StationGuardC& operator=(const StationGuardC&) = delete;
  void Release();  // a new station was accepted: nothing to put back
  // puts the copy back unless released; once
  void Restore();
  ~StationGuardC();

 private:
  std::optional<TPI::InstrumentSetupC> m_station;
  std::optional<TPI::StationTrialC> m_trial;
};
}
