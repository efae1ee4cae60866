#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "records/Tps.h"

namespace ODM {
// What a total station measured to one target, with the settings it was measured with.
class DbTPSMeasurementC : public DbObjectC {
 public:
  const SDI::TPSMeasDataC& GetMeasData() const { return m_data; }
  void SetMeasData(const SDI::TPSMeasDataC& v) { Change(m_data, v); }

  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

  // the point that came out of it; of a sight for the orientation the known point. Null: it has none, or not any more
  DbTechnicalPointRefC GetResultTechPoint() const;
  void SetResultTechPoint(const DbTechnicalPointRefC&);
  bool HasLostItsPoint() const;  // the point was removed from the job

  DbTPSCorrectionRefC GetCorrection() const;
  void SetCorrection(const DbTPSCorrectionRefC&);

  DbTPSCalibrationRefC GetCalibration() const;
  void SetCalibration(const DbTPSCalibrationRefC&);

  // 1: a sight for the orientation; other numbers are kept as they were set
  int GetMeasKind() const { return m_measKind; }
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

// A station: where the total station stood, and how it was oriented.
class DbTPSInstrumentSetupC : public DbObjectC {
 public:
  const SDI::TPSSetupDataC& GetSetupData() const { return m_data; }
  void SetSetupData(const SDI::TPSSetupDataC& v) { Change(m_data, v); }

  DbTechnicalPointRefC GetStationPoint() const;
  void SetStationPoint(const DbTechnicalPointRefC&);

  DbTechnicalPointRefC GetBacksightPoint() const;
  void SetBacksightPoint(const DbTechnicalPointRefC&);

  DbInstrumentRefC GetInstrument() const;
  void SetInstrument(const DbInstrumentRefC&);

 private:
  void Visit(ColumnsC&) override;
  SDI::TPSSetupDataC m_data;
  uint32_t m_station = 0, m_backsight = 0, m_instrument = 0;
};

// An instrument that was used in the job.
class DbInstrumentC : public DbObjectC {
 public:
  const SDI::InstrumentInfoC& GetData() const { return m_data; }
  void SetData(const SDI::InstrumentInfoC& v) { Change(m_data, v); }

 private:
  void Visit(ColumnsC&) override;
  SDI::InstrumentInfoC m_data;
};

// Atmosphere and scale that distances were corrected with.
class DbTPSCorrectionC : public DbObjectC {
 public:
  const SDI::TPSCorrectionDataC& GetData() const { return m_data; }
  void SetData(const SDI::TPSCorrectionDataC& v) { Change(m_data, v); }

 private:
  void Visit(ColumnsC&) override;
  SDI::TPSCorrectionDataC m_data;
};

// The errors of an instrument, as they were known.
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

// A GNSS reference station. Points that were measured from it carry the id of this record.
class DbReferenceStationC : public DbObjectC {
 public:
  double GetAntennaHeight() const { return m_antennaHeight; }
  void SetAntennaHeight(double v) { Change(m_antennaHeight, v); }

  int GetReferenceId() const { return m_referenceId; }
  void SetReferenceId(int v) { Change(m_referenceId, v); }

  DbTechnicalPointRefC GetStationPoint() const;
  void SetStationPoint(const DbTechnicalPointRefC&);

 private:
  void Visit(ColumnsC&) override;
  double m_antennaHeight = 0;
  int m_referenceId = 0;
  uint32_t m_station = 0;
};
}
