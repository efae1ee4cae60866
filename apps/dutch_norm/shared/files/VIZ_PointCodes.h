#pragma once
#include "job/Measurement.h"
#include "job/Points.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ {
// What the exchange files tell of a point's codes.
struct PointCodesS {
  StringC classCode, description, group, lineCode;
  uint32_t record = 0;  // as old as the sight that got them
  int GetLineCode() const { return lineCode.IsEmpty() ? 0 : lineCode.GetAt(0) - L'0'; }
  bool IsCorner() const { return GetLineCode() != 0 && GetLineCode() != LC_Point && GetLineCode() != LC_None; }
};

struct SightS {
  ODM::DbTechnicalPointRefC point;
  ODM::DbTPSMeasurementRefC measurement;  // null: by satellites
  PointCodesS codes;
};

// Those of all points of a job, read in one go: each point by itself would take as long as all of them.
class PointCodesC {
 public:
  explicit PointCodesC(ODM::DbDatabaseC&);
  // All empty: it has none. A sight has its own line code, or as the first one that of its point. Others, like a mean,
  // stand alone, as corners do that a station stands on, or was set up with: the line would go on from there.
  PointCodesS Get(const ODM::DbTechnicalPointRefC&, bool isOfSetup = false) const;
  // From the order in which they were measured to that of a file, with the line codes that they have there.
  std::vector<SightS> Arrange(const std::vector<SightS>&) const;

 private:
  std::unordered_map<uint32_t, PointCodesS> m_codes;           // by the id of the named point
  std::unordered_map<uint32_t, uint32_t> m_firstSights;        // likewise
  std::vector<std::vector<uint32_t>> m_lines;                  // their corners likewise, with 0 at either end
  std::multimap<std::pair<uint32_t, uint32_t>, bool> m_sides;  // likewise; true: it ends on an arc
};
}
