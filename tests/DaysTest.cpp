// Random days of a surveyor with all apps, one opened above another. The simulated site knows where each pole stands.
// Whatever he does in between, a point lies there, with the id, code, reflector height and station that were in force;
// no other point moves or vanishes; and his own settings are still those that he chose last.
//
// A day that fails is shortened and printed as a script for vireo-field --script. Other days than those of each test:
//   FIRST_DAY=1000 DAYS=500 build/test/bin/test_days
#include <gtest/gtest.h>
#include <sys/wait.h>

#include <complex>
#include <fstream>
#include <random>

#include "app/AppSystemInfo.h"
#include "app/Registry.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "job/Application.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "measure/Sim.h"
#include "stakeout/Results.h"

namespace {
namespace fs = std::filesystem;
using LinesT = std::vector<std::string>;

// ---- The apps

// How a person measures points in an app: a new app gets its line here. He presses F1 on every page until he comes to
// the one with the keys "Distance" and "Store". What else he does on the way stands in `pages`, by the title of the
// page or a line on it. Apps that are not here are opened and left above the others.
struct AppT {
  const char* name;
  const char* start;
  std::map<std::string, LinesT> pages = {};
  LinesT measure = {"f1"};      // measures and stores
  LinesT store = {"f3"};        // stores what "Distance" has measured
  const char* id = "Point id";  // the line with the id of the next point, if there is one
  bool keepsShots = false;      // whatever overwrites their points
};

const std::vector<AppT> APPS = {
    {"Survey", "command 10000"},
    {"Stake out", "command 10005"},
    {"Offset points", "start 15003"},
    {"Stake out by remote control", "start 15015"},
    {"Stake out by link", "start 15021"},
    {"Surface inspection",
     "start 15035",
     {{"Surface inspection: reference",
       {"radio \"Plane, cylinder or cone\"", "f1", "radio \"Horizontal plane\"", "f1", "choose \"Point\" \"D1\""}},
      {"Points to compare", {"radio \"Measure points now\"", "f1"}}}},
    {"Mark points automatically", "start 15038"},
    {"Compaction control", "start 15039", {}, {"f1"}, {"f3"}, "Point id", true},
    {"Stream measurements", "start 15040"},
    {"Girder check",
     "start 15041",
     {{"Task", {"choose \"Task\" \"Measure columns\"", "f1", "radio \"Points\"", "f1"}}}},
    {"Stake out trees",
     "start 15049",
     {{"First point", {"type \"First point\" \"D1\"", "type \"Second point\" \"D2\"", "f1"}},
      {"Next tree", {"menu 1"}}}},
    {"Hidden point",
     "start 15042",
     {{"Hidden point settings", {"type \"Rod length R1 to tip\" \"2\"", "type \"Distance R1 to R2\" \"0.8\"", "f1"}}},
     {"sim aim R1", "f1", "sim aim R2", "f1", "f5"},
     {"sim aim R1", "f2", "f3", "sim aim R2", "f2", "f3", "f5"}},
    {"Inventory, code first", "start 15053"},
    {"Inventory", "start 16020"},
    {"Pipeline", "start 16021"},
    {"Stake out points and lines",
     "start 16026",
     {{"Stake", {"choose \"Stake\" \"Point\"", "type \"Point id\" \"D1\"", "f1"}}},
     {"f2", "f6"},
     {"f6"},
     "Id of the stored point"},
    {"Stake out a line",
     "start 16026",
     {{"Stake", {"choose \"Stake\" \"Stored line\"", "choose \"Stored line\" \"L1\"", "f1"}}},
     {"f2", "f6"},
     {"f6"},
     "Id of the stored point"},
};

// ---- Chance

// The same numbers on every machine.
class ChanceC {
 public:
  explicit ChanceC(unsigned seed) : m_numbers(seed) {}
  unsigned Below(unsigned end) { return m_numbers() % end; }
  template <class T>
  const T& Of(const std::vector<T>& choices) {
    return choices[Below(choices.size())];
  }

 private:
  std::mt19937 m_numbers;
};

// ---- The surveyor

struct WrongT {
  std::string what;
};

using PlaceT = SIM::PlaceC;
std::string Write(const PlaceT& p) { return StrFormatA("%.3f %.3f %.3f", p.easting, p.northing, p.height); }
bool IsNear(const PlaceT& a, const PlaceT& b) {
  constexpr double most = 0.004;
  return std::abs(a.easting - b.easting) < most && std::abs(a.northing - b.northing) < most &&
         std::abs(a.height - b.height) < most;
}

// Where the tripod stands, the backsight and the design points, which are the corners of a line.
const std::map<std::string, PlaceT> KNOWN = {
    {"ST1", {1000, 2000, 50}}, {"ST2", {1020, 1990, 50.5}}, {"ST3", {985, 2015, 49.2}}, {"K1", {1060, 2080, 54}},
    {"D1", {1030, 2040, 51}},  {"D2", {1040, 2050, 51}},    {"D3", {1050, 2045, 51}}};
const LinesT DESIGN = {"D1", "D2", "D3"}, TYPED = {"ST1", "ST2", "ST3", "K1", "D1", "D2", "D3"};
const std::vector<std::pair<std::string, int>> MODES = {
    {"Standard", 1}, {"Fast", 2}, {"Tracking", 3}, {"Averaging", 5}};
const std::vector<std::string> AIMING = {"By hand", "Automatic"};
const std::vector<std::string> CODES = {"KERB", "TREE"};
const std::pair<std::string, double> SURFACE{"Reflectorless", 0};
const std::vector<std::pair<std::string, double>> PRISMS = {
    {"Orrin Round Prism", 0}, {"360 Prism", 0.030}, {"Mini Prism 0", 0}, {"Mini Prism", 0.030}, SURFACE};

struct PointT {
  PlaceT place;
  std::optional<std::string> code;  // none: the app chose it; it stays as it is in the job
};

// What the surveyor knows of a job.
struct JobT {
  std::map<std::string, PointT> points;
  std::multiset<std::string> shots;  // "P1 from ST1, reflector height 1.500"
  std::map<std::string, std::vector<PlaceT>> lines;
  std::string openLine;  // takes what is surveyed without a code
  size_t stakes = 0;     // results of stake-outs
};

class SurveyorC {
 public:
  explicit SurveyorC(const fs::path& folder) : m_folder(folder), m_record(folder / "day.script") {
    for (const std::string name : {"other", "day"}) {
      m_job = name;
      const std::string file = "file " + name + ".txt ";
      for (auto [id, place] : KNOWN) {
        if (name == "other") place.northing += 3;  // the same names, but other places
        Job().points[id].place = place;
        Do(file + "point " + id);
        Do(file + "  position class=15 " +
           StrFormatA("east=%.3f north=%.3f height=%.3f", place.easting, place.northing, place.height));
      }
      Do(file + "line L1 points=D1,D2,D3");
      for (const std::string& id : DESIGN) Job().lines["L1"].push_back(Job().points[id].place);
      for (const std::string& code : CODES) Do(file + "code " + code + " kind=3");
      Do(file + "code FENCE kind=4");
      Do("job new " + name);
      Do("job system Site 1 0 0 0 0 0 1");
      Do("fill " + name + ".txt");
    }
    ChanceC chance(0);
    CarryTripod(chance);
  }

  // ---- What he does. What does not fit the page in front he leaves.

  void OpenApp(ChanceC& chance) {
    const AppT& app = chance.Of(APPS);
    if (!CanOpen(app.start)) return;
    if (!Open(app.start, &app)) throw WrongT{std::string(app.name) + " does not open\n" + m_script->Dump()};
    GoToMeasuring();
  }

  // Often he is back at once.
  void LookAtSomething(ChanceC& chance) {
    std::vector<std::string> starts{"command 600"};
    for (const auto& app : ABL::AppLibrariesC::GetApps()) starts.push_back("start " + std::to_string(app.Id));
    for (const AppT& app : APPS) std::erase(starts, app.start);
    std::erase(starts, "start 15027");  // turns the circle at once
    if (!Open(chance.Of(starts), nullptr)) return;
    for (int pages = chance.Below(3); pages > 0; --pages) GoOnLooking(chance);
    if (chance.Below(2)) Leave();
  }

  // After what he did above it.
  void GoOnLooking(ChanceC&) {
    if (m_open.empty() || m_open.back().app || Front() == m_open.back().below || Key("f1") != "Continue") return;
    Do("f1");
    if (Front().first < 0) Do("back");  // the list of exports, which the next export would close
  }

  void LeaveApp(ChanceC&) { Leave(); }

  void Measure(ChanceC& chance) {
    if (!IsMeasuring()) return;
    const PlaceT place = ChoosePlace(chance);
    TypeNewId();
    PutPole(place);
    Store(m_open.back().app->measure, place);
  }

  void MeasureAgain(ChanceC& chance) {
    const std::string label = IsMeasuring() ? m_open.back().app->id : "";
    if (m_measured.empty() || !Shown(label)) return;
    const std::string id = chance.Of(m_measured);
    if (CountShots(id) == 0) return;  // of the other job, or by satellites
    m_isAdded = chance.Below(2);
    const PlaceT place = Job().points[id].place;
    Do("type \"" + label + "\" \"" + id + '"');
    PutPole(place);
    Store(m_open.back().app->measure, place);
  }

  // The mean of several distances takes a while. Meanwhile he does something else.
  void MeasureBeneath(ChanceC& chance) {
    if (!IsMeasuring() || m_open.back().app->measure != LinesT{"f1"}) return;
    SetMode(MODES.size() - 1);
    if (MODES[m_mode].first != "Averaging") return;
    const PlaceT place = ChoosePlace(chance);
    TypeNewId();
    PutPole(place);
    m_meanwhile = [&] {
      const size_t depth = m_open.size();
      using S = SurveyorC;
      const std::vector<void (S::*)(ChanceC&)> others = {&S::OpenApp, &S::LookAtSomething, &S::CorrectPoint,
                                                         &S::ReplacePoint, &S::DeletePoint};
      (this->*chance.Of(others))(chance);
      Do("advance 2");
      while (m_open.size() > depth) Leave();
    };
    Store({"f1"}, place);
    m_meanwhile = nullptr;
  }

  void Distance(ChanceC& chance) {
    if (!IsMeasuring()) return;
    m_open.back().distance = ChoosePlace(chance);
    m_open.back().pole = Height();
    PutPole(*m_open.back().distance);
    Press("f2");
  }

  void StoreDistance(ChanceC&) {
    if (!IsMeasuring() || !m_open.back().distance) return;
    const PlaceT place = *m_open.back().distance;
    TypeNewId();
    PutPole(place);
    Store(m_open.back().app->store, place, m_open.back().pole);
  }

  void MeasureWithSatellites(ChanceC& chance) {
    if (!IsMeasuring() || Key("shf2") != "GNSS") return;
    const PlaceT place = ChoosePlace(chance);
    for (const std::string& line : {"shf2", "sim crs job", "sim gnss fixed"}) Do(line);
    Do("sim rover " + Write(place) + " pole=2.000");
    Do("advance 1");
    TypeNewId();
    Store({"f1", "f1"}, place);
  }

  void TypeHeight(ChanceC& chance) {
    if (!IsMeasuring() || !Shown("Reflector height")) return;
    const double height = chance.Of<double>({0, 1.3, 1.5, 2.15});
    Do(StrFormatA("type \"Reflector height\" \"%.3f\"", height));
    double& pole = m_open.back().pole;
    if (auto& place = m_open.back().distance) place->height += pole - height;  // it was so long all the time
    Height() = pole = height;
  }

  void ChoosePrism(ChanceC& chance) {
    if (!IsMeasuring() || !Shown("Reflector")) return;
    const auto& prism = chance.Of(PRISMS);
    Do("choose \"Reflector\" \"" + prism.first + '"');
    if (Shown("Reflector") == prism.first) m_prism = prism;
    m_open.back().distance.reset();
  }

  void ChooseMode(ChanceC& chance) { SetMode(chance.Below(MODES.size())); }

  void SetMode(int mode) {
    if (!IsMeasuring() || !Shown("Distance mode")) return;
    m_mode = mode;
    Do("choose \"Distance mode\" \"" + MODES[m_mode].first + '"');
  }

  void ChooseCode(ChanceC& chance) {
    if (!IsMeasuring() || !Shown("Code") || IsFixed("Code")) return;
    Do("choose \"Code\" \"" + (chance.Below(2) ? chance.Of(CODES) : "None") + '"');
  }

  void BeginLine(ChanceC&) {
    if (m_open.empty() || m_open.back().start != "command 10000") return;
    Do("command 38");
    Do("choose \"Code\" \"FENCE\"");
    Do("f1");
    Job().openLine = StrFormatA("FENCE %d", int(Job().lines.size()));
    Job().lines[Job().openLine];
  }

  void ChooseAiming(ChanceC& chance) {
    if (m_open.empty() || m_open.back().start != "command 10000" || IsSurface()) return;
    Do("shf1");
    m_aiming = chance.Below(AIMING.size());
    Do("choose \"Aiming\" \"" + AIMING[m_aiming] + '"');
    Do("f1");
  }

  // ---- He corrects what the apps below may be using

  void CorrectPoint(ChanceC& chance) {
    const std::string id = chance.Of(TYPED);
    if (!OpenList(id)) return;
    const PlaceT former = Job().points[id].place;
    Do("f3");
    TypePlace(id, ChoosePlace(chance));
    for (auto& [line, corners] : Job().lines)
      for (PlaceT& corner : corners)
        if (IsNear(corner, former)) corner = Job().points[id].place;
    LeaveList();
  }

  // Another point gets its former name.
  void RenamePoint(ChanceC& chance) {
    const std::string id = chance.Of(m_measured.empty() || chance.Below(2) ? TYPED : m_measured), name = MakeId();
    if (!Job().points.contains(id) || !OpenList(id)) return;
    for (const std::string& line : LinesT{"f3", "type \"Point id\" \"" + name + '"', "f1"}) Do(line);
    Job().points[name] = Job().points[id];
    std::multiset<std::string> shots;
    for (const std::string& shot : Job().shots)
      shots.insert(shot.starts_with(id + ' ') ? name + shot.substr(id.size()) : shot);
    Job().shots = shots;
    m_measured.push_back(name);
    TypeAnew(id, ChoosePlace(chance));
    LeaveList();
  }

  void ReplacePoint(ChanceC& chance) {
    const std::string id = chance.Of(TYPED);
    if (!OpenList(id)) return;
    DeleteRow(id, chance);
    TypeAnew(id, ChoosePlace(chance));
    LeaveList();
  }

  void DeletePoint(ChanceC& chance) {
    if (m_measured.empty()) return;
    const std::string id = chance.Of(m_measured);
    if (CountShots(id) != 1 || !OpenList(id)) return;
    DeleteRow(id, chance);
    Job().points.erase(id);
    ForgetShots(id);
    LeaveList();
  }

  // The battery is changed.
  void SwitchInstrument(ChanceC&) {
    Do("sim tps off");
    Do("sim tps on");
  }

  // To another known point, and the station is set up there.
  void CarryTripod(ChanceC& chance) {
    while (std::any_of(m_open.begin(), m_open.end(), [](const LevelT& level) { return !level.app; }))
      Leave();  // some set up stations themselves
    if (!Open("command 780", nullptr)) return;
    m_station = chance.Of<std::string>({"ST1", "ST2", "ST3"});
    m_instrumentHeight = chance.Of<double>({1.5, 1.6});
    m_zero = chance.Below(400);
    m_stand = Job().points[m_station].place;
    PutTripod();
    Do("menu 1");
    Do("choose \"Station id\" \"" + m_station + '"');
    Do(StrFormatA("type \"Instrument height\" \"%.3f\"", m_instrumentHeight));
    Do("choose \"Backsight\" \"K1\"");
    PutPole(Job().points["K1"].place);
    Press("f1");
    Leave();
  }

  // Above the apps, which begin anew there. The instrument goes on with its station.
  void ChangeJob(ChanceC&) {
    if (!Open("main", nullptr)) return;
    const std::string job = m_job == "day" ? "other" : "day";
    for (const std::string& line : LinesT{"menu 1", "menu 2", "row \"" + job + '"', "f1"}) Do(line);
    if (GUI::Screen().title == L"Main menu")
      m_job = job;
    else if (m_open.size() == 1)  // no app holds the former one
      throw WrongT{"Another job cannot be chosen\n" + m_script->Dump()};
    for (LevelT& level : m_open) level.distance.reset();
    Leave();
    Check();
  }

  // The controller loses its power. What was on its card is all that the next start finds.
  void Kill(ChanceC&) {
    const fs::path card = m_folder / "card";
    fs::copy(m_script->Host().Root(), card, fs::copy_options::recursive);
    m_script.reset();
    m_script = std::make_unique<GUI::ScriptC>();
    fs::remove_all(m_script->Host().Root());
    fs::rename(card, m_script->Host().Root());
    m_record << "# end the program here, and play the rest with the same --data" << std::endl;
    m_open.clear();
    PutTripod();
    Check();
  }

  void Finish() {
    while (!m_open.empty()) Leave();
    Check();
    ChanceC chance(0);
    ChangeJob(chance);
    m_script->Finish();
  }

 private:
  struct LevelT {
    std::string start;
    const AppT* app;  // null: he only looks
    std::pair<int, int> below;
    std::optional<PlaceT> distance;  // where the pole stood
    double pole = 0;                 // its height then, whatever was typed in front of this app since
  };

  JobT& Job() { return m_jobs[m_job]; }
  bool IsSurface() const { return m_prism == SURFACE; }
  double& Height() { return m_heights[IsSurface()]; }  // surfaces have one of their own

  // ---- The screen

  static std::pair<int, int> Front() {
    const int app = GUI::Screen().appId;
    return {app, app ? 0 : GUI::Screen().controllerId};  // an app may have begun anew
  }

  static std::string Key(const std::string& key) {
    return GUI::Screen().keys[key.back() - '1' + (key.starts_with("shf") ? 6 : 0)].strText.ToUtf8();
  }

  // A line of the page as it is printed, behind its label; none when it is hidden.
  std::optional<std::string> Find(const std::string& label) const {
    std::istringstream screen(m_script->Dump());
    for (std::string line; std::getline(screen, line);) {
      const size_t at = line.find("] " + label + " = ");
      if (line.starts_with('[') && at != std::string::npos && !line.ends_with(" -"))
        return line.substr(at + label.size() + 5);
    }
    return {};
  }
  bool IsFixed(const std::string& label) const { return Find(label).value_or("").ends_with(" #"); }
  std::optional<std::string> Shown(const std::string& label) const {
    auto line = Find(label);
    while (line && (line->ends_with(" #") || line->ends_with(" *"))) line->resize(line->size() - 2);
    return line;
  }

  bool IsMeasuring() const {
    return !m_open.empty() && m_open.back().app && Key("f2") == "Distance" &&
           (Key("f3") == "Store" || Key("f6") == "Store");
  }

  // ---- His hands

  void Do(const std::string& line) {
    Play(line);
    Answer();
  }

  void Play(const std::string& line) {
    m_record << line << std::endl;
    try {
      m_script->Do(line);
    } catch (const std::exception& error) {
      throw WrongT{error.what()};
    }
  }

  void Answer() {
    constexpr int measureFirst = 261;
    for (int count = 0; GUI::Screen().message; ++count) {
      if (count == 20) throw WrongT{"There is no end of messages\n" + m_script->Dump()};
      const int number = GUI::Screen().message->number;
      m_mustMeasure |= number == measureFirst;
      Play(StrFormatA("answer %d %d", number, ChooseAnswer()));
    }
  }

  // Goes on wherever he is asked. Keys that only this message has answer with their place.
  int ChooseAnswer() const {
    constexpr int place = -1;
    const std::pair<std::string, int> answers[] = {{StrFormatA("%.3f m", m_heights[IsSurface()]), place},
                                                   {m_prism.first, place},
                                                   {m_isAdded ? "Add" : "Overwrite", place},
                                                   {"Store", place},
                                                   {"OK", 2},
                                                   {"Yes", 4},
                                                   {"Continue", place},
                                                   {"No", 8},
                                                   {"Cancel", 32}};
    for (const auto& [word, answer] : answers)
      for (int key = 0; key < 6; ++key)
        if (Key("f" + std::to_string(key + 1)) == word) return answer == place ? key : answer;
    return 0;
  }

  // In the tracking mode a distance comes a second later, and more would follow.
  void Press(const std::string& key) {
    Do(key);
    if (m_meanwhile && Key("f1") == "Stop") std::exchange(m_meanwhile, nullptr)();
    if (Key("f1") == "Stop" || Key("f2") == "Stop") Do("advance 1");
    for (const char* end : {"f1", "f2"})
      if (Key(end) == "Stop") Do(end);
  }

  // Where none is proposed, or one that was taken meanwhile. The next ones count on from there.
  void TypeNewId() {
    const std::string label = m_open.back().app->id;
    const auto shown = Shown(label);
    if (shown && (shown->empty() || Job().points.contains(*shown))) Do("type \"" + label + "\" \"" + MakeId() + '"');
  }
  std::string MakeId() { return StrFormatA("N%d", ++m_count * 100); }

  bool OpenList(const std::string& id) {
    if (!Open("command 600", nullptr)) return false;
    Do("row \"" + id + '"');
    return true;
  }

  // A line keeps at least two corners.
  void DeleteRow(const std::string& id, ChanceC& chance) {
    const PlaceT place = Job().points[id].place;
    Play("f4");
    if (Key("f1") == "Corner too" && chance.Below(2) && CountCorners(place) > 2) {
      Play("answer 67 0");
      for (auto& [line, corners] : Job().lines)
        std::erase_if(corners, [&](const PlaceT& corner) { return IsNear(corner, place); });
    }
    for (auto& [line, corners] : Job().lines)  // a line that was just begun begins anew
      if (corners.size() == 1 && IsNear(corners.front(), place)) corners.clear();
    Answer();
  }

  // Of the shortest line that has one there.
  size_t CountCorners(const PlaceT& place) {
    size_t least = std::numeric_limits<size_t>::max();
    for (const auto& [line, corners] : Job().lines)
      for (const PlaceT& corner : corners)
        if (IsNear(corner, place)) least = std::min(least, corners.size());
    return least;
  }

  void LeaveList() {
    Leave();
    Check();
  }

  void TypeAnew(const std::string& id, const PlaceT& place) {
    Do("f2");
    Do("type \"Point id\" \"" + id + '"');
    TypePlace(id, place);
  }

  void TypePlace(const std::string& id, const PlaceT& place) {
    Do(StrFormatA("type \"Easting\" \"%.3f\"", place.easting));
    Do(StrFormatA("type \"Northing\" \"%.3f\"", place.northing));
    Do(StrFormatA("type \"Height\" \"%.3f\"", place.height));
    Do("f1");
    Job().points[id] = {place};
  }

  // The host runs few apps at once, and each only once.
  bool CanOpen(const std::string& start) const {
    return m_open.size() < 4 &&
           std::none_of(m_open.begin(), m_open.end(), [&](const LevelT& level) { return level.start == start; });
  }

  // False: it cannot start now.
  bool Open(const std::string& start, const AppT* app) {
    if (!CanOpen(start)) return false;
    const auto below = Front();
    Do(start);
    if (Front() == below) return false;
    m_open.push_back({start, app, below});
    return true;
  }

  void GoToMeasuring() {
    for (int pages = 0; !IsMeasuring(); ++pages) {
      if (pages == 12) throw WrongT{"Nothing can be measured here\n" + m_script->Dump()};
      LinesT lines{Key("shf2") == "Total station" ? "shf2" : "f1"};  // satellites are for one point
      for (const auto& [page, known] : m_open.back().app->pages)
        if (GUI::Screen().title == StringC::FromUtf8(page) || Shown(page)) lines = known;
      for (const std::string& line : lines) Do(line);
    }
  }

  void Leave() {
    if (m_open.empty()) return;
    for (int pages = 0; Front() != m_open.back().below; ++pages) {
      if (pages == 20) throw WrongT{"Back does not lead out\n" + m_script->Dump()};
      Do("back");
    }
    if (m_open.back().start == "command 10000")
      for (auto& [name, job] : m_jobs) job.openLine.clear();
    m_open.pop_back();
    if (m_open.empty())
      CheckInstrument();
    else if (m_open.back().app && Key("f1") != "Stop")
      GoToMeasuring();  // begun anew in another job
  }

  // Away from the tripod and all others: some apps take a place nearby for the same point.
  PlaceT ChoosePlace(ChanceC& chance) {
    const auto millimetres = [&](int from, int to) { return from + chance.Below(1000 * (to - from)) / 1000.; };
    for (;;) {
      const PlaceT place{millimetres(1030, 1090), millimetres(2005, 2065), millimetres(48, 53)};
      const auto isClose = [&](const PlaceT& other) {
        return std::hypot(other.easting - place.easting, other.northing - place.northing) < 1.5;
      };
      const auto getPlace = [](const auto& point) { return point.second.place; };
      if (!isClose(m_stand) && std::ranges::none_of(Job().points, isClose, getPlace)) return place;
    }
  }

  // The pole, and the rod of "Hidden point".
  void PutPole(const PlaceT& place) {
    for (const auto& [prism, height] : {std::pair("R1", 2.), {"R2", 1.2}, {"T", Height()}})
      Do(StrFormatA("sim prism %s %s pole=%.3f const=%.3f", prism, Write(place), height, m_prism.second));
    Do("sim aim T");
  }

  void PutTripod() {
    Do("sim noise off");
    Do("sim speed 0");
    Do("sim station " + Write(m_stand) + StrFormatA(" h=%.3f zero=%d", m_instrumentHeight, m_zero));
  }

  // ---- What must hold

  void Expect(const char* label, const std::string& wanted) {
    const auto shown = Shown(label);
    if (shown && *shown != wanted)
      throw WrongT{std::string(label) + " is " + *shown + ", he chose " + wanted + " last\n" + m_script->Dump()};
  }

  void CheckSettings() {
    Expect("Reflector height", StrFormatA("%.3f m", Height()));
    Expect("Reflector", m_prism.first);
    Expect("Distance mode", MODES[m_mode].first);
  }

  // An app may need other ones for itself, but not leave them behind.
  void CheckInstrument() {
    std::string settings;
    m_script->Invoke([&] { SIM::WorldC::Instance().Command("print config", settings); });
    const std::string wanted =
        StrFormatA("reflector=\"%s\" height=%.3f kind=%d mode=%d atr=%d", m_prism.first, Height(), IsSurface() ? 3 : 2,
                   MODES[m_mode].second, IsSurface() ? 0 : m_aiming);
    if (settings != wanted) throw WrongT{"He chose " + wanted + "\nleft is " + settings};
  }

  void Store(const LinesT& keys, const PlaceT& place) { Store(keys, place, Height()); }
  void Store(const LinesT& keys, const PlaceT& place, double pole) {
    CheckSettings();
    const bool isShot = Key("f2") == "Distance";
    const bool isRod = Shown("Rod length R1 to tip").has_value();  // it counts from its tip
    const char* label = m_open.back().app->id;
    const auto shown = Shown(label);
    auto code = IsFixed("Code") ? std::nullopt : Shown("Code");  // a fixed one is that of the design
    m_mustMeasure = false;
    for (const std::string& key : keys) Press(key);
    if (m_mustMeasure)
      for (const std::string& key : m_open.back().app->measure) Press(key);
    const double height = isRod ? 0 : m_mustMeasure ? Height() : pole;
    GoToMeasuring();
    m_open.back().distance.reset();
    const std::string id = shown ? *shown : GetStoredId();
    if (!m_isAdded) ForgetShots(id);
    if (code.value_or("None") == "None" && MeasuresCorners()) AddCorner(place);  // a rod's page shows no code
    if (code == "None") code = Job().points.contains(id) ? std::nullopt : std::optional("");
    Job().points[id] = {place, code};
    if (isShot && !m_open.back().app->keepsShots) Job().shots.insert(WriteShot(id, m_station, height));
    m_measured.push_back(id);
    Check();
  }

  long CountShots(const std::string& id) {
    return std::count_if(Job().shots.begin(), Job().shots.end(),
                         [&](const std::string& shot) { return shot.starts_with(id + ' '); });
  }

  void ForgetShots(const std::string& id) {
    std::erase_if(Job().shots, [&](const std::string& shot) { return shot.starts_with(id + ' '); });
  }

  // As the app said last: "Point 12 stored, in FENCE 1."
  std::string GetStoredId() const {
    const auto& infos = m_script->Infos();
    for (auto info = infos.rbegin(); info != infos.rend(); ++info) {
      const std::string said = info->ToUtf8();
      const size_t end = said.find(" stored");
      if (said.starts_with("Point ") && end != std::string::npos) return said.substr(6, end - 6);
    }
    throw WrongT{"No point was stored"};
  }

  static std::string WriteShot(const std::string& id, const std::string& station, double height) {
    return id + " from " + station + StrFormatA(", reflector height %.3f", height);
  }

  // Each point lies where it was measured, and none is missing.
  void Check() {
    std::string wrong;
    m_script->Invoke([&] { wrong = ComparePoints() + CompareShots() + CompareLines() + CompareNewStake(); });
    if (!wrong.empty()) throw WrongT{wrong};
  }

  // Trees stand on squares of 10 m along a line between two points, which may have other names by now.
  bool IsTree(const PlaceT& tree) {
    const auto isOnSquares = [&](const PlaceT& from, const PlaceT& to) {
      const std::complex<double> line(to.easting - from.easting, to.northing - from.northing),
          place = std::complex(tree.easting - from.easting, tree.northing - from.northing) * std::abs(line) / line;
      return std::hypot(std::remainder(place.real(), 10), std::remainder(place.imag(), 10)) < 0.004;
    };
    for (const auto& [id, from] : Job().points)
      for (const auto& [other, to] : Job().points)
        if (id != other && isOnSquares(from.place, to.place)) return true;
    return false;
  }

  // A point that was staked out is compared with where the design lies by now.
  std::string CompareNewStake() {
    std::vector<ABL::StakeResultsModelC> stakes;
    for (const auto& result : ODM::DbPointResultExtentC(*ABL::GetMeasJob()).Select())
      if (ABL::StakeResultsModelC stake(result); stake.Load()) stakes.push_back(stake);
    if (stakes.size() <= std::exchange(Job().stakes, stakes.size())) return {};
    const ABL::StakeResultsModelC& last = stakes.back();
    const std::string id = last.designId.ToUtf8();
    const PlaceT design{last.GetDesignEasting().Value, last.GetDesignNorthing().Value, last.GetDesignHeight().Value};
    const bool isTree = id.empty() && m_open.back().start == "start 15049";
    const PlaceT wanted = id.empty() ? Job().lines["L1"].front() : Job().points[id].place;
    return (isTree ? IsTree(design) : IsNear(design, wanted))
               ? ""
               : id + " was staked out at " + Write(design) + ", it lies at " + Write(wanted);
  }

  std::string ComparePoints() {
    std::string wrong;
    auto missing = Job().points;
    for (const auto& record : ODM::DbTechnicalPointExtentC(*ABL::GetMeasJob()).Select()) {
      const std::string id = record->GetPointId().ToUtf8();
      SDI::PositionC position = record->GetPosition();
      if (position.GetCoordinateClass() == position.CC_Reference) continue;  // of the satellites
      CVT::TryToLocalGrid(position, position);
      const PlaceT place{position.GetOrd2(), position.GetOrd1(), position.GetOrd3()};
      std::string code;
      for (const auto& instance : record->GetCodeInstances().Select())
        code = instance->GetCodeDescriptor()->GetName().ToUtf8();
      if (id.starts_with(m_station + '_'))
        Job().points.try_emplace(id, PointT{m_stand});  // the job has another station there
      const auto truth = Job().points.find(id);
      missing.erase(id);
      if (truth == Job().points.end())
        wrong += id + " is in the job, nobody measured it\n";
      else if (!IsNear(place, truth->second.place))
        wrong += id + " lies at " + Write(place) + ", the pole stood at " + Write(truth->second.place) + '\n';
      else if (code != truth->second.code.value_or(code))
        wrong += id + " has the code \"" + code + "\", on the screen stood \"" + *truth->second.code + "\"\n";
      else
        truth->second.code = code;
    }
    for (const auto& [id, point] : missing) wrong += id + " is gone\n";
    return wrong;
  }

  // The line of a survey gets its offset and hidden corners from apps above it.
  bool MeasuresCorners() const {
    const std::string& start = m_open.back().start;
    const auto isSurvey = [](const LevelT& level) { return level.start == "command 10000"; };
    return std::ranges::any_of(m_open, isSurvey) &&
           (start == "command 10000" || start == "start 15003" || start == "start 15042");
  }

  // A second sight to the first corner closes the line, and ends it.
  void AddCorner(const PlaceT& place) {
    if (Job().openLine.empty()) return;
    std::vector<PlaceT>& corners = Job().lines[Job().openLine];
    if (corners.size() > 2 && IsNear(corners.front(), corners.back())) return;
    const auto isThere = [&](const PlaceT& corner) { return IsNear(corner, place); };
    if (std::none_of(corners.begin() + (corners.size() > 2), corners.end(), isThere)) corners.push_back(place);
  }

  std::string CompareLines() {
    std::string wrong;
    for (const auto& [name, wanted] : Job().lines) {
      const std::vector<PlaceT> corners = ReadCorners(name);
      if (wanted.size() < 2 || std::equal(corners.begin(), corners.end(), wanted.begin(), wanted.end(), IsNear))
        continue;
      for (const PlaceT& corner : wanted) wrong += "a corner of " + name + " is at " + Write(corner) + '\n';
      for (const PlaceT& corner : corners) wrong += name + " turns at " + Write(corner) + '\n';
    }
    return wrong;
  }

  static std::vector<PlaceT> ReadCorners(const std::string& name) {
    const auto line = ABL::GetMeasJob()->FindFeature(StringC::FromUtf8(name), ODM::DbFeatureC::LINES);
    const auto shape = line.IsNull() ? nullptr : PtrCast<GMP::PolycurveC>(line->GetGeometry());
    std::vector<PlaceT> corners;
    Ptr<GMP::SegmentC> side;
    const auto add = [&](const GMP::Point3DC* p) { corners.push_back({p->GetX(), p->GetY(), p->GetZ()}); };
    for (int i = 0; shape && i < shape->GetSegmentCount(); ++i) {
      shape->GetSegment(i, side);
      if (i == 0) add(side->GetFromPoint());
      add(side->GetToPoint());
    }
    return corners;
  }

  std::string CompareShots() {
    std::multiset<std::string> stored;
    for (const auto& record : ODM::DbTPSMeasurementExtentC(*ABL::GetMeasJob()).Select()) {
      constexpr int orientation = 1;
      const auto point = record->GetResultTechPoint();
      if (record->GetMeasKind() == orientation || point.IsNull()) continue;
      const auto run = record->GetApplication();
      if (run.IsValid() && run->GetStatus() & ODM::DbApplicationC::AS_KeepsPositions) continue;
      stored.insert(WriteShot(point->GetPointId().ToUtf8(),
                              record->GetInstrumentSetup()->GetSetupData().GetStationId().ToUtf8(),
                              record->GetMeasData().GetReflectorHeight()));
    }
    return Subtract("measured: ", Job().shots, stored) + Subtract("stored: ", stored, Job().shots);
  }

  static std::string Subtract(const std::string& title, const std::multiset<std::string>& all,
                              const std::multiset<std::string>& known) {
    LinesT rest;
    std::set_difference(all.begin(), all.end(), known.begin(), known.end(), std::back_inserter(rest));
    std::string lines;
    for (const std::string& line : rest) lines += title + line + '\n';
    return lines;
  }

  fs::path m_folder;
  std::ofstream m_record;
  std::unique_ptr<GUI::ScriptC> m_script = std::make_unique<GUI::ScriptC>();
  std::vector<LevelT> m_open;
  std::map<std::string, JobT> m_jobs;
  std::vector<std::string> m_measured;
  std::string m_job = "day", m_station = "ST1";
  PlaceT m_stand;                     // of the tripod
  std::function<void()> m_meanwhile;  // as soon as a mean has begun
  double m_heights[2] = {}, m_instrumentHeight = 1.6;
  std::pair<std::string, double> m_prism = PRISMS[0];
  int m_mode = 0, m_aiming = 1, m_zero = 321, m_count = 0;
  bool m_isAdded = false, m_mustMeasure = false;
};

// ---- Days

struct ActionT {
  void (SurveyorC::*play)(ChanceC&);
  unsigned seed;  // of its own, so that it stays the same when others are left out
};
using DayT = std::vector<ActionT>;

DayT Plan(unsigned seed) {
  using S = SurveyorC;
  static const std::vector<std::pair<decltype(ActionT::play), int>> often = {
      {&S::OpenApp, 20},     {&S::LookAtSomething, 20}, {&S::GoOnLooking, 10}, {&S::BeginLine, 5},
      {&S::LeaveApp, 30},    {&S::Measure, 8},          {&S::MeasureAgain, 5}, {&S::MeasureWithSatellites, 3},
      {&S::Distance, 14},    {&S::StoreDistance, 14},   {&S::TypeHeight, 25},  {&S::ChoosePrism, 6},
      {&S::ChooseMode, 4},   {&S::ChooseCode, 4},       {&S::CarryTripod, 2},  {&S::ChooseAiming, 15},
      {&S::DeletePoint, 2},  {&S::SwitchInstrument, 4}, {&S::ChangeJob, 3},    {&S::Kill, 2},
      {&S::CorrectPoint, 4}, {&S::RenamePoint, 3},      {&S::ReplacePoint, 3}, {&S::MeasureBeneath, 10}};
  std::vector<decltype(ActionT::play)> kinds;
  for (const auto& [kind, count] : often) kinds.insert(kinds.end(), count, kind);
  ChanceC chance(seed);
  DayT day(200);
  for (ActionT& action : day) action = {chance.Of(kinds), chance.Below(1u << 31)};
  return day;
}

std::string Read(const fs::path& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Answers what was wrong. A process of its own plays the day: it begins afresh, and may end as it likes.
std::string Play(const DayT& day, const fs::path& folder) {
  fs::remove_all(folder);
  fs::create_directories(folder);
  std::fflush(nullptr);
  const pid_t child = fork();
  if (child == 0) {
    setenv("TMPDIR", folder.c_str(), 1);
    const bool isOpen =
        std::freopen((folder / "output").c_str(), "w", stderr) && std::freopen("/dev/null", "w", stdout);
    int result = isOpen ? 0 : 1;
    try {
      SurveyorC surveyor(folder);
      for (const ActionT& action : day) {
        ChanceC chance(action.seed);
        (surveyor.*action.play)(chance);
      }
      surveyor.Finish();
    } catch (const WrongT& wrong) {
      std::cerr << wrong.what << std::endl;
      result = 1;
    }
    _exit(result);
  }
  int status = 0;
  if (waitpid(child, &status, 0) != child) return "the day cannot be played";
  return status == 0 ? "" : "Status " + std::to_string(status) + ": " + Read(folder / "output");
}

// Leaves out what the fault does not need: first halves of the day, at last single actions.
DayT Shorten(DayT day, const fs::path& folder) {
  for (size_t length = day.size() / 2; length > 0; length /= 2) {
    for (size_t begin = 0; begin < day.size();) {
      DayT fewer = day;
      fewer.erase(fewer.begin() + begin, fewer.begin() + std::min(begin + length, day.size()));
      if (Play(fewer, folder).empty())
        begin += length;
      else
        day = fewer;
    }
  }
  return day;
}

int FromEnvironment(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return value ? std::atoi(value) : otherwise;
}

TEST(Days, PointsLieWhereThePoleStood) {
  ABL::AppLibrariesC::LoadAll(fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "apps");
  const fs::path folder = fs::path(testing::TempDir()) / ("days" + std::to_string(getpid()));
  const int first = FromEnvironment("FIRST_DAY", 362);
  for (int seed = first; seed < first + FromEnvironment("DAYS", 50); ++seed) {
    if (Play(Plan(seed), folder).empty()) continue;
    const std::string wrong = Play(Shorten(Plan(seed), folder), folder);
    ADD_FAILURE() << "Day " << seed << ": " << wrong << "\n" << Read(folder / "day.script");
  }
  fs::remove_all(folder);
}
}
