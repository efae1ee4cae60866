#include "causeway/measure/CW_BaseMeasController.h"

#include "CW_Texts.h"
#include "app/AppConfig.h"
#include "app/Points.h"
#include "app/SystemState.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/measure/CW_MeasPages.h"
#include "causeway/method/CW_ExtrasMenu.h"
#include "causeway/method/CW_SetoutMethod.h"
#include "causeway/setout/CW_GeneralRoutines.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "gui/Menu.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "screens/DataManagement.h"
#include "screens/SurveyPages.h"

namespace CW {
namespace {
using ConfigT = RoadConfigModelC;
using JobsT = ABL::AppSystemInfoC;
enum { CTL_Settings = 2001, CTL_Extras = 2002, CTL_Filter = 2003, CTL_Average = 2010, CTL_CatchPointStory = 2046 };
enum { DLG_Mask = 24, PANEL_Tabs = 10 };

ConfigContainerC& GetContainer() { return *ConfigContainerC::Instance(); }
RoadModelC* GetRoadModel() { return dynamic_cast<RoadModelC*>(ModelManagerC::Instance()->GetModel(MODEL_Road)); }

int GetFacedItem() { return ConfigT::MI_strLastPoint + GetOrientation() - ORIENTATE_LastPoint; }

// Whose record a run is
int GetApplicationType() {
  enum { APT_Line = 10041, APT_XSlope, APT_Slope, APT_Dtm, APT_Layer, APT_Crown };
  static const std::map<int, int> TYPES{{SO_Line, APT_Line},
                                        {SO_Slope, APT_Slope},
                                        {SO_XSlope, APT_XSlope},
                                        {SO_ManualSlope, APT_Slope},
                                        {SO_Crown, APT_Crown},
                                        {SO_Layer, APT_Layer},
                                        {SO_LocalLine, APT_Line},
                                        {SO_LocalSlope, APT_Slope},
                                        {SO_CheckLine, APT_Line},
                                        {SO_CheckSlope, APT_Slope},
                                        {SO_CheckXSlope, APT_XSlope},
                                        {SO_CheckManualSlope, APT_Slope},
                                        {SO_CheckCrown, APT_Crown},
                                        {SO_CheckLayer, APT_Layer},
                                        {SO_CheckDtm, APT_Dtm},
                                        {SO_CheckLocalLine, APT_Line},
                                        {SO_CheckLocalSlope, APT_Slope},
                                        {SO_Face, ODM::DbApplicationC::AT_Tunneling},
                                        {SO_Profile, ODM::DbApplicationC::AT_Tunneling},
                                        {SO_CheckProfile, ODM::DbApplicationC::AT_Tunneling}};
  const auto found = TYPES.find(GetContainer().GetActiveSetoutType());
  return QTN_ASSERT(found != TYPES.end()) ? found->second : CW_APP_ID;
}

ABLEx::SurveySetupT GetSetup() {
  ABLEx::SurveySetupT setup{.AppId = GetApplicationType(), .RecordName = L"Causeway", .Version = 1};
  setup.ToolsId = CTL_Extras, setup.AverageId = CTL_Average;
  setup.Masks = false;  // the settings name the one that stands here
  return setup;
}

StringC GetIcon(const wchar_t* name) {
  return GUI::GetAppResourceUrl(CW_APP_ID, StringC(L"TabIcons/") + name + L"_$SCALEFACTOR$.png");
}

ODM::DbTechnicalPointRefC FindPoint(ODM::DbDatabaseC* job, const StringC& id) {
  return job ? job->FindTechnicalPoint(id, SDI::PositionC::CCF_All) : ODM::DbTechnicalPointRefC();
}
ODM::DbTechnicalPointRefC FindNewestPoint() {
  ABL::DMPointFilterSettingC newestFirst;
  newestFirst.SetSort(ABL::PS_NewestFirst);
  newestFirst.SetPointMode(ABL::PM_All);  // a check on a known point counts, too
  newestFirst.PassOverJobFilter();
  ABL::PointListIteratorC points(ABL::GetMeasJob(), newestFirst);
  for (bool more = points.Reload() && !points.IsEmpty(); more; more = points.Advance())
    if (points.GetPointRef()->GetPosition().GetNumOfDimensions() >= 2) return points.GetPointRef();  // else levelled
  return {};
}
}

BaseMeasControllerC::BaseMeasControllerC() : SurveyControllerC(GetSetup()) {}
BaseMeasControllerC::~BaseMeasControllerC() = default;

// ---- Life

void BaseMeasControllerC::OnInitController() {
  RoadModelC* road = GetRoadModel();
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  SetoutMethodI* method = GetContainer().GetActiveSetoutMethod();
  ConfigT* config = GetContainer().GetActiveRoadConfigModel();
  if (!QTN_ASSERT(road && model && method && config) || !QTN_ASSERT(road->SetSurveyModel(GetSurveyModel()))) return;
  if (!GetSurveyModel()->GetPointResult()) {
    auto role = std::make_unique<ODM::DbPointResultC>();
    role->SetRoleName("staked");
    GetSurveyModel()->SetPointResult(std::move(role));
  }
  model->LoadCfgSetData();
  m_hasSettings = GetContainer().GetActiveConfig()->CreateConfigurationController(0) != nullptr;
  SurveyControllerC::OnInitController();
  m_configObserver.Attach(config->GetSubject());
  m_modelObserver.Attach(model->GetSubject());
  QTN_ASSERT(method->Activate());
}

void BaseMeasControllerC::OnControllerActivated() {
  RefreshOrientationPoint();
  SurveyControllerC::OnControllerActivated();
  GetRoadModel()->AttachMeasurementObserver();
}
void BaseMeasControllerC::OnReturned() {
  SurveyControllerC::OnReturned();
  m_lastPoint.Reset();             // another app may have stored one, or moved the one to face
  if (m_faced.Find().IsValid()) {  // it may have another id now
    GetContainer().GetActiveRoadConfigModel()->SetItemVal(GetFacedItem(), m_faced.GetId());
    GetContainer().GetActiveSetoutMethod()->StoreRoadConfig();
  }
  RefreshOrientationPoint();
  if (m_stakeView) m_stakeView->Configure();
  GetRoadModel()->AttachMeasurementObserver();
  m_mapHandler->ShowJobs();
  if (GetReferencePeg() == 0) return UpdateDesign();
  ShowPegMode();
  GetContainer().GetActiveSetoutMethod()->OnRoadModelChanged(EV_Measured, 0);
}

// Another one may have been chosen above, or points of its lines corrected
void BaseMeasControllerC::UpdateDesign() {
  ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  const auto former = task->GetSelectedLayer();
  const bool hadLine = task->GetSetoutStringline();
  if (!former) return;  // terrain alone is checked
  task->GetLayerFromDb();
  const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer());
  if (!layer || (hadLine && !task->GetSetoutStringline())) {
    GUI::ShowInfo(Text(L_CW_DESIGN_GONE));
    Close(GUI::EC_KEY_ESC);
  } else if (former != layer.Get() || layer->GetStringlineAdditional(0)) {
    layer->UpdateDefinedStation();
  }
}

void BaseMeasControllerC::OnControllerClosed(int result) {
  m_beep.Play(0);
  m_configObserver.Detach(), m_modelObserver.Detach();
  if (RoadModelC* road = GetRoadModel()) road->DetachMeasurementObserver();
  ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (SetoutMethodI* method = GetContainer().GetActiveSetoutMethod()) method->Deactivate();
  if (QTN_ASSERT(task && model)) {
    if (task->GetCurrentTaskId() != 0) task->StoreSetoutData();
    model->StoreCfgSetData();
    WriteLog();
    model->SetDbApplication({});
  }
  SurveyControllerC::OnControllerClosed(result);
}
void BaseMeasControllerC::WriteLog() const {
  const ODM::DbApplicationRefC run = GetContainer().GetActiveSetoutModel()->GetDbApplication();
  if (run.IsValid() && run->GetTechnicalPoints().Count() > 0)
    ABL::AppLogWriterC::Write(*GetContainer().GetActiveRoadConfigModel(), run->GetDatabase(), run);
}

// ---- Pages and keys

std::unique_ptr<ABLEx::SurveyTabbedDialog> BaseMeasControllerC::CreateSurveyDialog() {
  return std::make_unique<RoadTabbedDialogC>();
}

void BaseMeasControllerC::AddOwnPages(ABLEx::SurveyTabbedDialog& dialog) {
  const bool isCheck = GetContainer().IsCheckSetoutActive();
  const bool isTunnel = GetApplicationType() == ODM::DbApplicationC::AT_Tunneling;
  dialog.AddPage(std::make_unique<RoadGeneralMeasDialogC>(), Text(TT_CW_GENERAL_TOK),
                 GetIcon(isTunnel  ? isCheck ? L"TunnelCheckGeneral" : L"TunnelStakeGeneral"
                         : isCheck ? L"RoadCheckGeneral"
                                   : L"RoadStakeGeneral"));
  dialog.AddPage(std::make_unique<RoadOffsetsMeasDialogC>(), Text(TT_CW_OFFSETS_TOK), GetIcon(L"offset"));
  dialog.AddPage(std::make_unique<RoadInfoMeasDialogC>(), Text(TT_CW_INFO_TOK), GetIcon(L"info"));
  AddMask(dialog);
}

// The user's page that the settings name
void BaseMeasControllerC::AddMask(ABLEx::SurveyTabbedDialog& dialog) {
  const int system = ABL::QuerySystemState() ? ABL::SystemStateC::MS_Gps : ABL::SystemStateC::MS_Tps;
  const int mask = ABL::DisplayMaskSettingsC::Find(GetContainer().GetActiveRoadConfigModel()->GetDisplayMask(), system);
  if (GetSetting<bool>(ConfigT::MI_bShowDisplayMask) && mask >= 0)
    dialog.GetPagesBuilder().AddDisplayMask(DLG_Mask, mask);
}

std::unique_ptr<GSV::GeospatialViewCtrlC> BaseMeasControllerC::CreateMap() {
  auto map = std::make_unique<GSV::GeospatialViewCtrlC>();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  m_mapHandler = std::make_unique<MeasMapHandlerC>(*map, task->GetSetoutDataJob());
  m_mapObserver.Attach(m_mapHandler->GetMapTypeSubject());
  if (!GetContainer().IsCheckSetoutActive()) m_stakeView = std::make_unique<StakeViewHelperC>(*map);
  return map;
}

void BaseMeasControllerC::RefreshSurveyScreen() {
  if (m_hasSettings) SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  SetFunctionKey(GUI::SHFK5, HostText(HOST_Filter), this);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Tools), this);
  if (GetContainer().IsCheckSetoutActive()) return;
  if (m_story.IsOffsetPointActive() || GetReferencePeg() != 0) {  // its target is given
    for (int key : {GUI::FK4, GUI::FK5, GUI::SHFK6}) RemoveFunctionKey(key);
    if (!m_story.IsOffsetPointActive()) RemoveFunctionKey(GUI::SHFK1);
    return;
  }
  SetFunctionKey(GUI::FK4, Text(K_CW_DEC_STA_TOK), this);
  SetFunctionKey(GUI::FK5, Text(K_CW_INC_STA_TOK), this);
  RefreshReverseKey();
}

void BaseMeasControllerC::OnSHF6Pressed() {
  const ABL::SkylidDlgHelperC* coding = GetSurveyDialog()->GetSkylidHelper();
  if (ExtrasMenuControllerC::IsEmpty(coding))
    GUI::ShowHostMessage(MESSAGE_NoToolNow);
  else
    QTN_ASSERT(Run(CTL_Extras, [=] { return std::make_unique<ExtrasMenuControllerC>(coding); }));
}

void BaseMeasControllerC::OnF4Pressed() {
  ForNextPoint([this] { StepChainage(false); });
}
void BaseMeasControllerC::OnF5Pressed() {
  ForNextPoint([this] { StepChainage(true); });
}
void BaseMeasControllerC::StepChainage(bool forward) {
  SetoutMethodI* method = GetContainer().GetActiveSetoutMethod();
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(method && model && task)) return;
  const RCL::ChainageC former = model->GetChainage(MVI_DefSta);
  if (!former.IsValid()) return GUI::ShowInfo(Text(L_CW_NO_CHAINAGE));
  if (const RCL::DoubleC step = model->GetDouble(MVI_DefStaInc); !step.IsValid() || step == 0.0)
    return GUI::ShowInfo(Text(L_CW_NO_INCREMENT));
  if (!(forward ? method->IncDefChainage() : method->DecDefChainage())) return;
  method->OnRoadModelChanged(EV_Measured, 0);
  const RCL::ChainageC chainage = model->GetChainage(MVI_DefSta);
  const bool hasEquations = former.GetScopeId() != RCL::SCOPE_None;
  if (hasEquations && chainage.GetScopeId() != former.GetScopeId()) {
    GUI::ShowInfo(Text(L_CW_PASSED_STATION_EQUATION_TOK));
    return;
  }
  const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer());
  const RCL::DoubleC ground = ChainageToGround(layer ? layer->GetChainageStringline().Get() : nullptr, chainage);
  GUI::ShowInfo(Text(L_CW_CHAINAGE_INCREMENTED_TOK) + L" " +
                GUI::Value2String(ground.GetDbl(), GUI::ComboLineCtrlC::IC_Chainage, true));
}

void BaseMeasControllerC::OnSHF1Pressed() {
  GetRoadModel()->DetachMeasurementObserver();
  QTN_ASSERT(Run(CTL_Settings, [] { return GetContainer().GetActiveConfig()->CreateConfigurationController(0); }));
}
void BaseMeasControllerC::OnSHF4Pressed() {
  if (!m_stakeView) return;
  m_stakeView->SetReverse(!m_stakeView->IsReverse());
  RefreshReverseKey();
}
void BaseMeasControllerC::OnSHF5Pressed() {
  GetRoadModel()->DetachMeasurementObserver();
  QTN_ASSERT(Run(CTL_Filter, [] { return std::make_unique<ABL::DMFilterControllerC>(ABL::GetMeasJob()); }));
}
// In the views that guide
void BaseMeasControllerC::RefreshReverseKey() {
  const auto view = m_mapHandler ? m_mapHandler->GetGsvCtrl().GetViewType() : GSV::GSV_None;
  const bool guides =
      view == GSV::GSV_Plan || view == GSV::GSV_Navigation || view == GSV::GSV_Camera || view == GSV::GSV_BullsEye;
  if (m_stakeView && guides && StakeViewHelperC::IsReverseKeyNeeded())
    SetFunctionKey(GUI::SHFK4, Text(m_stakeView->IsReverse() ? K_CW_FACING_TOK : K_CW_AVERTED_TOK), this);
  else
    RemoveFunctionKey(GUI::SHFK4);
  RefreshFunctionKeys();
}

void BaseMeasControllerC::OnActiveControllerClosed(int id, int result) {
  SurveyControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_Settings || id == CTL_Filter) RemoveController(id);
  if (id == CTL_Extras && ExtrasMenuControllerC::Run(result, *this, GetSurveyDialog()->GetSkylidHelper()))
    RefreshSurveyScreen();
  if (id != CTL_CatchPointStory) return;
  RemoveController(id);
  if (result == CMD_ID_STAKE_CATCH_POINT_OFFSET) ShowPegMode();
  if (result == GUI::EC_KEY_CONT || result == GUI::EC_KEY_ESC) LeavePegMode();
}

// ---- The catch point of a slope, and the pegs beside it

bool BaseMeasControllerC::IsCatchPointStory() const {
  constexpr int STORY = -1;
  const int type = GetContainer().GetActiveSetoutType();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  return (type == SO_Slope || type == SO_ManualSlope || type == SO_LocalSlope) && task &&
         task->IsApplyAdvancedSlope() && task->GetSlopeMethod() == STORY;
}

// Beside the pegs of a catch point there are two that commands of an application begin: on the slope and on the surface
int BaseMeasControllerC::GetReferencePeg() const {
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (!model || !IsSlopeSetout(GetContainer().GetActiveSetoutType())) return 0;
  for (int peg : {MVI_StakesRefPeg, MVI_StakesSurfacePeg})
    if (model->GetBool(peg)) return peg;
  return 0;
}
void BaseMeasControllerC::ShowPegMode() {
  ABLEx::SurveyTabbedDialog& dialog = *GetSurveyDialog();
  const bool isOffsetPoint = m_story.IsOffsetPointActive();
  const int reference = GetReferencePeg();
  int offsets = -1;
  if (auto* general = dynamic_cast<RoadGeneralMeasDialogC*>(dialog.GetDialogForId(RoadGeneralMeasDialogC::ID)))
    general->SetPegMode(isOffsetPoint, reference != 0);
  if (dialog.GetDialogForId(RoadOffsetsMeasDialogC::ID, &offsets)) dialog.SetTabInvisible(offsets, isOffsetPoint);
  dialog.SetTitle(isOffsetPoint                       ? Text(T_STAKE_CATCH_POINT_OFFSET_TOK)
                  : reference == MVI_StakesRefPeg     ? Text(T_CW_STK_SLP_RFPT_TOK)
                  : reference == MVI_StakesSurfacePeg ? Text(T_CW_STAKE_SURF_REF_PEG_TOK)
                                                      : GetDialogTitleStr(PANEL_Tabs));
  RefreshSurveyScreen();
  RefreshFunctionKeys();
}
void BaseMeasControllerC::LeavePegMode() {
  if (const int reference = GetReferencePeg())
    GetContainer().GetActiveSetoutModel()->SetBool(reference, false);
  else
    m_story.Reset();
  ShowPegMode();
  const ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (const auto layer = task ? PtrCast<RoadLayerC>(task->GetSelectedLayer()) : nullptr) layer->UpdateDefinedStation();
}
bool BaseMeasControllerC::OnBack() {
  if (!m_story.IsOffsetPointActive() && GetReferencePeg() == 0) return true;
  LeavePegMode();
  return false;
}

// ---- A point on its way into the job

void BaseMeasControllerC::TakeReference(const ODM::DbApplicationRefC& run) {
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (!QTN_ASSERT(model)) return;
  WriteLog();
  model->SetDbApplication(run);
  m_layer = GetContainer().GetActiveObjectWizardModel()->GetSelectedLayer();
  ABL::WriteToJob(run->GetDatabase(), [&] { return model->StoreApplSettings(); });
}
void BaseMeasControllerC::UpdateCurrentPoint(const SDI::PositionC& position, bool storing) {
  if (storing) GetRoadModel()->TakePosition(position);  // else it hears of it by itself
}
bool BaseMeasControllerC::CheckStore() {
  if (!(m_layer == GetContainer().GetActiveObjectWizardModel()->GetSelectedLayer())) BeginRun();
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (m_story.IsOffsetPointActive() || GetReferencePeg() != 0) return true;  // a peg stands beside its target
  return QTN_ASSERT(model) && !model->IsOutOfTolerance();
}
bool BaseMeasControllerC::OnStorePrepared(ABL::MeasResultsC& results) {
  // While a question was open, the prism may have moved on; the results are those of the key press
  GetRoadModel()->TakePosition(dynamic_cast<ABL::SurveyModelPositionI&>(*GetSurveyModel()).GetPosition());
  m_results = &results;
  return true;
}
bool BaseMeasControllerC::StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) {
  m_hasStory = IsCatchPointStory() && m_story.RecordData();  // afterwards the results are gone
  return GetContainer().GetActiveSetoutModel()->StorePointResult(m_results->GetPointResultRef());
}
void BaseMeasControllerC::OnStored(ABL::MeasResultsC& results) {
  m_lastPoint = results.GetTechPointRef();
  if (GetOrientation() == ORIENTATE_LastPoint) RefreshOrientationPoint();
  if (!m_hasStory) return;
  m_story.TakePlace(m_lastPoint);
  QTN_ASSERT(Run(CTL_CatchPointStory, [this] { return std::make_unique<CatchPointStoryTabbedControllerC>(m_story); }));
}

// ---- What guides to the target

void BaseMeasControllerC::RefreshOrientationPoint() {
  ConfigT* config = GetContainer().GetActiveRoadConfigModel();
  SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  if (!QTN_ASSERT(config && model)) return;
  if (!m_lastPoint.IsValid()) m_lastPoint = FindNewestPoint();
  config->SetItemVal(ConfigT::MI_strLastPoint, m_lastPoint.IsValid() ? m_lastPoint->GetPointId() : StringC());
  const int orientation = GetOrientation();
  const bool facesPoint = orientation >= ORIENTATE_LastPoint && orientation <= ORIENTATE_Point;
  std::vector jobs{
      JobsT::Instance()->GetJobDatabase(orientation == ORIENTATE_Point ? JobsT::JM_MeasJob : JobsT::JM_DataJob)};
  if (orientation == ORIENTATE_DesignPoint && GetContainer().ControlDataSetUsed())
    jobs = ABL::ControlDataC::Instance()->GetJobs();
  auto point = orientation == ORIENTATE_LastPoint ? m_lastPoint : ODM::DbTechnicalPointRefC();
  for (ODM::DbDatabaseC* job : jobs)
    if (facesPoint && !point.IsValid()) point = FindPoint(job, GetSetting<StringC>(GetFacedItem()));
  m_faced = point;
  GMP::Point3DC place;
  if (point.IsValid() && !ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false)) place.SetEmpty();
  if (facesPoint && m_stakeView && !place.HasPlan()) GUI::ShowInfo(Text(L_CW_NO_POINT_TO_FACE));
  model->SetDouble(MVI_FacedEst, place.GetX()), model->SetDouble(MVI_FacedNor, place.GetY());
  model->SetDouble(MVI_FacedHgt, place.GetZ());
}

void BaseMeasControllerC::OnRoadConfigChanged(int event, int) {
  ObjectWizardModelC* task = GetContainer().GetActiveObjectWizardModel();
  if (!QTN_ASSERT(task)) return;
  switch (event) {
    case EV_DisplayMask: {
      ABLEx::SurveyTabbedDialog& dialog = *GetSurveyDialog();
      const int shown = dialog.GetActivePage();
      dialog.GetPagesBuilder().RemovePages();
      AddMask(dialog);
      dialog.GetPagesBuilder().EnableTagstreamPage();
      dialog.GetPagesBuilder().AddPagesToDialog(&dialog, GetSurveyModel());
      dialog.SetActivePage(std::min(shown, dialog.GetPageCount() - 1));
      return;
    }
    case EV_Orientation:
    case EV_OrientationPoint:
      RefreshOrientationPoint();
      break;
    case EV_Beep:
      BeepNearPoint();
      return;
    case EV_ExtendLines:
    case EV_Chord:  // the lines have other chainages
      task->ReloadLayer();
      break;
    case EV_SettingsClosed:
    case EV_ManualHeight:
      break;
    default:
      return;
  }
  if (const auto layer = PtrCast<RoadLayerC>(task->GetSelectedLayer())) layer->UpdateDefinedStation();
  if (!m_stakeView) return;
  if (event == EV_Orientation || event == EV_OrientationPoint) m_stakeView->SetReverse(false);
  m_stakeView->Configure();
  RefreshReverseKey();
}

void BaseMeasControllerC::OnSetoutModelChanged(int event, int) {
  if (event == EV_Calculated) BeepNearPoint();
}

// Faster and faster on the last steps to the target
void BaseMeasControllerC::BeepNearPoint() {
  enum { BEEP_Height, BEEP_Plan, BEEP_Space };
  const SetoutModelC* model = GetContainer().GetActiveSetoutModel();
  const int kind = GetSetting<short>(ConfigT::MI_nBeepFasterDistType);
  const double start = std::abs(GetSetting<double>(ConfigT::MI_dBeepStartDistance));
  const RCL::DoubleC east = model->GetDouble(MVI_DefEst) - model->GetDouble(MVI_ActEst);
  const RCL::DoubleC north = model->GetDouble(MVI_DefNor) - model->GetDouble(MVI_ActNor);
  const RCL::DoubleC height = model->GetDouble(MVI_DefHgt) - model->GetDouble(MVI_ActHgt);
  const RCL::DoubleC distance = kind == BEEP_Height ? model->GetDouble(MVI_ToTargetHeight).Abs()
                                : kind == BEEP_Plan ? std::hypot(east.GetDbl(), north.GetDbl())
                                                    : std::hypot(east.GetDbl(), north.GetDbl(), height.GetDbl());
  const double limit = kind == BEEP_Height ? start : GroundDistToGrid(start).GetDbl();
  const bool isNear = GetSetting<bool>(ConfigT::MI_bBeepFaster) && distance < limit;
  const int percent = isNear ? int((1 - distance.GetDbl() / limit) * 100) : 0;
  m_beep.Play(isNear ? int(1000 - percent * 8.57) : 0);
}

// ---- Tabs

RoadTabbedDialogC::RoadTabbedDialogC() : SurveyTabbedDialog(CW_APP_ID) {
  SetId(PANEL_Tabs);
  SetTitle(GetDialogTitleStr(PANEL_Tabs));
  SetFunctionKey(GUI::FK6, HostText(HOST_Page), this);
  if (GetContainer().IsCheckSetoutActive()) SetFunctionKey(GUI::FK5, Text(K_CW_PAGE_BACK), this);
}
void RoadTabbedDialogC::OnF5Pressed() { Step(-1); }
void RoadTabbedDialogC::OnF6Pressed() { Step(1); }
void RoadTabbedDialogC::Step(int step) {
  const int map = GetPageCount(), count = map + (GetMapCtrl() ? 1 : 0);
  int next = IsMapShown() ? map : GetActivePage();
  do next = (next + step + count) % count;
  while (next < map && IsTabInvisible(next));
  if (next == map)
    ShowMap();
  else
    SetActivePage(next);
}
}
