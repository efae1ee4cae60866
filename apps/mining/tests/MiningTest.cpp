#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "base/Clock.h"
#include "config/MIG_Restrict.h"
#include "geometry/Mat.h"
#include "gui/FrontEnd.h"
#include "gui/Progress.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "model/MIG_Import.h"
#include "model/MIG_Records.h"
#include "setout/MIG_GradeModel.h"

namespace {
using namespace MIG;
constexpr double GON = ZETA::PI / 200;

struct PlaceS {
  const char* name;
  double east, north, height;  // of the peg
  double hanging;              // the prism below it
};

// A drive to the north. The instrument hangs 1.85 m below P2.
class Mining : public testing::Test {
 protected:
  static constexpr PlaceS P1{"P1", 1000, 1700, 102.5, 1.5};

  Mining() {
    site.sim("station 1000 2000 103 h=-1.85 zero=321");
    site.sim("air 0 k=0.13");
    Hang(P1);
    WriteFile(
        "Data/pegs.csv",
        "P0,1000,1400,102,101,\nP1,1000,1700,102.5,101.5,P0\nP2,1000,2000,103,102,P1\nP9,900,1900,103,102,NONE\n");
  }
  void Hang(const PlaceS& p) {
    site.sim(StrFormatA("prism %s %f %f %f", p.name, p.east, p.north, p.height - p.hanging));
  }
  void WriteFile(const std::string& name, const std::string& text) {
    const auto path = s.Host().Root() / "Local" / name;
    std::filesystem::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
  }
  void Type(const char* line, const std::string& text) { s.Do(StrFormatA("type \"%s\" \"%s\"", line, text)); }
  void Work() { site.sim.Idle(std::chrono::seconds(600)); }

  void Import(const char* format = "Text file", int another = 8) {
    s.Menu(8);
    s.Menu(11);
    s.Do(StrFormatA("choose \"Format\" \"%s\"", format));
    s.F(1);
    s.Answer(0, another);
    s.Back();
  }
  void ChooseProfile(ConfigTolerancesC::SequenceT sequence, int sets) {
    s.Invoke([&] {
      ConfigModelC config;
      config.Load();
      config.Profiles[0].Sequence = sequence;
      config.Profiles[0].NumberOfSets = sets;
      ASSERT_TRUE(config.Store());
    });
  }
  void TrackDistances() {
    s.Invoke([] {
      TPI::MeasConfigC config;
      ASSERT_TRUE(config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Tracking) && config.Activate());
    });
  }
  // Up to the first sight.
  void BeginSetup(int workflow, const char* peg = "P2") {
    s.Menu(workflow);
    s.F(1);
    s.Do(StrFormatA("choose \"Point id\" \"%s\"", peg));
    Type("Instrument height", "-1.85");
    EXPECT_FALSE(Shows("Automatic")) << "it would measure down to the floor";
    s.F(1);
    if (workflow != 3) s.Answer(8000, 2);  // the first set begins
    Work();
  }
  void Sight(const PlaceS& p, const char* id = nullptr) {
    if (id) Type("Point id", id);
    Type("Reflector height (UM)", StrFormatA("%.3f", p.hanging));
    site.sim(std::string("aim ") + p.name);
    s.F(1);
  }
  void GiveSetupUp() {
    s.Quit();
    s.Answer(0, 4);
  }
  PegPointC Find(const char* id) {
    PegPointC found;
    s.Invoke([&] {
      for (const auto& [point, peg] : DatabaseHelperC::LoadPegs(*site.job))
        if (peg.PointId == StringC(id)) found = peg;
    });
    return found;
  }
  int CountPoints() {
    int count = 0;
    s.Invoke([&] {
      for ([[maybe_unused]] const auto& point : ODM::DbTechnicalPointExtentC(*site.job).Select()) ++count;
    });
    return count;
  }
  StringC GetStation() {
    TPI::InstrumentSetupC station;
    s.Invoke([&] { station.Get(); });
    return station.GetStationId();
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }

  SIM::SiteC site{"mine"};
  GUI::ScriptC& s = site.s;
};

// Both foresights lie close to the zero of the circle, on either side of it, and the instrument has errors of its own.
TEST_F(Mining, NewPegsLieAtTheirTruePlacesInEachOrderOfSights) {
  const double zero = 321 * GON;
  const PlaceS left{"L", 1000 + 300 * std::sin(zero - 0.001), 2000 + 300 * std::cos(zero - 0.001), 104, 0.8},
      right{"R", 1000 + 250 * std::sin(zero + 0.001), 2000 + 250 * std::cos(zero + 0.001), 101, 1.2};
  site.sim("error c=0.004 index=0.001 i=0.002");
  Hang(left);
  Hang(right);
  s.Start(15045);
  Import();
  s.Quit();
  for (const auto order :
       {ConfigTolerancesC::SQ_B1F1F2B2, ConfigTolerancesC::SQ_B1F1B2F2, ConfigTolerancesC::SQ_B1B2F1F2}) {
    ChooseProfile(order, 3);
    s.Start(15045);
    BeginSetup(1);
    const std::string ids[] = {StrFormatA("L%d", order), StrFormatA("R%d", order)};
    const bool facesFollow = order == ConfigTolerancesC::SQ_B1B2F1F2;
    Sight(P1);
    Work();
    Sight(left, ids[0].c_str());
    if (facesFollow) Work();
    s.Answer(8000, 4);
    Work();
    Sight(right, ids[1].c_str());
    if (facesFollow) Work();
    s.Advance(1);
    s.Answer(8000, 8);
    for (int set = 0; set < 3; ++set) {
      Work();
      ASSERT_TRUE(Shows("Differences of the set")) << s.Dump();
      s.F(1);
      if (set < 2) s.Answer(8000, 2);
    }
    ASSERT_TRUE(Shows("New pegs")) << s.Dump();
    s.Do("tab 2");
    const auto isOfStation = [](uint32_t pixel) { return (pixel & 0xffffff) == 0xc00000; };
    EXPECT_TRUE(std::ranges::any_of(GSV::Render(GSV::ScriptMapC(s).Map(), 800, 480), isOfStation));
    s.F(1);
    Work();
    EXPECT_EQ(TPI::Sensor()->GetFace(), 1) << "the slope is marked next";
    EXPECT_EQ(GetStation(), L"P2");
    s.Invoke([&] {
      double last = 0;
      for (const auto& sight : ODM::DbTPSMeasurementExtentC(*site.job).Select()) {
        const SDI::TPSMeasDataC& data = sight->GetMeasData();
        if (data.GetFaceKind() == SDI::TPSMeasDataC::FK_Mean) continue;
        EXPECT_GE(data.GetTime(), last) << "not as measured";
        last = data.GetTime();
      }
    });
    for (size_t i = 0; i < 2; ++i) {
      const PlaceS& truth = i == 0 ? left : right;
      const PegPointC peg = Find(ids[i].c_str());
      EXPECT_NEAR(peg.X, truth.east, 0.001) << ids[i];
      EXPECT_NEAR(peg.Y, truth.north, 0.001) << ids[i];
      EXPECT_NEAR(peg.Z, truth.height, 0.001) << ids[i];
      EXPECT_NEAR(peg.GradeHeight, 102 + std::hypot(truth.east - 1000, truth.north - 2000) * 0.5 / 300, 0.001);
      EXPECT_EQ(peg.BacksightPointId, L"P2");
    }
    GiveSetupUp();
  }
  s.Finish();
}

TEST_F(Mining, AMistypedIdThatWasMendedLeavesOnePeg) {
  const PlaceS ahead{"A", 1003, 2040, 104, 1};
  Hang(ahead);
  s.Start(15045);
  Import();
  BeginSetup(2);
  Sight(P1);
  Work();
  Sight(ahead, "WRONG");
  s.Answer(8000, 4);
  Work();
  EXPECT_TRUE(Shows("Peg = 3 of 3")) << s.Dump();
  // Back takes that one measurement away, and the further foresight that nobody has measured.
  s.Back();
  Work();
  EXPECT_TRUE(Shows("Peg = 2 of 2")) << s.Dump();
  EXPECT_TRUE(Shows("Point id = WRONG")) << s.Dump();
  Sight(ahead, "RIGHT");
  s.Answer(8000, 8);
  Work();
  s.F(1);
  s.F(1);
  EXPECT_NEAR(Find("RIGHT").X, ahead.east, 0.001);
  s.Invoke([&] { EXPECT_TRUE(site.job->FindPoint(L"WRONG").IsNull()); });
  GiveSetupUp();
  s.Finish();
}

// The new peg is the next station, with the former one as its backsight.
TEST_F(Mining, TheDriveIsCarriedOnFromPegToPeg) {
  constexpr PlaceS next{"N", 1003, 2040, 104, 1}, last{"M", 1008, 2085, 104.6, 1.4}, back{"P2", 1000, 2000, 103, 1.2};
  for (const PlaceS& p : {next, last, back}) Hang(p);
  s.Start(15045);
  Import();
  const auto storeSetup = [&] {
    s.Answer(8000, 8);
    Work();
    s.F(1);
    s.F(1);
    s.Back();
    s.Answer(8000, 4);
  };
  const auto measure = [&](const PlaceS& backsight, const PlaceS& foresight, const char* id) {
    Sight(backsight);
    Work();
    Sight(foresight, id);
    storeSetup();
    EXPECT_NEAR(Find(id).X, foresight.east, 0.001);
    EXPECT_NEAR(Find(id).Y, foresight.north, 0.001);
    EXPECT_NEAR(Find(id).Z, foresight.height, 0.001);
  };
  BeginSetup(2);
  measure(P1, next, "P3");
  site.sim("station 1003 2040 104 h=-1.85 zero=55");
  BeginSetup(2, "P3");
  measure(back, last, "P4");
  EXPECT_EQ(Find("P4").BacksightPointId, L"P3");

  // A measured peg gets another id: all its sights go with it, and no second peg has that id.
  s.Menu(8);
  s.Menu(12);
  s.Do("row \"P3\"");
  s.F(3);
  Type("Point id", "P4");
  s.F(1);
  s.Answer(65, 2);
  Type("Point id", "N3");
  s.F(1);
  EXPECT_NEAR(Find("N3").X, next.east, 0.001);
  EXPECT_EQ(Find("P4").BacksightPointId, L"N3");
  s.Invoke([&] { EXPECT_TRUE(site.job->FindPoint(L"P3").IsNull()); });
  s.Back();
  s.Back();

  // It stays a peg after it was sighted from the next one, which is then measured again from there.
  site.sim("station 1008 2085 104.6 h=-1.85 zero=70");
  BeginSetup(2, "P4");
  measure(next, back, "P5");
  site.sim("station 1003 2040 104 h=-1.85 zero=55");
  BeginSetup(2, "N3");
  Sight(back);
  Work();
  Hang({"M", 1008.05, 2085, 104.6, 1.4});
  Sight(last, "P4");
  s.Answer(65, 3);
  storeSetup();
  s.Menu(2);
  s.F(1);
  for (const char* line : {"choose \"Point id\" \"P4\"", "see \"Azimuth to the backsight\" \"207.1145 gon\""})
    s.Do(line);
  s.Quit();
  s.Finish();
}

TEST_F(Mining, ContinuousDistancesEndWithEachSight) {
  const PlaceS ahead{"A", 1003, 2040, 104, 1};
  Hang(ahead);
  s.Start(15045);
  Import();
  TrackDistances();
  BeginSetup(2);
  const auto track = [&](const PlaceS& p) {
    Type("Reflector height (UM)", StrFormatA("%.3f", p.hanging));
    site.sim(std::string("aim ") + p.name);
    s.F(2);
    s.Advance(2);
    s.F(1);
  };
  track(P1);
  s.Advance(2);
  track(ahead);
  s.Answer(8000, 8);
  s.Advance(10);
  EXPECT_TRUE(Shows("Differences of the set")) << s.Dump();
  s.F(1);
  s.F(1);
  EXPECT_NEAR(Find("P3").X, ahead.east, 0.001);
  GiveSetupUp();
  s.Finish();
}

TEST_F(Mining, ASetupThatCannotBeWrittenLeavesNothingAndIsStoredWithTheNextTry) {
  const PlaceS ahead{"A", 1003, 2040, 104, 1};
  Hang(ahead);
  s.Start(15045);
  Import();
  BeginSetup(2);
  EXPECT_EQ(GetStation(), L"P2");
  Sight(P1);
  Work();
  Sight(ahead, "A1");
  s.Answer(8000, 8);
  Work();
  s.F(1);
  const int points = CountPoints();
  {
    const BSS::FullDeviceC full(100);
    s.F(1);
    s.Answer(2);
  }
  EXPECT_EQ(CountPoints(), points);
  EXPECT_EQ(GetStation(), L"ST1");
  EXPECT_TRUE(Find("A1").PointId.IsEmpty());
  s.F(1);
  EXPECT_EQ(GetStation(), L"P2");
  // Two pegs in two faces, and their means.
  EXPECT_EQ(CountPoints(), points + 6);
  EXPECT_NEAR(Find("A1").Z, ahead.height, 0.001);
  GiveSetupUp();

  s.Start(15045);
  BeginSetup(3);
  Sight(P1);
  Work();
  Type("Point id", "A2");
  site.sim("aim A");
  {
    const BSS::FullDeviceC full(100);
    s.F(3);
    s.Answer(2);
  }
  s.F(2);  // each key tries again
  s.Do("expect title \"Grades and offsets\"");
  EXPECT_TRUE(Shows("Offsets")) << s.Dump();
  GiveSetupUp();
  s.Finish();
}

TEST_F(Mining, DifferencesBeyondTheToleranceAreMeasuredAgainOrAccepted) {
  const PlaceS ahead{"A", 1000, 2100, 103, 1};
  Hang(ahead);
  s.Start(15045);
  Import();
  BeginSetup(2);
  Sight(P1);
  Work();
  Sight(ahead, "A1");
  site.sim("move A 1000.05 2100 102");  // 0.0318 gon
  s.Answer(8000, 8);
  EXPECT_TRUE(Shows("0.0318 gon")) << s.Dump();
  s.Answer(8000, 16);
  EXPECT_TRUE(Shows("Measured in = Face II")) << s.Dump();
  s.F(1);
  s.Answer(8000, 8192);
  Work();
  EXPECT_TRUE(Shows("Pegs out of tolerance = 1 #\n[0] Peg = P1")) << s.Dump();
  s.F(1);
  s.Answer(8000, 4);
  s.F(1);
  const uint32_t id = Find("A1").Id;
  s.Invoke([&] {
    const auto point = site.job->Get<ODM::DbTechnicalPointC>(id);
    const auto record = DatabaseHelperC::GetPointRecord(point, {});
    EXPECT_NEAR(PointResultsAccessorC(&*record).GetNumber("ErrHz_1"), 0.05 / 100, 1e-6);
  });
  GiveSetupUp();
  s.Finish();
}

TEST_F(Mining, ABacksightThatIsMissingIsNamedAndGivesNoDirection) {
  s.Start(15045);
  Import();
  s.Menu(8);
  s.Menu(12);
  // P2 looked back to P1: that must not come through when its backsight is another one now.
  s.Do("row \"P2\"");
  s.F(3);
  Type("Backsight", "P7");
  s.F(1);
  s.Back();
  s.Back();
  for (const auto& [peg, missing] : {std::pair{"P2", "P7"}, std::pair{"P9", "NONE"}}) {
    s.Menu(1);
    s.F(1);
    s.Do(StrFormatA("choose \"Point id\" \"%s\"", peg));
    s.Do("see \"Azimuth to the backsight\" \"\"");
    s.F(1);
    EXPECT_TRUE(Shows(StrFormatA("The backsight %s is not", missing))) << s.Dump();
    s.Answer(8000, 2);
    s.Back();
    s.Back();
  }
  s.Quit();
  s.Finish();
}

TEST_F(Mining, RlxFilesOfEveryUnitGiveTheSamePegs) {
  const std::pair<char, std::array<const char*, 3>> units[] = {
      {'0', {"1000000", "2000000", "103500"}},        // millimetres
      {'6', {"10000000", "20000000", "1035000"}},     // tenths of them
      {'8', {"100000000", "200000000", "10350000"}},  // hundredths
      {'1', {"3280833", "6561667", "339566"}},        // thousandths of a foot
      {'7', {"32808333", "65616667", "3395662"}}};    // tenths of them
  std::string file;
  for (const auto& [unit, numbers] : units) {
    const auto word = [unit = unit](const char* head, const char* number) {
      return StrFormatA("%s%c+%016lld ", head, unit, std::atoll(number));
    };
    file += StrFormatA("*110001+%016lld ", 500LL + unit) + word("81..1", numbers[0]) + word("82..1", numbers[1]) +
            word("83..1", numbers[2]) + word("831.1", numbers[2]) + "71....+00000000000000P1 \r\n";
  }
  WriteFile("RLX/pegs.rlx", file + "*110009+0000000000000777 81..12+0000000001000000 \r\n");
  s.Start(15045);
  Import("Rlx file");
  for (const auto& [unit, numbers] : units) {
    const PegPointC peg = Find(StrFormatA("%d", 500 + unit).c_str());
    EXPECT_NEAR(peg.X, 1000, 0.0005) << unit;
    EXPECT_NEAR(peg.Y, 2000, 0.0005) << unit;
    EXPECT_NEAR(peg.Z, 103.5, 0.0005) << unit;
    EXPECT_NEAR(peg.GradeHeight, 103.5, 0.0005) << unit;
    EXPECT_EQ(peg.BacksightPointId, L"P1") << unit;
  }
  // A second time there is nothing new, and the lines are named.
  s.Menu(8);
  s.Menu(11);
  s.F(1);
  EXPECT_TRUE(Shows("Pegs imported: 0\\n") && Shows("): 6 (1, 2, 3, 4, 5, ...)\\n")) << s.Dump();
  s.Answer(0, 8);
  s.Quit();
  s.Finish();
}

TEST_F(Mining, ALongImportTellsWhatItDoes) {
  std::set<StringC> told;
  OBS::ObserverC onWritten([&](int, int) {
    if (const GUI::ProgressDialogC* box = GUI::Screen().progress) told.insert(box->GetText());
  });
  onWritten.Attach(site.job->GetSubject());
  s.Start(15045);
  Import();
  EXPECT_EQ(told, (std::set<StringC>{L"Importing pegs...", L"Checking backsights..."}));
  s.Quit();
  s.Finish();
}

TEST(MiningImport, ALineIsUnderstoodWhollyOrRejected) {
  const auto read = [](const char* line, PegPointC& peg) {
    return ImporterC::Read(IO::TextRecordC(line, {.minFields = 4}), ImporterC::FMT_Ascii, peg);
  };
  PegPointC peg;
  ASSERT_TRUE(read("P1,50.5,70.25,3.0,2.5,P0", peg));
  EXPECT_EQ(peg.X, 50.5);
  EXPECT_EQ(peg.GradeHeight, 2.5);
  EXPECT_EQ(peg.BacksightPointId, L"P0");
  ASSERT_TRUE(read("P1;50.5;70.25;3.0", peg));
  EXPECT_TRUE(std::isnan(peg.GradeHeight));
  ASSERT_TRUE(read("P1,50.5,70.25,3.0,,P0", peg));
  EXPECT_EQ(peg.BacksightPointId, L"P0");
  for (const char* line :
       {"P1,abc,70,3", "P1,,50.5,70.25,3.0", "P1,50,70,", "P1,1,2,3,x", "P1,1,2,3,4,AN_ID_OF_17_CHARS"})
    EXPECT_FALSE(read(line, peg)) << line;
}

// A drive of 3 m up on 100 m towards the north-east, then the same downwards. Expected by plane geometry.
TEST(MiningGrade, AShotLiesWherePlaneGeometryPutsIt) {
  using M = GradeModelC;
  SetupT setup;
  setup.SetupPeg.X = 5000;
  setup.SetupPeg.Y = 2000;
  setup.SetupPeg.GradeHeight = 100;
  setup.ForesightAzimuth = ZETA::PI / 4;
  const double root = std::sqrt(0.5);
  for (const int sign : {1, -1}) {
    M grade;
    grade.SetDefinedGrade(sign * std::atan(0.03), true);
    grade.SetItemVal(M::MI_DefGradeHgtShf, 0.5);
    ASSERT_TRUE(grade.SetLine(setup));
    // 40 m along, 2 m to the right, 101 high
    const GMP::Point3DC shot{5000 + 42 * root, 2000 + 38 * root, 101};
    ASSERT_TRUE(grade.Calculate(shot));
    EXPECT_NEAR(grade.GetNumber(M::MI_ActChainage), 40, 1e-9);
    EXPECT_NEAR(grade.GetNumber(M::MI_ActOffset), 2, 1e-9);
    EXPECT_NEAR(grade.GetNumber(M::MI_ActHgtDif), 0.5 - sign * 1.2, 1e-9);
    EXPECT_NEAR(grade.GetNumber(M::MI_ActGradeVH), sign / 0.03, 1e-6);
    EXPECT_TRUE(std::isnan(grade.GetNumber(M::MI_ActDeltaChainage)));
    // At a chosen chainage behind the foresight, from where the line was only measured for 30 m.
    grade.SetItemVal(M::MI_DefUseDefChainage, true);
    grade.SetItemVal(M::MI_DefChainage, 49.);
    grade.MoveChainage(1);
    EXPECT_NEAR(grade.GetNumber(M::MI_ActDeltaChainage), 10, 1e-9);
    EXPECT_NEAR(grade.GetNumber(M::MI_ActHgtDif), 0.5 - sign * 1.5, 1e-9);
    GMP::Point3DC aim;
    ASSERT_TRUE(grade.GetNextAim(aim));
    EXPECT_NEAR(aim.GetX(), 5000 + 52 * root, 1e-9);
    EXPECT_NEAR(aim.GetZ(), 100.5 + sign * 1.5, 1e-9);
  }
}

TEST_F(Mining, TheWayFromThePegThatIsChosenInTheTableIsBlack) {
  s.Start(15045);
  Import();
  s.Menu(8);
  s.Menu(12);
  for (const char* peg : {"P1", "P2"}) {
    s.Do(StrFormatA("row \"%s\"", peg));
    s.Do("tab 1");
    std::vector<double> black;  // from where
    for (const GSV::SceneItemS& item : GSV::ScriptMapC(s).Items(GSV::GSV_Plan))
      if (item.kind == GSV::SceneItemS::Line && item.argb == 0xff000000) black.push_back(item.points[0].GetNorthing());
    EXPECT_EQ(black, std::vector{Find(peg).Y});
    s.Do("tab 0");
  }
  s.Quit();
  s.Finish();
}

TEST_F(Mining, WhatTheSupervisorForbidsStaysForbiddenWithoutHisSettings) {
  s.Start(15045);
  Import();
  const auto open = [&](const char* code) {
    s.Menu(9);
    s.Menu(13);
    Type("Password", code);
    s.F(1);
  };
  open("1234");
  s.Answer(0, 2);
  Type("Password", "31740296");
  s.F(1);
  EXPECT_TRUE(Shows("Wait 2 s")) << s.Dump();
  s.Answer(0, 2);
  s.Advance(3);
  s.F(1);
  s.Do("tick \"Change and delete pegs\"");
  Type("New password", "4711");
  s.F(1);
  s.Back();
  const auto expectLocked = [&](bool alsoNew) {
    s.Menu(8);
    s.Menu(12);
    EXPECT_FALSE(Shows("\"Delete\"")) << s.Dump();
    EXPECT_EQ(Shows("\"New\""), !alsoNew) << s.Dump();
    s.Quit();
  };
  expectLocked(false);
  s.Invoke([&] {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(s.Host().Root()))
      if (entry.path().string().find("15045") != std::string::npos &&
          entry.path().string().find("106") != std::string::npos)
        std::filesystem::remove(entry.path());
  });
  s.Start(15045);
  expectLocked(true);
  s.Start(15045);
  open("4711");
  EXPECT_TRUE(Shows("Change and delete pegs = no")) << s.Dump();
  s.Quit();
  s.Finish();
}

// Without a setup; the reflector's own height comes back.
TEST_F(Mining, OffsetsUpAndDownNeedNoSetup) {
  site.sim("prism X 1000 2050 101");
  site.sim("station 1000 2000 50 h=1.6 zero=321");
  s.Start(15045);
  s.Menu(6);
  EXPECT_FALSE(Shows("Left")) << s.Dump();
  for (const auto& [direction, height] : {std::pair{"Down", 99.5}, std::pair{"Up", 102.5}}) {
    s.Do(StrFormatA("choose \"Offset direction\" \"%s\"", direction));
    Type("Offset", "1.5");
    Type("Point id", direction);
    site.sim("aim X");
    s.F(1);
    Work();
    s.Invoke([&, direction = direction, height = height] {
      const auto point = site.job->FindTechnicalPoint(StringC(std::string(direction)), SDI::PositionC::CCF_All);
      ASSERT_TRUE(point.IsValid());
      EXPECT_NEAR(point->GetPosition().GetOrd3(), height, 0.001);
      EXPECT_NEAR(point->GetPosition().GetOrd1(), 2050, 0.001);
    });
  }
  s.Quit();
  s.Finish();
}

TEST_F(Mining, TheFormerStationComesBackWhenTheUserLeavesOrTheInstrumentIsLost) {
  s.Start(15045);
  Import();
  BeginSetup(1);
  EXPECT_EQ(GetStation(), L"P2");
  s.Quit();
  s.Answer(0, 4);
  EXPECT_EQ(GetStation(), L"ST1");
  s.Start(15045);
  BeginSetup(1);
  Sight(P1);
  Work();
  site.sim("tps off");
  s.Quit();
  s.Answer(0, 4);
  site.sim("tps on");
  EXPECT_EQ(GetStation(), L"ST1");
  s.Finish();
}

TEST_F(Mining, AChainageThatIsChosenDuringAShotIsThatOfTheNextOne) {
  s.Start(15045);
  Import();
  BeginSetup(3);
  Sight(P1);
  Work();
  site.sim("prism A 1000 2040 101");
  site.sim("aim A");
  s.F(3);
  Work();
  s.Menu(5);
  s.Do("tick \"Work at a chosen chainage\"");
  Type("Chainage", "40");
  Type("Chainage step", "10");
  s.F(1);
  site.sim("tri 900 2040 95 1100 2040 95 1000 2040 130");
  site.sim("turn 0 98");
  site.sim("speed 1");
  Type("Point id", "G");
  s.F(1);
  s.F(4);
  Work();
  s.Do("tab 1");
  s.Do("see \"Chosen chainage\" \"50.000 m\"");
  s.Invoke([&] {
    const auto shot = site.job->FindTechnicalPoint(L"G", SDI::PositionC::CCF_Measured);
    ASSERT_TRUE(shot.IsValid());
    PointResultsAccessorC record(&*DatabaseHelperC::GetPointRecord(shot, shot->GetApplication()));
    EXPECT_NEAR(record.GetNumber("GradeDelChain"), 0, 0.001);
  });
  GiveSetupUp();
  s.Finish();
}

// The rock leans so much that each new height leads to another spot.
TEST_F(Mining, TheTelescopeAimsUntilTheSlopeIsMetOrAsks) {
  const PlaceS ahead{"A", 1000, 2100, 103, 1};
  Hang(ahead);
  s.Start(15045);
  Import();
  BeginSetup(3);
  Sight(P1);
  Work();
  site.sim("aim A");
  s.F(3);
  Work();
  // A grade height that is corrected now counts for the slope, too: half a metre in 300 m, then back.
  for (const auto& [height, grade] : {std::pair{"102.5", "0.33 %"}, std::pair{"102", "0.17 %"}}) {
    s.Menu(12);
    s.Do("row \"P2\"");
    s.F(3);
    Type("Grade height", height);
    s.F(1);
    s.F(1);
    s.Menu(5);
    EXPECT_TRUE(Shows(grade)) << s.Dump();
    s.Back();
  }
  s.Menu(5);
  s.F(1);
  site.sim("tri 900 2000 95 1100 2000 95 1000 2100 130");  // 0.35 m up for each metre ahead
  site.sim("turn 0 95");
  TrackDistances();
  s.F(2);
  s.Advance(2);
  s.F(5);
  s.Advance(10);
  s.ExpectMessage(8000);  // three tries were not enough
  s.Answer(4);
  Work();
  EXPECT_TRUE(Shows("Height above the grade = -0.00")) << s.Dump();
  site.sim("turn 200 50");  // out through the open end of the drive
  s.F(5);
  s.Advance(10);
  s.Answer(8000, 2);
  GiveSetupUp();
  s.Finish();
}
}
