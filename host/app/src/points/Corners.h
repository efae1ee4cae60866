#pragma once
#include "job/Features.h"
#include "job/Points.h"

namespace ABL {
// A shape begins with two points: the first one of a line or an area waits in a record of it. Null: there is none, or
// it was deleted.
ODM::DbTechnicalPointRefC GetWaitingPoint(const ODM::DbFeatureRefC&);
void SetWaitingPoint(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);

// Without a coordinate system, what satellites have measured has no place in the grid. A shape with such a corner keeps
// the order of all its points until there is one: their numbers, with a space after each.
StringC GetOrder(const ODM::DbFeatureRefC&);
void SetOrder(const ODM::DbFeatureRefC&, const StringC&);
void JoinCornersInOrder(ODM::DbDatabaseC&);  // the job has another coordinate system now
}
