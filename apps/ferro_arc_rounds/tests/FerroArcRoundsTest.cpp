#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "geometry/Mat.h"
#include "gui/Config.h"
#include "job/JobText.h"
#include "job/Points.h"
#include "measure/Sensor.h"
#include "measure/Setup.h"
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
  void GiveUp() {  // before the second set of a pair is complete
    s.Quit();
    s.Answer(8007, 4);
  }
  // After two sights the instrument has turned to C by itself.
  void FindsTheThird() {
    Zero("A");
    Sight("A");
    Sight("B");
    double hz = 0, v = 0, aimedHz = 0, aimedV = 0;
    ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
    site.sim("aim C");
    ASSERT_TRUE(TPI::Sensor()->GetAngles(aimedHz, aimedV));
    EXPECT_NEAR(hz, aimedHz, 0.01 * GON);
    EXPECT_NEAR(v, aimedV, 0.01 * GON);
    GiveUp();
    s.Finish();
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
  for (const char* line : {"command 600", "row \"B\"", "f3", "type \"Point id\" \"B9\"", "f1", "back"}) s.Do(line);
  FurtherSet(4);
  s.Answer(8006, 8);
  Work();
  EXPECT_EQ(TPI::Sensor()->GetFace(), 1);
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

  for (const auto& [kind, file] : {std::pair("Rlx sets", "sets.rlx"), std::pair("MEO results", "means.meo")}) {
    SCOPED_TRACE(kind);
    ReadTargets(kind, file);
    EXPECT_EQ(s.Infos().back(), L"Targets read: 4");
    s.F(5);
    if (std::string(kind) == "MEO results") s.Answer(8009, 4);
    Zero("A");
    Sight();
    EXPECT_LT(Miss(places[1]), 0.01) << "turns to the next one by itself";
    EXPECT_TRUE(Shows("Point id = B9")) << s.Dump();
    s.Back();
    s.Answer(8003, 4);
  }
  // The prism of A is gone. The others lie as they did from each other.
  s.Do("key 4");
  s.Answer(8008, 8);
  for (int key : {3, 3, 3}) s.F(key);
  s.Do("shf5");
  s.F(1);
  s.Answer(0, 8);
  s.F(5);
  s.Answer(8009, 4);
  Zero("B");
  Sight();
  EXPECT_LT(Miss(places[2]), 0.01);
  GiveUp();
  s.Finish();
}

TEST_F(FerroArcRounds, OnlyAcceptedSightsCount) {
  Begin();
  TypeTargets(3);
  s.F(5);
  s.F(1);
  s.Answer(1, 2);  // Hz0 comes first
  Zero("A");
  site.sim("face 2");
  site.sim("caps -0x8");
  s.F(3);
  s.Answer(0, 2);  // without motors the user turns it
  site.sim("caps +0x8");
  Sight();
  EXPECT_EQ(TPI::Sensor()->GetFace(), 1);
  for (const char* line : {"sim aim A", "sim speed 1", "f1", "advance 0.5", "sim face 2", "advance 30"}) s.Do(line);
  s.Answer(0, 2);  // turned over while it measured
  for (const char* line : {"sim speed 0", "sim face 1"}) s.Do(line);
  Sight("A");
  Sight("B");
  s.Back();
  s.Answer(8003, 4);
  EXPECT_TRUE(Shows("Atmosphere")) << s.Dump();
  s.Do("key 2");
  Type("Humidity (%)", "60");
  s.F(1);
  s.Do("key 3");
  Type("Instrument height", "1.7");
  s.F(1);
  s.F(5);
  s.Do("expect title \"Target 3/3, set 1\"");
  Sight("C");
  site.sim("aim B");
  Close(2);  // beside the target: the closure once more
  Work();
  site.sim("aim A");
  Close(3);  // and then the whole set
  s.Do("expect title \"Target 1/3, set 1\"");
  FirstSet(3);
  Sight();
  s.Back();
  s.Answer(8003, 4);
  s.Do("key 4");
  s.Answer(8008, 8);
  s.F(3);
  s.F(3);
  Type("Point id", "Q");  // of the one that was measured last
  s.F(1);
  s.Answer(0, 8);
  s.F(5);
  Work();
  Type("Reflector height", "1.6");  // it was mistyped in the first set
  site.sim("move C 950.005 1959.994 53");
  s.F(1);
  s.Answer(8004, 4);  // somebody leans on the tripod of C: measured again
  Work();
  site.sim("move C 950 1960 53");
  Sight();
  Sight();
  Close();
  s.Answer(8006, 8);
  Work();
  std::string names, station;
  const LinesT lines = Read(File("RLX/sets.rlx"));
  ASSERT_FALSE(lines.empty());
  EXPECT_TRUE(lines.front().starts_with("41....+00000010 ")) << "words are found by their place";
  for (const std::string& line : lines) {
    if (line.starts_with("11")) names += line[14];
    if (line.starts_with("41....+00000020 ")) station = line;
  }
  EXPECT_EQ(names, "ABCAQCBQ");
  EXPECT_NE(station.find("43....+00017000 "), std::string::npos) << "the corrected height of the instrument";
  const LinesT means = Read(File("Data/means.meo"));
  ASSERT_EQ(means.size(), 4u);
  EXPECT_NE(means.front().find(" H : 60 "), std::string::npos) << means.front();
  EXPECT_NE(means.back().find(" 1.70000   1.60000 "), std::string::npos) << means.back();
  s.Quit();
  s.Finish();
}

TEST_F(FerroArcRounds, APeerGetsTheLinesInsteadOfTheFile) {
  s.Do("remote COM1");
  s.Start(15046);
  s.Do("key 1");
  s.Do("choose \"Write measurements to\" \"Serial port\"");
  MakeFile("MEO file", "means");
  s.F(1);
  TypeTargets(2);
  s.F(5);
  FirstSet(2);
  testing::internal::CaptureStdout();
  s.Do("remote COM1 read");
  const std::string sent = testing::internal::GetCapturedStdout();
  EXPECT_TRUE(sent.starts_with("41....+00000010 ")) << sent;
  EXPECT_NE(sent.find("\r\n11....+0000000B "), std::string::npos) << sent;
  EXPECT_EQ(std::count(sent.begin(), sent.end(), '\n'), 8) << sent;
  GiveUp();
  s.Finish();
}

// From another place, with coordinates alone.
TEST_F(FerroArcRounds, FindsTheOtherTargetsOnceTwoAreMeasured) {
  std::filesystem::create_directories(File("Data"));
  std::ofstream file(File("Data/known.txt"));
  for (const PlaceS& p : places) file << StrFormatA("%s; %.3f; %.3f; %.3f\n", p.name, p.east, p.north, p.height);
  file << "P-1;1;2;3\n";
  file.close();
  site.sim("station 1010 2010 50.5 h=1.600 zero=77");
  Begin();
  ReadTargets("Names and coordinates", "known.txt");
  s.Answer(0, 2);  // P-1 is no name
  s.F(5);
  FindsTheThird();
}

// The instrument aims by itself, also for Hz0. It is carried away after the first pair, and its link breaks once.
TEST_F(FerroArcRounds, GoesOnFromAnotherPlace) {
  s.Invoke([] {
    TPI::MeasConfigC config;
    ASSERT_TRUE(config.Get() && config.SetATRMode(TPI::MeasDataC::AM_On) && config.Activate());
  });
  Begin();
  TypeTargets(4);
  s.F(5);
  site.sim("turn 0.05 99.7");
  s.F(5);
  Work();
  EXPECT_LT(Miss(places[0]), 0.002) << "Hz0 has aimed";
  for (const PlaceS& p : places) {
    site.sim("tps off");
    EXPECT_EQ(s.Infos().back(), L"No total station is connected.");
    s.F(3);
    site.sim("tps on");
    Sight(p.name);
  }
  Close();
  Work();
  FurtherSet(4);
  s.Answer(8006, 8);
  Work();

  site.sim("station 1010 2010 50.5 h=1.600 zero=77");
  ReadTargets("MEO results", "means.meo");
  s.F(5);
  s.Answer(8009, 8);
  FindsTheThird();
}

TEST_F(FerroArcRounds, AStationThatWasSetUpAtTheOtherPlaceGivesCoordinates) {
  site.sim("station 1010 2010 50.5 h=1.600 zero=77");
  site.sim("setup ST2");
  Begin("ST2");
  std::ofstream(File("Data/former.meo")) << "STATION : ST2\n"
                                            "ST2 A 1 99 80 80 1.6 0 \"\" 1000 2080 52\n"
                                            "ST2 B 2 99 80 80 1.6 0 \"\" 1060 2040 50\n"
                                            "ST2 C 3 99 80 80 1.6 0 \"\" 950 1960 53\n";
  ReadTargets("MEO results", "former.meo");
  s.F(5);
  s.Answer(8009, 8);
  Zero("A");
  Sight("A");
  EXPECT_TRUE(site.job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Measured).IsValid());
  GiveUp();
  s.Finish();
}

// In the morning, with another id in the files, and levelled anew. A surveyed corner with the id of a target stays.
TEST_F(FerroArcRounds, CoordinatesComeFromTheStationWhereTheInstrumentStillStands) {
  site.sim("aim C");
  for (const char* line : {"command 10000", "type \"Point id\" \"B\"", "f1"}) s.Do(line);
  Work();
  s.Back();
  s.Do("advance 57600");
  Begin();
  TypeTargets(2);
  const auto start = [this] {
    s.F(5);
    s.Answer(0, 4);
  };
  start();
  s.Back();
  s.Do("key 3");
  Type("Station id", "S1");
  s.F(1);
  start();
  s.Back();
  site.sim("tilt 3 0");
  s.F(5);
  s.Answer(0, 2);
  site.sim("tilt 0 0");
  start();
  Zero("A");
  Sight("A");
  Sight("B");
  const auto getNorthing = [this](const wchar_t* id) {
    return site.job->FindTechnicalPoint(id, SDI::PositionC::CCF_All)->GetPosition().GetOrd1();
  };
  EXPECT_NEAR(getNorthing(L"A"), 2080, 5e-3);
  EXPECT_NEAR(getNorthing(L"B"), 1960, 5e-3);
  GiveUp();
  s.Finish();
}

// Sets need no station. An instrument that was never set up knows no place, and stores none.
TEST_F(FerroArcRounds, WithoutAStationThereAreNoCoordinates) {
  s.Invoke([] { ASSERT_TRUE(TPI::InstrumentSetupC().Clear()); });
  Begin();
  TypeTargets(2);
  s.F(5);
  FirstSet(2);
  FurtherSet(2);
  s.Answer(8006, 8);
  Work();
  const LinesT means = Read(File("Data/means.meo"));
  ASSERT_EQ(means.size(), 3u);
  EXPECT_EQ(means[1].find_first_of("0123456789", means[1].rfind('"')), std::string::npos) << means[1];
  s.Invoke([&] {
    for (const auto& point : ODM::DbTechnicalPointExtentC(*site.job).Select())
      if (point->GetPointId() == L"A" || point->GetPointId() == L"B")
        EXPECT_EQ(point->GetPosition().GetCoordinateClass(), SDI::PositionC::CC_Null);
  });
  s.Quit();
  s.Finish();
}

TEST_F(FerroArcRounds, TargetsAreTypedInTheOrderThatTheUserHasChosen) {
  s.Invoke([] { GUI::ConfigC::Instance()->SetCoordinateOrder(1); });
  Begin();
  s.Do("key 4");
  s.Answer(8008, 8);
  EXPECT_LT(s.Dump().find("Northing"), s.Dump().find("Easting")) << s.Dump();
  s.Quit();
  s.Finish();
}

TEST_F(FerroArcRounds, WhoGivesUpInFaceTwoCanSetUpAStation) {
  Begin();
  TypeTargets(2);
  s.F(5);
  FirstSet(2);
  EXPECT_EQ(TPI::Sensor()->GetFace(), 2);
  GiveUp();
  Work();
  EXPECT_EQ(TPI::Sensor()->GetFace(), 1);
  s.Finish();
}

// The head of the file and the way to the targets are those of the instrument that measures.
TEST_F(FerroArcRounds, AnInstrumentThatIsConnectedLateIsAskedForFirst) {
  site.sim("tps off");
  Begin();
  s.Do("key 3");
  s.Do("see \"Instrument height\" \"1.600 m\"");
  s.Back();
  TypeTargets(2);
  s.F(5);
  s.Answer(0, 2);
  EXPECT_TRUE(Read(File("RLX/sets.rlx")).empty());
  site.sim("tps on");
  s.F(5);
  const LinesT lines = Read(File("RLX/sets.rlx"));
  ASSERT_GE(lines.size(), 2u);
  EXPECT_NE(lines[0].find("43....+12001013"), std::string::npos) << lines[0];
  EXPECT_NE(lines[1].find("43....+00016000 44....+00500000"), std::string::npos) << lines[1];
  Zero("A");
  Sight("A");
  Sight("B");
  EXPECT_LT(Miss(places[0]), 0.01) << "back to the first target by itself";
  GiveUp();
  s.Finish();
}

// One bad letter takes its line away and no other. Of several days at the station the last one counts. A name that the
// Rlx file has no room for is changed before the start.
TEST_F(FerroArcRounds, FilesOfOtherProgramsAreReadAsFarAsTheyGo) {
  std::filesystem::create_directories(File("Data"));
  std::ofstream(File("Data/church.meo")) << "STATION : ST1 DATE : 23122026 T : 12 P : 1013 H : 0\n"
                                            "ST1 A 0.0 100.0 80.0 80.0 1.6 1.5\n"
                                            "STATION : ST1 DATE : 24122026 T : 12 P : 1013 H : 0\n"
                                            "ST1 A 0.0 100.0 80.0 80.0 1.6 0.0\n"
                                            "ST1 B 11o.1 100.0 80.0 80.0 1.6 0.0\n"
                                            "ST1 KIRCHTURM12 50.0 100.0 80.0 80.0 1.6 0.0\n"
                                            "ST2 C 60.0 100.0 80.0 80.0 1.6 0.0\n";
  std::ofstream(File("Data/bolts.txt")) << "A 1060 2040 50\nBOLZEN1234 1000 2080 52\nC 950 1960\n";
  std::filesystem::create_directories(File("RLX"));
  std::ofstream(File("RLX/marks.rlx")) << "41....+00000020 42....+00000ST1 43....+00016000 44....+00500000 \r\n"
                                          "41....+00000030 42....+0000000A 43....+00013000 44....+00000000 \r\n"
                                          "41....+11111111 \r\n"
                                          "41....+00000020 42....+00000ST1 43....+00016000 44....+00500000 \r\n"
                                          "41....+00000030 42....+0000000A 43....+00015000 44....+00000000 \r\n"
                                          "41....+00000030 42....+0000000B 43....+000150x0 44....+00000000 \r\n"
                                          "41....+00000030 42....+0000000C 43....+00015000 44....+00000000 \r\n"
                                          "41....+11111111 \r\n";
  Begin();
  for (const auto& [kind, file] : {std::pair("Rlx sets", "marks.rlx"), std::pair("MEO results", "church.meo"),
                                   std::pair("Names and coordinates", "bolts.txt")}) {
    SCOPED_TRACE(file);
    ReadTargets(kind, file);
    EXPECT_TRUE(Shows("Targets read: 2")) << s.Dump();
    EXPECT_TRUE(Shows("left out: 1")) << s.Dump();
    s.Answer(0, 2);
  }
  s.F(5);
  s.Answer(0, 2);
  s.Do("key 4");
  s.Answer(8008, 8);
  EXPECT_TRUE(Shows("Target = 2/2")) << s.Dump();
  Type("Point id", "BOLT");
  s.F(1);
  s.Answer(0, 8);
  s.F(5);
  EXPECT_TRUE(Shows("Target 1/2, set 1")) << s.Dump();
  s.Back();
  std::ofstream(File("Data/twice.txt")) << "A 1060 2040 50\nB 1000 2080 52\nA 950 1960 53\n";
  ReadTargets("Names and coordinates", "twice.txt");
  s.F(5);
  s.Answer(65, 2);
  s.Quit();
  s.Finish();
}

// The files have no room for its id. Later the tripod is carried on, and nobody sets up a station there.
TEST_F(FerroArcRounds, NothingIsComputedFromAStationThatWasLeft) {
  site.sim("setup STATION_01");
  Begin("S1");
  std::ofstream(File("Data/former.meo")) << "STATION : S1\n"
                                            "S1 A 0 99.7 80 80 1.6 0 \"\" 1000 2080 52\n"
                                            "S1 B 62.5666 101.4 72 72 1.6 0 \"\" 1060 2040 50\n"
                                            "S1 C 257.0447 98.6 64 64 1.6 0 \"\" 950 1960 53\n";
  const auto endPair = [&](int another) {
    FurtherSet(3);
    s.Answer(8006, another);
    Work();
  };
  const auto getHeight = [&] {
    return site.job->FindTechnicalPoint(L"C", SDI::PositionC::CCF_All)->GetPosition().GetOrd3();
  };
  for (const bool isAgain : {false, true}) {
    ReadTargets("MEO results", "former.meo");
    s.F(5);
    s.Answer(8009, 4);
    FirstSet(3);
    if (isAgain) {  // he finds the right height of the last pole
      s.Back();
      s.Do("key 4");
      s.Answer(8008, 8);
      Type("Reflector height", "0.5");
      s.F(1);
      s.Answer(0, 8);
      s.F(5);
    }
    endPair(isAgain ? 4 : 8);
  }
  EXPECT_TRUE(std::ranges::any_of(Read(File("RLX/sets.rlx")), [](const std::string& line) {
    return line.find(" 42....+0000000C 43....+00005000 ") != std::string::npos;
  }));
  EXPECT_NEAR(getHeight(), 52.5, 5e-3);
  s.Back();
  s.Do("key 3");
  Type("Instrument height", "1.7");
  s.F(1);
  EXPECT_NEAR(getHeight(), 52.6, 5e-3) << "without another sight";

  site.sim("station 1010 2010 50.5 h=1.600 zero=77");
  s.Do("key 3");
  Type("Station id", "S2");
  s.F(1);
  s.F(5);
  s.Answer(8009, 8);
  const std::string mean = Read(File("Data/means.meo")).back();
  EXPECT_NE(mean.find(" 52.6"), std::string::npos) << mean;
  FirstSet(3);
  endPair(8);
  s.Do("key 4");
  s.Answer(8008, 8);
  for (const char* id : {"N1", "N2"}) {
    Type("Point id", id);
    s.F(1);
  }
  s.Answer(0, 8);
  s.F(5);
  Zero("A");
  Sight("A");
  EXPECT_TRUE(site.job->FindTechnicalPoint(L"N1", SDI::PositionC::CCF_All).IsNull());
  GiveUp();
  s.Invoke([] { EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "for the next app"; });
  s.Finish();
}

TEST_F(FerroArcRounds, AFullCardLosesNothing) {
  Begin();
  TypeTargets(2);
  s.F(5);
  Zero("A");
  Sight("A");
  Sight("B");
  const LinesT before = Read(File("RLX/sets.rlx"));
  {
    s.F(1);
    const BSS::FullDeviceC full(100);
    s.Answer(8005, 5);
    s.Answer(0, 2);
    EXPECT_EQ(Read(File("RLX/sets.rlx")), before);
  }
  s.Answer(8005, 5);
  Work();
  Type("Reflector height", "1.6");
  FurtherSet(2);
  {
    const BSS::FullDeviceC full(100);
    s.Answer(8006, 8);
    Work();
    s.Answer(0, 2);
  }
  EXPECT_TRUE(Read(File("Data/means.meo")).empty());
  ReadTargets("Rlx sets", "sets.rlx");  // the next ones are there already
  s.F(5);
  EXPECT_EQ(Read(File("Data/means.meo")).size(), 3u) << s.Dump();
  s.Do("expect title \"Target 1/2, set 1\"");
  s.Do("see \"Reflector height\" \"1.600 m\"");
  s.Quit();
  s.Finish();
}

TEST(FerroArcMeans, OfAPairInBothFaces) {
  const auto sight = [](double hz, double v) { return FAR::Measure{hz * GON, v * GON}; };
  const auto reduced = [](FAR::Measure m, const FAR::Measure& first, const FAR::Measure& closing) {
    m.HzRed = m.Hz - FAR::GetOrientation(first, closing);
    return m;
  };
  const FAR::Measure a = reduced(sight(110, 99.999), sight(10, 100), sight(10.001, 100));
  const FAR::Measure b = reduced(sight(310.0002, 300.003), sight(210.0004, 300), sight(210.0008, 300));
  const FAR::Measure mean = FAR::GetPairMean(a, b);
  EXPECT_NEAR(mean.HzRed / GON, 99.99955, 1e-7);
  EXPECT_NEAR(mean.Vt / GON, 99.998, 1e-7);
  EXPECT_NEAR(FAR::GetMean({mean, {}}).HzRed / GON, 99.99955, 1e-7) << "a missing sight leaves the mean alone";
  EXPECT_NEAR(FAR::GetDifference(sight(0.0005, 100), sight(199.9995, 300)).Hz / GON, 0.001, 1e-7);
}
}
