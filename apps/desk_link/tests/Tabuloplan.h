#pragma once
#include <gtest/gtest.h>

#include "base/Platform.h"
#include "gui/Script.h"

namespace TBU {
// Stands in for the office program: a server for the project, a client of each instrument. Its lines end with a line
// feed. It lives while Wait runs.
class TabuloplanC {
 public:
  struct PortsT {
    int project, tps, gps;
  };
  TabuloplanC(GUI::ScriptC& script, PortsT ports) : m_script(script), m_ports(ports) {}

  // ---- As its user sees it

  bool IsBusy = false;  // a question of its own is open
  bool RefusesProjects = false;
  bool AnswersPing = true;
  void Start() { ASSERT_EQ(m_server.Open("127.0.0.1", unsigned(m_ports.project), true), 0); }
  void End(bool closesProject = false) {
    m_server.Close();
    m_links = {};
    if (closesProject) m_project.clear();
  }

  // ---- The links

  enum LinkT { Project, Tps, Gps };
  void Connect(LinkT link) {
    m_links[link].socket = std::make_unique<PLT::SocketC>(PLT::SocketC::TcpClient);
    const int port = link == Tps ? m_ports.tps : m_ports.gps;
    Wait([&] {
      return m_links[link].socket->Open("127.0.0.1", unsigned(port), true) == 0 &&
             m_links[link].socket->WaitConnected(100) == 0;
    });
  }
  void SendBytes(LinkT link, std::string_view bytes) {
    ASSERT_TRUE(m_links[link].socket);
    EXPECT_EQ(m_links[link].socket->Send(bytes.data(), bytes.size()), int(bytes.size()));
  }
  void Send(LinkT link, const std::string& line) { SendBytes(link, line + "\n"); }
  // The next line that came; "" when there is none in time.
  std::string Read(LinkT link, double seconds = 5) {
    auto& lines = m_links[link].lines;
    Wait([&] { return !lines.empty(); }, seconds);
    if (lines.empty()) return {};
    const std::string line = lines.front();
    lines.pop_front();
    return line;
  }
  std::string Ask(LinkT link, const std::string& line) {
    Send(link, line);
    return Read(link);
  }
  // Leaves out what else comes meanwhile.
  std::string ReadUntil(LinkT link, const std::string& beginning) {
    for (std::string line = Read(link); !line.empty(); line = Read(link))
      if (line.starts_with(beginning)) return line;
    return {};
  }
  bool Wait(const std::function<bool()>& until, double seconds = 5) {
    return m_script.WaitFor([&] { return Serve(), until(); }, seconds);
  }
  bool HasProject() const { return !m_project.empty(); }
  bool WasEnded() const { return m_wasEnded; }

 private:
  struct LinkS {
    std::unique_ptr<PLT::SocketC> socket;
    std::string received;
    std::deque<std::string> lines;
  };

  void Serve() {
    if (m_server.IsOpen())
      if (auto client = m_server.Accept()) m_links[Project] = {std::move(client), {}, {}};
    for (LinkS& link : m_links) {
      char data[4096];
      int count = 0;
      while (link.socket && (count = link.socket->Receive(data, sizeof data)) > 0)
        link.received.append(data, size_t(count));
      for (size_t end = 0; (end = link.received.find('\n')) != std::string::npos;) {
        const std::string line = link.received.substr(0, end);
        link.received.erase(0, end + 1);
        if (&link != &m_links[Project] || !Answer(line)) link.lines.push_back(line);
      }
    }
  }

  // What it answers by itself.
  bool Answer(const std::string& line) {
    if (line == "Ping") {
      if (AnswersPing) Send(Project, "OK");
    } else if (line == "DialogState") {
      Send(Project, IsBusy ? "BUSY" : "FREE");
    } else if (line.starts_with("PROJECT(OPEN,")) {
      if (RefusesProjects || HasProject()) return Send(Project, "ERROR"), true;
      m_project = line.substr(13, line.size() - 14);
      // the answer and the notices in one packet, and its end in the next
      SendBytes(Project, "OK\nPROJECTCHANGED(OPEN)\nPROJECTCHA");
      SendBytes(Project, "NGED(OPENED)\n");
    } else if (line == "PROJECT(CLOSE)") {
      SendBytes(Project, HasProject() ? "OK\nPROJECTCHANGED(CLOSED)\n" : "NOPROJECT\n");
      m_project.clear();
    } else if (line == "DOTNOTIFICATION(NO)" || line == "PROGRAMNOTIFICATION(NO)") {
      Send(Project, "OK");
    } else if (line == "Quit") {
      m_wasEnded = true;
    } else if (line == "getinformation(projektattribute)") {
      Send(Project,
           "PROJEKTATTRIBUTE=<Attribute><BEZUGLAGESYSTEM>Local</BEZUGLAGESYSTEM><BEZUGHOEHENSYSTEM>H1</"
           "BEZUGHOEHENSYSTEM></Attribute>");
    } else {
      return false;
    }
    return true;
  }

  GUI::ScriptC& m_script;
  PortsT m_ports;
  PLT::SocketC m_server{PLT::SocketC::TcpServer};
  std::array<LinkS, 3> m_links;
  std::string m_project;
  bool m_wasEnded = false;
};
}
