#include "causeway/business/CW_Business.h"

#include "app/JobHelper.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_LayerMethod.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
ObjectWizardModelC* GetTask() { return ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }
ShapeAuditSetoutMethod* GetRoadMethod() {
  return dynamic_cast<ShapeAuditSetoutMethod*>(ConfigContainerC::Instance()->GetActiveSetoutMethod());
}
bool HasCentreline(const ObjectWizardModelC& task) {  // lines of a drawing have none
  const auto layer = task.GetSelectedLayer();
  return layer && layer->GetCentreline();
}
}

// ---- Configuration

BusinessConfigC::BusinessConfigC(uint32_t applId, std::unique_ptr<RCL::LoaderC> loader,
                                 std::unique_ptr<SetoutMethodI> method, std::array<ModelIdT, 2> modelIds)
    : m_applId(applId),
      m_setoutType(method->GetSetoutType()),
      m_modelIds(modelIds),
      m_loader(std::move(loader)),
      m_methods(std::make_unique<SetoutMethodContainerC>()) {
  QTN_ASSERT(m_methods->AddSetoutMethod(std::move(method)));
  QTN_ASSERT(m_methods->SetActiveSetoutMethod(m_setoutType));
}
BusinessConfigC::~BusinessConfigC() = default;
RCL::LoaderC* BusinessConfigC::GetLoader() { return m_loader.get(); }
uint32_t BusinessConfigC::GetApplId() const { return m_applId; }
SetoutMethodContainerC* BusinessConfigC::GetSetoutMethodContainer() { return m_methods.get(); }
bool BusinessConfigC::IsSetoutTypeAvailable(int setoutType) const { return setoutType == m_setoutType; }
uint32_t BusinessConfigC::GetModelId(int kind) const {
  return QTN_ASSERT(kind == 0 || kind == 1) ? uint32_t(m_modelIds[size_t(kind)]) : 0;
}

bool BusinessBaseC::SetUp(std::unique_ptr<ConfigI> config, const Ptr<GUI::ModelC>& settings,
                          const Ptr<GUI::ModelC>& task) {
  const int settingsId = int(config->GetModelId(0)), taskId = int(config->GetModelId(1));
  ConfigContainerC* container = ConfigContainerC::Instance();
  ModelManagerC* models = ModelManagerC::Instance();
  if (!QTN_ASSERT(container->AddConfig(std::move(config)))) return false;
  container->SetCheckSetoutActive(true);
  container->GetActiveSetoutMethod()->IgnoreMessages(true);
  return QTN_ASSERT(models->AddModel(settingsId, settings)) && QTN_ASSERT(models->AddModel(taskId, task)) &&
         QTN_ASSERT(models->AddModel(MODEL_Road, MakePtr<BusinessRoadModelC>()));
}

// ---- Layers

double FindDistance(const RCL::StringlineC& line, double chainage) {
  RCL::ChainageInfoC info;
  RCL::DoubleC found, first, last, before;
  if (line.GetDistance(RCL::ChainageC(chainage, 0), found) || !line.GetChainageInfo(info)) return found.GetDbl();
  if (chainage < info.GetMin()) return 0;
  if (chainage > info.GetMax()) return line.GetEndDistance(RCL::ALN_Horizontal).GetDbl();
  for (size_t i = 0; info.GetRange(i, first, last); ++i)
    if (last < chainage && !(last <= before))
      before = last, line.GetDistance(RCL::ChainageC(last.GetDbl(), int(i)), found);
  return found.GetDbl();
}

std::vector<CWLayerData> BusinessBaseC::LoadLayers() {
  const ContextScopeC scope(m_context);
  std::vector<CWLayerData> layers;
  const auto loaded = ConfigContainerC::Instance()->StayWithJob({});
  ReadLayers(layers);
  ConfigContainerC::Instance()->StayWithJob(loaded);
  if (loaded.job) UpdateLayer();
  return layers;
}

void BusinessBaseC::ReadLayers(std::vector<CWLayerData>& layers) {
  ObjectWizardModelC* task = GetTask();
  if (!task || !task->GetLayerFromDb()) return;
  for (size_t i = 0; const auto layer = task->GetLayer(i); ++i) {
    CWLayerData data{layer->GetUniqueId(), layer->GetName()};
    data.StringlineCount = layer->GetStringlineCount();
    const auto road = PtrCast<RoadLayerC>(layer);
    if (const auto line = road ? road->GetChainageStringline() : nullptr) {
      data.CentrelineName = line->GetName(), data.CentrelineId = int(line->GetUniqueId());
      RCL::ChainageInfoC info;
      if (line->GetChainageInfo(info) && info.GetMin().IsValid() && info.GetMax().IsValid())
        data.ChainageMin = info.GetMin().GetDbl(), data.ChainageMax = info.GetMax().GetDbl();
    }
    layers.push_back(data);
  }
}

Ptr<RCL::LayerC> BusinessBaseC::LoadLayer(uint32_t uniqueId, ABL::AppSystemInfoC::JobModeT) {
  const ContextScopeC scope(m_context);
  ObjectWizardModelC* task = GetTask();
  ConfigContainerC* container = ConfigContainerC::Instance();
  container->StayWithJob({});
  ODM::DbDatabaseC* job = container->GetActiveJob();
  if (uniqueId == 0 && job) RCL::SelectedLayerAccessorC(job).LoadSelectedLayerId(uniqueId);
  if (!task || !task->GetLayerFromDb() || !task->SetSelectedLayerById(uniqueId) || !HasCentreline(*task))
    return nullptr;
  m_layerName = task->GetSelectedLayer()->GetName();
  container->StayWithJob({job, container->GetActiveJobDevice()});
  return task->GetSelectedLayer();
}
bool BusinessBaseC::UpdateLayer() {
  ObjectWizardModelC* task = GetTask();
  return task->GetLayerFromDb() && (task->GetSelectedLayer() || task->SetSelectedLayerByName(m_layerName)) &&
         HasCentreline(*task);
}

SetoutModelC* BusinessBaseC::GetSetoutModel() {
  const ContextScopeC scope(m_context);
  return ConfigContainerC::Instance()->GetActiveSetoutModel();
}

Ptr<GMP::PolycurveC> BusinessBaseC::CalculateCrossSection(const RCL::ChainageC& chainage) {
  const ContextScopeC scope(m_context);
  const ObjectWizardModelC* task = GetTask();
  const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr;
  Ptr<CrossSectionC> section;
  if (chainage.IsValid()) {
    GMP::LineC line;
    if (!layer || !GetSectionLine(*layer, chainage, line)) return nullptr;
    section = MakePtr<CrossSectionC>();
    layer->CutLayer(line, chainage, *section);
  } else if (const SetoutModelC* model = ConfigContainerC::Instance()->GetActiveSetoutModel()) {
    section = model->GetSection();  // that of the last point
  }
  if (!section || section->GetEdgeCount() == 0) return nullptr;
  auto curve = MakePtr<GMP::PolycurveC>();
  Ptr<RCL::SectionEdgeC> edge;
  for (size_t i = 0; section->GetEdge(i, edge); ++i)
    curve->AddSegment(GMP::LineC(edge->GetFromNode()->GetBasePt(), edge->GetToNode()->GetBasePt()));
  return curve;
}

// ---- Road

RoadBusinessC::RoadBusinessC() {
  const ContextScopeC scope(m_context);
  auto settings = MakePtr<RoadConfigModelC>();
  constexpr short EXTENDS_WITHOUT_ASKING = 1;
  QTN_ASSERT(settings->SetItemVal(RoadConfigModelC::MI_nExtendSlopesType, EXTENDS_WITHOUT_ASKING));
  SetUp(std::make_unique<BusinessConfigC>(ODM::DbApplicationC::AT_Causeway, std::make_unique<RoadLoaderC>(),
                                          std::make_unique<ShapeAuditSetoutMethod>(),
                                          std::array{MODEL_RoadConfig, MODEL_ObjectWizard}),
        settings, MakePtr<ObjectWizardModelC>());
}
RoadBusinessC::~RoadBusinessC() = default;

bool RoadBusinessC::SetConfig(const RoadBusinessConfig& config) {
  const ContextScopeC scope(m_context);
  RoadConfigModelC* settings = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  ShapeAuditSetoutMethod* method = GetRoadMethod();
  if (!QTN_ASSERT(settings && method)) return false;
  method->SetPerpendicular(config.Road.ProjectionType == RoadBusinessConfig::PT_Perpendicular);
  return settings->SetItemVal(RoadConfigModelC::MI_dWorkingCorridor, config.Road.WorkingCorridor);
}
RoadBusinessConfig RoadBusinessC::GetConfig() const {
  const ContextScopeC scope(m_context);
  RoadBusinessConfig config;
  const RoadConfigModelC* settings = ConfigContainerC::Instance()->GetActiveRoadConfigModel();
  const ShapeAuditSetoutMethod* method = GetRoadMethod();
  if (!QTN_ASSERT(settings && method)) return config;
  settings->GetItemVal(RoadConfigModelC::MI_dWorkingCorridor, config.Road.WorkingCorridor);
  config.Road.ProjectionType =
      method->IsPerpendicular() ? RoadBusinessConfig::PT_Perpendicular : RoadBusinessConfig::PT_Vertical;
  return config;
}

const SetoutModelC* RoadBusinessC::CalculateProjection(const GMP::Point3DC& point) {
  const ContextScopeC scope(m_context);
  ShapeAuditSetoutMethod* method = GetRoadMethod();
  if (!QTN_ASSERT(method) || !UpdateLayer()) return nullptr;
  method->GetSetoutModel()->SetPt3D(MVI_MeasPoint, point);
  method->CalculateAll();
  return method->GetSetoutModel();
}
}
