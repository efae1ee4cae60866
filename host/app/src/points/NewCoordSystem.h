#pragma once
#include "geometry/Cvt.h"
#include "job/Database.h"

namespace ABL {
// Before the job gets another coordinate system, in the caller's transaction: hidden points that lie in the grid go
// along with the satellites that have measured the points they were found from.
void FreeHiddenPoints(ODM::DbDatabaseC&);
// After that: what total stations have measured from points of satellites goes along with these, and with it what is
// hidden beside that. So does what they have measured of a point that satellites have measured, too, when it lay with
// them in the former system.
void MoveSightsWithSatellites(ODM::DbDatabaseC&, const CVT::CoordSystemDefC& former);
}
