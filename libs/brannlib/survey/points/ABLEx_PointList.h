#pragma once
#include "brannlib/survey/points/ABLEx_PointRecords.h"

namespace ABLEx {
// An app's own points of a job, held in memory: those that pass the filter, in its order. ID is that of the point in
// the job, NAME what the user calls it.
template <class T, uint32_t T::*ID, StringC T::*NAME>
class PointListC {
 public:
  const std::vector<T>& GetAll() const { return m_points; }
  const T* Find(uint32_t id) const {  // null: none of them
    const auto place = m_places.find(id);
    return place == m_places.end() ? nullptr : &m_points[place->second];
  }

  void Clear() {
    m_points.clear();
    OnChanged();
  }
  // found: all that the job holds, by ID.
  void Read(ODM::DbDatabaseC& job, const ABL::DMPointFilterSettingC& filter, std::unordered_map<uint32_t, T> found) {
    std::vector<T> listed;
    listed.reserve(found.size());
    ABL::PointListIteratorC points(&job, filter);
    points.Reset();
    std::unordered_map<std::wstring, uint32_t> latest;  // a mere sight at a point may be newer, and listed in its place
    for (const auto& [id, point] : found) {
      uint32_t& last = latest[(point.*NAME).str()];
      last = std::max(last, id);
    }
    for (bool more = !found.empty() && !points.IsEmpty(); more; more = points.Advance()) {
      auto point = found.find(points.GetPointRef().GetUniqueId());
      if (const auto named = latest.find(points.GetElementStr().str()); point == found.end() && named != latest.end())
        point = found.find(named->second);
      if (point == found.end()) continue;
      listed.push_back(std::move(point->second));
      found.erase(point);
    }
    m_sort = filter.GetSort();
    m_points = std::move(listed);
    OnChanged();
  }
  // As it is now in the job; null: it has gone.
  void Update(uint32_t id, const T* now) {
    const auto place = m_places.find(id);
    const bool isByTime = m_sort == SORT_OldestFirst || m_sort == SORT_NewestFirst;
    if (now && place != m_places.end() && (isByTime || m_points[place->second].*NAME == now->*NAME)) {
      m_points[place->second] = *now;
    } else {
      if (place != m_places.end()) m_points.erase(m_points.begin() + std::ptrdiff_t(place->second));
      if (now) m_points.insert(FindPlace(now->*NAME), *now);
    }
    OnChanged();
  }

  // For what follows other points: neither ID nor NAME.
  void ForEach(const std::function<void(T&)>& edit) {
    for (T& point : m_points) edit(point);
  }

  // Its rows. job holds a reference to whatever the list lives in.
  std::unique_ptr<ABL::PointListIteratorC> CreateIterator(std::function<ODM::DbDatabaseC*()> job) const {
    return std::make_unique<ListedPointsIteratorC>(
        ListedPointsIteratorC::SourceS{std::move(job), [this] { return m_revision; },
                                       [this](std::vector<uint32_t>& ids, std::vector<StringC>& names) {
                                         for (const T& point : m_points) {
                                           ids.push_back(point.*ID);
                                           names.push_back(point.*NAME);
                                         }
                                       }});
  }

 private:
  enum SortT { SORT_Descending = 2, SORT_OldestFirst = 3, SORT_NewestFirst = 4 };

  auto FindPlace(const StringC& name) const {
    if (m_sort == SORT_NewestFirst) return m_points.begin();
    if (m_sort == SORT_OldestFirst) return m_points.end();
    const auto isBefore = [](const StringC& a, const StringC& b) {  // 9 comes before 10
      return a.GetLength() != b.GetLength() ? a.GetLength() < b.GetLength() : a < b;
    };
    return std::find_if(m_points.begin(), m_points.end(), [&](const T& other) {
      return m_sort == SORT_Descending ? isBefore(other.*NAME, name) : isBefore(name, other.*NAME);
    });
  }
  void OnChanged() {
    ++m_revision;
    m_places.clear();
    for (size_t i = 0; i < m_points.size(); ++i) m_places.emplace(m_points[i].*ID, i);
  }
  std::vector<T> m_points;
  std::unordered_map<uint32_t, size_t> m_places;
  unsigned m_revision = 0;
  int m_sort = 0;
};
}
