#pragma once
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <functional>

#include "base/Std.h"

namespace BSS {
// For benchmarks: the most memory that the program has used since the object was made.
class PeakMemoryC {
 public:
  PeakMemoryC() {
    malloc_trim(0);
    std::ofstream("/proc/self/clear_refs") << 5;
  }
  double GetMegabytes() const {
    std::ifstream status("/proc/self/status");
    for (std::string line; std::getline(status, line);)
      if (line.starts_with("VmHWM:")) return std::stod(line.substr(6)) / 1024;
    return 0;
  }
};

// Prepares files in a process of its own, so that the memory which that takes is not counted.
inline void RunApart(const std::function<void()>& work) {
  const pid_t child = fork();
  if (child == 0) {
    work();
    _exit(0);
  }
  if (child > 0) waitpid(child, nullptr, 0);
}
}
