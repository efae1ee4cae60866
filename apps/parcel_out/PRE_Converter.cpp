#include "PRE_Converter.h"

#include "PRE_Texts.h"
#include "PRE_Walks.h"
#include "base/Clock.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Transaction.h"
#include "job/Values.h"

namespace PRE {
PreGeoConverterC::PreGeoConverterC(EXP::BaseConfigC& run, PreGeoConfigModelC& config)
    : BaseConverterC(run), m_config(config) {}

void PreGeoConverterC::Reset() {
  BaseConverterC::Reset();
  m_writer = nullptr;
  m_wanted.clear();
  m_points.clear();
  m_setup.reset();
  m_stations.clear();
  m_setupStations.clear();
  m_station = nullptr;
  m_userReference.reset();
  m_baselines.clear();
  m_levelling.clear();
  m_isReferenceMissing = false;
}

StringC PreGeoConverterC::GetClosingText() {
  const auto leftOut = std::count_if(m_points.begin(), m_points.end(), [](const auto& point) { return !point.second; });
  StringC text;
  text.Format(Text(M_PRE_IMPORT_COMPLETE), m_roExportConfig.GetDataInfo().GetPoints(), int(leftOut));
  return text;
}

// ---------------------------------------------------------------- the run

EXP::ResultT PreGeoConverterC::CountElements() {
  const auto isOn = [this](int item) { return m_roExportConfig.IsExportItemOn(item); };
  unsigned count = 0;
  if (isOn(EXP::E_EXP_Points)) count += GnssFilterC().Count(GetJob());
  if (isOn(EXP::E_EXP_TpsMeasurements)) count += ODM::DbTPSMeasurementExtentC(GetJob()).Count();
  if (isOn(EXP::E_EXP_GpsMeasurements)) count += HiddenPointFilterC().Count(GetJob());
  m_roExportConfig.GetDataInfo().SetMaxElements(count);
  return EXP::RC_Ok;
}

EXP::ResultT PreGeoConverterC::ExportData() {
  PreGeoWriterC writer(NewFile());
  m_writer = &writer;
  const EXP::ResultT result = BaseConverterC::ExportData();
  m_writer = nullptr;
  if (result != EXP::RC_Ok) writer.Close();  // it goes with the run
  return result;
}

EXP::ResultT PreGeoConverterC::WriteHeader() {
  m_writer->WriteSurveyHeader(m_config.GetSurveyInfo(), m_config.GetJobInfo(), BSS::ClockC::Instance().Now());
  if (!ReadPointFilter()) return EXP::RC_Database;
  CollectReferenceStations();
  CollectSetupStations();
  return m_config.GetUserReferenceId() != 0 ? WriteUserReference() : EXP::RC_Ok;
}

bool PreGeoConverterC::WriteFooter() {
  for (const LevellingT& line : m_levelling) m_writer->WriteLevelling(line.reference, line.hidden, line.reading);
  m_writer->Close();
  for (const auto& [id, isWritten] : m_points) {
    if (isWritten) continue;
    const StringC name = GetJob().Get<ODM::DbTechnicalPointC>(id)->GetPointId();
    UTLEx::ThisAppC::Log().Write(LOG::Detail, "Left out: %s", name);
  }
  return true;
}

// ---------------------------------------------------------------- points

// A measurement counts, too, when an average or a control point hides it in the list.
bool PreGeoConverterC::ReadPointFilter() {
  constexpr int c_AllPositions = 2;
  ABL::DMPointFilterSettingC filter = *m_config.GetPointFilterSetting();
  filter.SetPointMode(c_AllPositions);
  ABL::PointListIteratorC points(nullptr, filter);
  if (!points.SetDatabase(&GetJob())) return false;
  for (bool more = points.GetItemCount() > 0; more; more = points.Advance())
    m_wanted.insert(points.GetPointRef().GetUniqueId());
  return true;
}

bool PreGeoConverterC::IsWanted(const PointRefT& point) const {
  return !point.IsNull() && m_wanted.contains(point.GetUniqueId());
}

void PreGeoConverterC::Count(const PointRefT& point, bool isWritten) {
  m_points[point.GetUniqueId()] |= isWritten;
  isWritten ? m_roExportConfig.GetDataInfo().AddPoint() : Skip();
}

// By the filter, which the user may have forgotten.
void PreGeoConverterC::LeaveOut(const PointRefT& point) {
  if (!point.IsNull() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) m_points[point.GetUniqueId()];
  Skip();
}

void PreGeoConverterC::Skip() { m_roExportConfig.GetDataInfo().AddUnknown(); }

StringC PreGeoConverterC::GetCodeInfo(const PointRefT& point) const {
  const int info = m_config.GetAdditionalCodeInfo();
  if (info == CI_None) return {};
  const std::vector<QVB::CodeT> codes = QVB::ReadCodes(point);
  if (codes.empty()) return {};
  return info == CI_Name ? codes.front().name : codes.front().description;
}

// ---------------------------------------------------------------- total station

EXP::ResultT PreGeoConverterC::ExportTpsMeasurements() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  ODM::DbTPSMeasurementIteratorC measurements;
  ODM::DbTPSMeasurementExtentC(GetJob()).Select(measurements);
  for (bool more = measurements.First(); more; more = measurements.Next()) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    const ODM::DbTPSMeasurementRefC measurement = measurements.GetCurrent();
    const PointRefT target = measurement.IsNull() ? PointRefT() : measurement->GetResultTechPoint();
    if (IsWanted(target))
      Count(target, WriteStation(measurement->GetInstrumentSetup()) && WriteMeasurement(*measurement, target));
    else
      LeaveOut(target);
  }
  return EXP::RC_Ok;
}

// A record for the station stands before the first of its measurements, and again when the instrument has moved or
// stands higher. A measurement without a setup has no place in the file: nobody could say where it was made.
bool PreGeoConverterC::WriteStation(const ODM::DbTPSInstrumentSetupRefC& setup) {
  if (setup.IsNull()) return false;
  const PointRefT point = setup->GetStationPoint();
  const SDI::TPSSetupDataC& data = setup->GetSetupData();
  const std::pair station(point.IsNull() ? setup.GetUniqueId() : point.GetUniqueId(), data.GetInstrumentHeight());
  if (std::exchange(m_setup, station) == station) return true;
  const StringC name = point.IsNull() ? data.GetStationId() : point->GetPointId();
  UTLEx::ThisAppC::Log().Write(LOG::Detail, "Station %s", name);
  m_writer->WriteTpsStation(name, data.GetInstrumentHeight(), GetCodeInfo(point));
  return true;
}

bool PreGeoConverterC::WriteMeasurement(const ODM::DbTPSMeasurementC& measurement, const PointRefT& target) {
  const double orientation = measurement.GetInstrumentSetup()->GetSetupData().GetHzOrientationCorr();
  m_writer->WriteTpsObservation(target->GetPointId(), GetCodeInfo(target), measurement.GetMeasData(), orientation);
  return true;
}
}
