#pragma once
#include "base/Std.h"
#include "measure/Sensor.h"

namespace WZD {
class StationGuardC {                            // a member of the app's application or run controller
 public: StationGuardC();                        // copies the station in force; none yet: the provisional one
  StationGuardC(const StationGuardC&) = delete;  StationGuardC& operator=(const StationGuardC&) = delete;
  void Release();                                // a new station was accepted: nothing to put back
  void Restore();  ~StationGuardC();             // puts the copy back unless released; once

 private:
  std::optional<TPI::InstrumentSetupC> m_station;
};
}
