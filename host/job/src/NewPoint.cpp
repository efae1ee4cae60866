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
}
