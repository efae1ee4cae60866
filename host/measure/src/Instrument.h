#pragma once
#include "Scene.h"
#include "app/AppSystemInfo.h"
#include "base/Clock.h"

namespace TPI {
class LockHoldC;

// The one simulated total station. Angles that callers see are readings of the oriented circle.
class InstrumentC {
 public:
  static InstrumentC& Instance();
  void Reset();         // as switched on: what was kept on disk is read at the next use
  void CutPower();      // the same after what runs has failed
  void ForgetStored();  // factory settings and the provisional station, on disk too

  struct InForceS {
    InForceS();                  // from the factory
    MeasConfigC config, survey;  // survey: what the user chose for surveying, kept on disk
    InstrumentSetupC setup;
    CorrectionsC corrections;
    PrismSearchConfigC search;
  };
  InForceS& InForce() const;
  void StoreConfig() const;             // the user's settings and the reflector list
  void KeepConfig(const MeasConfigC&);  // they become the user's, but for those on trial
  void StoreSetup() const;
  void TryStations(bool on);                 // nests; at the end the one in force is kept
  void TrySettings(unsigned what, bool on);  // SettingsT; nests
  void StoreCorrections() const;
  void ReduceDistances();    // the station or the job's coordinate system is another one
  MeasConfigC& GetConfig();  // of the app that asks: see SettingsBeneathC
  bool ActivateConfig(const MeasConfigC&);
  void SetBeneath(bool on);  // nests
  bool HasBeneath() const { return m_front.has_value(); }
  bool UseBeneath(bool on) { return std::exchange(m_usesBeneath, on); }
  int GetAiming(const MeasConfigC&) const;  // what this instrument makes of a choice for any

  bool Has(uint32_t capability) const;
  bool IsLevel() const;

  // the telescope
  void GetReading(double& hz, double& v) const;
  double GetOrientation() const;  // how much more a direction reads than its true azimuth
  int GetFace() const { return m_face; }
  void PointTo(double azimuth, double zenith);  // the user's hand; true direction in the scene
  void TakeReading(double hz, double v);        // the same to a reading; v above pi: face II
  void TurnOver();                              // by hand to the other face

  // Operations. One at a time; `done` comes from the queue with TPI::MeasErrorT. A second one is refused: false, `done`
  // is dropped
  using DoneT = std::function<void(int error)>;
  bool Turn(double hz, double v, DoneT done);  // v NaN: level and face stay, hz is that of face I
  bool ChangeFace(DoneT done);
  bool Aim(DoneT done);
  bool Measure(bool aim, DoneT done);
  bool Search(int kind, DoneT done);
  bool Sweep(double turns, DoneT done);  // whole turns without a result of their own
  std::vector<SIM::SightS> FindPrisms(
      double low, double high);  // free to see between two zenith angles, as read in face I; clockwise from here
  bool IsOperating() const { return m_busy; }
  // What was typed while this distance came: for its point, or meant for the next one?
  enum LateT { LATE_Height = 1, LATE_Code = 2 };
  void NoteLate(LateT what) { m_late |= m_busy ? what : 0; }
  int TakeLate() { return std::exchange(m_late, 0); }
  bool IsBusy() const { return m_busy || GetClaims() > 0; }
  void Cancel();  // what runs ends without `done`; continuous measuring goes on
  using ClaimT = std::shared_ptr<void>;
  ClaimT Claim() const { return m_claims; }  // for as long as somebody waits for the instrument
  int GetClaims() const { return int(m_claims.use_count()) - 1; }

  // Continuous measuring: `each` gets every result, 200 ms apart. `average`: means over that many, then it ends by
  // itself
  void Track(int average, DoneT each);
  void StopTracking();
  void HandOver(DoneT each) { m_each = std::move(each); }  // the running results go to somebody else
  void RestartAverage();
  bool IsTracking() const { return bool(m_each); }
  bool IsAveraging() const { return m_average > 0; }
  bool HasMean() const { return !m_shots.empty(); }

  bool Lock();
  void Unlock();
  bool IsLocked() const { return !m_locked.empty(); }
  void HoldLock(const LockHoldC&);
  void ReleaseLock(const LockHoldC&);
  bool IsLockHeld() const { return m_hold; }
  bool IsLockHeld(const LockHoldC& hold) const { return m_hold == &hold; }
  OBS::SubjectC& GetLockSubject() { return m_lockSubject; }    // (ME_LossOfLock or ME_LockedInAfterLossOfLock, 0)
  OBS::SubjectC& GetResetSubject() { return m_resetSubject; }  // (handle, 0): the distance is forgotten

  uint16_t GetLastHandle() const { return m_last; }
  bool Find(uint16_t handle, MeasDataC& out) const;
  uint16_t Read();                  // the angles of this moment as a measurement
  uint16_t Keep(const MeasDataC&);  // any measurement, under a new handle
  void ResetDistance();
  MeasDataC ReadAngles() const;
  double GetAimResidual() const { return m_aimResidual; }

  void SetLight(bool& light, bool on);
  bool laser = false, guideLight = false;
  OBS::SubjectC& GetSubject(int kind);

 private:
  InstrumentC();
  void After(double seconds, std::function<void()> then);
  bool Operate(double seconds, DoneT done, std::function<int()> act);  // act gives a TPI::MeasErrorT
  void TurnOn(double way, double step, std::function<void()> then);    // in steps, for those who watch
  void OnTimer(int, int);
  void OnTrack(int, int);
  void Tell(std::function<void()> what);  // to whoever listens, at once or by radio
  void OnRadio(int, int);
  void OnLock(int, int);
  void OnJob(int role, int before);
  int TakeFailure();
  int AimNow();
  int Shoot(bool aim, MeasDataC& out);
  void Moved();
  double AxisError(double zenith) const;
  static void LoadConfig(InForceS&);
  static void LoadSetup(InForceS&);
  static void LoadCorrections(InForceS&);
  bool IsOnTrial(unsigned what) const;
  void KeepPole(const MeasConfigC&);
  void EndWhatNoLongerFits();
  void TakeTelescope();
  void KeepAiming(MeasConfigC& next, const MeasConfigC& before) const;

  mutable std::optional<InForceS> m_inForce;  // none until it is asked for: then it is read
  std::optional<MeasConfigC> m_front;         // while an app beneath the one in front measures
  int m_beneath = 0;
  bool m_usesBeneath = false;
  int m_trials = 0;                               // while it isn't 0 the station on disk stays
  std::multiset<unsigned> m_settingTrials;        // and so do these settings: sums of SettingsT
  double m_azimuth = 0, m_zenith = ZETA::PI / 2;  // true line of sight
  int m_face = 1;
  double m_aimResidual = 0;

  bool m_busy = false;
  int m_late = 0;
  const ClaimT m_claims = std::make_shared<int>();  // each one is a further reference
  unsigned m_operation = 0;
  std::function<void()> m_then;
  DoneT m_each;
  int m_average = 0;
  unsigned m_tracks = 0;
  std::vector<MeasDataC> m_shots;
  std::deque<std::pair<BSS::ClockTimeT, std::function<void()>>> m_onAir;
  std::string m_locked;
  const LockHoldC* m_hold = nullptr;  // the one that keeps the lock
  std::optional<BSS::ClockTimeT> m_lostAt;

  uint16_t m_last = 0;
  std::deque<std::pair<uint16_t, MeasDataC>> m_kept;
  std::map<int, std::unique_ptr<OBS::SubjectC>> m_subjects;
  OBS::SubjectC m_lockSubject, m_resetSubject;
  BSS::TimerC m_timer, m_trackTimer, m_lockTimer, m_radioTimer;
  bool m_choosesJob = false;  // it has been announced
  OBS::ObserverC m_onTimer{this, &InstrumentC::OnTimer}, m_onTrack{this, &InstrumentC::OnTrack},
      m_onLock{this, &InstrumentC::OnLock}, m_onRadio{this, &InstrumentC::OnRadio}, m_onJob{this, &InstrumentC::OnJob};
};

// Gives horizontal distance and height difference, from mark to mark, as slope distance and reflector height want them.
void ReduceToMarks(MeasDataC&, double instrumentHeight);
// Position of a measurement from a station. False without angles, distance or station.
bool ComputePosition(const MeasDataC&, const SDI::TPSSetupDataC&, SDI::PositionC& out);
}
