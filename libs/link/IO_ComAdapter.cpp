#include "link/IO_ComAdapter.h"

#include "LNK_Texts.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "brannlib/files/IO_TextRecord.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/Unattended.h"

namespace IO {
namespace {
constexpr size_t LONGEST_LINE = 253;  // with CR LF it fits the buffers of the peers
constexpr size_t MOST_TOGETHER = 100;

std::set<std::wstring>& Admitted() {
  static std::set<std::wstring> addresses;
  return addresses;
}
const bool s_resets = (BSS::TestHostC::AtReset([] { Admitted().clear(); }), true);

bool ToId(std::string_view text, unsigned& id) {
  int64_t number = 0;
  if (!ToInteger(text, number) || number < 0 || number > UINT_MAX) return false;
  id = unsigned(number);
  return true;
}
}

bool IsInFront(const GUI::ControllerC& screen) {
  const GUI::AppMgntC& apps = *GUI::AppMgntC::Instance();
  return apps.GetActiveController() == &screen && !apps.IsInputBlocked();
}

bool FinishEdit(const GUI::ControllerC& screen) {
  const GUI::UnattendedC alone(0);
  const auto* pages = dynamic_cast<const GUI::TabbedDialogC*>(screen.GetActiveDialog());
  const auto* page = pages ? dynamic_cast<const GUI::DialogC*>(pages->GetShownPage()) : nullptr;
  GUI::CtrlC* line = page ? page->GetCtrl(page->GetFocusedId()) : nullptr;
  return !line || line->FinishEdit();
}

// ---- ComMessage

ComMessage::~ComMessage() { Reply(RC_Failed); }

bool ComMessage::Reply(unsigned code, std::string_view values) {
  const auto send = std::exchange(m_send, nullptr);
  std::string fields = std::to_string(m_transaction) + ":" + std::to_string(code);
  if (!values.empty()) fields.append(",").append(values);
  return send && send(fields);
}

void ComMessage::Drop() { m_send = nullptr; }

// ---- ComAdapter

ComAdapter::ComAdapter(const ComProtocolS& protocol) : m_protocol(protocol) {
  m_events.Attach(m_channel.GetSubject());
  m_onTimeout.Attach(m_timeout.GetSubject());
}
ComAdapter::~ComAdapter() {
  BSS::EventQueueC::Ui().Cancel(this);
  ForgetPeer();
}

bool ComAdapter::Connect(const Net::ChannelSettingsS& settings) {
  m_refused.clear();
  const bool isOpen = m_channel.Open(settings);
  if (!m_channel.IsConnected()) ForgetPeer();
  return isOpen;
}
void ComAdapter::Disconnect() {
  m_channel.Close();
  ForgetPeer();
}
bool ComAdapter::IsConnected() const { return m_channel.IsConnected(); }
Net::ChannelC& ComAdapter::GetChannel() { return m_channel; }

bool ComAdapter::SendText(std::string_view text) { return m_channel.Send(text); }
bool ComAdapter::SendEvent(std::string_view fields) {
  const std::string event = "%" + m_protocol.name + "E:" + std::string(fields);
  return event.size() <= LONGEST_LINE && SendText(event + "\r\n");
}

ComMessagePtr ComAdapter::GetWaiting() const {
  const ComMessagePtr waiting = m_waiting.lock();
  return waiting && waiting->IsWaiting() ? waiting : nullptr;
}

void ComAdapter::ProcessAgain() {
  if (const ComMessagePtr waiting = GetWaiting()) ProcessMsg(waiting);
}

void ComAdapter::ForgetPeer() {
  m_peer = nullptr;
  m_lines.Clear();
  m_timeout.Stop();
  m_collected.clear();
  if (const ComMessagePtr waiting = GetWaiting()) waiting->Drop();
}

void ComAdapter::OnTimeout(int, int) {
  if (const ComMessagePtr waiting = GetWaiting()) waiting->Reply(RC_Failed);
}

void ComAdapter::OnChannel(int event, int) {
  if (event == Net::ChannelC::CE_Data) return ReadLines();
  if (event == Net::ChannelC::CE_Stranger) return AdmitStranger();
  ForgetPeer();
  if (m_channel.IsConnected()) m_peer = std::make_shared<bool>();
}

void ComAdapter::AdmitStranger() {
  const std::wstring address = m_channel.GetPeerAddress().str();
  bool isAdmitted = Admitted().contains(address);
  if (!isAdmitted && !m_refused.contains(address)) {
    m_peer = std::make_shared<bool>();
    const std::weak_ptr asked = m_peer;
    using BoxT = GUI::MessageDialogC;
    const int answer = GUI::ShowMessage(BoxT::MT_Question, 0, LNK::LNK_APP_ID, LNK::P_LNK_STRANGER,
                                        BoxT::MBR_Yes | BoxT::MBR_No, BoxT::MBR_No, StringC(address));
    isAdmitted = answer == BoxT::MBR_Yes;
    if (isAdmitted) Admitted().insert(address);
    if (asked.expired()) return;  // the link was closed meanwhile
    if (answer == BoxT::MBR_No) m_refused.insert(address);
  }
  m_channel.Admit(isAdmitted);
}

void ComAdapter::ReadLines() {
  const std::weak_ptr peer = m_peer;
  std::string line;
  m_lines.Append(m_channel.TakeReceived());
  while (const auto result = m_lines.Next(line)) {
    if (!m_lines.IsEmpty())  // runs while this request asks the user something, else finds nothing
      BSS::EventQueueC::Ui().Post([this] { ReadLines(); }, this);
    OnLine(line, result == LineBufferC::LR_TooLong);
    if (peer.expired()) return;  // the request ended the link
  }
  ProcessCollected();
}

void ComAdapter::ProcessCollected() {
  if (const auto messages = std::exchange(m_collected, {}); !messages.empty()) ProcessTogether(messages);
}

void ComAdapter::OnLine(const std::string& line, bool isTooLong) {
  const auto message = std::make_shared<ComMessage>();
  message->m_send = [this, peer = std::weak_ptr(m_peer)](const std::string& fields) {
    const std::string answer = "%" + m_protocol.name + "P,0," + fields;
    return !peer.expired() && QTN_ASSERT(answer.size() <= LONGEST_LINE) && SendText(answer + "\r\n");
  };
  const std::string prefix = m_protocol.name + "Q,";
  const size_t colon = std::min(line.find(':'), line.size());
  const std::string_view head = std::string_view(line).substr(0, colon);
  const size_t comma = std::min(head.find(',', prefix.size()), head.size());
  const bool isRequest = head.starts_with(prefix) &&
                         ToId(head.substr(prefix.size(), comma - prefix.size()), message->m_id) &&
                         (comma == head.size() || ToId(head.substr(comma + 1), message->m_transaction));
  if (colon < line.size()) message->m_data = line.substr(colon + 1);

  if (isRequest && !isTooLong && m_protocol.together.contains(message->m_id) && !GetWaiting()) {
    m_collected.push_back(message);
    if (m_collected.size() == MOST_TOGETHER) ProcessCollected();
    return;
  }
  const std::weak_ptr before = m_peer;
  ProcessCollected();
  if (before.expired()) return;

  if (isTooLong) {
    message->Reply(m_protocol.tooLong);
  } else if (!isRequest) {
    m_protocol.unreadable ? void(message->Reply(*m_protocol.unreadable)) : message->Drop();
  } else if (!m_protocol.ids.contains(message->m_id)) {
    message->Reply(m_protocol.unknown);
  } else if (GetWaiting() && !m_protocol.always.contains(message->m_id)) {
    message->Reply(RC_Busy);
  } else {
    UTLEx::ThisAppC::Log().Write(4, "Request %d", int(message->m_id));
    const ComMessagePtr before = GetWaiting();
    m_waiting = message;
    m_timeout.Start(m_protocol.timeoutSec * 1000, false);
    const std::weak_ptr peer = m_peer;
    ProcessMsg(message);
    if (!peer.expired() && before && before->IsWaiting()) m_waiting = before;
  }
}
}
