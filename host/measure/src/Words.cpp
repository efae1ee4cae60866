// The words with which scripts build the scene and act as the surveyor's hand.
#include <iostream>

#include "AtLoad.h"
#include "Instrument.h"
#include "Receiver.h"
#include "app/AblTest.h"
#include "app/AppSystemInfo.h"
#include "app/SystemState.h"
#include "geometry/Mat.h"
#include "job/CoordSystem.h"
#include "job/NewPoint.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "measure/Setup.h"

namespace SIM {
namespace {
using TPI::InstrumentC;

struct MistakeS {
  std::string text;
};

class WordsC {  // one line, taken apart
 public:
  explicit WordsC(const std::string& line) {
    std::istringstream in(line);
    for (std::string word; in >> word;) {
      const size_t equal = word.find('=');
      if (equal != std::string::npos && equal > 0)
        m_named[word.substr(0, equal)] = word.substr(equal + 1);
      else
        m_words.push_back(word);
    }
  }
  size_t Count() const { return m_words.size(); }
  std::string Text(size_t i) const {
    if (i >= m_words.size()) throw MistakeS{"a word is missing"};
    return m_words[i];
  }
  double Number(size_t i) const { return ToNumber(Text(i)); }
  double Named(const std::string& name, double otherwise) const {
    const auto it = m_named.find(name);
    return it == m_named.end() ? otherwise : ToNumber(it->second);
  }
  PlaceC Place(size_t i) const { return {Number(i), Number(i + 1), Number(i + 2)}; }
  void CheckNames(std::initializer_list<const char*> allowed) const {
    for (const auto& [name, value] : m_named)
      if (std::find(allowed.begin(), allowed.end(), name) == allowed.end()) throw MistakeS{"unknown value " + name};
  }

 private:
  static double ToNumber(const std::string& text) {
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) throw MistakeS{"not a number: " + text};
    return value;
  }
  std::vector<std::string> m_words;
  std::map<std::string, std::string> m_named;
};

MoverS& PrismNamed(const std::string& name) {
  const auto it = Scene().prisms.find(name);
  if (it == Scene().prisms.end()) throw MistakeS{"no prism " + name};
  return it->second;
}

bool IsOn(const WordsC& w, size_t i) {
  const std::string text = w.Text(i);
  if (text != "on" && text != "off") throw MistakeS{"on or off expected"};
  return text == "on";
}

// What a careful surveyor would have entered for the true station.
void SetupKnown(const std::string& id) {
  const StationC& station = Scene().station;
  auto position = SDI::PositionC::InGrid(station.ground.northing, station.ground.easting, station.ground.height);
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  position.SetCoordinateSourcePos(SDI::PositionC::CSRC_Entered);
  position.SetCoordinateSourceHgt(SDI::PositionC::CSRC_Entered);

  TPI::InstrumentSetupC setup;
  if (!setup.Get()) throw MistakeS{"no total station"};
  setup.SetStationId(StringC::FromUtf8(id));
  setup.SetStationPosition(position);
  setup.SetInstrumentHeight(float(station.instrumentHeight));
  setup.SetInstrHeightSource(SDI::TPSMeasDataC::DS_UserSpecified);
  setup.SetHzOrientationCorr(Turned(station.zero));
  setup.SetSetupMethod(SDI::TPSSetupDataC::SM_KnownAzimuth);
  setup.SetTime(BSS::ClockC::Instance().Now());
  if (!setup.Activate()) throw MistakeS{"the station was refused"};

  ODM::DbDatabaseC* job = ABL::GetMeasJob();
  if (!job) return;
  ODM::DbTransactionC guard(job);
  guard.Begin();
  const auto known = ODM::CreateTechnicalPoint(*job, setup.GetStationId(), position, setup.GetTime());
  known->SetCoordinateClass(SDI::PositionC::CC_Control);
  const auto record = job->Create<ODM::DbTPSInstrumentSetupC>();
  record->SetSetupData(setup);
  record->SetTime(setup.GetTime());
  record->SetStationPoint(known);
  record->SetInstrument(TBL::STP::CurrentRecordsC::GetInstrument());
  TBL::STP::CurrentRecordsC::SetSetup(record);
  guard.Commit();
}

// For a job without a coordinate system: a transverse Mercator grid that begins near the site.
void UseSimpleGrid() {
  auto grid = std::make_shared<CVT::CoordSystemDefC>();
  grid->name = L"Site grid";
  grid->kind = CVT::CoordSystemDefC::CST_Classic;
  grid->ellipsoid = CVT::EllipsoidC{L"WGS84", 6378137.0, 1 / 298.257223563};
  grid->projection = CVT::ProjectionC{L"TM", 1, {0, 0, 0.16, 0.82, 0, 1}};
  CVT::SetActiveDefinition(grid);
}

std::string Print(const std::string& what) {
  InstrumentC& instrument = InstrumentC::Instance();
  const auto& inForce = instrument.InForce();
  if (what == "meas") {
    TPI::MeasDataC data;
    const uint16_t handle = instrument.GetLastHandle();
    if (!instrument.Find(handle, data)) data = instrument.ReadAngles();
    return StrFormatA("hz=%.5f v=%.5f sd=%.4f face=%d err=%d handle=%d", data.GetHzAngle() / GON,
                      data.GetVAngle() / GON, data.IsSlopeDistValid() ? data.GetSlopeDist() : 0.0,
                      int(data.GetFaceKind()), data.GetReturnCode(), int(handle));
  }
  if (what == "tps") {
    double hz, v;
    instrument.GetReading(hz, v);
    return StrFormatA("connected=%d hz=%.5f v=%.5f face=%d busy=%d tracking=%d locked=%d laser=%d", int(Scene().hasTps),
                      hz / GON, v / GON, instrument.GetFace(), int(instrument.IsBusy()), int(instrument.IsTracking()),
                      int(instrument.IsLocked()), int(instrument.laser));
  }
  if (what == "config")
    return StrFormatA("reflector=\"%s\" height=%.3f kind=%d mode=%d atr=%d", inForce.config.GetReflectorName(),
                      double(inForce.config.GetReflectorHeight()), inForce.config.GetEDMKind(),
                      inForce.config.GetEDMMode(), inForce.config.GetATRMode());
  if (what == "setup") {
    const auto& p = inForce.setup.GetStationPosition();
    return StrFormatA("station=\"%s\" %.4f %.4f %.4f hi=%.3f ori=%.5f", inForce.setup.GetStationId(), p.GetOrd2(),
                      p.GetOrd1(), p.GetOrd3(), double(inForce.setup.GetInstrumentHeight()),
                      inForce.setup.GetHzOrientationCorr() / GON);
  }
  if (what == "gnss") {
    const auto& epoch = GBL::ReceiverC::Instance().GetEpoch();
    return StrFormatA("epoch=%d solution=%d lat=%.9f lon=%.9f h=%.4f", int(epoch.number), epoch.data.GetSolutionType(),
                      epoch.position.GetOrd1() * 180 / ZETA::PI, epoch.position.GetOrd2() * 180 / ZETA::PI,
                      epoch.position.GetOrd3());
  }
  if (what == "log") {
    std::string all;
    for (const std::string& hook : Scene().hooks) all += hook + "\n";
    return all;
  }
  throw MistakeS{"nothing to print for " + what};
}

struct WordS {
  const char* example;  // easting northing height in metres, angles in gon
  void (*act)(const WordsC&, std::string& answer);
};
const std::map<std::string, WordS>& Words() {
  static const std::map<std::string, WordS> words{
      {"reset",
       {"reset (an empty site)",
        [](const WordsC&, std::string&) {
          WorldC::Instance().Reset();
          InstrumentC::Instance().ForgetStored();
        }}},
      {"cut",
       {"cut (of the power: the instrument has what it kept)",
        [](const WordsC&, std::string&) { InstrumentC::Instance().CutPower(); }}},
      {"seed", {"seed 7", [](const WordsC& w, std::string&) { Scene().seed = unsigned(w.Number(1)); }}},
      {"noise", {"noise off", [](const WordsC& w, std::string&) { Scene().noise = IsOn(w, 1); }}},
      {"speed",
       {"speed 0",
        [](const WordsC& w, std::string&) {
          if (w.Number(1) < 0) throw MistakeS{"a speed is not negative"};
          Scene().speed = w.Number(1);
        }}},
      {"station",
       {"station 1000 2000 50 h=1.600 zero=123.4",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"h", "zero"});
          StationC& s = Scene().station;
          s.ground = w.Place(1);
          s.instrumentHeight = w.Named("h", s.instrumentHeight);
          s.zero = w.Named("zero", s.zero / GON) * GON;
        }}},
      {"setup", {"setup ST1", [](const WordsC& w, std::string&) { SetupKnown(w.Text(1)); }}},
      {"prism",
       {"prism P1 1010 2010 51.2 pole=1.500 type=2 const=0",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"pole", "type", "const"});
          PrismC prism{w.Text(1), w.Place(2), int(w.Named("type", 2)), w.Named("const", 0), true};
          prism.centre.height += w.Named("pole", 0);
          WorldC::Instance().AddPrism(prism);
        }}},
      {"move",
       {"move P1 1011 2010 51.2",
        [](const WordsC& w, std::string&) {
          MoverS& mover = PrismNamed(w.Text(1));
          mover.prism.centre = mover.target = w.Place(2);
          mover.arrival = {};
        }}},
      {"path",
       {"path P1 5 1020 2010 51.2 (there in 5 s)",
        [](const WordsC& w, std::string&) {
          MoverS& mover = PrismNamed(w.Text(1));
          const double seconds = w.Number(2);
          if (!(seconds > 0)) throw MistakeS{"a walk takes time"};
          const PlaceC here = WhereIs(mover);
          mover.target = w.Place(3);
          mover.prism.centre = here;
          mover.start = BSS::ClockC::Instance().Tick();
          mover.arrival = mover.start + std::chrono::milliseconds(std::llround(seconds * 1000));
        }}},
      {"hide", {"hide P1", [](const WordsC& w, std::string&) { PrismNamed(w.Text(1)).prism.visible = false; }}},
      {"show", {"show P1", [](const WordsC& w, std::string&) { PrismNamed(w.Text(1)).prism.visible = true; }}},
      {"ground", {"ground 49.8", [](const WordsC& w, std::string&) { Scene().ground = w.Number(1); }}},
      {"wall",
       {"wall 1005 2000 1005 2020 40 60",
        [](const WordsC& w, std::string&) {
          const double e1 = w.Number(1), n1 = w.Number(2), e2 = w.Number(3), n2 = w.Number(4);
          const double low = w.Number(5), high = w.Number(6);
          WorldC::Instance().AddSurface({{{{e1, n1, low}, {e2, n2, low}, {e2, n2, high}}}});
          WorldC::Instance().AddSurface({{{{e1, n1, low}, {e2, n2, high}, {e1, n1, high}}}});
        }}},
      {"tri",
       {"tri 1005 2000 40 1005 2020 40 1005 2020 60",
        [](const WordsC& w, std::string&) {
          WorldC::Instance().AddSurface({{{w.Place(1), w.Place(4), w.Place(7)}}});
        }}},
      {"aim",
       {"aim P1",
        [](const WordsC& w, std::string&) {
          const SightS sight =
              SightTo(TiltingAxis(Scene().station), WhereIs(PrismNamed(w.Text(1))), Scene().station.refraction);
          InstrumentC::Instance().Unlock();
          InstrumentC::Instance().PointTo(sight.azimuth, sight.zenith);
        }}},
      {"turn",
       {"turn 100 95",
        [](const WordsC& w, std::string&) {
          InstrumentC::Instance().Unlock();
          InstrumentC::Instance().TakeReading(w.Number(1) * GON, w.Number(2) * GON);
        }}},
      {"face",
       {"face 2",
        [](const WordsC& w, std::string&) {
          const double face = w.Number(1);
          if (face != 1 && face != 2) throw MistakeS{"face 1 or 2"};
          if (face != InstrumentC::Instance().GetFace()) InstrumentC::Instance().TurnOver();
        }}},
      {"tilt",
       {"tilt 0.02 0",
        [](const WordsC& w, std::string&) {
          Scene().station.tiltLength = w.Number(1) * GON;
          Scene().station.tiltCross = w.Number(2) * GON;
        }}},
      {"air",
       {"air 12.5 k=0.13",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"k"});
          Scene().station.airPpm = w.Number(1);
          Scene().station.refraction = w.Named("k", Scene().station.refraction);
        }}},
      {"error",
       {"error c=0.002 index=0.001 i=0.001",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"c", "index", "i"});
          Scene().collimation = w.Named("c", 0) * GON;
          Scene().index = w.Named("index", 0) * GON;
          Scene().tiltingAxis = w.Named("i", 0) * GON;
        }}},
      {"fail",
       {"fail 21 2 (or: off)",
        [](const WordsC& w, std::string&) {
          const bool off = w.Text(1) == "off";
          Scene().failError = off ? int(TPI::ME_Void) : int(w.Number(1));
          Scene().failCount = off ? 0 : w.Count() > 2 ? int(w.Number(2)) : 1;
        }}},
      {"caps",
       {"caps -0x10",
        [](const WordsC& w, std::string&) {
          const std::string text = w.Text(1);
          if (text.size() < 2 || (text[0] != '-' && text[0] != '+')) throw MistakeS{"+ or - expected"};
          const bool hex = text.starts_with("-0x") || text.starts_with("+0x");
          const unsigned long number = std::strtoul(text.c_str() + 1, nullptr, hex ? 16 : 10);
          if (number == 0) throw MistakeS{"not a number: " + text};
          if (hex)
            Scene().capabilities =
                text[0] == '-' ? Scene().capabilities & ~uint32_t(number) : Scene().capabilities | uint32_t(number);
          else if (text[0] == '-')
            Scene().features.erase(unsigned(number));
          else
            Scene().features.insert(unsigned(number));
        }}},
      {"kind", {"kind 50", [](const WordsC& w, std::string&) { Scene().typeNumber = int(w.Number(1)); }}},
      {"tps",
       {"tps off",
        [](const WordsC& w, std::string&) {
          Scene().hasTps = IsOn(w, 1);
          // its angles come and go with it
          for (const auto kind : {TPI::SensorC::SU_Power, TPI::SensorC::SU_Direction})
            InstrumentC::Instance().GetSubject(kind).Notify(InstrumentC::Instance().GetLastHandle());
        }}},
      {"radio",
       {"radio 80 (ms that distances and settings are on their way; or: off)",
        [](const WordsC& w, std::string&) {
          const bool off = w.Text(1) == "off";
          const double ms = off ? 0 : w.Number(1);
          if (ms < 0 || ms > 10000) throw MistakeS{"milliseconds expected"};
          Scene().radioMs = off ? std::nullopt : std::optional(int(ms));
        }}},
      {"rover",
       {"rover 1010 2010 49.7 pole=2.000",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"pole"});
          Scene().rover = {w.Place(1), w.Named("pole", Scene().rover.pole)};
        }}},
      {"base",
       {"base 1 990 2100 50 antenna=1.500",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"antenna"});
          ReferenceC& base = Scene().reference;
          const double id = w.Number(1);
          if (id < 0 || id > 0xFFFF || id != std::floor(id)) throw MistakeS{"a station has a number up to 65535"};
          if (w.Count() > 2) base.ground = w.Place(2);
          base.id = int(id);
          base.antennaHeight = w.Named("antenna", base.antennaHeight);
        }}},
      {"gnss",
       {"gnss fixed (or: float, code, none)",
        [](const WordsC& w, std::string&) {
          static const std::map<std::string, int> solutions{{"fixed", 4}, {"float", 3}, {"code", 2}, {"none", 0}};
          const auto it = solutions.find(w.Text(1));
          if (it == solutions.end()) throw MistakeS{"fixed, float, code or none"};
          Scene().solution = it->second;
        }}},
      {"link",
       {"link off",
        [](const WordsC& w, std::string&) {
          Scene().hasReceiver = IsOn(w, 1);
          InstrumentC::Instance().GetSubject(TPI::SensorC::SU_Power).Notify(InstrumentC::Instance().GetLastHandle());
        }}},
      {"event", {"event 1", [](const WordsC& w, std::string&) { GBL::ReceiverC::Instance().Pulse(int(w.Number(1))); }}},
      {"crs",
       {"crs job (or: grid)",
        [](const WordsC& w, std::string&) {
          if (w.Text(1) == "grid") UseSimpleGrid();
          if (w.Text(1) != "job" && w.Text(1) != "grid") throw MistakeS{"crs job or crs grid"};
          const auto definition = CVT::GetActiveDefinition();
          if (definition->IsEmpty()) throw MistakeS{"the job has no coordinate system"};
          Scene().system = *definition;
        }}},
      {"system",
       {"system gnss (or: tps)",
        [](const WordsC& w, std::string& answer) {
          using StateT = ABL::SystemStateC;
          const std::string text = w.Text(1);
          if (text != "gnss" && text != "tps") throw MistakeS{"gnss or tps"};
          answer = StateT::Instance()->SetMeasSys(text == "gnss" ? StateT::MS_Gps : StateT::MS_Tps) ? "" : "locked";
        }}},
      {"rangelet",
       {"rangelet 4.321 incl=5",
        [](const WordsC& w, std::string&) {
          w.CheckNames({"incl"});
          Scene().rangeletDistance = w.Number(1);
          Scene().rangeletInclination.reset();
          if (const double incl = w.Named("incl", NAN); !std::isnan(incl)) Scene().rangeletInclination = incl * GON;
        }}},
      {"heading", {"heading 250", [](const WordsC& w, std::string&) { Scene().heading = Turned(w.Number(1) * GON); }}},
      {"print",
       {"print meas (or: tps, config, setup, gnss, log)",
        [](const WordsC& w, std::string& answer) { answer = Print(w.Text(1)); }}},
  };
  return words;
}

// All words, or how the named one is used.
std::string Help(const WordsC& words) {
  if (words.Count() > 1) {
    const auto word = Words().find(words.Text(1));
    return word == Words().end() ? "unknown word " + words.Text(1) : word->second.example;
  }
  std::string all = "help WORD shows how it is used:";
  for (const auto& [name, word] : Words()) all += " " + name;
  return all;
}
}

bool WorldC::Command(const std::string& line, std::string& answer) {
  const WordsC words(line);
  answer.clear();
  if (words.Count() == 0) return true;
  if (words.Text(0) == "help") {
    answer = Help(words);
    return true;
  }
  const auto word = Words().find(words.Text(0));
  if (word == Words().end()) {
    answer = "unknown word " + words.Text(0) + "; help shows all";
    return false;
  }
  try {
    word->second.act(words, answer);
    return true;
  } catch (const MistakeS& mistake) {
    answer = words.Text(0) + ": " + mistake.text;
    return false;
  }
}

namespace {
ODM::DbDatabaseC* MakeSite(GUI::ScriptC& script, const char* jobName) {
  ODM::DbDatabaseC* job = nullptr;
  script.Invoke([&] { job = ABL::AblTestC::NewJob(jobName); });
  if (!job) throw std::runtime_error(std::string("the job cannot be made: ") + jobName);
  ScriptSimC sim(script);
  for (const char* line : {"noise off", "speed 0", "station 1000 2000 50 h=1.600 zero=321", "setup ST1"}) sim(line);
  return job;
}

// In a script file: `sim hide P1`. Answers go to the output.
const bool s_word = AtLoad([] {
  GUI::ScriptC::AddWord("site", [](GUI::ScriptC& script, std::string_view rest) -> std::string {
    MakeSite(script, std::string(rest).c_str());
    return {};
  });
  GUI::ScriptC::AddWord("sim", [](GUI::ScriptC& script, std::string_view rest) -> std::string {
    const std::string line(rest);
    bool ok = false;
    std::string answer;
    if (line.starts_with("idle")) {
      ScriptSimC(script).Idle(std::chrono::seconds(30));
      return {};
    }
    script.Invoke([&] { ok = WorldC::Instance().Command(line, answer); });
    if (!ok) return answer;
    if (!answer.empty()) std::cout << answer << std::endl;
    return {};
  });
});
}

ScriptSimC::ScriptSimC(GUI::ScriptC& script) : m_script(&script) {}

std::string ScriptSimC::operator()(const std::string& line) {
  bool ok = false;
  std::string answer;
  m_script->Invoke([&] { ok = WorldC::Instance().Command(line, answer); });
  if (!ok) throw std::runtime_error("sim " + line + ": " + answer);
  return answer;
}

void ScriptSimC::Idle(std::chrono::seconds longest) {
  const auto end = BSS::ClockC::Instance().Tick() + longest;
  while (InstrumentC::Instance().IsBusy()) {
    if (BSS::ClockC::Instance().Tick() >= end)
      throw std::runtime_error("the instrument still works: " + Print("tps") + "\n" + m_script->Dump());
    m_script->Advance(0.1);
  }
}

SiteC::SiteC(const char* jobName, std::initializer_list<const char*> words) : job(MakeSite(s, jobName)) {
  for (const char* line : words) sim(line);
}
}
