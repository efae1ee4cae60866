#pragma once
#include "base/StringC.h"

namespace BSS {
// What a test puts in place of the machine's own answers. Any thread.
struct SimulatedS {
  std::mutex mutex;
  std::optional<bool> online;
  std::map<unsigned, std::uint64_t> freeSpace;  // by device
  std::optional<std::uint64_t> freeMemory;
  std::function<void(const StringC& file)> shellOpen;  // instead of starting a program
  static SimulatedS& Instance();
};
}
