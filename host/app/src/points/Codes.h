#pragma once
#include "job/Codes.h"

namespace ABL {
// The code with its attributes as a new one of another job, in no group there. Inside the caller's transaction.
ODM::DbCodeDescriptorRefC CopyCode(const ODM::DbCodeDescriptorRefC&, ODM::DbDatabaseC& to);
// Null: the job has none of that name among these kinds.
ODM::DbCodeDescriptorRefC FindCode(ODM::DbDatabaseC&, const StringC& name, unsigned kindMask);
}
