#include "job/Measurement.h"

#include "Core.h"
#include "job/Points.h"

namespace ODM {
void DbTPSMeasurementC::Visit(ColumnsC& v) {
  v.Link("setup", m_setup), v.Link("application", m_application), v.Link("tech_point", m_point);
  v.Link("correction", m_correction), v.Link("calibration", m_calibration), v("meas_kind", m_measKind);
  m_data.Visit(v);
}
VIREO_LINK(DbTPSMeasurementC, InstrumentSetup, DbTPSInstrumentSetupC, m_setup)
VIREO_LINK(DbTPSMeasurementC, ResultTechPoint, DbTechnicalPointC, m_point)
VIREO_LINK(DbTPSMeasurementC, Correction, DbTPSCorrectionC, m_correction)
VIREO_LINK(DbTPSMeasurementC, Calibration, DbTPSCalibrationC, m_calibration)
bool DbTPSMeasurementC::HasLostItsPoint() const { return m_point != 0 && GetResultTechPoint().IsNull(); }
DbApplicationRefC DbTPSMeasurementC::GetApplication() const { return Link<DbApplicationC>(m_application); }
void DbTPSMeasurementC::SetApplication(const DbApplicationRefC& application) {
  SetLink(m_application, application);
  if (GetDatabase()) OnAdded();
}
void DbTPSMeasurementC::OnAdded() { Mark(GetApplication(), DbApplicationC::AS_HasMeasurements); }

void DbTPSInstrumentSetupC::Visit(ColumnsC& v) {
  v.Link("station", m_station), v.Link("backsight", m_backsight), v.Link("instrument", m_instrument);
  m_data.Visit(v);
}
VIREO_LINK(DbTPSInstrumentSetupC, StationPoint, DbTechnicalPointC, m_station)
VIREO_LINK(DbTPSInstrumentSetupC, BacksightPoint, DbTechnicalPointC, m_backsight)
VIREO_LINK(DbTPSInstrumentSetupC, Instrument, DbInstrumentC, m_instrument)

void DbInstrumentC::Visit(ColumnsC& v) { m_data.Visit(v); }
void DbTPSCorrectionC::Visit(ColumnsC& v) { m_data.Visit(v); }

void DbTPSCalibrationC::Visit(ColumnsC& v) {
  v.Link("instrument", m_instrument);
  m_data.Visit(v);
}
VIREO_LINK(DbTPSCalibrationC, Instrument, DbInstrumentC, m_instrument)

void DbReferenceStationC::Visit(ColumnsC& v) {
  v("antenna_height", m_antennaHeight), v("reference_id", m_referenceId), v.Link("station", m_station);
}
VIREO_LINK(DbReferenceStationC, StationPoint, DbTechnicalPointC, m_station)
}
