#pragma once
#include "job/Records.h"

namespace ODM {
DbTPSMeasurementIteratorC GetSights(const DbTechnicalPointRefC&);                 // that the point came from
DbTPSMeasurementIteratorC GetOrientationSights(const DbTPSInstrumentSetupRefC&);  // that the station was set up with

// The known point behind a sight to it, which a free station has noted with its results. Null: there is none.
DbTechnicalPointRefC GetKnownPoint(const DbPointResultRefC&);
DbTechnicalPointRefC GetKnownPoint(const DbTPSMeasurementC&);

bool IsOfFreeStation(const DbTechnicalPointRefC&);  // it wrote the point
// The same, and it was measured to a known point that is still there.
bool IsSightOfFreeStation(const DbTechnicalPointRefC&);
}
