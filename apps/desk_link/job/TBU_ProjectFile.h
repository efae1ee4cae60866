#pragma once
#include "job/Database.h"

namespace TBU {
// The project of Tabuloplan that belongs to a job lies in the job's folder, with the extension tbp.
StringC GetJobFolder(ODM::DbDatabaseC&);
StringC FindProjectFile(ODM::DbDatabaseC&);  // empty: there is none
// Of the working job. Without one the user is asked, and a copy of the template is made. Empty: none, the user knows.
StringC GetJobProjectFile();
// False, and the file is as it was: it has no place for the name.
bool ModifyInternalProjectName(const StringC& file, const StringC& name);
}
