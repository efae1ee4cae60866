#include "model/HYB_AppDbResults.h"

#include "base/Clock.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"

namespace HYB {
namespace {
constexpr const char *ROLE = "ColCenterMeas", *OPEN_COLUMN = "GirderChkOpen", *CENTER = "Center";

class DbColumnResultAccessor : public ODM::DbGenericResultAccessorC {
 public:
  const char* GetAccessorName() const override { return "PointResult"; }

  void Write(const Column& column) {
    WritePoints("Corner", column.Corners);
    WritePoints("Flange", column.Flanges);
    WriteSpread("StdDevX", column.GetCenterStatisticX());
    WriteSpread("StdDevY", column.GetCenterStatisticY());
    WriteSpread("StdDevZ", column.GetCenterStatisticHt());
  }
  void Read(Column& column) const {
    column.Corners = ReadPoints("Corner", Column::MOST_CORNERS);
    column.Flanges = ReadPoints("Flange", Column::MOST_FLANGES);
    // The fields are there also when their points are gone.
    ODM::DbVariantC field;
    column.Type = ReadValue("Flange1", field) ? Column::MT_Flanges : Column::MT_Corners;
    const std::string next = std::to_string(column.GetPointCount() + 1);
    column.IsCorrected = ReadValue(((column.Type == Column::MT_Flanges ? "Flange" : "Corner") + next).c_str(), field);
  }

 private:
  void WritePoints(const std::string& name, const Column::PointsT& points) {
    for (size_t i = 0; i < points.size(); ++i)
      StoreValue((name + std::to_string(i + 1)).c_str(), ODM::DbVariantC(points[i]));
  }
  void WriteSpread(const char* name, const Column::MeanValue& value) {
    if (value.StdDev >= 0) SetNumber(name, value.StdDev, ODM::DbVariantC::U_Length);
  }
  // A point that is gone from the job is left out.
  Column::PointsT ReadPoints(const std::string& name, size_t most) const {
    Column::PointsT points;
    ODM::DbVariantC value;
    for (size_t i = 1; i <= most && ReadValue((name + std::to_string(i)).c_str(), value); ++i) {
      const auto point = value.GetTechPointRef();
      if (point.IsValid() && !(point->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) points.push_back(point);
    }
    return points;
  }
};

ODM::DbPointResultRefC FindRecord(const ODM::DbTechnicalPointRefC& center) {
  for (const auto& record : center->GetPointResults().Select())
    if (!record.IsNull() && record->GetRoleName() == ROLE) return record;
  return {};
}

void LogStatistics(const char* title, const Column::MeanValue& value) {
  if (value.StdDev < 0) return;
  auto& log = UTLEx::ThisAppC::Log();
  log.Write(LOG::Info, title);
  log.Write(LOG::Info, " mean: %.3f", value.Mean);
  log.Write(LOG::Info, " stdDevOfAny: %f", value.StdDevOfAny);
  log.Write(LOG::Info, " stdDev: %f", value.StdDev);
}
}

bool IsColumnCenter(const ODM::DbTechnicalPointRefC& point) { return point.IsValid() && !FindRecord(point).IsNull(); }

bool StoreColumn(const Column& column, const ODM::DbApplicationRefC& application) {
  auto center = column.CenterMeasured;
  if (!QTN_ASSERT(center.IsValid()) || !QTN_ASSERT(column.GetPointCount() > 0)) return false;
  auto& log = UTLEx::ThisAppC::Log();
  log.Write(LOG::Info, "Storing column %s", center->GetPointId());
  LogStatistics("Statistics Height:", column.GetCenterStatisticHt());
  LogStatistics("Statistics Easting:", column.GetCenterStatisticX());
  LogStatistics("Statistics Northing:", column.GetCenterStatisticY());
  auto owner = center->GetApplication();
  if (!owner.IsValid()) {
    if (!QTN_ASSERT(application.IsValid())) return false;
    center->SetApplication(owner = application);
  }
  auto record = FindRecord(center);
  if (record.IsNull()) {
    record = center->GetDatabase()->Create<ODM::DbPointResultC>();
    record->SetRoleName(ROLE);
    record->SetApplication(owner);
    record->SetTechnicalPoint(center);
  } else {
    log.Write(LOG::Info, "Updating column: %d (%s)", int(owner.GetUniqueId()), owner->GetName());
  }
  DbColumnResultAccessor fields;
  fields.CreateNew();
  fields.Write(column);
  record->SetGenericResult(fields.GetResult());
  for (const auto& point : *column.GetMeasuredPoints())  // their reflector height can no longer be corrected
    if (const auto run = point->GetApplication(); run.IsValid()) run->SetStatus(ODM::DbApplicationC::AS_HasResults);
  const double now = BSS::ClockC::Instance().Now();
  record->SetTime(now);
  owner->SetModificationTime(now);
  KeepOpenColumn(*center->GetDatabase(), nullptr);
  return true;
}

void KeepOpenColumn(ODM::DbDatabaseC& job, const Column* column) {
  if (auto former = job.FindGenericResult(OPEN_COLUMN); former.IsValid()) former.Delete();
  if (!column) return;
  const auto record = job.Add(ODM::DbGenericResultC(OPEN_COLUMN, 2));
  DbColumnResultAccessor fields;
  fields.Attach(&*record);
  fields.Write(*column);
  record->SetField(CENTER, ODM::DbVariantC(column->CenterMeasured));
}

ColumnPtrT LoadOpenColumn(ODM::DbDatabaseC& job) {
  const auto record = job.FindGenericResult(OPEN_COLUMN);
  DbColumnResultAccessor fields;
  if (!record.IsValid() || !fields.Attach(&*record)) return nullptr;
  const auto column = std::make_shared<Column>();
  fields.Read(*column);
  ODM::DbVariantC center;
  if (fields.ReadValue(CENTER, center)) column->CenterMeasured = center.GetTechPointRef();
  if (column->CenterMeasured.IsValid()) column->Name = column->CenterMeasured->GetPointId();
  return column->GetPointCount() > 0 ? column : nullptr;
}

ColumnsT LoadColumns(ODM::DbDatabaseC& job) {
  ODM::DbPointResRolenameFilterC ofColumns(ROLE);
  const ODM::DbPointResultFilterListC filters{&ofColumns};
  ColumnsT columns;
  for (const auto& record : ODM::DbPointResultExtentC(job).Select(&filters)) {
    const auto center = record.IsNull() ? ODM::DbTechnicalPointRefC() : record->GetTechnicalPoint();
    if (!center.IsValid() || center->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted) continue;
    DbColumnResultAccessor fields;
    if (!fields.Attach(record, false)) continue;
    const auto column = std::make_shared<Column>();
    column->Name = center->GetPointId();
    column->CenterMeasured = center;
    fields.Read(*column);
    column->IsCorrected |= std::ranges::any_of(*column->GetMeasuredPoints(), [&](const auto& point) {
      return ODM::GetMeanOrSelf(point)->GetTime() > record->GetTime();
    });
    columns.push_back(column);
  }
  return columns;
}
}
