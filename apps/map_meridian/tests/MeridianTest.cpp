#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "inverse/MMR_InverseRecords.h"
#include "measure/Sim.h"

namespace {
using namespace MMR;
constexpr double GON = M_PI / 200;

// 100 km east of the central meridian, at 47 degrees north: true north lies 1.07 gon west of grid north.
constexpr double EAST = 100000, LATITUDE = 47 * M_PI / 180, NU = 6378137 / 0.99820767;  // NU: a / sqrt(1 - e2 sin2)
const double GAMMA = EAST / (NU * std::cos(LATITUDE)) * std::sin(LATITUDE);

struct SiteC {
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("meridian");
  SiteC() {
    for (const char* word :
         {"noise off", "speed 0", "station 100000 0 50 h=1.600", "setup ST1", "prism P1 100010 10 51.6", "aim P1"})
      sim(word);
  }
  void UseProjection() {
    CVT::CoordSystemDefC system;
    system.name = L"TM";
    system.kind = CVT::CoordSystemDefC::CST_OneStep;
    system.ellipsoid = CVT::EllipsoidC{};
    system.projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9 * M_PI / 180, LATITUDE, 0, 1}};
    CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(system));
  }
  double GetDirection() const {
    double hz = 0, v = 0;
    TPI::Sensor()->GetAngles(hz, v);
    return hz;
  }
};

TEST(MapMeridian, SetupAgainstTrueNorthAndCompass) {
  SiteC site;
  site.UseProjection();
  site.s.Start(15061);
  const double before = site.GetDirection();
  site.s.Menu(11);
  site.s.F(1);
  EXPECT_EQ(GUI::Screen().messageText, HostText(HOST_ValueMissing));
  EXPECT_EQ(site.GetDirection(), before);
  site.s.Do("type 6 \"50\"");
  site.s.F(1);
  EXPECT_NEAR(site.GetDirection(), 50 * GON - GAMMA, 2e-5);
  site.s.Menu(12);
  site.s.Do("type 7 \"20\"");
  site.s.Do("type 8 \"2.5\"");
  site.s.F(1);
  EXPECT_NEAR(site.GetDirection(), 22.5 * GON - GAMMA, 2e-5);
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, AnotherStationHasNoHeightYet) {
  SiteC site;
  site.UseProjection();
  site.s.Do("command 10000");
  site.s.F(1);
  site.s.Back();
  for (const char* line : {"command 600", "row \"ST1\"", "f3", "type \"Point id\" \"ST9\"", "f1", "back",
                           "file bm.txt point BM", "file bm.txt   position class=15 height=50", "fill bm.txt"})
    site.s.Do(line);
  const double before = site.GetDirection();
  site.s.Start(15061);
  site.s.Menu(11);
  site.s.Do("see 1 \"ST9\"");
  site.s.Do("see 2 \"1.600 m\"");
  site.s.Do("type 1 \"1\"");
  site.s.Do("see 2 \"\"");
  site.s.F(1);
  EXPECT_EQ(site.GetDirection(), before);
  site.s.Do("type 1 \"BM\"");
  EXPECT_TRUE(GUI::Screen().messageText.IsEmpty()) << "the job has a projection";
  site.s.Do("type 1 \"ST8\"");
  site.s.F(1);
  EXPECT_EQ(GUI::Screen().messageText, L"The point does not exist.");
  site.s.Back();
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, AnotherAppSetsTheStationMeanwhile) {
  SiteC site;
  site.s.Do("command 10000");
  site.s.F(1);
  site.s.Back();
  site.s.Start(15061);
  site.s.Menu(11);
  const auto setUpInFront = [&](const char* height) {
    for (const char* word : {"command 783", height, "choose 3 \"Azimuth\"", "type 5 \"10\""}) site.s.Do(word);
    site.s.F(3);
  };
  setUpInFront("type 2 \"1.700\"");
  site.s.Do("see 2 \"1.700 m\"");
  site.s.Do("type 1 \"1\"");
  setUpInFront("type 2 \"1.800\"");
  site.s.Do("see 1 \"1\"");
  site.s.Back();
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, WithoutProjectionTrueNorthIsGridNorth) {
  SiteC site;
  site.s.Start(15061);
  site.s.Menu(12);
  EXPECT_EQ(GUI::Screen().messageText, StringC(15061, 28));
  site.s.Do("type 7 \"50\"");
  site.s.Do("type 8 \"2.5\"");
  site.s.F(1);
  EXPECT_NEAR(site.GetDirection(), 52.5 * GON, 2e-5);
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, InverseIsStoredWithItsQuadrant) {
  for (const auto& [azimuth, name] : {std::pair{0.1, L"NE"}, {M_PI / 2, L"SE"}, {M_PI, L"SW"}, {-0.1, L"NW"}})
    EXPECT_EQ(QuadrantOf(azimuth), StringC(name));
  SiteC site;
  site.s.Do("command 10000");
  site.s.F(1);
  site.s.Back();
  site.s.Start(15061);
  auto selection = std::make_shared<ABL::SelectionItemsC>();  // from the target back to the station
  selection->Items.push_back({site.job->FindTechnicalPoint(L"1", 255).GetUniqueId(), 0, site.job});
  const ABL::SelectionManagerC::ScopeC selected(selection);
  site.s.Menu(15);
  site.s.F(1);
  EXPECT_TRUE(site.job->FindApplication(L"MapMeridian", 15061)->GetInstrument().IsValid());
  const auto record = site.job->FindGenericResult("PointTo");
  ASSERT_TRUE(record.IsInDB());
  ODM::DbVariantC value;
  ASSERT_TRUE(record->GetField("_Azimuth", value));
  EXPECT_NEAR(value.GetReal(), M_PI * 5 / 4, 1e-6);
  ASSERT_TRUE(record->GetField("_Quadrant", value));
  EXPECT_EQ(value.GetString(), StringC(L"SW"));
  ASSERT_TRUE(record->GetField("_Bearing", value));  // without projection true north is grid north
  EXPECT_NEAR(value.GetReal(), M_PI * 5 / 4, 1e-6);
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, InverseHoldsForPointsMeasuredAgain) {
  SiteC site;
  const auto measureAgain = [&site](const char* place) {
    site.sim(place);
    site.sim("aim P1");
    site.s.Do("command 10000");
    site.s.Do("type 230 \"1\"");
    site.s.F(1);
    site.s.Answer(65, 1);
    site.s.F(1);
    site.s.Back();
  };
  site.s.Do("command 10000");
  site.s.F(1);
  site.s.Back();
  measureAgain("move P1 100010.02 10 51.6");
  site.s.Start(15061);
  site.s.Menu(15);
  site.s.Do("see 110 \"10.010 m\"");  // the mean, not the first measurement
  measureAgain("move P1 100010.04 10 51.6");
  site.s.Do("see 110 \"10.020 m\"");
  site.s.Back();
  site.s.Menu(16);
  site.s.Finish();
}

TEST(MapMeridian, InverseKeepsTheControlPointThatWasChosen) {
  SiteC site;
  for (const char* line :
       {"job new one", "job system \"Grid\" 1 0 0 0 0 0 1", "file Local/Data/a.txt point A",
        "file Local/Data/a.txt   position height=5", "fill Local/Data/a.txt", "job new two",
        "job system \"Site\" 1 0 0 0 0 0 1", "fill Local/Data/a.txt", "job control one two", "start 15061", "menu 15",
        "type 100 \"A (two)\"", "command 600", "back", "see 100 \"A (two)\"", "type 101 \"A (one)\""})
    site.s.Do(line);
  EXPECT_EQ(GUI::Screen().messageText,
            L"one has another coordinate system than this job: its coordinates are taken as they are.");
  site.s.F(1);
  site.s.Menu(16);
  const auto record = ABL::GetMeasJob()->FindGenericResult("PointTo");
  EXPECT_TRUE(record->GetApplication().IsValid());
  ODM::DbVariantC height;
  ASSERT_TRUE(record->GetField("_FromOrthHt", height));  // the point has nothing else
  EXPECT_EQ(height.GetReal(), 5);
  site.s.Finish();
}
}
