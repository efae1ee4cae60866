#pragma once
#include "model/KRY_Intersection.h"

// The app's records in the measuring job. An intersected point is a technical point of its own with the record
// "FowardIntPoint", which refers to its sights; each sight has the record "FowardIntObserv". Everything throws
// ODM::DbErrorC and belongs into a transaction of the caller.
namespace KRY {
std::vector<IntersectInfoC> ReadAllIntersections(ODM::DbDatabaseC&);  // also those that lost all observations

// Writes point and observations and sets technical point and time.
void StoreIntersection(ODM::DbDatabaseC&, const ODM::DbApplicationRefC&, IntersectInfoC&);
// False: a station stands on the point or was oriented to it.
bool DeleteWithRecords(ODM::DbDatabaseC&, const ODM::DbTechnicalPointRefC&);
ODM::DbAbstractPointRefC FindOrCreatePoint(ODM::DbDatabaseC&, const StringC& pointId);
}
