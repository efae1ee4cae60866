#include "app/Helpers.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "job/Filters.h"
#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
// With its record, which would go over to another measurement of it.
void DeleteMeasurement(const PointT& point) {
  if (!point.IsValid()) return;
  PointResultS::Delete(point);
  ABL::DBCommonFunctionsC::DeleteTechPoint(point->GetDatabase(), point.GetUniqueId(), false);
}
}

std::vector<SDI::PositionC> GetPlaces(const std::vector<PointT>& points) {
  using SDI::PositionC;
  std::vector<PositionC> places;
  std::set<uint32_t> known;
  for (const PointT& point : points) {
    if (!known.insert(point->GetAbstractPoint().GetUniqueId()).second) continue;
    const PointT now = point->GetDatabase()->FindTechnicalPoint(point->GetPointId(), ATY::ITEM_CLASSES);
    PositionC place;
    if (now.IsValid() && ToGrid(now, place)) places.push_back(place);
  }
  return places;
}

void BendsC::Begin(const StringC& itemId, CodeMappingIdT kind, bool withFormerPoints) {
  ReadNew();
  m_itemId = itemId;
  m_kind = kind;
  m_lastBefore = withFormerPoints ? 0 : m_lastRead;
}
const StringC& BendsC::GetCurrentId() const { return m_itemId; }
CodeMappingIdT BendsC::GetKind() const { return m_kind; }
std::vector<PointT> BendsC::GetCurrentPoints() {
  if (!m_itemId.IsEmpty()) ReadNew();
  const auto bend = m_bends.find({ODM::NULL_ID, ATY::ToKey(m_itemId)});
  return bend == m_bends.end() ? std::vector<PointT>() : GetPoints(bend->second, m_lastBefore);
}
void BendsC::End() { m_itemId.Empty(); }

bool BendsC::Abort() {
  const bool isDone = ABL::WriteToJob(m_model.GetDatabase(), [this] {
    std::ranges::for_each(GetCurrentPoints(), &DeleteMeasurement);
    return true;
  });
  if (isDone) End();
  return isDone;
}

// Only this app writes them, so its own records lead to all of them. What was read once stays: points may go, and new
// ones have greater ids.
void BendsC::ReadNew() {
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  if (!job) return;
  ODM::DbApplicationTypeFilterC ofApp{uint32_t(CDT_APP_ID)};
  const ODM::DbApplicationFilterListC filters{&ofApp};
  std::set<uint32_t> found;
  for (const auto& record : ODM::DbApplicationExtentC(*job).Select(&filters)) {
    ODM::DbPointResultIteratorC results;
    const ODM::DbPointResultSortCriterionC byId(false);
    record->GetPointResults().Select(results, nullptr, &byId);
    for (bool next = results.Last(); next && results.GetCurrent().GetUniqueId() > m_lastRead; next = results.Previous())
      found.insert(results.GetCurrent().GetUniqueId());
  }
  for (const uint32_t id : found) {
    PointResultS result;
    if (!result.Read(job->Get<ODM::DbPointResultC>(id)) || result.bend.itemId.IsEmpty()) continue;
    const PointT& item = result.bend.item;
    const auto key = std::pair(item.GetUniqueId(), item.IsNull() ? ATY::ToKey(result.bend.itemId) : std::wstring());
    m_bends.try_emplace(key, BendS{result.bend, {}}).first->second.records.push_back(id);
  }
  if (!found.empty()) m_lastRead = *found.rbegin();
}

bool BendsC::IsPointOf(const BendNoteS& bend, const PointT& point) const {
  const CodeMappingC& mapping = m_model.mapping;
  const ATY::ItemDataS now = ATY::ReadItem(ODM::GetMeanOrSelf(point));
  if (!now.itemId.IsEmpty()) return ATY::IsSame(now.itemId, bend.GetId());
  return now.code.IsEmpty() || !mapping.IsDefined(CMI_BEND_POINT) || mapping.Is(CMI_BEND_POINT, now.code);
}

// A mean has a record of its own; the points of a bend are the measured ones.
std::vector<PointT> BendsC::GetPoints(const BendS& bend, uint32_t after) const {
  std::vector<PointT> points;
  for (const uint32_t id : bend.records) {
    const auto record = m_model.GetDatabase()->Get<ODM::DbPointResultC>(id);
    const PointT point = id > after && record.IsValid() ? record->GetTechnicalPoint() : PointT();
    const auto kind = point.IsValid() ? point->GetCoordinateClass() : SDI::PositionC::CC_Null;
    const bool isMeasured = kind == SDI::PositionC::CC_Measured || kind == SDI::PositionC::CC_Navigated;
    if (isMeasured && IsPointOf(bend, point)) points.push_back(point);
  }
  // One that was measured again keeps its place.
  std::ranges::stable_sort(points, {}, [](const PointT& point) { return point->GetAbstractPoint().GetUniqueId(); });
  return points;
}
std::vector<PointT> BendsC::GetPoints(const StringC& itemId) {
  ReadNew();
  std::vector<PointT> points;
  for (const auto& [key, bend] : m_bends)
    if (ATY::IsSame(bend.GetId(), itemId)) std::ranges::copy(GetPoints(bend), std::back_inserter(points));
  return points;
}
std::vector<std::pair<StringC, std::vector<PointT>>> BendsC::GetAll() {
  ReadNew();
  std::vector<std::pair<StringC, std::vector<PointT>>> all;
  for (const auto& [key, bend] : m_bends)
    if (auto points = GetPoints(bend); !points.empty()) all.emplace_back(bend.GetId(), std::move(points));
  return all;
}

BendNoteS BendsC::FindBend(const StringC& pointId) const {
  const auto named = m_model.GetDatabase() ? m_model.GetDatabase()->FindPoint(pointId) : ODM::DbAbstractPointRefC();
  PointResultS result;
  if (named.IsValid())
    for (const auto& point : named->GetTechnicalPoints().Select())
      if (result.Read(point) && !result.bend.itemId.IsEmpty() && IsPointOf(result.bend, point)) return result.bend;
  return {};
}

void BendsC::DeletePoints(const StringC& itemId, const PointT& but) {
  auto kept = GetCurrentPoints();
  if (but.IsValid()) std::ranges::copy(ODMEx::GetMeasurements(but), std::back_inserter(kept));
  for (const PointT& point : GetPoints(itemId))
    if (!std::ranges::count(kept, point) && !(point == but)) DeleteMeasurement(point);
}
void BendsC::DeleteFormer(const PointT& former) {
  std::vector<PointT> points = ODMEx::GetMeasurements(former);
  points.push_back(former);
  for (const auto& [key, bend] : m_bends)
    if (bend.Is(former)) std::ranges::copy(GetPoints(bend), std::back_inserter(points));
  const auto current = GetCurrentPoints();
  for (const PointT& point : points)
    if (!std::ranges::count(current, point)) DeleteMeasurement(point);
}
void BendsC::Write(const BendS& bend, const BendNoteS& now) const {
  const StringC& attribute = m_model.mapping.GetCodelistName(CMI_BEND_POINT_BEND_ID);
  for (const uint32_t id : bend.records) {
    const auto record = m_model.GetDatabase()->Get<ODM::DbPointResultC>(id);
    WriteBend(record, now);
    const PointT point = record.IsValid() ? record->GetTechnicalPoint() : PointT();
    if (point.IsValid() && ATY::IsSame(ATY::GetVariantString(ATY::ReadItem(point).Get(attribute)), bend.itemId))
      m_model.GetJoints().SetValue(point, CMI_BEND_POINT_BEND_ID, now.itemId);
  }
}
void BendsC::SetItem(const PointT& item, const StringC& formerId) {
  const StringC id = ATY::GetItemId(item);
  ReadNew();
  for (const auto& [key, bend] : m_bends)
    if (bend.item.IsNull() ? ATY::IsSame(bend.itemId, formerId) : bend.Is(item))
      Write(bend, {id, item});
    else if (bend.item.IsNull() && !formerId.IsEmpty() && ATY::IsSame(bend.itemId, id))
      Write(bend, {formerId, {}});
  m_bends.clear();  // the write may yet be undone
  m_lastRead = 0;
}
}
