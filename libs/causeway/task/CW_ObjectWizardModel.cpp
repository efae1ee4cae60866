#include "causeway/task/CW_ObjectWizardModel.h"

#include "CW_Texts.h"
#include "base/Archive.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_TaskData.h"
#include "gui/Progress.h"
#include "job/Transaction.h"

namespace CW {
using WizardT = ObjectWizardModelC;

WizardT::ObjectWizardModelC() : m(std::make_unique<DataS>()) { WizardT::Init(WD_All); }
WizardT::~ObjectWizardModelC() = default;

void WizardT::Init(WizardDataT part) {
  const TaskDataS former = m->task;
  if (part == WD_All || part == WD_Task) {
    *m = DataS();
    LoadSlopeStakeoutSettingsFromConfigSet();
  }
  if (part == WD_Task) {
    m->task.Horiz = former.Horiz, m->task.Vert = former.Vert, m->task.ShiftChainageCL = former.ShiftChainageCL;
  } else if (part == WD_Shifts) {
    m->task.Horiz = m->task.Vert = {};
    m->task.ShiftChainageCL = 0;
  }
  m->backup = m->task;
}
void WizardT::InitTaskBackupData() { m->backup = m->task; }
void WizardT::RestoreTaskBackupValues() { m->task = m->backup; }

// ---- Values

#define CW_VALUE(T, N, FIELD)                    \
  T WizardT::Get##N() const { return m->FIELD; } \
  void WizardT::Set##N(const T& value) { m->FIELD = value; }
CW_VALUE(StringC, TaskName, task.TaskName)
CW_VALUE(StringC, TaskDescription1, task.TaskDescription1)
CW_VALUE(StringC, TaskDescription2, task.TaskDescription2)
CW_VALUE(StringC, TaskCreator, task.TaskCreator)
CW_VALUE(ShiftT, ShiftHoriz, task.Horiz.Shape)
CW_VALUE(ShiftT, ShiftVert, task.Vert.Shape)
CW_VALUE(RCL::ChainageC, ChainageBeginHoriz, task.Horiz.ChainageBegin)
CW_VALUE(RCL::ChainageC, ChainageEndHoriz, task.Horiz.ChainageEnd)
CW_VALUE(RCL::ChainageC, ChainageBeginVert, task.Vert.ChainageBegin)
CW_VALUE(RCL::ChainageC, ChainageEndVert, task.Vert.ChainageEnd)
CW_VALUE(double, ShiftBeginHoriz, task.Horiz.Begin)
CW_VALUE(double, ShiftEndHoriz, task.Horiz.End)
CW_VALUE(double, ShiftBeginVert, task.Vert.Begin)
CW_VALUE(double, ShiftEndVert, task.Vert.End)
CW_VALUE(BeforeAfterT, BeforeAfterHoriz, task.Horiz.BeforeAfter)
CW_VALUE(BeforeAfterT, BeforeAfterVert, task.Vert.BeforeAfter)
CW_VALUE(uint32_t, ShiftChainageCL, task.ShiftChainageCL)
CW_VALUE(RefHingeLineT, RefHingeLine, task.RefHingeLine)
CW_VALUE(int, SlopeMethod, task.SlopeMethod)
CW_VALUE(int, SlopeBatterRailMethod, task.SlopeBatterRailMethod)
CW_VALUE(double, RailOverBatterCut, task.RailOverBatterCut)
CW_VALUE(double, RailOverGroundCut, task.RailOverGroundCut)
CW_VALUE(double, RailOverBatterFill, task.RailOverBatterFill)
CW_VALUE(double, RailOverGroundFill, task.RailOverGroundFill)
CW_VALUE(double, RefOffset, task.RefOffset)
CW_VALUE(double, TravellerHeight, task.TravellerHeight)
CW_VALUE(int, SelectView, selectView)
CW_VALUE(RCL::ChainageC, PlotChainage, plotChainage)
CW_VALUE(uint32_t, CurrentTaskId, taskId)
#undef CW_VALUE

bool WizardT::IsApplyShiftHoriz() const { return m->task.Horiz.Apply; }
void WizardT::SetApplyShiftHoriz(bool on) { m->task.Horiz.Apply = on; }
bool WizardT::IsApplyShiftVert() const { return m->task.Vert.Apply; }
void WizardT::SetApplyShiftVert(bool on) { m->task.Vert.Apply = on; }
bool WizardT::IsEndSlopeExpanded() const { return m->task.ExpandEndSlope; }
void WizardT::SetExpandEndSlope(bool on) { m->task.ExpandEndSlope = on; }
bool WizardT::IsApplyAdvancedSlope() const { return m->task.ApplyAdvancedSlope; }
void WizardT::SetApplyAdvancedSlope(bool on) { m->task.ApplyAdvancedSlope = on; }
bool WizardT::IsCalcProjToSecondLine() const { return m->task.CalcProjToSecondLine; }
void WizardT::SetCalcProjToSecondLine(bool on) { m->task.CalcProjToSecondLine = on; }
bool WizardT::IsForceCalculationDefaultDefChainage() const { return m->forcesDefaultChainage; }
void WizardT::SetForceCalculationDefaultDefChainage(bool on) { m->forcesDefaultChainage = on; }

namespace {
constexpr unsigned SLOPES_KEY = 27, SLOPES_VERSION = 1;

// The slope settings in the order of their archive
template <class TaskT, class F>
bool VisitSlopes(TaskT& task, F&& take) {
  return take(task.ApplyAdvancedSlope) && take(task.SlopeMethod) && take(task.RailOverBatterCut) &&
         take(task.RailOverGroundCut) && take(task.RailOverBatterFill) && take(task.RailOverGroundFill) &&
         take(task.RefOffset) && take(task.TravellerHeight) && take(task.SlopeBatterRailMethod);
}
}
bool WizardT::LoadSlopeStakeoutSettingsFromConfigSet() {
  CPI::ConfigSetArchiveC archive(CW_APP_ID, SLOPES_KEY);
  unsigned long version = 0;
  TaskDataS read = m->task;
  const auto take = [&]<class V>(V& value) {
    if (!archive.Read(value)) return false;
    if constexpr (std::is_same_v<V, double>) return std::isfinite(value);
    return true;
  };
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != SLOPES_VERSION || !VisitSlopes(read, take))
    return false;
  m->task = read;
  return true;
}
bool WizardT::StoreSlopeStakeoutSettingsToConfigSet() {
  CPI::ConfigSetArchiveC archive(CW_APP_ID, SLOPES_KEY);
  return archive.SetVersionNumber(SLOPES_VERSION) &&
         VisitSlopes(m->task, [&](const auto& value) { return archive.Write(value); }) && archive.Store();
}

// ---- Layers and terrain

bool WizardT::GetLayerFromDb() {
  ODM::DbDatabaseC* job = ConfigContainerC::Instance()->GetActiveJob();
  const auto former = PtrCast<RoadLayerC>(GetSelectedLayer());
  const bool isSameJob = m->layerWatch && m->layerWatch->job == job;
  if (isSameJob && !m->layerWatch->hasChanged) {
    if (former) former->ReloadStringlineAdditionals();
    return m->layers.GetCount() > 0;
  }
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  const auto* loader = config ? dynamic_cast<const RoadLoaderC*>(config->GetLoader()) : nullptr;
  if (!QTN_ASSERT(loader)) return false;
  m->layers.Clear(), m->sections.Clear();
  m->layerWatch = std::make_unique<JobWatchC>(job);
  try {
    if (job) loader->LoadLayers(job, m->layers);
  } catch (const ODM::DbErrorC&) {
    m->layers.Clear(), m->layerWatch.reset();
    return false;
  }
  if (m->layers.GetCount() == 0)
    if (const auto layer = loader->CreateAdditionalLayer(); layer && layer->GetCentreline()) m->layers.Add(layer);
  if (former) FollowLayer(*former, isSameJob);
  return m->layers.GetCount() > 0;
}

// Layer and lines of the task in a design that was read anew: by their numbers, in another job by their names
void WizardT::FollowLayer(const RoadLayerC& former, bool isSameJob) {
  m->task.SelectedLayer = size_t(-1);
  isSameJob ? SetSelectedLayerById(former.GetUniqueId()) : SetSelectedLayerByName(former.GetName());
  const auto layer = PtrCast<RoadLayerC>(GetSelectedLayer());
  for (size_t i = 0; const auto line = layer ? former.GetStringlineAdditional(i) : nullptr; ++i)
    layer->LoadStringlineFromJob(line->GetIdentity());
  const auto follow = [&](const ElementIdentityC& id) {
    const auto line = layer ? former.GetStringlineByIdentity(id) : nullptr;
    const bool isNamed = !isSameJob && id.GetSourceData() == SRC_RoadJob;
    if (line && !isNamed && layer->GetStringlineByIdentity(id)) return id;
    for (size_t i = 0; const auto found = line && isNamed ? layer->GetStringline(i) : nullptr; ++i)
      if (found->GetName() == line->GetName()) return ElementIdentityC(found->GetUniqueId(), SRC_RoadJob, nullptr);
    return ElementIdentityC();
  };
  for (ElementIdentityC& line : m->task.Lines) line = follow(line);
  if (!layer || !IsSetoutType7or8Active()) return;
  const ElementIdentityC carrier = follow(former.GetChainageStringlineId());
  layer->SetChainageStringlineId(carrier);
  layer->SetCentrelineId(carrier.GetSourceData() == SRC_RoadJob ? carrier.GetUniqueId() : 0);
}
void WizardT::ReloadLayer() {
  if (m->layerWatch) m->layerWatch->hasChanged = true;
  GetLayerFromDb();
}
bool WizardT::GetDTMFromDb() {
  using JobsT = ABL::AppSystemInfoC;
  ConfigI* config = ConfigContainerC::Instance()->GetActiveConfig();
  ODM::DbDatabaseC* job = JobsT::Instance()->GetJobDatabase(JobsT::JM_DtmJob);
  if (m->dtmWatch && m->dtmWatch->job == job && !m->dtmWatch->hasChanged) return m->dtms.GetCount() > 0;
  const auto former = GetSelectedDTM();
  m->dtms.Clear();
  if (!config || !job || !QTN_ASSERT(config->GetLoader())) return false;
  m->dtmWatch = std::make_unique<JobWatchC>(job);
  config->GetLoader()->LoadDtms(job, m->dtms);
  for (size_t i = 0; const auto dtm = GetDTM(i); ++i)
    if (former && dtm->GetDtmName() == former->GetDtmName()) SetSelectedDTM(i);
  return m->dtms.GetCount() > 0;
}

const ListT<RCL::LayerC>& WizardT::GetLayers() const { return m->layers; }
size_t WizardT::GetLayerCount() const { return m->layers.GetCount(); }
size_t WizardT::GetDTMCount() const { return m->dtms.GetCount(); }
Ptr<RCL::LayerC> WizardT::GetLayer(size_t i) const {
  Ptr<RCL::LayerC> layer;
  m->layers.GetItem(i, layer);
  return layer;
}
Ptr<RCL::DtmC> WizardT::GetDTM(size_t i) const {
  Ptr<RCL::DtmC> dtm;
  m->dtms.GetItem(i, dtm);
  return dtm;
}
Ptr<RCL::LayerC> WizardT::GetSelectedLayer() const { return GetLayer(m->task.SelectedLayer); }
Ptr<RCL::DtmC> WizardT::GetSelectedDTM() const { return GetDTM(GetSelectedDTMIndex()); }
size_t WizardT::GetSelectedLayerIndex() const {
  return m->task.SelectedLayer < GetLayerCount() ? m->task.SelectedLayer : 0;
}
size_t WizardT::GetSelectedDTMIndex() const { return m->task.SelectedDtm < GetDTMCount() ? m->task.SelectedDtm : 0; }

bool WizardT::SetSelectedLayer(size_t i) {
  if (i >= GetLayerCount()) return false;
  if (i != m->task.SelectedLayer) m->sections.Clear();
  m->task.SelectedLayer = i;
  return true;
}
bool WizardT::SetSelectedLayerById(uint32_t id) {
  for (size_t i = 0; const auto layer = GetLayer(i); ++i)
    if (layer->GetUniqueId() == id) return SetSelectedLayer(i);
  return false;
}
bool WizardT::SetSelectedLayerByName(const StringC& name) {
  for (size_t i = 0; const auto layer = GetLayer(i); ++i)
    if (layer->GetName() == name) return SetSelectedLayer(i);
  return false;
}
bool WizardT::SetSelectedDTM(size_t i) {
  if (i >= GetDTMCount()) return false;
  m->task.SelectedDtm = i;
  return true;
}
bool WizardT::SetSelectedDTMById(uint32_t id) {
  for (size_t i = 0; const auto dtm = GetDTM(i); ++i)
    if (dtm->GetUniqueId() == id) return SetSelectedDTM(i);
  return false;
}

// ---- Lines

ElementIdentityC WizardT::GetSelectedLineId(LineT line) const {
  if (line == LINE_Centre) {
    const auto layer = GetSelectedLayer();
    return layer ? ElementIdentityC(layer->GetCentrelineId(), SRC_RoadJob, nullptr) : ElementIdentityC();
  }
  if (!QTN_ASSERT(line >= LINE_Mid && line < LINE_Centre)) return {};
  const ElementIdentityC& id = m->task.Lines[line];
  return id.IsValid() ? id : ElementIdentityC();
}
Ptr<RCL::StringlineC> WizardT::GetSelectedLine(LineT line) const {
  const auto layer = PtrCast<RoadLayerC>(GetSelectedLayer());
  return layer ? layer->GetStringlineByIdentity(GetSelectedLineId(line)) : nullptr;
}
bool WizardT::SetSelectedLine(const ElementIdentityC& id, LineT line) {
  const auto layer = PtrCast<RoadLayerC>(GetSelectedLayer());
  if (!layer || (id.GetUniqueId() != 0 && !layer->GetStringlineByIdentity(id))) return false;
  if (line != LINE_Centre) {
    if (!QTN_ASSERT(line >= LINE_Mid && line < LINE_Centre)) return false;
    m->task.Lines[line] = id;
    return true;
  }
  const uint32_t former = layer->GetCentrelineId();
  if (id.GetUniqueId() == former) return true;
  if (!layer->SetCentrelineId(id.GetUniqueId())) return false;
  if (SaveCentreline(id.GetUniqueId(), former)) return true;
  layer->SetCentrelineId(former);
  return false;
}

// The job holds the centreline as one bit of each line's role
bool WizardT::SaveCentreline(uint32_t newId, uint32_t oldId) {
  ODM::DbDatabaseC* job = GetSetoutDataJob();
  const auto layer = GetSelectedLayer();
  return QTN_ASSERT(job && layer) && ABL::WriteToJob(job, [&] {
           const auto set = [&](uint32_t line, bool on) {
             return SetLineRole(*job, layer->GetUniqueId(), line, ODM::DbLayerMemberC::LR_Centreline, on);
           };
           set(oldId, false);  // a line of its own has no role
           return newId == 0 || set(newId, true);
         });
}

namespace {
struct SetoutLinesS {
  WizardT::LineT left, right;
};
// The lines of a slope, by kind of set-out; check and stake use the same ones
const SetoutLinesS* FindSetoutLines(int setoutType) {
  static const std::map<int, SetoutLinesS> LINES{{SO_Slope, {WizardT::LINE_LftSlope, WizardT::LINE_RgtSlope}},
                                                 {SO_XSlope, {WizardT::LINE_LftXSlope, WizardT::LINE_RgtXSlope}},
                                                 {SO_Crown, {WizardT::LINE_LftCrown, WizardT::LINE_RgtCrown}}};
  const auto found = LINES.find(setoutType > SO_CheckLine ? setoutType - SO_CheckLine + SO_Line : setoutType);
  return found != LINES.end() ? &found->second : nullptr;
}
}
RoadStringlineC* WizardT::GetSetoutStringline() const {
  const int type = ConfigContainerC::Instance()->GetActiveSetoutType();
  static constexpr std::array SINGLE{SO_Line,      SO_ManualSlope,      SO_LocalLine,      SO_LocalSlope,
                                     SO_CheckLine, SO_CheckManualSlope, SO_CheckLocalLine, SO_CheckLocalSlope};
  const SetoutLinesS* lines = FindSetoutLines(type);
  if (!lines && std::find(SINGLE.begin(), SINGLE.end(), type) == SINGLE.end()) return nullptr;
  const LineT line = !lines ? LINE_Mid : GetRefHingeLine() == HINGE_Left ? lines->left : lines->right;
  return dynamic_cast<RoadStringlineC*>(GetSelectedLine(line).Get());  // the layer holds it
}
RoadStringlineC* WizardT::GetSecondStringline() const {
  const SetoutLinesS* lines = FindSetoutLines(ConfigContainerC::Instance()->GetActiveSetoutType());
  if (!lines) return nullptr;
  return dynamic_cast<RoadStringlineC*>(
      GetSelectedLine(GetRefHingeLine() == HINGE_Left ? lines->right : lines->left).Get());
}

// ---- Chainages

namespace {
bool GetChainages(const Ptr<RCL::LayerC>& layer, RCL::ChainageInfoC& info) {
  const auto road = PtrCast<RoadLayerC>(layer);
  const auto line = road ? road->GetChainageStringline() : nullptr;
  return line && line->GetChainageInfo(info);
}
}
bool WizardT::AreCentrelinesValid() const {
  for (size_t i = 0; const auto layer = GetLayer(i); ++i)
    if (layer->GetCentrelineId() == 0) return false;
  return GetLayerCount() > 0;
}
bool WizardT::GetChainageBegin(double& begin, size_t layer) const {
  RCL::ChainageInfoC info;
  begin = GetChainages(GetLayer(layer), info) ? info.GetStart().GetDbl() : GMP::NaN();
  return !GMP::IsNAN(begin);
}
bool WizardT::GetChainageMinMax(double& min, double& max, size_t& ranges, size_t layer) const {
  RCL::ChainageInfoC info;
  const bool has = GetChainages(GetLayer(layer), info);
  min = has ? info.GetMin().GetDbl() : GMP::NaN();
  max = has ? info.GetMax().GetDbl() : GMP::NaN();
  ranges = has ? info.GetRangeCount() : 0;
  return has;
}
bool WizardT::GetChainageRange(double& min, double& max, size_t layer, size_t range) const {
  RCL::ChainageInfoC info;
  RCL::DoubleC from, to;
  const bool has = GetChainages(GetLayer(layer), info) && info.GetRange(range, from, to);
  min = from.GetDbl(), max = to.GetDbl();
  return has && from.IsValid() && to.IsValid();
}
bool WizardT::IsChainageInValidRange(double chainage, size_t layer) const {
  double from = 0, to = 0;
  for (size_t i = 0; GetChainageRange(from, to, layer, i); ++i)
    if (chainage >= from && chainage <= to) return true;
  return false;
}

// ---- Sections

void WizardT::IntersectLayer() {
  const GUI::BusyC busy;
  CutLayersAt(m->layers, GetSelectedLayerIndex(), m->plotChainage, m->sections);
}
Ptr<CrossSectionC> WizardT::GetCrossSection() const {
  Ptr<CrossSectionC> section;
  m->sections.GetItem(m->sections.GetCount() > 1 ? GetSelectedLayerIndex() : 0, section);
  return section;
}
ListT<CrossSectionC>* WizardT::GetCrossSectionCollection() { return &m->sections; }
}
