#pragma once
#include "base/Std.h"
#include "job/Application.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "measure/Sensor.h"

namespace TBL::STP {
class SetupHelperC {
 public:
  // remembers the survey settings once, then prism, standard mode, ATR on when there
  static bool ActivateSetupMeasConfig();
  static bool ActivateSurveyConfig();  // back to them; true when there was nothing to bring back
  static bool ResetBacksight();        // measure the backsight anew: controller 145
  // a setup was begun and not finished
  static bool CanContinueOpenSetup();
  // False: the station in force came with another job, and nobody has said that the instrument still stands there.
  static bool IsStationOfJob();
  static void AcceptStation();  // somebody has
};

// writes a setup to job and instrument
class StationSetupC {
 public:
  void SetMethod(int);
  void SetBacksightId(const StringC&);
  void SetMeasurement(const TPI::MeasDataC&);
  // method: SetupMethodT, apps pass 1
  void SetAzimuth(double);
  void SetStation(const ODM::DbTechnicalPointRefC&);
  void SetInstrumentHeight(float);
  bool Apply();  // record 10071 with backsight measurement; then InstrumentSetupC::Activate
  static void ShowLastError();

 private:
  bool Write(ODM::DbDatabaseC&, const TPI::InstrumentSetupC&) const;
  int m_method = 1;
  StringC m_backsightId;
  TPI::MeasDataC m_measurement;
  double m_azimuth = std::numeric_limits<double>::quiet_NaN();
  ODM::DbTechnicalPointRefC m_station;
  float m_instrumentHeight = 0;
};
}

namespace TBL::STP {
// of the measuring job; written when first needed or when they changed
class CurrentRecordsC {
 public:
  static ODM::DbInstrumentRefC GetInstrument();
  static ODM::DbInstrumentRefC GetReceiver();
  static ODM::DbTPSCalibrationRefC GetCalibration();
  static ODM::DbTPSCorrectionRefC GetCorrection();
  static ODM::DbTPSInstrumentSetupRefC GetSetup();
  static void SetSetup(const ODM::DbTPSInstrumentSetupRefC&);
  static bool Update();
};

// view on the results record of a setup's application (types 10071 to 10078, 10080): AttachResults first
class SetupResultsC : public ODM::DbGenericResultAccessorC {
 public:
  static constexpr int MAX_TARGETS = 30;
  // slots from 1, 30 kept; apps clear ten. Usage 3: unused
  void SetTarget(int slot, const ODM::DbTechnicalPointRefC& source, const ODM::DbTechnicalPointRefC& computed,
                 int usage);
  bool GetTarget(int slot, ODM::DbTechnicalPointRefC& source, ODM::DbTechnicalPointRefC& computed, int& usage) const;
  // 0: no scale computed; "Least Squares", "Robust", "Helmert"
  double GetScale() const;
  StringC GetMethodName() const;
  int GetHelmertHeightMethod() const;
  void SetScale(double);
  void SetMethodName(const StringC&);
  void SetHelmertHeightMethod(int);
  void SetTolerances(double ori, double pos, double height);
  void GetTolerances(double& ori, double& pos, double& height) const;
};
}
