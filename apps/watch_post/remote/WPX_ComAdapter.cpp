#include "remote/WPX_ComAdapter.h"

#include "WPX_Texts.h"
#include "base/Queue.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "remote/WPX_MessageData.h"

namespace WPX {
namespace {
constexpr int MSG_TakeControl = 8000, KEY_OfPeer = 11, QUIET_MS = 2000;

LOG::ChannelC& Log() { return UTLEx::ThisAppC::Log(); }

bool IsResult(const Message& message) {
  return message.GetId() == MSG_MonitoringMeasure || message.GetId() == MSG_ResectionMeasure;
}
}

ComAdapter::ComAdapter(AppModel& model, SessionGuard& guard)
    : m_model(model),
      m_guard(guard),
      m_measuringState(PackMeasuringState({}, MeasurementEngineI::S_Idle, 0)),
      m_queue(guard) {
  m_onChannel.Attach(m_channel.GetSubject());
  m_onQuiet.Attach(m_quiet.GetSubject());
}
ComAdapter::~ComAdapter() {
  BSS::EventQueueC::Ui().Cancel(this);
  Disconnect();
}

bool ComAdapter::Connect() {
  if (!IsOn()) StartWatching();
  return m_channel.Open({.transport = Net::TransportT::Device, .device = L"RS232"});
}

void ComAdapter::Disconnect() {
  StopWatching();
  m_channel.Close();
  m_lines.Clear();
  m_boxes.clear();
}

// ---- What comes in

void ComAdapter::OnChannel(int event, int) {
  if (event != Net::ChannelC::CE_Data) {
    m_lines.Clear();  // another peer does not go on with half a line
    m_copies = m_staleAcks = 0;
    if (event != Net::ChannelC::CE_Connected) return;
    m_channel.Send("\n");  // ends half a line that the peer may still hold
    SendFirst();           // a line that comes late, or back, has something waiting
    return;
  }
  m_lines.Append(m_channel.TakeReceived());
  ReadLines();
}

void ComAdapter::ReadLines() {
  std::string line;
  for (auto result = m_lines.Next(line); result != IO::LineBufferC::LR_None; result = m_lines.Next(line)) {
    if (result != IO::LineBufferC::LR_Line) continue;
    if (!m_lines.IsEmpty())  // runs while a message about this line waits for the user, else finds nothing
      BSS::EventQueueC::Ui().Post([this] { ReadLines(); }, this);
    Log().Write(LOG::Detail, "Received: %s", line.substr(0, 120));
    Message message;
    if (message.Read("%" + line))
      ProcessMsg(message);
    else if (message.IsResponse())
      Write(message);
  }
}

void ComAdapter::ProcessMsg(Message& message) {
  const bool isAck = message.IsResponse() && message.GetId() == MSG_Ack;
  unsigned acknowledged = 0;
  int code = ACK_Ok;
  // A line may bring back what the app has said itself. Nothing of that is answered, else it goes on for ever.
  if (message.IsResponse() && (!isAck || (message.UnPackAck(acknowledged, code) && acknowledged == MSG_Ack))) return;
  if (!AnswerAlways(message)) {
    if (!m_queue.IsEmpty()) return ProcessWhileWaiting(message);
    if (isAck && code == ACK_Ok) return;
    if (message.GetId() == MSG_PendingMessages)
      message.PackMessageData(MSG_PendingMessages, "0");
    else if (message.GetId() == MSG_PressFunctionKey)
      message.PackAck(PressFunctionKey(message));
    else if (message.GetId() == MSG_MonitoringMeasure && !m_runs.empty())
      RestartRun(message);
    else if (m_session && message.GetId() >= MSG_MonitoringSet && message.GetId() <= MSG_ResectionMeasure)
      m_session(message);
    else
      message.PackAck(ACK_UnrecognisedId);
  }
  if (!message.IsEmpty()) SendReply(message);
}

// False: it is for somebody else.
bool ComAdapter::AnswerAlways(Message& message) {
  switch (message.GetId()) {
    case MSG_Ping:
      message.PackAck(ACK_Ok);
      return true;
    case MSG_AppState:
      AnswerAppState(message);
      return true;
    case MSG_MeasuringState:
      message.PackMessageData(MSG_MeasuringState, m_measuringState);
      return true;
    case MSG_ReflectorNames:
      message.PackMessageData(MSG_ReflectorNames, PackReflectorNames());
      return true;
    case MSG_PauseResume:
    case MSG_Skip:
    case MSG_Stop:
      if (m_runs.empty()) return false;
      SteerRun(message);
      return true;
    case MSG_MonitoringSet:
    case MSG_ResectionSet:
      if (message.IsSetter()) return false;
      AnswerSet(message);
      return true;
    default:
      return false;
  }
}

void ComAdapter::AnswerAppState(Message& message) {
  int wanted = 0;
  if (!message.IsSetter())
    message.PackMessageData(MSG_AppState, std::to_string(m_guard.IsRestoring() ? 0 : m_guard.Get().AppState));
  else if (message.GetFields().size() != 1 || !ToInteger(message.GetFields()[0], wanted))
    message.PackAck(ACK_UndefinedError);
  else if (m_guard.IsRestoring())
    message.PackMessageData(MSG_AppState, "0");
  else if (wanted != AS_Remote)
    message.PackAck(ACK_IllegalValue);
  else
    m_changeState(message);
}

void ComAdapter::AnswerSet(Message& message) const {
  const auto monitoring = m_model.GetMonitoringSet();
  const auto resection = m_model.GetResectionSet();
  if (message.GetId() == MSG_MonitoringSet && monitoring)
    message.PackMessageData(MSG_MonitoringSet, PackMonitoringSet(*monitoring));
  else if (message.GetId() == MSG_ResectionSet && resection)
    message.PackMessageData(MSG_ResectionSet, PackResectionSet(*resection));
  else
    message.PackAck(ACK_InvalidOperation);
}

void ComAdapter::SteerRun(Message& message) {
  const unsigned command = message.GetId();
  message.PackAck(ACK_Ok);
  SendReply(message);
  message.Clear();
  const RunS run = m_runs.back();
  if (command == MSG_Skip) {
    GUI::ShowInfo(Text(K_WPX_SKIP));
    run.engine->SkipPosition();
  } else if (command == MSG_PauseResume) {
    const bool isPaused = run.engine->GetState() == MeasurementEngineI::S_Paused;
    GUI::ShowInfo(HostText(isPaused ? HOST_Resume : HOST_Pause));
    isPaused ? run.engine->Resume() : run.engine->Pause();
  } else {
    GUI::ShowInfo(HostText(HOST_Stop));
    run.kind == RK_Resection ? run.engine->StopAndClose(EC_ResectionCancelled) : run.engine->Stop();
  }
}

// A set that is open already is measured once more.
void ComAdapter::RestartRun(Message& message) {
  const auto state = m_runs.back().engine->GetState();
  if (m_runs.back().kind != RK_Monitoring || state == MeasurementEngineI::S_Measuring ||
      state == MeasurementEngineI::S_WaitingUser)
    return message.PackAck(ACK_InvalidOperation);
  SetRequest(message);
  m_runs.back().transactionId = std::exchange(m_request, 0);
  message.PackAck(ACK_Ok);
  SendReply(message);
  message.Clear();
  m_runs.back().engine->Start();
}

MsgAckT ComAdapter::PressFunctionKey(const Message& message) {
  int box = 0, key = 0;
  const Message::FieldsT& fields = message.GetFields();
  if (fields.size() != 2 || !ToInteger(fields[0], box) || !ToInteger(fields[1], key)) return ACK_UndefinedError;
  const bool isNotice = !m_boxes.empty() && m_boxes.back().second;
  return isNotice && PressKeyIfAllowed(key) ? ACK_Ok : ACK_IllegalValue;
}

// ---- What goes out

bool ComAdapter::Write(const Message& message) {
  Log().Write(LOG::Detail, "Sending: %s", message.GetAscii().substr(0, 120));
  return m_channel.Send(message.GetAscii());
}

bool ComAdapter::SendReply(const Message& message) { return Write(message); }

bool ComAdapter::Send(const Message& message) {
  if (!IsOn()) return false;
  if (!m_isAcknowledged && m_queue.IsEmpty()) return Write(message);
  const bool isFirst = m_queue.IsEmpty();
  if (!m_queue.Add(message)) return false;
  if (isFirst || IsResult(message)) SendFirst();  // a new result tries the oldest message again
  return true;
}

bool ComAdapter::SendOfRun(unsigned id, const std::string& values) {
  return Send(Message(id, values, m_runs.empty() ? 0 : m_runs.back().transactionId));
}

void ComAdapter::SendFirst() {
  if (!m_queue.IsEmpty() && Write(m_queue.GetFirst())) ++m_copies;
}

void ComAdapter::ProcessWhileWaiting(Message& message) {
  if (message.GetId() == MSG_PendingMessages) {
    m_isCountWanted = true;
    Write(Message(MSG_PendingMessages, std::to_string(m_queue.GetCount())));
    SendFirst();
  } else if (message.IsResponse()) {
    OnAcknowledged(message);
  } else {
    message.PackAck(ACK_ConsecutiveRequest);
    Write(message);
  }
}

void ComAdapter::OnAcknowledged(Message& message) {
  if (m_staleAcks > 0) {
    --m_staleAcks;
    return m_quiet.Start(QUIET_MS, false);
  }
  const Message& first = m_queue.GetFirst();
  unsigned id = 0;
  int code = 0;
  if (message.GetTransactionId() != first.GetTransactionId()) {
    message.PackAck(ACK_TransactionIdMismatch);
    return void(Write(message));
  }
  if (!message.UnPackAck(id, code)) return;
  const bool isThis = id == first.GetId();
  if ((isThis && code == ACK_BadChecksum) || (!isThis && code != ACK_ConsecutiveRequest)) return SendFirst();
  m_queue.RemoveFirst();
  m_staleAcks = std::max(std::exchange(m_copies, 0) - 1, 0);
  SendFirst();
  if (m_queue.IsEmpty() && std::exchange(m_isCountWanted, false)) Write(Message(MSG_PendingMessages, "0"));
}

void ComAdapter::DropMessages() {
  m_queue.Clear();
  m_copies = m_staleAcks = 0;
}

// The copies that were still missing have been lost on the line.
void ComAdapter::OnQuiet(int, int) {
  m_staleAcks = m_copies = 0;
  SendFirst();
}

void ComAdapter::SetAppState(int state, Message* answer) {
  const bool isNew = m_guard.Get().AppState != state;
  m_guard.Change([state](SessionState& session) { session.AppState = state; });
  if (answer)
    answer->PackMessageData(MSG_AppState, std::to_string(state));
  else if (isNew)
    TellAppState();
}

void ComAdapter::TellAppState() { Send(Message(MSG_AppState, std::to_string(m_guard.Get().AppState))); }

void ComAdapter::SetRequest(const Message& request) {
  m_request = request.GetTransactionId();
  m_guard.Change([this](SessionState& session) { session.TransactionId = int(m_request); });
}

// ---- Runs

void ComAdapter::OnRunBegins(MeasurementEngineI& engine, const PositionSet& set) {
  const auto* monitoring = dynamic_cast<const MonitoringSet*>(&set);
  m_runs.push_back({&engine, monitoring ? RK_Monitoring : RK_Resection, set.Name, std::exchange(m_request, 0)});
  if (monitoring) {
    m_isAcknowledged = monitoring->BackupOn;
    m_isAcknowledged ? m_queue.Open(set.Name) : DropMessages();
  }
  UpdateSessionState();
}

void ComAdapter::OnRunEnds(MeasurementEngineI& engine) {
  std::erase_if(m_runs, [&](const RunS& run) { return run.engine == &engine; });
  UpdateSessionState();
}

void ComAdapter::UpdateSessionState() {
  if (!IsRemote(m_guard.Get().AppState)) return;
  SetAppState(m_runs.empty() ? AS_Remote : m_runs.back().kind == RK_Monitoring ? AS_Farwatch : AS_RemoteResection);
}

void ComAdapter::OnMeasuringState(int engineState) {
  if (m_runs.empty()) return;
  const RunS& run = m_runs.back();
  const bool isKnown = engineState == MeasurementEngineI::S_Measuring || engineState == MeasurementEngineI::S_Paused;
  m_measuringState =
      PackMeasuringState(run.setName, isKnown ? engineState : int(MeasurementEngineI::S_Stoped), run.kind);
  SendOfRun(MSG_MeasuringState, m_measuringState);
}

void ComAdapter::OnPositionMeas(const PositionMeasReport& report) {
  const bool isSetup = !m_runs.empty() && m_runs.back().kind == RK_Resection;
  SendOfRun(isSetup ? MSG_ResectionMeasure : MSG_MonitoringMeasure, PackMeasureResult(report));
}
void ComAdapter::OnResectionResidual(const ResidualReport& report) {
  SendOfRun(MSG_ResectionResidual, PackResectionResidual(report));
}
void ComAdapter::OnResectionResult(const ResectionReport& report) {
  SendOfRun(MSG_ResectionResult, PackResectionResult(report));
}

// ---- Message boxes

void ComAdapter::OnMessageRaised(const MessageData& box) {
  const bool isNotice = box.Keys.count() == 1;
  m_boxes.emplace_back(box.Id, isNotice);
  if (isNotice) AddRule(box.Nr, KEY_OfPeer);
  if (box.Nr != MSG_TakeControl) Send(Message(MSG_ModalDialog, PackModalDialog(box)));
}

void ComAdapter::OnMessageClosed(const MessageData& box) {
  std::erase_if(m_boxes, [&](const auto& open) { return open.first == box.Id; });
  if (box.Nr != MSG_TakeControl) Send(Message(MSG_ModalDialogClosed, PackModalDialogClosed(box)));
}
}
