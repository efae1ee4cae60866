#include "model/KRY_DbHelper.h"

#include "KRY_Texts.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "job/Filters.h"

namespace KRY {
namespace {
using ODM::DbVariantC;
constexpr const char *RECORD_Point = "FowardIntPoint", *RECORD_Observation = "FowardIntObserv";
constexpr const char *KEY_Count = "_MeasuresNumber", *KEY_Status = "_Status";
constexpr int STANDS_ALONE = 2;

std::string SightKey(size_t index) { return "_MeasPntRef_" + std::to_string(index); }

struct AngleFieldC {
  const char* key;
  double ObservationResultC::*value;
};
constexpr AngleFieldC ANGLES[] = {{"_HzAngleAdj", &ObservationResultC::hzAdjusted},
                                  {"_VtAngleAdj", &ObservationResultC::vtAdjusted},
                                  {"_HzAngleRes", &ObservationResultC::hzResidual},
                                  {"_VtAngleRes", &ObservationResultC::vtResidual}};
struct UseFieldC {
  const char* key;
  bool ObservationDataC::*value;
};
constexpr UseFieldC USES[] = {{"_HzAngleUsed", &ObservationDataC::useHz}, {"_VtAngleUsed", &ObservationDataC::useVt}};

bool IsPresent(const ODM::DbTechnicalPointRefC& point) {
  return point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted);
}

ODM::DbGenericResultRefC FindOrAddRecord(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& application,
                                         const ODM::DbTechnicalPointRefC& point, const char* name) {
  if (const auto found = ABLEx::FindPointRecord(point, name); found.IsInDB()) return found;
  ODM::DbGenericResultC record(name, STANDS_ALONE);
  record.SetTechnicalPoint(point);
  record.SetApplication(application);
  return job.Add(record);
}

// ---- reading

void ReadSetup(const ODM::DbTPSInstrumentSetupRefC& setup, ObservationDataC& observation) {
  if (!setup.IsInDB()) return;
  observation.setupId = setup->GetSetupData().GetStationId();
  observation.instrumentHeight = setup->GetSetupData().GetInstrumentHeight();
  const ODM::DbTechnicalPointRefC station = setup->GetStationPoint();
  if (!station.IsInDB()) return;
  observation.setupId = station->GetPointId();
  SDI::PositionC position;
  if (ABL::DBCommonFunctionsC::GetPosition(station, position) && CVT::TryToLocalGrid(position, position))
    observation.station = position;
}

ObservationDataC ReadObservation(const ODM::DbTechnicalPointRefC& sight) {
  ObservationDataC observation;
  observation.sight = sight;
  if (const auto measurement = ODMEx::FindMeasurement(sight); measurement.IsInDB()) {
    observation.measurement = measurement->GetMeasData();
    MAT::ConvertToFace1(observation.measurement);
    ReadSetup(measurement->GetInstrumentSetup(), observation);
    if (const auto corrections = measurement->GetCorrection(); corrections.IsInDB())
      observation.corrections = corrections->GetData();
  }
  const auto record = ABLEx::FindPointRecord(sight, RECORD_Observation);
  if (!record.IsInDB()) return observation;
  DbVariantC value;
  for (const auto& [key, use] : USES)
    if (record->GetField(key, value)) observation.*use = value.GetBoolean();
  for (const auto& [key, angle] : ANGLES)
    if (record->GetField(key, value)) observation.result.*angle = value.GetReal();
  return observation;
}

IntersectInfoC ReadIntersection(const ODM::DbGenericResultC& record, const ODM::DbTechnicalPointRefC& techPoint) {
  IntersectInfoC point;
  point.pointId = techPoint->GetPointId();
  point.techPoint = techPoint;
  point.time = techPoint->GetTime();
  DbVariantC value;
  if (record.GetField(KEY_Status, value)) point.status = uint32_t(value.GetULong());
  if (point.TestStatus(ST_Position)) point.position = techPoint->GetPosition();
  const size_t count = record.GetField(KEY_Count, value) ? uint16_t(value.GetULong()) : 0;  // 16 bits in the job
  for (size_t i = 0; i < count; ++i) {
    if (!record.GetField(SightKey(i).c_str(), value)) continue;
    if (const auto sight = value.GetTechPointRef(); IsPresent(sight))
      point.observations.push_back(ReadObservation(sight));
  }
  return point;
}
}

std::vector<IntersectInfoC> ReadAllIntersections(ODM::DbDatabaseC& job) {
  std::vector<IntersectInfoC> points;
  ODM::DbGenericResultNameFilterC named(RECORD_Point, STANDS_ALONE);
  ODM::DbGenericResultFilterListC filters{&named};
  for (const auto& record : ODM::DbGenericResultExtentC(job).Select(&filters)) {
    if (!record.IsInDB()) continue;
    const auto techPoint = record->GetTechnicalPoint();
    if (!IsPresent(techPoint)) continue;
    const auto application = techPoint->GetApplication();
    if (!application.IsInDB() || application->GetApplType() != KRY_APP_ID) continue;
    points.push_back(ReadIntersection(*record, techPoint));
  }
  return points;
}

// ---- writing

ODM::DbAbstractPointRefC FindOrCreatePoint(ODM::DbDatabaseC& job, const StringC& pointId) {
  if (const auto known = job.FindPoint(pointId); known.IsInDB()) return known;
  ODM::DbAbstractPointC point;
  point.SetPointId(pointId);
  point.SetTime(BSS::ClockC::Instance().Now());
  return job.Add(point);
}

namespace {
void StoreObservation(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& application,
                      const ObservationDataC& observation) {
  const auto record = FindOrAddRecord(job, application, observation.sight, RECORD_Observation);
  for (const auto& [key, use] : USES) record->SetField(key, DbVariantC(observation.*use));
  for (const auto& [key, angle] : ANGLES)
    record->SetField(key, DbVariantC(DbVariantC::VT_Real, observation.result.*angle, DbVariantC::U_Angle));
}
}

void StoreIntersection(ODM::DbDatabaseC& job, const ODM::DbApplicationRefC& application, IntersectInfoC& point) {
  QTN_ASSERT(!application.IsNull());
  const auto named = FindOrCreatePoint(job, point.pointId);
  if (!point.techPoint.IsInDB()) point.techPoint = job.Create<ODM::DbTechnicalPointC>();
  point.time = BSS::ClockC::Instance().Now();
  ABL::CorrectionC correction(named);
  ODM::DbTechnicalPointC& stored = *point.techPoint;
  stored.SetApplication(application);
  stored.SetPosition(point.position);
  stored.SetCoordinateClass(point.position.GetCoordinateClass());  // an empty position would leave the former class
  stored.SetAbstractPoint(named);
  stored.SetTime(point.time);
  correction.Follow(true);

  const auto record = FindOrAddRecord(job, application, point.techPoint, RECORD_Point);
  record->SetField(KEY_Count, DbVariantC(DbVariantC::VT_UShort, point.observations.size()));
  record->SetField(KEY_Status, DbVariantC(DbVariantC::VT_ULong, point.status));
  for (size_t i = 0; i < point.observations.size(); ++i) {
    record->SetField(SightKey(i).c_str(), DbVariantC(point.observations[i].sight));
    StoreObservation(job, application, point.observations[i]);
  }
}

bool DeleteWithRecords(ODM::DbDatabaseC& job, const ODM::DbTechnicalPointRefC& point) {
  if (!point.IsInDB()) return true;
  for (const char* name : {RECORD_Point, RECORD_Observation})
    if (auto record = ABLEx::FindPointRecord(point, name); record.IsInDB()) record.Delete();
  using FunctionsT = ABL::DBCommonFunctionsC;
  return FunctionsT::DeleteTechPoint(&job, point.GetUniqueId(), false) == FunctionsT::OD_DeleteSuccess;
}
}
