#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "job/Filters.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
constexpr unsigned PLAIN_LINE = 8;  // without the chainage data of a design

const RCL::LoaderC* GetActiveLoader() {
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  return config ? config->GetLoader() : nullptr;
}
}

RCL::LayerC* RoadLoaderC::CreateLayer() const { return new RoadLayerC; }
RCL::StringlineC* RoadLoaderC::CreateStringline(unsigned) const { return new RoadStringlineC; }

RCL::DoubleC RoadLoaderC::GetChordLength() const {
  if (!GetSetting<bool>(ConfigT::MI_bCalcChainAlongChord)) return {};
  return GetSetting<double>(ConfigT::MI_dChainCalcChordLength);
}

Ptr<RCL::StringlineC> RoadLoaderC::LoadStringline(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature,
                                                  unsigned flags) const {
  const auto line = LoaderC::LoadStringline(job, feature, flags);
  if (line) line->UseExtensions(GetSetting<bool>(ConfigT::MI_bExtendLine));
  return line;
}

Ptr<RCL::LayerC> RoadLoaderC::LoadLayer(ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature) const {
  const auto layer = LoaderC::LoadLayer(job, feature);
  if (auto* road = dynamic_cast<RoadLayerC*>(layer.Get())) {
    const ElementIdentityC id = DetermineChainageStringlineId(*road);
    road->SetChainageStringlineId(id);
    if (road->GetCentrelineId() == 0) road->SetCentrelineId(road->GetChainageStringlineId().GetUniqueId());
  }
  return layer;
}

ElementIdentityC RoadLoaderC::DetermineChainageStringlineId(const RCL::LayerC& layer) const {
  if (!IsSetoutType7or8Active() || layer.GetCentrelineId() != 0) {
    const auto centreline = PtrCast<RoadStringlineC>(layer.GetCentreline());
    return centreline ? centreline->GetIdentity() : ElementIdentityC();
  }
  if (const auto first = layer.GetStringline(0)) return {first->GetUniqueId(), SRC_RoadJob, nullptr};

  // A line on its own: the one that was selected on the map, else the first one of the data job or the control data
  using JobsT = ABL::AppSystemInfoC;
  const ConfigContainerC* container = ConfigContainerC::Instance();
  JobsT* jobs = JobsT::Instance();
  if (!container->SelectionItemsEmpty()) {
    const auto item = ConfigContainerC::Instance()->GetSelectionItems()->Items.front();
    if (!QTN_ASSERT(item.Database)) return {};
    if (item.Database == jobs->GetJobDatabase(JobsT::JM_RoadJob)) return {item.UniqueId, SRC_RoadJob, nullptr};
    const bool isMeasured = item.Database == ABL::GetMeasJob();
    return {item.UniqueId, isMeasured ? SRC_MeasJob : SRC_DataJob, item.Database};
  }
  if (container->ControlDataSetUsed()) {
    const auto lines = ABL::ControlDataC::Instance()->QueryLines();
    return lines.empty() ? ElementIdentityC() : ElementIdentityC(lines[0].FeatureId, SRC_DataJob, lines[0].Database);
  }
  ODM::DbDatabaseC* job = jobs->GetJobDatabase(JobsT::JM_DataJob);
  if (!job) return {};
  ODM::DbFeatureKindFilterC isLine(ODM::DbFeatureC::LINES);
  ODM::DbFeatureStatusFilterC isThere(0, ODM::DbFeatureC::DELETED);
  const ODM::DbFeatureFilterListC filters{&isLine, &isThere};
  ODM::DbFeatureIteratorC lines;
  ODM::DbFeatureExtentC(*job).Select(lines, &filters);
  if (lines.First()) return {lines.GetCurrent().GetUniqueId(), SRC_DataJob, job};
  return {};
}

Ptr<RCL::LayerC> RoadLoaderC::CreateAdditionalLayer() const {
  auto layer = MakePtr<RoadLayerC>();
  layer->SetName(L"DataJobLayer");
  layer->SetAdditional(true);
  const ElementIdentityC id = DetermineChainageStringlineId(*layer);
  if (id.GetSourceData() == SRC_DataJob && layer->AddStringlineAdditional(LoadStringlineFromJob(id)))
    layer->SetChainageStringlineId(id);
  return layer;
}

Ptr<RoadStringlineC> RoadLoaderC::LoadStringlineFromJob(const ElementIdentityC& id) const {
  ODM::DbDatabaseC* job = id.GetSourceDatabase();
  if (!job || id.GetUniqueId() == 0) return nullptr;
  const auto line =
      PtrCast<RoadStringlineC>(LoadStringline(job, job->Get<ODM::DbFeatureC>(id.GetUniqueId()), PLAIN_LINE));
  if (line) line->SetSourceData(id.GetSourceData(), job);
  return line;
}

bool RoadLayerC::LoadStringlineFromJob(const ElementIdentityC& id) {
  const auto* loader = dynamic_cast<const RoadLoaderC*>(GetActiveLoader());
  return QTN_ASSERT(loader) && AddStringlineAdditional(loader->LoadStringlineFromJob(id));
}
void RoadLayerC::ReloadStringlineAdditionals() {
  for (const auto& former : std::exchange(m_additional, {})) LoadStringlineFromJob(former->GetIdentity());
}

bool SetLineRole(ODM::DbDatabaseC& job, uint32_t layerId, uint32_t lineId, int bit, bool on) {
  const auto line = job.Get<ODM::DbFeatureC>(lineId);
  if (lineId == 0 || line.IsNull()) return false;
  for (const auto& member : line->GetLayerMemberships().Select()) {
    if (member->GetLayer().GetUniqueId() != layerId) continue;
    member->SetRole(on ? member->GetRole() | bit : member->GetRole() & ~bit);
    return true;
  }
  return false;
}
}
