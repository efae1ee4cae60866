#pragma once
#include "job/Application.h"
#include "job/Measurement.h"

namespace ODMEx {
constexpr int MK_Orientation = 1;  // DbTPSMeasurementC::GetMeasKind of a sight that a station was set up with

// A setup may have stored the sight to a known point under another name, or without a point of its own: it is the known
// point then, which connects the station with the others. Null: nobody said what was sighted.
ODM::DbTechnicalPointRefC GetSightedPoint(const ODM::DbTPSMeasurementC&);
// What a point was measured with. Null: nothing, or satellites.
ODM::DbTPSMeasurementRefC FindMeasurement(const ODM::DbTechnicalPointRefC&);
}
