#pragma once
#include "app/SystemState.h"
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace GBL {
enum SurveyStateT {
  SS_Ready = 1,
  SS_Measuring = 2,  // the point is occupied
  SS_Measured = 3    // occupied, not stored yet
};

enum MeasStartFlagT : unsigned { MSF_Null = 0 };

// Measures with the GNSS receiver for a screen. An app's controller inherits it beside its GUI class.
class MeasurementC : public ABL::MeasSysControllerI {
 public:
  MeasurementC();
  ~MeasurementC() override;  // stops what runs; no hook is called

  // ---- Life

  void SetSurveyModel(Ptr<SurveyModelC>);
  SurveyModelC* GetSurveyModel() const;
  // For AddGuardController: lets the screen open when there is a receiver, and it is the active instrument.
  std::unique_ptr<GUI::ControllerC> CreateMeasStartController(unsigned = MSF_Null);
  void ActivateMeasurement();                            // in OnControllerActivated: positions come from here on
  virtual void DeactivateMeasurement(int exitCode = 0);  // in OnControllerClosed

  // ---- What F1 does, state by state

  virtual bool StartOccupation();  // false without a position or a point id
  virtual bool StopOccupation();   // the mean of the epochs, weighted by their quality
  virtual bool Store();            // hook: the base's own body is the complete store

  // ---- Hooks

  virtual void UpdateDisplay(SurveyStateT);  // lays out the keys, at each change of state
  // Each epoch, occupying or not. Base: the survey model gets it.
  virtual void OnPositionUpdate(int event, int arg);
  // A pulse on an event input. Meanwhile the survey model has the position at the pulse: Store() stores that one. Base:
  // nothing.
  virtual void OnEventReceived(int kind, int channel);
  // After the store of a point that was measured before. Base: the editor of its measurements.
  virtual void HandlePointAveraging();

  // ---- State

  SurveyStateT GetMeasState() const;
  void SetMeasState(SurveyStateT);
  bool AbortOccupation();  // drops the epochs; the state stays
  bool HandleEndSurvey();
  bool IsPointIdEmpty() const;  // then the user has been told
  void SetUnattended(bool);     // nothing is asked: an id that exists gets one more measurement

  // ---- Storing

  bool PrepareStore();  // true: the results may store. Shows its own messages
  ABL::MeasResultsC* GetMeasResults();
  ABL::IdGeneratorC* GetIdGenerator();
  virtual bool TogglePointIdMode();
  // A record in the measuring job, in a transaction of its own.
  ODM::DbApplicationRefC CreateApplication(const StringC& name, int kind, int appId, int version);
  // The editor for the measurements of the point stored last.
  std::unique_ptr<GUI::ControllerC> CreatePntAverageController(ODM::DbDatabaseC*);
  class KeyHandlerC* GetKeyHandler();

 private:
  class EngineC;
  std::shared_ptr<EngineC> m_engine;
};

// The key that connects the corrections and disconnects them: SHIFT F3, unless an app gives it another place.
class KeyHandlerC {
 public:
  void SetKey(int index, GUI::FunctionKeyI*);
  void Init();
  void Enable(bool);
  bool IsOn() const;
  void SwitchOff();
  void SwitchOn();

 private:
  int m_key = 8;
  GUI::FunctionKeyI* m_owner = nullptr;
  bool m_enabled = true;
};
}
