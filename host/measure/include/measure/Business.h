#pragma once
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/Sensor.h"
#include "records/Gnss.h"
#include "records/Media.h"

// Instruments by number, for a library that must not depend on one: BusinessContainerC gives them out.
namespace ABL {
// Number 0: positions of the GNSS receiver.
class GpsPositionHelperI : public BusinessI {
 public:
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;
  // With the two values of a notification. False: it brought no position.
  virtual bool GetPosition(uint16_t event, int arg, SDI::PositionC&, SDI::GPSMeasDataC&) = 0;
};

// Number 6: what the total station can do, and where it stands.
class TpsSensorHelperI : public BusinessI {
 public:
  // 0 distances without a reflector, 1 turning, 2 and 18 prism search, 3 guide light, 6 laser pointer.
  virtual bool HasFeature(int) = 0;
  virtual bool CanContinueOpenSetup() = 0;
  virtual bool GetStationPosition(SDI::PositionC&) = 0;
};

// Number 7: where the telescope points.
class TpsPositionHelperI : public BusinessI {
 public:
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;  // each change of direction
  // With the two values of a notification.
  virtual bool GetMeasurement(int event, int arg, TPI::MeasDataC&) = 0;
};

// Number 10: turns the telescope. Without a vertical angle (NaN) it keeps its level.
class TpsPositI : public BusinessI {
 public:
  virtual bool Posit(double hz, double v) = 0;  // false: no motors, or it is turning
};

// ---- What is held in the hand

// A laser meter.
class RangeletHelperC {
 public:
  RangeletHelperC();
  virtual ~RangeletHelperC();
  bool IsPresent() const;
  bool Enable(bool);
  bool IsReady() const;  // present and enabled
  void Init();           // forgets the last measurement

  // True: (code, 0) comes on GetSubject(), code 0 when there is a measurement.
  bool PerformMeasurement();
  OBS::SubjectC& GetSubject();
  bool IsMeasurementValid() const;
  double GetSlopeDistance() const;
  bool IsInclinationValid() const;
  double GetInclination() const;  // upwards

  // From the zero of the meter to the edges of what holds it.
  bool GetRangeletEDMOffsets(double& frontController, double& backController, double& frontPole, double& backPole);
  void GetLateralOffsets(double& left, double& right);

 private:
  bool m_enabled = false;
  std::optional<double> m_distance, m_inclination;
  OBS::SubjectC m_subject;
  std::shared_ptr<bool> m_alive;
};

// Shows where the laser meter points, with cross hairs.
class RangeletCameraDlgC : public GUI::StandardDialogC {
 public:
  explicit RangeletCameraDlgC(int dlgId);
  bool IsAvailable() const;
  void OnShow() override;
  void OnDialogClosed(int result) override;

 private:
  void Refresh(int, int);
  GUI::ImageCtrlC* m_image = nullptr;
  BSS::TimerC m_timer;
  std::unique_ptr<OBS::ObserverC> m_onTimer;
};

// The compass of the controller.
class FusionSensorC {
 public:
  bool IsAvailable() const;
  bool GetHeading(double& azimuth, double& sigma);
};

// Gets the pictures that are taken for a point.
class LinkImageHandlerI {
 public:
  virtual ~LinkImageHandlerI();
  virtual int OnLinkImage(SDI::ImgImageC&) = 0;
  virtual int OnAutoLinkImage(SDI::ImgImageC&) = 0;
};
}
