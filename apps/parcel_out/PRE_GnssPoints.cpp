#include "PRE_Converter.h"
#include "PRE_Walks.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "export/content/EXP_CommonFunctions.h"
#include "geometry/Cvt.h"
#include "job/Transaction.h"

namespace PRE {
namespace {
constexpr double PDOP_ADJUSTED = 2, PDOP_OF_SETUP = 3;  // of points without a measured one
constexpr uint32_t COMBINED_SETUPS[] = {10072, 10075};

bool ToCartesians(SDI::PositionC& cartesian, const SDI::PositionC& position) {
  cartesian = position;
  try {
    CVT::ConverterC().ToWgs84Cartesian(cartesian);
  } catch (const CVT::ErrorC& error) {
    error.Report();
    return false;
  }
  return cartesian.GetCRS().GetSystemKind() == SDI::CrsC::CS_Cartesian;
}

void AddCovariance(BaselineT& baseline, const SDI::QualityC& quality) {
  const double factor = quality.GetScale() * quality.GetScale();
  for (size_t i = 0; i < baseline.covariance.size(); ++i) baseline.covariance[i] += quality.GetCovariance()[i] * factor;
}

double GetPdop(const SDI::GPSMeasDataC& data) {
  SDI::GPSMeasDataC::DopsT dops{};
  data.GetDOPs(dops);
  return dops.pdop;
}
double GetPdop(const ODM::DbTechnicalPointC& point, double otherwise) {
  SDI::GPSMeasDataC data;
  return point.GetGpsMeasData(data) ? GetPdop(data) : otherwise;
}
}

// ---------------------------------------------------------------- reference stations

void ParcelConverterC::CollectReferenceStations() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  for (const auto& station : ODM::DbReferenceStationExtentC(GetJob()).Select()) {
    const PointRefT point = station.IsNull() ? PointRefT() : station->GetStationPoint();
    SDI::PositionC place;
    if (point.IsNull() || !ToCartesians(place, point->GetPosition())) continue;
    m_stations[station.GetUniqueId()] = {point, uint16_t(station->GetReferenceId()), place};
  }
}

// By the record; a point that names none was measured from the station of that number.
const ParcelConverterC::StationT* ParcelConverterC::FindReferenceStation(const SDI::GPSMeasDataC& data) const {
  uint16_t refId = 0;
  uint32_t recordId = 0;
  if (!data.GetReference(0, refId, recordId)) return nullptr;
  const auto found = recordId != 0 ? m_stations.find(recordId)
                                   : std::find_if(m_stations.begin(), m_stations.end(),
                                                  [&](const auto& entry) { return entry.second.refId == refId; });
  return found == m_stations.end() ? nullptr : &found->second;
}

void ParcelConverterC::WriteGpsStation(const StationT& station, const SDI::GPSMeasDataC& data) {
  const double from = data.GetStartEpoch();
  m_writer->WriteGpsStation(GetPoint(station.point), station.place, GetPdop(data),
                            m_config.GetJobInfo().AntennaHeightRef, from, from + data.GetObservationSpan());
  m_written.insert(station.point->GetPointId());
}

// Stations of the instrument that were computed from points connect its measurements with those of GNSS.
void ParcelConverterC::CollectSetupStations() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(GetJob()).Select()) {
    const PointRefT station = setup.IsNull() ? PointRefT() : setup->GetStationPoint();
    if (station.IsNull() || EXP::CommonFunctionsC::IsLevelStation(station)) continue;
    GetName(station->GetPointId(), station->GetPosition(), true);
    const int method = int(setup->GetSetupData().GetSetupMethod());
    if (method == SDI::TPSSetupDataC::SM_Resection || method == SDI::TPSSetupDataC::SM_ResectionHelmert)
      m_setupStations.push_back(station);
  }
}
void ParcelConverterC::WriteSetupStations() {
  for (const PointRefT& station : m_setupStations) WriteGPSObservation(station, PDOP_OF_SETUP);
}

// ---------------------------------------------------------------- a reference station of the user's choice

namespace {
// Of a point that was measured more than once the newest measurement with GNSS that counts; without one the point
// itself. Null: it is gone.
ODM::DbTechnicalPointRefC FindWithGnss(ODM::KeptPointC& point) {
  if (!point.Find().IsValid()) return {};
  const auto counting = point.Get()->GetDatabase()->FindTechnicalPoint(point.GetId(), REFERENCE_CLASSES);
  if (counting.IsNull()) return {};
  SDI::GPSMeasDataC data;
  for (const auto& measured : ODMEx::GetMeasurements(counting))
    if (!(measured->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted) && measured->GetGpsMeasData(data))
      return measured;
  return counting;
}
}

EXP::ResultT ParcelConverterC::WriteUserReference() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  const PointRefT reference = FindWithGnss(m_config.UserReference);
  PointRefT measured;
  SDI::GPSMeasDataC data;
  if (!reference.IsNull())
    if (const EXP::ResultT result = FindReferenceData(reference, measured, data); result != EXP::RC_Ok) return result;
  m_station = measured.IsNull() ? nullptr : FindReferenceStation(data);
  SDI::PositionC place;
  if (!m_station || !ToCartesians(place, reference->GetPosition())) {
    m_isReferenceMissing = true;
    return EXP::RC_Database;
  }
  m_userReference = StationT{reference, 0, place};
  WriteGpsStation(*m_userReference, data);
  WriteSetupStations();
  WriteCombinedSetupPoints(measured);
  return EXP::RC_Ok;
}

// What the point was measured with: for a reference station the first point that was measured from it, for an average
// the first measurement of that name. Nothing found leaves `measured` null.
EXP::ResultT ParcelConverterC::FindReferenceData(const PointRefT& reference, PointRefT& measured,
                                                 SDI::GPSMeasDataC& data) {
  using PositionT = SDI::PositionC;
  const int kind = reference->GetCoordinateClass();
  if (kind != PositionT::CC_Reference && kind != PositionT::CC_Averaged) {
    if (reference->GetGpsMeasData(data)) measured = reference;
    return EXP::RC_Ok;
  }
  ODM::DbTechPointStatusFilterC present(0, ODM::DbTechnicalPointC::TS_Deleted);
  ODM::DbTechPointCoordinateClassFilterC classes(PositionT::CCF_Measured | PositionT::CCF_Navigated);
  ODM::DbTechPointIdFilterC name(kind == PositionT::CC_Averaged ? reference->GetPointId() : StringC(), 0);
  const ODM::DbTechnicalPointFilterListC filter{&present, &classes, &name};
  for (const auto& point : ODM::DbTechnicalPointExtentC(GetJob()).Select(&filter)) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    if (point.IsNull() || !point->GetGpsMeasData(data)) continue;
    const StationT* station = kind == PositionT::CC_Reference ? FindReferenceStation(data) : nullptr;
    if (kind == PositionT::CC_Reference && (!station || station->point != reference)) continue;
    measured = point;
    return EXP::RC_Ok;
  }
  return EXP::RC_Ok;
}

// ---------------------------------------------------------------- baselines

EXP::ResultT ParcelConverterC::ExportPoints() {
  ODM::DbTransactionC transaction(&GetJob());
  transaction.Begin(false);
  const GnssFilterC filter;
  for (const auto& point : ODM::DbTechnicalPointExtentC(GetJob()).Select(&filter.list)) {
    if (const EXP::ResultT result = CheckProgress(); result != EXP::RC_Ok) return result;
    if (!IsWanted(point)) {
      Skip();
      continue;
    }
    SDI::GPSMeasDataC data;
    const bool isAdjusted = point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_GPS_Adjusted;
    if (point->GetGpsMeasData(data))
      WriteGpsPoint(data, point);
    else
      Count(point, isAdjusted && WriteGPSObservation(point, PDOP_ADJUSTED));
  }
  return m_config.GetHiddenPointsToBaseline() ? ExportHiddenPoints(true) : EXP::RC_Ok;  // below their station
}

void ParcelConverterC::WriteGpsPoint(const SDI::GPSMeasDataC& data, const PointRefT& point) {
  const StationT* station = FindReferenceStation(data);
  if (!station) return Count(point, false);
  if (std::exchange(m_station, station) != station) {
    m_baselines.clear();
    if (!m_userReference) {
      WriteGpsStation(*station, data);
      WriteSetupStations();
    }
  }
  // the station itself, or written with its setup
  if (m_userReference && point->GetPointId() == m_userReference->point->GetPointId()) return Skip();
  if (!m_baselines.insert(point.GetUniqueId()).second) return Skip();
  WriteCombinedSetupPoints(point);
  Count(point, WriteGPSObservation(point, GetPdop(data)));
}

// The other points over which an antenna and the instrument stood together.
void ParcelConverterC::WriteCombinedSetupPoints(const PointRefT& point) {
  const ODM::DbApplicationRefC setup = point->GetApplication();
  if (setup.IsNull() || std::ranges::find(COMBINED_SETUPS, setup->GetApplType()) == std::end(COMBINED_SETUPS)) return;
  for (const auto& result : setup->GetPointResults().Select()) {
    const PointRefT other = result.IsNull() ? PointRefT() : result->GetTechnicalPoint();
    if (!IsWanted(other) || other->GetPosition().GetCoordinateSubClass() != SDI::PositionC::CSC_CombinedSetup) continue;
    if (m_baselines.insert(other.GetUniqueId()).second)
      Count(other, WriteGPSObservation(other, GetPdop(*other, PDOP_OF_SETUP)));
  }
}

bool ParcelConverterC::WriteGPSObservation(const PointRefT& point, double pdop) {
  const StationT* from = m_userReference ? &*m_userReference : m_station;
  SDI::PositionC place;
  if (!from || !ToCartesians(place, point->GetPosition())) return false;
  BaselineT baseline{{place.GetOrd1() - from->place.GetOrd1(), place.GetOrd2() - from->place.GetOrd2(),
                      place.GetOrd3() - from->place.GetOrd3()},
                     {}};
  AddCovariance(baseline, place.GetQuality());
  if (m_userReference) AddCovariance(baseline, from->place.GetQuality());  // measured, too
  m_writer->WriteGpsBaseline(GetPoint(point), baseline, pdop, m_config.GetJobInfo().AntennaHeightRover);
  return true;
}
}
