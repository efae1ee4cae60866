#pragma once
#include "job/Database.h"

namespace ODM {
struct NamedPointS {
  StringC id;
  uint32_t uniqueId;
};
// All points that have a place and are not deleted, in one query: for who needs no more of them than this. Of one id
// the point comes first that FindTechnicalPoint finds.
std::vector<NamedPointS> ReadPointIds(DbDatabaseC&);
}
