#pragma once
#include "job/Database.h"

namespace ABL {
// Before the job gets another coordinate system, in the caller's transaction: hidden points that lie in the grid go
// along with the satellites that have measured the points they were found from.
void FreeHiddenPoints(ODM::DbDatabaseC&);
}
