#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "geometry/Mat.h"
#include "job/JobText.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"
#include "model/FAR_Measure.h"

namespace {
constexpr double GON = ZETA::PI / 200;
using LinesT = std::vector<std::string>;

// Prisms around a station of the job; the instrument has errors of its own.
class FerroArcRounds : public testing::Test {
 protected:
  struct PlaceS {
    const char* name;
    double east, north, height;
  };
  inline static const std::vector<PlaceS> places{
      {"A", 1000, 2080, 52}, {"B", 1060, 2040, 50}, {"C", 950, 1960, 53}, {"D", 940, 2070, 48}};

  FerroArcRounds() {
    site.sim("air 0 k=0.13");
    site.sim("error c=0.001 index=0.001");
    for (const PlaceS& p : places) site.sim(StrFormatA("prism %s %f %f %f", p.name, p.east, p.north, p.height));
  }
  void Type(const char* line, const std::string& text) { s.Do(StrFormatA("type \"%s\" \"%s\"", line, text)); }
  void MakeFile(const char* line, const char* name) {
    s.Do(StrFormatA("open \"%s\"", line));
    s.F(2);
    Type("File name", name);
    s.F(1);
    s.F(1);
  }
  void Begin(const char* station = "ST1") {
    s.Start(15046);
    s.Do("key 1");
    MakeFile("Rlx file", "sets");
    MakeFile("MEO file", "means");
    s.F(1);
    s.Do("key 3");
    Type("Station id", station);
    s.F(1);
  }
  void TypeTargets(size_t count) {
    s.Do("key 4");
    s.Answer(8008, 8);
    for (size_t i = 0; i < count; ++i) {
      Type("Point id", places[i].name);
      s.F(1);
      if (i > 0) s.Answer(0, i + 1 < count ? 4 : 8);
    }
  }
  void ReadTargets(const char* kind, const std::string& file) {
    s.Do("key 4");
    s.Answer(8008, 4);
    s.Do(StrFormatA("choose \"Kind of file\" \"%s\"", kind));
    s.Do(StrFormatA("choose \"File\" \"%s\"", file));
    s.F(1);
  }
  void Work() { site.sim.Idle(std::chrono::seconds(600)); }
  void Sight(const char* prism = nullptr) {
    if (prism) site.sim(std::string("aim ") + prism);
    s.F(1);
    Work();
  }
  void Zero(const char* prism) {
    site.sim(std::string("aim ") + prism);
    s.F(5);
    Work();
  }
  void Close(int key = 5) {  // 2: the closure again, 3: the whole set again
    s.F(1);
    s.Answer(8005, key);
  }
  void FirstSet(size_t count) {
    Zero("A");
    for (size_t i = 0; i < count; ++i) Sight(places[i].name);
    Close();
    Work();
  }
  void FurtherSet(size_t count) {
    for (size_t i = 0; i < count; ++i) Sight();
    Close();
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }
  std::filesystem::path File(const char* name) { return s.Host().Root() / "Local" / name; }
  static LinesT Read(const std::filesystem::path& path) {
    LinesT lines;
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
  }
  // Where the telescope points to, less where that prism is, in gon.
  double Miss(const PlaceS& prism) {
    double hz = 0, v = 0;
    s.Invoke([&] {
      EXPECT_TRUE(TPI::Sensor()->GetAngles(hz, v));
      TPI::SensorC::ConvertToFace(1, hz, v);
    });
    const SDI::PositionC station = GetStation().GetStationPosition();
    return std::abs(
               MAT::AngleDifference(hz, std::atan2(prism.east - station.GetOrd2(), prism.north - station.GetOrd1()))) /
           GON;
  }
  static TPI::InstrumentSetupC GetStation() {
    TPI::InstrumentSetupC station;
    EXPECT_TRUE(station.Get());
    return station;
  }

  SIM::SiteC site{"site"};
  GUI::ScriptC& s = site.s;
};

TEST_F(FerroArcRounds, MeansAreFreeOfTheErrorsOfTheInstrumentAndLeadBackToTheTargets) {
  const TPI::InstrumentSetupC before = GetStation();
  Begin();
  TypeTargets(4);
  s.F(5);
  FirstSet(4);
  FurtherSet(4);
  s.Answer(8006, 4);
  Work();
  Zero("A");
  FurtherSet(4);
  Work();
  FurtherSet(4);
  s.Answer(8006, 8);
  Work();
  EXPECT_TRUE(GetStation().GetStationPosition() == before.GetStationPosition());
  EXPECT_EQ(GetStation().GetDeltaAzimuthCorr(), before.GetDeltaAzimuthCorr());

  const LinesT means = Read(File("Data/means.meo"));
  ASSERT_EQ(means.size(), places.size() + 1);
  for (size_t i = 0; i < places.size(); ++i) {
    std::istringstream line(means[i + 1].substr(means[i + 1].rfind('"') + 1));
    double east = 0, north = 0, height = 0;
    line >> east >> north >> height;
    EXPECT_NEAR(east, places[i].east, 2e-4) << means[i + 1];
    EXPECT_NEAR(north, places[i].north, 2e-4) << means[i + 1];
    EXPECT_NEAR(height, places[i].height, 2e-4) << means[i + 1];
  }

  for (const auto& [kind, file] : {std::pair("MEO results", "means.meo"), std::pair("Rlx sets", "sets.rlx")}) {
    SCOPED_TRACE(kind);
    ReadTargets(kind, file);
    EXPECT_EQ(s.Infos().back(), L"4 targets were read.");
    s.F(5);
    if (std::string(kind) == "MEO results") s.Answer(8009, 4);
    Zero("A");
    Sight();
    EXPECT_LT(Miss(places[1]), 0.01) << "turns to the next one by itself";
    s.Back();
    s.Answer(8003, 4);
  }
  s.Quit();
  s.Finish();
}
}
