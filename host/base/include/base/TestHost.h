#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace BSS {
// one per test case; restores everything in its destructor. GUI::ScriptC holds one: make none beside it
class TestHostC {
 public:
  // empty root in a temporary folder, manual clock at 2024-01-02 08:00 (UTC+1), defaults, empty logs
  TestHostC();
  ~TestHostC();
  TestHostC(const TestHostC&) = delete;
  TestHostC& operator=(const TestHostC&) = delete;
  std::filesystem::path Root() const;
  void InsertDevice(unsigned device);
  void RemoveDevice(unsigned device);
  void SetFreeSpace(unsigned device, uint64_t bytes);
  void SetOnline(bool);
  const std::vector<std::string>& Sounds() const;  // names played, prompts as "VP_PointStored"
  const std::vector<StringC>& Opened() const;      // files given to DisplayFile and ShellOpen; nothing is started
  void Run(double seconds = 0);                    // drains the queue; with a span, from timer to timer
  // by each module with state of its own, at static initialisation; the constructor runs them all
  static void AtReset(std::function<void()>);

 private:
  struct StateT;
  std::shared_ptr<StateT> m;
};

// while it lives no file grows beyond so many bytes: a write fails as on a full card, wherever it is
class FullDeviceC {
 public:
  explicit FullDeviceC(uint64_t bytes);
  ~FullDeviceC();
  FullDeviceC(const FullDeviceC&) = delete;
  FullDeviceC& operator=(const FullDeviceC&) = delete;

 private:
  uint64_t m_before;
  void (*m_handler)(int);
};
}
