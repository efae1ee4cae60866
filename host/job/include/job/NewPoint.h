#pragma once
#include "job/Points.h"

namespace ODM {
// The point of that name. A job that has none gets one, without a position.
DbAbstractPointRefC GetOrCreatePoint(DbDatabaseC&, const StringC& pointId);

// One more position of the point of that name. time: days; NaN is now.
DbTechnicalPointRefC CreateTechnicalPoint(DbDatabaseC&, const StringC& pointId, const SDI::PositionC&,
                                          double time = NAN);

DbGenericResultIteratorC FindRecords(DbDatabaseC&, const char* typeName);  // whatever they belong to
// Hidden points by azimuth and distance from there. Fast: a job may have thousands from elsewhere.
DbApplicationIteratorC FindHiddenPointsFrom(const DbAbstractPointRefC&);

// Values of records that name one of the former positions name the new one from now on.
void RenewValues(const std::vector<DbTechnicalPointRefC>& former, const DbTechnicalPointRefC& now);
}
