#pragma once
#include "job/Features.h"
#include "job/Points.h"

namespace ABL {
// A shape begins with two points: the first one of a line or an area waits in a record of it. Null: there is none, or
// it was deleted.
ODM::DbTechnicalPointRefC GetWaitingPoint(const ODM::DbFeatureRefC&);
void SetWaitingPoint(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);

// Without a coordinate system, what satellites have measured has no place in the grid. Such corners wait for one, and
// those that come after them: the numbers of their points, with a space after each.
StringC GetCornersWithoutPlace(const ODM::DbFeatureRefC&);
void SetCornersWithoutPlace(const ODM::DbFeatureRefC&, const StringC&);
void AppendCornersWithoutPlace(ODM::DbDatabaseC&);  // the job has another coordinate system now
}
