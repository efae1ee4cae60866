#include <fstream>

#include "Frame.h"
#include "base/Txt.h"
#include "gui/Script.h"

namespace GUI {
namespace {
using PartsT = std::vector<std::string>;

std::map<std::string, ScriptC::WordFn, std::less<>>& Words() {
  static auto* words = new std::map<std::string, ScriptC::WordFn, std::less<>>;
  return *words;
}

int Number(const PartsT& parts, std::size_t index) {
  std::size_t used = 0;
  int number = 0;
  try {
    if (index < parts.size()) number = std::stoi(parts[index], &used, 0);
  } catch (const std::logic_error&) {
    used = 0;
  }
  if (used == 0 || used != parts[index].size()) throw std::invalid_argument("a number is missing");
  return number;
}

// A text of the catalogue is a format: its arguments may be anything.
bool Fits(const std::string& part, const StringC& shown) {
  const StringC expected = ScriptC::Text(part);
  if (part.starts_with('"') || expected.Find(L'%') < 0) return shown == expected;
  const std::wstring &format = expected.str(), &text = shown.str();
  std::size_t at = 0;
  for (std::size_t from = 0; from <= format.size();) {
    const std::size_t percent = std::min(format.find(L'%', from), format.size());
    const std::wstring piece = format.substr(from, percent - from);
    const std::size_t found =
        percent == format.size() && from > 0 ? text.size() - std::min(piece.size(), text.size()) : text.find(piece, at);
    if (found == std::wstring::npos || found < at || text.compare(found, piece.size(), piece) != 0 ||
        (from == 0 && found != 0))
      return false;
    at = found + piece.size();
    if (percent == format.size()) break;
    from = std::min(format.find_first_of(L"diuxXocfegsS%", percent + 1), format.size() - 1) + 1;
  }
  return true;
}

std::string Expect(ScriptC& script, std::string_view rest) {
  const PartsT parts = ScriptC::Split(rest);
  const std::string what = parts.empty() ? "" : parts[0];
  const std::string last = parts.size() < 2 ? "" : parts.back();
  const ScreenC& screen = Screen();
  bool met = false;
  if (what == "title")
    met = Fits(last, screen.title);
  else if (what == "message")
    met = screen.message && screen.message->number == Number(parts, 1) &&
          (parts.size() < 3 || Fits(last, screen.message->text));
  else if (what == "info")
    met = std::any_of(script.Infos().begin(), script.Infos().end(),
                      [&](const StringC& info) { return Fits(last, info); });
  else if (what == "controller")
    met = screen.controllerId == Number(parts, 1);
  else if (what == "closed")
    met = std::any_of(script.Closed().begin(), script.Closed().end(),
                      [&](const auto& c) { return c.id == Number(parts, 1) && c.result == Number(parts, 2); });
  else if (what == "key" && parts.size() == 3) {
    const bool shift = parts[1].starts_with("shf");
    const int key = parts[1].back() - '1' + (shift ? 6 : 0);
    if (parts[1].size() != (shift ? 4 : 2) || key < 0 || key >= FK_COUNT) return "no key " + parts[1];
    met = Fits(last, screen.keys[key].strText);
  } else
    return "unknown expectation \"" + what + '"';
  return met ? "" : "expected " + std::string(rest);
}

const bool s_words = [] {
  using S = ScriptC;
  const auto add = [](const std::string& word, std::function<void(S&, const PartsT&)> run) {
    S::AddWord(word, [run](S& script, std::string_view rest) {
      run(script, S::Split(rest));
      return std::string();
    });
  };
  for (int n = 1; n <= 6; ++n) {
    add("f" + std::to_string(n), [n](S& s, const PartsT&) { s.F(n); });
    add("shf" + std::to_string(n), [n](S& s, const PartsT&) { s.ShF(n); });
  }
  add("start", [](S& s, const PartsT& p) { s.Start(Number(p, 0)); });
  add("back", [](S& s, const PartsT&) { s.Back(); });
  add("quit", [](S& s, const PartsT&) { s.Quit(); });
  add("key", [](S& s, const PartsT& p) { s.Key(p.size() == 1 && p[0].size() == 1 ? p[0][0] : Number(p, 0)); });
  add("menu", [](S& s, const PartsT& p) { s.Menu(Number(p, 0)); });
  add("tab", [](S& s, const PartsT& p) { s.Tab(Number(p, 0)); });
  add("answer",
      [](S& s, const PartsT& p) { p.size() > 1 ? s.Answer(Number(p, 0), Number(p, 1)) : s.Answer(Number(p, 0)); });
  add("always", [](S& s, const PartsT& p) { s.AnswerAlways(Number(p, 0), Number(p, 1)); });
  add("cancel", [](S& s, const PartsT& p) { s.CancelAt(Number(p, 1)); });  // cancel at 50
  add("advance", [](S& s, const PartsT& p) { s.Advance(p.empty() ? 0 : std::strtod(p[0].c_str(), nullptr)); });
  add("print", [](S& s, const PartsT&) { std::fputs(s.Dump().c_str(), stdout); });
  S::AddWord("expect", Expect);
  return true;
}();
}

void ScriptC::AddWord(const std::string& word, WordFn run) { Words()[word] = std::move(run); }

std::vector<std::string> ScriptC::Split(std::string_view rest) {
  std::vector<std::string> parts;
  for (std::size_t at = rest.find_first_not_of(" \t"); at != std::string_view::npos && at < rest.size();
       at = rest.find_first_not_of(" \t", at)) {
    std::size_t end = rest[at] == '"' ? rest.find('"', at + 1) : rest.find_first_of(" \t", at);
    if (end != std::string_view::npos && rest[at] == '"') ++end;
    end = std::min(end, rest.size());
    parts.emplace_back(rest.substr(at, end - at));
    at = end;
  }
  return parts;
}

StringC ScriptC::Text(const std::string& part) {
  if (part.size() > 1 && part.front() == '"') {
    StringC text = StringC::FromUtf8(std::string_view(part).substr(1, part.size() - 2));
    text.Replace(L"\\n", L"\n");
    return text;
  }
  if (const std::size_t slash = part.find('/'); slash != std::string::npos) {
    const PartsT numbers{part.substr(0, slash), part.substr(slash + 1)};
    return StringC(Number(numbers, 0), Number(numbers, 1));
  }
  const ApplicationC* app = AppMgntC::Instance()->GetActiveApp();
  for (const int appId : {app ? app->GetTextApplId() : 0, 0}) {
    const unsigned token = RSC::TxtC::TokenOf(appId, part.c_str());
    if (token != RSC::TxtC::NIL_TOKEN) return StringC(appId, token);
  }
  throw std::invalid_argument("no text is called " + part);
}

void ScriptC::Do(std::string_view line) {
  const std::size_t begin = std::min(line.find_first_not_of(" \t"), line.size());
  const std::size_t end = std::min(line.find_first_of(" \t", begin), line.size());
  const std::string_view word = line.substr(begin, end - begin);
  const auto found = Words().find(word);
  if (found == Words().end()) {
    std::string known;
    for (const auto& entry : Words()) known += ' ' + entry.first;
    Fail("Unknown word \"" + std::string(word) + "\". The words are:" + known);
  }
  std::string wrong;
  try {
    wrong = found->second(*this, line.substr(std::min(line.find_first_not_of(" \t", end), line.size())));
  } catch (const ScriptErrorC&) {
    throw;
  } catch (const std::exception& error) {
    wrong = error.what();
  }
  if (!wrong.empty()) Fail(std::string(line) + ": " + wrong);
}

void ScriptC::RunFile(const std::filesystem::path& path) {
  std::ifstream file(path);
  const auto checkFile = [&](bool readable) {
    if (!readable) throw ScriptErrorC(path.string() + " cannot be read");
  };
  checkFile(file.is_open());
  int number = 0;
  const auto run = [&](const std::function<void()>& step) {
    try {
      step();
    } catch (const std::exception& error) {
      throw ScriptErrorC(path.string() + ':' + std::to_string(number) + ": " + error.what());
    }
  };
  const bool hasVisits = Words().contains("above");  // then it is played before each line, too
  for (std::string line; std::getline(file, line);) {
    ++number;
    if (line.ends_with('\r')) line.pop_back();
    const std::size_t begin = line.find_first_not_of(" \t");
    if (begin == std::string::npos || line[begin] == '#') continue;
    if (hasVisits) run([this] { Do("above"); });
    run([&] { Do(line); });
  }
  checkFile(!file.bad());  // also a folder opens
  run([this] { Finish(); });
}
}
