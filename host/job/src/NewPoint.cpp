#include "job/NewPoint.h"

#include "base/Clock.h"

namespace ODM {
DbAbstractPointRefC GetOrCreatePoint(DbDatabaseC& job, const StringC& pointId) {
  auto point = job.FindPoint(pointId);
  if (point.IsNull()) {
    point = job.Create<DbAbstractPointC>();
    point->SetPointId(pointId);
  }
  return point;
}

DbTechnicalPointRefC CreateTechnicalPoint(DbDatabaseC& job, const StringC& pointId, const SDI::PositionC& position,
                                          double time) {
  const auto point = job.Create<DbTechnicalPointC>();
  point->SetAbstractPoint(GetOrCreatePoint(job, pointId));
  point->SetPosition(position);
  point->SetTime(std::isnan(time) ? BSS::ClockC::Instance().Now() : time);
  return point;
}

namespace {
struct NamesPointFilterC : FilterC<DbGenericResultC> {
  explicit NamesPointFilterC(const DbTechnicalPointRefC& point) {
    Where("t.id IN (SELECT record FROM field WHERE value_type = ? AND value_integer = ?)",
          {int64_t(DbVariantC::VT_TechPointRef), int64_t(point.GetUniqueId())});
  }
};
struct TypeNameFilterC : FilterC<DbGenericResultC> {
  explicit TypeNameFilterC(const char* name) { Where("t.type_name = ?", {std::string(name)}); }
};
struct HiddenFromFilterC : FilterC<DbApplicationC> {
  explicit HiddenFromFilterC(const DbAbstractPointRefC& point) {
    Where(
        "t.appl_type IN (10061, 10162) AND EXISTS (SELECT 1 FROM record r JOIN field f ON f.record = r.id"
        " AND f.name = '_Aux_Point' JOIN tech_point p ON p.id = f.value_integer WHERE r.owner = t.id AND p.point = ?)",
        {int64_t(point.GetUniqueId())});
  }
};
}

DbGenericResultIteratorC FindRecords(DbDatabaseC& job, const char* typeName) {
  TypeNameFilterC named(typeName);
  const DbGenericResultFilterListC filters{&named};
  return DbGenericResultExtentC(job).Select(&filters);
}

DbApplicationIteratorC FindHiddenPointsFrom(const DbAbstractPointRefC& point) {
  HiddenFromFilterC fromThere(point);
  const DbApplicationFilterListC filters{&fromThere};
  return DbApplicationExtentC(*point->GetDatabase()).Select(&filters);
}

void RenewValues(const std::vector<DbTechnicalPointRefC>& former, const DbTechnicalPointRefC& now) {
  for (const auto& one : former) {
    NamesPointFilterC naming(one);
    const DbGenericResultFilterListC filters{&naming};
    for (const auto& record : DbGenericResultExtentC(*one->GetDatabase()).Select(&filters)) {
      std::string name;
      DbVariantC value;
      for (bool more = record->First(name, value); more; more = record->Next(name, value))
        if (value.GetTechPointRef() == one) record->SetField(name.c_str(), DbVariantC(now));
    }
  }
}
}
