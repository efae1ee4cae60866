#pragma once
#include "base/Std.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "measure/TblMeasurement.h"

namespace TBLEx {
// turns to a point, measures there, turns again until the spot hit fits
class AimLoopC : private GUI::ActivateListenerI {
 public:
  // attempts used up; measurement failed; Stop or closing
  enum ResultT { OnTarget = 0, Missed = 1, Failed = 2, Stopped = 3 };

  struct StepsT {
    // where to aim. 0: from the design; then with the last measurement. False: Missed
    std::function<bool(int attempt, SDI::PositionC&)> Target;
    std::function<bool()> IsOnTarget;  // after each distance; the app's limits
    // from the queue: may aim at the next point, store, or end the run
    std::function<void(ResultT)> Ended;
  };

  AimLoopC(TBL::MeasurementC&, StepsT);
  ~AimLoopC() override;
  // a run of one or more points: keeps the settings, laser pointer on, errors quiet. `surface`:
  // reflectorless, reflector height 0
  bool Begin(bool surface);
  // one point. measure off: only turn. fromHere: first measure where the telescope points. False: no
  // direction, or busy
  bool Aim(int attempts, bool measure = true, bool fromHere = false);
  // End puts settings, laser pointer and errors back; closing the controller and the destructor do it too
  void Stop();
  void End();
  bool IsRunning() const;
  int GetAttempt() const;
  bool OnFinished(int result);  // first line of the app's OnTargetPointMeasFinished; true: it was the loop's

 private:
  void OnActivated() override {}

  void OnDeactivated() override;
  bool StartAim();
  bool StartList(std::initializer_list<int> steps, double hz, double v);
  void Judge();
  void Report(ResultT);
  void Post(std::function<void()>);
  TBL::MeasurementC& m_measurement;
  StepsT m_steps;
  MeasConfigGuardC m_settings;
  MeasErrorHandlerC m_errors;
  int m_attempt = 0, m_attempts = 0;
  bool m_isOpen = false, m_isRunning = false, m_measures = true;
  unsigned m_run = 0;
  const std::shared_ptr<char> m_alive = std::make_shared<char>();
};
}
