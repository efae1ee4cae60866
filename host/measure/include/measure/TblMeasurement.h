#pragma once
#include "app/SystemState.h"
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace TBL {
// A single distance stays in SS_Ready: only what goes on by itself is a state.
enum SurveyStateT {
  SS_Ready = 1,
  SS_Tracking = 2,  // distances keep coming; F1 stores without stopping
  SS_Averaging = 3  // they are collected into a mean
};

enum MeasResultT { MR_Ok = 0, MR_Fail = 1, MR_Aborted = 2 };

// The steps of a MeasMethodC.
enum MeasStepT {
  STEP_TurnToFace1 = 1,    // to the direction that StartMeas got; the user turns an instrument without motors
  STEP_TurnToFace2 = 2,    // the same direction, seen in the other face
  STEP_Measure = 3,        // aims as the settings say, then a distance; in a continuous mode: waits for the next one
  STEP_Record = 5,         // takes the measurement over, then Store()
  STEP_ChangeFace = 6,     // stays on the target
  STEP_TakeFirstFace = 7,  // holds the measurement; angles are enough
  STEP_TakeSecondFace = 8,
  STEP_FineAiming = 9,
  STEP_CheckLevel = 11,     // the instrument is level within its range
  STEP_Finish = 13,         // the mean of the held faces, when there are both
  STEP_CheckStation = 16,   // one is in force, if only that of an instrument before its first setup
  STEP_CheckAngles = 17,    // both are there
  STEP_Validate = 18,       // ValidateMeasData()
  STEP_NeedDistance = 19,   // measures when STEP_Measure gave none
  STEP_NeedDistance2 = 20,  // the same
};

enum MeasStartFlagT : unsigned {
  MSF_Null = 0,
  MSF_SetupReminder = 1  // asks for a station when there is none, or one of another job
};

// Measures for a screen. An app's controller inherits it beside its GUI class, or takes both from MeasuringT below.
//
// A point is measured and stored in this order; an app replaces Store() and repeats the steps that it needs:
//   1. a key, or the step STEP_Record, calls Store(): the measurement stands in the survey model
//   2. the app's own checks; ValidateMeasData(), else message 261
//   3. PrepareStore(): the point id is there and may be used. With both faces wanted, the first of a pair ends here
//   4. GetMeasResults()->SetTime(), then Store() of the results: writes what the survey model holds at this moment
//   5. the app's records on GetTechPointRef() and GetPointResultRef(); Finish() of the results
//   6. TPI::Sensor()->ResetDistance(), unless distances keep coming: the next point needs a new one
//   7. FinishMeas(), GenerateNextPointIdAfterStore()
//
// A distance belongs to the survey model that it was measured for, to the station and its scale, and to the direction.
// Turned away, a store takes the angles of this moment and has no distance.
class MeasurementC : public ABL::MeasSysControllerI {
 public:
  MeasurementC();
  virtual ~MeasurementC();  // stops what runs; no hook is called

  // ---- Life

  void SetSurveyModel(Ptr<SurveyModelC>);
  SurveyModelC* GetSurveyModel() const;
  // For AddGuardController: lets the screen open when the instrument can measure, else says why not.
  std::unique_ptr<GUI::ControllerC> CreateMeasStartController(unsigned flags = MSF_SetupReminder);
  // In OnControllerActivated: takes the instrument, with its settings, its station, and a tracking that runs.
  void ActivateMeasurement();
  // In OnControllerClosed: stops and gives the instrument back to the screen beneath.
  virtual void DeactivateMeasurement(int exitCode, bool bKeepRunning = false);

  // ---- What the keys do; each returns at once

  virtual bool ExecuteAll();              // distance, then Store()
  virtual bool ExecuteStore();            // Store() with what is there. True: taken on, even if Store() refuses
  virtual bool StartDist();               // a distance, or continuous ones, as the settings say. False: not ready
  virtual void StopMeas();                // whatever runs; OnTargetPointMeasFinished gets MR_Aborted
  virtual void RestartAveraging();        // without the distances so far
  virtual void ContinueAfterAveraging();  // ends the averaging without a result

  // ---- Hooks: keys and store

  // Lays out the keys, at each change of state.
  virtual void UpdateDisplay(SurveyStateT);
  // The base's own body is the complete store.
  virtual bool Store();
  // Before every start. False: nothing is measured. Base: CheckSensor(true), and whether the station still holds.
  virtual bool CheckBeforeMeas();
  // Before a store, without a message. Base: both angles, and a distance when one is demanded.
  virtual bool ValidateMeasData();
  // After the store of a point that was measured before. Base: nothing.
  virtual void HandlePointAveraging();

  // ---- Hooks: while something is measured

  // After each step (MeasStepT). False ends the list. Base: result == 0.
  virtual bool ContinueMeas(int result, int doneItem, int nextItem);
  // The list has ended (MeasResultT); comes after Store() has returned, and the next one may be started here. Base:
  // FinishMeas() on failure.
  virtual void OnTargetPointMeasFinished(int result);
  // ABL::OperationEventT of 1 a distance, 2 fine aiming, 3 a search or locking in. The start comes before the distance
  // meter works: settings can still change. Base: takes the measurement over.
  virtual void OnOperationDistEvent(int event, int op);
  virtual void OnDistMeasMethodEvent(int event, int op);  // right after it, with the same values. Base: nothing
  virtual void OnFineAdjustMeasMethodEvent(int event, int op);
  virtual bool OnReflectorChanged(int id, int type);
  virtual void OnDistanceGone();             // it failed, or in front another station or scale was set. Base: nothing
  virtual void OnImageStored(bool bStored);  // TakePicture has ended

  // ---- Hooks: both faces

  // Holds the current measurement as first face, and turns when asked and motorised.
  virtual bool HandleFirstFaceMeas(bool bTurn);
  virtual bool HandleSecondFaceMeas();
  // The mean of the held faces. False: they do not belong together, message 474.
  virtual bool CreateTwoFaceAverage(bool);
  virtual bool CreateTwoFaceAverageResult(bool);  // it becomes the current measurement

  // ---- State

  SurveyStateT GetMeasState() const;
  void SetMeasState(SurveyStateT);
  // A distance, a turn, a list, or continuous measuring runs.
  virtual bool IsMeasuring() const;
  bool IsSightComing() const;       // a turn, a distance or a list runs, and the user has been told
  bool IsDistanceMeasured() const;  // the current measurement has one
  bool IsPointIdEmpty() const;      // then the user has been told
  void SetDistMandatory(bool);      // at first it is
  // Nobody stands at the instrument: nothing is asked, and no message waits.
  void SetUnattended(bool);
  // The call reads and changes what this one measures with, also beneath another app.
  void UseSettings(const std::function<void()>& call);

  // ---- The current measurement

  // Takes over what has that handle. Position and observers follow.
  void SetMeasData(uint16_t handle);
  void SetMeasData(const TPI::MeasDataC&);  // a computed one
  void FinishMeas();                        // forgets held faces

  // ---- Lists of steps. False: not ready, or one runs. They end in OnTargetPointMeasFinished

  // Hz and v count for the steps that turn.
  bool StartMeas(const class MeasMethodC&, double hz = 0, double v = 0, bool bTellErrors = true);
  bool StartMeas(const MeasMethodC&, const TPI::MeasConfigC&);  // these settings stay

  bool MeasTargetPoint(const MeasMethodC& m, double hz, double v, bool b) { return StartMeas(m, hz, v, b); }

  // The direction to the target, aimed at finely when the settings say so. It belongs to a station: no point is stored,
  // and Store() isn't called.
  bool MeasureDirection();

  enum TurnT { TURN_ByItself = 1, TURN_AtTrigger = 2 /* waits for TriggerSecondFace() */ };
  enum FirstFaceT { FIRST_Measure = 1, FIRST_TakeShown = 2 };
  enum FaceMeanT { MEAN_ByApp = 0, MEAN_Show = 1 /* it becomes the current measurement */, MEAN_Store = 2 };
  // Not while distances keep coming.
  bool StartTwoFaceMeas(TurnT, FirstFaceT, FaceMeanT);
  bool IsFirstFaceMeasured() const;
  bool IsMeasuringPoint() const;  // one that is to be stored, in one face or two
  bool IsWaitingForSecondFaceMeasTrigger() const;
  bool TriggerSecondFace();

  // ---- Storing

  bool PrepareStore();  // true: the results may store. Shows its own messages
  MeasResultsC* GetMeasResults();
  ABL::IdGeneratorC* GetIdGenerator();  // of measured points
  virtual bool TogglePointIdMode();
  // A record in the measuring job, in a transaction of its own.
  ODM::DbApplicationRefC CreateApplication(const StringC& name, int kind, int appId, int version);
  // The editor for the measurements of the point stored last.
  std::unique_ptr<GUI::ControllerC> CreatePntAverageController(ODM::DbDatabaseC*);

  // ---- Pictures

  // Into the measuring job. False: no such camera. Ends with OnImageStored, then OnTargetPointMeasFinished.
  bool TakePicture(CFA::CameraT);
  void AttachCamera(TPI::CameraC*);  // from now on each stored point gets a picture of its own

  OBS::SubjectC& GetDistProcSubject();  // the events of OnOperationDistEvent, for others
  // The total station is the active instrument, connected and level. bTell: shows why not.
  static bool CheckSensor(bool bTell);

 private:
  friend class ContinuousMeasurementCrossApps;
  class EngineC;
  std::shared_ptr<EngineC> m_engine;
};

// A screen that measures. It has the instrument while it is open, and Escape ends a measurement before it closes.
template <class ControllerT>
class MeasuringT : public ControllerT, public MeasurementC {
 public:
  using ControllerT::ControllerT;

  void OnControllerActivated() override {
    ControllerT::OnControllerActivated();
    ActivateMeasurement();
  }

  void OnControllerClosed(int result) override {
    DeactivateMeasurement(result);
    ControllerT::OnControllerClosed(result);
  }

  bool ConfirmClose(bool esc) override {
    if (!esc || !IsMeasuring()) return ControllerT::ConfirmClose(esc);
    StopMeas();
    return false;
  }
};

// What is done, step by step. A plain value.
class MeasMethodC {
 public:
  using MeasItemT = int;

  MeasMethodC() = default;

  MeasMethodC(std::initializer_list<int> items) : m_items(items) {}

  void Add(int item);  // MeasStepT
  void Clear();
  bool IsEmpty() const;
  // 1: nobody stands at the instrument. Nothing waits for a hand, nothing is asked, and an id that exists gets one more
  // measurement.
  void SetAutomatic(int);
  // STEP_Record takes the measurement over and doesn't call Store(): for stations.
  void SetMeasOnly(bool);

 private:
  friend class MeasurementC;
  std::vector<int> m_items;
  bool m_automatic = false, m_measOnly = false;
};
}
