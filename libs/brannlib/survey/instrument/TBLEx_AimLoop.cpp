#include "brannlib/survey/instrument/TBLEx_AimLoop.h"

#include "base/Queue.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"

namespace TBLEx {
namespace {
// Where a height is missing: as high above the station as the last spot.
bool LevelWithLastSpot(const TPI::MeasDataC& spot, SDI::PositionC target, double& v) {
  TPI::InstrumentSetupC station;
  if (!station.Get() || !(spot.GetValidFlags() & TPI::MeasDataC::V_HeightDiff)) return false;
  SDI::PositionC ground = station.GetStationPosition();
  ground.SetCoordinates({ground.GetOrd1(), ground.GetOrd2(), 0});
  station.SetStationPosition(ground);
  target.SetCoordinates({target.GetOrd1(), target.GetOrd2(), spot.GetHeightDiff()});
  double hz;
  return DirectionToPoint(target, spot.GetReflectorHeight(), station, hz, v) && !std::isnan(v);
}
}

AimLoopC::AimLoopC(TBL::MeasurementC& measurement, StepsT steps)
    : m_measurement(measurement), m_steps(std::move(steps)) {
  m_errors.IgnoreSources({1, 2, 3, 4, 5});
}
AimLoopC::~AimLoopC() {
  m_isRunning = false;  // the measurement stops by itself; its hooks must not run any more
  End();
}

bool AimLoopC::IsRunning() const { return m_isRunning; }
int AimLoopC::GetAttempt() const { return m_attempt; }

bool AimLoopC::Begin(bool surface) {
  if (m_isOpen) return true;
  TPI::MeasConfigC config;
  if (!config.Get()) return false;
  m_settings.Keep();
  if (surface) {
    config.SetEDMKind(TPI::MeasDataC::EK_RL);
    config.SetReflectorHeight(0);
    if (!config.Activate()) {
      m_settings.Restore();
      return false;
    }
  }
  if (auto* screen = dynamic_cast<GUI::ControllerC*>(&m_measurement)) screen->AddActivateListener(*this);
  TPI::Sensor()->ActivateLaserPointer();
  m_errors.Activate();
  m_isOpen = true;
  return true;
}

bool AimLoopC::Aim(int attempts, bool measure, bool fromHere) {
  if (!m_isOpen || m_isRunning || attempts < 1) return false;
  m_attempt = 0;
  m_attempts = attempts;
  m_measures = measure;
  ++m_run;
  m_isRunning = true;
  m_isRunning = fromHere && measure ? StartList({TBL::STEP_Measure, TBL::STEP_NeedDistance}, 0, 0) : StartAim();
  return m_isRunning;
}

// False: nowhere to turn to, or the instrument is busy.
bool AimLoopC::StartAim() {
  SDI::PositionC target;
  TPI::MeasConfigC config;
  double hz, v, unused;
  if (!m_steps.Target(m_attempt, target) || !config.Get() ||
      !DirectionToPoint(target, config.GetReflectorHeight(), hz, v))
    return false;
  const TPI::MeasDataC& spot = m_measurement.GetSurveyModel()->GetMeasData();
  if (std::isnan(v) && !(m_attempt > 0 && LevelWithLastSpot(spot, target, v))) {
    if (!TPI::Sensor()->GetAngles(unused, v)) return false;
    TPI::SensorC::ConvertToFace(1, unused, v);
  }
  return m_measures ? StartList({TBL::STEP_TurnToFace1, TBL::STEP_Measure, TBL::STEP_NeedDistance}, hz, v)
                    : StartList({TBL::STEP_TurnToFace1}, hz, v);
}

bool AimLoopC::StartList(std::initializer_list<int> steps, double hz, double v) {
  return m_measurement.StartMeas(steps, hz, v, false);
}

bool AimLoopC::OnFinished(int result) {
  if (!m_isRunning) return false;
  if (result == TBL::MR_Aborted)
    Report(Stopped);
  else if (result != TBL::MR_Ok)
    Report(Failed);
  else if (!m_measures)
    Report(OnTarget);
  else
    Judge();
  return true;
}

void AimLoopC::Judge() {
  if (m_steps.IsOnTarget()) return Report(OnTarget);
  if (++m_attempt >= m_attempts) return Report(Missed);
  Post([this] {
    if (m_isRunning && !StartAim()) Report(Missed);
  });
}

void AimLoopC::Report(ResultT result) {
  m_isRunning = false;
  Post([this, result] {
    if (m_steps.Ended) m_steps.Ended(result);
  });
}

// Dropped when the loop is gone by then, or aims at another point.
void AimLoopC::Post(std::function<void()> work) {
  BSS::EventQueueC::Ui().Post([this, run = m_run, alive = std::weak_ptr(m_alive), work = std::move(work)] {
    if (!alive.expired() && run == m_run) work();
  });
}

void AimLoopC::Stop() {
  if (!m_isRunning) return;
  if (m_measurement.IsMeasuring())
    m_measurement.StopMeas();  // reports that it ended
  else
    Report(Stopped);
}

void AimLoopC::End() {
  if (!m_isOpen) return;
  m_isOpen = false;
  if (std::exchange(m_isRunning, false)) m_measurement.StopMeas();
  m_errors.Deactivate();
  TPI::Sensor()->DeactivateLaserPointer();
  m_settings.Restore();
}

void AimLoopC::OnDeactivated() {
  if (!m_isOpen) return;
  End();
  Report(Stopped);
}
}
