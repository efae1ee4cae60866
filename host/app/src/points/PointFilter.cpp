#include <fnmatch.h>

#include <random>

#include "geometry/Cvt.h"
#include "job/Codes.h"
#include "job/Filters.h"
#include "job/KeptPoint.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "points/Codes.h"
#include "points/PointFilter.h"

namespace ABL {
namespace {
constexpr const char* RECORD_NAME = "PointFilter";

std::vector<std::wstring> SplitIds(const StringC& text) {
  std::vector<std::wstring> ids;
  std::wistringstream stream(text.str());
  for (std::wstring id; std::getline(stream, id, L',');) ids.push_back(id);
  return ids;
}

bool MatchesPattern(const StringC& text, const StringC& pattern) {
  // Only * and ? are special here; brackets and backslashes may stand in point ids.
  std::string escaped;
  for (char c : pattern.ToUtf8()) {
    if (c == '[' || c == ']' || c == '\\') escaped += '\\';
    escaped += c;
  }
  return fnmatch(escaped.c_str(), text.ToUtf8().c_str(), 0) == 0;
}
}

int16_t DMPointFilterSettingC::GetSort() const { return m_sort; }
int16_t DMPointFilterSettingC::GetPointMode() const { return m_pointMode; }
StringC DMPointFilterSettingC::GetFromId() const { return m_fromId; }
StringC DMPointFilterSettingC::GetToId() const { return m_toId; }
StringC DMPointFilterSettingC::GetIdPattern() const { return m_idPattern; }
double DMPointFilterSettingC::GetFromTime() const { return m_fromTime; }
double DMPointFilterSettingC::GetToTime() const { return m_toTime; }
int32_t DMPointFilterSettingC::GetClassMask() const { return m_classMask; }
int16_t DMPointFilterSettingC::GetInstrument() const { return m_instrument; }
int16_t DMPointFilterSettingC::GetMode() const { return m_mode; }
double DMPointFilterSettingC::GetRadius() const { return m_radius; }
StringC DMPointFilterSettingC::GetCentreId() const { return m_centreId; }
StringC DMPointFilterSettingC::GetCodeName() const { return m_codeName; }
void DMPointFilterSettingC::SetSort(int16_t v) { m_sort = v; }
void DMPointFilterSettingC::SetPointMode(int16_t v) { m_pointMode = v; }
void DMPointFilterSettingC::SetFromId(const StringC& v) { m_fromId = v; }
void DMPointFilterSettingC::SetToId(const StringC& v) { m_toId = v; }
void DMPointFilterSettingC::SetIdPattern(const StringC& v) { m_idPattern = v; }
void DMPointFilterSettingC::SetFromTime(double v) { m_fromTime = v; }
void DMPointFilterSettingC::SetToTime(double v) { m_toTime = v; }
void DMPointFilterSettingC::SetClassMask(int32_t v) { m_classMask = v; }
void DMPointFilterSettingC::SetInstrument(int16_t v) { m_instrument = v; }
void DMPointFilterSettingC::SetMode(int16_t v) { m_mode = v; }
void DMPointFilterSettingC::SetRadius(double v) { m_radius = v; }
void DMPointFilterSettingC::SetCentreId(const StringC& v) { m_centreId = v; }
void DMPointFilterSettingC::SetCodeName(const StringC& v) { m_codeName = v; }
void DMPointFilterSettingC::Reset() { *this = DMPointFilterSettingC(); }
void DMPointFilterSettingC::SetIds(const uint32_t* zeroTerminated) {
  m_ids.emplace();
  for (const uint32_t* id = zeroTerminated; id && *id; ++id) m_ids->insert(*id);
}
void DMPointFilterSettingC::AddId(uint32_t id) {
  if (m_ids) m_ids->insert(id);
}
const std::optional<std::set<uint32_t>>& DMPointFilterSettingC::GetIds() const { return m_ids; }
void DMPointFilterSettingC::PassOverJobFilter() { m_passesOver = true; }
bool DMPointFilterSettingC::PassesOverJobFilter() const { return m_passesOver; }

uint16_t DMPointFilterAccessorC::GetGraphicFilterStringMaxLen() { return 4096; }
DMPointFilterAccessorC::DMPointFilterAccessorC(ODM::DbGenericResultC* record) : DbGenericResultAccessorC(record) {}
const char* DMPointFilterAccessorC::GetAccessorName() const { return RECORD_NAME; }

ODM::DbGenericResultRefC DMPointFilterAccessorC::GetJobRecord(ODM::DbDatabaseC* job) {
  if (!job) return {};
  auto record = job->FindGenericResult(RECORD_NAME);
  if (!record.IsNull()) return record;
  ODM::DbTransactionC transaction(job);
  transaction.Begin();
  DMPointFilterAccessorC accessor;
  accessor.Attach(*job);
  transaction.Commit();
  return job->FindGenericResult(RECORD_NAME);
}

namespace {
using AccessorT = ODM::DbGenericResultAccessorC;
using VariantT = ODM::DbVariantC;

void Read(const AccessorT& record, const char* key, auto take) {
  VariantT value;
  if (record.ReadValue(key, value)) take(value);
}
VariantT Whole(long v) { return VariantT(VariantT::VT_Long, v); }
VariantT Real(double v) { return VariantT(VariantT::VT_Real, v); }

int32_t GetRun() {
  static const auto run = int32_t(std::random_device{}());
  return run;
}
}

DMPointFilterSettingC DMPointFilterAccessorC::GetSetting() const {
  DMPointFilterSettingC s;
  Read(*this, "Sort", [&](const VariantT& v) { s.SetSort(int16_t(v.GetLong())); });
  Read(*this, "PointMode", [&](const VariantT& v) { s.SetPointMode(int16_t(v.GetLong())); });
  Read(*this, "FromId", [&](const VariantT& v) { s.SetFromId(v.GetString()); });
  Read(*this, "ToId", [&](const VariantT& v) { s.SetToId(v.GetString()); });
  Read(*this, "IdPattern", [&](const VariantT& v) { s.SetIdPattern(v.GetString()); });
  Read(*this, "FromTime", [&](const VariantT& v) { s.SetFromTime(v.GetReal()); });
  Read(*this, "ToTime", [&](const VariantT& v) { s.SetToTime(v.GetReal()); });
  Read(*this, "ClassMask", [&](const VariantT& v) { s.SetClassMask(int32_t(v.GetLong())); });
  Read(*this, "Instrument", [&](const VariantT& v) { s.SetInstrument(int16_t(v.GetLong())); });
  Read(*this, "Mode", [&](const VariantT& v) { s.SetMode(int16_t(v.GetLong())); });
  Read(*this, "Radius", [&](const VariantT& v) { s.SetRadius(v.GetReal()); });
  Read(*this, "CentreId", [&](const VariantT& v) { s.SetCentreId(v.GetString()); });
  Read(*this, "CodeName", [&](const VariantT& v) { s.SetCodeName(v.GetString()); });
  return s;
}
bool DMPointFilterAccessorC::SetSetting(const DMPointFilterSettingC& s) {
  return StoreValue("Sort", Whole(s.GetSort())) && StoreValue("PointMode", Whole(s.GetPointMode())) &&
         StoreValue("FromId", s.GetFromId()) && StoreValue("ToId", s.GetToId()) &&
         StoreValue("IdPattern", s.GetIdPattern()) && StoreValue("FromTime", Real(s.GetFromTime())) &&
         StoreValue("ToTime", Real(s.GetToTime())) && StoreValue("ClassMask", Whole(s.GetClassMask())) &&
         StoreValue("Instrument", Whole(s.GetInstrument())) && StoreValue("Mode", Whole(s.GetMode())) &&
         StoreValue("Radius", Real(s.GetRadius())) && StoreValue("CentreId", s.GetCentreId()) &&
         StoreValue("CodeName", s.GetCodeName()) && StoreValue("Run", Whole(GetRun()));
}
// Points are chosen on the map until the program ends: a power cut must not leave the others hidden.
bool DMPointFilterAccessorC::IsOn() const {
  bool on = false, isOfThisRun = false;
  Read(*this, "IsOn", [&](const VariantT& v) { on = v.GetLong() != 0; });
  Read(*this, "Run", [&](const VariantT& v) { isOfThisRun = v.GetLong() == GetRun(); });
  return on && (isOfThisRun || GetSetting().GetMode() != PFM_Graphic);
}
bool DMPointFilterAccessorC::SetOn(bool on) { return StoreValue("IsOn", Whole(on)); }

std::optional<DMPointFilterSettingC> GetActivePointFilter(ODM::DbDatabaseC& job) {
  const auto record = job.FindGenericResult(RECORD_NAME);
  if (record.IsNull()) return {};
  const DMPointFilterAccessorC accessor(&*record);
  return accessor.IsOn() ? std::optional(accessor.GetSetting()) : std::nullopt;
}

bool IsPointIdLess(const StringC& a, const StringC& b) {
  return a.GetLength() != b.GetLength() ? a.GetLength() < b.GetLength() : a < b;
}

PointFilterC::PointFilterC(ODM::DbDatabaseC& job, const DMPointFilterSettingC& setting)
    : m_job(job), m_setting(setting) {
  switch (setting.GetMode()) {
    case PFM_Radius: {
      const StringC kept = setting.GetCentreId();
      ODM::KeptPointC centre(job, kept);
      if (centre.GetId().IsEmpty()) centre = {job, ODM::KeptPointC::ReadId(kept)};  // that of another job
      SDI::PositionC place;
      if (centre.Get().IsValid() && CVT::TryToLocalGrid(centre.Get()->GetPosition(), place)) m_centre = place;
      break;
    }
    case PFM_Code:  // of b and B the one that was typed
      m_isCodeExact = FindCode(job, setting.GetCodeName(), ODM::DbCodeDescriptorC::POINT_CODES).IsValid();
      break;
    case PFM_Graphic:
      for (auto& id : SplitIds(setting.GetIdPattern())) m_pointIds.insert(StringC(id));
      break;
    default:
      break;
  }
}

bool PointFilterC::Passes(const ODM::PointRowS& point) const {
  using PointT = ODM::DbTechnicalPointC;
  if (point.status & PointT::TS_Deleted) return false;
  if (!(SDI::PositionC::ClassToMask(point.coordinateClass) & unsigned(m_setting.GetClassMask()))) return false;
  if (m_setting.GetIds() && !m_setting.GetIds()->contains(point.id)) return false;
  if (m_setting.GetInstrument() != 0 && point.instrumentGroup != m_setting.GetInstrument()) return false;
  switch (m_setting.GetMode()) {
    case PFM_IdRange:
      return (m_setting.GetFromId().IsEmpty() || !IsPointIdLess(point.name, m_setting.GetFromId())) &&
             (m_setting.GetToId().IsEmpty() || !IsPointIdLess(m_setting.GetToId(), point.name));
    case PFM_Pattern:
      return m_setting.GetIdPattern().IsEmpty() || MatchesPattern(point.name, m_setting.GetIdPattern());
    case PFM_Time:
      return point.time >= m_setting.GetFromTime() &&
             (m_setting.GetToTime() <= 0 || point.time <= m_setting.GetToTime());
    case PFM_Radius:
      return IsNearCentre(point);
    case PFM_RecordIds:
      return m_setting.GetIds().has_value();
    case PFM_NotFiltered:
    case PFM_FlagClear:
      return (point.status & PointT::TS_Filtered) == 0;
    case PFM_Code:
      return HasCode(point);
    case PFM_Graphic:
      return m_pointIds.contains(point.name);
    default:
      return true;
  }
}

bool PointFilterC::IsNearCentre(const ODM::PointRowS& point) const {
  if (!m_centre) return false;
  double north = point.ord1, east = point.ord2;
  if (!point.isInGrid) {
    SDI::PositionC place;
    if (!CVT::TryToLocalGrid(m_job.Get<ODM::DbTechnicalPointC>(point.id)->GetPosition(), place)) return false;
    north = place.GetOrd1(), east = place.GetOrd2();
  }
  return std::hypot(north - m_centre->GetOrd1(), east - m_centre->GetOrd2()) <= m_setting.GetRadius();
}

bool PointFilterC::HasCode(const ODM::PointRowS& point) const {
  const auto named = m_job.Get<ODM::DbAbstractPointC>(point.pointId);
  if (named.IsNull()) return false;
  StringC newest;  // which the lists show
  for (const auto& code : named->GetCodeInstances().Select())
    if (!code.IsNull() && !code->GetCodeDescriptor().IsNull()) newest = code->GetCodeDescriptor()->GetName();
  return !newest.IsEmpty() && newest.Compare(m_setting.GetCodeName(), m_isCodeExact) == 0;
}
}
