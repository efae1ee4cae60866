#include "measure/GblMeasurement.h"

#include "MeasBase.h"
#include "Receiver.h"
#include "Texts.h"
#include "base/HostTexts.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"

namespace GBL {
class MeasurementC::EngineC final : public ABL::MeasBaseC, public GUI::FunctionKeyI {
 public:
  explicit EngineC(MeasurementC& self) : m_self(&self) {}

  ABL::SurveyModelC* GetModelOfBase() const override { return m_model.p; }
  ABL::SystemStateC::MeasSysT GetSystemOfBase() const override { return ABL::SystemStateC::MS_Gps; }
  void TakeInstrument() override {
    m_onEpoch.Attach(ReceiverC::Instance().GetSubject());
    m_keys.Init();  // in front the corrections may have been switched on or off
  }
  // The pole goes to another point now. What it has measured here waits to be stored.
  void LeaveInstrument() override {
    m_onEpoch.Detach();
    if (m_active && m_state == SS_Measuring && TakeMean()) SetState(SS_Measured);
  }
  void RefreshKeys() override {
    if (m_state == SS_Ready) SetState(m_state);
  }
  bool HoldsJob() const override { return m_state != SS_Ready; }
  GUI::ControllerC* GetController() const { return dynamic_cast<GUI::ControllerC*>(m_self); }

  void OnF1Pressed() override {
    if (!m_self) return;
    if (m_state == SS_Ready)
      m_self->StartOccupation();
    else if (m_state == SS_Measuring)
      m_self->StopOccupation();
    else
      m_self->Store();
  }
  void OnSHF2Pressed() override {
    if (m_self && m_state == SS_Ready) ChangeSystem(GetController());
  }
  void OnSHF5Pressed() override {
    if (m_self && m_self->TogglePointIdMode()) m_self->UpdateDisplay(m_state);
  }

  void Activate(bool on) {
    if (std::exchange(m_active, on) == on) return;
    ReceiverC::Instance().Use(on);
    if (on) {
      Enter();
      TakeInstrument();
      m_onPulses.Attach(ReceiverC::Instance().GetSubject());
    } else {
      m_onPulses.Detach();
      LeaveInstrument();
      Leave();
    }
  }
  void SetState(SurveyStateT state) {
    m_state = state;
    if (m_model) SetStateOf(*m_model, state);
    if (m_self && m_active) m_self->UpdateDisplay(state);
  }
  bool TakeMean();
  void FollowModel() {
    m_onModel.Detach();
    if (m_model) m_onModel.Attach(m_model->GetSubject());
  }

  MeasurementC* m_self;
  Ptr<SurveyModelC> m_model;
  SurveyStateT m_state = SS_Ready;
  bool m_unattended = false;
  bool m_active = false;
  std::vector<ReceiverC::EpochS> m_epochs;
  std::unique_ptr<ABL::MeasResultsC> m_results;
  KeyHandlerC m_keys;

 private:
  void OnEpoch(int number, int);
  void OnPulses(int, int);
  // Who corrects the antenna height here means the whole occupation. An app in between may have had another pole.
  void OnModel(int event, int) {
    if (event != ABL::SE_MeasConfig) return;
    for (auto& epoch : m_epochs) epoch.antenna = ReceiverC::Instance().Antenna();
    if (m_state == SS_Measured) TakeMean();
  }
  std::map<int, uint16_t> m_pulses;
  OBS::ObserverC m_onEpoch{this, &EngineC::OnEpoch}, m_onPulses{this, &EngineC::OnPulses},
      m_onModel{this, &EngineC::OnModel};
};

namespace {
void SetPositionsTaken(SDI::GPSMeasDataC& data, size_t count) {
  data.SetEpochCount(unsigned(count));
  if (!data.GetRtkInfo()) return;
  SDI::GPSMeasDataC::RtkInfoT rtk = *data.GetRtkInfo();
  rtk.positionsUsed = std::max(1, int(count));
  data.SetRtkInfo(&rtk);
}
}

void MeasurementC::EngineC::OnEpoch(int number, int) {
  const auto keep = m_self ? m_self->m_engine : nullptr;  // a hook may close the survey
  if (!keep || !m_model) return;
  const ReceiverC::EpochS epoch = ReceiverC::Instance().GetEpoch();
  if (m_state != SS_Measured) {
    SDI::GPSMeasDataC data = epoch.data;
    const bool usable = epoch.position.GetNumOfDimensions() == 3;
    if (m_state == SS_Measuring && usable) m_epochs.push_back(epoch);
    SetPositionsTaken(data, m_epochs.size());
    m_model->SetEpoch(data);
    m_model->SetAntenna(epoch.antenna);
  }
  m_self->OnPositionUpdate(number, 0);
}

// Also beneath another survey: what gives the signal does not wait.
void MeasurementC::EngineC::OnPulses(int, int) {
  const auto keep = m_self ? m_self->m_engine : nullptr;
  if (!keep || !m_model) return;
  const ReceiverC::EpochS epoch = ReceiverC::Instance().GetEpoch();
  for (const ReceiverC::PulseS& pulse : std::vector(ReceiverC::Instance().GetPulses())) {
    if (!m_self || !m_active) return;
    const SDI::PositionC position = m_model->GetPosition();
    const SDI::GPSMeasDataC data = m_model->GetEpoch();
    const SDI::AntennaC antenna = m_model->GetAntenna();
    const double seconds = (pulse.time - 44244) * 86400 + ZETA::GPS_LEAP_SECONDS;  // since the begin of GPS time
    constexpr int64_t ticksOfWeek = 604800 * 100000LL;  // of 10 microseconds; a day number resolves about one
    const int64_t ticks = std::llround(seconds * 1e5), inWeek = ticks % ticksOfWeek;
    m_model->SetEvent(pulse.channel, {++m_pulses[pulse.channel], uint32_t(inWeek / 100), uint16_t(ticks / ticksOfWeek),
                                      uint32_t(inWeek % 100 * 10000)});
    m_model->SetPosition(pulse.position);
    m_model->SetEpoch(epoch.data);
    m_model->SetAntenna(epoch.antenna);
    m_self->OnEventReceived(1, pulse.channel);
    if (!m_self) return;
    m_model->SetPosition(position);
    m_model->SetEpoch(data);
    m_model->SetAntenna(antenna);
  }
}

namespace {
// A pole that was carried on before the end: how far the positions lie apart tells more of their mean than a fix does.
void WidenByMovement(SDI::PositionC& mean, const std::vector<ReceiverC::EpochS>& epochs) {
  constexpr double earthRadius = 6371000;  // metres
  double squares = 0, weights = 0, cq = 0;
  for (const auto& epoch : epochs) {
    if (!epoch.position.GetQuality().GetCQ(3, cq) || cq <= 0) continue;
    const double north = epoch.position.GetOrd1() - mean.GetOrd1();
    const double east = (epoch.position.GetOrd2() - mean.GetOrd2()) * std::cos(mean.GetOrd1());
    squares += std::pow(std::hypot(north, east) * earthRadius / (cq * cq), 2);
    weights += 1 / (cq * cq);
  }
  SDI::QualityC quality = mean.GetQuality();
  if (!quality.GetCQ(3, cq) || squares <= std::pow(weights * cq, 2)) return;
  auto covariance = quality.GetCovariance();
  for (double& value : covariance) value *= squares / std::pow(weights * cq, 2);
  quality.SetCovariance(covariance, quality.GetValidFlags());
  mean.SetQuality(quality);
}
}

bool MeasurementC::EngineC::TakeMean() {
  if (m_epochs.empty()) return false;
  const SDI::PositionC& first = m_epochs.front().position;
  const auto getHeight = [](const auto& epoch) { return epoch.antennaPosition.GetOrd3() - epoch.antenna.GetHeight(); };
  double a = 0, b = 0, c = 0, sum = 0, most = 0;
  const ReceiverC::EpochS* best = nullptr;  // its quality is that of the mean, also when the fix was lost at the end
  for (const auto& epoch : m_epochs) {
    double cq = 0;
    const double weight = epoch.position.GetQuality().GetCQ(3, cq) && cq > 0 ? 1 / (cq * cq) : 1;
    if (weight >= most) most = weight, best = &epoch;
    a += weight * (epoch.position.GetOrd1() - first.GetOrd1());
    b += weight * (epoch.position.GetOrd2() - first.GetOrd2());
    c += weight * getHeight(epoch);
    sum += weight;
  }
  SDI::PositionC mean = best->position;
  mean.SetCoordinates({first.GetOrd1() + a / sum, first.GetOrd2() + b / sum, c / sum});
  WidenByMovement(mean, m_epochs);
  SDI::GPSMeasDataC data = best->data;
  data.SetTime(m_epochs.back().data.GetTime());
  SetPositionsTaken(data, m_epochs.size());
  data.SetStartEpoch(m_epochs.front().data.GetTime());
  data.SetObservationSpan(m_epochs.back().data.GetTime() - m_epochs.front().data.GetTime());
  data.SetAntennaHeight(m_epochs.back().antenna.GetHeight());
  m_model->SetEpoch(data);
  m_model->SetAntenna(m_epochs.back().antenna);
  m_model->SetPosition(mean);
  TellPosition(*m_model, m_epochs.back().number);
  return true;
}

MeasurementC::MeasurementC() : m_engine(std::make_shared<EngineC>(*this)) {}
MeasurementC::~MeasurementC() {
  m_engine->m_self = nullptr;
  m_engine->Activate(false);
}

void MeasurementC::SetSurveyModel(Ptr<SurveyModelC> model) {
  m_engine->m_model = model;
  m_engine->FollowModel();
}
SurveyModelC* MeasurementC::GetSurveyModel() const { return m_engine->m_model.p; }

void MeasurementC::ActivateMeasurement() {
  m_engine->Activate(true);
  if (GetSurveyModel()) GetIdGenerator()->Renew();
  m_engine->SetState(m_engine->m_state);
}
void MeasurementC::DeactivateMeasurement(int) {
  AbortOccupation();
  m_engine->Activate(false);
  m_engine->m_state = SS_Ready;
}

bool MeasurementC::StartOccupation() {
  if (m_engine->m_state != SS_Ready || !GetSurveyModel() || IsPointIdEmpty()) return false;
  if (ReceiverC::Instance().GetEpoch().position.GetNumOfDimensions() < 3) return false;
  m_engine->m_epochs.clear();
  m_engine->SetState(SS_Measuring);
  return true;
}

bool MeasurementC::StopOccupation() {
  if (m_engine->m_state != SS_Measuring) return false;
  if (m_engine->m_epochs.empty() && ReceiverC::Instance().GetEpoch().position.GetNumOfDimensions() == 3) {
    m_engine->m_epochs.push_back(ReceiverC::Instance().GetEpoch());  // stopped within the first second
    m_engine->m_epochs.back().antenna = ReceiverC::Instance().Antenna();
  }
  if (!m_engine->TakeMean()) return false;
  m_engine->SetState(SS_Measured);
  return true;
}

bool MeasurementC::Store() {
  EngineC& engine = *m_engine;
  SurveyModelC* model = GetSurveyModel();
  if (!model || model->GetPosition().GetNumOfDimensions() < 2) {
    GUI::ShowHostMessage(MESSAGE_MeasureFirst);
    return false;
  }
  if (!PrepareStore()) return false;
  ABL::MeasResultsC* results = GetMeasResults();
  results->SetTime(BSS::ClockC::Instance().Now());
  if (!results->Store()) return false;
  results->Finish();
  results->ShowPointStoreMessage();
  if (results->IsAveraged()) HandlePointAveraging();
  GetIdGenerator()->GenerateNextPointIdAfterStore();
  engine.m_epochs.clear();
  engine.SetState(SS_Ready);
  engine.CloseAfterOnePoint(engine.GetController());
  return true;
}

void MeasurementC::HandlePointAveraging() {
  if (!GetMeasResults()->GetAverageHelper()->IsOutOfLimit()) return;
  auto editor = CreatePntAverageController(nullptr);
  if (!editor) return;
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  if (app->SetController(std::move(editor))) GUI::AppMgntC::Instance()->SetActiveApp(std::move(app));
}

void MeasurementC::OnPositionUpdate(int event, int) {
  SurveyModelC* model = GetSurveyModel();
  if (!model || m_engine->m_state == SS_Measured) return;  // the mean waits to be stored
  model->SetPosition(ReceiverC::Instance().GetEpoch().position);
  ABL::MeasBaseC::TellPosition(*model, event);
}
void MeasurementC::OnEventReceived(int, int) {}

void MeasurementC::UpdateDisplay(SurveyStateT state) {
  SIM::NoteHook("UpdateDisplay(%d)", int(state));
  EngineC& engine = *m_engine;
  GUI::ControllerC* controller = engine.GetController();
  if (!controller) return;
  static const std::map<int, unsigned> labels{
      {SS_Ready, HOST_Measure}, {SS_Measuring, HOST_Stop}, {SS_Measured, HOST_Store}};
  controller->SetFunctionKey(GUI::FK1, Text(labels.at(state)), &engine);
  for (int key : {GUI::SHFK2, GUI::SHFK5}) controller->RemoveFunctionKey(key);
  if (state == SS_Ready) engine.OfferKeysOfReady(*controller, &engine, *this);
  controller->RefreshFunctionKeys();
}

bool MeasurementC::AbortOccupation() {
  const bool running = m_engine->m_state != SS_Ready;
  m_engine->m_epochs.clear();
  return running;
}
void MeasurementC::SetMeasState(SurveyStateT state) { m_engine->SetState(state); }
SurveyStateT MeasurementC::GetMeasState() const { return m_engine->m_state; }

bool MeasurementC::HandleEndSurvey() {
  if (m_engine->m_state == SS_Ready) return true;
  std::vector<ReceiverC::EpochS>& epochs = m_engine->m_epochs;
  const size_t measured = std::max<size_t>(epochs.size(), 1);
  const int answer = GUI::ShowHostMessage(MESSAGE_AskStorePoint);
  if (answer == GUI::MessageDialogC::MBR_Yes) {
    epochs.resize(std::min(epochs.size(), measured));  // the pole may have been carried on meanwhile
    return (m_engine->m_state == SS_Measured || StopOccupation()) && Store();
  }
  if (answer != GUI::MessageDialogC::MBR_No) return false;
  AbortOccupation();
  SetMeasState(SS_Ready);
  return true;
}

bool MeasurementC::IsPointIdEmpty() const { return ABL::MeasBaseC::IsPointIdMissing(GetSurveyModel()); }

bool MeasurementC::PrepareStore() {
  SurveyModelC* model = GetSurveyModel();
  if (!model || IsPointIdEmpty()) return false;
  if (!m_engine->m_unattended && !ABL::CheckPointId(*model)) return false;
  ABL::MeasBaseC::Arm(*GetMeasResults(), *model);
  return true;
}

void MeasurementC::SetUnattended(bool on) { m_engine->m_unattended = on; }
bool MeasurementC::TogglePointIdMode() { return GetIdGenerator()->TogglePointIdMode(); }
KeyHandlerC* MeasurementC::GetKeyHandler() { return &m_engine->m_keys; }
ABL::MeasResultsC* MeasurementC::GetMeasResults() {
  if (!m_engine->m_results) m_engine->m_results = std::make_unique<ABL::MeasResultsC>();
  return m_engine->m_results.get();
}
ABL::IdGeneratorC* MeasurementC::GetIdGenerator() { return m_engine->GetIdGenerator(); }
ODM::DbApplicationRefC MeasurementC::CreateApplication(const StringC& name, int kind, int appId, int version) {
  return ABL::CreateApplicationRecord(name, kind, appId, version);
}
std::unique_ptr<GUI::ControllerC> MeasurementC::CreatePntAverageController(ODM::DbDatabaseC*) {
  return ABL::CreatePointEditor(GetSurveyModel());
}

namespace {
class MeasStartControllerC : public GUI::ControllerC {
 public:
  void OnControllerActivated() override {
    GUI::ControllerC::OnControllerActivated();
    ABL::MeasBaseC::TakeIfThere(ABL::SystemStateC::MS_Gps);
    const unsigned reason = !SIM::Scene().hasReceiver ? unsigned(T_NoReceiver)
                            : !ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Gps)
                                ? unsigned(T_GnssNotActive)
                                : 0u;
    if (reason) GUI::ShowMessage(GUI::MessageDialogC::MT_Error, 0, Text(reason));
    Close(reason ? GUI::EC_KEY_ESC : GUI::EC_KEY_CONT);
  }
};
}
std::unique_ptr<GUI::ControllerC> MeasurementC::CreateMeasStartController(unsigned) {
  return std::make_unique<MeasStartControllerC>();
}

// ---- the real-time correction link

void KeyHandlerC::SetKey(int index, GUI::FunctionKeyI* owner) {
  m_key = index;
  m_owner = owner;
  Init();
}
void KeyHandlerC::Init() {
  if (auto* bar = dynamic_cast<GUI::FunctionKeyEventI*>(m_owner))
    bar->SetFunctionKey(m_key, Text(IsOn() ? T_Disconnect : T_Connect), m_owner, m_enabled);
}
void KeyHandlerC::Enable(bool on) {
  m_enabled = on;
  Init();
}
bool KeyHandlerC::IsOn() const { return ReceiverC::Instance().IsCorrected(); }
void KeyHandlerC::SwitchOff() {
  ReceiverC::Instance().SetCorrected(false);
  Init();
}
void KeyHandlerC::SwitchOn() {
  ReceiverC::Instance().SetCorrected(true);
  Init();
}
}
