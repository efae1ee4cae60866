#pragma once
#include "base/Std.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "measure/TblMeasurement.h"

namespace TBLEx {
// Turns to a point, measures there and turns again, until the spot that it hits fits.
class AimLoopC : private GUI::ActivateListenerI {
 public:
  // Missed: all attempts are used up. Stopped: by Stop, or because the screen closed or was covered, between two
  // points, too.
  enum ResultT { OnTarget = 0, Missed = 1, Failed = 2, Stopped = 3 };

  struct StepsT {
    // Where to aim. Attempt 0: by the design; then with the last measurement. False: Missed.
    std::function<bool(int attempt, SDI::PositionC&)> Target;
    // Asked after each distance: the app's limits.
    std::function<bool()> IsOnTarget;
    // Called from the queue: it may aim at the next point, store, or end the run.
    std::function<void(ResultT)> Ended;
  };

  AimLoopC(TBL::MeasurementC&, StepsT);
  ~AimLoopC() override;
  // For one or more points: keeps the settings, switches the laser pointer on and is quiet about errors. surface:
  // without reflector, reflector height 0.
  bool Begin(bool surface);
  // One point. measure off: only turns. fromHere: first measures where the telescope points. False: no direction, or
  // busy.
  bool Aim(int attempts, bool measure = true, bool fromHere = false);
  void Stop();
  // Puts settings, laser pointer and errors back. Closing the controller and the destructor do it too.
  void End();
  bool IsRunning() const;
  int GetAttempt() const;
  // The first line of the app's OnTargetPointMeasFinished. True: it was the loop's.
  bool OnFinished(int result);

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
