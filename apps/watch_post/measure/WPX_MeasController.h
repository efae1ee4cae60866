#pragma once
#include "base/Clock.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "gui/Unattended.h"
#include "measure/TblMeasurement.h"
#include "measure/WPX_MeasurementEngine.h"
#include "model/WPX_AppModel.h"

namespace WPX {
// Measures the positions of a set one after the other, in one turn of the instrument. What a cycle means is up to the
// derived class.
//
// It goes on whatever happens: a position that fails is reported and passed over, and no box waits for an answer.
class MeasController : public GUI::TabbedControllerC, public TBL::MeasurementC, public MeasurementEngineI {
 public:
  ~MeasController() override;
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF5Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool Store() override;
  void OnTargetPointMeasFinished(int result) override;
  void OnDistMeasMethodEvent(int event, int operation) override;

  // ---- The engine

  StateT GetState() const override { return m_state; }
  OBS::SubjectC& GetEngineSubject() override { return m_events; }
  void Start() override;
  void Stop() override;
  void Pause() override;
  void Resume() override;
  void SkipPosition() override;
  void FinishSet() override;
  bool RunStationWizard() override { return false; }
  void StopAndClose(int exitCode) override;

  // ---- For the pages

  const PositionSet& GetSet() const { return *m_set; }
  PositionPtr GetCurrent() const;  // null: nothing is to be measured
  PositionPtr GetNext() const;     // between two cycles: the first of the next one
  StringC GetProgress() const;     // "2 of 3"
  int GetCycle() const;            // between two cycles: the one that has ended

 protected:
  MeasController(std::shared_ptr<PositionSet>, AppModel&, const RunS&);

  // ---- Hooks of a cycle

  virtual void OnBeginSet() = 0;
  // The place that was measured is in the survey model. False: it does not count.
  virtual bool OnPositionMeas(const PositionPtr&, const GMPEx::Point& place) = 0;
  virtual void OnPositionMeasError(const Position&, int error) = 0;
  virtual void OnSetCompleted() = 0;
  virtual GMPEx::Point GetAim(const Position&) const;                       // where it is expected
  virtual bool GetDirection(const Position&, double& hz, double& v) const;  // to aim in, as face 1 reads it
  virtual TPI::MeasConfigC GetMeasConfig(const Position& position) const { return position.MeasConfig; }
  virtual void UpdateView();

  // Everything that an outside listener hears of a measurement but the name and the status.
  void Report(const Position&, int status) const;
  void SetState(StateT);
  bool IsInstrumentLost() const { return m_isInstrumentLost; }  // the cycle ended early, or could not aim at anything
  AppModel& GetAppModel() const { return *m_appModel; }
  RunReporterI* GetReporter() const { return m_appModel->GetReporter(); }
  // The positions that are still to come in this cycle.
  std::span<const PositionPtr> GetRemaining() const;

 private:
  class ErrorHandlerC : public TBLEx::MeasErrorHandlerC {
   public:
    explicit ErrorHandlerC(MeasController& run) : MeasErrorHandlerC(&run), m_run(run) {}
    int HandleMeasError(int error, int source, int detail) override;

   private:
    const MeasController& m_run;
  };
  void OrderPositions();
  void MeasureCurrent();
  void StartSight();
  void MeasureNext();
  void CompleteSet();
  void OnFailure();
  void OnNobodyMeasured(int, int);
  void OnInstrumentLost(int error);
  void WaitForUser();
  void StopThen(std::function<void()> next);  // what is being measured ends first
  bool Ask();
  void ShowKeys();
  bool IsByHand() const;
  bool TakeFace();
  int GetMessageTime() const;  // for m_errors

  const std::shared_ptr<PositionSet> m_set;
  const Ptr<AppModel> m_appModel;
  RunS m_run;
  StateT m_state = S_Idle;
  OBS::SubjectC m_events;
  std::vector<PositionPtr> m_order;
  size_t m_index = 0;
  bool m_isSetOpen = false, m_isInstrumentLost = false, m_isStoreFault = false, m_isSearched = false;
  int m_retries = 0, m_firstFace = 0;
  std::function<void()> m_afterStop;  // null: nothing is being stopped
  std::optional<GUI::UnattendedC> m_unattended;
  std::shared_ptr<void> m_schedulerLock;
  ErrorHandlerC m_errors{*this};
  TBLEx::OwnSightsC m_sights{TBLEx::MeasConfigGuardC::Measuring};
  TBLEx::MeasKeysC m_keys;
  BSS::TimerC m_patience;  // with who has let a prism be searched
  OBS::ObserverC m_onPatience{this, &MeasController::OnNobodyMeasured};
};
}
