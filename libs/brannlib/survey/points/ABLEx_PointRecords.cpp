#include "brannlib/survey/points/ABLEx_PointRecords.h"

#include "app/AppConfig.h"
#include "app/Dependents.h"
#include "base/Clock.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "job/NewPoint.h"

namespace ABLEx {
namespace {
constexpr int STANDS_ALONE = 2;
}

ODM::DbApplicationRefC CreateApplicationEntry(ODM::DbDatabaseC& job, const StringC& name) {
  const unsigned app = UTLEx::ThisAppC::Id();
  SDI::VersionC version;
  ABL::AppConfigModelC::ReadAppVersion(int(app), version);
  const auto entry = job.Add(ODM::DbApplicationC(name.c_str(), ODM::DbApplicationC::AK_TPS, app, version.GetNumber()));
  const double now = BSS::ClockC::Instance().Now();
  entry->SetTime(now);
  entry->SetModificationTime(now);
  return entry;
}

bool IsPossible(const SDI::PositionC& grid) {
  const auto isNear = [](double value) { return std::abs(value) <= FARTHEST; };  // NaN is not
  return isNear(grid.GetOrd1()) && isNear(grid.GetOrd2()) &&
         (isNear(grid.GetOrd3()) || grid.GetOrd3() == SDI::NO_HEIGHT);
}

SDI::PositionC MakeEnteredPosition(double easting, double northing, double height) {
  auto position = SDI::PositionC::InGrid(northing, easting, height);
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  position.SetCoordinateSubClass(SDI::PositionC::CSC_User);
  position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Entered);
  position.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Entered);
  return position;
}

ODM::DbTechnicalPointRefC CreateControlPoint(ODM::DbDatabaseC& job, const StringC& id, double easting, double northing,
                                             double height) {
  SDI::PositionC position = MakeEnteredPosition(easting, northing, height);
  position.SetInstrumentGroup(SDI::PositionC::IG_TPS);
  const auto point = ODM::CreateTechnicalPoint(job, id, {});
  ABL::MovePoint(point, position);  // it may hide a measured one
  return point;
}

// ---- records

ODM::DbGenericResultRefC FindPointRecord(const ODM::DbTechnicalPointRefC& point, const char* name) {
  ODM::DbGenericResultPointFilterC ofPoint(point);
  const ODM::DbGenericResultFilterListC filters{&ofPoint};
  for (const auto& record : ODM::DbGenericResultExtentC(*point->GetDatabase()).Select(&filters))
    if (record->GetTypeName() == name) return record;
  return {};
}

PointRecordsC::PointRecordsC(const char* recordName, const char* linkName, const char* linkField)
    : m_record(recordName), m_link(linkName), m_field(linkField) {}

ODM::DbGenericResultRefC PointRecordsC::Create(const ODM::DbTechnicalPointRefC& point,
                                               const ODM::DbApplicationRefC& application) const {
  const auto record = point->GetDatabase()->Add(ODM::DbGenericResultC(m_record, STANDS_ALONE, 0));
  record->SetTime(BSS::ClockC::Instance().Now());
  record->SetApplication(application);
  record->SetTechnicalPoint(point);
  point->GetGenericResult(m_link, true)->SetField(m_field, {ODM::DbVariantC::VT_ULong, record.GetUniqueId()});
  return record;
}

void PointRecordsC::Delete(const ODM::DbTechnicalPointRefC& point) const {
  if (auto record = Find(point); record.IsInDB()) record.Delete();
}

void PointRecordsC::ForEach(
    ODM::DbDatabaseC& job,
    const std::function<void(const ODM::DbGenericResultRefC&, const ODM::DbTechnicalPointRefC&)>& take) const {
  ODM::DbGenericResultNameFilterC named(m_record, STANDS_ALONE);
  const ODM::DbGenericResultFilterListC filters{&named};
  for (const auto& record : ODM::DbGenericResultExtentC(job).Select(&filters)) {
    const auto point = record->GetTechnicalPoint();
    if (point.IsInDB() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) take(record, point);
  }
}

// ---- rows

ListedPointsIteratorC::ListedPointsIteratorC(SourceS source)
    : PointListIteratorC(nullptr, {}), m_source(std::move(source)) {
  SetDatabase(m_source.job());
}
bool ListedPointsIteratorC::Reload() {  // after each change of the job, most of which don't touch the list
  const unsigned now = m_source.revision();
  if (m_revision == now) return true;
  m_revision = now;
  std::vector<uint32_t> ids;
  std::vector<StringC> names;
  m_source.read(ids, names);
  SetIds(std::move(ids), std::move(names));
  return true;
}
GUI::ListIteratorC* ListedPointsIteratorC::Clone() const { return new ListedPointsIteratorC(*this); }
}
