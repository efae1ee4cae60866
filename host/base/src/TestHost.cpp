#include "base/TestHost.h"

#include <sys/resource.h>

#include <csignal>

#include "Root.h"
#include "Simulated.h"
#include "Timers.h"
#include "base/Cpi.h"
#include "base/Log.h"
#include "base/Rsc.h"
#include "base/Zeta.h"

namespace BSS {
namespace {
auto& ResetFunctions() {
  static auto* functions = new std::vector<std::function<void()>>;
  return *functions;
}

std::filesystem::path MakeFolder() {
  std::string name = (std::filesystem::temp_directory_path() / "vireo-test-XXXXXX").string();
  if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder: " + name);
  return name;
}

const char* FolderOf(unsigned device) {
  return device == CPI::deviceSDCard ? "SD" : device == CPI::deviceUSB ? "Usb" : nullptr;
}
}

SimulatedS& SimulatedS::Instance() {
  static auto* simulated = new SimulatedS;
  return *simulated;
}

struct TestHostC::StateT {
  std::filesystem::path root = MakeFolder();
  std::vector<std::string> sounds;
  std::vector<StringC> opened;
  RSC::SinksS before = RSC::Sinks();

  std::filesystem::path TakenOut(unsigned device) const { return root / "removed" / FolderOf(device); }
  void Simulate(std::optional<bool> online, std::function<void(const StringC&)> shellOpen) const {
    SimulatedS& simulated = SimulatedS::Instance();
    std::lock_guard lock(simulated.mutex);
    simulated.online = online;
    simulated.freeSpace.clear();
    simulated.freeMemory.reset();
    simulated.shellOpen = std::move(shellOpen);
  }
};

TestHostC::TestHostC() : m(std::make_shared<StateT>()) {
  SetRootFolder(m->root);
  ClockC::Instance().SetManual(ZETA::CalendarToMjd(2024, 1, 2, 7), 1 / 24.0);
  EventQueueC::Ui().Clear();
  LOG::SetMinLevel("", LOG::Trace);
  RSC::Sinks().sound = [state = m.get()](const StringC& name) { state->sounds.push_back(name.ToUtf8()); };
  RSC::Sinks().file = [state = m.get()](const StringC& path) { state->opened.push_back(path); };
  m->Simulate(true, RSC::Sinks().file);
  for (const auto& reset : ResetFunctions()) reset();
  QTN::AssertLogC::Clear();
}

TestHostC::~TestHostC() {
  EventQueueC::Ui().Clear();
  m->Simulate({}, {});
  RSC::Sinks() = m->before;
  ClockC::Instance().SetRealTime();
  SetRootFolder({});
  std::error_code error;
  std::filesystem::remove_all(m->root, error);
}

std::filesystem::path TestHostC::Root() const { return m->root; }

void TestHostC::InsertDevice(unsigned device) {
  if (!QTN_ASSERT(FolderOf(device))) return;
  std::error_code error;
  std::filesystem::rename(m->TakenOut(device), m->root / FolderOf(device), error);  // with what was on it
  std::filesystem::create_directories(m->root / FolderOf(device));
}

void TestHostC::RemoveDevice(unsigned device) {
  if (!QTN_ASSERT(FolderOf(device))) return;
  std::filesystem::create_directories(m->root / "removed");
  std::error_code error;
  std::filesystem::rename(m->root / FolderOf(device), m->TakenOut(device), error);
}

void TestHostC::SetFreeSpace(unsigned device, std::uint64_t bytes) {
  SimulatedS& simulated = SimulatedS::Instance();
  std::lock_guard lock(simulated.mutex);
  simulated.freeSpace[device] = bytes;
}

void TestHostC::SetOnline(bool online) {
  SimulatedS& simulated = SimulatedS::Instance();
  std::lock_guard lock(simulated.mutex);
  simulated.online = online;
}

const std::vector<std::string>& TestHostC::Sounds() const { return m->sounds; }
const std::vector<StringC>& TestHostC::Opened() const { return m->opened; }

void TestHostC::Run(double seconds) {
  EventQueueC& queue = EventQueueC::Ui();
  ClockC& clock = ClockC::Instance();
  const ClockTimeT end = clock.Tick() + std::chrono::milliseconds(std::llround(seconds * 1000));
  const auto drain = [&] {
    while (queue.RunOne()) {
    }
  };
  for (drain(); queue.GetNextTimer() && *queue.GetNextTimer() <= end; drain()) clock.AdvanceTo(*queue.GetNextTimer());
  clock.AdvanceTo(end);
}

void TestHostC::AtReset(std::function<void()> reset) { ResetFunctions().push_back(std::move(reset)); }

namespace {
rlim_t ExchangeFileLimit(rlim_t bytes) {
  rlimit limit{};
  getrlimit(RLIMIT_FSIZE, &limit);
  const rlim_t before = std::exchange(limit.rlim_cur, bytes);
  setrlimit(RLIMIT_FSIZE, &limit);
  return before;
}
}
FullDeviceC::FullDeviceC(std::uint64_t bytes)
    : m_before(ExchangeFileLimit(bytes)), m_handler(std::signal(SIGXFSZ, SIG_IGN)) {}
FullDeviceC::~FullDeviceC() {
  ExchangeFileLimit(m_before);
  std::signal(SIGXFSZ, m_handler);
}
}
