#pragma once
#include "base/RefCount.h"
#include "base/Std.h"
#include "base/StringC.h"

namespace UTLEx {
// true when more than `needed` is free where that file lies; show: else the user is told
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

class CmdCheckFreeMemory : public UTL::CommandI {
 public:
  explicit CmdCheckFreeMemory(const char* channel);
  // logs; silent; logs and answers KiB since then; bytes
  bool Execute() override;
  bool Measure();
  double ReportConsumed();
  uint64_t GetAvailable() const;

 private:
  std::string m_channel;
  uint64_t m_available = 0;
};

// logs and answers how the working set has grown, in bytes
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
// asks for the card (6401) or stick (6402) until it is there; false when the user gives up, or nobody can
// insert it
bool RequestDevice(unsigned device);
// with the system's program for it; failures are logged and asserted
bool ShellOpen(const StringC& file, const StringC& parameters = {});
}
