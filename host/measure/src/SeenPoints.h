#pragma once
#include "app/Dependents.h"
#include "job/Measurement.h"

namespace TBL::STP {
// Whether the station has its place or its direction from one of the points, as far as that was corrected.
bool IsFoundFrom(const ODM::DbTPSInstrumentSetupRefC&, const ABL::CorrectionsT&);
}
