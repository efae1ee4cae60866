#pragma once
#include "base/Std.h"

namespace ABL {
// The outside device at the other end of a port: a pseudo terminal that stands in for its cable.
class RemoteDeviceC {
 public:
  RemoteDeviceC(const std::filesystem::path& ports, const std::string& name);  // throws when there is no terminal
  ~RemoteDeviceC();
  RemoteDeviceC(const RemoteDeviceC&) = delete;
  RemoteDeviceC& operator=(const RemoteDeviceC&) = delete;
  bool Send(const std::string&);
  std::string Read();  // what has arrived so far

 private:
  int m_terminal;
  std::filesystem::path m_port;
};
}
