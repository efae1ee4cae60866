#pragma once
#include "job/Features.h"
#include "job/Points.h"

namespace ABL {
// A shape begins with two points: the first one of a line or an area waits in a record of it. Null: there is none, or
// it was deleted.
ODM::DbTechnicalPointRefC GetWaitingPoint(const ODM::DbFeatureRefC&);
void SetWaitingPoint(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);
}
