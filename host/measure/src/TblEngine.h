#pragma once
#include "Instrument.h"
#include "MeasBase.h"
#include "measure/SettingsTrial.h"
#include "measure/TblMeasurement.h"

namespace TBL {
// Runs the lists of steps of one measuring base and keeps what it has measured. It may outlive the base for the rest of
// a callback; `m_self` is null then.
class MeasurementC::EngineC final : public ABL::MeasBaseC,
                                    public GUI::FunctionKeyI,
                                    public GUI::ActivateListenerI,
                                    public std::enable_shared_from_this<EngineC> {
 public:
  explicit EngineC(MeasurementC& self);
  void Shutdown();  // the base is being destroyed: no hook is called any more

  // ABL::MeasBaseC
  ABL::SurveyModelC* GetModelOfBase() const override { return m_model.p; }
  ABL::SystemStateC::MeasSysT GetSystemOfBase() const override { return ABL::SystemStateC::MS_Tps; }
  void TakeInstrument() override;
  void LeaveInstrument() override;
  void RefreshKeys() override {
    if (m_state == SS_Ready) ShowKeys();
  }
  void CheckStation() override;
  bool HoldsJob() const override;

  // of the app's screen
  void ListenToScreen();
  void OnActivated() override;
  void OnDeactivated() override;

  // the keys that UpdateDisplay of the base lays out
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnSHF2Pressed() override;
  void OnSHF5Pressed() override;

  struct RunS {
    std::vector<int> items;
    size_t at = 0;
    double hz = 0, v = 0;
    bool tell = true, automatic = false, measOnly = false;
    bool atTrigger = false;  // it waits for Trigger() before it changes the face
    bool isAimed = true;     // else the user turns the instrument to the target
    bool silent = false;     // a single distance: no list in the eyes of the app
    bool distance = false;   // measured by this list, in this face
    bool failed = false;     // no distance will come
    bool ownTracking = false;
    int repeats = 0;
    unsigned id = 0;
    TPI::InstrumentC::ClaimT claim;  // none while it waits for the user
    bool StoresPoint() const { return !measOnly && std::ranges::count(items, int(STEP_Record)); }
  };
  bool Begin(RunS run);
  void Stop(bool tellHook);
  bool IsRunning() const { return m_run.has_value(); }
  bool IsRunning(unsigned id) const { return m_run && m_run->id == id; }  // else a hook has ended that list
  bool IsWaitingForTrigger() const { return m_run && !m_run->claim; }
  bool IsTurning() const;         // to a target of this list; the user has been told why he cannot measure yet
  bool IsSightComing() const;     // the same for a distance or a point
  bool IsInstrumentFree() const;  // else another app has a sight under way, and the user has been told
  bool IsStationWanted();         // else the user is asked again before the next measurement
  bool HasStation() const;        // of this job, or the user goes on without one
  void DoubtStation();            // the instrument may have moved: it isn't level, or a night lies between
  void NoteStation();
  bool IsBeneath() const { return m_beneath.has_value(); }
  bool IsUnattended() const { return m_unattended || (m_run && m_run->automatic); }

  static bool IsContinuousWanted();  // by the settings: distances keep coming, or make a mean
  void StartContinuous();
  void StopContinuous();
  void TakeOverTracking();       // that somebody else left running
  static void LeaveTracking() {  // it goes on, without this survey
    TPI::InstrumentC::Instance().HandOver([](int) {});
  }
  void SetState(SurveyStateT);
  void ShowKeys() {
    if (m_self && m_active) m_self->UpdateDisplay(m_state);
  }
  GUI::ControllerC* GetController() const { return dynamic_cast<GUI::ControllerC*>(m_self); }
  void TakeCurrent();  // the shown measurement while it belongs to this sight, else the angles of this moment
  bool HasShownDistance() const { return IsShownSightCurrent() && m_self->IsDistanceMeasured(); }
  void KeepSight();                                   // the telescope has what the survey model shows
  bool IsShownDistance(const TPI::MeasDataC&) const;  // also when it was corrected
  bool Tell(int event, int operation);                // false: no list runs, or a hook has ended it
  bool Trigger();                                     // the user has the target in the second face
  void EndTurnByHand();  // he measures, so he has his target, wherever the telescope was to point
  void Finished(int result);

  MeasurementC* m_self;
  Ptr<SurveyModelC> m_model;
  std::unique_ptr<MeasResultsC> m_results;
  SurveyStateT m_state = SS_Ready;
  bool m_active = false, m_distMandatory = true, m_unattended = false;
  bool m_needsStation = false;
  bool m_asksForStation = false;                            // until the user has said that it still holds
  std::optional<ODM::DbDatabaseInfoC> m_jobWithoutStation;  // where the user goes on without one
  bool m_pairOpen = false;                                  // the last store took the first face of a pair
  std::optional<TPI::MeasDataC> m_face1, m_face2, m_mean;
  bool m_tracksForOthers = false;  // a survey beneath goes on with its distances, and a stream with its records
  uint16_t m_taken = 0;            // handle that the survey model has
  TPI::CameraC* m_camera = nullptr;
  OBS::SubjectC m_distProc;

 private:
  static std::array<double, 3> GetReduction();
  static ODM::DbDatabaseInfoC GetJobInfo();
  bool IsSightOfStation() const;    // measured from there, with its corrections, in this job
  bool IsDistanceOutdated() const;  // shown, and of another station or job, or corrected otherwise: it can't be stored
  bool IsShownSightCurrent() const;
  void DropSight();
  void Step();
  void Record();
  void Continue();
  void Done(int result);
  void End(int result);
  RunS TakeRun();  // the list is over, and the instrument free for others
  void MeasureDistance(bool aim);
  void FineAim();
  void Turn(int face);
  void ChangeFace();
  void OnShot(int error);
  void EndWithoutDistance();
  void LoseDistance();
  TPI::InstrumentC::DoneT GetTracked();
  void OnTracked(int error);
  void OnTrackingStopped();
  void EndStep(int error, int source);  // after an error the user may have it repeated
  void WaitForHand(const StringC& request, std::function<bool()> isThere);
  void WaitFor(std::function<bool()> condition, double seconds, std::function<void(bool)> then);
  void OnPoll(int, int);
  void OnConfig(int, int);
  void DropDistance();                                   // it is used up, or none any more
  bool HearResets(const std::function<void()>& during);  // false: no list runs, or `during` has ended it
  void OnLock(int error, int);
  void LeaveSettings();
  TPI::InstrumentC::DoneT Guarded(std::function<void(int)>);  // dropped when the list has ended meanwhile

  std::optional<RunS> m_run;
  ABL::LockActiveMeasSysC m_lock;  // while a list runs the telescope may be turning
  std::optional<TPI::SettingsBeneathC> m_beneath;
  bool m_isListening = false;
  unsigned m_runs = 0;
  int m_trackingError = TPI::ME_Void;  // why no distance comes
  TPI::InstrumentC::ClaimT m_claimForMean;
  bool m_isStoring = false;
  std::function<bool()> m_condition;
  std::function<void(bool)> m_then;
  BSS::ClockTimeT m_deadline{};
  BSS::TimerC m_poll;
  OBS::ObserverC m_onPoll{this, &EngineC::OnPoll}, m_onConfig{this, &EngineC::OnConfig},
      m_onLock{this, &EngineC::OnLock}, m_onReset{[this](int, int) { DropDistance(); }},
      m_onReflector{[this](int id, int type) {
        if (m_self) m_self->OnReflectorChanged(id, type);
      }};
};
}
