/*
 * Holds the applications' configurations and their models, and answers questions about the active
 * one. Both containers live in a context, and Instance() takes them from the context in force, or
 * from a standard one when no scope is open. Most questions go from the active id to its
 * configuration and on to its set-out method or, by model id, to the model manager. A missing link
 * on the way gives null or 0, so callers must be ready for that.
 */
#include "causeway/config/CW_Config.h"

#include "causeway/config/CW_ConfigModels.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
ConfigI::~ConfigI() = default;
PanelInfoC* ConfigI::GetPanelInfo() { return nullptr; }
PanelInfoViewEditC* ConfigI::GetPanelInfoViewEdit() { return nullptr; }
std::unique_ptr<GUI::ControllerC> ConfigI::CreateConfigurationController(int) { return nullptr; }
std::unique_ptr<GUI::ControllerC> ConfigI::CreateDefineController() { return nullptr; }
std::unique_ptr<GUI::ControllerC> ConfigI::CreateDefine2ndController() { return nullptr; }
std::unique_ptr<GUI::ControllerC> ConfigI::CreateDefineLineSegmentController(bool) { return nullptr; }
bool ConfigI::IsDefineWorkPanelAvailable() const { return true; }

// ---- Contexts

struct ContextC::StateS {
  ModelManagerC models;
  ConfigContainerC container;  // its methods use the models: they go first
};

namespace {
// Null means that the standard context is in force. Only ContextScopeC changes it.
ContextC* s_inForce = nullptr;

ContextC& GetContext() {
  static ContextC standard;
  return s_inForce ? *s_inForce : standard;
}
}

ContextC::ContextC() : m_state(std::make_unique<StateS>()) {}
// The scope ends before m_state is destroyed, so the former context is back in force by then. Both
// containers have to be emptied here, while Instance() still leads to this context.
ContextC::~ContextC() {
  const ContextScopeC scope(*this);  // what is destroyed may still ask for its neighbours
  m_state->container.Clear();
  m_state->models.Clear();
}
// Scopes must end in the reverse order of their start. With B opened inside A, the end of B brings
// back A, and the end of A brings back the standard context.
ContextScopeC::ContextScopeC(ContextC& context) : m_former(std::exchange(s_inForce, &context)) {}
ContextScopeC::~ContextScopeC() { s_inForce = m_former; }

ConfigContainerC* ConfigContainerC::Instance() { return &GetContext().m_state->container; }
void ConfigContainerC::Cleanup() { Instance()->Clear(); }
ModelManagerC* ModelManagerC::Instance() { return &GetContext().m_state->models; }
void ModelManagerC::Cleanup() { Instance()->Clear(); }

// ---- Configurations

void ConfigContainerC::Clear() {
  // A slot is already null when the destructor of its configuration runs, so a lookup from there
  // no longer finds it.
  for (auto& config : m_configs) config.reset();
  m_active = 0, m_isCheck = m_useControlData = false;
  m_selection.reset();
  m_stay = {};
}

// Takes ownership even when it fails: a configuration that is refused is destroyed on return.
// After adding 10040 and then 10130, 10130 is active.
bool ConfigContainerC::AddConfig(std::unique_ptr<ConfigI> config) {
  if (!config || GetConfigByApplId(config->GetApplId())) return false;
  const auto free = std::find(m_configs.begin(), m_configs.end(), nullptr);
  // All five slots are taken.
  if (!QTN_ASSERT(free != m_configs.end())) return false;
  *free = std::move(config);
  return SetActiveConfig((*free)->GetApplId());
}

// Leaves an empty slot for the next AddConfig and hands the configuration to the caller. m_active
// is not touched: if the active one goes, GetActiveConfig gives null until another is made active
// or one with the same id is added.
std::unique_ptr<ConfigI> ConfigContainerC::RemoveConfig(uint32_t applId) {
  for (auto& config : m_configs)
    if (config && config->GetApplId() == applId) return std::move(config);
  return nullptr;
}
bool ConfigContainerC::DestroyConfig(uint32_t applId) { return RemoveConfig(applId) != nullptr; }

bool ConfigContainerC::SetActiveConfig(uint32_t applId) {
  if (!GetConfigByApplId(applId)) return false;
  m_active = applId;
  return true;
}

uint16_t ConfigContainerC::GetConfigCount() const {
  return uint16_t(std::count_if(m_configs.begin(), m_configs.end(), [](const auto& c) { return c != nullptr; }));
}
// Counts occupied slots only. With 10040, an empty slot and 10130, index 1 gives 10130, so indexes
// can shift after a removal.
ConfigI* ConfigContainerC::GetConfigByIndex(uint16_t index) const {
  for (const auto& config : m_configs)
    if (config && index-- == 0) return config.get();
  return nullptr;
}
ConfigI* ConfigContainerC::GetConfigByApplId(uint32_t applId) const {
  for (const auto& config : m_configs)
    if (config && config->GetApplId() == applId) return config.get();
  return nullptr;
}
// Looked up by id at each call, so no pointer to a removed configuration is kept.
ConfigI* ConfigContainerC::GetActiveConfig() const { return GetConfigByApplId(m_active); }

// ---- What the active one has

SetoutMethodI* ConfigContainerC::GetActiveSetoutMethod() const {
  ConfigI* config = GetActiveConfig();
  SetoutMethodContainerC* methods = config ? config->GetSetoutMethodContainer() : nullptr;
  return methods ? methods->GetActiveSetoutMethod() : nullptr;
}
int ConfigContainerC::GetActiveSetoutType() const {
  const SetoutMethodI* method = GetActiveSetoutMethod();
  return method ? method->GetSetoutType() : 0;
}
InfoPageConfigC* ConfigContainerC::GetActiveInfoPageConfig() const {
  const SetoutMethodI* method = GetActiveSetoutMethod();
  return method ? method->GetInfoPageConfig() : nullptr;
}
SetoutModelC* ConfigContainerC::GetActiveSetoutModel() const {
  const SetoutMethodI* method = GetActiveSetoutMethod();
  return method ? method->GetSetoutModel() : nullptr;
}
// The configuration gives only the id of the model. The model itself comes from the manager of the
// context in force, which must be the context of this container for the two to match.
GUI::ModelC* ConfigContainerC::GetActiveModel(int kind) const {
  const ConfigI* config = GetActiveConfig();
  return config ? ModelManagerC::Instance()->GetModel(int(config->GetModelId(kind))) : nullptr;
}
// The tunnel's settings pass the cast as well, as their class derives from the road's. No model,
// or one of another class, gives null.
RoadConfigModelC* ConfigContainerC::GetActiveRoadConfigModel() const {
  return dynamic_cast<RoadConfigModelC*>(GetActiveModel(0));
}
ObjectWizardModelC* ConfigContainerC::GetActiveObjectWizardModel() const {
  return dynamic_cast<ObjectWizardModelC*>(GetActiveModel(1));
}

// Asserts when no configuration is active or its id is none of these three. GetActiveJob and
// GetActiveJobDevice get here only while no job is held by StayWithJob.
ABL::AppSystemInfoC::JobModeT ConfigContainerC::GetActiveJobMode() const {
  const ConfigI* config = GetActiveConfig();
  if (config && config->GetApplId() == ODM::DbApplicationC::AT_Causeway) return ABL::AppSystemInfoC::JM_RoadJob;
  if (config && config->GetApplId() == ODM::DbApplicationC::AT_Rail) return ABL::AppSystemInfoC::JM_RailJob;
  if (config && config->GetApplId() == ODM::DbApplicationC::AT_Tunneling) return ABL::AppSystemInfoC::JM_TunnelJob;
  QTN_ASSERT(false);
  return ABL::AppSystemInfoC::JM_None;
}
// To end a stay, the caller passes back what this returned; that also restores an outer stay.
ConfigContainerC::StayS ConfigContainerC::StayWithJob(StayS stay) { return std::exchange(m_stay, std::move(stay)); }
ODM::DbDatabaseC* ConfigContainerC::GetActiveJob() const {
  if (m_stay.job) return m_stay.job.Get();
  const auto mode = GetActiveJobMode();
  auto* jobs = ABL::AppSystemInfoC::Instance();
  return mode != ABL::AppSystemInfoC::JM_None && jobs->IsJobUsed(mode) ? jobs->GetJobDatabase(mode) : nullptr;
}
ABL::AppSystemInfoC::eDevicesT ConfigContainerC::GetActiveJobDevice() const {
  if (m_stay.job) return m_stay.device;
  const auto mode = GetActiveJobMode();
  return mode != ABL::AppSystemInfoC::JM_None ? ABL::AppSystemInfoC::Instance()->GetJobDevice(mode)
                                              : ABL::AppSystemInfoC::eNone;
}

bool ConfigContainerC::IsCheckSetoutActive() const { return m_isCheck; }
void ConfigContainerC::SetCheckSetoutActive(bool on) { m_isCheck = on; }
bool ConfigContainerC::ControlDataSetUsed() const { return m_useControlData; }
void ConfigContainerC::SetUseControlDataSet(bool on) { m_useControlData = on; }
bool ConfigContainerC::SelectionItemsEmpty() const { return !m_selection || m_selection->Items.empty(); }
// Without a selection each call makes a new empty object that is not kept. Changes to it are lost
// unless it is passed to SetSelectionItems.
std::shared_ptr<ABL::SelectionItemsC> ConfigContainerC::GetSelectionItems() {
  return m_selection ? m_selection : std::make_shared<ABL::SelectionItemsC>();
}
void ConfigContainerC::SetSelectionItems(std::shared_ptr<ABL::SelectionItemsC> items) {
  m_selection = std::move(items);
}
ABL::SelectionItemsC::CommandIdT ConfigContainerC::GetSelectionCmd() const {
  return m_selection ? m_selection->Command : ABL::SelectionItemsC::CI_None;
}

// ---- Models

void ModelManagerC::Clear() { m_models.clear(); }
// Refuses null and leaves a model that already has the id in place; to replace one, remove it
// first.
bool ModelManagerC::AddModel(int id, const Ptr<GUI::ModelC>& model) {
  return model && m_models.try_emplace(id, model).second;
}
bool ModelManagerC::RemoveModel(int id) { return m_models.erase(id) > 0; }
GUI::ModelC* ModelManagerC::GetModel(int id) const {
  const auto found = m_models.find(id);
  return found != m_models.end() ? found->second.Get() : nullptr;
}
}
