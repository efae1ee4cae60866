#pragma once
#include "line/HVR_Records.h"

namespace HVR {
// Writes levelling lines as a table: for each line what it is, then a row for each sight and each station. Answers how
// many rows there are. Throws IO::IOException; the former file stands as it was then.
int WriteCsv(const StringC& path, const std::vector<ODM::DbApplicationRefC>& lines);
}
