#include "model/SAU_AppConfigModel.h"

#include "SAU_Texts.h"
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "colours/SAU_ColorTemplates.h"

namespace SAU {
namespace {
using ModelT = AppConfigModel;
constexpr unsigned VERSION = 1;

struct DefaultS {
  int item;
  BSS::ValueTypesS::ValueTypeT type;
  double value;
};
constexpr auto FLAG = BSS::ValueTypesS::VT_Boolean, REAL = BSS::ValueTypesS::VT_Real, LONG = BSS::ValueTypesS::VT_Long;
constexpr DefaultS DEFAULTS[] = {{ModelT::MI_CalcMinDist, REAL, -0.5},
                                 {ModelT::MI_CalcMaxDist, REAL, 0.5},
                                 {ModelT::MI_InvertProjectionSign, FLAG, false},
                                 {ModelT::MI_ShowMeshContour, FLAG, false},
                                 {ModelT::MI_ShowMeshFaces, FLAG, false},
                                 {ModelT::MI_ShowMeshFacesNormals, FLAG, false},
                                 {ModelT::MI_MeshFacesNormalsSize, REAL, 0.2},
                                 {ModelT::MI_ShowNormalVector, FLAG, false},
                                 {ModelT::MI_ShowPrimitives, FLAG, true},
                                 {ModelT::MI_PointSize, LONG, ModelT::PCS_Large},
                                 {ModelT::MI_MeshMethod1, FLAG, true},
                                 {ModelT::MI_MeshMethod2, FLAG, false},
                                 {ModelT::MI_MeshMethod3, FLAG, false},
                                 {ModelT::MI_MeshDeviationError, REAL, 0.03},
                                 {ModelT::MI_FilterMinDistanceBetweenPoints, REAL, 5},
                                 {ModelT::MI_CopyImages, FLAG, true},
                                 {ModelT::MI_ExportPoints, FLAG, true},
                                 {ModelT::MI_WorkingCorridor, REAL, 200},
                                 {ModelT::MI_TunnelProfileType, LONG, 0},
                                 {ModelT::MI_IfcDetailsAsCode, FLAG, false},
                                 {ModelT::MI_IfcGuidAsCodeInfo, FLAG, false},
                                 {ModelT::MI_ApplicationMode, LONG, ModelT::AM_Normal}};

GUIEx::GModelPersistence GetStoredItems() {
  GUIEx::GModelPersistence items;
  for (const DefaultS& item : DEFAULTS) items.AddItem(item.item);
  return items;
}
}

AppConfigModel::AppConfigModel() {
  SetApplicationId(SAU_APP_ID);
  SetArchiveKey(0);
  SetArchiveVersion(VERSION);
  for (const DefaultS& item : DEFAULTS) QTN_ASSERT(AddItem(item.item, item.type));
  const auto read = [this](CPI::ArchiveC* archive) {
    for (const DefaultS& item : DEFAULTS) SetNumber(item.item, item.value);
    m_colorScale = ColorScale::CreateSystemColorScale(1);
    if (!archive) return;
    if (const auto scale = ReadColorScale(*archive)) m_colorScale = scale;
    GetStoredItems().ReadItems(this, archive);
  };
  read(nullptr);
  Keep(read, [this](CPI::ArchiveC& archive) {
    WriteColorScale(archive, *m_colorScale);
    GetStoredItems().WriteItems(&archive, this);
  });
}

void AppConfigModel::SetNumber(int item, double value) {
  const auto known =
      std::find_if(std::begin(DEFAULTS), std::end(DEFAULTS), [=](const auto& d) { return d.item == item; });
  if (known == std::end(DEFAULTS)) return;
  if (known->type == FLAG)
    SetItemVal(item, value != 0);
  else if (known->type == LONG)
    SetItemVal(item, int(value));
  else
    SetItemVal(item, value);
}
bool AppConfigModel::GetFlag(ItemT item) const {
  bool value = false;
  QTN_ASSERT(GetItemVal(item, value));
  return value;
}
double AppConfigModel::GetReal(ItemT item) const {
  double value = GMP::NaN();
  QTN_ASSERT(GetItemVal(item, value));
  return value;
}
bool AppConfigModel::IsDebug() const {
  int mode = AM_Normal;
  return GetItemVal(MI_ApplicationMode, mode) && mode == AM_Debug;
}
bool AppConfigModel::AreProfilesTilted() const {
  int type = 0;
  return GetItemVal(MI_TunnelProfileType, type) && type == 1;
}
MeshSettings AppConfigModel::GetMeshSettings() const {
  return {GetReal(MI_MeshDeviationError),
          GetFlag(MI_MeshMethod1)   ? MeshSettings::AllPoints
          : GetFlag(MI_MeshMethod2) ? MeshSettings::BestPoints
          : GetFlag(MI_MeshMethod3) ? MeshSettings::AllOrBest
                                    : MeshSettings::AllPoints,
          GetReal(MI_FilterMinDistanceBetweenPoints)};
}
std::shared_ptr<ColorScale> AppConfigModel::GetColorScale() const { return m_colorScale; }
void AppConfigModel::SetColorScale(std::shared_ptr<ColorScale> scale) {
  if (QTN_ASSERT(scale)) m_colorScale = std::move(scale);
}
const AppConfigModel::FormerT& AppConfigModel::GetChangedItems() const { return m_changedItems; }
bool AppConfigModel::HasChanged(ItemT first, ItemT last) const {
  const auto found = m_changedItems.lower_bound(first);
  return found != m_changedItems.end() && found->first <= last;
}
void AppConfigModel::AddChangedItems(const FormerT& items) { m_changedItems.insert(items.begin(), items.end()); }
void AppConfigModel::ClearChangedItems() { m_changedItems.clear(); }
void AppConfigModel::TakeBackChanges() {
  constexpr std::pair<int, int> calculated[] = {{MI_InvertProjectionSign, MI_InvertProjectionSign},
                                                {MI_MeshMethod1, MI_FilterMinDistanceBetweenPoints},
                                                {MI_WorkingCorridor, MI_TunnelProfileType}};
  for (const auto& [first, last] : calculated) {
    for (auto item = m_changedItems.lower_bound(first); item != m_changedItems.end() && item->first <= last;
         item = m_changedItems.erase(item))
      SetNumber(item->first, item->second);
  }
  Store();
}
OBS::SubjectC& AppConfigModel::GetConfigSubject() { return m_subject; }
}
