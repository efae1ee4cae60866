#pragma once
#include "job/Points.h"

namespace VIZ {
// What the exchange files tell of a point's codes.
struct PointCodesS {
  StringC classCode, description, group, lineCode;
};

// Those of all points of a job, read in one go: each point by itself would take as long as all of them.
class PointCodesC {
 public:
  explicit PointCodesC(ODM::DbDatabaseC&);
  // All empty: it has none. A sight has its own line code, or as the first one that of its point. Others, like a mean,
  // stand alone: the line would go on from there.
  PointCodesS Get(const ODM::DbTechnicalPointRefC&) const;

 private:
  void BeginLines(ODM::DbDatabaseC&);
  std::unordered_map<uint32_t, PointCodesS> m_codes;     // by the id of the named point
  std::unordered_map<uint32_t, uint32_t> m_firstSights;  // likewise
};
}
