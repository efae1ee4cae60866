#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace BSS {
// A fresh host for one test: an empty root in a temporary folder, default settings, empty logs, and a clock that stands
// at 2024-01-02 08:00 (UTC+1) until the test moves it. Its end puts all back. GUI::ScriptC has one: make none beside
// it.
class TestHostC {
 public:
  TestHostC();
  ~TestHostC();
  TestHostC(const TestHostC&) = delete;
  TestHostC& operator=(const TestHostC&) = delete;

  std::filesystem::path Root() const;
  void Run(double seconds = 0);  // until nothing is left to do; with a span, from timer to timer

  // ---- What stands around the program

  void InsertDevice(unsigned device);
  void RemoveDevice(unsigned device);
  void SetFreeSpace(unsigned device, uint64_t bytes);
  void SetOnline(bool);
  const std::vector<std::string>& Sounds() const;  // names played, prompts as "VP_PointStored"
  const std::vector<StringC>& Opened() const;      // files that the user would see; no program is started

  // A module puts state of its own back here: it registers at load, and each new test host calls it.
  static void AtReset(std::function<void()>);

 private:
  struct StateT;
  std::shared_ptr<StateT> m;
};

// While it lives no file grows beyond so many bytes: a write fails as on a full card.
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
