#include <condition_variable>
#include <thread>

#include "SystemArchives.h"
#include "app/Controls.h"
#include "base/Archive.h"
#include "base/Platform.h"

namespace ABL {
namespace {
constexpr unsigned POLL_MS = 100;
constexpr size_t BYTES_PER_CALL = 256;
constexpr size_t INTERFACE_COUNT = 5;
constexpr long MOST_WAITING = 1 << 20;  // bytes that nobody fetches; of more the newest half is kept

std::mutex s_devicesMutex;
std::set<std::string>& DevicesInUse() {
  static auto& devices = *new std::set<std::string>;
  return devices;
}

std::array<StringC, INTERFACE_COUNT> ReadPorts() {
  std::array<StringC, INTERFACE_COUNT> ports{L"", L"COM1", L"COM2", L"COM3", L"RS232-LINK"};
  CPI::SystemArchiveC archive(0, SAK_Interfaces);
  if (!archive.Open()) return ports;
  for (StringC& port : ports) archive.Read(port);
  return ports;
}
}

// The port with the thread that reads it. What arrived waits here until somebody fetches it.
struct ApplRemoteInterfaceC::LinkS {
  explicit LinkS(size_t bufferSize) : Chunk(bufferSize) {}
  ~LinkS() { Close(); }

  bool Open(const std::string& device) {
    Close();
    {
      std::lock_guard lock(s_devicesMutex);
      if (!DevicesInUse().insert(device).second) return false;
    }
    Device = device;
    if (!Port.Open(device.c_str(), {})) {
      IsGone = true;
      Release();
      return false;
    }
    Stop = IsGone = false;
    Reader = std::thread([this] { Read(); });
    return true;
  }
  void Close() {
    if (!Reader.joinable()) return;
    Stop = true;
    Reader.join();
    Port.Close();
    Release();
  }
  void Release() {
    std::lock_guard lock(s_devicesMutex);
    DevicesInUse().erase(Device);
    Device.clear();
  }
  void Read() {
    while (!Stop) {
      const int count = Port.Read(Chunk.data(), Chunk.size(), POLL_MS);
      IsGone = count < 0;
      if (IsGone) return;
      if (count == 0) continue;
      {
        std::lock_guard lock(Mutex);
        Received.insert(Received.end(), Chunk.begin(), Chunk.begin() + count);
        if (Received.size() > MOST_WAITING) Received.erase(Received.begin(), Received.end() - MOST_WAITING / 2);
      }
      Subject.Post(0, 0);
    }
  }

  std::vector<char> Chunk;
  PLT::SerialPortC Port;
  std::string Device;
  std::thread Reader;
  std::atomic<bool> Stop = false, IsGone = false;
  std::mutex Mutex;
  std::deque<char> Received;
  OBS::SubjectC Subject;
};

ApplRemoteInterfaceC::ApplRemoteInterfaceC(int bufferSize) : m_link(std::make_shared<LinkS>(size_t(bufferSize))) {}
ApplRemoteInterfaceC::~ApplRemoteInterfaceC() = default;
// No page gives a cable the name "RS232", which programs look for: while there is no such port, it is port 4.
bool ApplRemoteInterfaceC::Attach(const char* deviceName) {
  if (!deviceName) return false;
  return m_link->Open(deviceName) ||
         (deviceName == std::string_view("RS232") && m_link->Open(GetInterfacePort(AI_ParlanceMode).ToUtf8()));
}
bool ApplRemoteInterfaceC::AttachToInterface(ApplInterfaceT interface) {
  const StringC port = GetInterfacePort(interface);
  return !port.IsEmpty() && Attach(port.ToUtf8().c_str());
}
void ApplRemoteInterfaceC::Detach() { m_link->Close(); }
bool ApplRemoteInterfaceC::IsPulledOut() const { return m_link->IsGone; }

bool ApplRemoteInterfaceC::Send(const char* data, uint16_t length, bool) {
  if (IsPulledOut() && !Attach(std::string(m_link->Device).c_str())) return false;  // it may be back by now
  return m_link->Reader.joinable() && m_link->Port.Write(data, length) == int(length);
}
bool ApplRemoteInterfaceC::Receive(char* data, uint16_t& length) {
  std::lock_guard lock(m_link->Mutex);
  auto& received = m_link->Received;
  const size_t count = std::min(BYTES_PER_CALL, received.size());
  std::copy_n(received.begin(), count, data);
  received.erase(received.begin(), received.begin() + long(count));
  length = uint16_t(count);
  return count > 0;
}
OBS::SubjectC& ApplRemoteInterfaceC::GetDataSubject() { return m_link->Subject; }

StringC ApplRemoteInterfaceC::GetInterfacePort(ApplInterfaceT interface) {
  return size_t(interface) < INTERFACE_COUNT ? ReadPorts()[size_t(interface)] : StringC();
}
bool ApplRemoteInterfaceC::SetInterfacePort(ApplInterfaceT interface, const StringC& port) {
  if (interface <= AI_None || size_t(interface) >= INTERFACE_COUNT) return false;
  auto ports = ReadPorts();
  ports[size_t(interface)] = port;
  CPI::SystemArchiveC archive(0, SAK_Interfaces);
  archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION);
  for (const StringC& p : ports) archive.Write(p);
  return archive.Store();
}
}
