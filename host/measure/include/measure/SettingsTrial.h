#pragma once
#include "base/Std.h"

namespace TPI {
enum SettingsT : unsigned {
  ST_ReflectorHeight = 1,
  ST_Reflector = 2,
  ST_Edm = 4,
  ST_Atr = 8,
  ST_Scale = 16,   // how distances go into the grid
  ST_EdmMode = 32  // how often distances are measured, not what to
};

// While one lives, the settings named come into force for the moment only: after a cut the instrument has those from
// before. Its end keeps the scale in force; the others are kept with the next change.
class SettingsTrialC {
 public:
  explicit SettingsTrialC(unsigned what);
  ~SettingsTrialC();
  SettingsTrialC(const SettingsTrialC&) = delete;
  SettingsTrialC& operator=(const SettingsTrialC&) = delete;

 private:
  const unsigned m_what;
};

// While one lives, an app measures beneath the one in front, with a MeasConfigC of its own. All others read and change
// that of the app in front, which comes back into force at the end.
class SettingsBeneathC {
 public:
  SettingsBeneathC();
  ~SettingsBeneathC();
  SettingsBeneathC(const SettingsBeneathC&) = delete;
  SettingsBeneathC& operator=(const SettingsBeneathC&) = delete;
  // The call reads and changes what the instrument measures with. It may end the object.
  static void Use(const std::function<void()>& call);
  static bool IsOneThere();
  // Turns the telescope back to where it pointed before, unless LockHoldC held it there. The app in front would measure
  // another target.
  void TurnBack() const;

 private:
  const bool m_wasHeld;
  double m_hz = 0, m_v = 0;
};
}
