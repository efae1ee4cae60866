#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
// Is more than needed free where that file lies? show: else the user is told, also when the device is missing.
class CmdCheckFreeSpace : public UTL::CommandI {
 public:
  CmdCheckFreeSpace(const StringC& path, uint64_t needed, bool show);
  bool Execute() override;
  uint64_t m_FreeSpace = 0;

 private:
  StringC m_Path;
  uint64_t m_needed;
  bool m_show;
};

// Writes the free memory into the log.
class CmdCheckFreeMemory : public UTL::CommandI {
 public:
  explicit CmdCheckFreeMemory(const char* channel);
  bool Execute() override;
  bool Measure();                 // without the log
  double ReportConsumed();        // KiB since then, also into the log
  uint64_t GetAvailable() const;  // bytes

 private:
  std::string m_channel;
  uint64_t m_available = 0;
};

// How the memory of the program grows between Start and Report: bytes, also into the log.
class MemoryProbe {
 public:
  explicit MemoryProbe(const char* name);
  void Start();
  int64_t Report();

 private:
  std::string m_name;
  uint64_t m_start = 0;
};

void LogFreeSpaceOnDevices(const char* channel);
// Asks for the card or stick until it is there. False: the user gave up, or nobody can insert it.
bool RequestDevice(unsigned device);
// With the system's program for that file. Failures are logged and asserted.
bool ShellOpen(const StringC& file, const StringC& parameters = {});
}
