#pragma once
#include "app/Registry.h"
#include "base/Clock.h"
#include "base/Std.h"
#include "gui/SimpleCtrls.h"
#include "gui/StandardDialog.h"
#include "measure/Sensor.h"
#include "records/Gnss.h"
#include "records/Media.h"

namespace ABL {
class GpsPositionHelperI : public BusinessI { /* 0: ShotLayout, TerraScale */
 public:
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;
  // true: valid position with this notification
  virtual bool GetPosition(uint16_t event, int arg, SDI::PositionC&, SDI::GPSMeasDataC&) = 0;
};

class TpsSensorHelperI : public BusinessI { /* 6 */
 public:
  virtual bool HasFeature(int) = 0;
  virtual bool CanContinueOpenSetup() = 0;
  virtual bool GetStationPosition(SDI::PositionC&) = 0;
};

class TpsPositionHelperI : public BusinessI { /* 7: result pages of free stations */
 public:
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual OBS::SubjectC& GetSubject() = 0;
  // follows the telescope
  virtual bool GetMeasurement(int event, int arg, TPI::MeasDataC&) = 0;
};

class TpsPositI : public BusinessI { /* 10: ShapeAudit */
 public:
  virtual bool Posit(double hz, double v) = 0;
};
}

namespace ABL {
// handheld laser meter: ConduitShared, DutchNormShared (derives from it)
class RangeletHelperC {
 public:
  RangeletHelperC();
  virtual ~RangeletHelperC();
  bool IsPresent() const;
  bool IsReady() const;
  void Init();
  bool Enable(bool);
  bool PerformMeasurement();  // true: answer follows on GetSubject() as (code, 0); code 0 = data are there
  OBS::SubjectC& GetSubject();
  bool IsMeasurementValid() const;
  double GetSlopeDistance() const;
  bool IsInclinationValid() const;
  double GetInclination() const;
  bool GetRangeletEDMOffsets(double& frontController, double& backController, double& frontPole, double& backPole);
  void GetLateralOffsets(double& left, double& right);

 private:
  bool m_enabled = false;
  std::optional<double> m_distance, m_inclination;
  OBS::SubjectC m_subject;
  std::shared_ptr<bool> m_alive;
};

// crosshair page: what the laser meter points at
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

class FusionSensorC { /* compass: DutchNormShared */
 public:
  bool IsAvailable() const;
  bool GetHeading(double& azimuth, double& sigma);
};

class LinkImageHandlerI {
 public:
  virtual ~LinkImageHandlerI();
  virtual int OnLinkImage(SDI::ImgImageC&) = 0;
  virtual int OnAutoLinkImage(SDI::ImgImageC&) = 0;
};
}
