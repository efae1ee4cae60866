#include <gtest/gtest.h>

#include <fstream>

#include "base/Archive.h"
#include "base/SafeFile.h"
#include "base/Zeta.h"
#include "gui/Config.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"

// The whole app, as the crew drives it. Expected places are those of the scene.
namespace {
constexpr double GON = ZETA::PI / 200;
enum MenuT { InstrumentSetup = 1, Foresight, CheckBacksight, StakeOut, Slalom, SeismicShots, OtherShots, SunShots };

struct PlaceS {
  double east, north, height;
};

class ShotSheet : public testing::Test {
 protected:
  ShotSheet() {
    Write("L.PAR", MakeParameters("G M", "1"));
    Write("T.CAL", "T1,1000,2000,50\nT2,1000,2600,55\nT3,1900,1500,40\n");
    Write("L.SUV", "");
    for (const auto& [name, place] : PLACES) MovePrism(name, place);
  }
  static std::string MakeParameters(const char* units, const char* scale) {
    const bool isMetric = std::string(units) == "G M";
    return std::string(units) +
           (isMetric ? " 0.003 0 0.003 0 0.003 0.02 0.02 0.5 2.5 0 3 5000 5 0.1 0.1"
                     : " 0.0010 0 0.0010 0 0.0010 0.07 0.07 1 8 0 10 16000 16 0.3 0.3") +
           " 2D 25 0.1 95 ST 0.1 " + scale +
           "\nBEGIN WAYPOINTS\n101,1000,1000,2100,1020,25,100,1,0\n101,1021,1600,2100,1040,25,100,1,0\n";
  }
  std::filesystem::path PathOf(const std::string& name) { return s.Host().Root() / "Local/Data" / name; }
  void Write(const char* name, const std::string& text) {
    std::filesystem::create_directories(PathOf(name).parent_path());
    std::ofstream(PathOf(name), std::ios::binary) << text;
  }
  std::string Read(const char* name) { return BSS::ReadFile(PathOf(name)).value_or("none"); }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }
  void Type(const char* line, const std::string& text) { s.Do(StrFormatA("type \"%s\" \"%s\"", line, text)); }
  void Choose(const char* line, const std::string& text) { s.Do(StrFormatA("choose \"%s\" \"%s\"", line, text)); }

  void MovePrism(const std::string& name, const PlaceS& place, double pole = 1.5) {
    site.sim(StrFormatA("prism %s %.4f %.4f %.4f pole=%.3f", name, place.east, place.north, place.height, pole));
  }
  void MoveStation(const std::string& name, double height, double zero) {
    const PlaceS& place = PLACES.at(name);
    site.sim("hide " + name);
    site.sim(
        StrFormatA("station %.3f %.3f %.3f h=%.3f zero=%.3f", place.east, place.north, place.height, height, zero));
  }

  void Start() {
    s.Start(15016);
    s.Answer(8675, 2);
    Choose("Parameter file", "L.PAR");
    Choose("Tie points", "T.CAL");
    Choose("Measures file", "L.SUV");
    Type("Surveyor", "Ana");
    s.F(1);
  }
  void Menu(MenuT item) { s.Key('0' + item); }
  void Measure() {
    s.F(2);
    site.sim.Idle(std::chrono::seconds(60));
    s.F(3);
  }
  void MeasureFaces(const std::string& prism) {
    site.sim("show " + prism);
    site.sim("aim " + prism);
    for (int face : {1, 2}) {
      Measure();
      site.sim.Idle(std::chrono::seconds(60));
      ASSERT_TRUE(Shows(StrFormatA("Shots in face %s = 1", face == 1 ? "I" : "II"))) << s.Dump();
    }
  }
  void FillSetup(const std::string& station, const std::string& backsight, double height = 1.6) {
    Menu(InstrumentSetup);
    Choose("Station", station);
    Choose("Backsight", backsight);
    Type("Instrument height", std::to_string(height));
    Type("Reflector height", "1.5");
    s.F(1);
  }
  void Occupy(const std::string& station, const std::string& backsight, double height = 1.6) {
    MoveStation(station, height, 20 + height * 100);
    FillSetup(station, backsight, height);
    MeasureFaces(backsight);
    s.F(1);
    ASSERT_TRUE(Shows("\"Seismic line\"")) << s.Dump();
  }
  void Look(const std::string& next) {
    Menu(Foresight);
    Type("Next station", next);
    Type("Reflector height", "1.5");
    s.F(1);
    site.sim.Idle(std::chrono::seconds(60));
    MeasureFaces(next);
    s.F(1);
    ASSERT_TRUE(Shows("\"The next station\"")) << s.Dump();
    s.F(1);
  }

  static inline const std::map<std::string, PlaceS> PLACES{{"T1", {1000, 2000, 50}},
                                                           {"T2", {1000, 2600, 55}},
                                                           {"T3", {1900, 1500, 40}},
                                                           {"ST1", {1650, 2100, 62}},
                                                           {"ST2", {1700, 1300, 35}}};
  SIM::SiteC site{"line"};
  GUI::ScriptC& s = site.s;
};

// ---- What the office makes of the files

class OfficeC {
 public:
  OfficeC(const std::string& ties, const std::string& measures) {
    std::istringstream rows(ties);
    for (std::string row; std::getline(rows, row);) {
      std::replace(row.begin(), row.end(), ',', ' ');
      std::istringstream fields(row);
      std::string name;
      PlaceS p{};
      if (fields >> name >> p.east >> p.north >> p.height) places.emplace(name, p);
    }
    std::istringstream records(measures);
    for (std::string record; std::getline(records, record);)
      Take(std::stoi(record), record.substr(record.find('=') + 1));
  }
  std::map<std::string, PlaceS> places;

 private:
  struct ShotS {
    std::string id;
    double reflector, hz, v;
  };
  void Take(int label, std::string value) {
    if (!value.empty() && value.back() == '\r') value.pop_back();
    const double number = std::atof(value.c_str());
    if (label == 80) m_isGon = value == "G";
    if (label == 81) m_metres = value == "M" ? 1 : 0.3048;
    if (label == 1 && value.starts_with("AZ:")) m_azimuth = Angle(std::atof(value.c_str() + 3));
    if (label == 2) m_station = value, m_backsight.clear();
    if (label == 3) m_height = number * m_metres;
    if (label == 5) m_shot = {value};
    if (label == 6) m_shot.reflector = number * m_metres;
    if (label == 7) m_shot.hz = Angle(number);
    if (label == 8) m_shot.v = Angle(number);
    if (label == 17) m_shot.hz = Angle(number) - ZETA::PI;
    if (label == 18) m_shot.v = 2 * ZETA::PI - Angle(number);
    if (label == 9) Add(number * m_metres, m_isFace2 = !m_isFace2);
  }
  double Angle(double number) const {
    if (m_isGon) return number * GON;
    const double whole = std::floor(number), minutes = std::floor((number - whole) * 100 + 1e-6);
    return (whole + minutes / 60 + (number - whole - minutes / 100) / 0.36) * ZETA::PI / 180;
  }
  // The mean of both faces; the first target of a station is its backsight.
  void Add(double slope, bool isFirst) {
    if (isFirst) {
      m_first = m_shot;
      m_firstSlope = slope;
      return;
    }
    if (m_backsight.empty()) {
      m_backsight = m_shot.id;
      if (!places.contains(m_backsight)) return;
      const PlaceS &a = places.at(m_station), &b = places.at(m_backsight);
      m_azimuth = std::atan2(b.east - a.east, b.north - a.north);
      return;
    }
    const double turn = std::remainder(m_shot.hz - m_first.hz, 2 * ZETA::PI) / 2;
    const double azimuth = m_azimuth + m_first.hz + turn, zenith = (m_first.v + m_shot.v) / 2;
    const double distance = (m_firstSlope + slope) / 2, k = 0.13, radius = 6378137;
    const double flat = distance * std::sin(zenith), up = distance * std::cos(zenith);
    const double level = flat - flat * up * (1 - k / 2) / radius;
    const PlaceS& from = places.at(m_station);
    places.insert_or_assign(
        m_shot.id, PlaceS{from.east + level * std::sin(azimuth), from.north + level * std::cos(azimuth),
                          from.height + m_height + up + flat * flat * (1 - k) / (2 * radius) - m_shot.reflector});
  }
  bool m_isGon = true, m_isFace2 = false;
  double m_metres = 1, m_azimuth = 0, m_height = 0, m_firstSlope = 0;
  std::string m_station, m_backsight;
  ShotS m_shot{}, m_first{};
};

void ExpectPlaces(const std::map<std::string, PlaceS>& places, std::initializer_list<const char*> names,
                  const std::map<std::string, PlaceS>& truth, double limit) {
  for (const char* name : names) {
    ASSERT_TRUE(places.contains(name)) << name;
    const PlaceS &a = places.at(name), &b = truth.at(name);
    EXPECT_LT(std::hypot(a.east - b.east, a.north - b.north, a.height - b.height), limit)
        << name << " " << a.east << " " << a.north << " " << a.height;
  }
}
}

// Legs of 500 to 800 m, and an instrument with errors of its own. It ends on a known point.
TEST_F(ShotSheet, ATraverseArrivesWhereGeometryDemands) {
  site.sim("error c=0.0009 index=0.0007");
  Start();
  Occupy("T1", "T2", 1.6);
  Look("ST1");
  Occupy("ST1", "T1", 1.7);
  Look("ST2");
  Occupy("ST2", "ST1", 1.8);
  Look("T3");
  s.Quit();
  s.Finish();
  ExpectPlaces(OfficeC(Read("L.STA"), "").places, {"T1", "T2", "ST1", "ST2", "T3"}, PLACES, 0.004);
  ExpectPlaces(OfficeC(Read("T.CAL"), Read("L.SUV")).places, {"ST1", "ST2", "T3"}, PLACES, 0.006);
  EXPECT_EQ(Read("QuilletBackup/L.SUV"), Read("L.SUV"));
}

TEST_F(ShotSheet, ABearingInDegreesAndFeetLeadsToTheSamePlaces) {
  Write("L.PAR", MakeParameters("D F", "1"));
  Start();
  MoveStation("T1", 1.6, 77);
  Menu(InstrumentSetup);
  Choose("Station", "T1");
  Choose("Orientation by", "Azimuth");
  Type("Instrument height", std::to_string(1.6 / 0.3048));
  Type("Backsight", "STEEPLE");
  const double azimuth = std::atan2(650, 100) / ZETA::PI * 180;  // where ST1 stands
  const int seconds = int(std::round(azimuth * 3600));
  Type("Azimuth", StrFormatA("%d.%02d%02d", seconds / 3600, seconds / 60 % 60, seconds % 60));
  s.F(1);
  site.sim("aim ST1");
  for (int face : {1, 2}) {
    s.F(3);
    site.sim.Idle(std::chrono::seconds(60));
    EXPECT_EQ(Shows("Shots in face II = 1"), face == 2);
  }
  s.F(1);
  Menu(InstrumentSetup);
  EXPECT_TRUE(Shows("Backsight = STEEPLE") && !Shows("Azimuth = 0")) << s.Dump();
  s.Back();
  const auto useUnits = [&](const char* units) {
    s.Back();
    Write("L.PAR", MakeParameters(units, "1"));
    s.F(1);
  };
  useUnits("G M");
  Menu(OtherShots);
  Type("Point id", "ST1");
  Type("Reflector height", "1.5");
  MeasureFaces("ST1");
  s.F(1);
  s.Back();
  useUnits("D F");
  MovePrism("ST2", PLACES.at("ST2"), 1.524);  // 5 feet
  Menu(Foresight);
  Type("Next station", "ST2");
  Type("Reflector height", "5");
  s.F(1);
  MeasureFaces("ST2");
  s.F(1);
  EXPECT_TRUE(Shows("Easting = 5577.4")) << s.Dump();
  s.Quit();
  ExpectPlaces(OfficeC(Read("L.STA"), "").places, {"ST2"}, PLACES, 0.01);  // half a second in the azimuth
  ExpectPlaces(OfficeC(Read("T.CAL"), Read("L.SUV")).places, {"ST1", "ST2"}, PLACES, 0.02);
  EXPECT_EQ(GUI::ConfigC::Instance()->GetDistanceUnit(), 0);
  EXPECT_EQ(GUI::ConfigC::Instance()->GetAngleUnit(), 0);
}

// Kicked between the faces; another point; and somebody who only looks.
TEST_F(ShotSheet, ABadBacksightNeverBecomesAStation) {
  Start();
  Occupy("T1", "T2");
  TPI::InstrumentSetupC before, after;
  ASSERT_TRUE(before.Get());
  const std::string stations = Read("L.STA");
  for (const double kick : {0.01, 1.0}) {  // the second one is more than any mean allows
    FillSetup("T1", "T2");
    site.sim("aim T2");
    Measure();
    site.sim.Idle(std::chrono::seconds(60));
    MoveStation("T1", 1.6, 180 + kick);
    site.sim("aim T2");
    Measure();
    site.sim.Idle(std::chrono::seconds(60));
    s.F(1);
    s.Answer(8657, 2);
    EXPECT_TRUE(Shows("Shots in face I = 0")) << "both faces are measured again";
    MoveStation("T1", 1.6, 180);
    s.Back();
    s.Back();
  }
  FillSetup("T1", "T2");
  site.sim("aim T3");  // too far, by 400 m
  s.F(2);
  s.Advance(10);
  s.Answer(8663, 2);
  s.F(3);
  s.Answer(261, 2);
  s.Back();
  s.Back();
  ASSERT_TRUE(after.Get());
  EXPECT_TRUE(after.IsSameStation(before));
  EXPECT_EQ(Read("L.STA"), stations);
  Menu(SeismicShots);
  Type("Reflector height", "1.5");
  site.sim("aim T3");
  s.F(2);
  site.sim.Idle(std::chrono::seconds(60));
  EXPECT_TRUE(Shows("Easting = 1900.000 m")) << s.Dump();
  EXPECT_TRUE(Shows("Height = 40.000 m")) << s.Dump();
  s.F(6);
  s.Quit();
}

TEST_F(ShotSheet, TheLastTryOfAStationCounts) {
  Start();
  Occupy("T1", "T2");
  MovePrism("ST1", {1651, 2100, 62});  // over the wrong peg
  Menu(Foresight);
  EXPECT_TRUE(Shows("Next station = T3") || Shows("Next station = T4")) << s.Dump();
  Type("Next station", "T1");
  s.F(1);
  s.Answer(8681, 2);
  Type("Next station", "ST1");
  Type("Reflector height", "1.5");
  s.F(1);
  MeasureFaces("ST1");
  s.F(1);
  s.Back();
  MovePrism("ST1", PLACES.at("ST1"));
  MeasureFaces("ST1");
  s.Invoke([] {
    TPI::MeasConfigC corrected;
    ASSERT_TRUE(corrected.Get());
    corrected.SetReflectorHeight(1.4f);
    corrected.Activate();
  });
  s.F(1);
  EXPECT_TRUE(Shows("Easting = 1650.000 m")) << s.Dump();
  s.F(1);
  s.Quit();

  Start();
  Menu(InstrumentSetup);
  EXPECT_TRUE(Shows("Station = ST1") && Shows("Backsight = T1")) << s.Dump();
  EXPECT_TRUE(Shows("Instrument height = 1.400 m") && Shows("Reflector height = 1.600 m")) << "the tripods have stayed";
  MoveStation("ST1", 1.5, 0);
  MovePrism("T1", PLACES.at("T1"), 1.6);
  s.F(1);
  MeasureFaces("T1");
  s.F(1);
  TPI::InstrumentSetupC station;
  ASSERT_TRUE(station.Get());
  EXPECT_NEAR(station.GetStationPosition().GetOrd2(), 1650, 0.002);
  EXPECT_EQ(station.GetStationId().Left(4), StringC(L"ST1-"));
  s.Quit();
}

TEST_F(ShotSheet, AFullCardKeepsTheMeasurement) {
  Start();
  Occupy("T1", "T2");
  Menu(SeismicShots);
  Type("Point id", "6.5");
  site.sim("aim ST1");
  const std::string before = Read("L.SUV");
  {
    const BSS::FullDeviceC full(before.size() + 20);
    Measure();
    s.Answer(8677, 2);
    EXPECT_TRUE(Shows("Point id = 7"));
    EXPECT_EQ(Read("L.SUV"), before);
  }
  EXPECT_TRUE(Shows("Slope distance = 657")) << s.Dump();
  s.F(3);
  EXPECT_TRUE(Shows("Point id = 8"));
  EXPECT_NE(Read("L.SUV").find("5=7\r\n6=1.300\r\n"), std::string::npos);
  s.F(6);

  Menu(Foresight);
  Type("Next station", "ST1");
  Type("Reflector height", "1.5");
  s.F(1);
  MeasureFaces("ST1");
  const std::string measures = Read("L.SUV"), stations = Read("L.STA");
  {
    const BSS::FullDeviceC full(measures.size() + 100);
    s.F(1);
    s.Answer(8677, 2);
  }
  EXPECT_EQ(Read("L.SUV"), measures);
  EXPECT_EQ(Read("L.STA"), stations);
  s.F(1);
  EXPECT_TRUE(Shows("Easting = 1650.000 m")) << s.Dump();
  s.Quit();
}

TEST_F(ShotSheet, HeldShotsKeepTheirHeightBehindAnotherApp) {
  Start();
  Occupy("T1", "T2");
  Menu(OtherShots);
  Type("Point id", "WELL");
  Type("Reflector height", "1.7");
  MeasureFaces("ST1");
  s.Start(std::make_unique<GUI::ApplicationC>(), 1);
  site.sim("tps off");
  s.Quit();
  s.F(1);
  EXPECT_NE(Read("L.SUV").find("5=WELL\r\n6=1.700\r\n17="), std::string::npos);
  site.sim("tps on");
  MeasureFaces("ST1");
  site.sim("setup OTHER");
  s.F(1);
  s.Answer(8685, 2);
  EXPECT_EQ(Read("L.SUV").find("5=WELM"), std::string::npos) << "it was measured from another station";
  s.Quit();
}

// Whichever way the app goes, and while another one is in front.
TEST_F(ShotSheet, TheUserHasHisOwnSettingsBack) {
  Write("L.PAR", MakeParameters("G M", "1.0004"));
  TPI::MeasConfigC config;
  ASSERT_TRUE(config.Get() && config.SetReflector(L"Mini Prism") && config.SetEDMMode(TPI::MeasDataC::EM_Tracking));
  config.SetReflectorHeight(2);
  TPI::CorrectionsC corrections;
  ASSERT_TRUE(config.Activate() && corrections.Get());
  corrections.UpdateFlags(TPI::CorrectionsC::CF_SeaLevel, 0);
  ASSERT_TRUE(corrections.Activate());
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  const auto expectOwn = [&](const char* when) {
    TPI::MeasConfigC now;
    TPI::CorrectionsC air;
    ASSERT_TRUE(now.Get() && air.Get());
    EXPECT_TRUE(now == config) << when << " " << now.GetReflectorName().ToUtf8();
    EXPECT_TRUE(air.IsOn(air.CF_SeaLevel) && !air.IsOn(air.CF_Individual)) << when;
    EXPECT_EQ(GUI::ConfigC::Instance()->GetDistanceUnit(), 1) << when;
  };
  const auto expectSurvey = [&] {
    TPI::MeasConfigC now;
    TPI::CorrectionsC air;
    ASSERT_TRUE(now.Get() && air.Get());
    EXPECT_EQ(now.GetReflectorName(), StringC(L"Orrin Round Prism"));
    EXPECT_EQ(now.GetReflectorHeight(), 1.5);
    EXPECT_NEAR(air.GetPpmIndividual(), 400, 1e-3);
    EXPECT_EQ(GUI::ConfigC::Instance()->GetDistanceUnit(), 0);
  };
  Start();
  MoveStation("T1", 1.6, 5);
  FillSetup("T1", "T2");
  expectSurvey();
  s.Start(std::make_unique<GUI::ApplicationC>(), 1);
  expectOwn("covered");
  s.Quit();
  expectSurvey();
  for (const bool isOffFirst : {true, false}) {  // a new battery, while another app is in front
    if (isOffFirst) site.sim("tps off");
    s.Start(std::make_unique<GUI::ApplicationC>(), 1);
    if (isOffFirst) site.sim("tps on");
    expectOwn("covered");
    if (!isOffFirst) site.sim("tps off");
    s.Quit();
    if (!isOffFirst) site.sim("tps on");
    expectSurvey();
  }
  site.sim("tps off");
  s.Quit();
  site.sim("tps on");
  expectOwn("quit while measuring, the instrument already off");

  s.Start(15016);
  s.Answer(8675, 2);
  s.F(1);
  s.Back();
  s.Back();
  s.Answer(8680, 4);
  expectOwn("back");
  s.Finish();
}

namespace {
// To a hundredth of a degree, after the mean elements of the sun. 41.9 north, 12.5 east.
double GetSunAzimuth(double mjdUtc, double& zenith) {
  const double rad = ZETA::PI / 180, days = mjdUtc - 51544.5, latitude = 41.9 * rad;
  const double anomaly = (357.529 + 0.98560028 * days) * rad, mean = 280.459 + 0.98564736 * days;
  const double longitude = (mean + 1.915 * std::sin(anomaly) + 0.020 * std::sin(2 * anomaly)) * rad;
  const double tilt = (23.439 - 0.00000036 * days) * rad;
  const double ascension = std::atan2(std::cos(tilt) * std::sin(longitude), std::cos(longitude));
  const double declination = std::asin(std::sin(tilt) * std::sin(longitude));
  const double hour = (280.46062 + 360.98564737 * days + 12.5) * rad - ascension;
  zenith = std::acos(std::sin(latitude) * std::sin(declination) +
                     std::cos(latitude) * std::cos(declination) * std::cos(hour));
  return std::atan2(-std::sin(hour), std::tan(declination) * std::cos(latitude) - std::sin(latitude) * std::cos(hour));
}
}

// The controller's clock stands in January and is 90 seconds slow. The surveyor types date and time of his radio.
TEST_F(ShotSheet, TheSunStandsWhereAnAlmanacHasIt) {
  constexpr double second = 1.0 / 86400, slow = 171 + 90 * second;
  constexpr double utcOffset = 1.0 / 24;
  Write("SUN.SOL", "");
  Start();
  Occupy("T1", "T2");
  s.Advance(2 * 3600);
  Menu(SunShots);
  Choose("Sun shot file", "SUN.SOL");
  s.F(1);
  int y, mo, d, h, mi;
  double sec;
  ZETA::MjdToCalendar(BSS::ClockC::Instance().Now() + slow + second / 4, y, mo, d, h, mi, sec);
  Type("Local time", StrFormatA("%02d:%02d:%02d", h, mi, int(sec)));
  Type("Date", "21.06.24");
  s.F(1);
  s.Answer(8671, 2);
  for (const int face : {1, 2}) {
    s.Advance(77);
    double zenith = 0, azimuth = GetSunAzimuth(BSS::ClockC::Instance().Now() + slow - utcOffset, zenith);
    TPI::SensorC::ConvertToFace(face, azimuth, zenith);
    site.sim(StrFormatA("turn %.5f %.5f", std::fmod(azimuth / GON + 800, 400), zenith / GON));
    s.F(3);
    EXPECT_TRUE(Shows(StrFormatA("Shots in face %s = 1", face == 1 ? "I" : "II"))) << s.Dump();
  }
  s.Back();
  s.Back();
  s.Back();
  const std::string file = Read("SUN.SOL");
  EXPECT_TRUE(file.starts_with("50=062124\r\n53=Ana\r\n54=L\r\n")) << file;
  EXPECT_NE(file.find("\r\n51=6-21-2024\r\n"), file.npos) << file;
  EXPECT_EQ(Read("QuilletBackup/SUN.SOL"), file);
  int found = 0;
  for (size_t at = 0; (at = file.find("5=SOL", at)) != file.npos; ++at, ++found) {
    int hours, minutes, seconds, label;
    double direction, unused;
    ASSERT_EQ(std::sscanf(file.c_str() + at, "5=SOL\r\n52=%d:%d:%d\r\n%d=%lf", &hours, &minutes, &seconds, &label,
                          &direction),
              5);
    const double day =
        std::floor(BSS::ClockC::Instance().Now() + slow) + (hours * 3600 + minutes * 60 + seconds) * second;
    const double azimuth = GetSunAzimuth(day - utcOffset, unused) / GON;  // the backsight lies in the north
    EXPECT_NEAR(std::remainder(direction - azimuth, 400), 0, 0.003) << "a second is 0.003 gon";
    EXPECT_EQ(label, found == 0 ? 7 : 17);
  }
  EXPECT_EQ(found, 2);
  s.Quit();
}

// In the gap between the stakes 1020 and 1021 the number alone says nothing.
TEST_F(ShotSheet, AStakeTooFarOffIsAskedAbout) {
  Start();
  Occupy("T1", "T2");
  Menu(StakeOut);
  Type("Point number", "1020.5");
  s.F(1);
  s.Answer(8684, 2);
  Type("Point number", "1020");
  s.F(1);
  MovePrism("POLE", {1525, 2100, 50}, 1.3);  // 25 m beyond, where the next number begins
  site.sim("aim POLE");
  Measure();
  s.Answer(8674, 4);
  s.Answer(8666, 8);
  EXPECT_EQ(Read("L.SUV").find("1011020"), std::string::npos);
  s.Tab(2);
  Type("Offset along the line", "25");
  s.Tab(0);
  EXPECT_TRUE(Shows("To go along the line = 0.000 m") && Shows("Offsets are in use.")) << s.Dump();
  s.F(3);
  s.Answer(8674, 4);
  EXPECT_NE(Read("L.SUV").find("5=1011020\r\n"), std::string::npos);
  EXPECT_NE(Read("L.SUV").find("1=#DefOffInline=25.000 \r\n"), std::string::npos);
  s.Quit();
}

// Sources lie on oblique axes, in a grid whose metres are longer than those on the ground.
TEST_F(ShotSheet, ASourceIsStakedOnAnObliqueGrid) {
  Write("L.PAR",
        "G M 0.003 0 0.003 0 0.003 0.5 0.5 0.5 2.5 0 3 5000 5 0.1 0.1 3D 25 0.1 95 ST 0.1 1.002\n"
        "BEGIN GRID_TR\n1,101,1000,2100,0,50,100,200,1\nEND GRID_TR\n"
        "BEGIN GRID_PT\n10,5001,1000,2100,50,100,100,200,1.002\nEND GRID_PT\n");
  Start();
  MovePrism("T2", {1000, 2000 + 600 / 1.002, 55});
  Occupy("T1", "T2");
  Menu(StakeOut);
  Choose("Point type", "Source");
  EXPECT_TRUE(Shows("Point number = 5001.00")) << s.Dump();
  Type("Line number", "11.5");
  s.F(2);
  s.F(1);
  // 300 to the east, then 100 to the north-east; in the grid, seen from T1
  const double east = 300 + 100 * std::sqrt(0.5), north = 100 + 100 * std::sqrt(0.5);
  EXPECT_TRUE(Shows("Point to stake = 11.55002")) << s.Dump();
  EXPECT_TRUE(Shows(StrFormatA("Design distance = %.3f m", std::hypot(east, north) / 1.002))) << s.Dump();
  // 5 m on the ground before it, as the points run, and 2 m beside it, as the lines run
  MovePrism("POLE", {1000 + east / 1.002 - 5 * std::sqrt(0.5) - 2, 2000 + north / 1.002 - 5 * std::sqrt(0.5), 50}, 1.3);
  site.sim("aim POLE");
  s.F(2);
  site.sim.Idle(std::chrono::seconds(60));
  EXPECT_TRUE(Shows("To go along the line = 5.000 m") && Shows("To go across the line = 2.000 m")) << s.Dump();
  s.F(3);
  s.Answer(8674, 4);
  s.Answer(8666, 4);
  EXPECT_NE(Read("L.SUV").find("5=11.55002\r\n"), std::string::npos);
  EXPECT_NE(Read("L.SUV").find("1=#IO #CO \r\n"), std::string::npos);
  s.Quit();
  Start();
  Occupy("T1", "T2");
  Menu(StakeOut);
  EXPECT_TRUE(Shows("Staked last = 11.55002") && Shows("Point type = Source")) << s.Dump();
  s.Quit();
}

// Distances keep coming, all of them too long.
TEST_F(ShotSheet, ALimitIsToldOnceWhileTracking) {
  Write("L.PAR",
        "G M 0.003 0 0.003 0 0.003 0.02 0.02 0.5 2.5 0 3 620 5 0.1 0.1 2D 25 0.1 95 ST 0.1 1\n"
        "BEGIN WAYPOINTS\n101,1000,1000,2100,1020,25,100,1,0\n");
  Start();
  Occupy("T1", "T2");
  Menu(SeismicShots);
  TPI::MeasConfigC config;
  ASSERT_TRUE(config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Tracking) && config.Activate());
  site.sim("aim ST1");  // 658 m
  s.F(2);
  s.Advance(3);
  s.Answer(8667, 2);
  s.Advance(10);
  EXPECT_TRUE(Shows("Slope distance =  #")) << s.Dump();
  s.F(1);
  s.Answer(261, 2);
  site.sim("aim T2");
  s.Advance(3);
  s.F(1);
  EXPECT_TRUE(Shows("Point id = 2")) << s.Dump();
  s.F(5);
  EXPECT_TRUE(Shows("controller 1,")) << "settings of the distance meter: " << s.Dump();
  s.Quit();
}

// Numbers, names and the slalom go on, and a card that was pulled out loses nothing.
TEST_F(ShotSheet, TheNextDayGoesOnOnTheCard) {
  s.Host().InsertDevice(8);
  const auto card = s.Host().Root() / "SD/Data";
  std::filesystem::create_directories(card);
  for (const char* name : {"L.PAR", "T.CAL", "L.SUV"}) std::filesystem::rename(PathOf(name), card / name);
  s.Start(15016);
  s.Answer(8675, 2);
  s.ShF(1);
  Choose("Device", "SD card");
  s.F(1);
  EXPECT_TRUE(Shows("SD card\"")) << s.Dump();
  Choose("Parameter file", "L.PAR");
  Choose("Tie points", "T.CAL");
  Choose("Measures file", "L.SUV");
  Type("Surveyor", "Ana");
  s.F(1);
  Occupy("T1", "T2");
  Menu(OtherShots);
  Type("Point id", "12");
  site.sim("aim ST1");
  s.F(2);
  site.sim.Idle(std::chrono::seconds(60));
  s.F(3);
  s.Answer(8656, 2);
  Type("Point id", "WELL");
  MeasureFaces("ST1");
  s.Host().RemoveDevice(8);
  s.F(1);
  s.Answer(8677, 2);
  EXPECT_TRUE(Shows("Shots in face II = 1") && Shows("Point id = WELL"));
  s.Host().InsertDevice(8);
  s.F(1);
  EXPECT_TRUE(Shows("Point id = WELM")) << s.Dump();
  s.F(6);
  s.Host().RemoveDevice(8);
  s.Back();
  s.Answer(6401, 32);
  s.Host().InsertDevice(8);
  s.F(1);
  Menu(Slalom);
  Type("Point number", "40.5");
  site.sim("aim T2");
  Measure();
  s.Quit();

  s.Start(15016);
  s.Answer(8675, 2);
  EXPECT_TRUE(Shows("Measures file = L.SUV") && Shows("Surveyor = Ana")) << s.Dump();
  s.F(1);
  Occupy("T1", "T2");
  Menu(OtherShots);
  EXPECT_TRUE(Shows("Point id = WELM"));
  s.F(6);
  Menu(Slalom);
  EXPECT_TRUE(Shows("Point number = 40.50"));
  s.Tab(1);
  EXPECT_FALSE(Shows("Code = ")) << "no file has it";
  s.Quit();
}
