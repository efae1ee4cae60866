#pragma once
#include "app/SystemState.h"
#include "base/Std.h"
#include "gui/Controller.h"
#include "measure/MeasResults.h"

namespace GBL {
enum SurveyStateT { SS_Ready = 1, SS_Measuring = 2, SS_Measured = 3 };  // 3: occupation ended, point not stored yet

enum MeasStartFlagT : unsigned { MSF_Null = 0 };

class MeasurementC : public ABL::MeasSysControllerI {
 public:
  // destruction stops what runs, without calling hooks
  MeasurementC();
  ~MeasurementC() override;
  void SetSurveyModel(Ptr<SurveyModelC>);
  SurveyModelC* GetSurveyModel() const;
  // passes when a receiver is there and GNSS is active
  std::unique_ptr<GUI::ControllerC> CreateMeasStartController(unsigned = MSF_Null);
  void ActivateMeasurement();  // positions flow from here on; UpdateDisplay
  virtual void DeactivateMeasurement(int exitCode = 0);

  virtual bool StartOccupation();  // F1, state 1 → 2; false without a position or with an empty point id
  virtual bool StopOccupation();   // F1, state 2 → 3: position = mean of the epochs, weighted by quality
  virtual bool Store();            // HOOK; F1 in state 3. The base's body is the standard store, then state 1
  // HOOK after an averaged store (one app: CheckAveraging); base: shows the averaging controller
  virtual void HandlePointAveraging();
  // HOOK for each epoch, occupying or not; base: survey model, SE_MeasPosition
  virtual void OnPositionUpdate(int event, int arg);
  // HOOK (Dader): pulse on the event input. Comes with the next epoch; while it runs, the survey model
  // holds the position interpolated to the pulse, so a Store() in it stores that one. Base: nothing
  virtual void OnEventReceived(int kind, int channel);
  virtual void UpdateDisplay(SurveyStateT);  // HOOK: F1 is 5776, 5203, 5124 in states 1, 2, 3

  bool AbortOccupation();           // = CancelMeasuring(); drop the epochs, state unchanged: callers then set 1
  void SetMeasState(SurveyStateT);  // "reset with true", "state hand-over 1"
  SurveyStateT GetMeasState() const;
  bool HandleEndSurvey();
  bool IsPointIdEmpty() const;
  bool PrepareStore();
  void SetUnattended(bool);  // nothing is asked: an id that exists gets one more measurement
  bool TogglePointIdMode();
  class KeyHandlerC* GetKeyHandler();
  ABL::MeasResultsC* GetMeasResults();
  ABL::IdGeneratorC* GetIdGenerator();
  void SetIdGenerator(std::unique_ptr<ABL::IdGeneratorC>);
  ODM::DbApplicationRefC CreateApplication(const StringC& name, int kind, int appId, int version);  // kind 3
  std::unique_ptr<GUI::ControllerC> CreatePntAverageController(ODM::DbDatabaseC*);

 private:
  class EngineC;
  std::shared_ptr<EngineC> m_engine;
};

// the SHIFT+F3 object: connects and disconnects the real-time correction link
class KeyHandlerC {
 public:
  // index 8
  void SetKey(int index, GUI::FunctionKeyI*);
  void Init();
  void Enable(bool);
  // apps: IsOn() ? SwitchOff() : SwitchOn()
  bool IsOn() const;
  void SwitchOff();
  void SwitchOn();

 private:
  int m_key = 8;
  GUI::FunctionKeyI* m_owner = nullptr;
  bool m_enabled = true;
};
}
