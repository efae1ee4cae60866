#pragma once
#include "job/Records.h"

namespace ODM {
DbTPSMeasurementIteratorC GetSights(const DbTechnicalPointRefC&);                 // that the point came from
DbTPSMeasurementIteratorC GetOrientationSights(const DbTPSInstrumentSetupRefC&);  // that the station was set up with

// The known point behind a sight to it, which a free station has noted with its results. Null: there is none.
DbTechnicalPointRefC GetKnownPoint(const DbPointResultRefC&);
DbTechnicalPointRefC GetKnownPoint(const DbTPSMeasurementC&);

enum : uint32_t { AT_FreeStation = 10073, AT_Helmert = 10074 };  // whose application it is
bool IsOfFreeStation(const DbTechnicalPointRefC&);               // one of them wrote the point
// The same, and it was measured to a known point that is still there.
bool IsSightOfFreeStation(const DbTechnicalPointRefC&);
}
