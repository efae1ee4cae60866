#include "base/Platform.h"

#include <arpa/inet.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <thread>

#include "Root.h"
#include "Simulated.h"
#include "base/Rsc.h"
#include "base/SafeFile.h"

namespace PLT {
namespace {
// Lines "MemAvailable:  123 kB" of the system's reports, in bytes.
std::map<std::string, std::uint64_t> ReadReport(const char* path) {
  std::map<std::string, std::uint64_t> values;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    const std::size_t colon = line.find(':');
    if (colon != line.npos) values[line.substr(0, colon)] = std::strtoull(line.c_str() + colon + 1, nullptr, 10) * 1024;
  }
  return values;
}

// A datagram socket that is connected sends nothing, but needs a route.
bool HasRoute(int family, const sockaddr* address, socklen_t size) {
  const int probe = socket(family, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (probe < 0) return false;
  const bool route = connect(probe, address, size) == 0;
  close(probe);
  return route;
}

std::vector<std::string> SplitArguments(const std::string& line) {
  std::vector<std::string> arguments;
  bool quoted = false, open = false;
  for (const char c : line) {
    if (c == '"') {
      quoted = !quoted;
      if (!open) arguments.emplace_back();
      open = true;
    } else if (c == ' ' && !quoted) {
      open = false;
    } else {
      if (!open) arguments.emplace_back();
      arguments.back() += c;
      open = true;
    }
  }
  return arguments;
}

bool IsAddress(const std::string& file) { return file.find("://") != file.npos || file.starts_with("mailto:"); }

bool Spawn(std::vector<std::string> command) {
  std::vector<char*> argv, variables;
  for (std::string& word : command) argv.push_back(word.data());
  argv.push_back(nullptr);
  for (char** variable = environ; *variable; ++variable)
    if (!std::string_view(*variable).starts_with("VIREO_MAIL_PASSWORD=")) variables.push_back(*variable);
  variables.push_back(nullptr);
  posix_spawnattr_t attributes;
  posix_spawnattr_init(&attributes);
  sigset_t defaults;
  sigemptyset(&defaults);
  sigaddset(&defaults, SIGPIPE);
  posix_spawnattr_setsigdefault(&attributes, &defaults);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGDEF);
  pid_t child = 0;
  const bool started = posix_spawnp(&child, argv[0], nullptr, &attributes, argv.data(), variables.data()) == 0;
  posix_spawnattr_destroy(&attributes);
  if (started) std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return started;
}
}

bool GetMemoryStatus(MemoryStatusT& status) {
  const auto system = ReadReport("/proc/meminfo"), process = ReadReport("/proc/self/status");
  if (!system.contains("MemTotal") || !system.contains("MemAvailable")) return false;
  const auto value = [](const auto& report, const char* name) { return report.contains(name) ? report.at(name) : 0; };
  constexpr std::uint64_t addressSpace = sizeof(void*) == 8 ? std::uint64_t(1) << 47 : std::uint64_t(3) << 30;
  BSS::SimulatedS& simulated = BSS::SimulatedS::Instance();
  const std::lock_guard lock(simulated.mutex);
  status.availPhys = simulated.freeMemory.value_or(system.at("MemAvailable"));
  status.totalPhys = system.at("MemTotal");
  status.availVirtual = addressSpace - std::min(addressSpace, value(process, "VmSize"));
  status.availPageFile = status.availPhys + value(system, "SwapFree");
  status.loadPercent =
      static_cast<unsigned>(100 - status.availPhys * 100 / std::max<std::uint64_t>(status.totalPhys, 1));
  return true;
}

std::uint64_t GetWorkingSet() {
  const auto process = ReadReport("/proc/self/status");
  return process.contains("VmRSS") ? process.at("VmRSS") : 0;
}

bool IsOnline() {
  BSS::SimulatedS& simulated = BSS::SimulatedS::Instance();
  {
    std::lock_guard lock(simulated.mutex);
    if (simulated.online) return *simulated.online;
  }
  sockaddr_in v4{};
  v4.sin_family = AF_INET;
  v4.sin_port = htons(53);
  inet_pton(AF_INET, "192.0.2.1", &v4.sin_addr);  // addresses that are reserved for documents
  sockaddr_in6 v6{};
  v6.sin6_family = AF_INET6;
  v6.sin6_port = htons(53);
  inet_pton(AF_INET6, "2001:db8::1", &v6.sin6_addr);
  return HasRoute(AF_INET, reinterpret_cast<const sockaddr*>(&v4), sizeof v4) ||
         HasRoute(AF_INET6, reinterpret_cast<const sockaddr*>(&v6), sizeof v6);
}

namespace {
constexpr int STARTED = 33, NO_FILE = 2, NO_PATH = 3, NO_PROGRAM = 31;

// 0, or why the file cannot be opened.
int FindFault(const std::string& name) {
  std::error_code error;
  if (std::filesystem::exists(name, error)) return 0;
  const auto folder = std::filesystem::path(name).parent_path();
  return folder.empty() || std::filesystem::is_directory(folder, error) ? NO_FILE : NO_PATH;
}

bool IsTakenByTest(const StringC& file) {
  std::function<void(const StringC&)> simulated;
  {
    std::lock_guard lock(BSS::SimulatedS::Instance().mutex);
    simulated = BSS::SimulatedS::Instance().shellOpen;
  }
  if (simulated) simulated(file);
  return static_cast<bool>(simulated);
}
}

int ShellOpen(const StringC& file) {
  const std::string name = file.ToUtf8();
  if (const int fault = IsAddress(name) ? 0 : FindFault(name)) return fault;
  if (IsTakenByTest(file)) return STARTED;
  // a full path is never taken for an option
  const std::string target = IsAddress(name) ? name : std::filesystem::absolute(name).string();
  return Spawn({"xdg-open", target}) ? STARTED : NO_PROGRAM;
}

int StartProgram(const StringC& file, const StringC& arguments) {
  const std::string name = file.ToUtf8();
  if (const int fault = FindFault(name)) return fault;
  if (IsTakenByTest(file)) return STARTED;
  std::vector<std::string> command = {std::filesystem::absolute(name).string()};
  for (std::string& argument : SplitArguments(arguments.ToUtf8())) command.push_back(std::move(argument));
  return Spawn(std::move(command)) ? STARTED : NO_PROGRAM;
}

// Sections "[key]" with lines "name=value".
bool ReadRegistry(const char* key, const char* valueName, StringC& value) {
  std::istringstream lines(BSS::ReadFile(BSS::RootFolder() / "config" / "registry.txt").value_or(""));
  const std::string section = StringC(key).ToUtf8(), name = StringC(valueName).ToUtf8() + "=";
  bool inside = false;
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r')) line.pop_back();
    if (line.starts_with('['))
      inside = line == "[" + section + "]";
    else if (inside && line.starts_with(name))
      return value = StringC::FromUtf8(line.substr(name.size())), true;
  }
  return false;
}

void ShowMainWindow(bool restore) {
  if (RSC::Sinks().mainWindow) RSC::Sinks().mainWindow(restore);
}
}
