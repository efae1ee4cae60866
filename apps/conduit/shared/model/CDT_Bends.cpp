#include "app/Helpers.h"
#include "brannlib/jobs/ODMEx_Mean.h"
#include "job/Filters.h"
#include "measure/IdGenerator.h"
#include "model/CDT_Pipe.h"

namespace CDT {
namespace {
// A mean goes on without this measurement, and goes with the last one.
void DeleteMeasurement(PointT point) {
  const auto named = point->GetAbstractPoint();
  const StringC id = point->GetPointId();
  ODM::DbDatabaseC* job = point->GetDatabase();
  PointResultS::Delete(point);
  point.Delete();
  if (!named.IsValid()) return;
  ABL::AverageHelperC average;
  average.SetPointId(id);
  average.SetDatabase(job);
  bool isOutOfLimit = false;
  if (average.CalculateAverage(isOutOfLimit)) return;
  PointT mean = average.GetAveragedPoint();
  if (!mean.IsValid()) return;
  for (const auto& position : named->GetTechnicalPoints().Select()) {
    SDI::PositionC left = position->GetPosition();
    if (left.GetCoordinateClass() != SDI::PositionC::CC_Measured || !ToGrid(left)) continue;
    left.SetCoordinateClass(SDI::PositionC::CC_Averaged);
    mean->SetPosition(left);
    return;
  }
  PointResultS::Delete(mean);
  mean.Delete();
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
  const BendS* bend = m_itemId.IsEmpty() ? nullptr : Find(m_itemId);
  return bend ? GetPoints(*bend, m_lastBefore) : std::vector<PointT>();
}
void BendsC::End() { m_itemId.Empty(); }

bool BendsC::Abort() {
  const bool isDone = ABL::WriteToJob(m_model.GetDatabase(), [this] {
    for (const PointT& point : GetCurrentPoints())
      if (point.IsValid()) DeleteMeasurement(point);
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
    const StringC itemId = ReadBend(job->Get<ODM::DbPointResultC>(id));
    if (itemId.IsEmpty()) continue;
    BendS& bend = m_bends[ATY::ToKey(itemId)];
    bend.itemId = itemId;
    bend.records.push_back(id);
  }
  if (!found.empty()) m_lastRead = *found.rbegin();
}

// A mean has a record of its own; the points of a bend are the measured ones.
std::vector<PointT> BendsC::GetPoints(const BendS& bend, uint32_t after) const {
  std::vector<PointT> points;
  for (const uint32_t id : bend.records) {
    const PointT point = id > after ? GetPoint(m_model.GetDatabase()->Get<ODM::DbPointResultC>(id)) : PointT();
    if (point.IsValid() && point->GetCoordinateClass() != SDI::PositionC::CC_Averaged) points.push_back(point);
  }
  // One that was measured again keeps its place.
  std::ranges::stable_sort(points, {}, [](const PointT& point) { return point->GetAbstractPoint().GetUniqueId(); });
  return points;
}
const BendsC::BendS* BendsC::Find(const StringC& itemId) {
  ReadNew();
  const auto bend = m_bends.find(ATY::ToKey(itemId));
  return bend == m_bends.end() ? nullptr : &bend->second;
}
std::vector<PointT> BendsC::GetPoints(const StringC& itemId) {
  const BendS* bend = Find(itemId);
  return bend ? GetPoints(*bend) : std::vector<PointT>();
}
std::vector<std::pair<StringC, std::vector<PointT>>> BendsC::GetAll() {
  ReadNew();
  std::vector<std::pair<StringC, std::vector<PointT>>> all;
  for (const auto& [key, bend] : m_bends)
    if (auto points = GetPoints(bend); !points.empty()) all.emplace_back(bend.itemId, std::move(points));
  return all;
}

StringC BendsC::FindBend(const StringC& pointId) {
  ODM::DbDatabaseC* job = m_model.GetDatabase();
  if (!job || !job->FindPoint(pointId).IsValid()) return {};
  const auto isIt = [&](const PointT& point) { return point->GetPointId() == pointId; };
  for (const auto& [itemId, points] : GetAll())
    if (std::ranges::any_of(points, isIt)) return itemId;
  return {};
}

void BendsC::DeletePoints(const StringC& itemId, const PointT& but) {
  auto kept = GetCurrentPoints();
  if (but.IsValid()) std::ranges::copy(ODMEx::GetMeasurements(but), std::back_inserter(kept));
  for (const PointT& point : GetPoints(itemId))
    if (point.IsValid() && std::ranges::find(kept, point) == kept.end() && !(point == but)) DeleteMeasurement(point);
}
void BendsC::DeleteFormer(const PointT& former) {
  if (ABL::DBCommonFunctionsC::IsUsedBySetup(former)) return;
  std::vector<PointT> points{former};
  std::ranges::copy(ODMEx::GetMeasurements(former), std::back_inserter(points));
  const auto current = GetCurrentPoints();
  for (PointT& point : points) {
    if (!point.IsValid() || std::ranges::find(current, point) != current.end()) continue;
    PointResultS::Delete(point);
    point.Delete();
  }
}
void BendsC::Rename(const BendS& bend, const StringC& to) const {
  const StringC& attribute = m_model.mapping.GetCodelistName(CMI_BEND_POINT_BEND_ID);
  for (const uint32_t id : bend.records) {
    const auto record = m_model.GetDatabase()->Get<ODM::DbPointResultC>(id);
    WriteBend(record, to);
    const PointT point = GetPoint(record);
    if (point.IsValid() && ATY::IsSame(ATY::GetVariantString(ATY::ReadItem(point).Get(attribute)), bend.itemId))
      m_model.GetJoints().SetValue(point, CMI_BEND_POINT_BEND_ID, to);
  }
}
void BendsC::Rename(const StringC& from, const StringC& to) {
  const BendS *renamed = Find(from), *former = Find(to);
  if (renamed) Rename(*renamed, to);
  if (former) Rename(*former, from);
  m_bends.clear();  // the write may yet be undone
  m_lastRead = 0;
}
}
