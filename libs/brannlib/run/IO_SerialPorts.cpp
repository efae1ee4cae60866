#include "brannlib/run/IO_SerialPorts.h"

#include "base/Platform.h"

namespace IO {
StringC SerialPortEntry::GetText() const { return description.IsEmpty() ? name : name + L" (" + description + L")"; }

std::vector<SerialPortEntry> EnumerateSerialPorts() {
  std::vector<std::pair<StringC, int>> ports;
  PLT::ListSerialPorts(ports);
  std::vector<SerialPortEntry> entries;
  for (const auto& [name, number] : ports) entries.push_back({number, name, PLT::DescribeSerialPort(number)});
  return entries;
}
}
