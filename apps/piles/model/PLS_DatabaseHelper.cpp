#include "model/PLS_DatabaseHelper.h"

#include "PLS_Texts.h"
#include "app/AppConfig.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "job/Filters.h"

namespace PLS {
namespace {
using VariantC = ODM::DbVariantC;
constexpr const char *DESIGN_PILE = "DesignPile", *DIRECTION = "DsgPileDir", *ANGLE = "DsgPileVtAng",
                     *LENGTH = "DsgPileLength";
constexpr int STANDS_ALONE = 2;
const ABLEx::PointRecordsC DESIGN_RECORDS(DESIGN_PILE, "PilesResults", "_PilesResRef");
constexpr const char* CURRENT_PILE = "_DsgPileRef";  // in the record of the job
constexpr const char* MEASURED_POINT = "PileMeasPoint";

double OrZero(double value) { return std::isnan(value) ? 0 : value; }

bool TakePoint(const ODM::DbTechnicalPointRefC& point, DesignPileC& pile) {
  if (!point.IsInDB() || point->GetCoordinateClass() != SDI::PositionC::CC_Control ||
      (point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted))
    return false;
  pile.PointId = point.GetUniqueId();
  pile.Name = point->GetPointId();
  pile.IsStaked = point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked;
  GMP::Point3DC place;
  if (ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false)) {
    pile.X = place.GetX();
    pile.Y = place.GetY();
    pile.Z = place.GetZ();
  }
  return !pile.Name.IsEmpty();
}
void TakeRecord(const ODM::DbGenericResultRefC& record, DesignPileC& pile) {
  const ODM::DbGenericResultAccessorC fields(&*record);
  pile.Direction = OrZero(fields.GetNumber(DIRECTION));
  pile.ZenithAngle = OrZero(fields.GetNumber(ANGLE));
  pile.Length = fields.GetNumber(LENGTH);
}
}

ODM::DbApplicationRefC DatabaseHelperC::CreateApplication(ODM::DbDatabaseC& job, const wchar_t* name) {
  return ABLEx::CreateApplicationEntry(job, name);
}

ODM::DbGenericResultRefC DatabaseHelperC::CreateRecord(ODM::DbDatabaseC& job, const char* name,
                                                       const ODM::DbApplicationRefC& application,
                                                       const ODM::DbTechnicalPointRefC& point) {
  const auto record = job.Add(ODM::DbGenericResultC(name, STANDS_ALONE, 0));
  record->SetTime(BSS::ClockC::Instance().Now());
  record->SetApplication(application);
  record->SetTechnicalPoint(point);
  return record;
}

namespace {
void WriteDirection(ODM::DbGenericResultAccessorC& fields, const DesignPileC& pile) {
  fields.SetNumber(DIRECTION, pile.Direction, VariantC::U_Angle);
  fields.SetNumber(ANGLE, pile.ZenithAngle, VariantC::U_Angle);
  fields.SetNumber(LENGTH, pile.Length, VariantC::U_Length);
}
void MakeDesignRecord(const ODM::DbTechnicalPointRefC& point, const DesignPileC& pile,
                      const ODM::DbApplicationRefC& application) {
  point->SetApplication(application);
  const auto record = DESIGN_RECORDS.Create(point, application);
  ODM::DbGenericResultAccessorC fields(&*record);
  WriteDirection(fields, pile);
}
}

// ---- design piles

std::unordered_map<uint32_t, DesignPileC> DatabaseHelperC::LoadDesignPiles(ODM::DbDatabaseC& job) {
  std::unordered_map<uint32_t, DesignPileC> piles;
  DESIGN_RECORDS.ForEach(job, [&](const ODM::DbGenericResultRefC& record, const ODM::DbTechnicalPointRefC& point) {
    DesignPileC pile;
    if (!TakePoint(point, pile)) return;
    TakeRecord(record, pile);
    piles.emplace(pile.PointId, std::move(pile));
  });
  return piles;
}

bool DatabaseHelperC::LoadDesignPile(const ODM::DbTechnicalPointRefC& point, DesignPileC& pile) {
  DesignPileC read;
  if (!TakePoint(point, read)) return false;
  const auto record = DESIGN_RECORDS.Find(point);
  if (record.IsNull()) return false;
  TakeRecord(record, read);
  pile = read;
  return true;
}

void DatabaseHelperC::StoreDesignPile(DesignPileC& pile, const ODM::DbApplicationRefC& application,
                                      ODM::DbDatabaseC& job) {
  const auto point = ABLEx::CreateControlPoint(job, pile.Name, pile.X, pile.Y, pile.Z);
  pile.PointId = point.GetUniqueId();
  MakeDesignRecord(point, pile, application);
}

void DatabaseHelperC::StoreDesignRecord(const ODM::DbTechnicalPointRefC& point, const DesignPileC& pile,
                                        const ODM::DbApplicationRefC& application) {
  const auto record = DESIGN_RECORDS.Find(point);
  if (record.IsNull()) return MakeDesignRecord(point, pile, application);
  ODM::DbGenericResultAccessorC fields(&*record);
  WriteDirection(fields, pile);
}

void DatabaseHelperC::DeleteDesignRecord(const ODM::DbTechnicalPointRefC& point) { DESIGN_RECORDS.Delete(point); }

void DatabaseHelperC::WriteDesignFields(ODM::DbGenericResultAccessorC& fields, const DesignPileC& pile) {
  fields.SetText("DsgPileName", pile.Name);
  WriteDirection(fields, pile);
  fields.SetNumber("DsgPileX", pile.X, VariantC::U_Length);
  fields.SetNumber("DsgPileY", pile.Y, VariantC::U_Length);
  fields.SetNumber("DsgPileZ", pile.Z, VariantC::U_Length);
}

// ---- measured points of a pile

void DatabaseHelperC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC& point,
                                         const ODM::DbApplicationRefC& application, const char* type) {
  const auto record = CreateRecord(*point->GetDatabase(), MEASURED_POINT, application, point);
  ODM::DbGenericResultAccessorC(&*record).SetText("PointType", StringC(type));
}
void DatabaseHelperC::LinkMeasuredPoint(const ODM::DbTechnicalPointRefC& point, const ODM::DbApplicationRefC& check) {
  auto record = ABLEx::FindPointRecord(point, MEASURED_POINT);
  if (record.IsNull()) record = CreateRecord(*point->GetDatabase(), MEASURED_POINT, check, point);
  ODM::DbGenericResultAccessorC(&*record).StoreValue("PileResRef", {VariantC::VT_ULong, check.GetUniqueId()});
}

// ---- what a job remembers

JobRecordC::JobRecordC(ODM::DbDatabaseC& job, bool create) { Attach(job, create); }
const char* JobRecordC::GetAccessorName() const { return "Piles"; }

ODM::DbTechnicalPointRefC DatabaseHelperC::LoadCurrentDesignPile(ODM::DbDatabaseC& job) {
  VariantC pile;
  JobRecordC(job, false).ReadValue(CURRENT_PILE, pile);
  return pile.GetTechPointRef();
}

bool DatabaseHelperC::StoreCurrentDesignPile(const ODM::DbTechnicalPointRefC& pile) {
  if (!pile.IsInDB()) return false;
  ODM::DbDatabaseC& job = *pile->GetDatabase();
  if (LoadCurrentDesignPile(job) == pile) return true;
  return ABL::WriteToJob(&job, [&] { return JobRecordC(job, true).StoreValue(CURRENT_PILE, VariantC(pile)); });
}
}
