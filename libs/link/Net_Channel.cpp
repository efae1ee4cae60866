#include "link/Net_Channel.h"

#include <cerrno>
#include <condition_variable>
#include <future>

#include "base/Platform.h"
#include "base/Queue.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "gui/Inputs.h"

namespace Net {
namespace {
using namespace std::chrono_literals;
using EventT = ChannelC::EventT;
constexpr unsigned POLL_MS = 20;
constexpr std::chrono::milliseconds RETRY_AFTER = 5s, DIAL_AGAIN_AFTER = 1s, STALLED_AFTER = 5s, ENDS_WITHIN = 200ms,
                                    LAST_WORDS_WITHIN = 150ms;
constexpr size_t MOST_WAITING = 64 * 1024, BYTES_PER_READ = 16 * 1024;

// ---- The ways that bytes can take. Each is used by one thread

class PipeI {
 public:
  virtual ~PipeI() = default;
  // Both answer the number of bytes; 0: none now; -1: the peer is gone.
  virtual int Receive(char*, size_t) = 0;
  virtual int Send(const char*, size_t) = 0;
  virtual void WaitForData(unsigned ms) = 0;
};

class StreamPipeC : public PipeI {
 public:
  explicit StreamPipeC(std::unique_ptr<PLT::SocketC> socket) : m_socket(std::move(socket)) {}
  int Receive(char* to, size_t size) override {
    const int count = m_socket->Receive(to, size);
    return count > 0 ? count : count < 0 && m_socket->WouldBlock() ? 0 : -1;
  }
  int Send(const char* data, size_t size) override {
    const int count = m_socket->Send(data, size);
    return count >= 0 ? count : m_socket->WouldBlock() ? 0 : -1;
  }
  void WaitForData(unsigned ms) override { m_socket->WaitReadable(ms); }

 private:
  std::unique_ptr<PLT::SocketC> m_socket;
};

// Nobody can tell whether the peer is there; a packet that nobody takes is lost.
class PacketPipeC : public PipeI {
 public:
  bool Open(const std::string& host, unsigned port) {
    return m_socket.Open(host.c_str(), port, true, port) == 0 || m_socket.Open(host.c_str(), port, true) == 0;
  }
  int Receive(char* to, size_t size) override { return std::max(m_socket.Receive(to, size), 0); }
  int Send(const char* data, size_t size) override {
    int count = m_socket.Send(data, size);
    if (count < 0 && !m_socket.WouldBlock()) count = m_socket.Send(data, size);  // the failure was an earlier packet's
    return count < 0 && m_socket.WouldBlock() ? 0 : int(size);
  }
  void WaitForData(unsigned ms) override { m_socket.WaitReadable(ms); }

 private:
  PLT::SocketC m_socket{PLT::SocketC::Udp};
};

class SerialPipeC : public PipeI {
 public:
  bool Open(const std::string& port, const IO::RS232::PortSettings& line) {
    constexpr std::array<int, 12> bauds = {0,     1200,  2400,  4800,   9600,   19200,
                                           38400, 56000, 57600, 115200, 230400, 921600};
    PLT::SerialPortC::SettingsT settings;
    settings.baud = bauds.at(line.baudrate);
    settings.dataBits = line.dataBits;
    settings.parity = line.parity == IO::RS232::eParityOdd ? 1 : line.parity == IO::RS232::eParityEven ? 2 : 0;
    settings.stopBits = line.stopBit == IO::RS232::eStopbit2 ? 1 : 0;
    settings.flow = line.flowControl == IO::RS232::eFlowHardware ? 1 : 0;
    return m_port.Open(port.c_str(), settings);
  }
  int Receive(char* to, size_t size) override { return m_port.Read(to, size, 0); }
  int Send(const char* data, size_t size) override { return m_port.Write(data, std::min<size_t>(size, 64)); }
  void WaitForData(unsigned ms) override { m_port.WaitForData(ms); }

 private:
  PLT::SerialPortC m_port;
};

class DevicePipeC : public PipeI {
 public:
  bool Open(const std::string& device) { return m_device.Attach(device.c_str()); }
  int Receive(char* to, size_t size) override {
    const bool isGone = m_device.IsPulledOut();
    uint16_t length = 0;
    size_t count = 0;
    while (count + 256 <= size && m_device.Receive(to + count, length)) count += length;
    return count == 0 && isGone ? -1 : int(count);
  }
  int Send(const char* data, size_t size) override {
    const auto length = uint16_t(std::min<size_t>(size, 64));
    return m_device.Send(data, length) ? length : -1;
  }
  void WaitForData(unsigned ms) override { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

 private:
  ABL::ApplRemoteInterfaceC m_device{1024};
};

template <class PipeT, class... A>
std::unique_ptr<PipeI> OpenPipe(const A&... args) {
  auto pipe = std::make_unique<PipeT>();
  return pipe->Open(args...) ? std::move(pipe) : nullptr;
}

// ---- From Open to Close: what the user-interface thread and the one at the line share

struct MessageS {
  EventT event;
  unsigned peer;  // counts the peers of this line
  StringC address;
  std::string data;
};

class LineC : public std::enable_shared_from_this<LineC> {
 public:
  LineC(const ChannelSettingsS& settings, std::function<void(MessageS)> deliver)
      : m_settings(settings),
        m_host(settings.address.ToUtf8()),
        m_device(settings.device.ToUtf8()),
        m_deliver(std::move(deliver)) {}

  const ChannelSettingsS& GetSettings() const { return m_settings; }
  bool HasPort() const { return m_hasPort; }

  // Opens what can be opened at once.
  void Prepare() {
    if (m_settings.transport == TransportT::TcpServer)
      Listen();
    else if (m_settings.transport != TransportT::TcpClient)
      m_pipe = OpenPort();
  }

  void Run() {
    while (!IsStopped()) {
      if (!m_pipe) m_pipe = FindPeer();
      if (!m_pipe) continue;
      Serve();
      m_pipe = nullptr;
      if (m_settings.transport != TransportT::TcpServer) Pause(DIAL_AGAIN_AFTER);
    }
    m_listener.Close();
  }

  // ---- From the user-interface thread

  void Stop() {
    std::lock_guard lock(m_mutex);
    m_isStopped = true;
    m_changed.notify_all();
  }
  void Admit(bool yes) {
    std::lock_guard lock(m_mutex);
    m_admitted = yes;
    m_changed.notify_all();
  }
  bool Send(std::string_view bytes, unsigned peer) {
    std::lock_guard lock(m_mutex);
    if (peer != m_peer || m_queued + bytes.size() > MOST_WAITING) return false;
    m_toSend.emplace_back(bytes);
    m_queued += bytes.size();
    return true;
  }
  void OnTaken(size_t bytes) { m_unread -= bytes; }

 private:
  bool IsStopped() {
    std::lock_guard lock(m_mutex);
    return m_isStopped;
  }
  void Pause(std::chrono::milliseconds time) {
    std::unique_lock lock(m_mutex);
    m_changed.wait_for(lock, time, [this] { return m_isStopped; });
  }
  // After Stop nothing is posted any more: the app may be unloaded.
  void Tell(EventT event, const StringC& address = {}, std::string data = {}) {
    std::lock_guard lock(m_mutex);
    if (m_isStopped) return;
    BSS::EventQueueC::Ui().Post(
        [line = shared_from_this(), message = MessageS{event, m_peer, address, std::move(data)}]() mutable {
          line->m_deliver(std::move(message));
        },
        this);
  }

  bool Listen() {
    m_hasPort = m_listener.IsOpen() || m_listener.Open(m_host.c_str(), m_settings.port, true) == 0;
    return m_hasPort;
  }
  std::unique_ptr<PipeI> OpenPort() {
    std::unique_ptr<PipeI> pipe;
    if (m_settings.transport == TransportT::Udp)
      pipe = OpenPipe<PacketPipeC>(m_host, m_settings.port);
    else if (m_settings.transport == TransportT::Serial)
      pipe = OpenPipe<SerialPipeC>(m_settings.serialPort.ToUtf8(), m_settings.line);
    else if (!m_device.empty())
      pipe = OpenPipe<DevicePipeC>(m_device);
    m_hasPort = pipe != nullptr;
    return pipe;
  }

  // Null: not yet
  std::unique_ptr<PipeI> FindPeer() {
    const bool isServer = m_settings.transport == TransportT::TcpServer;
    if (isServer && Listen()) return AcceptPeer();
    auto pipe = isServer ? nullptr : m_settings.transport == TransportT::TcpClient ? Dial() : OpenPort();
    if (!pipe) {
      Tell(EventT::CE_NotReached);
      Pause(RETRY_AFTER);
    }
    return pipe;
  }
  std::unique_ptr<PipeI> Dial() {
    auto socket = std::make_unique<PLT::SocketC>(PLT::SocketC::TcpClient);
    int result = socket->Open(m_host.c_str(), m_settings.port, true);
    const auto until = std::chrono::steady_clock::now() + RETRY_AFTER;
    while (result == 0 && (result = socket->WaitConnected(POLL_MS)) == ETIMEDOUT && !IsStopped()) {
      if (std::chrono::steady_clock::now() < until) result = 0;
    }
    return result == 0 ? std::make_unique<StreamPipeC>(std::move(socket)) : nullptr;
  }
  std::unique_ptr<PipeI> AcceptPeer() {
    if (!m_listener.WaitReadable(POLL_MS)) return nullptr;
    auto socket = m_listener.Accept();
    if (!socket) return nullptr;
    m_peerAddress = socket->GetPeerAddress();
    if (!(m_peerAddress == L"127.0.0.1") && !(m_peerAddress == m_settings.address) && !IsAdmitted()) return nullptr;
    return std::make_unique<StreamPipeC>(std::move(socket));
  }
  bool IsAdmitted() {
    {
      std::lock_guard lock(m_mutex);
      m_admitted.reset();
    }
    Tell(EventT::CE_Stranger, m_peerAddress);
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_admitted || m_isStopped; });
    return m_admitted.value_or(false) && !m_isStopped;
  }

  // Until the peer is gone
  void Serve() {
    const bool isServer = m_settings.transport == TransportT::TcpServer;
    const bool isNetwork =
        isServer || m_settings.transport == TransportT::TcpClient || m_settings.transport == TransportT::Udp;
    BeginPeer();
    Tell(isServer ? EventT::CE_ClientConnected : EventT::CE_Connected, isServer    ? m_peerAddress
                                                                       : isNetwork ? m_settings.address
                                                                                   : StringC());
    bool isThere = true;
    while (isThere && !IsStopped()) {
      const int received = m_unread < MOST_WAITING ? m_pipe->Receive(m_buffer.data(), m_buffer.size()) : 0;
      if (received > 0) {
        m_unread += size_t(received);
        Tell(EventT::CE_Data, {}, std::string(m_buffer.data(), size_t(received)));
      }
      const int sent = received < 0 ? -1 : SendNext();
      isThere = sent >= 0;
      if (!isThere || received > 0 || sent > 0) continue;
      if (m_unread < MOST_WAITING)
        m_pipe->WaitForData(POLL_MS);
      else
        Pause(std::chrono::milliseconds(POLL_MS));
    }
    if (isThere) SendRest();
    Tell(isServer ? EventT::CE_ClientGone : EventT::CE_Gone);
    BeginPeer();
  }
  // What was meant for the one before goes to nobody.
  void BeginPeer() {
    std::lock_guard lock(m_mutex);
    ++m_peer;
    m_toSend.clear();
    m_queued = m_sentOfFirst = 0;
    m_lastProgress = std::chrono::steady_clock::now();
  }
  // Bytes that went out; -1: the peer is gone, or takes nothing
  int SendNext() {
    const auto now = std::chrono::steady_clock::now();
    const std::string* first = nullptr;
    {
      std::lock_guard lock(m_mutex);
      if (!m_toSend.empty()) first = &m_toSend.front();  // stays where it is while others are added
    }
    if (!first) {
      m_lastProgress = now;
      return 0;
    }
    const int sent = m_pipe->Send(first->data() + m_sentOfFirst, first->size() - m_sentOfFirst);
    if (sent <= 0) return sent == 0 && now - m_lastProgress < STALLED_AFTER ? 0 : -1;
    m_lastProgress = now;
    m_sentOfFirst += size_t(sent);
    std::lock_guard lock(m_mutex);
    m_queued -= size_t(sent);
    if (m_sentOfFirst == first->size()) {
      m_toSend.pop_front();
      m_sentOfFirst = 0;
    }
    return sent;
  }

  // What was said before the channel closed.
  void SendRest() {
    const auto until = std::chrono::steady_clock::now() + LAST_WORDS_WITHIN;
    while (IsAnyQueued() && std::chrono::steady_clock::now() < until) {
      const int sent = SendNext();
      if (sent < 0) return;
      if (sent == 0) std::this_thread::sleep_for(1ms);
    }
  }
  bool IsAnyQueued() {
    std::lock_guard lock(m_mutex);
    return !m_toSend.empty();
  }

  const ChannelSettingsS m_settings;
  const std::string m_host, m_device;
  const std::function<void(MessageS)> m_deliver;  // on the user-interface thread
  std::atomic<bool> m_hasPort = true;
  std::atomic<size_t> m_unread = 0;

  // The thread's own
  PLT::SocketC m_listener{PLT::SocketC::TcpServer};
  std::unique_ptr<PipeI> m_pipe;
  StringC m_peerAddress;
  std::vector<char> m_buffer = std::vector<char>(BYTES_PER_READ);
  size_t m_sentOfFirst = 0;
  std::chrono::steady_clock::time_point m_lastProgress;

  std::mutex m_mutex;  // for all that follows
  std::condition_variable m_changed;
  bool m_isStopped = false;
  std::optional<bool> m_admitted;
  std::deque<std::string> m_toSend;
  size_t m_queued = 0;
  unsigned m_peer = 0;
};

// Threads that a port still held back when their channel closed. The app is not unloaded before they have ended.
std::vector<std::future<void>>& HeldBack() {
  static std::vector<std::future<void>> threads;
  return threads;
}

bool CanExist(const ChannelSettingsS& s) {
  const bool isNetwork =
      s.transport == TransportT::TcpServer || s.transport == TransportT::TcpClient || s.transport == TransportT::Udp;
  if (!isNetwork) return true;
  const bool isAny = s.transport == TransportT::TcpServer && s.address == L"0.0.0.0";
  return s.port > 0 && (isAny || GUI::EditIpCtrlC::IpStringToNum(s.address) != 0);
}
}

bool ChannelSettingsS::operator==(const ChannelSettingsS& other) const {
  const auto all = [](const ChannelSettingsS& s) {
    return std::tuple(s.transport, s.device.str(), s.interface, s.address.str(), s.port, s.serialPort.str(),
                      s.line.baudrate, s.line.parity, s.line.dataBits, s.line.stopBit, s.line.flowControl);
  };
  return all(*this) == all(other);
}

struct ChannelC::StateS {
  void OnMessage(MessageS message) {
    m_address = message.event == CE_Data ? m_address : message.address;
    if (message.event == CE_Data) {
      m_received += message.data;
    } else {
      m_line->OnTaken(m_received.size());  // nobody wants what the former peer has left
      m_isConnected = message.event == CE_ClientConnected || message.event == CE_Connected;
      m_peer = message.peer;
      m_received.clear();
    }
    m_subject.Notify(message.event, 0);
  }

  std::shared_ptr<LineC> m_line;
  std::future<void> m_run;
  bool m_isConnected = false;
  unsigned m_peer = 0;
  StringC m_address;
  std::string m_received;
  OBS::SubjectC m_subject;
};

ChannelC::ChannelC() : m_state(std::make_shared<StateS>()) {}
ChannelC::~ChannelC() { Close(); }

bool ChannelC::Open(ChannelSettingsS settings) {
  if (settings.transport == TransportT::Interface)
    settings.device = ABL::ApplRemoteInterfaceC::GetInterfacePort(settings.interface);
  if (m_state->m_line && m_state->m_line->GetSettings() == settings) return m_state->m_line->HasPort();
  Close();
  if (!CanExist(settings)) return false;
  const auto line = std::make_shared<LineC>(settings, [state = std::weak_ptr(m_state)](MessageS message) {
    if (const auto alive = state.lock()) alive->OnMessage(std::move(message));
  });
  line->Prepare();
  m_state->m_line = line;
  m_state->m_run = std::async(std::launch::async, [line] { line->Run(); });
  if (!line->HasPort()) UTLEx::ThisAppC::Log().Write(5, "The port of the link is missing or taken");
  return line->HasPort();
}

void ChannelC::Close() {
  if (!m_state->m_line) return;
  m_state->m_line->Stop();
  if (m_state->m_run.wait_for(ENDS_WITHIN) != std::future_status::ready)
    HeldBack().push_back(std::move(m_state->m_run));
  BSS::EventQueueC::Ui().Cancel(m_state->m_line.get());
  m_state->m_line = nullptr;
  m_state->m_isConnected = false;
  m_state->m_address = {};
  m_state->m_received.clear();
}

bool ChannelC::IsOpen() const { return m_state->m_line != nullptr; }
bool ChannelC::IsConnected() const { return m_state->m_isConnected; }
StringC ChannelC::GetPeerAddress() const { return m_state->m_address; }
void ChannelC::Admit(bool yes) {
  if (m_state->m_line) m_state->m_line->Admit(yes);
}
bool ChannelC::Send(std::string_view bytes) {
  return m_state->m_isConnected && m_state->m_line->Send(bytes, m_state->m_peer);
}
std::string ChannelC::TakeReceived() {
  if (m_state->m_line) m_state->m_line->OnTaken(m_state->m_received.size());
  return std::exchange(m_state->m_received, {});
}
OBS::SubjectC& ChannelC::GetSubject() { return m_state->m_subject; }
}
