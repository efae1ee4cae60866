#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"

namespace ATH {
// The answer of MeasurePlumbmetryC.
class PlumbmetryMsgT {
 public:
  PlumbmetryMsgT(double height, uint16_t error) : m_height(height), m_error(error) {}

  int GetHeight(double& height) const;  // CPI::RC_OK; without one the height stays as it was

  // 0 none, 252 unreliable, 253 not level, 255 to 258 the ground mark is hard to measure to, 274 anything else.
  uint16_t GetErrorCode() const { return m_error; }

 private:
  double m_height;
  uint16_t m_error;
};
}

namespace TBL {
// ---- Screens that turn the telescope. They close with EC_KEY_CONT when it worked, else with EC_KEY_ESC; the back key
// ends the motion. They run alone in a GUI::SingleControllerAppC too.

class MotionControllerC : public GUI::ControllerC {
 public:
  MotionControllerC();
  ~MotionControllerC() override;
  void OnControllerActivated() override;
  bool ConfirmClose(bool esc) override;
  void OnControllerClosed(int result) override;

 protected:
  virtual bool StartMotion() = 0;  // false: cannot start, closes as failed
  // TPI::MeasErrorT. Base: asks the error handlers, tries again or closes.
  virtual void OnMotionEnded(int error);
  virtual unsigned GetPageText() const = 0;  // what the user reads meanwhile
  std::function<void(int)> Ended();          // for the instrument; harmless when the controller is gone
  GUI::TextCtrlC* GetPage();
  bool m_moving = false;

 private:
  std::shared_ptr<bool> m_alive;
  GUI::TextCtrlC* m_text = nullptr;
};

// Turns to a direction. It can be activated again.
class PositTelescopeControllerC : public MotionControllerC {
 public:
  PositTelescopeControllerC();
  void SetAngles(double hz, double v);
  void SetHz(double hz);  // the vertical angle stays

 protected:
  bool StartMotion() override;
  unsigned GetPageText() const override;

 private:
  double m_hz = 0;
  std::optional<double> m_v;
};

// Turns to the same target in the other face.
class ChangeFaceControllerC : public MotionControllerC {
 public:
  void SetAutoClose(bool);  // off: says which face it is, and waits

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  bool m_autoClose = true;
};

// ---- Search for a prism

// One run. It stops at the first prism met, and aims at it. Kind 0 looks in the search window, 1 sweeps clockwise from
// here, 2 counter-clockwise, 3 looks in the working area, 4 everywhere. A sweep passes over the prism on which it
// starts and meets it again when it has come round.
class PrismSearchC {
 public:
  explicit PrismSearchC(int kind);
  bool Start(std::function<void(int)> ended);  // TPI::MeasErrorT
  bool IsRunning() const;
  int Stop(int& answer);  // CPI::RC_OK when it was running; the last error

 private:
  int m_kind = 0;
  std::shared_ptr<int> m_error;
  std::shared_ptr<bool> m_running;
};

class PrismSearchControllerBaseC : public MotionControllerC {
 protected:
  // Hook: ABL::OE_Start, then exactly one of success, fail and stop.
  virtual void OnSearchOperationEvent(int event, int value);
};

// Searches when it is activated, and closes after the event.
class PrismSearchControllerC : public PrismSearchControllerBaseC {
 public:
  explicit PrismSearchControllerC(int kind);
  ~PrismSearchControllerC() override;
  void OnControllerActivated() override;
  bool ConfirmClose(bool esc) override;

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  PrismSearchC m_search;
  bool m_reported = true;
};

// Finds all prisms around. They become the regions of TPI::PrismSearchConfigC.
class PrismScanControllerC : public MotionControllerC {
 public:
  // The horizon lies in all of them; 0 also above and below it, 1 above, 2 below, 4 nothing more. 3: no band at all.
  explicit PrismScanControllerC(int bands);
  void ShowMap(bool);  // a list of what was found, until F1

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  int m_bands = 0;
  bool m_showMap = false;
};

// ---- Pieces of other screens

// While distances are averaged: how many, their mean and their spread.
class DistAvgDlgC : public GUI::StandardDialogC {
 public:
  explicit DistAvgDlgC(SurveyModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;

 private:
  void OnModel(int event, int);
  Ptr<SurveyModelC> m_model;
  std::vector<double> m_distances;
  double m_sum = 0;
  GUI::ComboLineCtrlC *m_count = nullptr, *m_mean = nullptr, *m_spread = nullptr;
  std::unique_ptr<OBS::ObserverC> m_onModel;
};

// The instrument measures the height in which it stands.
class MeasurePlumbmetryC {
 public:
  ~MeasurePlumbmetryC();
  bool SetPlummetIntensity(int percent);  // of the light on the ground mark
  int StartPlumbmetryMeasurement();       // CPI::RC_OK: the answer follows
  OBS::SubjectC& GetSubject();            // posts BSS::TSK::MsgObjectT<ATH::PlumbmetryMsgT>

 private:
  OBS::SubjectC m_subject;
  int m_intensity = 50;
  std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
};

// Another screen has left a tracking running: this one can show its distances, and take them over.
class ContinuousMeasurementCrossApps {
 public:
  explicit ContinuousMeasurementCrossApps(MeasurementC*);
  bool HasSharedTracking() const;  // and this screen measures nothing
  bool Start();                    // takes them over
  void Stop();
  OBS::SubjectC& GetSubject();  // (0, 1) when there is such a tracking, (0, 0) when no longer

 private:
  void OnInstrument(int, int);
  MeasurementC* m_measurement = nullptr;
  bool m_shared = false;
  OBS::SubjectC m_subject;
  std::unique_ptr<OBS::ObserverC> m_onInstrument;
};
}
