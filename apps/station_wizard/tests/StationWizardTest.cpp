#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "WZD_AppModel.h"
#include "WZD_Texts.h"
#include "app/AblTest.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/Media.h"
#include "measure/Sim.h"
#include "measure/SubControllers.h"

namespace {
using namespace WZD;

// A job with known points all over the place. Prisms stand on three of them; the instrument has an old station.
class StationWizardTest : public testing::Test {
 protected:
  struct PlaceS {
    const char* name;
    double east, north, height;
  };
  inline static const PlaceS prisms[] = {{"A", 1040, 2030, 52}, {"B", 980, 2060, 49}, {"C", 950, 1980, 51}};

  StationWizardTest() {
    std::ostringstream points;
    const auto add = [&](const std::string& name, double east, double north, double height) {
      points << "point " << name << "\n  position class=35 north=" << north << " east=" << east << " height=" << height
             << "\n";
    };
    std::mt19937 random(7);
    std::uniform_real_distribution<double> offset(-500, 500), height(40, 60);
    for (int i = 0; i < 400; ++i)
      add("K" + std::to_string(i), 1000 + offset(random), 2000 + offset(random), height(random));
    for (const PlaceS& prism : prisms) {
      add(prism.name, prism.east, prism.north, prism.height);
      site.sim(StrFormatA("prism %s %f %f %f", prism.name, prism.east, prism.north, prism.height));
    }
    s.Invoke([&] {
      std::istringstream text(points.str());
      ODM::FillJob(*site.job, text);
    });
    site.sim("air 0 k=0.13");
    site.sim("caps -514");                                // no camera: pictures take their time
    site.sim("station 1003 2004 50.5 h=1.450 zero=111");  // moved since the setup
  }

  void Begin(const char* method, const char* id = "FS1") {
    s.Start(15031);
    s.Do(StrFormatA("type \"Station id\" \"%s\"", id));
    s.Do("type \"Instrument height\" \"1.45\"");
    s.F(1);
    s.Do(StrFormatA("radio \"%s\"", method));
  }
  void GiveUp() {
    s.Quit();
    s.Answer(0, 4);
  }
  void BeginSurvey() {
    Begin("Aim by hand");
    s.F(1);
  }
  void BeginSearch(bool isScan) {
    Begin("Prism search by the instrument");
    if (!Shows("Same reflector and height for all = yes")) s.Do("tick \"Same reflector and height for all\"");
    s.F(1);
    if (isScan) s.Answer(0, 4);
  }
  void Measure(const std::string& prism) {
    site.sim("aim " + prism);
    s.F(1);
    site.sim.Idle(std::chrono::seconds(30));
  }
  void MeasureAll() {
    for (const PlaceS& prism : prisms) Measure(prism.name);
  }
  std::string StationInForce() { return site.sim("print setup"); }
  static SDI::PositionC GetStation() {
    TPI::InstrumentSetupC station;
    EXPECT_TRUE(station.Get());
    return station.GetStationPosition();
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }

  SIM::SiteC site{"site"};
  GUI::ScriptC& s = site.s;
};

TEST_F(StationWizardTest, FindsThePrismsAmongHundredsOfPoints) {
  site.sim("caps +514");
  Begin("Aim by hand");
  s.ShF(1);
  s.Tab(2);
  s.Do("tick \"Write a log\"");
  s.Do("type \"File name\" \"stations.txt\"");
  s.F(1);
  s.F(1);
  MeasureAll();
  site.sim("prism X 1010 2033 50");  // no known point is there
  Measure("X");
  s.F(5);
  s.F(1);
  s.Answer(8004, 2);
  std::ostringstream log;
  log << std::ifstream(s.Host().Root() / "Local/Data/stations.txt").rdbuf();
  EXPECT_NE(log.str().find("Station id: FS1\nEasting: 1003.000 m\n"), std::string::npos) << log.str();
  const SDI::PositionC station = GetStation();
  EXPECT_NEAR(station.GetOrd2(), 1003, 1e-3);
  EXPECT_NEAR(station.GetOrd1(), 2004, 1e-3);
  EXPECT_NEAR(station.GetOrd3(), 50.5, 1e-3);
  s.Invoke([&] {
    EXPECT_EQ(ODM::DbImgImageInstanceExtentC(*site.job).Count(), 3u) << "a picture of each prism, with its point";
    EXPECT_EQ(ODM::DbImgImageExtentC(*site.job).Count(), 4u);
    for (const auto& image : ODM::DbImgImageExtentC(*site.job).Select())
      EXPECT_EQ(image->GetInstrumentSetup()->GetStationPoint()->GetPointId(), L"FS1") << "where it was taken";
    EXPECT_FALSE(site.job->FindPoint(L"FS1").IsNull());
    std::ostringstream roles;
    ODM::DumpJob(*site.job, roles, ODM::DJ_Applications);
    for (const char* target : {"point=A", "point=B", "point=C"})
      EXPECT_NE(roles.str().find(target), std::string::npos) << roles.str();
  });
  s.Finish();
}

// An index error of 0.05 gon lifts everything by 4 cm at 50 m. Both faces take it out.
TEST_F(StationWizardTest, BothFacesTakeTheIndexErrorOut) {
  site.sim("error index=0.05");
  for (const bool twoFaces : {false, true}) {
    Begin("Aim by hand");
    if (twoFaces) {
      s.ShF(1);
      s.Do("tick \"Measure in both faces\"");
      s.F(1);
    }
    s.F(1);
    MeasureAll();
    s.F(5);
    EXPECT_EQ(Shows("Height = 50.500 m"), twoFaces) << s.Dump();
    GiveUp();
  }
  Begin("Prism search by the instrument");
  s.Do("tick \"Same reflector and height for all\"");
  s.Do("command 49");  // the user aims by hand from now on, a search cannot
  s.F(1);
  s.Answer(0, 4);
  site.sim.Idle(std::chrono::seconds(300));
  EXPECT_TRUE(Shows("Height = 50.500 m")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(StationWizardTest, EscapeLeavesEverythingAsItWas) {
  site.sim("caps +514");
  s.Invoke([] {  // a station without a height, which is too little to tell prisms apart
    TPI::InstrumentSetupC station;
    ASSERT_TRUE(station.Get());
    station.SetStationPosition(SDI::PositionC::InGrid(2000, 1000, SDI::NO_HEIGHT));
    ASSERT_TRUE(station.Activate());
  });
  const auto getState = [&] { return StationInForce() + site.sim("print config"); };
  const std::string before = getState(), station = StationInForce();
  s.Start(15031);
  s.Do("type \"Instrument height\" \"1.2\"");
  s.Back();
  EXPECT_EQ(getState(), before);

  BeginSurvey();
  s.Do("type \"Reflector height\" \"0.3\"");
  s.Do("type \"Reflector height\" \"0\"");
  MeasureAll();
  s.F(5);
  ASSERT_TRUE(Shows("Northing = 2004.000 m")) << s.Dump();
  EXPECT_EQ(StationInForce(), station) << "other apps measure from it";
  s.Back();  // to the prisms
  EXPECT_TRUE(Shows("Prism 4")) << s.Dump();
  for (int i = 0; i < 3; ++i) s.Back();  // each takes a prism back
  EXPECT_TRUE(Shows("Prism 1")) << s.Dump();
  for (int i = 0; i < 3; ++i) s.Back();
  EXPECT_EQ(getState(), before);
  s.Invoke([&] { EXPECT_EQ(ODM::DbImgImageExtentC(*site.job).Count(), 0u); });
  s.Finish();
}

// The instrument height is corrected on the results page; then the user goes back for another prism.
TEST_F(StationWizardTest, GoesOnFromTheResults) {
  BeginSurvey();
  MeasureAll();
  s.F(5);
  s.Tab(1);
  s.Do("type \"Instrument height\" \"1.95\"");
  s.Tab(0);
  EXPECT_TRUE(Shows("Height = 50.000 m")) << s.Dump();
  s.Tab(3);
  s.Do("row \"B\"");
  s.F(3);  // 3D to 2D
  s.F(5);
  site.sim("prism D 1060 1990 55");
  s.Invoke([&] {
    std::ostringstream marks;
    for (const PlaceS& p : prisms)
      marks << "point Mark" << p.name << "\n  position class=15 north=" << p.north << " east=" << p.east
            << " height=" << p.height << "\n";
    std::istringstream text(marks.str() + "point D\n  position class=15 north=1990 east=1060\n");
    ODM::FillJob(*site.job, text);
  });
  Measure("D");
  s.F(5);
  EXPECT_TRUE(Shows("Height = 50.000 m")) << s.Dump();
  s.Tab(3);
  EXPECT_TRUE(Shows("B | 2D")) << s.Dump();
  EXPECT_TRUE(Shows("D | 2D")) << s.Dump();
  s.Do("row \"D\"");
  s.F(3);
  s.F(5);
  s.F(5);
  s.Tab(3);
  EXPECT_TRUE(Shows("D | No")) << s.Dump();
  s.Tab(1);
  s.Do("type \"Instrument height\" \"1.85\"");
  s.ShF(1);
  s.Do("tick \"Compare with control points only\"");
  s.F(1);
  s.Tab(3);
  EXPECT_TRUE(Shows("D | No")) << s.Dump();
  s.Do("row \"D\"");
  s.F(4);
  s.Answer(5003, 4);
  s.ShF(1);
  s.Do("tick \"Compare with control points only\"");
  s.F(1);
  s.Tab(3);
  EXPECT_FALSE(Shows("D | No")) << s.Dump();
  s.Tab(0);
  EXPECT_TRUE(Shows("Height = 50.100 m")) << s.Dump();
  GiveUp();
  s.Finish();
}

// On the results the scale is corrected by 1 per mille. Prisms that are measured afterwards have it from the start.
TEST_F(StationWizardTest, PrismsThatStayFollowTheScale) {
  s.Invoke([&] {
    AppModel model(new AppConfigModel);
    for (const PlaceS& prism : prisms) {
      const double east = prism.east - 1000, north = prism.north - 2000;
      TPI::MeasDataC sight;
      sight.SetHzAngle(std::atan2(east, north));
      sight.SetHorizontalDist(std::hypot(east, north));
      sight.SetHeightDiff(prism.height - 50);
      sight.SetValidFlags(TPI::MeasDataC::V_HzAngle | TPI::MeasDataC::V_HzDist | TPI::MeasDataC::V_HeightDiff);
      model.AddReflector(sight, SDI::PositionC::InGrid(prism.north, prism.east, prism.height), false);
    }
    ASSERT_EQ(model.LocateReflectors({site.job}, nullptr), TechnicalPointSearcher::SR_Found);

    struct CancelsSecondJobS : GUIEx::ProgressDummy {
      int jobs = 0;
      void SetCaption(const StringC& caption) override { jobs += caption == StringC(15031, T_WZD_READING_DATABASE); }
      bool IsAborted() override { return jobs == 2; }
    } progress;
    const Ptr<ODM::DbDatabaseC> office = ODM::DbDatabaseC::OpenInMemory(L"office");
    std::istringstream marks(R"(point Office1
  position class=15 north=2030 east=1040 height=52
point Office2
  position class=15 north=2060 east=980 height=49
)");
    ODM::FillJob(*office, marks);
    EXPECT_EQ(model.LocateReflectors({office.p, site.job}, &progress), TechnicalPointSearcher::SR_Cancelled);
    EXPECT_TRUE(model.GetResection()->Targets()->Exist(L"A")) << "the results are as they were";

    model.GetResection()->Targets()->ScaleDistances(0.999);
    model.KeepMatchedReflectors();
    EXPECT_NEAR(model.GetReflectors().at(1)->GetMeasuredPoint().GetOrd2(), 1039.96, 1e-6);
  });
  s.Finish();
}

// Wide limits accept the station, but a control point that is 5 cm off still shows.
TEST_F(StationWizardTest, AWrongControlPointIsMarkedWhateverTheLimits) {
  site.sim("prism D 1030 1950 50.5");
  s.Invoke([&] {
    std::istringstream text("point D\n  position class=35 north=1950.05 east=1030 height=50.5\n");
    ODM::FillJob(*site.job, text);
  });
  Begin("Aim by hand");
  s.ShF(1);
  s.Tab(1);
  s.Do("tick \"Own limits of quality\"");
  s.Do("type \"Limit of position\" \"0.2\"");
  s.F(1);
  s.F(1);
  MeasureAll();
  Measure("D");
  s.AnswerAlways(5014, 2);
  s.AnswerAlways(5015, 2);
  s.F(5);
  s.Tab(3);
  EXPECT_TRUE(Shows("D | 3D | !")) << s.Dump();
  GiveUp();
  s.Finish();
}

TEST_F(StationWizardTest, TellsWhyThereIsNoStation) {
  site.sim("prism X 1010 2033 50");  // no known point is there
  site.sim("prism Y 1031 2001 51");
  const std::string before = StationInForce();
  BeginSurvey();
  Measure("X");
  Measure("Y");
  s.F(5);
  s.Answer(8004, 2);
  Measure("A");
  Measure("B");
  Measure("C");
  s.CancelAt(10);
  s.F(5);
  EXPECT_EQ(s.Infos().back(), L"Cancelled. The measured prisms are kept.");
  s.F(5);
  s.Tab(3);
  EXPECT_TRUE(Shows("A | 3D")) << s.Dump();
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 5);
  s.F(1);
  s.Answer(7777, 2);
  s.Invoke([&] { EXPECT_TRUE(site.job->FindPoint(L"FS1").IsNull()); });
  GiveUp();
  EXPECT_EQ(StationInForce(), before);
  s.Finish();
}

// The telescope begins anywhere, also on a prism or right beside one: each is measured once, and nobody presses a key.
TEST_F(StationWizardTest, TheInstrumentFindsThePrismsItself) {
  for (const auto& [kind, answersQuestion] : {std::pair{50, false}, std::pair{60, true}}) {
    site.sim(StrFormatA("kind %d", kind));
    for (const char* start : {"turn 0 100", "turn 250 95", "aim A", "aim B", "beside A"}) {
      SCOPED_TRACE(StrFormatA("kind %d, %s", kind, start));
      if (std::string(start) == "beside A") {
        site.sim("aim A");
        double hz = 0, v = 0;
        TPI::Sensor()->GetAngles(hz, v);
        site.sim(StrFormatA("turn %f %f", hz * 200 / ZETA::PI + 0.3, v * 200 / ZETA::PI));
      } else {
        site.sim(start);
      }
      BeginSearch(answersQuestion);
      site.sim.Idle(std::chrono::seconds(300));
      EXPECT_TRUE(Shows("Northing = 2004.000 m")) << s.Dump();
      s.Tab(3);
      for (const char* prism : {"A | 3D", "B | 3D", "C | 3D"}) EXPECT_TRUE(Shows(prism)) << s.Dump();
      GiveUp();
    }
  }
  s.Finish();
}

TEST_F(StationWizardTest, ATiltedInstrumentIsLevelledAndGoesOnAtTheSamePrism) {
  site.sim("speed 1");
  for (const bool isScan : {false, true}) {
    site.sim(isScan ? "kind 60" : "kind 50");
    BeginSearch(isScan);
    for (int i = 0; i < 600 && !Shows("Prism 2"); ++i) s.Advance(0.1);
    site.sim("tilt 2 0");
    for (int i = 0; i < 600 && !Shows("could not be measured"); ++i) s.Advance(0.1);
    s.Answer(352, GUI::FK1);
    EXPECT_TRUE(Shows("Tilt")) << s.Dump();
    site.sim("tilt 0 0");
    s.F(1);
    site.sim.Idle(std::chrono::seconds(300));
    s.Tab(3);
    for (const char* prism : {"A | 3D", "B | 3D", "C | 3D"}) EXPECT_TRUE(Shows(prism)) << s.Dump();
    GiveUp();
  }
  s.Finish();
}

// Later searches pass over the prisms of a station, but the next station wants them again. Without the wish it ends
// that.
TEST_F(StationWizardTest, TheNextStationFindsFilteredPrismsAgain) {
  site.sim("kind 60");
  for (const auto& [id, place, isWished] :
       {std::tuple{"FS1", "1003 2004 50.5", true}, {"FS2", "995 1998 50", true}, {"FS3", "1003 2004 50.5", false}}) {
    site.sim(StrFormatA("station %s h=1.450 zero=50", place));
    Begin("Prism search by the instrument", id);
    s.ShF(1);
    if (Shows("Later searches pass over these prisms = yes") != isWished)
      s.Do("tick \"Later searches pass over these prisms\"");
    s.F(1);
    if (!Shows("Same reflector and height for all = yes")) s.Do("tick \"Same reflector and height for all\"");
    s.F(1);
    s.Answer(0, 4);
    site.sim.Idle(std::chrono::seconds(300));
    s.F(1);
    s.Answer(8004, 2);
    TPI::PrismSearchConfigC search;
    ASSERT_TRUE(search.Get());
    int error = TPI::ME_Void;
    TBL::PrismSearchC sweep(1);
    s.Invoke([&] { EXPECT_TRUE(sweep.Start([&](int result) { error = result; })); });
    site.sim.Idle(std::chrono::seconds(60));
    EXPECT_EQ(error == TPI::ME_ATRNoPrismFoundWideRange, isWished) << "all are passed over, or none";
  }
  s.Finish();
}

TEST_F(StationWizardTest, ALostInstrumentGoesOnAtTheSamePrism) {
  site.sim("speed 1");
  for (const bool isScan : {false, true}) {
    site.sim(isScan ? "kind 60" : "kind 50");
    BeginSearch(isScan);
    for (int i = 0; i < 600 && !Shows("Prism 2"); ++i) s.Advance(0.1);
    site.sim("tps off");
    for (int i = 0; i < 1200 && !Shows("message"); ++i) s.Advance(0.1);
    s.Answer(0, 2);
    site.sim("tps on");
    if (Shows("message 8003"))
      s.Answer(GUI::FK4);  // it was turning or searching
    else
      s.F(1);  // it was measuring
    site.sim.Idle(std::chrono::seconds(300));
    s.Tab(3);
    for (const char* prism : {"A | 3D", "B | 3D", "C | 3D"}) EXPECT_TRUE(Shows(prism)) << s.Dump();
    GiveUp();
  }
  s.Finish();
}
}
