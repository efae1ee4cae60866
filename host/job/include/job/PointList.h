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

struct PointRowS {
  uint32_t id, pointId;  // of the position, and of the point that it belongs to
  StringC name;
  int coordinateClass, instrumentGroup;
  unsigned status;
  double time, ord1, ord2, ord3;
  bool isInGrid;  // northing, easting, height; else the place is geodetic or cartesian
};
// Every position of the job, deleted ones too, in one query and in the order of their records. `take` may read the job
// but not change it.
void ForEachPointRow(DbDatabaseC&, const std::function<void(PointRowS&)>& take);

// The codes of each position that has any, of its own or of its point. NULL_ID stands for a code with attributes: who
// wants those reads them from the point.
std::unordered_map<uint32_t, std::vector<uint32_t>> GetPointCodes(DbDatabaseC&);
}
