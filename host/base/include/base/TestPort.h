#pragma once
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "base/Platform.h"

// Ports for tests: many run at the same time, also those of other work trees.
namespace PLT {
// False: another test has it. Else it is this one's until its process ends, also while nobody listens there.
inline bool ReservePort(unsigned port) {
  sockaddr_un name{AF_UNIX, {}};
  std::snprintf(name.sun_path + 1, sizeof name.sun_path - 1, "vireo-test-port-%u", port);  // the first 0: no file
  const int reserved = ::socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (::bind(reserved, reinterpret_cast<const sockaddr*>(&name), sizeof name) == 0) return true;
  ::close(reserved);
  return false;
}

// Opens a server on a free port of this machine and answers the port, another one each time.
inline unsigned Listen(SocketC& server) {
  static unsigned port = 20000 + unsigned(getpid()) * 8 % 12000;
  do ++port;
  while (!ReservePort(port) || server.Open("127.0.0.1", port, false) != 0);
  return port;
}

// For those who open it themselves.
inline unsigned FindFreePort() {
  SocketC server(SocketC::TcpServer);
  return Listen(server);
}
}
