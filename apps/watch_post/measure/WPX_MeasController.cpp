#include "measure/WPX_MeasController.h"

#include "WPX_Texts.h"
#include "app/SystemState.h"
#include "base/Cpi.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "brannlib/survey/instrument/TBLEx_Direction.h"
#include "brannlib/survey/instrument/TBLEx_SetTarget.h"
#include "brannlib/survey/instrument/TBLEx_SetWalk.h"
#include "geometry/Mat.h"
#include "gui/Message.h"
#include "job/Points.h"
#include "measure/WPX_MeasPages.h"

namespace WPX {
namespace {
enum { CTL_MeasStart = 1, CTL_Level = 3, DLG_Averaging = 4 };
constexpr int MSG_Stop = 8001, RETRIES = 2;

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }

// Where a height is missing, the telescope looks for a prism as high as it saw it last. NaN: it never did.
double GetLastZenith(const Position& position) {
  if (!position.Point.IsValid()) return NAN;
  auto points = position.Point->GetAbstractPoint()->GetTechnicalPoints().Select();
  for (bool more = points.Last(); more; more = points.Previous()) {
    const auto measurement = ODMEx::FindMeasurement(points.GetCurrent());
    if (measurement.IsNull() || !measurement->GetMeasData().IsVerticalAngleValid()) continue;
    TPI::MeasDataC sight(measurement->GetMeasData());
    MAT::ConvertToFace1(sight);
    return sight.GetVAngle();
  }
  return NAN;
}

bool IsInstrumentFault(int error) {
  return error == TPI::ME_AngleGeneral || error == TPI::ME_InclineOutOfRange || error == TPI::ME_InclineMeasFail ||
         error == TPI::ME_MOTSideCoverError;
}

// Somebody may survey with satellites meanwhile: the total station stands there all the same.
bool IsReady() {
  const bool isActive = ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps);
  return isActive ? TBL::MeasurementC::CheckSensor(false) : TPI::Sensor()->IsConnected();
}

void SetNarrowField(bool narrow) {
  TPI::PrismSearchConfigC search;
  if (!search.Get() || search.IsATRFovReductionEnabled() == narrow) return;
  search.EnableATRFovReduction(narrow);
  search.Activate();
}
}

MeasurementEngineI::~MeasurementEngineI() = default;
RunReporterI::~RunReporterI() = default;

MeasController::MeasController(std::shared_ptr<PositionSet> set, AppModel& model, const RunS& run)
    : m_set(std::move(set)), m_appModel(&model), m_run(run), m_keys(*this, *this, {.AveragingDialog = DLG_Averaging}) {
  SetTextApplId(WPX_APP_ID);
  SetSurveyModel(new TBL::SurveyModelC);
  m_onPatience.Attach(m_patience.GetSubject());
  if (run.ChecksFirst) QTN_ASSERT(AddGuardController(CTL_MeasStart, CreateMeasStartController()));
}
MeasController::~MeasController() = default;

// ---- Life

void MeasController::OnInitController() {
  GetTabbedDialog()->AddPage(std::make_unique<MeasPage>(*this), HostText(HOST_Survey));
  GetMeasResults()->SetAveraging(false);
  SetUnattended(true);
  AddActivateListener(m_sights);
  TabbedControllerC::OnInitController();
}

void MeasController::OnControllerActivated() {
  if (GetReporter()) GetReporter()->OnRunBegins(*this, *m_set);
  ActivateMeasurement();
  m_errors.Activate();
  OrderPositions();
  UpdateView();
  TabbedControllerC::OnControllerActivated();
  ShowKeys();
  if (m_run.StartNow)
    Start();
  else if (!m_run.ChecksFirst)
    SetState(S_Paused);  // it goes on between two cycles
  else
    m_events.Notify(EE_State, m_state);
}

void MeasController::OnControllerClosed(int result) {
  m_errors.Deactivate();
  DeactivateMeasurement(result);
  m_sights.OnDeactivated();
  m_schedulerLock.reset();
  m_unattended.reset();
  if (GetReporter()) GetReporter()->OnRunEnds(*this);
  TabbedControllerC::OnControllerClosed(result);
}

void MeasController::OnActiveDialogClosed(int id, int result) {
  if (!m_keys.OnDialogClosed(id, result)) TabbedControllerC::OnActiveDialogClosed(id, result);
}

void MeasController::OnActiveControllerClosed(int id, int result) {
  TabbedControllerC::OnActiveControllerClosed(id, result);
  RemoveController(id);
  if (id == CTL_Level && m_isSetOpen) Resume();  // else the next cycle was due meanwhile
}

bool MeasController::ConfirmClose(bool) {
  if (IsOn(m_state) && !Ask()) return false;
  Stop();
  return true;
}

// No answer stops nothing.
bool MeasController::Ask() {
  constexpr int secondsToAnswer = 5;
  using BoxT = GUI::MessageDialogC;
  return GUI::ShowMessage(BoxT::MT_Question, MSG_Stop, Text(M_WPX_CONFIRM_STOP_MONITORING),
                          BoxT::MBR_Yes | BoxT::MBR_No, -1, secondsToAnswer) == BoxT::MBR_Yes;
}

// ---- Keys

void MeasController::ShowKeys() {
  if (m_state == S_WaitingUser) {
    m_keys.Layout(GetMeasState());
  } else {
    const bool isOn = m_state == S_Measuring || m_state == S_Paused;
    SetFunctionKey(GUI::FK1, HostText(isOn ? HOST_Stop : HOST_Start), this);
    if (isOn)
      SetFunctionKey(GUI::FK2, HostText(m_state == S_Paused ? HOST_Resume : HOST_Pause), this);
    else
      RemoveFunctionKey(GUI::FK2);
    RemoveFunctionKey(GUI::FK3);
  }
  if (m_isSetOpen && m_order.size() > 1)
    SetFunctionKey(GUI::FK5, Text(K_WPX_SKIP), this);
  else
    RemoveFunctionKey(GUI::FK5);
  RefreshFunctionKeys();
}

void MeasController::UpdateDisplay(TBL::SurveyStateT) { ShowKeys(); }

void MeasController::OnF1Pressed() {
  if (m_state == S_WaitingUser) return m_keys.PressF1();
  if (m_state != S_Measuring && m_state != S_Paused) {
    if (CheckSensor(true)) Start();
  } else if (Ask()) {
    Stop();
  }
}

void MeasController::OnF2Pressed() {
  if (m_state == S_WaitingUser)
    m_keys.PressF2();
  else if (m_state == S_Measuring)
    Pause();
  else if (m_state == S_Paused && CheckSensor(true))
    Resume();
}

void MeasController::OnF3Pressed() {
  if (m_state == S_WaitingUser) m_keys.PressF3();
}
void MeasController::OnF5Pressed() { SkipPosition(); }

// ---- The engine

void MeasController::SetState(StateT state) {
  const std::shared_ptr<void> former = std::move(m_schedulerLock);  // ends behind the notice: the state is known then
  // Not while it waits for the user, who may not come: the next cycle that is due ends that.
  if (state == S_Measuring) m_schedulerLock = former ? former : m_appModel->GetScheduler().Lock();
  if (IsOn(state) && !m_unattended) m_unattended.emplace();
  if (!IsOn(state)) m_unattended.reset();
  if (state == S_WaitingUser)
    m_errors.Deactivate();
  else if (m_state == S_WaitingUser)
    m_errors.Activate();
  SetUnattended(state != S_WaitingUser);
  m_state = state;
  if (GetReporter()) GetReporter()->OnMeasuringState(state);
  m_events.Notify(EE_State, state);
  ShowKeys();
}

void MeasController::Start() {
  Log().Write(LOG::Info, "Start '%s' (%d)", m_set->Name, m_state);
  SetState(S_Measuring);
  StopThen([this] {
    m_index = 0;
    m_retries = 0;
    m_isInstrumentLost = true;  // until it aims at a prism
    OrderPositions();
    for (const PositionPtr& position : m_order) position->Measured = false;
    m_isSetOpen = true;
    ShowKeys();
    m_events.Notify(EE_BeginSet, m_set->CycleCount + 1);
    OnBeginSet();
    MeasureCurrent();
  });
}

void MeasController::StopThen(std::function<void()> next) {
  if (std::exchange(m_afterStop, std::move(next))) return;
  if (IsMeasuring())
    StopMeas();
  else
    std::exchange(m_afterStop, nullptr)();
}

void MeasController::Stop() {
  m_isSetOpen = false;
  if (m_state != S_Stoped) SetState(S_Stoped);
  StopThen([this] {
    m_sights.End();
    UpdateView();
  });
}

void MeasController::Pause() {
  if (m_state != S_Measuring && m_state != S_WaitingUser) return;
  SetState(S_Paused);
  StopThen([this] { m_sights.End(); });
}

void MeasController::Resume() {
  if (m_state != S_Paused) return;
  if (!m_isSetOpen) return Start();
  SetState(S_Measuring);
  StopThen([this] { MeasureCurrent(); });
}

void MeasController::SkipPosition() {
  if (!m_isSetOpen) return;
  if (m_state != S_Measuring) SetState(S_Measuring);
  StopThen([this] { MeasureNext(); });
}

void MeasController::FinishSet() {
  if (m_state != S_WaitingUser) return;
  SetState(S_Measuring);
  StopThen([this] { CompleteSet(); });
}

void MeasController::StopAndClose(int exitCode) {
  Stop();
  StopThen([this, exitCode] { Close(exitCode); });
}

// ---- Where to aim

GMPEx::Point MeasController::GetAim(const Position& position) const {
  return m_set->PositToLast ? position.GetLastPlace() : position.Design;
}

bool MeasController::GetDirection(const Position& position, double& hz, double& v) const {
  if (!TBLEx::DirectionToPoint(GMP::ToPosition(GetAim(position).ToGMP()), position.MeasConfig.GetReflectorHeight(), hz,
                               v))
    return false;
  if (std::isnan(v)) v = GetLastZenith(position);
  return true;
}

void MeasController::OrderPositions() {
  std::vector<TBLEx::AimT> aims;
  double from = GMP::NaN();
  for (const PositionPtr& position : m_set->Positions) {
    TBLEx::AimT aim{GMP::NaN(), GMP::NaN()};
    if (!GetDirection(*position, aim.Hz, aim.V)) aim = {GMP::NaN(), GMP::NaN()};
    if (position->IsMaster) from = aim.Hz;  // its shift counts for all others
    aims.push_back(aim);
  }
  m_order.clear();
  for (const size_t i : TBLEx::OrderClockwise(aims, from)) m_order.push_back(m_set->Positions[i]);
}

PositionPtr MeasController::GetCurrent() const { return m_index < m_order.size() ? m_order[m_index] : nullptr; }
PositionPtr MeasController::GetNext() const { return GetCurrent() || m_order.empty() ? GetCurrent() : m_order.front(); }

StringC MeasController::GetProgress() const {
  return Text(T_WPX_MEAS_FORMAT, std::min(m_index + 1, m_order.size()), m_order.size());
}

int MeasController::GetCycle() const { return m_isSetOpen ? m_set->CycleCount + 1 : std::max(m_set->CycleCount, 1); }

std::span<const PositionPtr> MeasController::GetRemaining() const {
  return std::span(m_order).subspan(std::min(m_index + 1, m_order.size()));
}

bool MeasController::IsByHand() const {
  return GetCurrent() && GetCurrent()->MeasConfig.GetATRMode() == TPI::MeasDataC::AM_Off;
}

// ---- One position after the other

void MeasController::MeasureCurrent() {
  m_sights.Begin([this] { StartSight(); });
}

void MeasController::StartSight() {
  // It knows no directions then either, and each prism would count as one that cannot be seen.
  if (GetCurrent() && !IsReady()) return OnInstrumentLost(TPI::ME_AbortedOrOccupied);
  double hz = 0, v = 0;
  for (; m_index < m_order.size() && !GetDirection(*m_order[m_index], hz, v); ++m_index) {
    Log().Write(LOG::Warning, "No direction to '%s'", m_order[m_index]->Name);
    OnPositionMeasError(*m_order[m_index], TPI::ME_Unknown);
  }
  UpdateView();
  if (m_index >= m_order.size()) return CompleteSet();

  const Position& position = *m_order[m_index];
  SetNarrowField(position.AtrFovReduct);
  const auto how = IsByHand() ? TBLEx::SH_Turn : m_set->UseTwoFaces ? TBLEx::SH_BothFaces : TBLEx::SH_Measure;
  const TBLEx::SetTargetT target{.Id = position.Name, .Config = GetMeasConfig(position), .Hz = hz, .V = v};
  // One face alone is always the same: in the other one the instrument's own errors would look like a movement.
  const int face = m_set->UseTwoFaces ? TPI::Sensor()->GetFace() : 1;
  m_isInstrumentLost = m_isStoreFault = m_isSearched = false;
  const auto start = TBLEx::StartSight(*this, target, face, how, true);
  if (start == TBLEx::SS_ByHand) return WaitForUser();
  if (start != TBLEx::SS_Started) OnInstrumentLost(TPI::ME_AbortedOrOccupied);
}

void MeasController::WaitForUser() {
  FinishMeas();
  SetState(S_WaitingUser);
  m_sights.End();  // he may measure something else first
  UpdateView();
  GUI::ShowInfo(Text(M_WPX_MANUAL_MEASURE));
}

void MeasController::OnInstrumentLost(int error) {
  Log().Write(LOG::Error, "The instrument is not ready for '%s': %d", GetCurrent()->Name, error);
  OnPositionMeasError(*GetCurrent(), error);
  m_isInstrumentLost = true;
  CompleteSet();
}

void MeasController::MeasureNext() {
  m_retries = 0;
  ++m_index;
  MeasureCurrent();
}

void MeasController::CompleteSet() {
  m_isSetOpen = false;
  m_sights.End();
  OnSetCompleted();
  UpdateView();
}

void MeasController::OnTargetPointMeasFinished(int result) {
  // While he goes on to the second face the first one is held.
  if (result == TBL::MR_Ok || m_state != S_WaitingUser) MeasurementC::OnTargetPointMeasFinished(result);
  if (result == TBL::MR_Aborted && m_afterStop) return std::exchange(m_afterStop, nullptr)();
  if (!m_isSetOpen || m_afterStop || !GetCurrent()) return;
  if (m_state == S_WaitingUser) {
    if (result != TBL::MR_Ok || !GetCurrent()->Measured) return;  // a distance alone, or he tries again
    SetState(S_Measuring);
    MeasureNext();
  } else if (m_state == S_Measuring) {
    if (result != TBL::MR_Ok) return OnFailure();
    IsByHand() ? WaitForUser() : MeasureNext();
  }
}

// The user wants a search, and looks himself whether it has found the right prism. Another one while the run waits
// changes nothing.
void MeasController::OnDistMeasMethodEvent(int event, int operation) {
  constexpr int search = 3, patience = 60'000;
  if (m_state == S_Measuring && operation == search && event != ABL::OE_Success) m_isSearched = event == ABL::OE_Start;
  m_patience.Start(patience, false);
}

// He has gone, and the run goes on without this prism.
void MeasController::OnNobodyMeasured(int, int) {
  if (m_state != S_WaitingUser || !std::exchange(m_isSearched, false)) return;
  SetState(S_Measuring);
  StopThen([this] { OnFailure(); });
}

// Who works with another app above is not asked. The prism is tried again all the same.
int MeasController::GetMessageTime() const {
  if (!m_set->ShowMeasErrors || !IsActive()) return 0;
  return m_set->MeasErrorTimeout > 0 ? m_set->MeasErrorTimeout : -1;
}

int MeasController::ErrorHandlerC::HandleMeasError(int error, int source, int detail) {
  SetMessageTime(m_run.GetMessageTime());
  SetTiltQuestion(m_run.GetMessageTime());
  return TBLEx::MeasErrorHandlerC::HandleMeasError(error, source, detail);
}

void MeasController::OnFailure() {
  const Position& position = *GetCurrent();
  const int error = m_errors.TakeLastError();
  Log().Write(LOG::Detail, "'%s' failed: %d, try %d", position.Name, error, m_retries + 1);
  if (auto level = m_errors.CreateLevelController()) {
    m_retries = 0;
    Pause();
    QTN_ASSERT(AddController(CTL_Level, std::move(level)) && SetActiveController(CTL_Level, true));
    return;
  }
  if (IsInstrumentFault(error) && m_retries >= RETRIES) return OnInstrumentLost(error);
  if (!m_isStoreFault && m_errors.IsRepeatWanted() && m_retries < RETRIES) {
    ++m_retries;
    return MeasureCurrent();
  }
  if (m_isSearched) return WaitForUser();
  GUI::ShowInfo(m_isStoreFault ? Text(M_WPX_UNHANDLING_ERROR) : Text(I_WPX_PT_IGNORED, position.Name));
  OnPositionMeasError(position, error);
  MeasureNext();
}

// By hand each face is a sight of its own. True: nothing is missing.
bool MeasController::TakeFace() {
  const int face = GetSurveyModel()->GetMeasData().GetFaceKind();
  if (m_state != S_WaitingUser || !m_set->UseTwoFaces || face == TPI::MeasDataC::FK_Mean) return true;
  if (IsFirstFaceMeasured() && face != m_firstFace) return HandleSecondFaceMeas() && CreateTwoFaceAverageResult(true);
  m_firstFace = face;
  if (HandleFirstFaceMeas(true)) GUI::ShowInfo(Text(L_SECOND_FACE));
  TPI::Sensor()->ResetDistance();
  return false;
}

bool MeasController::Store() {
  const PositionPtr position = GetCurrent();
  if (!m_isSetOpen || !position) return false;
  if (!ValidateMeasData()) {
    if (m_state == S_WaitingUser) GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (!TakeFace()) return false;
  SetUnattended(true);  // the same ids again and again are what this app is for
  m_isStoreFault = !OnPositionMeas(position, GMPEx::Point(GetSurveyModel()->GetPosition()));
  SetUnattended(m_state != S_WaitingUser);
  if (m_isStoreFault) return false;
  position->Measured = true;
  if (GetMeasState() != TBL::SS_Tracking) TPI::Sensor()->ResetDistance();
  FinishMeas();
  m_events.Notify(EE_Stored, int(m_index));
  return true;
}

void MeasController::Report(const Position& position, int status) const {
  if (!GetReporter()) return;
  PositionMeasReport report{.Name = position.Name, .Status = status};
  CPI::Sensor()->GetSerialNumber(report.Instrument);
  if (status == MS_Measured || status == MS_Blunder) {
    const TPI::MeasDataC& sight = GetSurveyModel()->GetMeasData();
    report.Place = GMPEx::Point(GetSurveyModel()->GetPosition());
    report.Hz = sight.GetHzAngle();
    report.V = sight.GetVAngle();
    report.SlopeDist = sight.GetSlopeDist();
  }
  GetReporter()->OnPositionMeas(report);
}

void MeasController::UpdateView() { GetTabbedDialog()->RefreshControls(); }
}
