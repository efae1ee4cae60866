#include "base/Rsc.h"

#include "Root.h"
#include "base/Archive.h"
#include "base/Clock.h"
#include "base/SafeFile.h"
#include "base/TestHost.h"

namespace RSC {
namespace {
constexpr unsigned VOICE_PROMPTS_KEY = 3;  // of the host's own system archive: one bool

// A sound that is played again and again until somebody stops it.
struct RepeatedC {
  explicit RepeatedC(const StringC& name, int ms) : m_observer([name](int, int) { Play(name); }) {
    m_observer.Attach(m_timer.GetSubject());
    m_timer.Start(ms);
  }
  static void Play(const StringC& name) {
    if (Sinks().sound) Sinks().sound(name);
  }

 private:
  BSS::TimerC m_timer;
  OBS::ObserverC m_observer;
};
auto& Repeated() {
  static auto* sounds = new std::map<std::string, std::unique_ptr<RepeatedC>, std::less<>>;
  return *sounds;
}
}

SinksS& Sinks() {
  static auto* sinks = new SinksS;
  return *sinks;
}

VoicePromptManagerC* VoicePromptManagerC::getInstance() {
  static VoicePromptManagerC manager;
  return &manager;
}

bool VoicePromptManagerC::isActive() const {
  CPI::SystemArchiveC archive(0, VOICE_PROMPTS_KEY);
  bool active = false;
  return archive.Open() && archive.Read(active) && active;
}

bool VoicePromptManagerC::playSound(PromptT prompt) {
  if (prompt != VP_PointStored) return false;
  RepeatedC::Play(L"VP_PointStored");
  return true;
}

void PlayNamedSound(const char* name, int intervalMs) {
  Repeated().erase(name);
  if (intervalMs < 0) return;
  RepeatedC::Play(StringC(name));
  if (intervalMs > 0) Repeated().emplace(name, std::make_unique<RepeatedC>(StringC(name), intervalMs));
}

RepeatedSoundC::~RepeatedSoundC() { Play(0); }
void RepeatedSoundC::Play(int intervalMs) {
  constexpr const char* BEEP = "Reverse_Beep";
  if (intervalMs == m_interval) return;
  if (std::exchange(m_interval, intervalMs)) PlayNamedSound(BEEP, -1);
  if (m_interval) PlayNamedSound(BEEP, m_interval);
}

void Announce(int, const char* key, const StringC& text) {
  PlayNamedSound(key);
  if (!text.IsEmpty() && Sinks().notice) Sinks().notice(text);
}
}

namespace UTL {
namespace {
auto& TestVariables() {
  static auto* variables = new std::map<std::string, StringC, std::less<>>;
  return *variables;
}

std::optional<StringC> FromFile(const std::string& name) {
  std::istringstream lines(BSS::ReadFile(BSS::RootFolder() / "config" / "variables.txt").value_or(""));
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r')) line.pop_back();
    if (line.starts_with(name + "=")) return StringC::FromUtf8(line.substr(name.size() + 1));
  }
  return {};
}
}

bool GetSystemVariable(const char* name, StringC* value) {
  std::optional<StringC> found;
  if (const auto set = TestVariables().find(name); set != TestVariables().end())
    found = set->second;
  else if (const char* environment = std::getenv(name))
    found = StringC::FromUtf8(environment);
  else
    found = FromFile(name);
  if (found && value) *value = *found;
  return found.has_value();
}

void SetSystemVariable(const char* name, const StringC* value) {
  if (value)
    TestVariables()[name] = *value;
  else
    TestVariables().erase(name);
}
}

static const bool resetWithTests = [] {
  BSS::TestHostC::AtReset([] {
    RSC::Repeated().clear();
    UTL::TestVariables().clear();
  });
  return true;
}();
