#include <fcntl.h>
#include <poll.h>
#include <termios.h>
#include <unistd.h>

#include <charconv>
#include <fstream>

#include "Root.h"
#include "SerialSpeed.h"
#include "base/Platform.h"

namespace PLT {
namespace {
// "COM3" is 3; 0 for other names
int NumberOf(std::string_view name) {
  int number = 0;
  if (!name.starts_with("COM")) return 0;
  const auto [end, error] = std::from_chars(name.data() + 3, name.data() + name.size(), number);
  return error == std::errc() && end == name.data() + name.size() ? number : 0;
}

// COM1, COM2, ... in their order
std::vector<std::filesystem::path> SystemPorts() {
  std::vector<std::filesystem::path> ports;
  for (const std::string kind : {"ttyS", "ttyUSB", "ttyACM"}) {
    std::map<int, std::filesystem::path> byNumber;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator("/dev", error)) {
      const std::string name = entry.path().filename();
      int number = 0;
      if (!name.starts_with(kind)) continue;
      if (std::from_chars(name.data() + kind.size(), name.data() + name.size(), number).ec == std::errc())
        byNumber[number] = entry.path();
    }
    for (const auto& [number, path] : byNumber) ports.push_back(path);
  }
  return ports;
}

std::filesystem::path OwnPorts() { return BSS::RootFolder() / "ports"; }

std::filesystem::path Find(std::string name) {
  if (name.starts_with("\\\\.\\")) name.erase(0, 4);
  StringC safe(name);
  safe.ReplaceInvalidFileChars();
  std::error_code error;
  const std::filesystem::path own = OwnPorts() / safe.ToPath();
  if (!safe.IsEmpty() && std::filesystem::exists(own, error)) return own;
  const auto ports = SystemPorts();
  const int number = NumberOf(name);
  return number >= 1 && number <= static_cast<int>(ports.size()) ? ports[number - 1] : std::filesystem::path();
}

bool Configure(int port, const SerialPortC::SettingsT& settings) {
  constexpr std::array<tcflag_t, 4> sizes = {CS5, CS6, CS7, CS8};
  termios mode{};
  if (settings.baud <= 0 || settings.dataBits < 5 || settings.dataBits > 8 || tcgetattr(port, &mode) != 0) return false;
  cfmakeraw(&mode);
  mode.c_cflag &= ~(CSIZE | PARENB | PARODD | CSTOPB | CRTSCTS);
  mode.c_cflag |= CLOCAL | CREAD | sizes[settings.dataBits - 5];
  if (settings.parity != 0) mode.c_cflag |= PARENB;
  if (settings.parity == 1) mode.c_cflag |= PARODD;
  if (settings.stopBits == 1) mode.c_cflag |= CSTOPB;
  if (settings.flow == 1) mode.c_cflag |= CRTSCTS;
  if (settings.flow == 2) mode.c_iflag |= IXON | IXOFF;
  return tcsetattr(port, TCSANOW, &mode) == 0 && SetSerialSpeed(port, static_cast<unsigned>(settings.baud));
}

bool Wait(int port, short events, unsigned ms) {
  pollfd wait{port, events, 0};
  return poll(&wait, 1, static_cast<int>(std::min<unsigned>(ms, INT_MAX))) >
         0;  // also when the other side is gone: reading then tells
}
}

bool ListSerialPorts(std::vector<std::pair<StringC, int>>& nameAndNumber) {
  std::set<int> numbers;
  for (int n = static_cast<int>(SystemPorts().size()); n > 0; --n) numbers.insert(n);
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(OwnPorts(), error)) {
    if (const int number = NumberOf(entry.path().filename().string())) numbers.insert(number);
  }
  nameAndNumber.clear();
  for (const int n : numbers) nameAndNumber.emplace_back(StringC::Formatted(L"COM%d", n), n);
  return !nameAndNumber.empty();
}

StringC DescribeSerialPort(int number) {
  std::error_code error;
  const auto device = std::filesystem::canonical(Find("COM" + std::to_string(number)), error);
  auto part = std::filesystem::canonical("/sys/class/tty" / device.filename() / "device", error);
  for (; part.has_relative_path(); part = part.parent_path())
    if (std::string product; std::getline(std::ifstream(part / "product"), product)) return StringC::FromUtf8(product);
  return StringC::FromPath(device);
}

SerialPortC::SerialPortC() = default;
SerialPortC::~SerialPortC() { Close(); }

bool SerialPortC::Open(const char* port, const SettingsT& settings) {
  Close();
  const std::filesystem::path path = Find(port);
  if (path.empty()) return false;
  m_port = open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
  if (m_port < 0) return false;
  if (!Configure(m_port, settings)) Close();
  return m_port >= 0;
}

int SerialPortC::Write(const void* data, std::size_t size) {
  constexpr unsigned stalledMs = 5000;  // the other side holds the flow back
  const auto* bytes = static_cast<const char*>(data);
  std::size_t done = 0;
  while (done < size) {
    const ssize_t written = write(m_port, bytes + done, size - done);
    if (written > 0)
      done += static_cast<std::size_t>(written);
    else if (written == 0 || (errno != EAGAIN && errno != EINTR))
      return done > 0 ? static_cast<int>(done) : -1;
    else if (!Wait(m_port, POLLOUT, stalledMs))
      break;
  }
  return static_cast<int>(done);
}

int SerialPortC::Read(void* data, std::size_t size, unsigned waitMs) {
  if (m_port < 0) return -1;
  if (!WaitForData(waitMs)) return 0;
  const ssize_t count = read(m_port, data, size);
  if (count > 0) return static_cast<int>(count);
  return count < 0 && (errno == EAGAIN || errno == EINTR) ? 0 : -1;  // a port that was pulled out reads as empty
}

bool SerialPortC::WaitForData(unsigned ms) { return m_port >= 0 && Wait(m_port, POLLIN, ms); }

void SerialPortC::Close() {
  if (m_port >= 0) close(m_port);
  m_port = -1;
}
}
