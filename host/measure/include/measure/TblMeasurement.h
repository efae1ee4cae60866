#pragma once
#include "app/SystemState.h"
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace TBL {
enum SurveyStateT { SS_Ready = 1, SS_Tracking = 2, SS_Averaging = 3 };

enum MeasResultT { MR_Ok = 0, MR_Fail = 1, MR_Aborted = 2 };

// What a measurement consists of, in the order of its list: MeasMethodC.
enum MeasStepT {
  STEP_TurnToFace1 = 1,  // to the direction that the measurement was started with; by hand without motors
  STEP_TurnToFace2 = 2,
  STEP_Measure = 3,        // aims as the settings say and takes a distance; in a continuous mode waits for the next one
  STEP_Record = 5,         // takes the measurement over, then Store()
  STEP_ChangeFace = 6,     // stays on the target
  STEP_TakeFirstFace = 7,  // what is read now; angles alone are enough
  STEP_TakeSecondFace = 8,
  STEP_FineAiming = 9,
  STEP_CheckLevel = 11,
  STEP_Finish = 13,        // the mean of the faces held, when there are both, and the position
  STEP_CheckStation = 16,  // one is in force, if only provisionally
  STEP_CheckAngles = 17,
  STEP_Validate = 18,      // ValidateMeasData()
  STEP_NeedDistance = 19,  // measures when STEP_Measure gave none
  STEP_NeedDistance2 = 20  // the same
};

enum MeasStartFlagT : unsigned { MSF_Null = 0, MSF_SetupReminder = 1 };

class MeasurementC : public ABL::MeasSysControllerI {
 public:
  // destruction stops what runs, without calling hooks
  MeasurementC();
  virtual ~MeasurementC();

  // ---- life
  void SetSurveyModel(Ptr<SurveyModelC>);  // counted; a freshly created model is kept alive by this
  SurveyModelC* GetSurveyModel() const;
  // for AddGuardController
  std::unique_ptr<GUI::ControllerC> CreateMeasStartController(unsigned flags = MSF_SetupReminder);
  // in OnControllerActivated: model takes settings and station in force, state from the instrument,
  // UpdateDisplay
  void ActivateMeasurement();
  // in OnControllerClosed: stops, detaches
  virtual void DeactivateMeasurement(int exitCode, bool bKeepRunning = false);

  // ---- keys; each returns at once
  // HOOK: lay out the keys. Called at every change of state, and by apps. The stake-out adds
  // SetMeasFunctionKeys behind it
  virtual void UpdateDisplay(SurveyStateT);
  virtual bool ExecuteAll();  // distance, then Store()
  // Store() with what is there; true when the request was taken, even if Store() refused
  virtual bool ExecuteStore();
  virtual bool StartDist();               // distance by the EDM mode; false: not ready, nothing started
  virtual void StopMeas();                // end tracking, averaging, a step list; MR_Aborted goes to the finish hook
  virtual void RestartAveraging();        // state 3: throw the collected distances away, go on
  virtual void ContinueAfterAveraging();  // the averaging dialog was left with 2 or 3: end without result
  virtual bool Store();                   // HOOK. The base's own body is the complete standard store

  // ---- hooks around a measurement
  // keep the current measurement as first face; turn when asked and motorised
  virtual bool HandleFirstFaceMeas(bool bTurn);
  virtual bool HandleSecondFaceMeas();
  // mean of the two held faces; false: they do not belong together (message 474)
  virtual bool CreateTwoFaceAverage(bool);
  virtual bool CreateTwoFaceAverageResult(bool);  // the mean becomes the current measurement and position
  virtual bool CheckBeforeMeas();  // before every start; base: CheckSensor(true). False: nothing is measured
  // before a store; base: angles valid, and a distance when one is demanded. No message
  virtual bool ValidateMeasData();
  // after each step: false ends the list. Base: result == 0
  virtual bool ContinueMeas(int result, int doneItem, int nextItem);
  // a step list ended (MeasResultT). Base: FinishMeas on failure
  virtual void OnTargetPointMeasFinished(int result);
  virtual void OnOperationDistEvent(int event, int op);  // base: SetMeasData with the last handle
  // called right after it, with the same values; base: nothing
  virtual void OnDistMeasMethodEvent(int event, int op);
  // after an averaged store; base: nothing, as apps show the controller themselves
  virtual void HandlePointAveraging();
  virtual void OnFineAdjustMeasMethodEvent(int event, int op);  // fine aiming (step 9)
  virtual bool OnReflectorChanged(int id, int arg);
  virtual void OnImageStored(bool bStored);  // a picture was taken

  // ---- for apps, not virtual
  SurveyStateT GetMeasState() const;
  void SetMeasState(SurveyStateT);
  // a distance, turn, list, tracking or averaging runs; ObscuredTarget adds "storing"
  virtual bool IsMeasuring() const;
  void SetDistMandatory(bool);  // default true
  // what SetAutomatic(1) is to a list, for everything this base does: automatic runs of PlumbRay
  void SetUnattended(bool);
  bool IsDistanceMeasured() const;  // the current measurement has a distance
  bool IsPointIdEmpty() const;      // the guard before measuring and storing
  bool PrepareStore();              // true: results may store. Shows its own messages
  void FinishMeas();                // forget held faces and pending data; refresh the display
  // take measurement and position of that handle into the survey model; SE_MeasData, SE_MeasPosition
  void SetMeasData(uint16_t handle);
  // the same from a record (corrected faces, positions computed by the app)
  void SetMeasData(const TPI::MeasDataC&);
  // continuous modes inside a step list: wait that long for a distance (5000), 0 = default
  void SetDistTimeout(int ms);
  bool StartMeas(const class MeasMethodC&, double hz = 0, double v = 0, bool bTellErrors = true);
  bool StartMeas(const MeasMethodC&, const TPI::MeasConfigC&);  // settings first, kept afterwards

  bool MeasTargetPoint(const MeasMethodC& m, double hz, double v, bool b) { return StartMeas(m, hz, v, b); }

  // The direction to the target, aimed at finely when the settings say so. It belongs to a station: no point is stored,
  // and Store() isn't called. Ends in OnTargetPointMeasFinished.
  bool MeasureDirection();

  bool StartTwoFaceMeas(int trigger, int first, int end);
  bool IsWaitingForSecondFaceMeasTrigger() const;
  bool TriggerSecondFace();
  bool IsTwoFaceMeasRunning() const;
  bool IsFirstFaceMeasured() const;
  bool TogglePointIdMode();
  MeasResultsC* GetMeasResults();
  void SetMeasResults(std::unique_ptr<MeasResultsC>);
  // created on first use, kind 4
  ABL::IdGeneratorC* GetIdGenerator();
  void SetIdGenerator(std::unique_ptr<ABL::IdGeneratorC>);
  // record in the measuring job, own transaction
  ODM::DbApplicationRefC CreateApplication(const StringC& name, int kind, int appId, int version);
  // controller 150 on the survey model: the point editor, for the point stored last
  std::unique_ptr<GUI::ControllerC> CreatePntAverageController(ODM::DbDatabaseC*);
  OBS::SubjectC& GetDistProcSubject();  // distance events for outside listeners
  // into the measuring job; false: no such camera. Ends with OnImageStored, then OnTargetPointMeasFinished
  bool TakePicture(CFA::CameraT);
  void AttachCamera(TPI::CameraC*);  // from now on each stored point gets a picture of its own
  // TPS active, connected, level; true = can measure; bTell: shows why not
  static bool CheckSensor(bool bTell);

 private:
  friend class ContinuousMeasurementCrossApps;
  class EngineC;
  std::shared_ptr<EngineC> m_engine;
};
}

namespace TBL {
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

// the list of steps; a plain value
class MeasMethodC {
 public:
  using MeasItemT = int;

  MeasMethodC() = default;

  MeasMethodC(std::initializer_list<int> items) : m_items(items) {}

  void Add(int item);  // MeasStepT
  void Clear();
  bool IsEmpty() const;
  void SetLeadItem(int item);  // a step done before the list only when not locked on the target
  // 1: nobody stands at the instrument: never wait for aiming by hand, never ask. An id that exists gets
  // one more measurement
  void SetAutomatic(int);
  void SetMeasOnly(bool);  // true: step 5 takes the measurement over and does not call Store()
  // positioning of the automatic stake-outs
  void SetFlags(bool stopTracking, bool keepTracking, bool waitForDist);

 private:
  friend class MeasurementC;
  std::vector<int> m_items;
  int m_leadItem = 0;
  bool m_automatic = false, m_measOnly = false, m_stopTracking = false, m_keepTracking = false, m_waitForDist = false;
};
}
