#include "TblEngine.h"

#include "Texts.h"
#include "app/CoveredApps.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/ValueText.h"
#include "measure/MeasError.h"

namespace TBL {
namespace {
using TPI::InstrumentC;
using TPI::MeasDataC;
enum OperationT { OP_Distance = 1, OP_FineAiming = 2, OP_Search = 3 };
constexpr int MOST_REPEATS = 50;  // of one step; a handler that always says "again" must not hold the list for ever
constexpr double BY_HAND_SECONDS = 60;  // for the user to turn an instrument without motors
constexpr double NEAR_ENOUGH = 1.5 * SIM::GON;
constexpr double SAME_SIGHT = 0.02 * SIM::GON;  // a hand on the instrument
constexpr double SAME_PLACE = 0.05;             // metres: a pole held by hand, followed by the telescope
constexpr int POLL_MS = 100;
constexpr double LONGEST_DISTANCE = 5;  // seconds until one comes, while distances keep coming

int SourceOf(int error) {
  if (error >= TPI::ME_AngleGeneral && error <= TPI::ME_InclineMeasFail) return ES_Angles;
  if (error == TPI::ME_LossOfLock || error == TPI::ME_LockedInAfterLossOfLock || error == TPI::ME_LockingIn)
    return ES_Lock;
  if (error >= TPI::ME_MOTPositGeneral && error <= TPI::ME_MotorStopReached) return ES_Positioning;
  if (error >= TPI::ME_ATRGeneral && error <= TPI::ME_ATRAccuracyExceeded) return ES_Aiming;
  return error == TPI::ME_ATRBackgroundTooBright ? ES_Aiming : ES_Distance;
}
StringC WhyNoDistance(int error) {
  const bool toSurface = InstrumentC::Instance().InForce().config.GetEDMKind() == MeasDataC::EK_RL;
  switch (error) {
    case TPI::ME_EDMSignalTooWeak:
    case TPI::ME_ATRNoPrismFoundSmallRange:
    case TPI::ME_LossOfLock:
      return Text(toSurface ? T_NoSurfaceInSight : T_NoPrismInSight);
    case TPI::ME_InclineOutOfRange:
      return Text(T_NotLevel);
    case TPI::ME_EDMMultiTarget:
      return GUI::GetHostMessage(MESSAGE_SeveralTargets, 0);
    case TPI::ME_EDMDistRangeExceeded:
      return GUI::GetHostMessage(MESSAGE_TargetTooFar, 0);
    case TPI::ME_EDMDistanceTooShort:
      return GUI::GetHostMessage(MESSAGE_TargetTooClose, 0);
    default:
      return Text(T_NoDistance);
  }
}
}

MeasurementC::EngineC::EngineC(MeasurementC& self) : m_self(&self) { m_onPoll.Attach(m_poll.GetSubject()); }

void MeasurementC::EngineC::Shutdown() {
  m_self = nullptr;
  Stop(false);
  m_active = false;
  Leave();
}

// ---- the stack of measuring bases

void MeasurementC::EngineC::TakeInstrument() {
  if (!m_self) return;
  InstrumentC& instrument = InstrumentC::Instance();
  m_onConfig.Attach(instrument.GetSubject(TPI::SensorC::SU_Settings));
  m_onReset.Attach(instrument.GetResetSubject());
  m_onLock.Attach(instrument.GetLockSubject());
  if (m_model) {
    m_onReflector.Attach(m_model->GetReflectorSubject());
    OnConfig(0, 0);
    if (SIM::Scene().hasTps) m_model->OnSetup(0, 0);
  }
  if (m_state == SS_Ready) return;
  instrument.IsTracking() ? TakeOverTracking() : SetState(SS_Ready);
}

void MeasurementC::EngineC::LeaveInstrument() {
  m_onConfig.Detach();
  m_onReset.Detach();
  m_onLock.Detach();
  m_onReflector.Detach();
  // A list of steps gets its distances beneath. A mean that nobody takes would only keep the instrument.
  if (m_run) return;
  if (m_state == SS_Averaging)
    StopContinuous();
  else if (m_state != SS_Ready)
    LeaveTracking();
  LeaveSettings();
}

bool MeasurementC::EngineC::HoldsJob() const { return m_run && m_run->StoresPoint(); }

void MeasurementC::EngineC::OnConfig(int, int) {
  TPI::MeasConfigC config;
  config.Get();
  if (m_model && !(config == m_model->GetMeasConfig())) m_model->SetMeasConfig(config, false, false);
}

void MeasurementC::EngineC::DropDistance() {
  m_taken = InstrumentC::Instance().GetLastHandle();
  DropSight();
  if (!m_model || !m_model->HasMeasData()) return;
  MeasDataC data = m_model->GetMeasData();
  data.SetValidFlags(data.GetValidFlags() & (MeasDataC::V_HzAngle | MeasDataC::V_VAngle));
  m_model->SetMeasData(data);
  m_model->SetPosition({});
  m_model->Notify(ABL::SE_MeasData, m_taken);
  m_model->GetPositionSubject().Notify(ABL::SE_MeasPosition, m_taken);
}

// The survey in front hears of every distance that is used up, one beneath it only of those that its own app uses.
bool MeasurementC::EngineC::HearResets(const std::function<void()>& during) {
  const auto keep = shared_from_this();
  const unsigned id = m_run ? m_run->id : 0;
  const bool isBeneath = !m_onReset.IsAttached();
  if (isBeneath) m_onReset.Attach(InstrumentC::Instance().GetResetSubject());
  during();
  if (isBeneath && !IsTop()) m_onReset.Detach();
  return IsRunning(id);
}

void MeasurementC::EngineC::OnLock(int error, int) {
  Tell(error == TPI::ME_LossOfLock ? ABL::OE_Fail : ABL::OE_Success, OP_Search);
}

// ---- beneath another app

void MeasurementC::EngineC::ListenToScreen() {
  GUI::ControllerC* screen = GetController();
  if (screen && !std::exchange(m_isListening, true)) screen->AddActivateListener(*this);
}

// The app in front may want another reflector height or distance mode. What is being measured keeps its own.
void MeasurementC::EngineC::OnDeactivated() {
  if (!IsUnattended() && (m_run || m_state == SS_Averaging)) m_beneath.emplace();
}
void MeasurementC::EngineC::OnActivated() { m_beneath.reset(); }
void MeasurementC::EngineC::LeaveSettings() {
  if (!m_run && m_state != SS_Averaging) m_beneath.reset();
}

// ---- keys

void MeasurementC::EngineC::OnF1Pressed() {
  if (!m_self) return;
  if (m_state == SS_Tracking)
    m_self->ExecuteStore();
  else if (m_state == SS_Averaging)
    m_self->StopMeas();
  else
    m_self->ExecuteAll();
}
void MeasurementC::EngineC::OnF2Pressed() {
  if (!m_self) return;
  if (m_state == SS_Tracking)
    m_self->StopMeas();
  else if (m_state == SS_Averaging)
    m_self->RestartAveraging();
  else
    m_self->StartDist();
}
void MeasurementC::EngineC::OnF3Pressed() {
  if (m_self) m_self->ExecuteStore();
}
void MeasurementC::EngineC::OnSHF2Pressed() {
  if (m_self && !m_self->IsSightComing() && !m_self->IsMeasuring()) ChangeSystem(GetController());
}
void MeasurementC::EngineC::OnSHF5Pressed() {
  if (m_self && m_self->TogglePointIdMode()) m_self->UpdateDisplay(m_state);
}

// ---- lists of steps

TPI::InstrumentC::DoneT MeasurementC::EngineC::Guarded(std::function<void(int)> done) {
  return [self = weak_from_this(), id = m_runs, done = std::move(done)](int error) {
    const auto engine = self.lock();
    if (engine && engine->IsRunning(id)) done(error);
  };
}

void MeasurementC::EngineC::Continue() {
  BSS::EventQueueC::Ui().Post([done = Guarded([this](int) { Step(); })] { done(0); }, this);
}

bool MeasurementC::EngineC::IsTurning() const {
  const int step = m_run ? m_run->items[m_run->at] : 0;
  if (step != STEP_TurnToFace1 && step != STEP_TurnToFace2) return false;
  if (!IsUnattended()) GUI::ShowInfo(Text(T_Turning));
  return true;
}

// Its key was pressed, and the next one came before the distance.
bool MeasurementC::EngineC::IsSightComing() const {
  if (!m_run || IsWaitingForTrigger()) return false;
  if (!IsUnattended()) GUI::ShowInfo(Text(m_run->silent ? T_DistanceToCome : HOST_PointToCome));
  return true;
}

// The telescope has that one's target.
bool MeasurementC::EngineC::IsInstrumentFree() const {
  if (InstrumentC::Instance().GetClaims() <= int(m_state == SS_Averaging)) return true;
  if (!IsUnattended()) GUI::ShowInfo(Text(T_MeasuresForOther));
  return false;
}

bool MeasurementC::EngineC::Begin(RunS run) {
  if (run.items.empty() || !(run.automatic || IsStationWanted()) || m_run || !IsInstrumentFree()) return false;
  if (run.items.front() != STEP_Record) InstrumentC::Instance().TakeLate();  // typed before this sight, maybe in a turn
  run.id = ++m_runs;
  run.claim = InstrumentC::Instance().Claim();
  m_run = std::move(run);
  m_pairOpen = false;
  m_lock.OnActivated();
  Continue();
  return true;
}

void MeasurementC::EngineC::Step() {
  RunS& run = *m_run;
  InstrumentC& instrument = InstrumentC::Instance();
  if (instrument.IsOperating())  // still turning from a key or a former store
    return WaitFor([] { return !InstrumentC::Instance().IsOperating(); }, 30,
                   [this](bool free) { free ? Step() : Done(1); });

  const auto check = [this](bool ok) { Done(ok ? 0 : 1); };
  switch (run.items[run.at]) {
    case STEP_TurnToFace1:
    case STEP_TurnToFace2:
      return Turn(run.items[run.at] == STEP_TurnToFace1 ? 1 : 2);
    case STEP_Measure:
      run.distance = false;
      return MeasureDistance(true);
    case STEP_NeedDistance:
    case STEP_NeedDistance2:
      return run.distance ? Done(0) : MeasureDistance(false);
    case STEP_ChangeFace:
      if (!run.atTrigger) return ChangeFace();
      run.claim.reset();
      return GUI::ShowInfo(Text(T_SecondFace));
    case STEP_TakeFirstFace:
      TakeCurrent();
      return check(m_self && m_self->HandleFirstFaceMeas(false));
    case STEP_TakeSecondFace:
      TakeCurrent();
      return check(m_self && m_self->HandleSecondFaceMeas());
    case STEP_FineAiming:
      return FineAim();
    case STEP_Validate:
      return check(m_self->ValidateMeasData());
    case STEP_CheckAngles:
      return check(m_model && m_model->GetMeasData().IsHorizontalAngleValid() &&
                   m_model->GetMeasData().IsVerticalAngleValid());
    case STEP_CheckStation:
      return check(instrument.InForce().setup.GetSetupStatus() != SDI::TPSSetupDataC::ISS_NullState);
    case STEP_CheckLevel:
      return EndStep(instrument.IsLevel() ? TPI::ME_Void : TPI::ME_InclineOutOfRange, ES_Angles);
    case STEP_Finish:
      return check(!m_face1 || !m_face2 || m_self->CreateTwoFaceAverageResult(true));
    case STEP_Record:
      return Record();
    default:
      QTN_REPORT("unknown step");
      return Done(1);
  }
}

void MeasurementC::EngineC::Record() {
  const unsigned id = m_run->id;
  if (!IsInFront()) ABL::TellEditsToCoveredApps();  // its own is one of them
  // A distance waits until the instrument is back and level. Angles of this moment may be wrong ones.
  if (!m_run->measOnly && !HasShownDistance()) {
    const bool isConnected = SIM::Scene().hasTps, isTilted = isConnected && !InstrumentC::Instance().IsLevel();
    if (isTilted) DoubtStation();
    if (!isConnected || isTilted) {
      GUI::ShowInfo(Text(isTilted ? T_NotLevel : T_NotConnected));
      return Done(1);
    }
  }
  TakeCurrent();
  if (!IsRunning(id)) return;
  if (m_run->measOnly) return Done(0);
  bool stored = false;
  m_isStoring = true;
  HearResets([&] { stored = m_self->Store(); });
  m_isStoring = false;
  SIM::NoteHook("Store=%d", int(stored));
  if (MeasBaseC* front = GetTop(); front && front != this) front->RenewPointId();
  if (IsRunning(id)) Done(stored ? 0 : 1);
}

void MeasurementC::EngineC::Done(int result) {
  if (!m_self || !m_run) return;
  const unsigned id = m_run->id;
  const int done = m_run->items[m_run->at];
  const int next = m_run->at + 1 < m_run->items.size() ? m_run->items[m_run->at + 1] : 0;
  const bool on = m_self->ContinueMeas(result, done, next);
  if (!IsRunning(id)) return;
  if (!on || next == 0) return End(result == 0 ? MR_Ok : MR_Fail);
  ++m_run->at;
  m_run->repeats = 0;
  Continue();
}

MeasurementC::EngineC::RunS MeasurementC::EngineC::TakeRun() {
  m_lock.OnDeactivated();
  m_run->claim.reset();
  m_condition = nullptr;
  m_poll.Stop();
  return *std::exchange(m_run, std::nullopt);
}

void MeasurementC::EngineC::End(int result) {
  const RunS run = TakeRun();
  if (run.ownTracking && m_state == SS_Tracking) {
    StopContinuous();
    if (run.StoresPoint()) HearResets([] { InstrumentC::Instance().ResetDistance(); });  // stored while it ran
  }
  if (!run.silent) Finished(result);
  LeaveSettings();
  if (!m_run) ShowKeys();
}

void MeasurementC::EngineC::Finished(int result) {
  if (!m_self || !m_active) return;  // nobody waits for it any more
  SIM::NoteHook("Finished(%d)", result);
  HearResets([&] { m_self->OnTargetPointMeasFinished(result); });
}

void MeasurementC::EngineC::Stop(bool tellHook) {
  if (!m_run && m_state == SS_Ready) return;
  const bool listed = m_run && !m_run->silent;
  const bool distance = m_state != SS_Ready || InstrumentC::Instance().IsOperating();
  if (m_run) {
    InstrumentC::Instance().Cancel();
    TakeRun();
  }
  const auto keep = shared_from_this();
  if (m_state != SS_Ready) StopContinuous();
  LeaveSettings();
  if (!tellHook || !m_self) return;
  if (distance) Tell(ABL::OE_Stop, OP_Distance);
  if (!listed && m_run) return;
  BSS::EventQueueC::Ui().Post(
      [self = weak_from_this()] {
        const auto engine = self.lock();
        if (!engine) return;
        engine->Finished(MR_Aborted);
        engine->ShowKeys();
      },
      this);
}

// ---- waiting, always with an end

void MeasurementC::EngineC::WaitFor(std::function<bool()> condition, double seconds, std::function<void(bool)> then) {
  m_condition = std::move(condition);
  m_then = std::move(then);
  m_deadline = BSS::ClockC::Instance().Tick() + std::chrono::milliseconds(std::llround(seconds * 1000));
  m_poll.Start(POLL_MS);
}

void MeasurementC::EngineC::OnPoll(int, int) {
  const auto keep = shared_from_this();
  if (!m_condition) return m_poll.Stop();
  const bool fulfilled = m_condition();
  if (!fulfilled && BSS::ClockC::Instance().Tick() < m_deadline) return;
  m_poll.Stop();
  m_condition = nullptr;
  const auto then = std::exchange(m_then, nullptr);
  then(fulfilled);
}

// ---- steps that move or measure

void MeasurementC::EngineC::EndStep(int error, int source) {
  if (error == TPI::ME_Void) return Done(0);
  const unsigned id = m_run->id;
  const bool quiet = !m_run->tell || IsUnattended();
  const int answer = MeasErrorHandlerC::Ask(error, source, !quiet, GetController());
  if (!IsRunning(id)) return;
  if (error == TPI::ME_InclineOutOfRange && answer != HK_ErrorIgnored) DoubtStation();
  if (answer != HK_Repeat && answer != HK_Search) return Done(1);
  if (++m_run->repeats > MOST_REPEATS) return Done(1);
  if (answer == HK_Repeat) return Continue();
  if (!Tell(ABL::OE_Start, OP_Search)) return;
  const auto done = Guarded([this](int searched) {
    if (!Tell(searched == TPI::ME_Void ? ABL::OE_Success : ABL::OE_Fail, OP_Search)) return;
    if (searched != TPI::ME_Void) return EndStep(searched, ES_Aiming);
    GUI::ShowInfo(Text(T_PrismFound));
    Done(1);
  });
  if (!InstrumentC::Instance().Search(4, done)) Done(1);
}

void MeasurementC::EngineC::Turn(int face) {
  InstrumentC& instrument = InstrumentC::Instance();
  DropSight();
  double hz = m_run->hz, v = m_run->v;
  TPI::SensorC::ConvertToFace(face, hz, v);
  if (instrument.Has(TPI::CAP_Motors)) {
    if (!instrument.Turn(hz, v, Guarded([this](int error) { EndStep(error, ES_Positioning); }))) Done(1);
    return;
  }
  m_run->isAimed = false;
  WaitForHand(Text(T_TurnByHand, GUI::Value2String(hz, 15, true), GUI::Value2String(v, 16, true)), [this, hz, v] {
    double nowHz, nowV;
    InstrumentC::Instance().GetReading(nowHz, nowV);
    return m_run->isAimed || (std::abs(SIM::Between(hz, nowHz)) < NEAR_ENOUGH && std::abs(v - nowV) < NEAR_ENOUGH);
  });
}

void MeasurementC::EngineC::EndTurnByHand() {
  if (m_run && !std::exchange(m_run->isAimed, true)) OnPoll(0, 0);
}

void MeasurementC::EngineC::ChangeFace() {
  InstrumentC& instrument = InstrumentC::Instance();
  DropSight();
  m_run->distance = false;
  if (instrument.Has(TPI::CAP_Motors)) {
    if (!instrument.ChangeFace(Guarded([this](int error) { EndStep(error, ES_Positioning); }))) Done(1);
    return;
  }
  WaitForHand(Text(T_SecondFace),
              [former = instrument.GetFace()] { return InstrumentC::Instance().GetFace() != former; });
}

// Of the user, where the instrument has no motors.
void MeasurementC::EngineC::WaitForHand(const StringC& request, std::function<bool()> isThere) {
  const auto end = [this](bool there) { EndStep(there ? TPI::ME_Void : TPI::ME_MOTPositNotAchieved, ES_Positioning); };
  if (IsUnattended()) return end(false);
  GUI::ShowInfo(request);
  WaitFor(std::move(isThere), BY_HAND_SECONDS, end);
}

bool MeasurementC::EngineC::Trigger() {
  if (!IsWaitingForTrigger() || !IsInstrumentFree()) return false;
  InstrumentC& instrument = InstrumentC::Instance();
  const bool turned = m_face1 && instrument.GetFace() != m_face1->GetFaceKind();
  if (!turned && !instrument.Has(TPI::CAP_Motors)) return false;
  m_run->claim = instrument.Claim();
  m_run->atTrigger = false;
  turned ? Done(0) : Step();
  return true;
}

void MeasurementC::EngineC::FineAim() {
  DropSight();
  m_self->OnFineAdjustMeasMethodEvent(ABL::OE_Start, OP_FineAiming);
  if (!m_self || !m_run) return;
  const auto done = Guarded([this](int error) {
    const unsigned id = m_run->id;
    const int event = error == TPI::ME_Void ? ABL::OE_Success : ABL::OE_Fail;
    m_self->OnFineAdjustMeasMethodEvent(event, OP_FineAiming);
    if (!IsRunning(id)) return;
    m_distProc.Notify(event, OP_FineAiming);
    if (!IsRunning(id)) return;
    EndStep(error, ES_Aiming);
  });
  if (!InstrumentC::Instance().Aim(done)) Done(1);
}

void MeasurementC::EngineC::MeasureDistance(bool aim) {
  InstrumentC& instrument = InstrumentC::Instance();
  const unsigned id = m_run->id;
  DropSight();
  if (m_state == SS_Ready && !Tell(ABL::OE_Start, OP_Distance)) return;
  if (m_state == SS_Ready && !IsContinuousWanted()) {
    if (!instrument.Measure(aim, Guarded([this](int error) { OnShot(error); }))) Done(1);
    return;
  }
  if (m_state == SS_Ready) {
    StartContinuous();
    if (!IsRunning(id)) return;
    m_run->ownTracking = true;
  }
  // OnTracked ends the wait, also when none can come; the whole mean counts, not its first distance
  const double limit =
      LONGEST_DISTANCE + (m_state == SS_Averaging ? 0.5 * instrument.InForce().config.GetAvgNumber() : 0);
  m_run->distance = m_run->failed = false;
  WaitFor([this] { return m_run->distance || m_run->failed || m_state == SS_Ready; }, limit,
          [this](bool) { m_run->distance ? Done(0) : EndWithoutDistance(); });
}

void MeasurementC::EngineC::EndWithoutDistance() {
  const unsigned id = m_run->id;
  InstrumentC& instrument = InstrumentC::Instance();
  int error = m_trackingError == TPI::ME_Void ? TPI::ME_EDMMeasTimeExceeded : m_trackingError;
  if (error == TPI::ME_EDMSignalTooWeak && instrument.HasMean() &&
      instrument.InForce().config.GetATRMode() != MeasDataC::AM_Off)
    error = TPI::ME_ATRNoPrismFoundSmallRange;  // a mean aims only once, and this one had its prism
  if (m_state == SS_Ready) error = TPI::ME_AbortedOrOccupied;
  if (m_state == SS_Averaging || m_run->ownTracking) StopContinuous();
  if (IsRunning(id)) EndStep(error, SourceOf(error));
}

void MeasurementC::EngineC::OnShot(int error) {
  const unsigned id = m_run->id;
  if (error == TPI::ME_Void) {
    m_run->distance = true;
    m_self->SetMeasData(InstrumentC::Instance().GetLastHandle());
  } else {
    LoseDistance();
  }
  if (!IsRunning(id)) return;
  if (Tell(error == TPI::ME_Void ? ABL::OE_Success : ABL::OE_Fail, OP_Distance)) EndStep(error, SourceOf(error));
}

// The former one would be read for that of this target.
void MeasurementC::EngineC::LoseDistance() {
  DropDistance();
  if (m_self) m_self->OnDistanceGone();
}

bool MeasurementC::EngineC::Tell(int event, int operation) {
  return HearResets([=, this] {
    if (m_self) m_self->OnOperationDistEvent(event, operation);
    if (m_self) m_self->OnDistMeasMethodEvent(event, operation);
    if (m_self) m_distProc.Notify(event, operation);
  });
}

// ---- which measurement belongs to the target in the telescope

std::array<double, 3> MeasurementC::EngineC::GetReduction() {
  const TPI::CorrectionsC& corrections = InstrumentC::Instance().InForce().corrections;
  return {double(corrections.GetPpmProjection()) + corrections.GetPpmHeight() + corrections.GetPpmIndividual(),
          corrections.GetPpmAtmospheric(), corrections.GetRefractionCoefficient()};
}

ODM::DbDatabaseInfoC MeasurementC::EngineC::GetJobInfo() {
  const ODM::DbDatabaseInfoC* job = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_MeasJob);
  return job ? *job : ODM::DbDatabaseInfoC();
}

void MeasurementC::EngineC::KeepSight() {
  InstrumentC& instrument = InstrumentC::Instance();
  double hz, v;
  instrument.GetReading(hz, v);
  m_model->m_sight = {hz, v, instrument.GetFace(), instrument.InForce().setup, GetReduction(), GetJobInfo()};
}

void MeasurementC::EngineC::DropSight() {
  if (m_model) m_model->m_sight.reset();
}

// With another offset, say: the telescope may point elsewhere by now.
bool MeasurementC::EngineC::IsShownDistance(const MeasDataC& data) const {
  const MeasDataC& shown = m_model->GetMeasData();
  return shown.IsSlopeDistValid() && shown.GetTime() == data.GetTime() && shown.GetSlopeDist() == data.GetSlopeDist() &&
         shown.GetHzAngle() == data.GetHzAngle();
}

bool MeasurementC::EngineC::IsSightOfStation() const {
  const auto& sight = *m_model->m_sight;
  return sight.reduction == GetReduction() && (sight.job.IsEmpty() || sight.job == GetJobInfo()) &&
         InstrumentC::Instance().InForce().setup.IsSameStation(sight.setup);
}

bool MeasurementC::EngineC::IsDistanceOutdated() const {
  return SIM::Scene().hasTps && m_model && m_model->m_sight && m_self->IsDistanceMeasured() && !IsSightOfStation();
}

bool MeasurementC::EngineC::IsShownSightCurrent() const {
  if (!m_model) return false;
  const MeasDataC& shown = m_model->GetMeasData();
  if (!m_self->IsDistanceMeasured() && shown.GetFaceKind() != MeasDataC::FK_Mean) return false;
  const InstrumentC& instrument = InstrumentC::Instance();
  const auto& sight = m_model->m_sight;
  if (!sight) return false;
  if (m_state != SS_Ready) return m_taken == instrument.GetLastHandle();  // the next distance is on its way
  if (!TPI::Sensor()->IsConnected() || sight->face != instrument.GetFace() || !IsSightOfStation()) return false;
  double hz, v;
  instrument.GetReading(hz, v);
  const double away = std::hypot(SIM::Between(sight->hz, hz) * std::sin(v), SIM::Between(sight->v, v));
  const double distance = std::max(shown.GetSlopeDist(), shown.GetHorizontalDist());
  return away < SAME_SIGHT || away * distance < SAME_PLACE;
}

void MeasurementC::EngineC::TakeCurrent() {
  if (!IsShownSightCurrent()) m_self->SetMeasData(InstrumentC::Instance().Read());
}

// ---- continuous measuring

bool MeasurementC::EngineC::IsContinuousWanted() {
  const auto mode = MeasDataC::EDMModeT(InstrumentC::Instance().InForce().config.GetEDMMode());
  return mode == MeasDataC::EM_Averaging || MeasDataC::EDMIsInTrackingMode(mode);
}

TPI::InstrumentC::DoneT MeasurementC::EngineC::GetTracked() {
  return [self = weak_from_this()](int error) {
    if (const auto engine = self.lock()) engine->OnTracked(error);
  };
}

void MeasurementC::EngineC::StartContinuous() {
  InstrumentC& instrument = InstrumentC::Instance();
  const TPI::MeasConfigC& config = instrument.InForce().config;
  const bool average = config.GetEDMMode() == MeasDataC::EM_Averaging;
  m_trackingError = TPI::ME_Void;
  DropSight();  // a store that comes before the first distance finds none, also after Stop
  m_tracksForOthers = instrument.IsTracking() && !instrument.IsAveraging();
  instrument.Track(average ? config.GetAvgNumber() : 0, GetTracked());
  SetState(average ? SS_Averaging : SS_Tracking);
}

void MeasurementC::EngineC::TakeOverTracking() {
  InstrumentC::Instance().HandOver(GetTracked());
  SetState(InstrumentC::Instance().IsAveraging() ? SS_Averaging : SS_Tracking);
}

void MeasurementC::EngineC::StopContinuous() {
  const bool goesOn = m_tracksForOthers && m_state == SS_Tracking && InstrumentC::Instance().IsTracking();
  goesOn ? LeaveTracking() : InstrumentC::Instance().StopTracking();
  SetState(SS_Ready);
}

void MeasurementC::EngineC::OnTracked(int error) {
  if (!m_self || m_state == SS_Ready) return;
  if (error == TPI::ME_AbortedOrOccupied) return OnTrackingStopped();
  if (error == TPI::ME_InclineOutOfRange) DoubtStation();
  const bool averaging = m_state == SS_Averaging;
  const bool complete = !averaging || !InstrumentC::Instance().IsTracking();
  if (m_isStoring && !averaging) return;  // the point that the user is asked about stays where it was measured
  if (error == TPI::ME_Void) {
    m_trackingError = TPI::ME_Void;
    m_self->SetMeasData(InstrumentC::Instance().GetLastHandle());
    Tell(ABL::OE_Success, OP_Distance);
    if (m_self && averaging && complete) StopContinuous();
    if (m_self && m_run && complete) m_run->distance = true;
    return LeaveSettings();
  }
  const InstrumentC& instrument = InstrumentC::Instance();
  if (std::exchange(m_trackingError, error) == TPI::ME_Void) {
    if (!instrument.HasMean()) LoseDistance();  // the prism may be carried on unseen
    if (m_active) GUI::ShowInfo(WhyNoDistance(error));
    Tell(ABL::OE_Fail, OP_Distance);
  }
  // It goes on trying, and asks nothing, unless a list waits for the distance and somebody is there to answer.
  const bool mayCome = error == TPI::ME_LossOfLock || instrument.HasMean() || instrument.IsOperating();
  if (!m_self || !m_run || mayCome || IsUnattended()) return;
  m_run->failed = true;
  OnPoll(0, 0);
}

// The settings forbid it, or the instrument is gone. Then the prism may be carried on unseen.
void MeasurementC::EngineC::OnTrackingStopped() {
  const bool isGone = !SIM::Scene().hasTps;
  if (isGone && m_state == SS_Tracking && !m_isStoring) DropDistance();
  if (isGone && m_active && !m_run) GUI::ShowInfo(Text(T_NotConnected));
  StopContinuous();
  LeaveSettings();
  if (m_self) Tell(ABL::OE_Stop, OP_Distance);
}

void MeasurementC::EngineC::SetState(SurveyStateT state) {
  if (m_state == state) return;
  m_state = state;
  m_claimForMean = state == SS_Averaging ? InstrumentC::Instance().Claim() : nullptr;
  if (m_model) SetStateOf(*m_model, state);
  ShowKeys();
  if (m_self && m_active && m_model) m_model->Notify(ABL::SE_State, state);
}
}
