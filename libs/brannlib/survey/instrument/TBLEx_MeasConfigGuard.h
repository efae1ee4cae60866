#pragma once
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/AppBase.h"
#include "measure/Sensor.h"
#include "measure/SettingsTrial.h"

namespace TBLEx {
// Brings the instrument's settings back after work that changes them for a while, and after a cut meanwhile. One that
// is away by then has them when it is back.
class MeasConfigGuardC {
 public:
  enum WhatT : unsigned {
    ReflectorHeight = TPI::ST_ReflectorHeight,
    Reflector = TPI::ST_Reflector,
    Edm = TPI::ST_Edm,
    Atr = TPI::ST_Atr,
    Measuring = ReflectorHeight | Reflector | Edm | Atr,
    EdmMode = TPI::ST_EdmMode,  // a part of Edm
    Scale = TPI::ST_Scale,      // how distances go into the grid; the air is the same for all
    Search = 64                 // where prisms are looked for
  };

  void Keep(unsigned what = Measuring);  // a second Keep leaves the first copy
  bool IsKept() const { return m_copy != nullptr; }
  // Once, and only the values named, so that what the user changed meanwhile stays.
  void Restore();
  ~MeasConfigGuardC() { Restore(); }

  struct SettingsS {
    SettingsS();  // as they are now
    void PutInForce(unsigned what) const;
    TPI::MeasConfigC config;
    TPI::CorrectionsC corrections;
    TPI::PrismSearchConfigC search;
  };

 private:
  struct CopyS {
    explicit CopyS(unsigned what) : what(what), trial(what) {}
    const unsigned what;
    const SettingsS settings;
    const TPI::SettingsTrialC trial;
  };
  std::unique_ptr<CopyS> m_copy;
};

// For an app that measures in a way of its own. Another app in front, and whatever comes after this one, has the user's
// settings; back in front, this one has its own again.
class OwnMeasConfigC : public GUI::ActivateListenerI {
 public:
  // `begin` makes them when the app comes to the front for the first time.
  explicit OwnMeasConfigC(
      unsigned what, std::function<void()> begin = [] {})
      : m_what(what), m_begin(std::move(begin)) {}
  void OnActivated() override;
  void OnDeactivated() override;
  bool IsInForce() const { return m_users.IsKept(); }

 protected:
  void KeepOwn() { m_own.emplace(); }
  void TakeOwn();

 private:
  const unsigned m_what;
  const std::function<void()> m_begin;
  MeasConfigGuardC m_users;
  std::optional<MeasConfigGuardC::SettingsS> m_own;
};

// The same for an app that goes on measuring beneath another one. Neither gets the other's settings.
class OwnSightsC : public OwnMeasConfigC {
 public:
  explicit OwnSightsC(
      unsigned what, std::function<void()> begin = [] {});  // neither Scale nor Search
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
