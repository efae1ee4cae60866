#pragma once
#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <list>
#include <mutex>
#include <thread>

// An HTTPS server on this machine with a certificate of its own. Answers each request with what the test says. It may
// also speak plain HTTP, and take the first free port from a given one on.
class TlsServerC {
 public:
  struct RequestT {
    std::string head, body;
  };

  using AnswerT = std::function<std::string(const RequestT&)>;  // "": hangs up

  TlsServerC(const std::filesystem::path& folder, AnswerT answer, bool isSecure = true, unsigned firstPort = 0)
      : certificate((folder / "certificate.pem").string()), m_answer(std::move(answer)), m_isSecure(isSecure) {
    std::filesystem::create_directories(folder);
    const std::string key = (folder / "key.pem").string();
    const std::string command =
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 2 -subj /CN=localhost "
        "-addext subjectAltName=DNS:localhost -keyout " +
        key + " -out " + certificate + " 2>/dev/null";
    if (std::system(command.c_str()) != 0) throw std::runtime_error("no certificate");
    m_context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate_file(m_context, certificate.c_str(), SSL_FILETYPE_PEM);
    SSL_CTX_use_PrivateKey_file(m_context, key.c_str(), SSL_FILETYPE_PEM);
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    const auto take = [&](unsigned number) {
      address.sin_port = htons(static_cast<uint16_t>(number));
      return bind(m_listener, reinterpret_cast<sockaddr*>(&address), size) == 0;
    };
    unsigned tried = firstPort;
    while (!take(tried) && firstPort && tried < firstPort + 100) ++tried;
    if (listen(m_listener, 8) != 0 || getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size) != 0)
      throw std::runtime_error("no port");
    port = ntohs(address.sin_port);
    m_thread = std::thread([this] { Accept(); });
  }

  ~TlsServerC() {
    shutdown(m_listener, SHUT_RDWR);
    m_thread.join();
    {
      std::lock_guard lock(m_mutex);
      for (const int peer : m_peers) shutdown(peer, SHUT_RDWR);
    }
    for (std::thread& connection : m_connections) connection.join();
    close(m_listener);
    SSL_CTX_free(m_context);
  }

  const std::string certificate;
  unsigned port = 0;

 private:
  void Accept() {
    for (int peer; (peer = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
      std::lock_guard lock(m_mutex);
      m_peers.push_back(peer);
      m_connections.emplace_back([this, peer] { Serve(peer); });
    }
  }

  void Serve(int peer) {
    SSL* tls = m_isSecure ? SSL_new(m_context) : nullptr;
    if (tls) SSL_set_fd(tls, peer);
    if (!tls || SSL_accept(tls) == 1) {
      for (RequestT request; Read(tls, peer, request); request = {}) {
        std::string answer;
        {
          std::lock_guard lock(m_mutex);
          answer = m_answer(request);
        }
        if (answer.empty() || !Write(tls, peer, answer)) break;
        if (answer.find("Connection: close") != answer.npos) break;
      }
      if (tls) SSL_shutdown(tls);
    }
    SSL_free(tls);
    shutdown(peer, SHUT_RDWR);
  }

  static bool Write(SSL* tls, int peer, const std::string& text) {
    return tls ? SSL_write(tls, text.data(), static_cast<int>(text.size())) > 0
               : send(peer, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
  }

  static bool Read(SSL* tls, int peer, RequestT& request) {
    std::string data;
    std::size_t head = data.npos, length = 0;
    bool continued = false;
    while (head == data.npos || data.size() < head + 4 + length) {
      char block[16384];
      const auto read = tls ? SSL_read(tls, block, sizeof block) : recv(peer, block, sizeof block, 0);
      if (read <= 0) return false;
      data.append(block, static_cast<std::size_t>(read));
      if (head != data.npos) continue;
      head = data.find("\r\n\r\n");
      if (head == data.npos) continue;
      const std::size_t found = data.find("Content-Length: ");
      length = found < head ? std::stoul(data.substr(found + 16)) : 0;
      if (!std::exchange(continued, true) && data.find("Expect: 100-continue") < head)
        Write(tls, peer, "HTTP/1.1 100 Continue\r\n\r\n");
    }
    request = {data.substr(0, head + 2), data.substr(head + 4, length)};
    return true;
  }

  const AnswerT m_answer;
  const bool m_isSecure;
  SSL_CTX* m_context;
  int m_listener;
  std::mutex m_mutex;
  std::vector<int> m_peers;
  std::list<std::thread> m_connections;
  std::thread m_thread;
};
