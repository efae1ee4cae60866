#pragma once
#include "job/Database.h"

namespace ABL {
unsigned CountJobHolders(const ODM::DbDatabaseC*);  // job helpers that hold that job open
}
