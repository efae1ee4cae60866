#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
// What the job holds now, in a new file. The job stays open for all who use it. onCopied gets the bytes that each step
// has added; once it answers false the copy ends, and so does this call. DbErrorC, also while the job is being written.
bool CopyJobFile(DbDatabaseC&, const std::filesystem::path&, const std::function<bool(uint64_t)>& onCopied);

// Open jobs whose file is another one now are read anew: the office has put a newer copy there, or their card was away.
// Returns them. Only while nobody works on a record.
std::vector<DbDatabaseC*> FollowJobFiles();
}
