#pragma once
#include <thread>

#include "base/TestPort.h"

// Answers each request on its connections with what the test says, until it has no more answers.
class LocalServerC {
 public:
  enum KindT { Http, Mail };  // a mail server speaks first
  explicit LocalServerC(std::vector<std::string> answers, KindT kind = Http)
      : port(Listen(m_listener)), m_answers(std::move(answers)), m_kind(kind), m_thread([this] { Run(); }) {}
  ~LocalServerC() { Stop(); }
  void Stop() {
    if (m_thread.joinable()) m_thread.join();
    m_listener.Close();
  }

 private:
  PLT::SocketC m_listener{PLT::SocketC::TcpServer};

 public:
  const unsigned port;
  int connections = 0;
  std::vector<std::string> requests;

 private:
  void Run() {
    std::size_t answered = 0;
    while (answered < m_answers.size() && m_listener.WaitReadable(5000)) {
      const auto peer = m_listener.Accept();
      ++connections;
      const auto answer = [&] {
        peer->Send(m_answers[answered].data(), m_answers[answered].size());
        ++answered;
      };
      if (m_kind == Mail) answer();
      for (std::string request; answered < m_answers.size() && Read(*peer, request); request.clear()) {
        requests.push_back(request);
        answer();
      }
    }
  }
  bool Read(PLT::SocketC& peer, std::string& request) const {
    char data[4096];
    while (!IsComplete(request)) {
      const int received = peer.WaitReadable(5000) ? peer.Receive(data, sizeof data) : 0;
      if (received <= 0) return false;
      request.append(data, received);
    }
    return true;
  }
  bool IsComplete(const std::string& request) const {
    if (m_kind == Mail)
      return request.ends_with(requests.empty() || requests.back() != "DATA\r\n" ? "\r\n" : "\r\n.\r\n");
    const std::size_t head = request.find("\r\n\r\n"), length = request.find("Content-Length: ");
    const std::size_t body = length < head ? std::stoul(request.substr(length + 16)) : 0;
    return head != request.npos && request.size() >= head + 4 + body;
  }
  const std::vector<std::string> m_answers;
  const KindT m_kind;
  std::thread m_thread;
};
