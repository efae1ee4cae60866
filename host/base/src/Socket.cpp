#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "base/Platform.h"

namespace PLT {
namespace {
bool Resolve(const char* host, unsigned port, sockaddr_in& address) {
  address = {};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  address.sin_addr.s_addr = htonl(INADDR_ANY);
  if (!host || !*host) return true;
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  addrinfo* found = nullptr;
  if (getaddrinfo(host, nullptr, &wanted, &found) != 0) return false;
  address.sin_addr = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr;
  freeaddrinfo(found);
  return true;
}

// False when nothing happened in time.
bool Wait(int socket, short events, unsigned ms) {
  pollfd wait{socket, events, 0};
  return poll(&wait, 1, static_cast<int>(std::min<unsigned>(ms, INT_MAX))) > 0;
}

// Otherwise a peer whose cable was pulled counts as there for hours, and keeps the next one waiting.
void NoticeLostPeer(int socket) {
  const auto set = [socket](int level, int option, int value) {
    setsockopt(socket, level, option, &value, sizeof value);
  };
  set(SOL_SOCKET, SO_KEEPALIVE, 1);
  set(IPPROTO_TCP, TCP_KEEPIDLE, 6);
  set(IPPROTO_TCP, TCP_KEEPINTVL, 3);
  set(IPPROTO_TCP, TCP_KEEPCNT, 3);
  set(IPPROTO_TCP, TCP_USER_TIMEOUT, 15000);
}

// It would hear itself, and the program at the other end would find its port taken.
bool IsItsOwnPeer(int socket) {
  const auto name = [socket](auto get) {
    sockaddr_in end{};
    socklen_t size = sizeof end;
    get(socket, reinterpret_cast<sockaddr*>(&end), &size);
    return std::pair(end.sin_addr.s_addr, end.sin_port);
  };
  return name(getsockname) == name(getpeername);
}
}

SocketC::SocketC(KindT kind) : m_kind(kind) {}
SocketC::~SocketC() { Close(); }

int SocketC::Fail(int error) {
  m_error = error;
  return -1;
}

int SocketC::Open(const char* host, unsigned port, bool nonBlocking, unsigned localPort) {
  Close();
  m_error = 0;
  sockaddr_in address;
  if (port > 0xFFFF || localPort > 0xFFFF) return m_error = EINVAL;
  if (!Resolve(host, port, address)) return m_error = EHOSTUNREACH;
  m_socket =
      socket(AF_INET, (m_kind == Udp ? SOCK_DGRAM : SOCK_STREAM) | SOCK_CLOEXEC | (nonBlocking ? SOCK_NONBLOCK : 0), 0);
  if (m_socket < 0) return m_error = errno;
  const int on = 1;
  const auto* where = reinterpret_cast<const sockaddr*>(&address);
  const bool listens = m_kind == TcpServer || (m_kind == Udp && (!host || !*host));
  bool ok = false;
  if (listens) {
    setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    ok = bind(m_socket, where, sizeof address) == 0 && (m_kind == Udp || listen(m_socket, 8) == 0);
  } else {
    if (m_kind == Udp) setsockopt(m_socket, SOL_SOCKET, SO_BROADCAST, &on, sizeof on);
    if (m_kind == TcpClient) NoticeLostPeer(m_socket);
    sockaddr_in own;
    ok = localPort == 0 ||
         (Resolve(nullptr, localPort, own) && bind(m_socket, reinterpret_cast<const sockaddr*>(&own), sizeof own) == 0);
    ok = ok && (connect(m_socket, where, sizeof address) == 0 || errno == EINPROGRESS);
    if (ok && localPort != 0 && IsItsOwnPeer(m_socket)) ok = false, errno = EADDRINUSE;
  }
  if (ok) return 0;
  const int error = errno;
  Close();
  return m_error = error;
}

int SocketC::WaitConnected(unsigned ms) {
  if (!IsOpen()) return m_error = ENOTCONN;
  if (!Wait(m_socket, POLLOUT, ms)) return m_error = ETIMEDOUT;
  socklen_t size = sizeof m_error;
  if (getsockopt(m_socket, SOL_SOCKET, SO_ERROR, &m_error, &size) != 0) m_error = errno;
  return m_error;
}

StringC SocketC::GetPeerAddress() const {
  sockaddr_in peer{};
  socklen_t size = sizeof peer;
  char text[INET_ADDRSTRLEN];
  if (!IsOpen() || getpeername(m_socket, reinterpret_cast<sockaddr*>(&peer), &size) != 0) return {};
  return StringC(inet_ntop(AF_INET, &peer.sin_addr, text, sizeof text) ? text : "");
}

std::unique_ptr<SocketC> SocketC::Accept() {
  if (!WaitReadable(0)) return nullptr;
  const int flags = fcntl(m_socket, F_GETFL) & O_NONBLOCK ? SOCK_NONBLOCK : 0;
  const int peer = accept4(m_socket, nullptr, nullptr, flags | SOCK_CLOEXEC);
  if (peer < 0) return Fail(errno), nullptr;
  NoticeLostPeer(peer);
  auto accepted = std::make_unique<SocketC>(TcpClient);
  accepted->m_socket = peer;
  return accepted;
}

int SocketC::Send(const void* data, std::size_t size) {
  const ssize_t sent = send(m_socket, data, std::min<std::size_t>(size, INT_MAX), MSG_NOSIGNAL);
  return sent < 0 ? Fail(errno) : static_cast<int>(sent);
}

int SocketC::Receive(void* data, std::size_t size) {
  const ssize_t received = recv(m_socket, data, std::min<std::size_t>(size, INT_MAX), 0);
  return received < 0 ? Fail(errno) : static_cast<int>(received);
}

bool SocketC::WaitReadable(unsigned ms) { return IsOpen() && Wait(m_socket, POLLIN, ms); }
bool SocketC::IsOpen() const { return m_socket >= 0; }

void SocketC::Close() {
  if (IsOpen()) close(m_socket);
  m_socket = -1;
}

int SocketC::GetLastError() const { return m_error; }
bool SocketC::WouldBlock() const { return m_error == EAGAIN || m_error == EWOULDBLOCK || m_error == EINPROGRESS; }
}
