#pragma once
#include "map/WPX_Canvas.h"
#include "measure/LockHold.h"
#include "measure/WPX_MeasController.h"
#include "measure/WPX_MeasPages.h"
#include "report/WPX_Sending.h"
#include "results/WPX_Measurements.h"

namespace WPX {
// Watches a set: stores each cycle, compares each prism with its reference, raises alarms and decides what comes next.
// Closes with EC_KEY_CONT when all cycles are done.
class MonitoringMeasController : public MeasController, private GUI::ActivateListenerI {
 public:
  MonitoringMeasController(std::shared_ptr<MonitoringSet>, AppModel&, const RunS&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnTabChange(int newPage, int oldPage) override;
  void OnDistMeasMethodEvent(int event, int operation) override;
  bool RunStationWizard() override;
  void Start() override;
  void Stop() override;

 protected:
  void OnBeginSet() override;
  bool OnPositionMeas(const PositionPtr&, const GMPEx::Point& place) override;
  void OnPositionMeasError(const Position&, int error) override;
  void OnSetCompleted() override;
  GMPEx::Point GetAim(const Position&) const override;
  bool GetDirection(const Position&, double& hz, double& v) const override;
  TPI::MeasConfigC GetMeasConfig(const Position&) const override;
  void UpdateView() override;

 private:
  void OnActivated() override { m_isInFront = true; }
  void OnDeactivated() override { m_isInFront = false; }
  void TakePrisms();  // as the set has them now: their lengths, and the map
  bool CreateCycleRecord();
  bool IsNeighbour(const Position&, const GMPEx::Point& place, double distance) const;
  bool StorePosition(Position&, const GMPEx::Point& place, bool isBlunder);
  void ShiftRemaining(const GMPEx::Point& by);
  PositionResults Calculate(const PositionPtr&, const Measurement&) const;  // as if it had been measured in this cycle
  void TakeResults(const PositionPtr&, const Measurement&);
  void TakeAlarms(const PositionResults&);
  void ShowAlarms();
  bool WriteCycleEnd(int number);
  void Send(bool isInJob);
  void GoOn(int afterSeconds);
  void OnNextSet(int, int);
  bool CanFollow(const Position&) const;
  void Follow(const Position&);

  const std::shared_ptr<MonitoringSet> m_set;
  ODM::DbApplicationRefC m_cycle;
  MeasurementsReader m_history;
  SegmentCalculator m_segments{[this](const Segment& length, const Measurement& a, const Measurement& b) {
    return m_history.FindReferences(*length.A, a, *length.B, b);
  }};
  CycleResultS m_result;           // of this cycle
  std::vector<StringC> m_waiting;  // alarms of former cycles that found no room in the outbox
  struct AlarmBoxS {
    bool IsShown = false;
    std::vector<StringC> Next;
  };
  const std::shared_ptr<AlarmBoxS> m_box = std::make_shared<AlarmBoxS>();  // outlives the run
  CalcsPage* m_calcsPage = nullptr;
  GSV::GeospatialViewCtrlC* m_map = nullptr;
  Canvas m_canvas;
  BSS::ClockTimeT m_lastLive{};
  double m_clockSetBack = 0;  // days, since the last cycle that the job has
  bool m_isInFront = true;
  bool m_isSetupMissed, m_startsAfterSetup = false;  // it comes before the next cycle
  std::optional<TPI::LockHoldC> m_lock;              // the telescope goes with the prism, wherever that is by now
  BSS::TimerC m_nextSet;  // without a break. It does not look at the clock, which may be set back
  OBS::ObserverC m_onNextSet{this, &MonitoringMeasController::OnNextSet};
  OBS::ObserverC m_onScheduler{[this](int, int) { UpdateView(); }};  // the time of the next cycle
};
}
