#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "records/Tps.h"

namespace ODM {
class DbTPSMeasurementC : public DbObjectC {
 public:
  const SDI::TPSMeasDataC& GetMeasData() const;  void SetMeasData(const SDI::TPSMeasDataC&);
  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;  DbApplicationRefC GetApplication() const;
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);  void SetApplication(const DbApplicationRefC&);
  DbTechnicalPointRefC GetResultTechPoint() const;  // The point that came out of it
  void SetResultTechPoint(const DbTechnicalPointRefC&);
  DbTPSCorrectionRefC GetCorrection() const;  DbTPSCalibrationRefC GetCalibration() const;
  void SetCorrection(const DbTPSCorrectionRefC&);  void SetCalibration(const DbTPSCalibrationRefC&);
  int GetMeasKind() const;  // 0, 1, 2 as the caller set it; 1 marks an orientation sight
  void SetMeasKind(int);
  DbGenericResultC* GetGenericResult(const char* typeName="", bool create=false);
};
class DbTPSInstrumentSetupC : public DbObjectC {
 public:
  const SDI::TPSSetupDataC& GetSetupData() const;  void SetSetupData(const SDI::TPSSetupDataC&);
  DbTechnicalPointRefC GetStationPoint() const;  DbTechnicalPointRefC GetBacksightPoint() const;  DbInstrumentRefC GetInstrument() const;
  void SetStationPoint(const DbTechnicalPointRefC&);  void SetBacksightPoint(const DbTechnicalPointRefC&);
  void SetInstrument(const DbInstrumentRefC&);
};
class DbInstrumentC : public DbObjectC { public: const SDI::InstrumentInfoC& GetData() const;
  void SetData(const SDI::InstrumentInfoC&);
};
class DbTPSCorrectionC : public DbObjectC { public: const SDI::TPSCorrectionDataC& GetData() const;
  void SetData(const SDI::TPSCorrectionDataC&);
};
class DbTPSCalibrationC : public DbObjectC { public: const SDI::TPSCalibrationDataC& GetData() const; DbInstrumentRefC GetInstrument() const;
  void SetData(const SDI::TPSCalibrationDataC&);  void SetInstrument(const DbInstrumentRefC&);
};
}
