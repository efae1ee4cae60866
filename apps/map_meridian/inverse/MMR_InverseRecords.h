#pragma once
#include "MMR_Model.h"
#include "inverse/MMR_InverseModel.h"

namespace MMR {
// The job's record of the app, with the setup that went before the inverse. In the caller's transaction; throws
// ODM::DbErrorC.
ODM::DbApplicationRefC WriteApplicationRecord(ODM::DbDatabaseC&, int setupType);
// One inverse under that record, likewise.
void WriteInverseRecord(ODM::DbDatabaseC&, const MmrModelC&, const InverseModelC&);
StringC QuadrantOf(double azimuth);  // NE, SE, SW, NW; the border belongs to the next one
}
