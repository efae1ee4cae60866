#include "base/Assert.h"

#include "base/Clock.h"
#include "base/Log.h"

namespace QTN {
namespace {
constexpr std::size_t LONGEST = 1000;  // entries kept; a failing poll must not eat the memory

struct StateT {
  std::mutex mutex;
  std::vector<AssertLogC::EntryT> entries;
  std::map<std::pair<std::string, int>, BSS::ClockTimeT> logged;  // when each line was, last
};
StateT& State() {
  static auto* state = new StateT;
  return *state;
}
}

bool AssertFailed(const char* expression, const char* unit, int line) {
  StateT& state = State();
  const BSS::ClockTimeT now = BSS::ClockC::Instance().Tick();
  bool log = false;
  {
    std::lock_guard lock(state.mutex);
    if (state.entries.size() == LONGEST) state.entries.erase(state.entries.begin());
    state.entries.push_back({expression, unit, line});
    const auto [last, first] = state.logged.try_emplace({unit, line}, now);
    log = first || now - last->second >= std::chrono::seconds(1);
    if (log) last->second = now;
  }
  if (log) {
    std::fprintf(stderr, "%s:%d: %s\n", unit, line, expression);
    LOG::ChannelC::Get("Vireo").Write(LOG::Warning, "Assertion in %s, line %d: %s", unit, line, expression);
  }
  return false;
}

const std::vector<AssertLogC::EntryT>& AssertLogC::Entries() { return State().entries; }

void AssertLogC::Clear() {
  std::lock_guard lock(State().mutex);
  State().entries.clear();
}

bool AssertLogC::Take(const char* expression) {
  std::lock_guard lock(State().mutex);
  auto& entries = State().entries;
  const auto found =
      std::find_if(entries.begin(), entries.end(), [&](const EntryT& e) { return e.expression == expression; });
  if (found == entries.end()) return false;
  entries.erase(found);
  return true;
}
}
