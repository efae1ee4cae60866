#pragma once
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/AppBase.h"
#include "measure/Sensor.h"
#include "measure/SettingsTrial.h"

namespace TBLEx {
// Brings the instrument's settings back after work that changes them for a while, and after a cut meanwhile.
class MeasConfigGuardC {
 public:
  enum WhatT : unsigned {
    ReflectorHeight = TPI::ST_ReflectorHeight,
    Reflector = TPI::ST_Reflector,
    Edm = TPI::ST_Edm,
    Atr = TPI::ST_Atr,
    Corrections = TPI::ST_Corrections,  // how distances go into the grid; the air is the same for all
    Measuring = ReflectorHeight | Reflector | Edm | Atr,
    All = Measuring | Corrections,
    EdmMode = TPI::ST_EdmMode,  // a part of Edm
    Search = 64                 // where prisms are looked for
  };

  // False: no instrument. A second Keep leaves the first copy.
  bool Keep(unsigned what = All);
  // Once, and only the values named, so that what the user changed meanwhile stays. True as well when nothing was kept.
  // Without an instrument they wait for the next one that connects, longer than the guard lives, unless Keep is called
  // before.
  bool Restore();
  MeasConfigGuardC() = default;
  ~MeasConfigGuardC();  // restores
  MeasConfigGuardC(const MeasConfigGuardC&) = delete;
  MeasConfigGuardC& operator=(const MeasConfigGuardC&) = delete;

 private:
  friend class WaitingSettingsC;
  struct CopyS {
    bool Restore();
    unsigned what;
    TPI::MeasConfigC config;
    TPI::CorrectionsC corrections;
    TPI::PrismSearchConfigC search;
    std::optional<TPI::SettingsTrialC> trial;
  };
  std::shared_ptr<CopyS> m_copy;
  std::weak_ptr<CopyS> m_waiting;
};

// For an app that measures in a way of its own. Another app in front, and whatever comes after this one, has the user's
// settings; back in front, this one has its own again.
class OwnMeasConfigC : public GUI::ActivateListenerI {
 public:
  explicit OwnMeasConfigC(unsigned what) : m_what(what) {}  // none of Corrections and Search
  void OnActivated() override;
  void OnDeactivated() override;

 protected:
  void KeepOwn();
  void TakeOwn();

 private:
  const unsigned m_what;
  bool m_isInForce = false;
  MeasConfigGuardC m_users;
  std::optional<TPI::MeasConfigC> m_own;
};

// The same for an app that goes on measuring beneath another one. Neither gets the other's settings.
class OwnSightsC : public OwnMeasConfigC {
 public:
  explicit OwnSightsC(unsigned what);
  // `measure` puts its settings in force and starts, as soon as no other app has a sight under way. Another call
  // replaces one that still waits.
  void Begin(std::function<void()> measure);
  void End();  // no further sight for now
  void OnActivated() override;
  void OnDeactivated() override;  // a sight that is under way keeps its settings

 private:
  void Go(int, int);
  void LeaveInstrument();
  bool m_isInFront = false;
  std::function<void()> m_next;
  std::optional<TPI::SettingsBeneathC> m_beneath;
  BSS::TimerC m_timer;
  OBS::ObserverC m_onTimer{this, &OwnSightsC::Go};
};
}
