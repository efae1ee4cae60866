#pragma once
#include "base/Std.h"
#include "gui/ComboLine.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"

namespace ATH {
// answer of an automatic instrument height
class PlumbmetryMsgT {
 public:
  PlumbmetryMsgT(double height, uint16_t error) : m_height(height), m_error(error) {}

  int GetHeight(double& height) const;  // CPI::RC_OK; without one the height stays as it was

  uint16_t GetErrorCode() const { return m_error; }  // 0 none; 252, 253, 255 to 258, 274

 private:
  double m_height;
  uint16_t m_error;
};
}

namespace TBL {
// The controllers below close with EC_KEY_CONT when it worked, else with EC_KEY_ESC; the back key ends the motion.
class MotionControllerC : public GUI::ControllerC {
 public:
  MotionControllerC();
  ~MotionControllerC() override;
  void OnControllerActivated() override;
  bool ConfirmClose(bool esc) override;
  void OnControllerClosed(int result) override;

 protected:
  virtual bool StartMotion() = 0;  // false: cannot start, closes as failed
  // TPI::MeasErrorT. Base: asks the error handlers, tries again or closes
  virtual void OnMotionEnded(int error);
  virtual unsigned GetPageText() const = 0;  // of the host's catalogue
  std::function<void(int)> Ended();          // for the instrument; harmless when the controller is gone
  GUI::TextCtrlC* GetPage();                 // what the user reads meanwhile
  bool m_moving = false;

 private:
  std::shared_ptr<bool> m_alive;
  GUI::TextCtrlC* m_text = nullptr;
};

// V stays
class PositTelescopeControllerC : public MotionControllerC {
 public:
  PositTelescopeControllerC();
  void SetAngles(double hz, double v);
  void SetHz(double hz);
  // (result, 0); reusable: activate again
  OBS::SubjectC& GetFinishedSubject();

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  double m_hz = 0;
  std::optional<double> m_v;
  OBS::SubjectC m_finished;
};

class ChangeFaceControllerC : public MotionControllerC {
 public:
  void SetAutoClose(bool);

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  bool m_autoClose = true;
};

// one search run. Stop: CPI::RC_OK when one was running; answer: the last error
class PrismSearchC {
 public:
  explicit PrismSearchC(int kind);
  int Stop(int& answer);
  bool Start(std::function<void(int)> ended);
  bool IsRunning() const;

 private:
  int m_kind = 0;
  std::shared_ptr<int> m_error;
  std::shared_ptr<bool> m_running;
};

class PrismSearchControllerBaseC : public MotionControllerC {
 protected:
  // HOOK: OE_Start, then exactly one of success, fail, stop
  virtual void OnSearchOperationEvent(int event, int value);
};

class PrismSearchControllerC : public PrismSearchControllerBaseC {
 public:
  explicit PrismSearchControllerC(int kind);
  ~PrismSearchControllerC() override;
  void SetOperation(PrismSearchC*);       // instead of one of its own; not owned
  void OnControllerActivated() override;  // starts a run; closes itself after the event
  bool ConfirmClose(bool esc) override;

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  PrismSearchC m_own{0};
  PrismSearchC* m_operation = nullptr;
  bool m_reported = true;
};

class PrismScanControllerC : public MotionControllerC {
 public:
  explicit PrismScanControllerC(int bands);
  void ShowMap(bool);
  void StoreImages(bool);

 protected:
  bool StartMotion() override;
  void OnMotionEnded(int) override;
  unsigned GetPageText() const override;

 private:
  // the map: a list of what was found, until F1
  int m_bands = 0;
  bool m_showMap = false, m_storeImages = false;
};

// count, mean, spread, live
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

// RC_OK; answer comes as message
class MeasurePlumbmetryC {
 public:
  ~MeasurePlumbmetryC();
  bool SetPlummetIntensity(int percent);
  int StartPlumbmetryMeasurement();
  OBS::SubjectC& GetSubject();  // posts BSS::TSK::MsgObjectT<ATH::PlumbmetryMsgT>

 private:
  OBS::SubjectC m_subject;
  int m_intensity = 50;
  std::shared_ptr<bool> m_alive = std::make_shared<bool>(true);
};

class ContinuousMeasurementCrossApps {
 public:
  explicit ContinuousMeasurementCrossApps(MeasurementC*);
  // no IsActive(): controllers that inherit this have one. (0, 1) when a tracking can be taken over, (0, 0)
  // when not any more
  bool HasSharedTracking() const;
  bool Start();
  void Stop();
  OBS::SubjectC& GetSubject();

 private:
  void OnInstrument(int, int);
  MeasurementC* m_measurement = nullptr;
  bool m_shared = false;
  OBS::SubjectC m_subject;
  std::unique_ptr<OBS::ObserverC> m_onInstrument;
};
}
