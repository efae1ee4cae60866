#include "RemoteDevice.h"

#include <fcntl.h>
#include <termios.h>
#include <unistd.h>

namespace ABL {
RemoteDeviceC::RemoteDeviceC(const std::filesystem::path& ports, const std::string& name)
    : m_terminal(posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK)), m_port(ports / name) {
  if (m_terminal < 0 || grantpt(m_terminal) != 0 || unlockpt(m_terminal) != 0) {
    throw std::runtime_error("no pseudo terminal for " + name);
  }
  termios settings{};
  tcgetattr(m_terminal, &settings);
  cfmakeraw(&settings);
  tcsetattr(m_terminal, TCSANOW, &settings);
  std::filesystem::create_directories(ports);
  std::filesystem::create_symlink(ptsname(m_terminal), m_port);
}
RemoteDeviceC::~RemoteDeviceC() {
  close(m_terminal);
  std::error_code ignored;
  std::filesystem::remove(m_port, ignored);
}
bool RemoteDeviceC::Send(const std::string& text) {
  return write(m_terminal, text.data(), text.size()) == ssize_t(text.size());
}
std::string RemoteDeviceC::Read() {
  std::string text;
  std::array<char, 256> chunk;
  for (ssize_t count; (count = read(m_terminal, chunk.data(), chunk.size())) > 0;)
    text.append(chunk.data(), size_t(count));
  return text;
}
}
