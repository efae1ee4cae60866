#include "run/FKB_MeasController.h"

#include "FKB_Texts.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "base/Clock.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/instrument/TBLEx_FirstFace.h"
#include "brannlib/survey/screen/ABLEx_StorePoint.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "gui/Progress.h"
#include "gui/ValueText.h"
#include "job/Codes.h"
#include "job/SightedPoint.h"
#include "measure/Setup.h"
#include "run/FKB_Records.h"
#include "screens/Marks.h"

namespace FKB {
namespace {
using BoxC = GUI::MessageDialogC;
using MeasT = SDI::TPSMeasDataC;
enum { CTL_MeasStart = 1, CTL_Level = 5, ID_GivenByApp = 4, RESULT_TotalStation = 130 };
enum MessageT {
  MSG_TargetUsed = 6201,
  MSG_Leave = 6243,
  MSG_OtherPlace = 6254,
  MSG_FirstTolerance = 9204,
  MSG_TooManyTargets = 9214
};

}

MeasControllerC::MeasControllerC(SurveyModelC& model)
    : MeasuringT({.StopFirst = true}), m_model(model), m_walk(model.GetConfigModel().m_nMeasMethod) {
  QTN_ASSERT(ModelHandlerC::SetModel(&model));
  SetSurveyModel(&model);
  SetDistMandatory(false);
  QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null)));
}

void MeasControllerC::OnInitController() {
  auto dialog = std::make_unique<ABLEx::SurveyTabbedDialog>(FKB_APP_ID);
  m_dialog = dialog.get();
  QTN_ASSERT(ReplaceTabbedDialog(std::move(dialog)) && m_dialog->SetSurveyModel(&m_model));
  m_page = m_dialog->AddPage(std::make_unique<TargetPageDialogC>(m_model), Text(TT_FKB_TARGET));
  m_dialog->AddPage(MakeCodePage(m_model), Text(TT_FKB_CODE));
  m_onQuickCode.Attach(m_dialog->GetNotifySubject());
  m_onPoint.Attach(m_page->GetChoiceSubject());
  m_model.SetPointIdMode(ID_GivenByApp);
  m_errors.SetTiltQuestion(-1);
  GetMeasResults()->SetAveraging(false);  // each set stands by itself
  GetMeasResults()->SetHasStation(false);
  MeasuringT::OnInitController();
}

void MeasControllerC::OnControllerActivated() {
  m_hasMotors = TPI::HasMotors();
  m_errors.Activate();
  MeasuringT::OnControllerActivated();
  if (m_model.m_targets.empty()) {
    m_isLearning = true;
    ShowSight();
  } else {
    BeginSet(m_model.m_nFirstSet);
  }
}

void MeasControllerC::OnReturned() {  // to another target, or the same under another id
  if (!IsChoosing() && !IsDone()) {
    const TargetRowDataC& target = *m_model.m_targets[GetSight().Target];
    target.aim.Config.Activate();
    m_model.SetPointId(target.GetName(), false);
  } else if (const auto point = GetSighted(); IsChoosing() && point.IsValid()) {
    m_model.SetPointId(point->GetPointId(), false);
  }
  MeasuringT::OnReturned();
  UpdateDisplay(GetMeasState());  // the settings say whether there is a key to turn
  if (IsDone()) Finish();
}

// What was measured here is dropped with the screen, so it is dropped first: should that fail, the screen stays.
bool MeasControllerC::ConfirmClose(bool esc) {
  if (!esc || IsMeasuring()) return MeasuringT::ConfirmClose(esc);
  const bool addsSets = m_model.m_nFirstSet > 1;
  if (!m_hasStored) return !addsSets || m_model.DropAddedSets();
  if (!GUI::Ask(MSG_Leave, Text(addsSets ? M_FKB_LEAVE_FURTHER_SETS : M_FKB_LEAVE_MEASUREMENT))) return false;
  return addsSets ? m_model.DropAddedSets() : m_model.Restart();
}

void MeasControllerC::OnActiveControllerClosed(int id, int result) {
  MeasuringT::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return void(Close(result));
  if (id != CTL_Level) return;
  RemoveController(id);
  if (!IsDone()) BeginSight();
}

// ---- which sight comes next

// Where both faces of a target follow each other, it is complete before the next one is chosen.
bool MeasControllerC::IsChoosing() const {
  const TBLEx::SetOrderT order = m_model.GetConfigModel().m_nMeasMethod;
  const bool facesAreApart = order == TBLEx::SO_Forward || order == TBLEx::SO_ThereAndBack;
  return m_isLearning && (!m_walk.GetCurrent() || (facesAreApart && m_walk.GetIndex() == m_model.m_targets.size()));
}

bool MeasControllerC::IsDone() const { return !IsChoosing() && !m_walk.GetCurrent(); }

TBLEx::SightT MeasControllerC::GetSight() const {
  if (!IsChoosing()) return *m_walk.GetCurrent();
  TBLEx::SetWalkC next = m_walk;
  QTN_ASSERT(next.Append(m_model.m_targets.size()));
  return *next.GetCurrent();
}

void MeasControllerC::BeginSet(int number) {
  m_set = number;
  std::vector<size_t> targets;
  for (size_t i = 0; i < m_model.m_targets.size(); ++i)
    if (m_model.m_targets[i]->lastSet >= number) targets.push_back(i);
  m_walk = TBLEx::SetWalkC(m_model.GetConfigModel().m_nMeasMethod, targets);
  ShowSight();
}

void MeasControllerC::GoOn() {
  m_walk.Next();
  if (IsChoosing() || m_walk.GetCurrent()) return ShowSight();
  m_set < m_model.GetLastSet() ? BeginSet(m_set + 1) : Finish();
}

void MeasControllerC::ShowSight() {
  const TBLEx::SightT sight = GetSight();
  const size_t count = m_model.m_targets.size();
  const unsigned target = unsigned(sight.Target) + 1;
  m_dialog->SetTitle(m_isLearning
                         ? StringC::Formatted(L"%s %u", Text(T_FKB_TARGET), target)
                         : StringC::Formatted(L"%s %d/%d, %s %u/%u", Text(T_FKB_SET), m_set, m_model.GetLastSet(),
                                              Text(T_FKB_TARGET), target, unsigned(count)));
  m_page->SetMessageText(Text(sight.Face == 2 ? I_FKB_FACE_2 : I_FKB_FACE_1));
  if (IsChoosing()) {
    m_page->ShowChoice(count == 0, [this](const ODM::DbTechnicalPointRefC& point) {
      return ABL::IsBaseOfReceiver(point) || ODM::IsSightOfFreeStation(point) || IsUnderTripod(point);
    });
    ShowCode();
  } else {
    const TargetRowDataC& known = *m_model.m_targets[sight.Target];
    m_page->ShowTarget(known);
    if (m_model.GetPointId() != known.GetName()) m_model.ReleaseCode();
    m_model.ProposeCodeOf(known.sets.front().GetFirst()->GetResultTechPoint());
  }
  UpdateDisplay(GetMeasState());
  BeginSight();
}

void MeasControllerC::BeginSight() {
  const TBLEx::SightT sight = GetSight();
  if (!IsChoosing()) return StartKnownSight(*m_model.m_targets[sight.Target], sight.Face);
  const ODM::DbTechnicalPointRefC next = m_page->GetPoint();  // after the last mark: that one once more
  const bool turns =
      m_model.GetConfigModel().m_bAutoPosition && next.IsValid() && !m_model.HasTarget(next->GetPointId());
  if (m_model.m_targets.size() >= MAX_TARGETS)
    GUI::ShowMessage(BoxC::MT_Warning, MSG_TooManyTargets, Text(M_FKB_TOO_MANY_TARGETS));
  else if (!(turns && TurnToChosenPoint()) && m_hasMotors && TPI::Sensor()->GetFace() != sight.Face)
    StartMeas({TBL::STEP_ChangeFace});
}

void MeasControllerC::StartKnownSight(const TargetRowDataC& target, int face) {
  const bool measuresItself = m_model.GetConfigModel().m_bAutoSurvey &&
                              target.aim.Config.GetATRMode() != MeasT::AM_Off &&
                              !std::isnan(target.sets[0].mean[V_Dist]);
  TBLEx::SetTargetT aim = target.aim;
  aim.Id = target.GetName();
  TBLEx::StartSight(*this, aim, face, measuresItself ? TBLEx::SH_Measure : TBLEx::SH_Turn);
}

void MeasControllerC::OnF4Pressed() {
  if (!IsChoosing() || m_model.m_targets.size() < FEWEST_TARGETS || IsSightComing() || IsMeasuring()) return;
  m_page->UpdateData();
  m_isLearning = false;
  // A number that is entered after the last target is meant for all.
  if (const int sets = m_model.GetRunSettings().m_nNumberOfSets; sets != m_model.m_targets.back()->lastSet)
    for (const TargetT& target : m_model.m_targets) target->lastSet = sets;
  if (m_walk.GetCurrent()) return ShowSight();
  m_set < m_model.GetLastSet() ? BeginSet(m_set + 1) : Finish();
}

// Should the job not take the results, the measuring keys try again. What is open above, like the settings, would go
// with the screen.
void MeasControllerC::Finish() {
  if (IsMeasuring() || !IsActive()) return;
  if (!std::ranges::all_of(m_model.m_targets, [this](const TargetT& target) { return TakeMark(*target); })) return;
  const GUI::BusyC busy;
  if (!m_model.ProcessPointResults()) return;
  TBLEx::TurnToFace1();
  Close(GUI::EC_KEY_CONT);
}

// ---- keys

void MeasControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  m_keys.Layout(state);
  const bool isChoosing = m_page && state == TBL::SS_Ready && IsChoosing();
  if (isChoosing && m_model.m_targets.size() >= FEWEST_TARGETS)
    SetFunctionKey(GUI::FK4, Text(K_FKB_END_OF_TARGETS), this);
  else
    RemoveFunctionKey(GUI::FK4);
  if (isChoosing && CanTurnToPoints() && !m_model.GetConfigModel().m_bAutoPosition)
    SetFunctionKey(GUI::SHFK4, HostText(HOST_TurnTo), this);
  else
    RemoveFunctionKey(GUI::SHFK4);
  RefreshFunctionKeys();
}

bool MeasControllerC::IsInFace() {
  const int face = GetSight().Face;
  return TBLEx::IsInFace(*this, face, [face] { GUI::ShowInfo(Text(face == 2 ? I_FKB_FACE_2 : I_FKB_FACE_1)); });
}

bool MeasControllerC::IsReady() {
  if (IsSightComing() || !IsInFace()) return false;
  if (!IsChoosing()) return true;
  if (m_model.m_targets.size() >= MAX_TARGETS) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_TooManyTargets, Text(M_FKB_TOO_MANY_TARGETS));
    return false;
  }
  m_page->UpdateData();
  return TakeChosenPoint();
}

ODM::DbTechnicalPointRefC MeasControllerC::GetSighted() const {
  return m_isNextChosen ? m_sighted : m_page->GetPoint();
}

bool MeasControllerC::TakeChosenPoint() {
  const ODM::DbTechnicalPointRefC point = GetSighted();
  if (!point.IsValid()) {
    GUI::ShowHostMessage(MESSAGE_NoSuchPoint);
    m_page->FocusTarget();
    return false;
  }
  if (m_model.HasTarget(point->GetPointId())) {
    GUI::ShowMessage(BoxC::MT_Warning, MSG_TargetUsed, Text(M_FKB_TARGET_USED, point->GetPointId()));
    m_page->FocusTarget();
    return false;
  }
  m_model.SetPointId(point->GetPointId(), false);
  return true;
}

// After a turn that was stopped the telescope points anywhere.
bool MeasControllerC::IsAimedAt(const TBLEx::SetTargetT& aim) const {
  constexpr double near = 2 * ZETA::PI / 200;
  double hz = 0, v = 0;
  if (!m_hasMotors || std::isnan(aim.Hz) || !TPI::Sensor()->GetAngles(hz, v)) return true;
  TPI::SensorC::ConvertToFace(1, hz, v);
  return std::abs(MAT::AngleDifference(hz, aim.Hz)) < near && !(std::abs(v - aim.V) > near);
}

// They answer true also when nothing was started: the user has read why.
bool MeasControllerC::ExecuteAll() {
  if (IsDone()) {
    Finish();
    return true;
  }
  const TBLEx::SightT sight = GetSight();
  if (!IsChoosing() && !IsMeasuring() && !IsAimedAt(m_model.m_targets[sight.Target]->aim))
    StartKnownSight(*m_model.m_targets[sight.Target], sight.Face);
  else if (IsReady())
    NoteSight(StartMeas({TBL::STEP_Measure, TBL::STEP_NeedDistance, TBL::STEP_Record}));
  return true;
}
bool MeasControllerC::ExecuteStore() {
  if (IsDone())
    Finish();
  else if (IsReady())
    NoteSight(MeasuringT::ExecuteStore());
  return true;
}
bool MeasControllerC::StartDist() { return IsDone() || !IsInFace() || MeasuringT::StartDist(); }
void MeasControllerC::NoteSight(bool isStarted) {
  if (isStarted) m_sighted = m_page->GetPoint(), m_sightedConfig = m_model.GetMeasConfig();
}

// ---- a sight

TargetT MeasControllerC::MakeTarget() const {
  const ODM::DbTechnicalPointRefC point = GetSighted();
  const TargetT target = TargetRowDataC::Create();
  target->SetName(point->GetPointId());
  target->mark = point;
  target->SetTechPointSource(point);
  if (!target->TakeKnownPlace()) GUI::ShowMessage(BoxC::MT_Warning, 0, Text(M_FKB_NO_COORDINATES, target->GetName()));
  return target;
}

bool MeasControllerC::Store() {
  if (!m_isNextChosen) return TakeSight();
  const TPI::MeasConfigC next = m_model.GetMeasConfig();
  ABL::TakePole(*this, m_sightedConfig);
  const bool isTaken = TakeSight();
  ABL::TakePole(*this, next);
  return isTaken;
}

bool MeasControllerC::TakeSight() {
  if (IsDone()) return false;
  const TBLEx::SightT sight = GetSight();
  const bool isNew = sight.Target == m_model.m_targets.size();
  if (isNew && !TakeChosenPoint()) return false;
  const TargetRowDataC* known = isNew ? nullptr : m_model.m_targets[sight.Target].get();
  if (!IsWithinTolerances(known)) return false;
  const TargetT target = isNew ? MakeTarget() : m_model.m_targets[sight.Target];
  if (isNew && !TakeMark(*target)) return false;
  if (isNew) m_model.SetPointId(target->GetName(), false);
  if (!StoreSight(target)) return false;
  if (isNew) {
    target->aim = TBLEx::TakeTarget(*this);
    target->lastSet = m_model.GetRunSettings().m_nNumberOfSets;
    m_model.m_targets.push_back(target);
    QTN_ASSERT(m_walk.Append(sight.Target));
    UpdatePreliminaryStation();
  }
  m_hasStored = m_isStored = true;
  return true;
}

bool MeasControllerC::HasApplication() {
  if (m_model.m_refAppl.IsValid()) return true;
  SDI::VersionC version;
  QTN_ASSERT(ABL::AppConfigModelC::ReadAppVersion(FKB_APP_ID, version));
  m_model.m_refAppl =
      CreateApplication(L"FreeStationRounds", ODM::DbApplicationC::AK_TPS, FKB_APP_ID, int(version.GetNumber()));
  return m_model.m_refAppl.IsValid();
}

bool MeasControllerC::TakeMark(TargetRowDataC& target) {
  constexpr double same = 0.001, site = 100;  // two jobs may both number their marks from 1
  ODM::DbDatabaseC* job = m_model.m_oMeasJobHelper.GetDatabase();
  const ODM::DbTechnicalPointRefC mark = target.mark.Find();
  if (!mark.IsValid() || mark->GetDatabase() == job) return true;
  ODM::DbTechnicalPointRefC own = target.GetTechPointSource();  // since the first sight
  target.SetTechPointSource(mark);
  if (!target.TakeKnownPlace()) return true;
  if (!HasApplication()) return false;
  const ABL::GivenPointS given{mark->GetDatabase()->GetInfo().GetJobName(), mark->GetPointId(),
                               target.GetControlPoint(), m_model.m_refAppl};
  if (!own.IsValid() || own == mark) own = ABL::FindGiven(*job, given);
  if (own.IsNull()) own = job->FindTechnicalPoint(given.id, SDI::PositionC::CCF_Control);
  const bool isInDoubt = own.IsValid() && ABL::IsInDoubt(own, given);
  const double away = isInDoubt ? TBL::STP::SetupHelperC::GetDistance(own->GetPosition(), given.place) : 0;
  if (away > site) own = {};
  const bool isAsked = away > same && own.IsValid();
  const int answer = isAsked ? GUI::ShowHostText(MSG_OtherPlace, Text(M_FKB_OTHER_PLACE, given.id,
                                                                      job->GetInfo().GetJobName(), given.giver))
                             : BoxC::MBR_Yes;
  const auto put = [&] {
    if (isAsked || own.IsNull() || !ABL::IsKept(own, given)) own = ABL::PutGiven(*job, given, own);
    if (own->GetApplication() == given.run) own->SetTime(BSS::ClockC::Instance().Now());
    return true;
  };
  if (answer == BoxC::MBR_No)
    target.mark = own;
  else if (answer != BoxC::MBR_Yes || !ABL::CorrectPoints(job, put))
    return false;
  target.SetTechPointSource(own);
  target.SetName(own->GetPointId());
  return target.TakeKnownPlace();
}

bool MeasControllerC::StoreSight(const TargetT& target) {
  if (!HasApplication()) return false;
  GetMeasResults()->SetApplication(m_model.m_refAppl);
  ABLEx::StoreStepsT steps;
  steps.ResultKind = RESULT_TotalStation;
  steps.Dialog = m_dialog;
  steps.Prepared = [this](ABL::MeasResultsC&) {
    SDI::PositionC position = m_model.GetPosition();  // by the old station: it counts when the new one is accepted
    position.SetCoordinateClass(SDI::PositionC::CC_Null);
    m_model.SetPosition(position);
    return true;
  };
  steps.Write = [&](ABL::MeasResultsC& results) {
    WriteIsCompleted(m_model.m_refAppl, false);
    const ODM::DbTPSMeasurementRefC sight = results.GetMeasRef();
    m_model.TakeSight(*target, m_set, sight);
    return true;
  };
  const std::vector<SetS> before = target->sets;
  SetUnattended(true);  // the same id again and again is what this app is for
  const bool isStored = TBLEx::StorePoint(*this, steps);
  SetUnattended(false);
  if (!isStored) target->sets = before;
  return isStored;
}

// Against the other face of this set, else against the same face of the last set that is still used.
bool MeasControllerC::IsWithinTolerances(const TargetRowDataC* target) const {
  const ConfigModelC& config = m_model.GetConfigModel();
  if (!config.m_bUseTolerances || !target || target->sets.empty()) return true;
  MeasT now = m_model.GetMeasData();
  const bool isFace2 = now.GetFaceKind() == MeasT::FK_Face2;
  const SetS* set = target->FindSet(m_set);
  const bool isPair = set && set->IsMeasured();
  if (!isPair) {
    const auto last = std::find_if(target->sets.rbegin(), target->sets.rend(), [](const SetS& s) { return s.isUsed; });
    if (last == target->sets.rend()) return true;
    set = &*last;
  }
  const ODM::DbTPSMeasurementRefC& record = isPair == isFace2 ? set->face1 : set->face2;
  if (!record.IsValid()) return true;
  MeasT before = record->GetMeasData();
  for (MeasT* sight : {&now, &before}) MAT::ConvertToFace1(*sight);

  const bool haveDistances = now.IsSlopeDistValid() && before.IsSlopeDistValid();
  const std::tuple<TextTokenT, TextTokenT, double, double, int> checks[] = {
      {M_FKB_HZ_FACES, M_FKB_HZ_SETS, MAT::AngleDifference(now.GetHzAngle(), before.GetHzAngle()),
       config.m_dHzTolerance, GUI::ComboLineCtrlC::IC_Angle},
      {M_FKB_V_FACES, M_FKB_V_SETS, now.GetVAngle() - before.GetVAngle(), config.m_dVTolerance,
       GUI::ComboLineCtrlC::IC_Angle},
      {M_FKB_DISTANCE_FACES, M_FKB_DISTANCE_SETS, haveDistances ? now.GetSlopeDist() - before.GetSlopeDist() : 0,
       config.m_dDistanceTolerance, GUI::ComboLineCtrlC::IC_Distance}};
  const int message = MSG_FirstTolerance + (isPair ? 0 : VALUE_COUNT);
  for (const int value : {V_Dist, V_Hz, V_Vertical}) {
    const auto& [faces, sets, difference, tolerance, kind] = checks[value];
    if (std::abs(difference) > tolerance &&
        !GUI::Ask(message + value,
                  Text(isPair ? faces : sets, GUI::Value2String(std::abs(difference), kind, true),
                       GUI::Value2String(tolerance, kind, true)),
                  BoxC::MT_Warning))
      return false;
  }
  return true;
}

void MeasControllerC::OnTargetPointMeasFinished(int result) {
  MeasuringT::OnTargetPointMeasFinished(result);
  m_sighted = {};
  if (std::exchange(m_isNextChosen, false) && !m_isStored && IsChoosing()) ShowCode();
  if (std::exchange(m_isStored, false))
    GoOn();
  else if (auto level = m_errors.CreateLevelController())
    QTN_ASSERT(AddController(CTL_Level, std::move(level)) && SetActiveController(CTL_Level));
}

// Of the chosen point, as the measuring job has it.
void MeasControllerC::ShowCode() {
  const ODM::DbTechnicalPointRefC point = m_page->GetPoint();
  if (!point.IsValid()) return;
  if (m_model.GetPointId() != point->GetPointId()) m_model.ReleaseCode();
  m_model.SetPointId(point->GetPointId(), false);
  ODM::DbDatabaseC* job = m_model.m_oMeasJobHelper.GetDatabase();
  m_model.ProposeCodeOf(
      point->GetDatabase() == job ? point : job->FindTechnicalPoint(point->GetPointId(), SDI::PositionC::CCF_Control));
}

// ---- the station so far

void MeasControllerC::UpdatePreliminaryStation() {
  if (m_model.m_targets.size() < FEWEST_TARGETS) return;
  for (const TargetT& target : m_model.m_targets) m_model.Evaluate(*target, false);
  m_model.Calculate(m_preliminary);
}

bool MeasControllerC::IsUnderTripod(const ODM::DbTechnicalPointRefC& point) const {
  constexpr double near = 1;
  SDI::PositionC place = point.IsValid() ? point->GetPosition() : SDI::PositionC();
  if (!m_preliminary.Results()->IsPositionValid() || !WZD::ResectionTarget::ConvertToLocalGrid(place) ||
      place.GetNumOfDimensions() < 2)
    return false;
  const SDI::PositionC& station = m_preliminary.GetSetupComputed().GetStationPosition();
  return MAT::GetPlanDistance(place, station) < near;
}

bool MeasControllerC::CanTurnToPoints() const { return m_hasMotors && m_preliminary.Results()->IsPositionValid(); }

bool MeasControllerC::TurnToChosenPoint() {
  const ODM::DbTechnicalPointRefC point = m_page->GetPoint();
  if (!IsChoosing() || !CanTurnToPoints() || IsMeasuring() || !point.IsValid() || IsUnderTripod(point)) return false;
  SDI::PositionC position = point->GetPosition();
  TBLEx::SetTargetT aim{.Id = point->GetPointId(), .Config = m_model.GetMeasConfig()};
  return WZD::ResectionTarget::ConvertToLocalGrid(position) &&
         TBLEx::DirectionToPoint(position, aim.Config.GetReflectorHeight(), m_preliminary.GetSetupComputed(), aim.Hz,
                                 aim.V) &&
         TBLEx::StartSight(*this, aim, GetSight().Face, TBLEx::SH_Turn) == TBLEx::SS_Started;
}

void MeasControllerC::TurnOrTell() {
  if (TurnToChosenPoint() || !CanTurnToPoints()) return;
  if (const auto point = m_page->GetPoint(); point.IsValid() && point->GetPosition().GetNumOfDimensions() < 2)
    GUI::ShowHostMessage(MESSAGE_NoPlanCoordinates);
}

void MeasControllerC::OnPointChosen(int event, int) {
  if (event != GUI::CE_SelectionChanged && event != GUI::CE_EditEnd) return;
  m_isNextChosen = m_sighted.IsValid();
  if (m_isNextChosen) return;  // id and code are those of the sight that is under way
  ShowCode();
  if (m_model.GetConfigModel().m_bAutoPosition) TurnOrTell();
}
}
