#include "app/Helpers.h"
#include "job/Filters.h"
#include "model/CDT_Pipe.h"

namespace CDT {
void BendsC::Begin(const StringC& itemId, CodeMappingIdT kind) {
  m_itemId = itemId;
  m_kind = kind;
  m_current.clear();
}
const StringC& BendsC::GetCurrentId() const { return m_itemId; }
CodeMappingIdT BendsC::GetKind() const { return m_kind; }
const std::vector<PointT>& BendsC::GetCurrentPoints() const { return m_current; }
void BendsC::Add(const PointT& point) { m_current.push_back(point); }
void BendsC::End() {
  m_itemId.Empty();
  m_current.clear();
}

bool BendsC::Abort() {
  const bool isDone = ABL::WriteToJob(m_model.GetDatabase(), [this] {
    for (PointT& point : m_current)
      if (point.IsValid()) point.Delete();
    return true;
  });
  if (isDone) End();
  return isDone;
}

void BendsC::OnJob(int event, int) {
  if (event == 1) m_isRead = false;
}
bool BendsC::IsCurrent(const PointT& point) const {
  return std::find(m_current.begin(), m_current.end(), point) != m_current.end();
}

// Only this app writes them, so its own records lead to all of them.
std::vector<BendsC::BendS>& BendsC::GetBends() {
  if (std::exchange(m_isRead, true)) return m_bends;
  m_bends.clear();
  m_onJob.Detach();
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  if (!job) return m_bends;
  m_onJob.Attach(job->GetSubject());
  ODM::DbApplicationTypeFilterC ofApp{uint32_t(CDT_APP_ID)};
  const ODM::DbApplicationFilterListC filters{&ofApp};
  ODM::DbApplicationIteratorC records;
  ODM::DbApplicationExtentC(*job).Select(records, &filters);
  std::unordered_map<std::wstring, size_t> places;
  for (bool more = records.First(); more; more = records.Next()) {
    ODM::DbPointResultIteratorC results;
    records.GetCurrent()->GetPointResults().Select(results);
    for (bool next = results.First(); next; next = results.Next()) {
      const PointT point = results.GetCurrent()->GetTechnicalPoint();
      PointResultS result;
      // A mean has a record of its own; the points of a bend are the measured ones.
      if (!point.IsValid() || point->GetCoordinateClass() == SDI::PositionC::CC_Averaged || !result.Read(point) ||
          result.bendItemId.IsEmpty())
        continue;
      const auto [place, isNew] = places.try_emplace(ATY::ToKey(result.bendItemId), m_bends.size());
      if (isNew) m_bends.push_back({result.bendItemId, {}});
      m_bends[place->second].points.push_back(point);
    }
  }
  return m_bends;
}

std::vector<PointT> BendsC::GetPoints(const StringC& itemId) {
  for (const BendS& bend : GetBends())
    if (ATY::IsSame(bend.itemId, itemId)) return bend.points;
  return {};
}
std::vector<StringC> BendsC::GetIds() {
  std::vector<StringC> ids;
  for (const BendS& bend : GetBends()) ids.push_back(bend.itemId);
  return ids;
}

void BendsC::DeletePoints(const StringC& itemId, const PointT& but) {
  for (PointT& point : GetPoints(itemId))
    if (point.IsValid() && !IsCurrent(point) && !(point == but)) point.Delete();
  m_isRead = false;
}
void BendsC::Rename(const StringC& from, const StringC& to) {
  for (const PointT& point : GetPoints(from)) {
    PointResultS result;
    result.Read(point);
    result.bendItemId = to;
    result.Write(point, {});
  }
  m_isRead = false;
}
}
