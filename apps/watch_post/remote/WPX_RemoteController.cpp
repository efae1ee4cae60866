#include "remote/WPX_RemoteController.h"

#include "WPX_Texts.h"
#include "app/AppSystemInfo.h"
#include "base/Queue.h"
#include "job/Points.h"
#include "results/WPX_Measurements.h"
#include "schedule/WPX_Commands.h"

namespace WPX {
namespace {
// What the peer defines stands beside the user's own sets.
class RemoteMonitoringModel : public MonitoringModel {
 protected:
  const wchar_t* GetSetTypeName() const override { return L"WP_RemoteSet"; }
};
class RemoteResectionModel : public ResectionModel {
 protected:
  const wchar_t* GetSetTypeName() const override { return L"WP_RemoteStationWizard"; }
};

// A control point of the job that stands at the same place serves as it is. Else the prism gets one of its own.
void LinkControlPoints(const PositionSet& set) {
  constexpr double samePlace = 1e-4;
  auto* job = ABL::GetMeasJob();
  for (const PositionPtr& position : set.Positions) {
    const auto point =
        job ? job->FindTechnicalPoint(position->Name, SDI::PositionC::CCF_Control) : ODM::DbTechnicalPointRefC();
    if (point.IsValid() && GMPEx::Point(point->GetPosition()).Distance3DTo(position->Design) < samePlace)
      position->TakePoint(point);
  }
}
}

RemoteController::RemoteController(AppModel& model, ComAdapter& link)
    : m_model(&model), m_link(link), m_formerSet(model.GetMonitoringSet()), m_formerSetup(model.GetResectionSet()) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_APPLICATION_NAME));
  auto* page = AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
  m_status = page->AddCtrl(std::make_unique<GUI::TextCtrlC>());
  m_onNextSetup.Attach(m_nextSetup.GetSubject());
  model.SetActiveSet(std::shared_ptr<MonitoringSet>());
  model.SetActiveSet(std::shared_ptr<ResectionSet>());
}

RemoteController::~RemoteController() { BSS::EventQueueC::Ui().Cancel(this); }

void RemoteController::OnControllerActivated() {
  m_unattended.emplace();
  m_link.SetSession([this](Message& message) { Process(message); });
  ShowStatus(Text(m_link.Connect() ? P_WPX_STATE_WAITING_DATA : L_NO_SERIAL_PORT));
  m_onChannel.Attach(m_link.GetChannelSubject());
  ControllerC::OnControllerActivated();
}

void RemoteController::OnControllerClosed(int result) {
  m_link.SetSession({});
  m_onChannel.Detach();
  m_nextSetup.Stop();
  m_unattended.reset();
  m_model->SetOutsideInterval({});
  m_model->SetActiveSet(m_formerSet);
  m_model->SetActiveSet(m_formerSetup);
  ControllerC::OnControllerClosed(result);
}

void RemoteController::ShowStatus(const StringC& line) {
  constexpr size_t mostLines = 10;
  m_lines.push_back(line);
  if (m_lines.size() > mostLines) m_lines.erase(m_lines.begin());
  StringC text;
  for (const StringC& shown : m_lines) text += shown + L"\n";
  m_status->SetText(text);
}

void RemoteController::OnChannel(int event, int) {
  if (event == Net::ChannelC::CE_Connected && m_lines.back() == Text(L_NO_SERIAL_PORT))
    ShowStatus(Text(P_WPX_STATE_WAITING_DATA));
}

// ---- What the peer wants

void RemoteController::Process(Message& message) {
  const bool isBusy = GetActiveController() != nullptr;
  MsgAckT result = ACK_InvalidOperation;
  if (!isBusy) {
    switch (message.GetId()) {
      case MSG_MonitoringSet:
        result = DefineMonitoring(message);
        break;
      case MSG_ResectionSet:
        result = DefineResection(message);
        break;
      case MSG_MonitoringPosition:
        result = AddPosition(m_monitoring, message, *MakePtr<RemoteMonitoringModel>(), Text(P_WPX_REMOTE_SET_SAVED));
        break;
      case MSG_ResectionPosition:
        result = AddPosition(m_resection, message, *MakePtr<RemoteResectionModel>(), Text(P_WPX_RESECTION_SAVED));
        break;
      default:
        return Start(message);
    }
  }
  message.PackAck(result);
}

MsgAckT RemoteController::DefineMonitoring(const Message& message) {
  const auto definition = UnpackMonitoringSet(message.GetFields());
  if (!definition.Set) return ACK_InvalidMessageDefinition;
  definition.Set->DfltReflector = m_reflectors.ToReflectorName(definition.Set->DfltReflector);
  if (definition.Set->DfltReflector.IsEmpty()) return ACK_IllegalValue;
  m_monitoring = definition;
  m_model->SetActiveSet(std::shared_ptr<MonitoringSet>());
  m_lines.clear();
  ShowStatus(Text(P_WPX_NEW_MONITORING_SET));
  return ACK_Ok;
}

MsgAckT RemoteController::DefineResection(const Message& message) {
  constexpr int secondsToRead = 5;
  const auto definition = UnpackResectionSet(message.GetFields());
  if (!definition.Set) return ACK_InvalidMessageDefinition;
  definition.Set->ShowResults = false;
  definition.Set->ShowMeasErrors = true;
  definition.Set->MeasErrorTimeout = secondsToRead;
  m_resection = definition;
  m_nextSetup.Stop();
  m_model->SetActiveSet(std::shared_ptr<ResectionSet>());
  m_lines.clear();
  ShowStatus(Text(P_WPX_NEW_RESECTION_SET));
  return ACK_Ok;
}

// The last one stores the set. Until then the job knows nothing of it.
template <class SetT>
MsgAckT RemoteController::AddPosition(SetDefinition<SetT>& definition, const Message& message, PositionSetModel& store,
                                      StringC savedText) {
  if (!message.IsSetter()) return ACK_InvalidOperation;
  StringC reflector;
  const PositionPtr position = UnpackPosition(message.GetFields(), reflector);
  if (!position) return ACK_InvalidMessageDefinition;
  const auto& set = definition.Set;
  if (!set || int(set->Positions.size()) >= definition.Count) return ACK_InvalidOperation;
  if constexpr (std::is_same_v<SetT, MonitoringSet>) position->MeasConfig = set->MeasConfig;
  reflector = m_reflectors.ToReflectorName(reflector);
  if (reflector.IsEmpty() || !position->SetReflectorByName(reflector) || set->Positions.FindByName(position->Name))
    return ACK_IllegalValue;
  set->Positions.push_back(position);
  ShowStatus(Text(P_WPX_ADD_POINT, position->Name));
  if (int(set->Positions.size()) < definition.Count) return ACK_Ok;

  LinkControlPoints(*set);
  store.SetSet(set);
  if (!store.StoreAsOnly()) {
    set->Positions.pop_back();  // it may be sent again
    ShowStatus(Text(M_WPX_UNHANDLING_ERROR));
    if constexpr (std::is_same_v<SetT, MonitoringSet>) BSS::EventQueueC::Ui().Post([] { CreateNextMeasJob(); }, this);
    return ACK_UndefinedError;
  }
  savedText.Format(savedText, set->Name);
  ShowStatus(savedText);
  m_model->SetActiveSet(set);
  if constexpr (std::is_same_v<SetT, ResectionSet>)
    if (const int interval = GetSetupInterval(*set)) m_nextSetup.StartRepeating(unsigned(interval));
  return ACK_Ok;
}

// ---- Runs

bool RemoteController::LoadSet(unsigned messageId) {
  const auto isLoaded = [](PositionSetModel& sets) {
    return sets.Load({}) == PositionSetModel::E_Ok && !sets.GetSet()->Positions.empty();
  };
  if (messageId == MSG_ResectionMeasure) {
    const auto sets = MakePtr<RemoteResectionModel>();
    if (!isLoaded(*sets)) return false;
    m_model->SetActiveSet(sets->GetResectionSet());
    return true;
  }
  const auto sets = MakePtr<RemoteMonitoringModel>();
  if (!isLoaded(*sets)) return false;
  const auto set = sets->GetMonitoringSet();
  set->BackupOn = m_model->GetEngineeringSettings().ResendMessagesLost;
  m_model->SetActiveSet(set);
  m_model->SetOutsideInterval(set->SleepOn ? set->SleepSeconds : 0);
  return true;
}

void RemoteController::Start(Message& message) {
  const unsigned id = message.GetId();
  // Behind the settings nothing would begin before somebody closes them.
  if (!IsActive() || !LoadSet(id)) return message.PackAck(ACK_InvalidOperation);
  m_link.SetRequest(message);
  message.PackAck(ACK_Ok);
  m_link.SendReply(message);
  message.Clear();
  RunSurvey(id == MSG_MonitoringMeasure ? CTL_MonitoringSurvey : CTL_ResectionSurvey, true);
}

void RemoteController::RunSurvey(int id, bool now) {
  QTN_ASSERT(Run(id, [&] {
    return id == CTL_MonitoringSurvey ? CreateMonitoringMeas(*m_model, {.StartNow = now})
                                      : CreateResectionMeas(*m_model, {.StartNow = now});
  }));
}

bool RemoteController::StopRun() {
  auto* run = dynamic_cast<MeasurementEngineI*>(GetActiveController());
  if (!run) return false;
  run->StopAndClose(GetActiveControllerID() == CTL_MonitoringSurvey ? int(GUI::EC_KEY_ESC) : EC_ResectionCancelled);
  return true;
}

void RemoteController::Resume(const SessionState& former) {
  if (LoadSet(MSG_ResectionMeasure))
    if (const int interval = GetSetupInterval(*m_model->GetResectionSet()))
      m_nextSetup.StartRepeating(unsigned(interval));
  if (!LoadSet(MSG_MonitoringMeasure)) return;
  MonitoringSet& set = *m_model->GetMonitoringSet();
  const bool wasBetweenCycles = former.MeasuringState == MeasurementEngineI::S_Paused && set.SleepOn;
  if (former.MeasuringState != MeasurementEngineI::S_Measuring && !wasBetweenCycles) return;
  set.CycleCount = GetLastCycleNumber(set, former.LastCycleBefore);
  m_link.SetRequest(Message(MSG_MonitoringMeasure, {}, unsigned(former.TransactionId)));
  RunSurvey(CTL_MonitoringSurvey, !wasBetweenCycles || m_model->IsCycleDue());
}

void RemoteController::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  if (result == GUI::EC_KEY_QUIT) return;
  RemoveController(id);
  const bool isSetupDue = m_model->GetScheduler().GetEvent(EVENT_StationWizard).has_value();
  if (id == CTL_ResectionSurvey) {
    ShowStatus(Text(result == EC_ResectionDone    ? I_WPX_RESECTION_DONE
                    : result == EC_ResectionError ? I_WPX_RESECTION_FAIL
                                                  : I_WPX_RESECTION_CANCELED));
    return;
  }
  m_model->StopScheduler();
  m_model->StoreConfig();
  if (isSetupDue) OnSetupDue(0, 0);
}

// A cycle that runs ends first.
void RemoteController::OnSetupDue(int, int) {
  if (m_model->GetEngine())
    m_model->GetScheduler().Add({.Id = EVENT_StationWizard, .StartUtc = BSS::ClockC::Instance().NowUtc()},
                                std::make_unique<MeasureResectionCmd>(*m_model));
  else if (IsActive() && !GetActiveController() && m_model->GetResectionSet())
    RunSurvey(CTL_ResectionSurvey, true);
}
}
