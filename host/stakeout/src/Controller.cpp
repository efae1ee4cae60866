#include "stakeout/Controller.h"

#include "STO_Texts.h"
#include "StakeState.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "base/Log.h"
#include "base/Queue.h"
#include "base/Rsc.h"
#include "base/Txt.h"
#include "design/Dtm.h"
#include "design/Stringline.h"
#include "geometry/Cvt.h"
#include "geometry/Mat.h"
#include "gui/ComboLine.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/Values.h"
#include "map/AppData.h"
#include "measure/Business.h"
#include "measure/KnownPoint.h"
#include "screens/Marks.h"
#include "stakeout/Results.h"

namespace STO {
namespace {

bool HasPlan(const SDI::PositionC& p) { return p.GetNumOfDimensions() >= 2; }
double Azimuth(const GMP::VertexC& from, const GMP::VertexC& to) {
  const double a = std::atan2(to.GetX() - from.GetX(), to.GetY() - from.GetY());
  return a < 0 ? a + 2 * std::numbers::pi : a;
}
StringC Length(double metres) { return GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance, true); }

bool ReadName(const StakeoutModelC& model, const char* name, bool otherwise) {
  bool value = otherwise;
  model.Get(name, value);
  return value;
}
// Three named coordinates behind a switch: "StkPos" with "StkPosE", "StkPosN", "StkPosH".
bool ReadNamedPosition(const StakeoutModelC& model, const std::string& name, SDI::PositionC& out) {
  double e = 0, n = 0, h = SDI::NO_HEIGHT;
  if (!ReadName(model, name.c_str(), false) || !model.Get((name + "E").c_str(), e) ||
      !model.Get((name + "N").c_str(), n))
    return false;
  model.Get((name + "H").c_str(), h);
  int system = SDI::CrsC::CS_Grid, datum = SDI::CrsC::GD_Local, height = SDI::CrsC::HK_Orthometric;
  model.Get((name + "SysK").c_str(), system), model.Get((name + "DatK").c_str(), datum),
      model.Get((name + "HtK").c_str(), height);
  out = {};
  out.GetCRS() = SDI::CrsC(system, datum, height);
  out.SetCoordinates({n, e, h});
  return true;
}
}

void MapViewControllerC::OnModelDataChanged(int, int) {}
void MapViewControllerC::OnGsvItemSelected(int, int) {}
void MapViewControllerC::RefreshTrackPos() {}
void MapViewControllerC::OnMapShown(int, int) {}

// --- life

StakeoutControllerC::StakeoutControllerC() : m_stake(std::make_shared<StakeStateS>()) {
  AddActivateListener(m_stake->beep);
}
StakeoutControllerC::~StakeoutControllerC() {
  BSS::EventQueueC::Ui().Cancel(this);
  m_stake->beep.Play(0);
}

void StakeoutControllerC::SetUp(StakeoutModelC* model, bool hostDialog, bool hostConfig) {
  m_stake->model = model;
  m_stake->hostDialog = hostDialog, m_stake->hostConfig = hostConfig;
  SetModel(dynamic_cast<GUI::ModelC*>(model));
  SetTextApplId(STO_APP_ID);
  ABL::SelectionManagerC* selected = ABL::SelectionManagerC::Instance();  // the starter drops it right after
  const auto items = selected ? selected->GetSelection() : nullptr;
  if (items && !items->Items.empty()) m_stake->firstPoint = items->Items.front();
}

void StakeoutControllerC::OnInitController() {
  StakeStateS& s = *m_stake;
  if (ReadName(*s.model, "ManStake", false)) SetManualStakeout(true);
  GetStakeJob();
  if (s.hostConfig && !GetController(CTL_CONFIG)) AddController(CTL_CONFIG, MakeConfig(), false);
  if (s.hostDialog && !GetDialog(DLG_STAKEOUT)) {
    StakeoutDialogC* dialog = AddDialog(DLG_STAKEOUT, MakeDialog(), false);
    SetActiveDialog(DLG_STAKEOUT, false);
    if (dialog) EnableQuickCode(dialog->GetQuickCodeSubject());
  }
  MapViewControllerC::OnInitController();
}

void StakeoutControllerC::OnControllerActivated() {
  StakeStateS& s = *m_stake;
  StartMeasuring();
  m_onModel.Attach(s.model->GetSubject());
  if (auto* position = dynamic_cast<ABL::SurveyModelPositionI*>(s.model->GetSurveyModel()))
    m_onPosition.Attach(position->GetPositionSubject());
  m_onSettings.Attach(s.model->GetConfigModel()->GetSubject());
  MapViewControllerC::OnControllerActivated();
  if (s.quickCodes) s.quickCodes->Activate();
  if (!std::exchange(s.begun, true)) {
    const bool isFromElsewhere = ReadName(*s.model, "ManStake", false);  // the peer's point, or a place just measured
    if (!isFromElsewhere) std::ranges::for_each(GetStakeJobs(), ABL::TellOtherSystemOf);
    InitStakePoint();
    if (s.whenBegun)  // the page announces the point first
      BSS::EventQueueC::Ui().Post([this] { WhenBegun(std::exchange(m_stake->whenBegun, nullptr)); }, this);
  }
  UpdateGraphics(GetGsvCtrl());
  UpdateGraphicsOrientation();
  PrepareApplicationRecord();
  CalcResults();
  RefreshResultControls();
  SetCommonKeys();
}
// The point may have been corrected in front of the stake-out, and what the picture is turned to. As long as the point
// wasn't, a height that was typed here stays.
void StakeoutControllerC::OnReturned() {
  const int orientation = m_stake->model->GetConfigModel()->GetOrientation();
  const bool hasReference = orientation >= OR_PointStake && orientation <= OR_LineStore;
  if (hasReference) UpdateGraphicsOrientation();
  if (FollowStakePoint() || hasReference || GetTurned()) RecomputeAndRefresh();
}

bool StakeoutControllerC::FollowStakePoint() {
  StakeoutModelC& model = *m_stake->model;
  ODM::DbTechnicalPointRefC point = model.GetStakePt();
  if (!m_stake->taken) return false;
  if (IsSightToStore() && TakePointTypedAnew()) return true;
  if (!point.IsValid()) {  // deleted: the page offers the next one
    StakePageDialogC* page = GetStakePage();
    if (!page) return false;
    ABL::PointSelectionCtrlC* line = page->GetPtIdCtrl();
    if (line && line->IsEmpty()) line->StepForward();
    page->OnPointIdChanged(1, 0);
    const auto offered = model.GetStakePt();
    if (offered.IsValid() && IsResult(*offered)) page->IncrementPointId();  // its own peg has the same id
    return true;
  }
  point = m_stake->kept.Find();
  const bool isSame = std::pair(point->GetPosition(), point->GetPointId()) == *m_stake->taken;
  if (!isSame) TakeStakePoint(point, model.GetStakeJob(), point->GetPointId());
  return !isSame || UsesDtmHeight();
}

// The stake point was deleted, and another one has its id: the peg that is being measured is that one's.
bool StakeoutControllerC::TakePointTypedAnew() {
  StakeoutModelC& model = *m_stake->model;
  if (model.GetStakePt().IsValid() || !FindDesign(m_stake->kept)) return false;
  const ODM::DbTechnicalPointRefC point = m_stake->kept.Get();
  TakeStakePoint(point, model.GetStakeJob(), point->GetPointId());
  return true;
}

void StakeoutControllerC::OnControllerClosed(int result) {
  StakeStateS& s = *m_stake;
  BeepNearPoint(false, 0);
  EndMeasuring(result);
  for (OBS::ObserverC* observer : {&m_onModel, &m_onPosition, &m_onSettings}) observer->Detach();
  s.begun = false;
  if (std::exchange(s.hasStored, false)) WriteLog();
  s.stakeJob.Close();
  MapViewControllerC::OnControllerClosed(result);
}

void StakeoutControllerC::WriteLog() const {
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!ABL::AppLogWriterC::Write(config, job, m_stake->application))
    LOG::ChannelC::Get("stakeout").Write(LOG::Warning, "The log \"%s\" was not written", config.GetLogFile().ToUtf8());
}

void StakeoutControllerC::OnActiveControllerClosed(int id, int result) {
  MapViewControllerC::OnActiveControllerClosed(id, result);
  if (id == CTL_CONFIG && result == GUI::EC_KEY_CONT) {
    GetStakeJob();
    if (StakeoutDialogC* dialog = GetStakeDialog()) dialog->UpdateDisplayPage();
    UpdateGraphics(GetGsvCtrl());
    UpdateGraphicsOrientation();
    RecomputeAndRefresh();
  }
  if (id == CTL_PointAveraging) {
    RemoveController(id);
    if (result == GUI::EC_KEY_QUIT) return;
    GoToNextPoint();
    RecomputeAndRefresh();
  }
}

bool StakeoutControllerC::Close(int result, bool validate) {
  if (m_stake->isStoring) {
    m_stake->closeAfterStore = result;
    return true;
  }
  return MapViewControllerC::Close(result, validate);
}

// --- parts

StakeoutModelC* StakeoutControllerC::GetStakeModel() { return m_stake->model; }
StakeoutDialogC* StakeoutControllerC::GetStakeDialog() {
  return dynamic_cast<StakeoutDialogC*>(GetDialog(DLG_STAKEOUT));
}
GSV::GeospatialViewCtrlC* StakeoutControllerC::GetGsvCtrl() {
  StakeoutDialogC* dialog = GetStakeDialog();
  return dialog ? dialog->GetGsvCtrl() : nullptr;
}
MAT::StakeCalculatorC* StakeoutControllerC::GetStakeCalculator() {
  GSV::GeospatialViewCtrlC* map = GetGsvCtrl();
  return map ? map->GetNavigationViewManager()->GetStakeCalculator() : &m_stake->spareCalculator;
}
bool StakeoutControllerC::HasTelescope() const { return dynamic_cast<const TBL::MeasurementC*>(this); }
StakePageDialogC* StakeoutControllerC::GetStakePage() {
  StakeoutDialogC* dialog = GetStakeDialog();
  return dialog ? dynamic_cast<StakePageDialogC*>(dialog->GetDialogForId(PAGE_Stake)) : nullptr;
}
GUI::DialogC* StakeoutControllerC::GetStakeDlgPage() { return GetStakePage(); }
void StakeoutControllerC::SetManualStakeout(bool manual) { m_stake->manual = manual; }
void StakeoutControllerC::SetGridConverter(ABL::GridConverterC* converter) { m_stake->converter = converter; }
ABL::GridConverterC* StakeoutControllerC::GetGridConverter() {
  return m_stake->converter ? m_stake->converter : &m_stake->ownConverter;
}
bool StakeoutControllerC::IsStoring() const { return m_stake->isStoring; }
void StakeoutControllerC::SetFirstStakePoint(const ABL::SelectionItemsC::ItemT& point) { m_stake->firstPoint = point; }
std::optional<SDI::PositionC> StakeoutControllerC::GetLastPoint() const { return m_stake->lastPoint; }
void StakeoutControllerC::SetLastPoint(const std::optional<SDI::PositionC>& point) { m_stake->lastPoint = point; }

ODM::DbDatabaseC* StakeoutControllerC::GetStakeJob() {
  ABL::JobHelperC& job = m_stake->stakeJob;
  StringC name;
  int device = ABL::AppSystemInfoC::eLocalMemory;
  if (m_stake->model->Get("DataJob", name) && !name.IsEmpty()) {
    m_stake->model->Get("DataDevice", device);
    if (job.IsOpen() && StringC::FromUtf8(job.GetDatabase()->GetInfo().GetDatabaseName()) == name)
      return job.GetDatabase();
    return job.Open(name, static_cast<ABL::AppSystemInfoC::eDevicesT>(device));
  }
  if (ODM::DbDatabaseC* control = ABL::ControlDataC::Instance()->GetControlJob()) {
    job.AttachDatabase(control);
    return control;
  }
  return job.Open(ABL::JobHelperC::JUT_DataJob);
}
bool StakeoutControllerC::UsesControlJobs() const {
  StringC named;
  return ABL::ControlDataC::Instance()->IsUsed() && !m_stake->model->Get("DataJob", named);
}
std::vector<ODM::DbDatabaseC*> StakeoutControllerC::GetStakeJobs() {
  const bool areSeveral = StakeoutControllerC::UsesControlJobs();  // the map shows them all, whichever can be chosen
  return areSeveral ? ABL::ControlDataC::Instance()->GetJobs() : std::vector{GetStakeJob()};
}

// --- events

void StakeoutControllerC::OnModelEvent(int event, int value) {
  if (event == ABL::SE_MeasData) OnMeasPosChanged(event, value);  // new positions have a subject of their own
  OnModelDataChanged(event, value);
}

void StakeoutControllerC::OnModelDataChanged(int item, int value) {
  if (item == SME_Layout) {
    if (StakePageDialogC* page = GetStakePage()) page->OnStakeoutModelChanged(item, value);
  }
  if (item == SME_StakePosition) {
    const SDI::PositionC& target = m_stake->model->GetStakePos();
    GetStakeCalculator()->SetTarget(GMP::ToPoint(target), HasPlan(target));
    if (StakeoutDialogC* dialog = GetStakeDialog()) dialog->UpdateMapSelection();
  }
}

void StakeoutControllerC::OnMeasPosChanged(int, int) {
  if (IsUpdateAllowed()) RecomputeAndRefresh();
}
bool StakeoutControllerC::IsUpdateAllowed() { return !IsStoring(); }
void StakeoutControllerC::RecomputeAndRefresh() {
  {
    struct TurnedS {
      std::optional<SDI::PositionC>& place;
      ~TurnedS() { place.reset(); }
    } const shown{m_stake->turned = GetTurned()};
    CalcResults();
  }
  RefreshTrackPos();
  RefreshResultControls();
  if (StakePageDialogC* page = GetStakePage()) page->OnMessageLine(0, 0);
  HandleBeepNearPoint();
}

void StakeoutControllerC::OnStakeoutConfigChanged(int event, int) {
  switch (event) {
    case CFG_View:
      UpdateGraphics(GetGsvCtrl());
      break;
    case CFG_Orientation:
      if (IsActive() && !GetActiveController()) UpdateGraphicsOrientation();  // else once the settings are closed
      break;
    case CFG_Height:
    case CFG_HeightOffset:
      CalcResults();
      break;
    case CFG_PointId:
      RenewPegId();
      break;
    default:
      break;
  }
}

void StakeoutControllerC::OnGsvItemSelected(int id, int type) {
  StakePageDialogC* page = GetStakePage();
  if (type != GSV::OT_Point || !page || !ReadName(*m_stake->model, "MapPtSel", true)) return;
  const GSV::ItemT item = GetGsvCtrl()->GetSelection()->GetItem(GSV::OT_Point, 0);
  ODM::DbDatabaseC* job = item.GetDatabase();
  if (!job || item.GetUniqueId() != static_cast<uint32_t>(id)) return;
  const std::vector<ODM::DbDatabaseC*> design = GetStakeJobs();
  if (std::ranges::find(design, job) == design.end()) return GetStakeDialog()->UpdateMapSelection();  // a staked point
  const auto tapped = job->Get<ODM::DbTechnicalPointC>(item.GetUniqueId());
  const auto planned = ABL::GetDesignAt(tapped);
  const bool isOffered = planned.IsValid() && std::ranges::count(design, planned->GetDatabase()) > 0;
  TakeFromMap(isOffered ? planned : tapped);  // the design job of that peg may be switched off
}
void StakeoutControllerC::TakeFromMap(const ODM::DbTechnicalPointRefC& point) { GetStakePage()->ChoosePoint(point); }
void StakeoutControllerC::OnMapShown(int, int) {
  UpdateGraphics(GetGsvCtrl());
  RefreshTrackPos();
}

void StakeoutControllerC::RefreshTrackPos() {
  GSV::GeospatialViewCtrlC* map = GetGsvCtrl();
  if (!map) return;
  StakeStateS& s = *m_stake;
  GSV::AppDataManagerI* drawing = map->GetViewAppDataManager(GSV::GSV_Plan);
  const GMP::Point3DC target = GMP::ToPoint(s.model->GetStakePos());
  // The map marks a point of a job by itself. A peg beside it has no other mark.
  constexpr double same = 0.01;
  const ODM::DbTechnicalPointRefC point = s.model->GetStakePt();
  GMP::Point3DC place;
  const bool isMarked = point.IsValid() && (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, place, false) ||
                                            MAT::GetPlanDistance(place, target) < same);
  if (!target.HasPlan() || isMarked)
    drawing->RemoveAppData(s.targetMark);
  else if (!drawing->UpdateAppData(s.targetMark, GSV::CoordPntC(target)))
    s.targetMark = drawing->AddPoint(target, GSV::SYM_StakeTarget, {}, GSV::ADF_OnTop | GSV::ADF_NotInExtents);
  GMP::Point3DC here;
  const bool isMeasured = GetStakeCalculator()->GetCurrent(here);
  const GSV::CoordPntVecT way(here, target);
  if (!isMeasured || !target.HasPlan())
    drawing->RemoveAppData(s.trackLine);
  else if (!drawing->UpdateAppData(s.trackLine, way))
    s.trackLine =
        drawing->AddArrow(way, GSV::LS_Dash, GSV::AHP_End, "red", GSV::ADF_NotInExtents | GSV::ADF_HeadWithin);
}

// --- computing

bool StakeoutControllerC::UsesDtmHeight() {
  int use = m_stake->model->GetConfigModel()->GetDtmUse();
  m_stake->model->Get("DtmUse", use);
  return use != DTM_No;
}

bool StakeoutControllerC::RetrieveDtmLevel(SDI::PositionC& position, bool report) {
  StakeoutModelC& model = *m_stake->model;
  Ptr<GMP::TerrainModelC>& terrain = m_stake->terrain;
  ODM::DbDatabaseC* job = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_DtmJob);
  const bool isOfApp = model.GetTerrainModel() != terrain;
  if (!isOfApp && (!terrain || m_stake->terrainJob != job)) {
    terrain.Reset();
    m_stake->terrainJob = job;
    if (job) RCL::LoadTerrainModel(*job, terrain);
    ABL::TellOtherSystemOf(job);
    model.SetTerrainModel(terrain);
  }
  double height = 0;
  const bool inside = model.GetTerrainModel() && HasPlan(position) &&
                      model.GetTerrainModel()->GetHeight(position.GetOrd2(), position.GetOrd1(), height) >= 0;
  if (inside) position.SetCoordinates({position.GetOrd1(), position.GetOrd2(), height});
  if (!inside && report) GUI::ShowInfo(Text(STO_OutsideTerrain));
  return inside;
}

bool StakeoutControllerC::GetMeasured(SDI::PositionC& out) {
  const auto* position = dynamic_cast<const ABL::SurveyModelPositionI*>(m_stake->model->GetSurveyModel());
  if (!position) return false;
  const SDI::PositionC& place = m_stake->turned ? *m_stake->turned : position->GetPosition();
  return HasPlan(place) && GetGridConverter()->Convert(place, out);
}

// That of the terrain where the settings say so, and with its offset.
SDI::PositionC StakeoutControllerC::GetTarget() {
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  SDI::PositionC stake = m_stake->model->GetStakePos();
  const auto setHeight = [&](double h) { stake.SetCoordinates({stake.GetOrd1(), stake.GetOrd2(), h}); };
  if (UsesDtmHeight() && !RetrieveDtmLevel(stake, false)) setHeight(SDI::NO_HEIGHT);
  if (config.GetEnableHeightOffset() == Yes && stake.GetOrd3() > SDI::NO_HEIGHT)
    setHeight(stake.GetOrd3() + config.GetHtOffset());
  return stake;
}

void StakeoutControllerC::CalcResults() {
  StakeoutModelC& model = *m_stake->model;
  MAT::StakeCalculatorC& calculator = *GetStakeCalculator();
  SDI::PositionC measured, named;
  if (!GetMeasured(measured)) measured = {};
  const SDI::PositionC stake = GetTarget();
  GMP::Point3DC station;
  if (ReadNamedPosition(model, "StnPos", named))
    station = GMP::ToPoint(named);
  else
    GetStation(station);
  calculator.SetStation(station);
  double heading = 0;
  if (IsHeadingToBeConsidered() && GetHeading(heading)) {
    calculator.SetHeading(heading);
  } else {
    calculator.ClearHeading();
  }
  calculator.Calculate(stake, measured);

  // What cannot be computed is NaN: not valid in the model.
  const MAT::StakeCalcResultC& r = calculator.GetResults();
  const GMP::Point3DC here = GMP::ToPoint(measured), there = GMP::ToPoint(stake);
  if (HasTelescope()) {
    model.SetDeltaHzAngle(r.GetHzAngle());
    model.SetDeltaDistance(MAT::GetPlanDistance(station, there) - MAT::GetPlanDistance(station, here));
  } else {  // the person with the pole turns
    model.SetDeltaHzAngle(std::atan2(r.GetDeltaCross(), r.GetDeltaLength()));
    model.SetDeltaDistance(r.GetDelta2D());
  }
  model.SetDeltaHt(there.GetZ() - here.GetZ());  // a benchmark has nothing else
  model.SetDeltaCross(r.GetDeltaCross());
  model.SetDeltaLength(r.GetDeltaLength());
  model.SetDeltaNorthing(r.GetDeltaNorthing());
  model.SetDeltaEasting(r.GetDeltaEasting());
  model.SetDelta2D(r.GetDelta2D());
  model.SetDelta3D(r.GetDelta3D());
  double aim = GMP::NaN();
  ComputeAimBearing(measured, stake, aim);
  model.SetAzimuth(aim);
  model.SetMeasAzimuth(Azimuth(station, here));
}

bool StakeoutControllerC::ComputeAimBearing(const SDI::PositionC& from, const SDI::PositionC& to, double& out) {
  constexpr double SAME_PLACE = 1e-4;
  if (!HasPlan(from) || !HasPlan(to)) return false;
  const GMP::Point3DC a = GMP::ToPoint(from), b = GMP::ToPoint(to);
  if (MAT::GetPlanDistance(a, b) < SAME_PLACE) return false;
  out = Azimuth(a, b);
  return true;
}

// The compass turns the picture only for a person who walks behind the arrow with a satellite receiver.
bool StakeoutControllerC::IsHeadingToBeConsidered() const {
  return !HasTelescope() && m_stake->model->GetConfigModel()->GetOrientation() == OR_Arrow;
}
bool StakeoutControllerC::GetHeading(double& azimuth) {
  ABL::FusionSensorC compass;
  double sigma = 0;
  return compass.IsAvailable() && compass.GetHeading(azimuth, sigma);
}
bool StakeoutControllerC::UsesTestData() const { return ReadName(*m_stake->model, "StkPos", false); }

// --- orientation and picture

void StakeoutControllerC::UpdateGraphics(GSV::GeospatialViewCtrlC* map) {
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  MAT::StakeCalculatorC& calculator = *GetStakeCalculator();
  int mode = config.GetStakeMode();
  m_stake->model->Get("StakeMode", mode);
  calculator.SetPolar(mode == SM_Polar);
  calculator.SetPositionCheck(config.GetPosCheck() == Yes ? calculator.PC_Distance : calculator.PC_Off,
                              config.GetPosLimit(), config.GetPosLimit());
  calculator.SetHeightCheck(config.GetHtCheck() == Yes, -config.GetHtLimit(), config.GetHtLimit());
  calculator.SetBullsEye(config.GetEnableBullsEyeView() == Yes);
  if (map) calculator.Update();
}

void StakeoutControllerC::UpdateGraphicsOrientation() {
  using C = MAT::StakeCalculatorC;
  static const std::map<int, int> MODES = {{OR_North, C::OM_North},           {OR_Arrow, C::OM_Arrow},
                                           {OR_LastPoint, C::OM_Point},       {OR_PointStake, C::OM_Point},
                                           {OR_PointStore, C::OM_Point},      {OR_LineStake, C::OM_Alignment},
                                           {OR_LineStore, C::OM_Alignment},   {OR_ToStation, C::OM_Station},
                                           {OR_FromStation, C::OM_AtStation}, {OR_Sun, C::OM_Sun}};
  const int orientation = m_stake->model->GetConfigModel()->GetOrientation();
  const auto mode = MODES.find(orientation);
  if (mode == MODES.end()) return;  // an app's own
  C& calculator = *GetStakeCalculator();
  bool there = true;
  if (orientation == OR_LastPoint) there = RetrieveLastPoint(false);
  if (orientation == OR_PointStake || orientation == OR_PointStore) there = RetrieveKnownPoint();
  if (orientation == OR_LineStake || orientation == OR_LineStore)
    there = RetrieveOriLine() && calculator.SetAlignment(m_stake->model->GetOriLine());
  calculator.SetOrientationMode(there ? mode->second : C::OM_North);
  if (!there) GUI::ShowInfo(Text(STO_NoOrientation));
}

StringC StakeoutControllerC::GetStakeName() { return m_stake->model->GetStakePtId(); }

bool StakeoutControllerC::RetrieveOriLine() const {
  StakeoutModelC& model = *m_stake->model;
  const ConfigModelC& config = *model.GetConfigModel();
  const bool stakeJob = config.GetOrientation() != OR_LineStore;
  ABL::JobHelperC helper;
  ODM::DbDatabaseC* job = stakeJob ? m_stake->stakeJob.GetDatabase() : helper.Open(ABL::JobHelperC::JUT_MeasJob);
  const ODM::FeatureNoteS chosen(stakeJob ? config.GetOrientLineStake() : config.GetOrientLineStore());
  if (!job || chosen.name.IsEmpty()) return false;
  const ODM::DbFeatureRefC feature = chosen.FindIn(*job, ODM::DbFeatureC::LINES);
  const Ptr<GMP::GeometryBaseC> shape = feature.IsValid() ? feature->GetGeometry() : nullptr;
  const auto* curve = dynamic_cast<const GMP::CurveC*>(shape.p);
  if (!curve || !curve->GetFromPoint() || !curve->GetToPoint()) return false;
  const GMP::LineC line(*curve->GetFromPoint(), *curve->GetToPoint());
  if (line.IsEmpty()) return false;
  model.SetOriLine(line);
  return true;
}

// The point that this stake-out has stored last.
bool StakeoutControllerC::RetrieveLastPoint(bool stored) {
  if (stored) {
    SDI::PositionC position;
    if (GetMeasured(position)) m_stake->lastPoint = position;
  }
  if (!m_stake->lastPoint) return false;
  if (m_stake->model->GetConfigModel()->GetOrientation() == OR_LastPoint) {
    GetStakeCalculator()->SetOrientationPoint(GMP::ToPoint(*m_stake->lastPoint), {});
    GetStakeCalculator()->SetOrientationMode(MAT::StakeCalculatorC::OM_Point);
  }
  return true;
}

bool StakeoutControllerC::RetrieveKnownPoint() {
  ConfigModelC& config = *m_stake->model->GetConfigModel();
  const bool stakeJob = config.GetOrientation() != OR_PointStore;
  const StringC id = stakeJob ? config.GetOrientPointStake() : config.GetOrientPointStore();
  ABL::JobHelperC helper;
  auto jobs = stakeJob ? GetStakeJobs() : std::vector{helper.Open(ABL::JobHelperC::JUT_MeasJob)};
  if (stakeJob)  // the settings may offer the control jobs where the app has named another one
    std::ranges::copy(ABL::ControlDataC::Instance()->GetJobs(), std::back_inserter(jobs));
  ODM::KeptPointC& point = m_stake->orientationPoint;
  const bool isKept = point.GetId() == id && point.Find().IsValid();
  if (!isKept || std::ranges::count(jobs, point.Get()->GetDatabase()) == 0) point = {};
  for (ODM::DbDatabaseC* job : jobs)
    if (job && !point.Get().IsValid()) point = job->FindTechnicalPoint(id, SDI::PositionC::CCF_All);
  GMP::Point3DC place;
  if (!ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point.Get(), place, false)) return false;
  GetStakeCalculator()->SetOrientationPoint(place, point.GetId());
  stakeJob ? config.SetOrientPointStake(point.GetId()) : config.SetOrientPointStore(point.GetId());
  return true;
}

// --- stake point

namespace {
bool IsMeasured(const ODM::DbTechnicalPointC& point) {
  using P = SDI::PositionC;
  return P::ClassToMask(point.GetCoordinateClass()) & (P::CCF_Measured | P::CCF_Averaged | P::CCF_Navigated);
}

// The instrument was set up by a prism on it.
bool IsTargetOfStation(const ODM::DbTechnicalPointC& point) {
  constexpr double same = 0.1;  // another point may have its id
  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  const auto known = job ? job->FindPoint(point.GetPointId()) : ODM::DbAbstractPointRefC();
  SDI::PositionC place, its;
  if (!known.IsValid() || !CVT::TryToLocalGrid(point.GetPosition(), place)) return false;
  TPI::InstrumentSetupC station;
  const bool isBacksight = station.Get() && station.GetBacksightId() == point.GetPointId();
  for (const auto& one : known->GetTechnicalPoints().Select()) {
    if (!CVT::TryToLocalGrid(one->GetPosition(), its) || MAT::GetPlanDistance(place, its) > same) continue;
    if (isBacksight) return true;
    ODM::DbTPSMeasurementPointFilterC ofPoint(one);
    const ODM::DbTPSMeasurementFilterListC filter{&ofPoint};
    for (const auto& sight : ODM::DbTPSMeasurementExtentC(*job).Select(&filter))
      if (const auto by = sight->GetApplication(); by.IsValid() && by->GetInstrumentSetup().IsValid()) return true;
  }
  return false;
}

// The first that isn't staked yet; when all are, the first.
ODM::DbTechnicalPointRefC FindFirstPoint(StakeoutControllerC& stakeout) {
  ODM::DbTechnicalPointRefC first;
  auto need = StakeoutControllerC::SN_None;
  for (ODM::DbDatabaseC* job : stakeout.GetStakeJobs()) {
    ABL::PointListIteratorC list(job, {});
    for (bool more = !list.IsEmpty(); more && need != StakeoutControllerC::SN_Design; more = list.Advance()) {
      const ODM::DbTechnicalPointRefC next = list.GetPointRef();
      const auto its = stakeout.GetStakeNeed(next, need);
      if (its > need || !first.IsValid()) need = its, first = next;
    }
  }
  return first;
}
}

void StakeoutControllerC::InitStakePoint() {
  StakeStateS& s = *m_stake;
  SDI::PositionC named;
  if (ReadNamedPosition(*s.model, "StkPos", named)) return s.model->SetStakePos(named);
  if (s.manual) return;
  const auto chosen = std::exchange(s.firstPoint, {});
  ODM::DbTechnicalPointRefC point;
  if (chosen && chosen->Database) point = chosen->Database->Get<ODM::DbTechnicalPointC>(chosen->UniqueId);
  if (!point.IsValid()) point = FindFirstPoint(*this);
  if (!point.IsValid()) return;
  TakeStakePoint(point, point->GetDatabase(), point->GetPointId());
  s.firstPointNew = true;  // the page is not built yet; it announces the point when it is
}

void StakeoutControllerC::TakeStakePoint(const ODM::DbTechnicalPointRefC& point, ODM::DbDatabaseC* job,
                                         const StringC& id) {
  StakeoutModelC& model = *m_stake->model;
  SDI::PositionC grid;
  StringC code;
  auto* survey = dynamic_cast<TBL::MeasurementC*>(this);
  const bool isSame = point.IsValid() && point == model.GetStakePt();          // it was corrected
  if (survey && !isSame && !survey->IsMeasuringPoint()) survey->FinishMeas();  // a first face is the former point's
  m_stake->taken.reset();
  m_stake->kept = point;
  if (point.IsValid()) {
    m_stake->taken = {point->GetPosition(), point->GetPointId()};
    const auto codes = QVB::ReadCodes(point);
    if (!codes.empty()) code = codes.back().name;
    if (!ABL::DBCommonFunctionsC::GetPosition(point, grid) || !GetGridConverter()->Convert(grid, grid)) grid = {};
  }
  model.SetStakePt(point, job);
  model.SetStakePtId(id);
  model.SetStakePtCodeId(code);
  model.SetStakePos(grid);
  if (HasPlan(grid) && UsesDtmHeight()) RetrieveDtmLevel(grid, true);  // else nothing tells why it has no height
  RenewPegId();
}
void StakeoutControllerC::TakeHeights(StakeoutModelC& former) {
  StakeoutModelC& model = *GetStakeModel();
  ConfigModelC& config = *model.GetConfigModel();
  const ConfigModelC& heights = *former.GetConfigModel();
  config.SetEditHeight(heights.GetEditHeight());
  config.SetDtmUse(heights.GetDtmUse());
  config.SetEnableHeightOffset(heights.GetEnableHeightOffset());
  config.SetHtOffset(heights.GetHtOffset());
  const ODM::DbTechnicalPointRefC point = former.GetStakePt();
  const SDI::PositionC place = former.GetStakePos(), own = point.IsValid() ? point->GetPosition() : SDI::PositionC();
  WhenBegun([&model, point, place, own] {  // its height may be typed
    if (point.IsValid() && model.GetStakePt() == point && point->GetPosition() == own) model.SetStakePos(place);
  });
}
void StakeoutControllerC::WhenBegun(std::function<void()> then) {
  if (!m_stake->begun) {
    m_stake->whenBegun = std::move(then);
    return;
  }
  then();
  RecomputeAndRefresh();
}

bool StakeoutControllerC::IsUnderTripod(const ODM::DbTechnicalPointC& point) const {
  constexpr double same = 0.001;
  GMP::Point3DC station;
  SDI::PositionC place;
  return GetStation(station) && CVT::TryToLocalGrid(point.GetPosition(), place) &&
         MAT::GetPlanDistance(GMP::ToPoint(place), station) < same;
}

bool StakeoutControllerC::IsResult(const ODM::DbTechnicalPointC& point) {
  if (!IsMeasured(point) || point.GetDatabase() != ABL::GetMeasJob()) return false;
  ODM::DbPointResRolenameFilterC staked("staked");
  ODM::DbPointResultFilterListC filter{&staked};
  for (const auto& measured : point.GetAbstractPoint()->GetTechnicalPoints().Select())  // a mean has none of its own
    for (const auto& result : measured->GetPointResults().Select(&filter))
      if (result.IsValid()) return true;
  return false;
}

bool StakeoutControllerC::FindDesign(ODM::KeptPointC& design) {
  ODM::KeptPointC now = design;
  if (!now.Find().IsValid() || (!design.Get().IsValid() && IsResult(*now.Get()))) return false;
  design = now;
  return true;
}

StakeoutControllerC::StakeNeedT StakeoutControllerC::GetStakeNeed(const ODM::DbTechnicalPointRefC& point,
                                                                  StakeNeedT ofOther) const {
  if (!point.IsValid() || point->GetCoordinateClass() == SDI::PositionC::CC_Reference) return SN_None;
  const StakeNeedT need = point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked ? SN_Staked
                          : IsMeasured(*point)                                   ? SN_Measured
                                                                                 : SN_Design;
  const bool isDone = need <= ofOther || IsResult(*point) || IsUnderTripod(*point) || IsTargetOfStation(*point);
  return isDone ? SN_None : need;
}

bool StakeoutControllerC::IsOpen(const ODM::DbTechnicalPointRefC& point) const {
  return GetStakeNeed(point, SN_Staked) != SN_None && std::ranges::count(m_stake->passedOver, point) == 0;
}

bool StakeoutControllerC::FindClosestStakePoint(const SDI::PositionC& from, bool skipStaked,
                                                ODM::DbTechnicalPointRefC& out) {
  using P = ODM::DbTechnicalPointC;
  if (!HasPlan(from)) return false;
  ODM::DbTechPointStatusFilterC open(0, P::TS_Deleted | P::TS_Filtered | (skipStaked ? P::TS_Staked : 0));
  ODM::DbTechPointDistanceFilterC near(from, 0);
  ODM::DbTechPointCoordinateClassFilterC stakeable(SDI::PositionC::CCF_All & ~SDI::PositionC::CCF_Reference);
  ODM::DbTechnicalPointFilterListC filter{&open, &near, &stakeable};
  const ODM::DbTechnicalPointSortCriterionC byDistance(false, 4);
  double closest = std::numeric_limits<double>::infinity();
  for (ODM::DbDatabaseC* job : GetStakeJobs()) {
    if (!job) continue;
    ABL::PointListIteratorC list(job, {});  // without what the user's filter holds back
    for (const auto& point : ODM::DbTechnicalPointExtentC(*job).Select(&filter, &byDistance)) {
      SDI::PositionC place;
      if (!point.IsValid() || !GetGridConverter()->Convert(point->GetPosition(), place) || !HasPlan(place)) continue;
      if (skipStaked && !IsOpen(point)) continue;
      if (!list.SearchUnique(StringC::Formatted(L"%u", point.GetUniqueId()))) continue;
      const double distance = MAT::GetPlanDistance(place, from);
      if (distance < closest) closest = distance, out = point;
      break;
    }
  }
  return std::isfinite(closest);
}

bool StakeoutControllerC::SelectNextPoint() {
  StakePageDialogC* page = GetStakePage();
  if (m_stake->manual || !page) return false;
  if (m_stake->model->GetConfigModel()->GetClosestPt() == Yes) {
    if (PassOverPoint()) return true;
    if (m_stake->isAfterStore) return false;  // all are staked
  }
  return page->IncrementPointId();
}

bool StakeoutControllerC::PassOverPoint() {
  const ODM::DbTechnicalPointRefC shown = GetStakePage()->GetPtIdCtrl()->GetPointRef();
  m_stake->passedOver.push_back(shown);
  if (FindAndChooseClosest()) return true;
  m_stake->passedOver = {shown};                          // round once more
  return FindAndChooseClosest() || SelectClosestPoint();  // the last one stays
}

bool StakeoutControllerC::TakeNextPoint() {
  const auto next = std::exchange(m_stake->nextPoint, {});
  if (!next) return false;
  if (next->IsValid()) GetStakePage()->SelectPointRef(*next);  // the page may have been built anew
  GetStakePage()->OnPointIdChanged(1, 0);
  return true;
}

bool StakeoutControllerC::SelectClosestPoint() {
  m_stake->passedOver.clear();
  return FindAndChooseClosest();
}
bool StakeoutControllerC::FindAndChooseClosest() {
  StakePageDialogC* page = GetStakePage();
  SDI::PositionC here;
  ODM::DbTechnicalPointRefC closest;
  if (!GetMeasured(here) && m_stake->lastPoint) here = *m_stake->lastPoint;  // a store ends the measurement
  if (!page || !FindClosestStakePoint(here, true, closest)) return false;
  page->ChoosePoint(closest);
  return true;
}
void StakeoutControllerC::OnNearClicked() {
  SDI::PositionC here;
  if (!SelectClosestPoint() && !GetMeasured(here) && !m_stake->lastPoint)  // else all are staked
    GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_MeasureFirst, 0));
}

StringC StakeoutControllerC::GetPegId(const ConfigModelC& config, const ODM::DbTechnicalPointRefC& design,
                                      const StringC& designId) {
  StorePtIDMethodT method = config.GetStorePtIDMethod();
  if (designId.IsEmpty() || method == SPM_Running) return {};
  const bool isMeasured = design.IsValid() && design->GetDatabase() == ABL::GetMeasJob() && IsMeasured(*design);
  if (method == SPM_DesignId && isMeasured) method = SPM_Suffix;
  return method == SPM_DesignId ? designId
                                : ABL::JoinPointId(designId, config.GetPrefixorSuffixStr(), method == SPM_Prefix);
}
bool StakeoutControllerC::IsPegIdTyped() const {
  return ReadName(*m_stake->model, "ManStore", m_stake->model->GetConfigModel()->GetUseManPtId() == Yes);
}
void StakeoutControllerC::RenewPegId() {
  if (!IsPegIdTyped()) GetStoreIds()->Renew();
}
StringC StakeoutControllerC::NamePeg() {
  StakeoutModelC& model = *m_stake->model;
  return GetPegId(*model.GetConfigModel(), model.GetStakePt(), model.GetStakePtId());
}

// --- store

bool StakeoutControllerC::CheckDifferences() {
  const StakeoutModelC& model = *m_stake->model;
  if (!model.GetStakePtId().IsEmpty() && !model.GetStakePt().IsValid() && !HasPlan(model.GetStakePos())) {
    GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
    return false;
  }
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  const auto beyond = [](const ABL::DoubleValueC& value, double limit) {
    return value.Valid && std::abs(value.Value) > limit;
  };
  StringC text;
  const auto add = [&](TextTokenT token, double value, double limit) {
    const StringC line = Text(token, Length(std::abs(value)), Length(limit));
    if (!text.IsEmpty()) text += L'\n';
    text += line;
  };
  if (config.GetPosCheck() == Yes && beyond(model.GetDelta2D(), config.GetPosLimit()))
    add(STO_BeyondPosition, model.GetDelta2D().Value, config.GetPosLimit());
  if (config.GetHtCheck() == Yes && beyond(model.GetDeltaHt(), config.GetHtLimit()))
    add(STO_BeyondHeight, model.GetDeltaHt().Value, config.GetHtLimit());
  if (text.IsEmpty()) return true;

  GUI::MessageDialogC question;
  StringC words, message;
  RSC::TxtC::LoadMessage(MESSAGE_PointOutOfTolerance, words);
  message.Format(words, text);
  question.SetType(GUI::MessageDialogC::MT_Warning, MESSAGE_PointOutOfTolerance);
  question.SetText(message);
  question.SetButtons(0);
  question.SetFunctionKey(GUI::FK1, HostText(HOST_Back), nullptr);
  question.SetFunctionKey(GUI::FK2, HostText(HOST_Store), nullptr);
  if (question.DoModal() != GUI::FK2) return false;
  LOG::ChannelC::Get("stakeout")
      .Write(LOG::Warning, "%s stored out of tolerance: %s", model.GetStakePtId().ToUtf8(), text.ToUtf8());
  return true;
}

void StakeoutControllerC::PrepareApplicationRecord() {
  ABL::MeasResultsC* results = GetStoreResults();
  if (!results) return;
  ODM::DbApplicationRefC& run = m_stake->application;
  if (!run.IsValid() || run->GetDatabase() != ABL::GetMeasJob()) run = MakeApplication();
  results->SetApplication(run);
  results->SetResultKind(130);
  ABL::SurveyModelDelegatorC* survey = m_stake->model->GetSurveyModel();
  if (survey->GetPointResult()) return;
  auto role = std::make_unique<ODM::DbPointResultC>();
  role->SetRoleName("staked");
  survey->SetPointResult(std::move(role));
}

bool StakeoutControllerC::StorePointResults(const ODM::DbPointResultRefC& result) {
  const StakeoutModelC& model = *m_stake->model;
  if (!result.IsValid() || ReadName(model, "NoResStore", false)) return true;
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  const SDI::PositionC design = GetTarget();
  const GMP::Point3DC place = GMP::ToPoint(design);
  ABL::StakeResultsModelC record(result);
  record.designPoint = model.GetStakePt();
  record.designId = model.GetStakePtId();
  record.designCode = model.GetStakePtCodeId();
  record.SetDesignEasting(place.GetX());
  record.SetDesignNorthing(place.GetY());
  record.SetDesignHeight(place.GetZ());
  record.SetHeightKind(design.GetCRS().GetHeightKind());
  record.SetDeltaHt(model.GetDeltaHt()), record.SetDelta2D(model.GetDelta2D()), record.SetDelta3D(model.GetDelta3D());
  record.SetDeltaNorth(model.GetDeltaNorthing()), record.SetDeltaEast(model.GetDeltaEasting());
  record.SetDeltaLength(model.GetDeltaLength()), record.SetDeltaCross(model.GetDeltaCross());
  record.SetAzimuth(model.GetAzimuth());
  if (config.GetEnableHeightOffset() == Yes) record.SetHeightOffset(config.GetHtOffset());
  record.SetDtmUsed(UsesDtmHeight());
  return record.Store();
}

bool StakeoutControllerC::UpdateStakePoint() {
  const ODM::DbTechnicalPointRefC point = m_stake->model->GetStakePt();
  if (!point.IsValid()) return true;
  return ABL::WriteToJob(point->GetDatabase(), [&] {
    point->SetStatus(ODM::DbTechnicalPointC::TS_Staked, ODM::DbTechnicalPointC::TS_ToStake);
    return true;
  });
}

namespace {
// The measured point and the rest that belongs to it: all of it, or nothing.
bool WriteWhole(ABL::MeasResultsC& results, const std::function<bool()>& writeRest) {
  ABL::TransactionManagerC guard;
  try {
    guard.Begin();
    if (!results.Store() || !writeRest()) return false;
    guard.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    guard.HandleError(error);
    return false;
  }
}
}

bool StakeoutControllerC::StoreStaked() {
  StakeStateS& s = *m_stake;
  ABL::SurveyModelDelegatorC& survey = *s.model->GetSurveyModel();
  if (s.isStoring || IsBusy()) return false;
  if (survey.GetPointId().IsEmpty()) return survey.HandleEmptyPointId(), false;
  if (!ABL::CheckPointId(survey.GetPointId())) return false;
  // An app above may have corrected it.
  if (!TakePointTypedAnew() && s.model->GetStakePt().IsValid()) FollowStakePoint();
  CalcResults();
  if (NeedsSecondFace()) return false;
  SDI::PositionC design = GetTarget();  // of a raking pile it is not where its point lies
  if (const auto point = s.model->GetStakePt(); point.IsValid()) CVT::TryToLocalGrid(point->GetPosition(), design);
  if (!ABL::CheckKnownPoint(survey.GetPointId(), design)) return false;

  const bool done = WriteStaked();
  if (done && !s.closeAfterStore && ReadName(*s.model, "StoreClose", false)) s.closeAfterStore = GUI::EC_KEY_CONT;
  if (const auto result = std::exchange(s.closeAfterStore, {})) Close(*result, false);
  return done;
}

bool StakeoutControllerC::WriteStaked() {
  StakeStateS& s = *m_stake;
  struct StoringS {
    bool& isOn;
    ~StoringS() { isOn = false; }
  } const storing{s.isStoring = true};
  ABL::MeasResultsC& results = *GetStoreResults();
  PrepareApplicationRecord();
  if (!ArmResults()) return false;
  CalcResults();  // with two faces only now their mean is there
  if (!CheckDifferences()) return RefuseMeasurement(), false;
  results.SetTime(BSS::ClockC::Instance().Now());
  if (!WriteWhole(results, [&] { return StorePointResults(results.GetPointResultRef()) && UpdateStakePoint(); }))
    return false;
  results.Finish();
  results.ShowPointStoreMessage();
  if (s.model->GetDeltaHt().Valid) results.TellResult(Text(STO_CutFill), s.model->GetDeltaHt().Value);
  if (results.IsAveraged()) HandlePointAveraging();
  RetrieveLastPoint(true);
  EndMeasurement();
  GoOnAfterStore();
  return true;
}

void StakeoutControllerC::GoOnAfterStore() {
  StakeStateS& s = *m_stake;
  ConfigModelC& config = *s.model->GetConfigModel();
  if (config.GetUseManPtId() == Yes && config.GetKeepManPtId() == No) config.SetUseManPtId(No);
  if (!IsPegIdTyped()) GetStoreIds()->GenerateNextPointIdAfterStore();
  if (StakePageDialogC* page = GetStakePage()) page->ShowStakeInfoLine(false);
  s.model->Set("StkPntStored", true);
  s.hasStored = true;
  if (!s.closeAfterStore && !GetController(CTL_PointAveraging)) {
    GoToNextPoint();
    AutoPositTelescope();
  }
  RefreshResultControls();
}
void StakeoutControllerC::GoToNextPoint() {
  const bool isChosen = TakeNextPoint();
  m_stake->model->Set("NextChosen", isChosen);
  m_stake->isAfterStore = true;
  if (!isChosen) SelectNextPoint();
  m_stake->isAfterStore = false;
}

// --- feedback

void StakeoutControllerC::RefreshResultControls() {
  StakeoutDialogC* dialog = GetStakeDialog();
  for (int page : {PAGE_Stake, PAGE_Display}) {
    GUI::BaseDialogC* shown = dialog ? dialog->GetDialogForId(page) : nullptr;
    if (shown) shown->RefreshControls();
  }
}
void StakeoutControllerC::SetDlgPageActive(int page) {
  StakeoutDialogC* dialog = GetStakeDialog();
  int index = 0;
  if (dialog && dialog->GetDialogForId(page, &index)) dialog->SetActivePage(index);
}

void StakeoutControllerC::HandleBeepNearPoint() {
  const StakeoutModelC& model = *m_stake->model;
  const ConfigModelC& config = *m_stake->model->GetConfigModel();
  const ABL::DoubleValueC distance = config.GetBeepDistType() == BD_1D   ? model.GetDeltaHt()
                                     : config.GetBeepDistType() == BD_2D ? model.GetDelta2D()
                                                                         : model.GetDelta3D();
  const double part = distance.Valid && config.GetBeepDist() > 0 ? std::abs(distance.Value) / config.GetBeepDist() : 1;
  const bool near = config.GetBeepNearPt() == Yes && part < 1;
  BeepNearPoint(near, part < 0.25 ? 250 : part < 0.5 ? 500 : 1000);
}
void StakeoutControllerC::BeepNearPoint(bool on, int interval) { m_stake->beep.Play(on ? interval : 0); }

// --- keys

void StakeoutControllerC::SetCommonKeys() {
  const StakeoutModelC& model = *m_stake->model;
  if (ReadName(model, "HideFK5", false)) {
    RemoveFunctionKey(GUI::FK5);
  } else {
    SetFunctionKey(GUI::FK5, Text(STO_Next), this);
  }
  if (GetController(CTL_CONFIG)) SetFunctionKey(GUI::SHFK1, HostText(HOST_Settings), this);
  SetFunctionKey(GUI::SHFK6, HostText(HOST_Quit), this);
}
void StakeoutControllerC::OnF5Pressed() { SelectNextPoint(); }
void StakeoutControllerC::OnSHF1Pressed() {
  if (GetController(CTL_CONFIG)) SetActiveController(CTL_CONFIG, true);
}
void StakeoutControllerC::OnSHF2Pressed() {
  if (GSV::GeospatialViewCtrlC* map = GetGsvCtrl()) map->OnSHF2Pressed();
}
void StakeoutControllerC::OnSHF4Pressed() {
  m_stake->reverse = !m_stake->reverse;
  GetStakeCalculator()->SetReverse(m_stake->reverse);
  RecomputeAndRefresh();
}
void StakeoutControllerC::OnSHF6Pressed() { Close(GUI::EC_KEY_QUIT, true); }

void StakeoutControllerC::EnableQuickCode(OBS::SubjectC* subject) {
  StakeoutDialogC* dialog = GetStakeDialog();
  if (!subject || !dialog) return;
  m_stake->quickCodes = std::make_unique<ABL::QuickCodeHandlerC>(m_stake->model->GetSurveyModel(), dialog);
  m_onQuickCode.Attach(*subject);
}
void StakeoutControllerC::OnQuickCode(int, int key) {
  bool passOn = true;
  m_stake->quickCodes->HandleKey(key, passOn);
  m_stake->keyTaken = !passOn;
}
}
