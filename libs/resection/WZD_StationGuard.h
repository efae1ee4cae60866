#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "measure/Sensor.h"

namespace WZD {
class ResectionTargetList;

// Brings back the station from before a run, unless a new one was accepted; also after a cut in the middle. An
// instrument that is lost by then gets it when it is connected again.
class StationGuardC {
 public:
  StationGuardC();  // copies the station in force; none yet: the provisional one
  StationGuardC(const StationGuardC&) = delete;
  StationGuardC& operator=(const StationGuardC&) = delete;
  void Release();  // a new station was accepted
  void Restore();  // once, as the destructor
  ~StationGuardC();

 private:
  std::optional<TPI::InstrumentSetupC> m_station;
  std::optional<TPI::StationTrialC> m_trial;
};

// The settings for measuring known points, each with its reflector and height: prism, single distances, automatic
// aiming. In force while one lives and its app is in front, and for what that measures by itself beneath another one.
// Then the user's, also after a cut in the middle.
class SetupSettingsC : public TBLEx::OwnSightsC {
 public:
  SetupSettingsC();
  SetupSettingsC(const SetupSettingsC&) = delete;
  SetupSettingsC& operator=(const SetupSettingsC&) = delete;
  // After a new station. One pole may have been carried to all targets, with a height that it has only now: the user
  // says whether the next points have it, too.
  void AskForPole(const ResectionTargetList&);
};
}
