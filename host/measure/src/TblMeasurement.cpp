#include "measure/TblMeasurement.h"

#include "Camera.h"
#include "TblEngine.h"
#include "Texts.h"
#include "base/HostTexts.h"
#include "geometry/Mat.h"
#include "gui/Message.h"

namespace TBL {
void MeasMethodC::Add(int item) { m_items.push_back(item); }
void MeasMethodC::Clear() { m_items.clear(); }
bool MeasMethodC::IsEmpty() const { return m_items.empty(); }
void MeasMethodC::SetAutomatic(int on) { m_automatic = on != 0; }
void MeasMethodC::SetMeasOnly(bool on) { m_measOnly = on; }

MeasurementC::MeasurementC() : m_engine(std::make_shared<EngineC>(*this)) {}
MeasurementC::~MeasurementC() { m_engine->Shutdown(); }

// ---- life

void MeasurementC::SetSurveyModel(Ptr<SurveyModelC> model) {
  m_engine->m_model = model;
  if (m_engine->m_results) m_engine->m_results->SetModel(model.p);
}
SurveyModelC* MeasurementC::GetSurveyModel() const { return m_engine->m_model.p; }

void MeasurementC::ActivateMeasurement() {
  EngineC& engine = *m_engine;
  engine.m_active = true;
  engine.ListenToScreen();
  engine.NoteStation();
  engine.Enter();
  engine.TakeInstrument();
  if (SurveyModelC* model = GetSurveyModel()) {
    ABL::MeasBaseC::SetStateOf(*model, engine.m_state);
    GetIdGenerator()->Renew();
  }
  UpdateDisplay(engine.m_state);
}

void MeasurementC::DeactivateMeasurement(int, bool bKeepRunning) {
  EngineC& engine = *m_engine;
  engine.m_active = false;
  engine.m_tracksForOthers |= bKeepRunning;
  engine.Stop(false);
  engine.m_face1.reset();
  engine.m_face2.reset();
  if (!bKeepRunning) TPI::Sensor()->DeactivateLaserPointer();
  engine.LeaveInstrument();
  engine.Leave();
}

// ---- keys

void MeasurementC::UpdateDisplay(SurveyStateT state) {
  SIM::NoteHook("UpdateDisplay(%d)", int(state));
  EngineC& engine = *m_engine;
  GUI::ControllerC* controller = engine.GetController();
  if (!controller) return;
  struct KeyS {
    int key;
    unsigned token;
  };
  static const std::map<int, std::vector<KeyS>> layouts{
      {SS_Ready, {{GUI::FK1, HOST_Measure}, {GUI::FK2, HOST_Distance}, {GUI::FK3, HOST_Store}}},
      {SS_Tracking, {{GUI::FK1, HOST_Store}, {GUI::FK2, HOST_Stop}}},
      {SS_Averaging, {{GUI::FK1, HOST_Stop}, {GUI::FK2, HOST_Clear}}}};
  for (int key : {GUI::FK1, GUI::FK2, GUI::FK3, GUI::SHFK2, GUI::SHFK5}) controller->RemoveFunctionKey(key);
  // One that is lost at the moment comes back, and finds the keys there.
  const bool distances = !TPI::Sensor()->IsConnected() || TPI::InstrumentC::Instance().Has(TPI::CAP_Distance);
  for (const KeyS& key : layouts.at(state))
    if (distances || key.key == GUI::FK3) controller->SetFunctionKey(key.key, Text(key.token), &engine);
  if (state == SS_Ready) engine.OfferKeysOfReady(*controller, &engine, *this);
  controller->RefreshFunctionKeys();
}

bool MeasurementC::ExecuteAll() {
  if (m_engine->m_state != SS_Ready) return ExecuteStore();
  if (IsSightComing() || IsPointIdEmpty()) return false;
  return StartMeas({STEP_Measure, STEP_NeedDistance, STEP_Record});
}

bool MeasurementC::ExecuteStore() { return !IsSightComing() && StartMeas({STEP_Record}); }

bool MeasurementC::MeasureDirection() {
  FinishMeas();
  MeasMethodC method;
  TPI::MeasConfigC config;
  if (config.Get() && config.GetATRMode() == TPI::MeasDataC::AM_On) method.Add(STEP_FineAiming);
  method.Add(STEP_TakeFirstFace);
  method.Add(STEP_Record);
  method.SetMeasOnly(true);
  return StartMeas(method);
}

bool MeasurementC::StartDist() {
  EngineC& engine = *m_engine;
  engine.EndTurnByHand();
  if (engine.IsTurning() || engine.IsRunning() || engine.m_state != SS_Ready || IsPointIdEmpty() || !CheckBeforeMeas())
    return false;
  if (EngineC::IsContinuousWanted()) {
    if (!engine.IsInstrumentFree()) return false;
    engine.Tell(ABL::OE_Start, 1);
    engine.StartContinuous();
    return true;
  }
  return engine.Begin({.items = {STEP_Measure}, .silent = true});
}

void MeasurementC::StopMeas() { m_engine->Stop(true); }

void MeasurementC::RestartAveraging() {
  if (m_engine->m_state == SS_Averaging) TPI::InstrumentC::Instance().RestartAverage();
}

void MeasurementC::ContinueAfterAveraging() {
  if (m_engine->m_state != SS_Averaging) return;
  StopMeas();
  TPI::Sensor()->ResetDistance();
}

bool MeasurementC::Store() {
  EngineC& engine = *m_engine;
  if (!GetSurveyModel()) return false;
  if (!ValidateMeasData()) {
    if (!engine.IsUnattended()) GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (!PrepareStore()) return false;
  MeasResultsC* results = GetMeasResults();
  results->SetTime(BSS::ClockC::Instance().Now());
  if (!results->Store()) return false;
  results->Finish();
  results->ShowPointStoreMessage();
  if (results->IsAveraged()) HandlePointAveraging();
  if (engine.m_state != SS_Tracking) TPI::Sensor()->ResetDistance();
  GetIdGenerator()->GenerateNextPointIdAfterStore();
  FinishMeas();
  return true;
}

// ---- hooks

bool MeasurementC::HandleFirstFaceMeas(bool bTurn) {
  EngineC& engine = *m_engine;
  if (!GetSurveyModel() || !GetSurveyModel()->GetMeasData().IsHorizontalAngleValid()) return false;
  engine.m_face1 = GetSurveyModel()->GetMeasData();
  engine.m_face2.reset();
  if (bTurn && TPI::HasMotors()) TPI::InstrumentC::Instance().ChangeFace([](int) {});
  return true;
}

bool MeasurementC::HandleSecondFaceMeas() {
  if (!m_engine->m_face1 || !GetSurveyModel()->GetMeasData().IsHorizontalAngleValid()) return false;
  m_engine->m_face2 = GetSurveyModel()->GetMeasData();
  return true;
}

bool MeasurementC::CreateTwoFaceAverage(bool) {
  EngineC& engine = *m_engine;
  if (!engine.m_face1 || !engine.m_face2) return false;
  TPI::TakeOverReflector(*engine.m_face1, *engine.m_face2, GetSurveyModel()->GetSetup().GetInstrumentHeight());
  TPI::MeasDataC mean = *engine.m_face1;
  int checks = 0;
  if (!MAT::TwoFaceMean(*engine.m_face1, *engine.m_face2, mean, checks, ZETA::PI / 400, ZETA::PI / 400, 0.01)) {
    engine.m_face2.reset();
    if (!engine.IsUnattended()) GUI::ShowHostMessage(MESSAGE_FacesDiffer);
    return false;
  }
  engine.m_mean = mean;
  return true;
}

bool MeasurementC::CreateTwoFaceAverageResult(bool bTell) {
  if (!CreateTwoFaceAverage(bTell)) return false;
  SetMeasData(TPI::InstrumentC::Instance().Keep(*m_engine->m_mean));
  return true;
}

bool MeasurementC::ValidateMeasData() {
  const SurveyModelC* model = GetSurveyModel();
  if (!model) return false;
  const TPI::MeasDataC& data = model->GetMeasData();
  return data.IsHorizontalAngleValid() && data.IsVerticalAngleValid() &&
         (!m_engine->m_distMandatory || IsDistanceMeasured());
}

bool MeasurementC::ContinueMeas(int result, int, int) { return result == 0; }
void MeasurementC::OnDistanceGone() {}

void MeasurementC::OnTargetPointMeasFinished(int result) {
  EngineC& engine = *m_engine;
  if (result != MR_Ok) {
    if (!engine.m_pairOpen) FinishMeas();
    return;
  }
  if (engine.m_results && engine.m_results->IsStored()) engine.CloseAfterOnePoint(engine.GetController());
}

void MeasurementC::OnOperationDistEvent(int event, int op) {
  const uint16_t last = TPI::InstrumentC::Instance().GetLastHandle();
  if (event == ABL::OE_Success && op == 1 && m_engine->m_taken != last) SetMeasData(last);
}
void MeasurementC::OnDistMeasMethodEvent(int, int) {}
void MeasurementC::HandlePointAveraging() {}
void MeasurementC::OnFineAdjustMeasMethodEvent(int, int) {}
bool MeasurementC::OnReflectorChanged(int, int) { return true; }
void MeasurementC::OnImageStored(bool) {}

// ---- for apps

SurveyStateT MeasurementC::GetMeasState() const { return m_engine->m_state; }
void MeasurementC::SetMeasState(SurveyStateT state) { m_engine->SetState(state); }
bool MeasurementC::IsMeasuring() const { return m_engine->IsRunning() || m_engine->m_state != SS_Ready; }
bool MeasurementC::IsSightComing() const {
  m_engine->EndTurnByHand();
  return m_engine->IsTurning() || m_engine->IsSightComing();
}
bool MeasurementC::IsMeasuringPoint() const { return m_engine->HoldsJob(); }
void MeasurementC::SetDistMandatory(bool on) { m_engine->m_distMandatory = on; }
void MeasurementC::SetUnattended(bool on) { m_engine->m_unattended = on; }

bool MeasurementC::IsDistanceMeasured() const {
  const SurveyModelC* model = GetSurveyModel();
  return model && (model->GetMeasData().IsSlopeDistValid() || model->GetMeasData().IsHorizontalDistValid());
}
bool MeasurementC::IsPointIdEmpty() const { return ABL::MeasBaseC::IsPointIdMissing(GetSurveyModel()); }

bool MeasurementC::PrepareStore() {
  EngineC& engine = *m_engine;
  SurveyModelC* model = GetSurveyModel();
  if (!model) return false;
  if (engine.IsUnattended() ? model->GetPointId().IsEmpty() : IsPointIdEmpty()) return false;
  if (!engine.IsUnattended() && !ABL::CheckPointId(*model)) return false;
  if (model->GetTwoFaceMode() & 1) {
    const auto face = model->GetMeasData().GetFaceKind();
    if (face != TPI::MeasDataC::FK_Mean) {
      if (!engine.m_face1 || engine.m_face1->GetFaceKind() == face) {
        engine.m_pairOpen = HandleFirstFaceMeas(true);
        if (!engine.IsUnattended()) GUI::ShowInfo(Text(T_SecondFace));
        return false;
      }
      if (!HandleSecondFaceMeas() || !CreateTwoFaceAverageResult(true)) return false;
    }
  }
  ABL::MeasBaseC::Arm(*GetMeasResults(), *model);
  return true;
}

void MeasurementC::FinishMeas() {
  EngineC& engine = *m_engine;
  engine.m_face1.reset();
  engine.m_face2.reset();
  engine.m_pairOpen = false;
  engine.ShowKeys();
}

void MeasurementC::SetMeasData(uint16_t handle) {
  TPI::MeasDataC data;
  if (!TPI::InstrumentC::Instance().Find(handle, data)) return;
  const bool isNew = std::exchange(m_engine->m_taken, handle) != handle;
  if (!GetSurveyModel()) return;
  if (isNew) m_engine->KeepSight();
  // the instrument knows the station in force alone
  if (GetSurveyModel()->m_isSetupOwn && data.IsSlopeDistValid())
    TPI::ReduceToMarks(data, GetSurveyModel()->GetSetup().GetInstrumentHeight());
  if (const auto& offset = GetSurveyModel()->GetTargetOffset(); offset.along || offset.right || offset.up) {
    data.SetOffsetLength(offset.along);
    data.SetOffsetRight(offset.right);
    data.SetOffsetUp(offset.up);
    data.SetValidFlags(data.GetValidFlags() | TPI::MeasDataC::V_Offsets);
  }
  SetMeasData(data);
}

void MeasurementC::SetMeasData(const TPI::MeasDataC& data) {
  const Ptr<SurveyModelC> model = m_engine->m_model;
  if (!model) return;
  SDI::PositionC position;
  TPI::ComputePosition(data, model->GetSetup(), position);
  if (!m_engine->IsShownDistance(data)) m_engine->KeepSight();
  model->SetMeasData(data);
  model->SetPosition(position);
  const int handle = m_engine->m_taken;
  model->Notify(ABL::SE_MeasData, handle);
  ABL::MeasBaseC::TellPosition(*model, handle);
}

bool MeasurementC::StartMeas(const MeasMethodC& method, double hz, double v, bool bTellErrors) {
  EngineC& engine = *m_engine;
  engine.EndTurnByHand();
  if (method.IsEmpty() || engine.IsRunning()) return false;
  constexpr int measuring[] = {STEP_TurnToFace1, STEP_TurnToFace2,  STEP_Measure,      STEP_ChangeFace,
                               STEP_FineAiming,  STEP_NeedDistance, STEP_NeedDistance2};
  if (std::ranges::find_first_of(method.m_items, measuring) != method.m_items.end()) {
    const bool isUnattended = std::exchange(engine.m_unattended, engine.m_unattended || method.m_automatic);
    const bool isReady = CheckBeforeMeas();
    engine.m_unattended = isUnattended;
    if (!isReady) return false;
  }
  return engine.Begin({.items = method.m_items,
                       .hz = hz,
                       .v = v,
                       .tell = bTellErrors,
                       .automatic = method.m_automatic,
                       .measOnly = method.m_measOnly});
}

void MeasurementC::UseSettings(const std::function<void()>& call) {
  m_engine->IsBeneath() ? TPI::SettingsBeneathC::Use(call) : call();
}

bool MeasurementC::StartMeas(const MeasMethodC& method, const TPI::MeasConfigC& config) {
  if (m_engine->IsRunning() || !config.Activate()) return false;
  if (GetSurveyModel()) GetSurveyModel()->SetMeasConfig(config, false, false);
  return StartMeas(method);
}

bool MeasurementC::StartTwoFaceMeas(TurnT turn, FirstFaceT first, FaceMeanT mean) {
  EngineC& engine = *m_engine;
  if (EngineC::IsContinuousWanted()) {
    if (!engine.IsUnattended()) GUI::ShowHostMessage(MESSAGE_NotWhileTracking);
    return false;
  }
  if (IsSightComing() || engine.IsRunning() || engine.m_state != SS_Ready || !CheckBeforeMeas()) return false;
  const bool isMeasured = first != FIRST_Measure && engine.HasShownDistance(),
             distance = first == FIRST_Measure || isMeasured || engine.m_distMandatory;
  std::vector<int> items;
  if (distance && !isMeasured) items = {STEP_Measure, STEP_NeedDistance};
  items.insert(items.end(), {STEP_TakeFirstFace, STEP_ChangeFace});
  if (distance) items.insert(items.end(), {STEP_Measure, STEP_NeedDistance});  // else a spire
  items.push_back(STEP_TakeSecondFace);
  if (mean != MEAN_ByApp) items.push_back(STEP_Finish);
  if (mean == MEAN_Store) items.push_back(STEP_Record);
  return engine.Begin({.items = items, .atTrigger = turn == TURN_AtTrigger});
}

bool MeasurementC::IsWaitingForSecondFaceMeasTrigger() const { return m_engine->IsWaitingForTrigger(); }
bool MeasurementC::TriggerSecondFace() { return m_engine->Trigger(); }
bool MeasurementC::IsFirstFaceMeasured() const { return m_engine->m_face1.has_value(); }
bool MeasurementC::TogglePointIdMode() { return GetIdGenerator()->TogglePointIdMode(); }

MeasResultsC* MeasurementC::GetMeasResults() {
  auto& results = m_engine->m_results;
  if (!results) {
    results = std::make_unique<MeasResultsC>();
    results->SetModel(GetSurveyModel());
    results->m_camera = m_engine->m_camera;
  }
  return results.get();
}
ABL::IdGeneratorC* MeasurementC::GetIdGenerator() { return m_engine->GetIdGenerator(); }

ODM::DbApplicationRefC MeasurementC::CreateApplication(const StringC& name, int kind, int appId, int version) {
  return ABL::CreateApplicationRecord(name, kind, appId, version);
}
std::unique_ptr<GUI::ControllerC> MeasurementC::CreatePntAverageController(ODM::DbDatabaseC*) {
  return ABL::CreatePointEditor(GetSurveyModel());
}
OBS::SubjectC& MeasurementC::GetDistProcSubject() { return m_engine->m_distProc; }

bool MeasurementC::TakePicture(CFA::CameraT camera) {
  if (!TPI::HasCamera(camera) || !ABL::GetMeasJob()) return false;
  BSS::EventQueueC::Ui().Post([engine = std::weak_ptr(m_engine), camera] {
    const auto keep = engine.lock();
    if (!keep || !keep->m_self || !keep->m_active) return;
    const bool stored = !TPI::StorePicture(camera, {}).IsNull();
    keep->m_self->OnImageStored(stored);
    if (keep->m_self) keep->Finished(stored ? MR_Ok : MR_Fail);
  });
  return true;
}

void MeasurementC::AttachCamera(TPI::CameraC* camera) {
  m_engine->m_camera = camera;
  if (m_engine->m_results) m_engine->m_results->m_camera = camera;
}
}
