#pragma once
#include "job/Records.h"

namespace ODM {
// The known point behind a sight to it, which a free station has noted with its results. Null: there is none.
DbTechnicalPointRefC GetKnownPoint(const DbPointResultRefC&);
DbTechnicalPointRefC GetKnownPoint(const DbTPSMeasurementC&);
}
