#include "app/Points.h"
#include "base/Log.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Media.h"
#include "job/Points.h"
#include "points/PointFilter.h"

namespace ABL {
namespace {
constexpr int ANYTHING_CHANGED = 1, FILTER_CHANGED = 3, FILTER_VALUE = 2;  // notices of a job

StringC IdText(uint32_t id) { return StringC(std::to_wstring(id)); }
}

bool IndexedListIteratorC::Advance() {
  if (m_index + 1 >= GetItemCount()) return false;
  ++m_index;
  return true;
}
bool IndexedListIteratorC::StepBack() {
  if (m_index == 0) return false;
  --m_index;
  return true;
}
void IndexedListIteratorC::Reset(bool toEnd) { SetIndex(toEnd ? GetItemCount() - 1 : 0); }
bool IndexedListIteratorC::IsAtBegin() const { return m_index == 0; }
bool IndexedListIteratorC::IsAtEnd() const { return m_index + 1 >= GetItemCount(); }
int IndexedListIteratorC::GetIndex() const { return m_index; }
void IndexedListIteratorC::SetIndex(int index) { m_index = std::clamp(index, 0, std::max(0, GetItemCount() - 1)); }

CommonDbListIteratorC::CommonDbListIteratorC() = default;
CommonDbListIteratorC::CommonDbListIteratorC(const CommonDbListIteratorC& other)
    : IndexedListIteratorC(other),
      m_isStale(other.m_isStale),
      m_database(other.m_database),
      m_ids(other.m_ids),
      m_texts(other.m_texts) {
  if (m_database) m_jobObserver.Attach(m_database->GetSubject());
}

const StringC& CommonDbListIteratorC::GetElementStr() const {
  static const StringC none;
  ReloadWhenStale();
  const size_t index = size_t(GetIndex());
  if (index >= m_ids.size()) return none;
  return index < m_texts.size() ? m_texts[index] : GetUniqueStr();
}
const StringC& CommonDbListIteratorC::GetUniqueStr() const {
  ReloadWhenStale();
  m_unique = m_ids.empty() ? StringC() : IdText(GetCurrentId());
  return m_unique;
}
int CommonDbListIteratorC::GetItemCount() const {
  ReloadWhenStale();
  return int(m_ids.size());
}

bool CommonDbListIteratorC::Search(const StringC& text, bool nearest) {
  ReloadWhenStale();
  const auto& texts = m_texts;
  auto found = std::find(texts.begin(), texts.end(), text);
  if (found == texts.end() && nearest) {
    for (auto it = texts.begin(); it != texts.end(); ++it) {
      if (text < *it && (found == texts.end() || *it < *found)) found = it;
    }
    if (found == texts.end()) found = texts.begin();
  }
  if (found == texts.end()) return false;
  SetIndex(int(found - texts.begin()));
  return true;
}
bool CommonDbListIteratorC::SearchUnique(const StringC& text, bool nearest) {
  ReloadWhenStale();
  long wanted = 0;
  if (!text.ToLong(wanted) || wanted < 0) return false;  // 0: the row for none, where there is one
  auto found = std::find(m_ids.begin(), m_ids.end(), uint32_t(wanted));
  if (found == m_ids.end() && nearest) {
    for (auto it = m_ids.begin(); it != m_ids.end(); ++it) {
      if (*it > uint32_t(wanted) && (found == m_ids.end() || *it < *found)) found = it;
    }
  }
  if (found == m_ids.end()) return false;
  SetIndex(int(found - m_ids.begin()));
  return true;
}

bool CommonDbListIteratorC::SetDatabase(ODM::DbDatabaseC* job) {
  m_jobObserver.Detach();
  m_database = job;
  if (job) m_jobObserver.Attach(job->GetSubject());
  return Reload();
}
bool CommonDbListIteratorC::IsUsable() const { return m_database && m_database->IsOpen(); }
ODM::DbDatabaseC* CommonDbListIteratorC::GetDatabase() const { return IsUsable() ? m_database.p : nullptr; }

void CommonDbListIteratorC::StayWithRecord() { m_staysWithRecord = true; }

void CommonDbListIteratorC::SetIds(std::vector<uint32_t> ids, std::vector<StringC> texts) {
  m_isStale = false;
  const uint32_t current = GetCurrentId();
  const StringC name = GetElementStr();
  const int index = GetIndex();
  m_ids = std::move(ids);
  m_texts = std::move(texts);
  auto same = std::find(m_ids.begin(), m_ids.end(), current);
  const bool isGone = same == m_ids.end();
  SetIndex(isGone ? index : int(same - m_ids.begin()));
  if (m_staysWithRecord && isGone && current != ODM::NULL_ID && !Search(name, false)) SelectNone();
}
uint32_t CommonDbListIteratorC::GetCurrentId() const {
  ReloadWhenStale();
  const size_t index = size_t(GetIndex());
  return index < m_ids.size() ? m_ids[index] : ODM::NULL_ID;
}
void CommonDbListIteratorC::OnJobChanged(int event, int value) {
  m_isStale |= event == ANYTHING_CHANGED || (event == FILTER_CHANGED && value == FILTER_VALUE);
}
void CommonDbListIteratorC::ReloadWhenStale() const {
  if (std::exchange(m_isStale, false)) const_cast<CommonDbListIteratorC*>(this)->Reload();
}

namespace {
struct RowsT {
  std::vector<uint32_t> Ids;
  std::vector<StringC> Names;
};

// Rows of a job; an unreadable job gives none.
bool TryRead(const std::function<RowsT()>& read, RowsT& rows) {
  try {
    rows = read();
    return true;
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Error, "The list cannot be read: %s", error.what());
    return false;
  }
}

// By name, records of one name in the order in which they were made.
template <class T>
RowsT ReadByName(ODM::DbDatabaseC* job, const ODM::FilterListC<T>& filter) {
  std::set<std::pair<StringC, uint32_t>> sorted;
  ODM::IteratorC<T> records;
  if (job) ODM::ExtentC<T>(*job).Select(records, &filter);
  for (bool more = job && records.First(); more; more = records.Next()) {
    const auto record = records.GetCurrent();
    if (!record.IsNull()) sorted.emplace(record->GetName(), record.GetUniqueId());
  }
  RowsT rows;
  for (const auto& [name, id] : sorted) {
    rows.Ids.push_back(id);
    rows.Names.push_back(name);
  }
  return rows;
}

struct PointRowT {
  uint32_t Id, PointId;
  StringC Name;
  int Class;
  double Time;
  // A lower class number is the higher class; among equals the newer one counts.
  bool IsBetterThan(const PointRowT& other) const {
    return Class != other.Class ? Class < other.Class : std::pair(Time, Id) > std::pair(other.Time, other.Id);
  }
};

void KeepHighestClass(std::vector<PointRowT>& rows) {
  std::sort(rows.begin(), rows.end(), [](const auto& a, const auto& b) { return a.PointId < b.PointId; });
  size_t kept = 0;
  for (PointRowT& row : rows) {
    const bool isKnown = kept > 0 && rows[kept - 1].PointId == row.PointId;
    if (!isKnown)
      std::swap(rows[kept++], row);
    else if (row.IsBetterThan(rows[kept - 1]))
      std::swap(rows[kept - 1], row);
  }
  rows.resize(kept);
}

void SortPoints(std::vector<PointRowT>& rows, int sort) {
  auto byId = [](const PointRowT& a, const PointRowT& b) {
    return a.Name == b.Name ? std::pair(a.Class, a.Id) < std::pair(b.Class, b.Id) : IsPointIdLess(a.Name, b.Name);
  };
  auto byIdDown = [](const PointRowT& a, const PointRowT& b) {
    return a.Name == b.Name ? std::pair(a.Class, a.Id) < std::pair(b.Class, b.Id) : IsPointIdLess(b.Name, a.Name);
  };
  auto byTime = [](const PointRowT& a, const PointRowT& b) {
    return std::pair(a.Time, a.Id) < std::pair(b.Time, b.Id);
  };
  auto byTimeDown = [&](const PointRowT& a, const PointRowT& b) { return byTime(b, a); };
  switch (sort) {
    case PS_IdDown:
      std::sort(rows.begin(), rows.end(), byIdDown);
      break;
    case PS_OldestFirst:
      std::sort(rows.begin(), rows.end(), byTime);
      break;
    case PS_NewestFirst:
      std::sort(rows.begin(), rows.end(), byTimeDown);
      break;
    default:
      std::sort(rows.begin(), rows.end(), byId);
      break;
  }
}

std::vector<PointRowT> ReadPoints(ODM::DbDatabaseC& job, const DMPointFilterSettingC& setting) {
  const PointFilterC filter(job, setting);
  const auto active = setting.PassesOverJobFilter() ? std::nullopt : GetActivePointFilter(job);
  const std::optional<PointFilterC> activeFilter =
      active ? std::optional<PointFilterC>(std::in_place, job, *active) : std::nullopt;
  std::vector<PointRowT> rows;
  const auto take = [&](ODM::PointRowS& row) {
    if (filter.Passes(row) && (!activeFilter || activeFilter->Passes(row)))
      rows.push_back({row.id, row.pointId, std::move(row.name), row.coordinateClass, row.time});
  };
  if (!setting.GetIds()) return ODM::ForEachPointRow(job, take), rows;
  for (const uint32_t id : *setting.GetIds()) {  // few of perhaps very many
    const auto point = job.Get<ODM::DbTechnicalPointC>(id);
    const auto named = point.IsNull() ? ODM::DbAbstractPointRefC() : point->GetAbstractPoint();
    if (named.IsNull()) continue;
    const SDI::PositionC& position = point->GetPosition();
    ODM::PointRowS row{id,
                       named.GetUniqueId(),
                       named->GetPointId(),
                       point->GetCoordinateClass(),
                       position.GetInstrumentGroup(),
                       point->GetStatus(),
                       point->GetTime(),
                       position.GetOrd1(),
                       position.GetOrd2(),
                       position.GetOrd3(),
                       position.GetCRS().GetSystemKind() == SDI::CrsC::CS_Grid};
    take(row);
  }
  return rows;
}
}

PointListIteratorC::PointListIteratorC(ODM::DbDatabaseC* job, const DMPointFilterSettingC& filter) : m_filter(filter) {
  SetDatabase(job);
}
PointListIteratorC::PointListIteratorC(const PointListIteratorC&) = default;

bool PointListIteratorC::Reload() {
  auto read = [this] {
    RowsT rows;
    if (!GetDatabase()) return rows;
    auto points = ReadPoints(*GetDatabase(), m_filter);
    if (m_filter.GetPointMode() == PM_HighestClass) {
      KeepHighestClass(points);
      for (const PointRowT& point : points) {  // measured again, it has another record, and its tick
        const uint32_t former = std::exchange(m_shown[point.PointId], point.Id);
        if (former != point.Id && m_checked.erase(former) > 0) m_checked.insert(point.Id);
      }
    }
    SortPoints(points, m_filter.GetSort());
    for (PointRowT& point : points) {
      rows.Ids.push_back(point.Id);
      rows.Names.push_back(std::move(point.Name));
    }
    return rows;
  };
  RowsT rows;
  const bool isRead = TryRead(read, rows);
  SetIds(std::move(rows.Ids), std::move(rows.Names));
  return isRead;
}
ODM::DbTechnicalPointRefC PointListIteratorC::GetPointRef() const { return GetCurrentRecord<ODM::DbTechnicalPointC>(); }
GUI::ListIteratorC* PointListIteratorC::Clone() const { return new PointListIteratorC(*this); }
bool PointListIteratorC::IsChecked() const { return m_checked.contains(GetCurrentId()); }
bool PointListIteratorC::SetChecked(bool checked) {
  if (GetItemCount() == 0) return false;
  if (checked) {
    m_checked.insert(GetCurrentId());
  } else {
    m_checked.erase(GetCurrentId());
  }
  return true;
}
std::vector<ODM::DbTechnicalPointRefC> PointListIteratorC::GetChecked() const {
  std::vector<ODM::DbTechnicalPointRefC> checked;
  for (const uint32_t id : IsUsable() ? m_checked : std::set<uint32_t>())
    if (auto point = GetDatabase()->Get<ODM::DbTechnicalPointC>(id); point.IsValid())
      checked.push_back(std::move(point));
  return checked;
}
const DMPointFilterSettingC& PointListIteratorC::GetFilter() const { return m_filter; }
void PointListIteratorC::SetFilter(const DMPointFilterSettingC& filter) {
  m_filter = filter;
  Reload();
}

CodesIteratorC::CodesIteratorC(unsigned kindMask) : m_kindMask(kindMask) {}
bool CodesIteratorC::Reload() {
  ODM::DbCodeKindFilterC ofKind(m_kindMask);
  RowsT rows;
  const bool isRead = TryRead([&] { return ReadByName<ODM::DbCodeDescriptorC>(GetDatabase(), {&ofKind}); }, rows);
  SetIds(std::move(rows.Ids), std::move(rows.Names));
  return isRead;
}
ODM::DbCodeDescriptorRefC CodesIteratorC::GetCode() const { return GetCurrentRecord<ODM::DbCodeDescriptorC>(); }

bool ScanListIteratorC::Reload() {
  RowsT rows;
  const bool isRead = TryRead([&] { return ReadByName<ODM::DbScanC>(GetDatabase(), {}); }, rows);
  SetIds(std::move(rows.Ids), std::move(rows.Names));
  return isRead;
}
ODM::DbScanRefC ScanListIteratorC::GetScan() const { return GetCurrentRecord<ODM::DbScanC>(); }

FeatureListIteratorC::FeatureListIteratorC(unsigned kindMask) : m_kindMask(kindMask) {}
bool FeatureListIteratorC::Reload() {
  ODM::DbFeatureKindFilterC ofKind(m_kindMask);
  ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
  RowsT rows;
  const bool isRead = TryRead([&] { return ReadByName<ODM::DbFeatureC>(GetDatabase(), {&ofKind, &present}); }, rows);
  SetIds(std::move(rows.Ids), std::move(rows.Names));
  return isRead;
}
ODM::DbFeatureRefC FeatureListIteratorC::GetFeature() const { return GetCurrentRecord<ODM::DbFeatureC>(); }
}
