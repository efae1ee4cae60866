/*
 * Adds the script word "above", which makes a side trip through the app and checks that the screen
 * is the same afterwards. The constructor loads named visits from a file, and each call plays the
 * next one, provided CanLeave finds nothing open or pending. Play compares screen dumps from
 * before and after, returning an empty string or a sentence with the first difference.
 */
#include "Above.h"

#include <fstream>

#include "app/AppSystemInfo.h"
#include "gui/FrontEnd.h"
#include "gui/TabbedDialog.h"
#include "map/MapCtrl.h"
#include "measure/Setup.h"

namespace WND {
namespace {
using InfoT = ABL::AppSystemInfoC;
using LinesT = std::vector<std::string>;

// Without the last words, which are not the app's.
LinesT GetScreen(const GUI::ScriptC& script) {
  LinesT shown;
  std::istringstream lines(script.Dump());
  for (std::string line; std::getline(lines, line);)
    if (!line.starts_with("info ") && !line.starts_with("line ")) shown.push_back(line);
  return shown;
}

bool HasOpenMenu(const GUI::ScreenC& screen) {
  const auto* tabs = dynamic_cast<const GUI::TabbedDialogC*>(screen.dialog);
  const auto* map = tabs && tabs->IsMapShown() ? dynamic_cast<GSV::GeospatialViewCtrlC*>(tabs->GetMapCtrl()) : nullptr;
  return map && !map->GetOpenMenu().empty();
}

// Who chooses a job is asked about a station that isn't of that job. His answer would count for the app, too.
bool IsStationToAccept() {
  TPI::InstrumentSetupC station;
  return station.Get() && !station.GetStationId().IsEmpty() && !TBL::STP::SetupHelperC::IsStationOfJob();
}

bool CanLeave() {
  const auto& screen = GUI::Screen();
  // Play dereferences the measurement job unchecked, so this test must come first.
  return screen.appId > 0 && !screen.message && !screen.progress && !screen.busy && !HasOpenMenu(screen) &&
         ABL::GetMeasJob() && !IsStationToAccept();
}
}

AboveWordC::AboveWordC(const std::filesystem::path& path) {
  if (path.empty()) return;
  std::ifstream file(path);
  for (std::string line; std::getline(file, line);) {
    // "# Name" starts a visit; other "#" lines are skipped, as is whatever precedes the first
    // name.
    if (line.starts_with("# ")) m_visits.push_back({line.substr(2), {}});
    if (!line.empty() && line[0] != '#' && !m_visits.empty()) m_visits.back().lines.push_back(line);
  }
  if (m_visits.empty()) throw std::runtime_error(path.string() + " has no visits");
  GUI::ScriptC::AddWord("above", [this](GUI::ScriptC& script, std::string_view) {
    // A refused call uses up no visit. With three visits, the calls that play take 0, 1, 2, 0.
    return CanLeave() ? Play(script, m_visits[m_next++ % m_visits.size()]) : std::string();
  });
}

std::string AboveWordC::Play(GUI::ScriptC& script, const VisitT& visit) {
  const LinesT before = GetScreen(script);
  const std::string job = ABL::GetMeasJob()->GetInfo().GetJobName().ToUtf8();
  try {
    script.Do("main");
    const bool isHeld = !InfoT::Instance()->CanChangeJob(InfoT::JM_MeasJob);
    // Each line is a copy, so filling in {job} leaves the stored visit reusable under another job.
    for (std::string line : isHeld ? LinesT() : visit.lines) {
      if (const size_t at = line.find("{job}"); at != std::string::npos) line.replace(at, 5, job);
      const bool isAnswer = line.starts_with("answer ");  // some questions come only at times
      if (!isAnswer || GUI::Screen().message) script.Do(line);
    }
    script.Do("back");
  } catch (const std::exception& error) {
    return visit.name + ", and " + error.what();
  }
  const LinesT after = GetScreen(script);
  // If one dump is just shorter, its iterator is at the end: A, B against A reports "had B and has
  // now nothing".
  const auto [was, is] = std::ranges::mismatch(before, after);
  if (was == before.end() && is == after.end()) return {};
  const auto name = [](auto line, const LinesT& lines) { return line == lines.end() ? "nothing" : *line; };
  return visit.name + ". The app had " + name(was, before) + " and has now " + name(is, after);
}
}
