#pragma once
#include <unistd.h>

#include "base/Platform.h"

// Ports for tests: many run at the same time, also those of other work trees.
namespace PLT {
// Opens a server on a free port of this machine and answers the port, another one each time.
inline unsigned Listen(SocketC& server) {
  static unsigned port = 20000 + unsigned(getpid()) * 8 % 12000;
  while (server.Open("127.0.0.1", ++port, false) != 0) {
  }
  return port;
}

// For those who open it themselves.
inline unsigned FindFreePort() {
  SocketC server(SocketC::TcpServer);
  return Listen(server);
}
}
