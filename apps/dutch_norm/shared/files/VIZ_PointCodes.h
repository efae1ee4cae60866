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
  PointCodesS Get(const ODM::DbTechnicalPointRefC&) const;  // all empty: it has none

 private:
  void BeginLines(ODM::DbDatabaseC&);
  std::unordered_map<uint32_t, PointCodesS> m_codes;  // by the id of the named point
};
}
