#include "stakeout/Dialog.h"

#include "STO_Texts.h"
#include "StakeState.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "base/Txt.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/SimpleCtrls.h"
#include "gui/ValueText.h"
#include "job/Values.h"
#include "map/Calculator.h"

namespace STO {
namespace {
// control ids of the host's lines on the stake page
enum LineT { L_Point = 1, L_ManualId = 2, L_Code = 3, L_Height = 4, L_Closest = 5, L_Results = 20 };
}

// --- dialog

StakeoutDialogC::StakeoutDialogC() = default;
StakeoutDialogC::~StakeoutDialogC() = default;

void StakeoutDialogC::SetUp(StakeoutControllerC* controller, GUI::ModelC* model) {
  using namespace GSV;
  m_stakeController = controller;
  m_model = model;
  SetId(DLG_STAKEOUT);
  auto map = std::make_unique<GeospatialViewCtrlC>();
  const bool camera = CPI::Sensor()->HasFeature(CPI::FEATURE_OverviewCamera);
  for (GeospatialViewTypeT view : {GSV_Plan, GSV_Navigation, GSV_Orbital, GSV_BullsEye}) map->AddView(view);
  if (camera) map->AddView(GSV_Camera);
  map->CreateAppDataManager(
      {{GSV_Plan, true, true, true}, {GSV_Orbital, true, true, true}, {GSV_Camera, false, true, false}});
  map->CreateAppDataManager({{GSV_Navigation}, {GSV_BullsEye}});
  map->GetNavigationViewManager()->GetStakeCalculator()->SetTargetName([=] { return controller->GetStakeName(); });
  map->GetSelection()->SetMultiSelectionMode(false);
  map->GetSelection()->SetSelectableTypes({OT_Point});
  m_onSelection.Attach(map->GetSelection()->GetSubject());
  m_onShown.Attach(map->GetShownSubject());
  m_onHidden.Attach(map->GetHiddenSubject());
  m_map = SetMapCtrl(std::move(map));
}

void StakeoutDialogC::OnInitDialog() {
  GUI::TabbedDialogC::OnInitDialog();
  ABL::JobHelperC store;
  ODM::DbDatabaseC* const measured = store.Open(ABL::JobHelperC::JUT_MeasJob);
  GSV::JobVecT shown = m_stakeController->GetStakeJobs();
  shown.push_back(measured);
  m_map->SetViewingVolumeJob(ABL::JobHelperRefC(measured));
  m_map->SetJobs(shown);
  if (auto page = CreateStakePage()) {
    page->SetId(PAGE_Stake);
    if (!GetDialogForId(PAGE_Stake)) InsertPage(0, std::move(page), Text(STO_StakeOut));
  }
  UpdateDisplayPage();
}

void StakeoutDialogC::UpdateDisplayPage() {
  int index = 0;
  if (GetDialogForId(PAGE_Display, &index)) RemovePage(index);
  auto page = CreateDisplayPage();
  if (!page) return;
  page->SetId(PAGE_Display);
  const auto* mask = dynamic_cast<const ABL::DisplayMaskDialogC*>(page.get());
  const StringC caption = mask ? mask->GetMaskName() : HostText(HOST_Measure),
                icon = mask ? mask->GetImageUrl() : StringC();
  AddPage(std::move(page), caption, icon);
}

void StakeoutDialogC::OnDialogActivated() {
  SetDialogTitle();
  GUI::TabbedDialogC::OnDialogActivated();
  UpdateMapSelection();
}

// Two typed digits choose a code; the survey says whether it took the key.
bool StakeoutDialogC::OnKeyPress(GUI::Key key) {
  bool& isTaken = m_stakeController->m_stake->keyTaken;
  isTaken = false;
  m_quickCode.Notify(0, key);
  return !isTaken && GUI::TabbedDialogC::OnKeyPress(key);
}

void StakeoutDialogC::OnMapItemSelected(int id, int type) { m_stakeController->OnGsvItemSelected(id, type); }
void StakeoutDialogC::OnMapShown(int event, int view) {
  // On other pages the key changes the measuring system.
  SetFunctionKey(GUI::SHFK2, HostText(HOST_View), m_stakeController);
  m_stakeController->OnMapShown(event, view);
}
void StakeoutDialogC::UpdateMapSelection() {
  m_map->GetSelection()->Clear(GSV::OT_Point);
  const ODM::DbTechnicalPointRefC point = m_stakeController->GetStakeModel()->GetStakePt();
  if (point.IsValid()) m_map->GetSelection()->SelectPoint(point->GetDatabase(), point.GetUniqueId());
}
std::unique_ptr<GUI::StandardDialogC> StakeoutDialogC::CreateStakePage() { return nullptr; }
std::unique_ptr<GUI::StandardDialogC> StakeoutDialogC::CreateDisplayPage() {
  StakeoutModelC& model = *m_stakeController->GetStakeModel();
  const ConfigModelC& config = *model.GetConfigModel();
  const int system = ABL::SystemStateC::Instance()->GetMeasSys();
  const int mask = std::max(0, ABL::DisplayMaskSettingsC::Find(config.GetDisplayMask(), system));
  if (config.GetShowDisplayMask() != Yes || !ABL::DisplayMaskSettingsC::IsDefined(mask, system)) return nullptr;
  return std::make_unique<ABL::DisplayMaskDialogC>(mask, model.GetSurveyModel(), system);
}
void StakeoutDialogC::SetDialogTitle() {
  StringC title = Text(STO_StakeOut);
  m_stakeController->GetStakeModel()->Get("MainTitle", title);
  SetTitle(title);
}
GSV::GeospatialViewCtrlC* StakeoutDialogC::GetGsvCtrl() { return m_map; }
OBS::SubjectC* StakeoutDialogC::GetQuickCodeSubject() { return &m_quickCode; }
GUI::ModelC* StakeoutDialogC::GetModel() { return m_model.p; }
StakeoutControllerC* StakeoutDialogC::GetStakeController() { return m_stakeController; }

// --- stake page

namespace {
// What the line "take the closest point" does.
struct ClosestKeyC final : GUI::ActivateSelectionI {
  GUI::BaseDialogC* ActivateSelection() override { return controller->OnNearClicked(), nullptr; }
  StakeoutControllerC* controller = nullptr;
};
}

struct StakeLinesS {
  StringC GetCaption(int token) const {
    StringC caption;
    const bool isOfApp = caption.LoadTxt(static_cast<unsigned>(textAppId), static_cast<unsigned>(token));
    return isOfApp ? caption : Text(TextTokenT(token));
  }
  int textAppId = STO_APP_ID;
  StakeoutControllerC* controller = nullptr;
  StakeoutModelC* model = nullptr;
  ClosestKeyC closest;
  bool manualId = false;
  std::pair<int, bool> builtFor;  // mode and typed store id that the lines belong to
  ABL::PointSelectionCtrlC* point = nullptr;
  GUI::ComboLineCtrlC *manual = nullptr, *code = nullptr, *height = nullptr, *targetHeight = nullptr,
                      *storedId = nullptr;
  StringC infoText;
  std::vector<std::pair<GUI::EditValueCtrlC*, ABL::DoubleValueC (StakeoutModelC::*)() const>> results;
  std::vector<GUI::CtrlC*> own;  // made by BuildDialog, replaced by the next one
};

StakePageDialogC::StakePageDialogC() : m_lines(std::make_shared<StakeLinesS>()) {}
StakePageDialogC::~StakePageDialogC() = default;
void StakePageDialogC::SetUp(int textAppId, StakeoutControllerC* controller, StakeoutModelC* model) {
  m_lines->textAppId = textAppId;
  m_lines->controller = m_lines->closest.controller = controller;
  m_lines->model = model;
  SetId(PAGE_Stake);
}
StakeoutModelC* StakePageDialogC::GetStakeModel() const { return m_lines->model; }
StakeoutControllerC* StakePageDialogC::GetStakeController() { return m_lines->controller; }
int StakePageDialogC::GetTargetHeightLine() const { return 0; }
StringC StakePageDialogC::GetStakeInfo() const { return {}; }
GUI::ComboLineCtrlC* StakePageDialogC::GetTargetHeightCtrl() const { return m_lines->targetHeight; }
GUI::ComboLineCtrlC* StakePageDialogC::GetStoredIdCtrl() const { return m_lines->storedId; }

template <class T>
T* StakePageDialogC::AddLine(std::unique_ptr<T> line, int id, int token) {
  line->SetId(id);
  line->SetCaption(m_lines->GetCaption(token));
  T* placed = AddCtrl(std::move(line));
  m_lines->own.push_back(placed);
  m_onLine.Attach(placed->GetSubject());
  return placed;
}

namespace {
std::pair<int, bool> LinesWanted(StakeoutModelC& model, const ConfigModelC& config) {
  int mode = config.GetStakeMode();
  bool typed = config.GetUseManPtId() == Yes;
  model.Get("StakeMode", mode), model.Get("ManStore", typed);
  return {mode, typed || model.GetSurveyModel()->GetPointIdMode() == ABL::PointIdModelC::PI_Individual};
}
}

void StakePageDialogC::BuildDialog() {
  StakeLinesS& l = *m_lines;
  l.builtFor = LinesWanted(*l.model, *l.model->GetConfigModel());
  for (GUI::CtrlC* old : std::exchange(l.own, {})) DeleteCtrl(old);
  l.point = nullptr, l.manual = l.code = l.height = l.targetHeight = l.storedId = nullptr;
  l.results.clear();
  using LineT = GUI::ComboLineCtrlC;

  const bool choose = !l.controller->UsesTestData();  // else a fixed place is staked out, and there is no list
  if (l.manualId) {
    l.manual = AddLine(std::make_unique<LineT>(LineT::IC_String), L_ManualId, STO_PointToStake);
    l.manual->GetStringInputCtrl()->SetCharsCountMax(ABL::PointIdModelC::MAX_ID);
  } else if (choose) {
    ReplacePtIdControl();
  }
  l.code = AddLine(std::make_unique<LineT>(LineT::IC_String), L_Code, STO_Code);
  l.code->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  l.height = AddLine(std::make_unique<LineT>(LineT::IC_Distance), L_Height, STO_DesignHeight);
  l.height->SetEmptyAllowed(true);
  const auto addSurveyLine = [&](int kind) {
    GUI::ComboLineCtrlC* line =
        AddCtrl(ABL::ControlFactoryContainerC::Instance()->Create(kind, dynamic_cast<GUI::ModelC*>(l.model)));
    if (!line) return line;
    line->SetId(kind);  // who types in it is told by the line that has the focus
    l.own.push_back(line);
    return line;
  };
  if (GetTargetHeightLine()) l.targetHeight = addSurveyLine(GetTargetHeightLine());
  if (l.builtFor.second) {
    l.storedId = addSurveyLine(ABL::LINE_POINT_ID);
    if (l.storedId) l.storedId->SetCaption(Text(STO_StoredId));
  }
  if (choose && !l.manualId) {
    AddLine(std::make_unique<LineT>(LineT::IC_None), L_Closest, STO_TakeClosest)->SetSelector(&l.closest);
  }
  AddResultLines();
  UpdateCtrlStates();
}

void StakePageDialogC::AddResultLines() {
  using LineT = GUI::ComboLineCtrlC;
  using M = StakeoutModelC;
  struct ResultS {
    int token, kind;
    ABL::DoubleValueC (M::*get)() const;
  };
  // A telescope sees the pole in front of the point or behind it; who walks behind a receiver turns to the point first.
  const int distanceName = m_lines->controller->HasTelescope() ? STO_AwayFromStation : STO_Distance;
  const std::vector<ResultS> lines =
      m_lines->builtFor.first == SM_Polar
          ? std::vector<ResultS>{{STO_Turn, LineT::IC_Angle, &M::GetDeltaHzAngle},
                                 {distanceName, LineT::IC_Distance, &M::GetDeltaDistance},
                                 {STO_CutFill, LineT::IC_Distance, &M::GetDeltaHt}}
          : std::vector<ResultS>{{STO_Forward, LineT::IC_Distance, &M::GetDeltaLength},
                                 {STO_Sideways, LineT::IC_Distance, &M::GetDeltaCross},
                                 {STO_CutFill, LineT::IC_Distance, &M::GetDeltaHt}};
  int id = L_Results;
  for (const ResultS& result : lines) {
    LineT* line = AddLine(std::make_unique<LineT>(result.kind), id++, result.token);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    m_lines->results.emplace_back(line->GetValueInputCtrl(), result.get);
  }
}

void StakePageDialogC::ReplacePtIdControl() {
  std::unique_ptr<ABL::PointSelectionCtrlC> line;
  if (m_lines->controller->UsesControlJobs()) {
    line = std::make_unique<ABL::CdatPointSelectionCtrlC>();
  } else {
    ABL::DMPointFilterSettingC stakeable;  // nobody stakes the receiver's reference station
    stakeable.SetClassMask(stakeable.GetClassMask() & ~SDI::PositionC::CCF_Reference);
    line = std::make_unique<ABL::DataManagementPointCtrlC>(m_lines->controller->GetStakeJob(), stakeable);
  }
  m_lines->point = AddLine(std::move(line), L_Point, STO_PointToStake);
}

void StakePageDialogC::OnDialogActivated() {
  StakeLinesS& l = *m_lines;
  BuildDialog();
  if (l.point && l.model->GetStakePt().IsValid()) {
    l.point->SetPointRef(l.model->GetStakePt());
    if (std::exchange(l.controller->m_stake->firstPointNew, false)) OnPointIdChanged(1, 0);
  }
  GUI::StandardDialogC::OnDialogActivated();
}

namespace {
// "Forward" alone could mean any direction: where it is the north or that of the station, the page says so. The other
// way round it is neither.
void NameDirections(const GUI::DialogC& page, int orientation, bool isReversed) {
  using C = MAT::StakeCalculatorC;
  if (isReversed) orientation = C::OM_Alignment;
  static const std::map<int, TextTokenT> AHEAD = {
      {C::OM_North, STO_Northwards}, {C::OM_Station, STO_TowardsStation}, {C::OM_AtStation, STO_AwayFromStation}};
  const auto ahead = AHEAD.find(orientation);
  page.GetCtrlAs<GUI::ComboLineCtrlC>(L_Results)->SetCaption(Text(ahead == AHEAD.end() ? STO_Forward : ahead->second));
  page.GetCtrlAs<GUI::ComboLineCtrlC>(L_Results + 1)
      ->SetCaption(Text(orientation == C::OM_North ? STO_Eastwards : STO_Sideways));
}

void ShowHeight(const StakeLinesS& l) {
  const ConfigModelC& config = *l.model->GetConfigModel();
  StringC caption = l.GetCaption(STO_DesignHeight);
  if (config.GetEnableHeightOffset() == Yes && config.GetHtOffset() != 0)  // it may be left from another task
    caption =
        Text(STO_WithOffset, caption, GUI::Value2String(config.GetHtOffset(), GUI::ComboLineCtrlC::IC_Distance, true));
  l.height->SetCaption(caption);
  GUI::EditValueCtrlC& input = *l.height->GetValueInputCtrl();
  if (input.IsEditing()) return;
  SDI::PositionC stake = l.model->GetStakePos();
  const bool isThere = !l.controller->UsesDtmHeight() || l.controller->RetrieveDtmLevel(stake, false);
  const double height = isThere ? stake.GetOrd3() : SDI::NO_HEIGHT;
  height > SDI::NO_HEIGHT ? input.SetValue(height) : input.SetEmpty();
}
}

void StakePageDialogC::RefreshControls() {
  StakeLinesS& l = *m_lines;
  if (l.own.empty()) return GUI::StandardDialogC::RefreshControls();  // not built yet
  if (l.builtFor != LinesWanted(*l.model, *l.model->GetConfigModel())) {
    BuildDialog();
    if (l.point) l.point->SetPointRef(l.model->GetStakePt());
  }
  GUI::StandardDialogC::RefreshControls();
  l.code->GetStringInputCtrl()->SetString(l.model->GetStakePtCodeId());
  if (l.manual && !l.manual->GetStringInputCtrl()->IsEditing())
    l.manual->GetStringInputCtrl()->SetString(l.model->GetStakePtId());
  ShowHeight(l);
  if (l.builtFor.first != SM_Polar)
    NameDirections(*this, l.controller->GetStakeCalculator()->GetOrientationMode(), l.controller->m_stake->reverse);
  for (const auto& [input, get] : l.results) {
    const ABL::DoubleValueC value = (l.model->*get)();
    value.Valid ? input->SetValue(value.Value) : input->SetEmpty();
  }
  UpdateCtrlStates();
}

void StakePageDialogC::UpdateCtrlStates() {
  const ConfigModelC& config = *m_lines->model->GetConfigModel();
  const bool canEdit = config.GetEditHeight() == Yes && !m_lines->controller->UsesDtmHeight();
  if (m_lines->height)
    m_lines->height->SetCtrlState(canEdit ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
}

void StakePageDialogC::OnLineEvent(int event, int id) {
  if (id == L_Point && (event == GUI::CE_SelectionChanged || event == GUI::CE_EditEnd)) OnPointIdChanged(1, 0);
  if (id == L_ManualId && event == GUI::CE_EditEnd) {
    m_lines->model->SetStakePtId(m_lines->manual->GetStringInputCtrl()->GetString());
    m_lines->controller->RenewPegId();  // the peg may be called after it
  }
  if (id == L_Height && (event == GUI::CE_EditBegin || event == GUI::CE_EditEnd)) OnHeightChanged(event, id);
}

void StakePageDialogC::OnPointIdChanged(int, int) {
  StakeLinesS& l = *m_lines;
  if (!l.point) return;
  l.controller->m_stake->nextPoint.reset();
  if (l.controller->IsSightToStore()) {
    const ODM::DbTechnicalPointRefC chosen = l.point->GetPointRef();
    if (chosen == l.model->GetStakePt()) return;  // the line shows it again
    l.controller->m_stake->nextPoint = chosen;
    GUI::ShowInfo(Text(STO_NotStoredYet, l.model->GetStakePtId()));
    return;
  }
  StringC missing;
  if (!l.point->GetPointId().IsEmpty() && !l.point->GetPointRef().IsValid())
    RSC::TxtC::LoadMessage(MESSAGE_NoSuchPoint, missing);
  SetMessageText(missing);
  l.controller->TakeStakePoint(l.point->GetPointRef(), l.point->GetDatabase(), l.point->GetPointId());
  l.controller->RecomputeAndRefresh();
  l.controller->AutoPositTelescope();
}

void StakePageDialogC::OnHeightChanged(int event, int) {
  StakeLinesS& l = *m_lines;
  if (event != GUI::CE_EditEnd || !l.height) return;
  SDI::PositionC stake = l.model->GetStakePos();
  const double height = l.height->IsEmpty() ? SDI::NO_HEIGHT : l.height->GetValueInputCtrl()->GetValue();
  stake.SetCoordinates({stake.GetOrd1(), stake.GetOrd2(), height});
  l.model->SetStakePos(stake);
  l.controller->RecomputeAndRefresh();
}

void StakePageDialogC::SelectPointId(const StringC& id) {
  if (m_lines->point) m_lines->point->SetPointId(id);
}
void StakePageDialogC::SelectPointRef(const ODM::DbTechnicalPointRefC& point) {
  if (m_lines->point) m_lines->point->SetPointRef(point);
}
void StakePageDialogC::ChoosePoint(const ODM::DbTechnicalPointRefC& point) {
  SelectPointRef(point);
  OnPointIdChanged(1, 0);
}
void StakePageDialogC::RefreshPointList() {
  if (m_lines->point) m_lines->point->GetComboBoxDynInputCtrl()->RefreshItems();
}
bool StakePageDialogC::IncrementPointId() {
  ABL::PointSelectionCtrlC* line = m_lines->point;
  if (!line) return false;
  const StringC before = line->GetPointId();
  const ODM::DbTechnicalPointRefC present = line->GetPointRef();
  ODM::DbTechnicalPointRefC next;
  // After a store the user has to ask for one that is staked already: its peg may be gone.
  auto need =
      m_lines->controller->m_stake->isAfterStore ? StakeoutControllerC::SN_Staked : StakeoutControllerC::SN_None;
  while (need != StakeoutControllerC::SN_Design && line->StepForward()) {
    const ODM::DbTechnicalPointRefC point = line->GetPointRef();
    const auto its = m_lines->controller->GetStakeNeed(point, need);
    if (its > need) need = its, next = point;
  }
  if (!next.IsValid()) {
    if (!line->SetPointRef(present)) line->SetPointId(before);
    return false;
  }
  ChoosePoint(next);
  return true;
}
bool StakePageDialogC::DecrementPointId() {
  if (!m_lines->point || !m_lines->point->StepBack()) return false;
  OnPointIdChanged(1, 0);
  return true;
}
bool StakePageDialogC::StepWrapped(bool forward) {
  ABL::PointSelectionCtrlC* point = m_lines->point;
  if (!point) return false;
  const bool stepped = forward ? point->StepForward() || point->GoToFirst() : point->StepBack() || point->GoToLast();
  if (stepped) OnPointIdChanged(1, 0);
  return stepped;
}
void StakePageDialogC::OnStakeoutModelChanged(int event, int) {
  if (event != SME_Layout) return;
  BuildDialog();
  RefreshControls();
}
void StakePageDialogC::OnCoordOrderChanged(int, int) { OnStakeoutModelChanged(SME_Layout, 0); }

void StakePageDialogC::ShowStakeInfoLine(bool show) { SetMessageText(show ? m_lines->infoText : StringC()); }

void StakePageDialogC::OnMessageLine(int, int) {
  StakeLinesS& l = *m_lines;
  const StringC former = std::exchange(l.infoText, GetStakeInfo());
  if (!former.IsEmpty() || !l.infoText.IsEmpty()) ShowStakeInfoLine(true);
  GSV::GeospatialViewCtrlC* map = l.controller->HasTelescope() ? nullptr : l.controller->GetGsvCtrl();
  if (!map || former == l.infoText) return;
  map->SetInfoText(l.infoText);  // who walks by the picture doesn't see the page
  map->ShowInfoText(!l.infoText.IsEmpty());
}

ABL::PointSelectionCtrlC* StakePageDialogC::GetDmPointCtrl() { return m_lines->point; }
ABL::PointSelectionCtrlC* StakePageDialogC::GetPtIdCtrl() { return m_lines->point; }
GUI::ComboLineCtrlC* StakePageDialogC::GetHtCtrl() { return m_lines->height; }
GUI::ComboLineCtrlC* StakePageDialogC::GetManPtIdCtrl() const { return m_lines->manual; }
GUI::ComboLineCtrlC* StakePageDialogC::GetDesignPointCodeCtrl() const { return m_lines->code; }
void StakePageDialogC::SetManPtId(bool manual) { m_lines->manualId = manual; }

namespace TPS {
TpsStakeoutDialogC::TpsStakeoutDialogC(TpsStakeoutControllerC* controller, TpsStakeoutModelC* model) {
  SetUp(controller, model);
}
std::unique_ptr<GUI::StandardDialogC> TpsStakeoutDialogC::CreateStakePage() {
  auto* controller = dynamic_cast<TpsStakeoutControllerC*>(GetStakeController());
  return std::make_unique<TpsStakePageDialogC>(STO_APP_ID, controller, dynamic_cast<TpsStakeoutModelC*>(GetModel()));
}
TpsStakePageDialogC::TpsStakePageDialogC(int textAppId, TpsStakeoutControllerC* controller, TpsStakeoutModelC* model) {
  SetUp(textAppId, controller, model);
}
int TpsStakePageDialogC::GetTargetHeightLine() const { return ABL::LINE_REFLECTOR_HEIGHT; }
StringC TpsStakePageDialogC::GetStakeInfo() const {
  using LineT = GUI::ComboLineCtrlC;
  const StakeoutModelC& model = *GetStakeModel();
  const auto* config = dynamic_cast<const TpsConfigModelC*>(GetStakeModel()->GetConfigModel());
  const auto text = [](const ABL::DoubleValueC& v, int kind) {
    return v.Valid ? GUI::Value2String(v.Value, kind, true) : HostText(HOST_Dashes);
  };
  if (!config || config->GetEnableMsgLine() != Yes) return {};
  if (config->GetMsgLineInfo() == MLI_Height) return text(model.GetDeltaHt(), LineT::IC_Distance);
  return text(model.GetAzimuth(), LineT::IC_Azimuth) + L"   " + text(model.GetDelta2D(), LineT::IC_Distance);
}
}
namespace GPS {
GpsStakeoutDialogC::GpsStakeoutDialogC(GpsStakeoutControllerC* controller, StoGpsStakeoutModelC* model) {
  SetUp(controller, model);
}
std::unique_ptr<GUI::StandardDialogC> GpsStakeoutDialogC::CreateStakePage() {
  auto* controller = dynamic_cast<GpsStakeoutControllerC*>(GetStakeController());
  return std::make_unique<GpsStakePageDialogC>(STO_APP_ID, controller, dynamic_cast<StoGpsStakeoutModelC*>(GetModel()));
}
GpsStakePageDialogC::GpsStakePageDialogC(int textAppId, GpsStakeoutControllerC* controller,
                                         StoGpsStakeoutModelC* model) {
  SetUp(textAppId, controller, model);
}
int GpsStakePageDialogC::GetTargetHeightLine() const { return ABL::LINE_ANTENNA_HEIGHT; }
// Without a fixed solution the differences look as good as ever, and the peg stands decimetres off. Without any there
// are none.
StringC GpsStakePageDialogC::GetStakeInfo() const {
  const auto& rover = dynamic_cast<const GBL::SurveyModelC&>(*GetStakeModel());
  double quality = 0;
  if (rover.GetPosition().GetNumOfDimensions() < 2) return GUI::GetHostMessage(MESSAGE_NoReceiverPosition, 0);
  if (rover.IsFixed() || !rover.GetPosition().GetQuality().GetCQ(3, quality)) return {};
  return Text(STO_NotFixed, GUI::Value2String(quality, GUI::ComboLineCtrlC::IC_Distance, true));
}
GUI::ComboLineCtrlC* GpsStakePageDialogC::GetHaCtrl() { return GetTargetHeightCtrl(); }
void GpsStakePageDialogC::OnAntennaHeightChanged(int, int) { GetStakeController()->RecomputeAndRefresh(); }
}
}
