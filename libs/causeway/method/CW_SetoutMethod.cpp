#include "causeway/method/CW_SetoutMethod.h"

#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/method/CW_MethodData.h"
#include "causeway/task/CW_ObjectWizardModel.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
RoadModelC* GetRoadModel() { return dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road)); }
ConfigT* GetConfig() { return ConfigContainerC::Instance()->GetActiveRoadConfigModel(); }

const RoadLayerC* GetLayer() {
  const ObjectWizardModelC* task = ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  return task ? dynamic_cast<const RoadLayerC*>(task->GetSelectedLayer().Get()) : nullptr;  // the task holds it
}
}

SetoutMethodI::SetoutMethodI(std::unique_ptr<InfoPageConfigC> infoPage, std::unique_ptr<MenuConfigC> extras)
    : m(new DataS{std::move(infoPage), std::move(extras), {this, &SetoutMethodI::OnRoadModelChanged}}) {}
SetoutMethodI::~SetoutMethodI() = default;
SetoutModelC* SetoutMethodI::GetSetoutModel() const { return dynamic_cast<SetoutModelC*>(GetModel()); }
int SetoutMethodI::GetSetoutType() const { return m->infoPage ? m->infoPage->GetSetoutType() : 0; }
InfoPageConfigC* SetoutMethodI::GetInfoPageConfig() const { return m->infoPage.get(); }
MenuConfigC* SetoutMethodI::GetExtraMenuConfig() const { return m->extras.get(); }

void SetoutMethodI::Init() {
  m->isCorridorTold = m->isCutTold = m->isShiftTold = m->ignoresMessages = false;
  InvalidatePolyline3DInfo();
}
void SetoutMethodI::InvalidatePolyline3DInfo() { m->infos.Clear(), m->secondInfos.Clear(); }
ListT<RCL::Polyline3DInfoI>& SetoutMethodI::GetPolyline3DInfoCollection() { return m->infos; }
int SetoutMethodI::SetDefChainageToDefCoords() { return CW_NotOffered; }
bool SetoutMethodI::CalcVectorToApplyMeasCoord(const GMP::Point3DC&, GMP::VectorC&, RCL::DoubleC*, RCL::DoubleC*) {
  return false;
}
void SetoutMethodI::CalculateAdditionalCLResults(const GMP::Point3DC&, SetoutModelC*) {}
void SetoutMethodI::HandleChainageChange(RCL::ChainageC&, RCL::DoubleC&, const Ptr<RCL::Project3DResultC>&) {}
bool SetoutMethodI::GetChainageAlongCentreline(RCL::ChainageC& chainage) const { return chainage.IsValid(); }

// ---- In use

bool SetoutMethodI::Activate() {
  RoadModelC* road = GetRoadModel();
  if (ConfigContainerC::Instance()->GetActiveSetoutType() != GetSetoutType() || !road) return false;
  return m->roadObserver.Attach(road->GetSubject());
}
void SetoutMethodI::Deactivate() {
  m->roadObserver.Detach();
  RestoreSettingsExitStakePoint();
}

void SetoutMethodI::OnRoadModelChanged(int event, int) {
  SetoutModelC* model = GetSetoutModel();
  if ((event != EV_Clear && event != EV_Measured) || !QTN_ASSERT(model)) return;
  if (event == EV_Clear) {  // what was measured and computed; what is defined stays
    static constexpr std::pair<int, int> GROUPS[] = {{MVI_WayAlong, MVI_ToTargetHeight},
                                                     {MVI_ActHgtDtm, MVI_ActRatFlwDtm},
                                                     {MVI_ActHgt2ndDtm, MVI_ActRatFlw2ndDtm},
                                                     {MVI_ActHgtManDtm, MVI_ActRatFlwManDtm},
                                                     {MVI_ActHosPntCtl, MVI_DelStaNeaVtTng},
                                                     {MVI_2ndLineSta, MVI_2ndLinePoint},
                                                     {MVI_CtlPoint, MVI_DelHgtEndVtlPnt},
                                                     {MVI_ActDirDefPnt, MVI_ActDstDefPnt},
                                                     {MVI_DesEst, MVI_ActHgt},
                                                     {MVI_ActRatXslCrnLft, MVI_ActWidXslRht},
                                                     {MVI_ActHosPntLay, MVI_ActVosPntLay},
                                                     {MVI_ActHosPntSlp, MVI_ActRatSlp},
                                                     {MVI_ActSlpDstPntHng, MVI_ActRatSlpPntHng},
                                                     {MVI_PegHgt, MVI_LastOfSlope},
                                                     {MVI_RefHos, MVI_ActVosPntRef},
                                                     {MVI_ShiftHoriz, MVI_ShiftVert},
                                                     {MVI_ActRatXsl, MVI_ActSosPnt},
                                                     {MVI_Message1, MVI_Message3},
                                                     {MVI_ActDistAlongProfile, MVI_ActElementFraction},
                                                     {MVI_ActHgtCtlPerp, MVI_ProfilePoint},
                                                     {MVI_ActHosRotPntCtl, MVI_ActVosRotPntCtl},
                                                     {MVI_ProfilePoint3D, MVI_DelStaSquare}};
    for (const auto& [from, to] : GROUPS)
      for (int item = from; item <= to; ++item) model->InitValue(item);
    for (int item : {MVI_ActSta, MVI_ActRatXslCtl, MVI_ActVosPntCtlCF, MVI_ActLirPntCrn, MVI_ActOffAngle,
                     MVI_ActVosPntRefCF, MVI_ActWidXsl, MVI_ActXslHgtDif, MVI_ActDistFromTop, MVI_ActRotation})
      model->InitValue(item);
    model->Notify(EV_Calculated);
    return;
  }
  RoadModelC* road = GetRoadModel();
  if (model->GetPt3D(MVI_MeasPoint).IsEmpty() || !QTN_ASSERT(road)) return;
  road->DetachMeasurementObserver();  // one after the other
  CalculateAll();
  model->Notify(EV_Calculated);
  road->AttachMeasurementObserver();
}

void SetoutMethodI::IgnoreMessages(bool on) { m->ignoresMessages = on; }
bool SetoutMethodI::IsIgnoreMessages() const { return m->ignoresMessages; }
void SetoutMethodI::SetActiveViewType(GSV::GeospatialViewTypeT view) {
  m->view = view;
  if (view == GSV::GSV_CrossSection) ModifyPlot();
}

bool SetoutMethodI::IncDefChainage() const {
  const RoadLayerC* layer = GetLayer();
  return QTN_ASSERT(layer) && layer->IncrementDefinedStation() == CW_OK;
}
bool SetoutMethodI::DecDefChainage() const {
  const RoadLayerC* layer = GetLayer();
  return QTN_ASSERT(layer) && layer->DecrementDefinedStation() == CW_OK;
}
bool SetoutMethodI::SetDefChainageToCurrent() const {
  const RoadLayerC* layer = GetLayer();
  return QTN_ASSERT(layer) && layer->EqualiseDefinedStation();
}

void SetoutMethodI::OnManualHeightChanged() {
  SetoutModelC* model = GetSetoutModel();
  if (!GetSetting<bool>(ConfigT::MI_bUseManualHeight) || !QTN_ASSERT(model)) return;
  model->SetDouble(MVI_DefHgt,
                   model->GetDouble(MVI_ManHgt) + model->GetDouble(MVI_ShiftVert) + model->GetDouble(MVI_DefVosStkRef));
  model->Notify(MVI_DefHgt);
}

bool SetoutMethodI::StoreRoadConfig() {
  ConfigI* active = ConfigContainerC::Instance()->GetActiveConfig();
  const auto controller = QTN_ASSERT(active) ? active->CreateConfigurationController(0) : nullptr;
  auto* settings = dynamic_cast<ABL::AppConfigControllerC*>(controller.get());
  return settings && QTN_ASSERT(settings->SetModel(GetConfig())) && QTN_ASSERT(settings->StoreConfigData());
}

namespace {
constexpr std::array SINGLE_SWITCHES{MVI_ApplyDefOff, MVI_ApplyOffAngle, MVI_TogglesSide},
    SINGLE_LENGTHS{MVI_DefHosStkRef, MVI_DefVosStkRef, MVI_ManHgt};
}
bool SetoutMethodI::BackupSettingsOnStakePoint() {
  SetoutModelC* model = GetSetoutModel();
  if (m->backup || !QTN_ASSERT(model)) return false;
  DataS::BackupS& backup = m->backup.emplace();
  backup.usesManualHeight = GetSetting<bool>(ConfigT::MI_bUseManualHeight);
  std::ranges::transform(SINGLE_SWITCHES, backup.switches.begin(), [&](int item) { return model->GetBool(item); });
  model->SetBool(MVI_ApplyDefOff, true);  // else offsets are 0
  std::ranges::transform(SINGLE_LENGTHS, backup.lengths.begin(), [&](int item) { return model->GetDouble(item); });
  return true;
}
void SetoutMethodI::KeepTyped(int item) {
  for (size_t i = 0; m->backup && i < SINGLE_LENGTHS.size(); ++i) {
    if (item == SINGLE_SWITCHES[i]) m->backup->switches[i] = GetSetoutModel()->GetBool(item);
    if (item == SINGLE_LENGTHS[i]) m->backup->lengths[i] = GetSetoutModel()->GetDouble(item);
  }
}
bool SetoutMethodI::RestoreSettingsExitStakePoint() {
  if (!m->backup) return false;
  const auto backup = *std::exchange(m->backup, std::nullopt);
  SetoutModelC* model = GetSetoutModel();
  ConfigT* config = GetConfig();
  if (!QTN_ASSERT(model && config)) return false;
  for (size_t i = 0; i < backup.switches.size(); ++i) {
    model->SetBool(SINGLE_SWITCHES[i], backup.switches[i]);
    model->SetDouble(SINGLE_LENGTHS[i], backup.lengths[i]);
  }
  model->Notify(MVI_ApplyDefOff);
  if (GetSetting<bool>(ConfigT::MI_bUseManualHeight) == backup.usesManualHeight) return true;
  config->SetItemVal(ConfigT::MI_bUseManualHeight, backup.usesManualHeight);
  StoreRoadConfig();
  config->Notify(EV_ManualHeight);
  return true;
}

// ---- Container

SetoutMethodContainerC::~SetoutMethodContainerC() = default;
bool SetoutMethodContainerC::AddSetoutMethod(std::unique_ptr<SetoutMethodI> method) {
  if (!QTN_ASSERT(method && !GetSetoutMethodById(method->GetSetoutType()))) return false;
  m_methods.push_back(std::move(method));
  return true;
}
bool SetoutMethodContainerC::SetActiveSetoutMethod(int setoutType) {
  if (setoutType == m_active) return true;
  if (SetoutMethodI* former = GetActiveSetoutMethod()) former->Deactivate();
  m_active = GetSetoutMethodById(setoutType) ? setoutType : 0;
  return m_active == setoutType;
}
uint16_t SetoutMethodContainerC::GetSetoutMethodCount() const { return uint16_t(m_methods.size()); }
SetoutMethodI* SetoutMethodContainerC::GetSetoutMethodByIndex(uint16_t i) const {
  return i < m_methods.size() ? m_methods[i].get() : nullptr;
}
SetoutMethodI* SetoutMethodContainerC::GetSetoutMethodById(int setoutType) const {
  for (const auto& method : m_methods)
    if (method->GetSetoutType() == setoutType) return method.get();
  return nullptr;
}
SetoutMethodI* SetoutMethodContainerC::GetActiveSetoutMethod() const {
  return m_active != 0 ? GetSetoutMethodById(m_active) : nullptr;
}
}
