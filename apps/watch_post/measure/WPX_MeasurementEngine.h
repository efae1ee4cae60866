#pragma once
#include "gui/Controller.h"
#include "remote/WPX_RunReporter.h"

namespace WPX {
class AppModel;

// Measures set after set. Every call returns at once.
class MeasurementEngineI {
 public:
  // Paused: also between two cycles. WaitingUser: for somebody to aim at a prism.
  enum StateT { S_Idle = 0, S_Stoped = 1, S_Measuring = 2, S_Paused = 3, S_WaitingUser = 4 };
  // Value: the state, the number of the cycle, or the index of the position.
  enum EventT { EE_State = 1, EE_BeginSet = 2, EE_SetCompleted = 3, EE_Measured = 4, EE_Error = 5, EE_Stored = 6 };

  static bool IsOn(int state) { return state != S_Idle && state != S_Stoped; }

  virtual ~MeasurementEngineI();
  virtual StateT GetState() const = 0;
  virtual OBS::SubjectC& GetEngineSubject() = 0;
  virtual void Start() = 0;  // a new cycle, from the first position on
  virtual void Stop() = 0;
  virtual void Pause() = 0;
  virtual void Resume() = 0;
  virtual void SkipPosition() = 0;      // nothing runs: no effect
  virtual void FinishSet() = 0;         // ends the waiting for the user and the cycle with it
  virtual bool RunStationWizard() = 0;  // false: a cycle runs; ask again
  virtual void StopAndClose(int exitCode) = 0;
};

// How the automatic setup closes, beside GUI::ExitCodeT.
enum ExitCodeT {
  EC_ResectionFirst = 1000,
  EC_ResectionDone = 1003,
  EC_ResectionError = 1004,
  EC_ResectionCancelled = 1005
};

struct RunS {
  bool StartNow = false;
  bool ChecksFirst = false;  // whether the instrument stands ready. Its boxes wait for somebody who is there
};

// Of the app model's sets. They tell its reporter what they do.
std::unique_ptr<GUI::ControllerC> CreateMonitoringMeas(AppModel&, const RunS&);
std::unique_ptr<GUI::ControllerC> CreateResectionMeas(AppModel&, const RunS&);
}
