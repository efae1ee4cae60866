#pragma once
#include "job/Codes.h"

namespace ABL {
// The code with its attributes as a new one of another job, in no group there. Inside the caller's transaction.
ODM::DbCodeDescriptorRefC CopyCode(const ODM::DbCodeDescriptorRefC&, ODM::DbDatabaseC& to);
}
