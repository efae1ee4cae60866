#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "records/Tps.h"

namespace ODM {
class DbTPSMeasurementC : public DbObjectC {
 public:
  const SDI::TPSMeasDataC& GetMeasData() const { return m_data; }

  void SetMeasData(const SDI::TPSMeasDataC& v) { Change(m_data, v); }

  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;
  DbApplicationRefC GetApplication() const;
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);
  void SetApplication(const DbApplicationRefC&);
  DbTechnicalPointRefC GetResultTechPoint() const;  // The point that came out of it
  void SetResultTechPoint(const DbTechnicalPointRefC&);
  DbTPSCorrectionRefC GetCorrection() const;
  DbTPSCalibrationRefC GetCalibration() const;
  void SetCorrection(const DbTPSCorrectionRefC&);
  void SetCalibration(const DbTPSCalibrationRefC&);

  int GetMeasKind() const { return m_measKind; }  // 0, 1, 2 as the caller set it; 1 marks an orientation sight

  void SetMeasKind(int v) { Change(m_measKind, v); }

  DbGenericResultC* GetGenericResult(const char* typeName = "", bool create = false) {
    return NamedRecord(PL_Named, typeName, create);
  }

  void SetGenericResult(const DbGenericResultC* v) { SetNamedRecord(PL_Named, v); }  // a copy is kept

 private:
  void Visit(ColumnsC&) override;
  void OnAdded() override;
  SDI::TPSMeasDataC m_data;
  uint32_t m_setup = 0, m_application = 0, m_point = 0, m_correction = 0, m_calibration = 0;
  int m_measKind = 0;
};

class DbTPSInstrumentSetupC : public DbObjectC {
 public:
  const SDI::TPSSetupDataC& GetSetupData() const { return m_data; }

  void SetSetupData(const SDI::TPSSetupDataC& v) { Change(m_data, v); }

  DbTechnicalPointRefC GetStationPoint() const;
  DbTechnicalPointRefC GetBacksightPoint() const;
  DbInstrumentRefC GetInstrument() const;
  void SetStationPoint(const DbTechnicalPointRefC&);
  void SetBacksightPoint(const DbTechnicalPointRefC&);
  void SetInstrument(const DbInstrumentRefC&);

 private:
  void Visit(ColumnsC&) override;
  SDI::TPSSetupDataC m_data;
  uint32_t m_station = 0, m_backsight = 0, m_instrument = 0;
};

class DbInstrumentC : public DbObjectC {
 public:
  const SDI::InstrumentInfoC& GetData() const { return m_data; }

  void SetData(const SDI::InstrumentInfoC& v) { Change(m_data, v); }

 private:
  void Visit(ColumnsC&) override;
  SDI::InstrumentInfoC m_data;
};

class DbTPSCorrectionC : public DbObjectC {
 public:
  const SDI::TPSCorrectionDataC& GetData() const { return m_data; }

  void SetData(const SDI::TPSCorrectionDataC& v) { Change(m_data, v); }

 private:
  void Visit(ColumnsC&) override;
  SDI::TPSCorrectionDataC m_data;
};

class DbTPSCalibrationC : public DbObjectC {
 public:
  const SDI::TPSCalibrationDataC& GetData() const { return m_data; }

  void SetData(const SDI::TPSCalibrationDataC& v) { Change(m_data, v); }

  DbInstrumentRefC GetInstrument() const;
  void SetInstrument(const DbInstrumentRefC&);

 private:
  void Visit(ColumnsC&) override;
  SDI::TPSCalibrationDataC m_data;
  uint32_t m_instrument = 0;
};

// a GNSS reference; the points measured from it carry its record's id
class DbReferenceStationC : public DbObjectC {
 public:
  double GetAntennaHeight() const { return m_antennaHeight; }

  int GetReferenceId() const { return m_referenceId; }

  DbTechnicalPointRefC GetStationPoint() const;

  void SetAntennaHeight(double v) { Change(m_antennaHeight, v); }

  void SetReferenceId(int v) { Change(m_referenceId, v); }

  void SetStationPoint(const DbTechnicalPointRefC&);

 private:
  void Visit(ColumnsC&) override;
  double m_antennaHeight = 0;
  int m_referenceId = 0;
  uint32_t m_station = 0;
};
}
