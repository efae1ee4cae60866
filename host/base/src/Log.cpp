#include "base/Log.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <fstream>

#include "Root.h"
#include "base/Clock.h"
#include "base/Zeta.h"

namespace LOG {
namespace {
constexpr off_t LONGEST_FILE = 4 * 1024 * 1024;

struct RegistryT {
  std::mutex mutex;
  std::map<std::string, std::unique_ptr<ChannelC>, std::less<>> channels;
  int minLevel = Trace;
};
RegistryT& Registry() {
  static auto* registry = new RegistryT;
  return *registry;
}

std::filesystem::path FileOf(const std::string& channel, const char* ending) {
  StringC name(channel);
  name.ReplaceInvalidFileChars();
  return BSS::RootFolder() / "log" / (name.ToUtf8() + ending);
}

std::string Stamp() {
  int year, month, day, hour, minute;
  double second;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now(), year, month, day, hour, minute, second);
  std::wstring text;
  const int ms = static_cast<int>(second * 1000 + 0.5);
  BSS::FormatText(text, L"%04d-%02d-%02d %02d:%02d:%02d.%03d", {year, month, day, hour, minute, ms / 1000, ms % 1000});
  return StringC(text).ToUtf8();
}
}

struct ChannelC::StateT {
  std::string name;
  std::atomic<int> minLevel;
  std::mutex mutex;  // of the file

  void Append(const std::string& line) {
    const std::filesystem::path path = FileOf(name, ".log");
    std::filesystem::create_directories(path.parent_path());
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0) return;
    [[maybe_unused]] const ssize_t written =
        write(file, line.data(), line.size());  // a full device must not stop anybody
    struct stat status {};
    const bool full = fstat(file, &status) == 0 && status.st_size >= LONGEST_FILE;
    close(file);
    if (full) std::filesystem::rename(path, FileOf(name, ".old.log"));
  }
};

ChannelC::ChannelC(const char* name) : m(std::make_shared<StateT>()) { m->name = name; }

ChannelC& ChannelC::Get(const char* name) {
  RegistryT& registry = Registry();
  std::lock_guard lock(registry.mutex);
  const auto found = registry.channels.find(std::string_view(name));
  if (found != registry.channels.end()) return *found->second;
  std::unique_ptr<ChannelC> channel(new ChannelC(name));
  channel->m->minLevel = registry.minLevel;
  return *registry.channels.emplace(name, std::move(channel)).first->second;
}

void ChannelC::Put(int level, const std::wstring& text) noexcept {
  if (level < m->minLevel) return;
  try {
    std::string line = Stamp() + ' ' + std::to_string(level) + ' ' + StringC(text).ToUtf8();
    if (!line.ends_with('\n')) line += '\n';
    std::lock_guard lock(m->mutex);
    m->Append(line);
  } catch (const std::exception&) {  // no folder, no memory: whoever writes a line goes on
  }
}

void SetMinLevel(const char* channel, int level) {
  if (*channel) {
    ChannelC::Get(channel).m->minLevel = level;
    return;
  }
  RegistryT& registry = Registry();
  std::lock_guard lock(registry.mutex);
  registry.minLevel = level;
  for (const auto& [name, each] : registry.channels) each->m->minLevel = level;
}

std::vector<std::string> Tail(const char* channel, int lines) {
  std::vector<std::string> all;
  std::ifstream file(FileOf(channel, ".log"));
  for (std::string line; std::getline(file, line);) all.push_back(line);
  if (static_cast<int>(all.size()) > lines) all.erase(all.begin(), all.end() - std::max(lines, 0));
  return all;
}
}
