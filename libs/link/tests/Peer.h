#pragma once
#include <gtest/gtest.h>

#include "base/Platform.h"
#include "gui/Script.h"

namespace Net {
// The other end of a link, as a program of its own has it: a client of the app's server.
class PeerC {
 public:
  PeerC(GUI::ScriptC& script, unsigned port) : m_script(script) {
    EXPECT_TRUE(m_socket->Open("127.0.0.1", port, true) == 0 && m_socket->WaitConnected(5000) == 0);
  }
  PeerC(GUI::ScriptC& script, std::unique_ptr<PLT::SocketC> accepted)
      : m_script(script), m_socket(std::move(accepted)) {}

  void Send(std::string_view bytes) { EXPECT_EQ(m_socket->Send(bytes.data(), bytes.size()), int(bytes.size())); }
  // The next line, without its CR LF; the app runs meanwhile. "": none came, or the link was cut
  std::string Read(double seconds = 5) {
    const auto end = [this] { return m_received.find("\r\n"); };
    m_script.WaitFor([&] { return Receive(), end() != std::string::npos || m_isCut; }, seconds);
    if (end() == std::string::npos) return {};
    const std::string line = m_received.substr(0, end());
    m_received.erase(0, end() + 2);
    return line;
  }
  std::string Ask(std::string_view request) {
    Send(std::string(request) + "\r\n");
    return Read();
  }
  bool IsCut() { return Receive(), m_isCut; }

 private:
  void Receive() {
    char data[4096];
    int count = 0;
    while ((count = m_socket->Receive(data, sizeof data)) > 0) m_received.append(data, size_t(count));
    m_isCut = count == 0 || !m_socket->WouldBlock();
  }
  GUI::ScriptC& m_script;
  std::unique_ptr<PLT::SocketC> m_socket = std::make_unique<PLT::SocketC>(PLT::SocketC::TcpClient);
  std::string m_received;
  bool m_isCut = false;
};
}
