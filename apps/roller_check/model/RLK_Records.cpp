#include "model/RLK_Records.h"

#include "RLK_Texts.h"
#include "app/SystemState.h"
#include "base/Clock.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "job/Filters.h"
#include "model/RLK_Model.h"

namespace RLK {
namespace {
constexpr const wchar_t* RECORD_NAME = L"RollerCheckResults";
constexpr uint32_t MAX_LEVELS = 99999;
using ODM::DbVariantC;

std::string LevelField(const char* base, size_t level) { return std::string(base) + "_" + std::to_string(level); }
DbVariantC Length(double value) { return {DbVariantC::VT_Real, value, DbVariantC::U_Length}; }
DbVariantC Number(double value) { return {DbVariantC::VT_Real, value}; }
DbVariantC Count(uint32_t value) { return {DbVariantC::VT_ULong, value}; }

StringC ReadText(const ODM::DbGenericResultAccessorC& record, const char* field) {
  DbVariantC value;
  return record.ReadValue(field, value) ? value.GetString() : StringC();
}
uint32_t ReadCount(const ODM::DbGenericResultAccessorC& record, const char* field) {
  DbVariantC value;
  return record.ReadValue(field, value) ? uint32_t(std::max(0L, value.GetLong())) : 0;
}
void ReadReal(const ODM::DbGenericResultAccessorC& record, const std::string& field, double& out) {
  DbVariantC value;
  if (record.ReadValue(field.c_str(), value)) out = value.GetReal();
}

template <class VisitT>
void ForEachLayerRecord(ODM::DbDatabaseC& job, VisitT visit) {
  ODM::DbApplicationTypeFilterC ours({RLK_APP_ID});
  const ODM::DbApplicationFilterListC filters{&ours};
  for (const auto& record : ODM::DbApplicationExtentC(job).Select(&filters)) {
    ApplicationResultsAccessorC fields;
    if (record.IsValid() && record->GetName() == RECORD_NAME && fields.AttachResults(record, false))
      visit(record, fields);
  }
}

ODM::DbApplicationRefC FindLayerRecord(ODM::DbDatabaseC& job, const StringC& layer) {
  ODM::DbApplicationRefC found;
  ForEachLayerRecord(job, [&](const ODM::DbApplicationRefC& record, const auto& fields) {
    if (found.IsNull() && ReadText(fields, "#LayerName") == layer) found = record;
  });
  return found;
}
}

void StoreLayerRecord(ODM::DbDatabaseC& job, const LayerC& layer, double ratioTolerance) {
  ODM::DbApplicationRefC record = FindLayerRecord(job, layer.name);
  const double now = BSS::ClockC::Instance().Now();
  if (record.IsNull()) {
    const bool tps = ABL::SystemStateC::Instance()->Query(2);
    SDI::VersionC version;
    QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(RLK_APP_ID, version));
    record = job.Add(ODM::DbApplicationC(RECORD_NAME, tps ? 2 : 3, RLK_APP_ID, version.GetNumber()));
    record->SetTime(now);
  }
  ApplicationResultsAccessorC fields;
  fields.AttachResults(record);
  fields.StoreValue("#LayerName", layer.name);
  fields.StoreValue("#LevelsCount", Count(uint32_t(layer.levels.size())));
  fields.StoreValue("#Tolerance", Number(ratioTolerance));
  for (size_t level = 0; level < layer.levels.size(); ++level) {  // a height of a former pass may be corrected
    fields.StoreValue(LevelField("LevelRatio", level).c_str(), Number(layer.levels[level].mean.ratio));
    fields.StoreValue(LevelField("LevelHDiff", level).c_str(), Length(layer.levels[level].mean.heightDiff));
  }
  record->SetModificationTime(now);
}

void DeleteLayerRecords(ODM::DbDatabaseC& job, const StringC& layer) {
  if (auto record = FindLayerRecord(job, layer); record.IsValid()) record.Delete();
  ODM::DbGenericResultNameFilterC named("CompactionPoint", 2);
  const ODM::DbGenericResultFilterListC filters{&named};
  std::vector<ODM::DbGenericResultRefC> ofPoints;
  for (const auto& record : ODM::DbGenericResultExtentC(job).Select(&filters))
    if (record.IsValid() && ReadText(PointResultsAccessorC(&*record), "LayerName") == layer) ofPoints.push_back(record);
  for (auto& record : ofPoints) record.Delete();
}

namespace {
void StoreSettlement(PointResultsAccessorC& fields, const SettlementC& settlement) {
  fields.StoreValue("PtHeightDiff", Length(settlement.heightDiff));
  fields.StoreValue("PtRatio", Number(settlement.ratio));
}
}

void StorePointRecord(ODM::DbDatabaseC& job, const StringC& layer, uint32_t familyId, const PointC& point) {
  auto record = job.Add(ODM::DbGenericResultC("CompactionPoint", 2));
  record->SetTechnicalPoint(point.m_oTpRef);
  record->SetTime(point.m_oTpRef->GetTime());
  PointResultsAccessorC fields(&*record);
  fields.StoreValue("#PtReference", DbVariantC(point.m_oTpRef));
  if (const auto measurement = ODMEx::FindMeasurement(point.m_oTpRef); measurement.IsValid())
    fields.StoreValue("#MeasReference", {DbVariantC::VT_ULong, measurement.GetUniqueId()});
  fields.StoreValue("LayerName", layer);
  fields.StoreValue("UniqueId", Count(familyId));
  fields.StoreValue("PtLevel", Count(uint32_t(point.m_nLevelIndex)));
  StoreSettlement(fields, point.settlement);
}

namespace {
// The reflector height of the point, or of a pass before, may have been corrected since.
void FollowHeights(PointResultsAccessorC& fields, const PointFamilyC& family, PointC& point) {
  const SettlementC now = SetoutMethodC::Compute(point.m_nLevelIndex, &family, point.m_oPosition, true);
  const auto differ = [](double a, double b) { return std::abs(a - b) > 1e-5; };
  if (!differ(now.heightDiff, point.settlement.heightDiff) && !differ(now.ratio, point.settlement.ratio)) return;
  point.settlement = now;
  StoreSettlement(fields, now);
}

void LoadPoints(ODM::DbDatabaseC& job, std::map<StringC, LayerC*>& layers) {
  ODM::DbGenericResultNameFilterC named("CompactionPoint", 2);
  const ODM::DbGenericResultFilterListC filters{&named};
  ODM::DbGenericResultIteratorC it;
  ODM::DbGenericResultExtentC(job).Select(it, &filters);
  for (const bool firstLevel : {true, false}) {  // a later level needs the place that the first one founded
    for (bool more = it.First(); more; more = it.Next()) {
      const auto record = it.GetCurrent();
      const auto stored = record.IsValid() ? record->GetTechnicalPoint() : ODM::DbTechnicalPointRefC();
      if (!stored.IsValid() || (stored->GetStatus() & ODM::DbTechnicalPointC::TS_Deleted)) continue;
      PointResultsAccessorC fields(&*record);
      const auto layer = layers.find(ReadText(fields, "LayerName"));
      PointC point{.m_nLevelIndex = int(ReadCount(fields, "PtLevel")), .m_oTpRef = stored};
      if (layer == layers.end() || (point.m_nLevelIndex == 0) != firstLevel) continue;
      const uint32_t id = ReadCount(fields, "UniqueId");
      PointFamilyC* family = layer->second->FindPointFamilyByUniqueId(id);
      if (!family && firstLevel) {
        layer->second->families.push_back({});
        family = &layer->second->families.back();
        family->uniqueId = id;
      }
      if (!family) continue;
      if (firstLevel) family->name = stored->GetPointId();
      ReadReal(fields, "PtHeightDiff", point.settlement.heightDiff);
      ReadReal(fields, "PtRatio", point.settlement.ratio);
      ToPlace(stored->GetPosition(), point.m_oPosition);
      FollowHeights(fields, *family, point);
      family->AddPoint(point);
    }
  }
}
}

std::vector<LayerC> LoadLayers(ODM::DbDatabaseC& job) {
  std::vector<LayerC> layers;
  ForEachLayerRecord(job, [&](const ODM::DbApplicationRefC& record, const auto& fields) {
    const uint32_t count = std::min(ReadCount(fields, "#LevelsCount"), MAX_LEVELS);
    if (count == 0) return;
    const StringC name = ReadText(fields, "#LayerName");
    auto layer = std::find_if(layers.begin(), layers.end(), [&](const LayerC& one) { return one.name == name; });
    if (layer == layers.end()) layer = layers.insert(layer, LayerC{.name = name});
    layer->timeStamp = record->GetModificationTime();
    if (layer->levels.size() < count) layer->levels.resize(count);
  });
  std::stable_sort(layers.begin(), layers.end(),
                   [](const auto& a, const auto& b) { return a.timeStamp > b.timeStamp; });
  std::map<StringC, LayerC*> byName;
  for (LayerC& layer : layers) byName[layer.name] = &layer;
  LoadPoints(job, byName);
  for (LayerC& layer : layers) {
    if (layer.families.empty()) layer.levels.resize(1);  // all were deleted: it has its first pass before it
    layer.ComputeLevelValues();
  }
  return layers;
}
}
