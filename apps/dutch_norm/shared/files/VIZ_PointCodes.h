#pragma once
#include "job/Points.h"

namespace VIZ {
// What the exchange files tell of a point's codes.
struct PointCodesS {
  StringC classCode, description, group, lineCode;
  uint32_t record = 0;  // as old as the first sight
};

// Those of all points of a job, read in one go: each point by itself would take as long as all of them.
class PointCodesC {
 public:
  explicit PointCodesC(ODM::DbDatabaseC&);
  // All empty: it has none. A sight has its own line code, or as the first one that of its point. Others, like a mean,
  // stand alone: the line would go on from there.
  PointCodesS Get(const ODM::DbTechnicalPointRefC&, bool isFormer = false) const;
  // In the order of the lines: a sight that has overwritten another one takes its place. When it closes the outline
  // that began there, or belongs to another line, it stands there (true) and where it was measured.
  template <class RecordsT>
  auto Arrange(RecordsT records, auto getSight) const {
    std::vector<std::pair<decltype(records.GetCurrent()), bool>> all;
    std::vector<uint32_t> places;
    for (const auto& record : records) {
      const ODM::DbTechnicalPointRefC sight = getSight(record);
      const uint32_t place = GetPlace(sight);
      const bool isMoved = sight.IsValid() && place < sight.GetUniqueId(),
                 isTwice = isMoved && m_twice.contains(sight.GetUniqueId());
      const auto at =
          isMoved ? std::ranges::find_if(places, [place](uint32_t one) { return one > place; }) : places.end();
      all.emplace(all.begin() + (at - places.begin()), record, isTwice);
      places.insert(at, place);
      if (isTwice) {
        all.emplace_back(record, false);
        places.push_back(sight.GetUniqueId());
      }
    }
    return all;
  }

 private:
  void BeginLines(ODM::DbDatabaseC&, const ODM::DbTechnicalPointIteratorC& sights);
  uint32_t GetPlace(const ODM::DbTechnicalPointRefC& sight) const;
  std::unordered_map<uint32_t, PointCodesS> m_codes;     // by the id of the named point
  std::unordered_map<uint32_t, uint32_t> m_firstSights;  // likewise
  std::unordered_set<uint32_t> m_twice;                  // sights that stand in two places
  std::set<std::pair<uint32_t, bool>> m_beginnings;      // sights with which a line begins
};
}
