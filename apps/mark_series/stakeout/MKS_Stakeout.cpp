#include "stakeout/MKS_Stakeout.h"

#include "MKS_Texts.h"
#include "app/HostNumbers.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/TabbedController.h"
#include "gui/TabbedDialog.h"
#include "plane/MKS_DefinePlane.h"
#include "screens/DataManagement.h"
#include "stakeout/Dialog.h"
#include "stakeout/MKS_Selection.h"

namespace MKS {
namespace {
enum { CTL_SelectStakeMethod = 134, CTL_StakeDefineVertPlane };
using LoopT = TBLEx::AimLoopC;

bool IsStaked(const ODM::DbTechnicalPointC& point) {
  return (point.GetStatus() & ODM::DbTechnicalPointC::TS_Staked) != 0;
}

// Offers the chosen points alone, steps in their order and around the end, and passes over the station.
class StakeoutPageDialogC : public STO::TPS::TpsStakePageDialogC {
 public:
  StakeoutPageDialogC(StakeoutControllerC* controller, STO::TPS::TpsStakeoutModelC* model)
      : TpsStakePageDialogC(ABL::APP_STAKEOUT, controller, model), m_controller(controller) {}
  bool IncrementPointId() override { return Step(true); }
  bool DecrementPointId() override { return Step(false); }
  void OnPointIdChanged(int event, int arg) override {
    m_controller->OnPointSelected();
    TpsStakePageDialogC::OnPointIdChanged(event, arg);
    m_controller->EndRunOfOthers();
  }
  void ReplacePtIdControl() override {
    TpsStakePageDialogC::ReplacePtIdControl();
    OfferChosenPoints();
  }
  void OfferChosenPoints() {
    auto* line = dynamic_cast<ABL::DataManagementPointCtrlC*>(GetPtIdCtrl());
    if (!line || GetSelected().empty()) return;
    std::vector<uint32_t> ids;
    for (const ODM::KeptPointC& point : GetSelected()) ids.push_back(point.Get().GetUniqueId());
    ids.push_back(0);
    ABL::DMPointFilterSettingC chosen;
    chosen.SetIds(ids.data());
    line->SetFilter(chosen);
  }

 private:
  const std::vector<ODM::KeptPointC>& GetSelected() const { return m_controller->GetMarking().selected; }
  bool Step(bool forward) {
    if (!StepOnce(forward)) return false;
    return !m_controller->IsAtStation(GetStakeModel()->GetStakePos()) || StepOnce(forward);
  }
  bool StepOnce(bool forward) {
    const auto& points = GetSelected();
    if (points.empty()) return StepWrapped(forward);
    size_t at =
        size_t(std::ranges::find(points, GetStakeModel()->GetStakePt(), &ODM::KeptPointC::Get) - points.begin());
    for (size_t tried = 0; tried < points.size(); ++tried) {
      at = at == points.size() ? 0 : (at + (forward ? 1 : points.size() - 1)) % points.size();
      if (!points[at].Get().IsValid()) continue;  // deleted meanwhile
      ChoosePoint(points[at].Get());
      return true;
    }
    return false;
  }
  StakeoutControllerC* m_controller;
};

class StakeoutDialogC : public STO::TPS::TpsStakeoutDialogC {
 public:
  StakeoutDialogC(StakeoutControllerC* controller, STO::TPS::TpsStakeoutModelC* model)
      : TpsStakeoutDialogC(controller, model), m_controller(controller), m_model(model) {}
  std::unique_ptr<GUI::StandardDialogC> CreateStakePage() override {
    return std::make_unique<StakeoutPageDialogC>(m_controller, m_model);
  }
  // The chosen points are marked in the map. No other one can be taken there.
  void UpdateMapSelection() override {
    constexpr uint32_t colour = 0x60FFB000;
    constexpr int size = 24;
    TpsStakeoutDialogC::UpdateMapSelection();
    std::vector<GSV::CoordPntC> places;
    for (const ODM::KeptPointC& point : m_controller->GetMarking().selected) {
      GMP::Point3DC place;
      if (ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point.Get(), place, false)) places.emplace_back(place);
    }
    GSV::AppDataManagerI& drawing = *GetGsvCtrl()->GetViewAppDataManager(GSV::GSV_Plan);
    drawing.RemoveAppData(m_marks);
    const std::vector<uint32_t> colours(places.size(), colour);
    m_marks = drawing.AddMany(1, places, colours, size, GSV::ADF_NotInExtents);
  }
  void SetDialogTitle() override {
    constexpr std::array titles = {T_MKS_SM_3D_POSITION, T_MKS_SM_PLANE_HORIZONTAL, T_MKS_SM_PLANE_VERTICAL};
    SetTitle(Text(titles.at(size_t(m_controller->GetMarking().method))));
  }

 private:
  StakeoutControllerC* m_controller;
  STO::TPS::TpsStakeoutModelC* m_model;
  int m_marks = 0;  // in the map
};
}

StakeoutControllerC::StakeoutControllerC(MarkingS& marking)
    : TpsStakeoutControllerC(nullptr, nullptr, false, true),
      m_marking(marking),
      m_config(*marking.config),
      m_loop(*this, {.Target = [this](int attempt, SDI::PositionC& target) { return GetTarget(attempt, target); },
                     .IsOnTarget =
                         [this] {
                           SDI::PositionC hit;
                           return GetMeasured(hit) && (m_marking.method == SM_3DPosition ||
                                                       MakeTarget().GetDistance(hit) < m_config.PositionLimit);
                         },
                     .Ended = [this](LoopT::ResultT result) { OnAimed(result); }}) {
  auto* dialog = AddDialog(DLG_STAKEOUT, std::make_unique<StakeoutDialogC>(this, &GetTpsModel()));
  SetActiveDialog(DLG_STAKEOUT, false);
  EnableQuickCode(dialog->GetQuickCodeSubject());
  FindSurface();
}

std::unique_ptr<GUI::ControllerC> StakeoutControllerC::MakeConfig() {
  auto config = TpsStakeoutControllerC::MakeConfig();
  if (auto* tabs = dynamic_cast<GUI::TabbedControllerC*>(config.get())) {
    tabs->GetTabbedDialog()->AddPage(CreateGeneralPage(*m_marking.config), Text(T_MKS_TITLE));
    tabs->GetTabbedDialog()->AddPage(CreatePositioningPage(*m_marking.config), Text(TT_MKS_POSITIONING_PAGE));
  }
  return config;
}
void StakeoutControllerC::OnActiveControllerClosed(int id, int result) {
  TpsStakeoutControllerC::OnActiveControllerClosed(id, result);
  const bool isTaken = result == GUI::EC_KEY_CONT;
  if (id == CTL_CONFIG && isTaken) {
    m_marking.config->Store();
    RenewAim();  // with the heights of the settings
  }
  if (id == CTL_SelectStakeMethod || id == CTL_StakeDefineVertPlane) {
    RemoveController(id);
    if (result == GUI::EC_KEY_QUIT) return;
    if (id == CTL_SelectStakeMethod && isTaken && m_marking.method == SM_PlaneVertical)
      return RunMenu(CTL_StakeDefineVertPlane);
    if (id == CTL_StakeDefineVertPlane && !isTaken) return RunMenu(CTL_SelectStakeMethod);
    if (isTaken) {
      m_aim.reset();
      FindSurface();
    } else {
      m_keepMethod();
    }
    GetStakeDialog()->SetDialogTitle();
    RecomputeAndRefresh();
  }
  SetMeasFunctionKeys(GetMeasState());
}
// On another one all have their turn, and it is at another height.
void StakeoutControllerC::FindSurface() {
  const std::tuple surface(m_marking.method, m_marking.plane.GetPoint(0), m_marking.plane.GetPoint(1));
  if (std::exchange(m_marking.doneOn, surface) == surface) return;
  m_marking.done.clear();
  m_latestHeight.reset();
}
void StakeoutControllerC::RunMenu(int id) {
  std::unique_ptr<GUI::ControllerC> page;
  if (id == CTL_SelectStakeMethod)
    page = std::make_unique<SelectionMenuControllerC>(m_marking);
  else
    page = std::make_unique<DefineVertPlaneControllerC>(m_marking.plane);
  AddController(id, std::move(page), true);
}
void StakeoutControllerC::InitStakePoint() {
  std::vector<ODM::KeptPointC> points = m_marking.done.empty() ? m_marking.selected : GetLeft();
  if (points.empty()) {  // the user wants them once more
    m_marking.done.clear();
    points = m_marking.selected;
  }
  if (!points.empty() && points.front().Get().IsValid()) {
    const ODM::DbTechnicalPointRefC& first = points.front().Get();
    SetFirstStakePoint({.UniqueId = first.GetUniqueId(), .Database = first->GetDatabase()});
  }
  TpsStakeoutControllerC::InitStakePoint();
}
void StakeoutControllerC::OnControllerActivated() {
  TpsStakeoutControllerC::OnControllerActivated();
  SetMeasFunctionKeys(GetMeasState());
}
// The design point and those of the wall may have been corrected in front.
void StakeoutControllerC::OnReturned() {
  VerticalPlaneC& wall = m_marking.plane;
  const auto getPlaces = [&] { return std::array{GetStakeModel()->GetStakePos(), wall.GetEnd(0), wall.GetEnd(1)}; };
  const auto before = getPlaces();
  FindChosenPoints();
  TpsStakeoutControllerC::OnReturned();
  wall.Create();
  if (getPlaces() != before) RenewAim();
  GetStakeDialog()->UpdateMapSelection();
}
void StakeoutControllerC::RenewAim() {
  if (!m_aim) return;
  SDI::PositionC hit;
  m_aim = MakeTarget().GetAim(GetMeasured(hit) ? std::optional(hit) : std::nullopt);
  RecomputeAndRefresh();
}
// Those that were deleted and typed anew.
void StakeoutControllerC::FindChosenPoints() {
  auto& page = dynamic_cast<StakeoutPageDialogC&>(*GetStakePage());
  for (ODM::KeptPointC& point : m_marking.selected) {
    const ODM::DbTechnicalPointRefC former = point.Get();
    if (!FindDesign(point) || point.Get() == former) continue;
    const bool isStaked = GetStakeModel()->GetStakePt() == former;
    page.OfferChosenPoints();
    if (isStaked) page.ChoosePoint(point.Get());
  }
}
void StakeoutControllerC::OnControllerClosed(int result) {
  Stop();
  TPI::Sensor()->DeactivateLaserPointer();
  TpsStakeoutControllerC::OnControllerClosed(result);
}

// ---- where to aim

double StakeoutControllerC::GetHeightOffset() {
  const STO::ConfigModelC& config = *GetStakeModel()->GetConfigModel();
  return config.GetEnableHeightOffset() == STO::Yes ? config.GetHtOffset() : 0;
}

TargetS StakeoutControllerC::MakeTarget() {
  TargetS target{m_marking.method, &m_marking.plane, GetStakeModel()->GetStakePos()};
  if (UsesDtmHeight()) RetrieveDtmLevel(target.design, false);
  const SDI::PositionC& design = target.design;
  if (design.GetOrd3() > SDI::NO_HEIGHT)
    target.design.SetCoordinates({design.GetOrd1(), design.GetOrd2(), design.GetOrd3() + GetHeightOffset()});
  if (m_config.UseLatestHeight && !(m_run && m_run->begins == RunS::AtDesign)) target.latestHeight = m_latestHeight;
  return target;
}

bool StakeoutControllerC::GetTarget(int attempt, SDI::PositionC& target) {
  if (GetStakeModel()->GetStakePos().GetNumOfDimensions() < 2) return false;
  std::optional<SDI::PositionC> measured;
  SDI::PositionC hit;
  if (attempt > 0 || m_run->begins == RunS::AtMeasured) {
    if (!GetMeasured(hit)) return false;
    measured = hit;
  }
  target = MakeTarget().GetAim(measured);
  m_run->begins = RunS::AsAlways;
  m_aim = target;
  return true;
}

// The differences lead to where the point is really marked. The base adds the height offset itself.
void StakeoutControllerC::CalcResults() {
  if (!m_aim) return TpsStakeoutControllerC::CalcResults();
  STO::StakeoutModelC& model = *GetStakeModel();
  const SDI::PositionC design = model.GetStakePos();
  SDI::PositionC aim = *m_aim;
  if (aim.GetOrd3() > SDI::NO_HEIGHT)
    aim.SetCoordinates({aim.GetOrd1(), aim.GetOrd2(), aim.GetOrd3() - GetHeightOffset()});
  model.SetStakePos(aim);
  TpsStakeoutControllerC::CalcResults();
  GMP::Point3DC shown;
  const bool isShown = GetStakeCalculator()->GetTarget(shown);
  model.SetStakePos(design);
  GetStakeCalculator()->SetTarget(shown, isShown);  // the picture computes anew when it comes up
}

// ---- the run

bool StakeoutControllerC::IsAtStation(const SDI::PositionC& point) {
  constexpr double samePlace = 1e-4;
  GMP::Point3DC station;
  return GetStation(station) && MAT::GetPlanDistance(station, GMP::ToPoint(point)) < samePlace;
}

// The chosen ones, else all of the list but earlier marks.
std::vector<ODM::KeptPointC> StakeoutControllerC::GetPoints() {
  if (!m_marking.selected.empty()) return m_marking.selected;
  std::vector<ODM::KeptPointC> points;
  ABL::DMPointFilterSettingC stakeable;
  stakeable.SetClassMask(stakeable.GetClassMask() & ~SDI::PositionC::CCF_Reference);
  for (ODM::DbDatabaseC* job : GetStakeJobs()) {
    ABL::PointListIteratorC list(job, stakeable);
    for (bool more = !list.IsEmpty(); more; more = list.Advance())
      if (const auto point = list.GetPointRef(); !IsResult(*point)) points.emplace_back(point);
  }
  return points;
}

bool StakeoutControllerC::MeasuresTwoFaces() { return GetTpsModel().GetConfigModel()->GetTwoFaces(); }

StakeoutControllerC::RunS::RunS(StakeoutControllerC& controller, bool all)
    : isAll(all),
      onPause(&controller, &StakeoutControllerC::OnPauseOver),
      onMark(&controller, &StakeoutControllerC::OnMarkStored) {
  onPause.Attach(pause.GetSubject());
  onMark.Attach(mark);
}

void StakeoutControllerC::Start(bool all) {
  const ODM::DbTechnicalPointRefC now = GetStakeModel()->GetStakePt();
  if (!now.IsValid()) return GUI::ShowInfo(Text(I_MKS_NO_POINT));
  if (!CheckBeforeMeas() || !m_loop.Begin(m_marking.method != SM_3DPosition)) return;
  m_run = std::make_unique<RunS>(*this, all);
  if (!all) return Aim();
  // From a point that had its turn all have theirs anew, unless a run was just stopped there.
  if (IsDone(now) && m_stoppedAt.Get() != now && !GetLeft().empty()) m_marking.done.clear();
  m_run->left = GetLeft();
  GoOn();
}

void StakeoutControllerC::Stop() {
  auto run = std::move(m_run);
  if (!run) return;
  if (run->isAll) m_stoppedAt = run->left.empty() ? GetStakeModel()->GetStakePt() : run->left.front();
  if (run->storesMark) StopMeas();
  run.reset();
  m_loop.End();
  SetMeasFunctionKeys(GetMeasState());
}

bool StakeoutControllerC::Measures() { return m_marking.method != SM_3DPosition || m_config.AutoStore; }
void StakeoutControllerC::Aim() {
  SetMeasFunctionKeys(GetMeasState());
  if (!m_loop.Aim(m_config.MaxIterations, Measures())) OnAimed(LoopT::Failed);
}

void StakeoutControllerC::EndRunOfOthers() {
  const bool isItsOwn = RunsAll() ? m_run->left.empty() || GetStakeModel()->GetStakePt() == m_run->left.front().Get()
                                  : IsStoring();  // the next one comes by itself
  if (!isItsOwn) Stop();
}

bool StakeoutControllerC::IsDone(const ODM::DbTechnicalPointRefC& point) {
  return point.IsValid() && std::ranges::any_of(m_marking.done, [&](const MarkingS::DoneS& done) {
           return done.point == point->GetAbstractPoint() && (!done.isStaked || IsStaked(*point));
         });
}
void StakeoutControllerC::SetDone() {
  const ODM::DbTechnicalPointRefC now = GetStakeModel()->GetStakePt();
  if (now.IsValid()) m_marking.done.push_back({now->GetAbstractPoint(), IsStaked(*now)});
}
// From the point on the page around. The station cannot be aimed at, and a benchmark may be a height alone.
std::vector<ODM::KeptPointC> StakeoutControllerC::GetLeft() {
  std::vector<ODM::KeptPointC> left = GetPoints();
  std::rotate(left.begin(), std::ranges::find(left, GetStakeModel()->GetStakePt(), &ODM::KeptPointC::Get), left.end());
  std::erase_if(left, [this](ODM::KeptPointC& point) {
    SDI::PositionC place;
    return !FindDesign(point) || IsDone(point.Get()) ||
           !GetGridConverter()->Convert(point.Get()->GetPosition(), place) || place.GetNumOfDimensions() < 2 ||
           IsAtStation(place);
  });
  return left;
}

void StakeoutControllerC::GoOn() {
  auto& left = m_run->left;
  while (!left.empty() && !FindDesign(left.front())) left.erase(left.begin());  // deleted in front
  if (!left.empty()) {
    const ODM::DbTechnicalPointRefC next = m_run->left.front().Get();
    if (GetStakeModel()->GetStakePt() != next) GetStakePage()->ChoosePoint(next);  // else its height may be typed
    return Aim();
  }
  const bool isAll = m_run->isAll;
  const StringC missed = m_run->missed;
  Stop();
  TPI::Sensor()->ActivateLaserPointer();  // the last spot is still to be marked
  if (!isAll) return;
  if (missed.IsEmpty()) {
    m_marking.done.clear();
    m_stoppedAt = {};
    return GUI::ShowInfo(Text(I_MKS_ALL_DONE));
  }
  // The next run is for those.
  GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, Text(M_MKS_NOT_HIT, missed), GUI::MessageDialogC::MBR_Ok);
}

void StakeoutControllerC::OnAimed(LoopT::ResultT result) {
  if (!m_run) return;
  // Without a distance the spot may lie anywhere in the direction of the point.
  const bool isLost = result == LoopT::OnTarget && !Measures() && m_aim && !(m_aim->GetOrd3() > SDI::NO_HEIGHT);
  if (result == LoopT::OnTarget && !isLost) return OnHit();
  if (result == LoopT::Missed) return OnMissed();
  Stop();
  if (result != LoopT::Stopped)
    GUI::ShowMessage(GUI::MessageDialogC::MT_Warning, 0, MKS_APP_ID,
                     isLost ? M_MKS_NO_HEIGHT : M_MKS_UNABLE_MEASURE_DISTANCE, GUI::MessageDialogC::MBR_Ok, -1,
                     GetStakeModel()->GetStakePtId());
}

void StakeoutControllerC::OnHit() {
  SDI::PositionC hit;
  if (GetMeasured(hit) && hit.GetOrd3() > SDI::NO_HEIGHT) m_latestHeight = hit.GetOrd3();
  if (m_marking.method != SM_3DPosition) m_aim = MakeTarget().GetAim(hit);  // the first try went to the design position
  RecomputeAndRefresh();
  if (!RunsAll() || !m_config.UsePauseTime) {
    if (!m_config.AutoStore)
      GUI::ShowInfo(Text(m_marking.method == SM_3DPosition ? I_MKS_POSITIONING_DONE : I_MKS_POINT_REACHED));
    return Finish();
  }
  GUI::ShowInfo(Text(I_MKS_PAUSE, m_config.PauseTime));
  m_run->pause.Start(m_config.PauseTime * 1000, false);
  SetMeasFunctionKeys(GetMeasState());
}

void StakeoutControllerC::OnPauseOver(int, int) {  // a distance that the user measures meanwhile comes first
  const bool isTracked = GetMeasState() == TBL::SS_Tracking && IsDistanceMeasured();
  IsMeasuring() && !isTracked ? m_run->pause.Start(500, false) : Finish();
}
// The point has had its time.
void StakeoutControllerC::Finish() {
  if (m_config.AutoStore && MeasuresTwoFaces()) return StoreMark();
  if (m_config.AutoStore && !Store()) return Stop();
  EndTurn();
}
void StakeoutControllerC::EndTurn() {
  if (!m_run) return;
  if (m_run->isAll) {
    SetDone();
    m_run->left.erase(m_run->left.begin());
  }
  GoOn();
}

bool StakeoutControllerC::MeasureMark() {
  if (!MeasuresTwoFaces()) return ExecuteAll();
  TPI::MeasConfigC single;
  m_run->edmMode.Keep(TBLEx::MeasConfigGuardC::EdmMode);
  single.Get();
  single.SetEDMMode(SDI::TPSMeasDataC::EM_Standard);
  single.Activate();
  return StartTwoFaceMeas(TURN_ByItself, FIRST_Measure, MEAN_Store);
}
void StakeoutControllerC::StoreMark() {
  m_run->storesMark = true;
  SetMeasFunctionKeys(GetMeasState());
  if (!MeasureMark()) Stop();
}

// On a surface, while the user's own settings want a prism.
bool StakeoutControllerC::IsSpotShown() {
  constexpr auto surface = SDI::TPSMeasDataC::EK_RL;
  TPI::MeasConfigC own;
  return IsDistanceMeasured() && GetSurveyModel()->GetMeasData().GetEDMKind() == surface && own.Get() &&
         own.GetEDMKind() != surface;
}
// The second face has to see it, too.
void StakeoutControllerC::StoreSpot() {
  if (!m_loop.Begin(true)) return;
  m_run = std::make_unique<RunS>(*this, false);
  StoreMark();
}

void StakeoutControllerC::OnMissed() {
  using BoxT = GUI::MessageDialogC;
  const bool isAll = m_run->isAll;
  const StringC id = GetStakeModel()->GetStakePtId();
  const auto leave = [&] {
    if (isAll) {
      m_run->missed += m_run->missed.IsEmpty() ? id : L", " + id;
      m_run->left.erase(m_run->left.begin());
    }
    GoOn();
  };
  if (isAll && !m_config.UsePauseTime) {
    GUI::ShowInfo(Text(I_MKS_POINT_OUT_OF_TOLERANCE, id));
    return leave();
  }
  BoxT question;
  question.SetType(BoxT::MT_Warning, 0);
  question.SetText(Text(M_MKS_ITERATIONS_EXCCEDED, id, m_config.MaxIterations));
  question.SetButtons(0);
  if (m_marking.method != SM_3DPosition) question.SetFunctionKey(GUI::FK4, Text(K_MKS_DESIGN_HEIGHT), nullptr);
  question.SetFunctionKey(GUI::FK5, HostText(HOST_Repeat), nullptr);
  question.SetFunctionKey(GUI::FK6, HostText(HOST_Cancel), nullptr);
  if (isAll) question.SetAutoClose(m_config.PauseTime);
  const int answer = question.DoModal();
  if (!m_run) return;
  if (answer != GUI::FK4 && answer != GUI::FK5) return leave();
  m_run->begins = answer == GUI::FK4 ? RunS::AtDesign : RunS::AtMeasured;
  Aim();
}

void StakeoutControllerC::OnTargetPointMeasFinished(int result) {
  if (m_loop.OnFinished(result)) return;
  TpsStakeoutControllerC::OnTargetPointMeasFinished(result);
  if (m_run && std::exchange(m_run->storesMark, false)) m_run->mark.Post(result);
}
void StakeoutControllerC::OnMarkStored(int result, int) {
  m_run->edmMode.Restore();
  const bool isMean = GetSurveyModel()->GetMeasData().GetFaceKind() == SDI::TPSMeasDataC::FK_Mean;
  const bool isMeasured = MeasuresTwoFaces() ? isMean : IsDistanceMeasured();
  const bool isStopped = isMeasured || result == TBL::MR_Aborted;  // not stored, or the user went back
  result == TBL::MR_Ok ? EndTurn() : OnAimed(isStopped ? LoopT::Stopped : LoopT::Failed);
}
bool StakeoutControllerC::UpdateStakePoint() {
  const bool isWritten = TpsStakeoutControllerC::UpdateStakePoint();
  SetDone();
  return isWritten;
}
// While a run goes on it chooses the points, and the loop turns to them. After a mark by hand comes one that is left.
bool StakeoutControllerC::SelectNextPoint() {
  if (RunsAll()) return false;
  const bool isChosen = TpsStakeoutControllerC::SelectNextPoint();
  const ODM::DbTechnicalPointRefC next = GetStakeModel()->GetStakePt();
  if (next.IsValid() && !IsDone(next) && !IsResult(*next)) return true;
  const std::vector<ODM::KeptPointC> left = GetLeft();
  if (!left.empty()) GetStakePage()->ChoosePoint(left.front().Get());
  return isChosen || !left.empty();
}
// The page offers the chosen ones alone.
bool StakeoutControllerC::FindClosestStakePoint(const SDI::PositionC& from, bool skipStaked,
                                                ODM::DbTechnicalPointRefC& closest) {
  if (m_marking.selected.empty()) return TpsStakeoutControllerC::FindClosestStakePoint(from, skipStaked, closest);
  double smallest = std::numeric_limits<double>::infinity();
  for (const ODM::KeptPointC& chosen : m_marking.selected) {
    const ODM::DbTechnicalPointRefC& point = chosen.Get();
    SDI::PositionC place;
    if (!point.IsValid() || (skipStaked && !IsOpen(point)) || !GetGridConverter()->Convert(point->GetPosition(), place))
      continue;
    const double distance = MAT::GetPlanDistance(place, from);
    if (distance < smallest) smallest = distance, closest = point;
  }
  return std::isfinite(smallest);
}
void StakeoutControllerC::TakeFromMap(const ODM::DbTechnicalPointRefC& point) {
  const auto& chosen = m_marking.selected;
  const bool isOffered = chosen.empty() || std::ranges::count(chosen, point, &ODM::KeptPointC::Get) > 0;
  isOffered ? TpsStakeoutControllerC::TakeFromMap(point) : GetStakeDialog()->UpdateMapSelection();
}
void StakeoutControllerC::AutoPositTelescope() {
  if (!m_run) TpsStakeoutControllerC::AutoPositTelescope();
}

// ---- keys

void StakeoutControllerC::SetMeasFunctionKeys(TBL::SurveyStateT state) {
  TpsStakeoutControllerC::SetMeasFunctionKeys(state);
  const auto show = [this](int key, TextTokenT text, bool isOffered) {
    if (isOffered)
      SetFunctionKey(key, Text(text), this);
    else
      SetFunctionKey(key, HostText(NO_TEXT), nullptr, false);
  };
  const bool canStart = state != TBL::SS_Averaging;  // the user's own mean comes first
  show(GUI::FK4, m_run ? K_MKS_STOP : K_MKS_AUTO, m_run ? m_run->isAll : canStart && m_config.StakeoutAllPoints);
  show(GUI::FK5, m_run ? K_MKS_STOP : K_MKS_POSIT, m_run ? !m_run->isAll : canStart);
  show(GUI::SHFK5, K_MKS_METHOD, !m_run);
  if (m_run && !IsPausing()) show(GUI::FK1, K_MKS_STOP, true);
  RefreshFunctionKeys();
}
void StakeoutControllerC::OnF1Pressed() {
  if (!m_run) return TpsStakeoutControllerC::OnF1Pressed();
  if (!IsPausing()) return Stop();
  if (IsSightComing()) return;
  m_run->pause.Stop();
  StoreMark();
}
// A run that stores by itself does it now, and not once more when the time is over.
void StakeoutControllerC::OnF3Pressed() {
  if (IsPausing() && MeasuresTwoFaces()) return OnF1Pressed();  // what is shown is half of the mark
  if (!m_run && MeasuresTwoFaces() && IsSpotShown()) return StoreSpot();
  if (!IsPausing() || !m_config.AutoStore) return TpsStakeoutControllerC::OnF3Pressed();
  if (IsSightComing()) return;
  m_run->pause.Stop();
  Finish();
}
void StakeoutControllerC::OnF4Pressed() { m_run ? Stop() : Start(true); }
void StakeoutControllerC::OnF5Pressed() { m_run ? Stop() : Start(false); }
void StakeoutControllerC::OnSHF5Pressed() {
  if (m_run) return;
  m_keepMethod = [this, method = m_marking.method, from = m_marking.plane.GetPoint(0),
                  to = m_marking.plane.GetPoint(1)] {
    m_marking.method = method;
    m_marking.plane.SetPoint(0, from);
    m_marking.plane.SetPoint(1, to);
    m_marking.plane.Create();
  };
  RunMenu(CTL_SelectStakeMethod);
}
}
