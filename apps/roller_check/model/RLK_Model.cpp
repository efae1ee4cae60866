#include "model/RLK_Model.h"

#include "RLK_Texts.h"
#include "app/AppSystemInfo.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Clock.h"
#include "geometry/Cvt.h"
#include "model/RLK_Records.h"

namespace RLK {
bool ToPlace(const SDI::PositionC& position, PlaceC& place) {
  SDI::PositionC grid;
  if (!CVT::TryToLocalGrid(position, grid) || grid.GetNumOfDimensions() < 2) return false;
  place = {grid.GetOrd1(), grid.GetOrd2(), grid.GetNumOfDimensions() == 3 ? grid.GetOrd3() : GMP::NaN()};
  return true;
}

template <class WriteT>
bool ModelC::Write(WriteT write) {
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!QTN_ASSERT(job)) return false;
  return ABL::WriteToJob(job, [&] { return write(*job); });
}

bool ModelC::LoadFromJob() {
  if (m_bLoaded) return true;
  m_bLoaded = Write([this](ODM::DbDatabaseC& job) {
    layers = LoadLayers(job);
    selectedLayer = 0;
    return true;
  });
  return m_bLoaded;
}

void ModelC::OnJobEdited() {
  const StringC selected = GetSelectedLayer() ? GetSelectedLayer()->name : StringC();
  std::vector<StringC> order;  // an open list stands on its row
  for (const LayerC& layer : layers) order.push_back(layer.name);
  if (!std::exchange(m_bLoaded, false) || !LoadFromJob()) return;
  std::ranges::stable_sort(layers, {},
                           [&](const LayerC& one) { return std::ranges::find(order, one.name) - order.begin(); });
  const auto layer =
      std::find_if(layers.begin(), layers.end(), [&](const LayerC& one) { return one.name == selected; });
  if (layer == layers.end()) return;
  selectedLayer = size_t(layer - layers.begin());
  const PointFamilyC* shown = layer->FindPointFamilyByUniqueId(current.familyId);
  if (!GMP::IsNAN(current.position.north))  // the distance on the screen
    current.settlement =
        SetoutMethodC::Compute(layer->GetSelectedLevelIndex(),
                               m_setout.FindNearestPointFamily(*layer, current.position), current.position, true);
  else if (shown && !shown->points.empty())
    current.settlement = shown->points.back().settlement;
}

bool ModelC::LayerExists(const StringC& name) const {
  return std::any_of(layers.begin(), layers.end(), [&](const LayerC& layer) { return layer.name == name; });
}

bool ModelC::CreateLayer(const StringC& name) {
  LayerC layer{.name = name, .timeStamp = BSS::ClockC::Instance().Now(), .levels = {LevelC()}};
  if (!Write([&](ODM::DbDatabaseC& job) {
        StoreLayerRecord(job, layer, m_config->RatioTolerance);
        return true;
      }))
    return false;
  layers.insert(layers.begin(), layer);
  selectedLayer = 0;
  return true;
}

namespace {
// False: a station rests on one of them, which stays.
bool DeletePoints(ODM::DbDatabaseC& job, const std::vector<PointC>& points) {
  bool all = true;
  for (const PointC& point : points)
    if (point.m_oTpRef.IsValid())
      all &= ABL::DBCommonFunctionsC::DeleteTechPoint(&job, point.m_oTpRef.GetUniqueId(), false) == 0;
  return all;
}
}

bool ModelC::DeleteLayer(size_t index) {
  if (index >= layers.size()) return false;
  if (!Write([&](ODM::DbDatabaseC& job) {
        for (const PointFamilyC& family : layers[index].families) DeletePoints(job, family.points);
        DeleteLayerRecords(job, layers[index].name);
        return true;
      }))
    return false;
  layers.erase(layers.begin() + std::ptrdiff_t(index));
  if (selectedLayer > 0) --selectedLayer;
  return true;
}

bool ModelC::AddNewLevel() {
  LayerC* layer = GetSelectedLayer();
  if (!layer) return false;
  layer->levels.push_back({});
  if (Write([&](ODM::DbDatabaseC& job) {
        StoreLayerRecord(job, *layer, m_config->RatioTolerance);
        return true;
      })) {
    EndLines();
    return true;
  }
  layer->levels.pop_back();
  return false;
}

void ModelC::EndLines() { ABL::LinesAreasManagerC::Instance()->EndApp(RLK_APP_ID); }

bool ModelC::StorePointResults(const ODM::DbTechnicalPointRefC& stored, const PointC& point, uint32_t familyId) {
  const LayerC* layer = GetSelectedLayer();
  if (!layer || !stored.IsValid()) return false;
  ODM::DbDatabaseC& job = *stored->GetDatabase();
  LayerC after = *layer;  // with the new point, for the values of the level
  PointFamilyC* family = after.FindPointFamilyByUniqueId(familyId);
  if (!family) {
    after.families.push_back({});
    family = &after.families.back();
  }
  if (const PointC* former = family->GetPointAtLevel(point.m_nLevelIndex); former && former->m_oTpRef.IsValid())
    ABL::Replace({former->m_oTpRef}, stored);
  family->AddPoint(point);
  after.ComputeLevelValues();
  StorePointRecord(job, after.name, familyId, point);
  StoreLayerRecord(job, after, m_config->RatioTolerance);
  return true;
}

void ModelC::KeepPoint(const PointC& point, uint32_t familyId) {
  LayerC* layer = GetSelectedLayer();
  if (!layer) return;
  PointFamilyC* family = layer->FindPointFamilyByUniqueId(familyId);
  if (!family) {
    layer->families.push_back({});
    family = &layer->families.back();
    family->uniqueId = familyId;
  }
  if (point.m_nLevelIndex == 0) family->name = point.m_oTpRef->GetPointId();
  family->AddPoint(point);
  layer->ComputeLevelValues();
}

bool ModelC::DeletePoint(uint32_t familyId) {
  LayerC* layer = GetSelectedLayer();
  PointFamilyC* family = layer ? layer->FindPointFamilyByUniqueId(familyId) : nullptr;
  if (!family) return false;
  const int level = layer->GetSelectedLevelIndex();
  const PointC* point = family->GetPointAtLevel(level);
  if (level > 0 && !point) return false;
  const std::vector<PointC> gone = level == 0 ? family->points : std::vector{*point};
  for (const PointC& one : gone)
    if (ABL::DBCommonFunctionsC::IsUsedBySetup(one.m_oTpRef, true)) return false;
  LayerC after = *layer;
  if (level == 0)
    std::erase_if(after.families, [=](const PointFamilyC& one) { return one.uniqueId == familyId; });
  else
    after.FindPointFamilyByUniqueId(familyId)->DeletePoint(level);
  after.ComputeLevelValues();
  if (!Write([&](ODM::DbDatabaseC& job) {
        if (!DeletePoints(job, gone)) return false;
        StoreLayerRecord(job, after, m_config->RatioTolerance);
        return true;
      }))
    return false;
  *layer = std::move(after);
  return true;
}
}
