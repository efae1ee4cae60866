#include <gtest/gtest.h>

#include "app/Points.h"
#include "config/OBT_ConfigModel.h"
#include "job/Filters.h"
#include "job/SightedPoint.h"
#include "job/Values.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"
#include "model/OBT_RodModel.h"

namespace {
using namespace OBT;

Ptr<RodC> MakeRod(const RodGeometryC& nominal, std::initializer_list<PlaceC> reflectors) {
  Ptr<RodC> rod = new RodC;
  rod->nominal = nominal;
  for (const PlaceC& place : reflectors) {
    Ptr<RodPointC> point = new RodPointC;
    point->place = place;
    rod->AddPoint(point);
  }
  return rod;
}

TEST(Rod, ComputesTheTipOnTheLineThroughTheReflectors) {
  // leaning by 3-4-5 to the north: R2 lies 0.5 m along the rod
  Ptr<RodC> rod = MakeRod({2, 0.5, 0}, {{100, 200, 52}, {100.3, 200, 51.6}});
  ASSERT_EQ(ComputeRod(*rod), RodStateT::Computed);
  EXPECT_NEAR(rod->GetHiddenPoint().place.north, 101.2, 1e-9);
  EXPECT_NEAR(rod->GetHiddenPoint().place.east, 200, 1e-9);
  EXPECT_NEAR(rod->GetHiddenPoint().place.height, 50.4, 1e-9);
  EXPECT_NEAR(rod->result.errorR1R2, 0, 1e-9);
  EXPECT_NEAR(rod->result.scale, 1, 1e-9);
  EXPECT_NEAR(rod->result.azimuth, 0, 1e-9);

  // 2 mm too long: the error lies along the rod and is not carried into the point
  rod = MakeRod({2, 0.5, 0}, {{100, 200, 52}, {100, 199.498, 52}});
  ASSERT_EQ(ComputeRod(*rod), RodStateT::Computed);
  EXPECT_NEAR(rod->GetHiddenPoint().place.east, 198, 1e-9);
  EXPECT_NEAR(rod->result.distanceError, 0.002, 1e-9);
  EXPECT_NEAR(rod->result.qualityEast, -0.002, 1e-9);
  EXPECT_NEAR(rod->result.azimuth, 1.5 * M_PI, 1e-9);
}

TEST(Rod, ThirdReflectorGivesAQuality) {
  Ptr<RodC> rod = MakeRod({2, 0.8, 0.4}, {{0, 0, 52}, {0, 0, 51.2}, {0, 0, 51.6}});
  ASSERT_EQ(ComputeRod(*rod), RodStateT::Computed);
  EXPECT_NEAR(rod->GetHiddenPoint().place.height, 50, 1e-9);
  EXPECT_NEAR(rod->result.qualityHeight, 0, 1e-9);
  rod->GetPoint(2)->place.height = 51.59;  // 1 cm beside its place
  ASSERT_EQ(ComputeRod(*rod), RodStateT::Computed);
  EXPECT_NEAR(rod->result.errorR1R3, 0.01, 1e-9);
  EXPECT_NEAR(rod->result.errorR3R2, -0.01, 1e-9);
  EXPECT_NEAR(rod->result.distanceError, 0.01, 1e-9);
}

TEST(Rod, RefusesOneReflectorMeasuredTwice) {
  Ptr<RodC> rod = MakeRod({2, 0.8, 0}, {{100, 200, 52}, {100.001, 200, 52.001}});
  EXPECT_EQ(ComputeRod(*rod), RodStateT::SameReflector);
  EXPECT_FALSE(rod->GetHiddenPoint().IsValid());
  EXPECT_EQ(ComputeRod(*MakeRod({2, 0.8, 0}, {{100, 200, 52}, {}})), RodStateT::Incomplete);
}

TEST(Rod, Definition) {
  const struct {
    int count;
    RodGeometryC rod;
    RodFaultT fault;
  } cases[] = {{2, {0, 0.8, 0}, RodFaultT::Missing}, {2, {2, 0, 0}, RodFaultT::Missing},
               {2, {2, 0.8, 0}, RodFaultT::None},    {2, {0.8, 0.8, 0}, RodFaultT::TooShort},
               {3, {2, 0.8, 0}, RodFaultT::Missing}, {3, {2, 0.8, 0.8}, RodFaultT::WrongOrder},
               {3, {2, 0.8, 0.4}, RodFaultT::None},  {2, {std::nan(""), 0.8, 0}, RodFaultT::Missing}};
  for (const auto& c : cases) EXPECT_EQ(CheckRod(c.count, c.rod), c.fault) << c.count << ' ' << c.rod.r1r2;
}

// An upright rod of 2 m stands at 1010/2010: its tip lies at height 50.
struct SiteC : SIM::SiteC {
  SiteC() : SIM::SiteC("rod", {"prism R1 1010 2010 52.0", "prism R2 1010 2010 51.2"}) {}
  void StartWithRod() {
    s.Start(15042);
    s.Answer(5305, 2);  // nothing is entered yet: the app opens its settings
    s.Do("type 7 \"2.0\"");
    s.Do("type 8 \"0.8\"");
    s.F(1);
  }
  void Measure(const char* reflector) {
    sim(std::string("aim ") + reflector);
    s.F(1);
  }
  std::vector<ODM::DbTechnicalPointRefC> Measured() const {
    ODM::DbTechPointCoordinateClassFilterC measured(SDI::PositionC::CCF_Measured);
    ODM::DbTechnicalPointFilterListC filter{&measured};
    std::vector<ODM::DbTechnicalPointRefC> points;
    for (const auto& record : ODM::DbTechnicalPointExtentC(*job).Select(&filter)) points.push_back(record);
    return points;
  }
};

TEST(ObscuredTarget, StoresTheTipOfTheRod) {
  SiteC site;
  site.StartWithRod();
  site.Measure("R1");
  EXPECT_EQ(site.Measured().size(), 1u);
  site.Measure("R2");
  TPI::InstrumentSetupC setup;
  setup.Get();
  setup.SetInstrumentHeight(2);  // corrected over the result
  setup.Activate();
  site.s.Do("type 1 \"1\"");  // the id of a reflector point, which goes
  site.s.F(1);                // stores the hidden point, removes the two reflector points, ends
  site.s.Finish();

  const auto points = site.Measured();
  ASSERT_EQ(points.size(), 1u);
  const SDI::PositionC& position = points[0]->GetPosition();
  EXPECT_NEAR(position.GetOrd1(), 2010.0, 0.002);  // northing
  EXPECT_NEAR(position.GetOrd2(), 1010.0, 0.002);
  EXPECT_NEAR(position.GetOrd3(), 50.0, 0.002);
  for (const auto& sight : ODM::GetSights(points[0]))
    EXPECT_NEAR(sight->GetMeasData().GetVAngle(), M_PI_2 + std::atan(2 / std::hypot(10, 10)), 1e-5);
  ODM::DbGenericResultRefC record = site.job->FindGenericResult("ObscuredTgt");
  ASSERT_TRUE(record.IsInDB());
  ODM::DbVariantC length, name;
  ASSERT_TRUE(record->GetField("Rod1Length", length) && record->GetField("Rod1PtName", name));
  EXPECT_DOUBLE_EQ(length.GetReal(), 2.0);
  EXPECT_EQ(name.GetString(), StringC(L"1"));
}

TEST(ObscuredTarget, OnlyTheHiddenPointHasCodeAndAnnotation) {
  SiteC site;
  site.s.Do("file codes.txt code CORNER kind=3");
  site.s.Do("file codes.txt   attribute Height default=1.0");
  site.s.Do("fill codes.txt");
  site.s.Start(15042);
  site.s.Answer(5305, 2);
  site.s.Do("tick 1");
  site.s.Do("choose 2 \"Page 1\"");
  site.s.F(3);
  site.s.Do("choose 11 \"Attribute 1\"");
  site.s.F(1);
  site.s.Do("tick 4");  // the reflector points stay
  site.s.Do("type 7 \"2.0\"");
  site.s.Do("type 8 \"0.8\"");
  site.s.F(1);
  const auto wall = ABL::LinesAreasManagerC::Instance()->OpenLine(site.job, L"Wall 1", L"WALL");
  for (int point = 0; point < 3; ++point) {  // the second one is offered the code of the first
    if (point == 2) {
      site.s.Tab(1);
      site.s.Do("choose \"Code\" \"CORNER\"");
      site.s.Do("type 127 \"3\"");
    }
    site.Measure("R1");
    site.Measure("R2");
    if (point == 2) site.s.Do("type \"Point id\" \"6\"");  // the second one again
    site.s.Tab(1);
    if (point == 0) {
      site.s.Do("choose 11 \"CORNER\"");
      site.s.Do("type 1 \"under the roof\"");
    }
    site.s.Do(point < 2 ? "type \"Height\" \"3\"" : "see \"Height\" \"3\"");  // as it is stored
    site.s.F(5);
  }
  site.s.Answer(65, GUI::FK4);
  site.s.Back();
  site.s.Finish();
  std::string coded, annotated;
  for (const auto& point : site.Measured()) {
    const std::string id = point->GetPointId().ToUtf8() + ' ';
    StringC text;
    ODM::DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(0, text);
    for (const auto& code : point->GetCodeInstances().Select())
      coded += id + code->GetCodeDescriptor()->GetName().ToUtf8() + ' ';
    if (!text.IsEmpty()) annotated += id;
  }
  EXPECT_EQ(coded, "3 CORNER 6 CORNER ");
  EXPECT_EQ(annotated, "3 ");
  EXPECT_TRUE(ABL::LinesAreasManagerC::GetFirstCorner(wall).IsNull());  // it has another code
}

TEST(ObscuredTarget, MeasuredAgainItKeepsTheValuesThatNoPageHasShown) {
  SiteC site;
  site.s.Do("file codes.txt code MANHOLE kind=3");
  site.s.Do("file codes.txt   attribute Depth default=1.0");
  site.s.Do("fill codes.txt");
  site.StartWithRod();
  for (const bool again : {false, true}) {
    site.Measure("R1");
    site.Measure("R2");
    site.s.Do("type \"Point id\" \"MH1\"");
    if (!again) {
      site.s.Tab(1);
      site.s.Do("choose 11 \"MANHOLE\"");
      site.s.Do("type \"Depth\" \"3\"");
    }
    site.s.F(5);
  }
  site.s.Answer(65, GUI::FK4);
  site.s.Back();
  site.s.Finish();
  const auto codes = QVB::ReadCodes(site.Measured().at(0));
  ASSERT_EQ(codes.size(), 1u);
  EXPECT_EQ(codes[0].attributes.at(0).value.GetReal(), 3);
}

TEST(ObscuredTarget, BackTakesOneReflectorAtATime) {
  SiteC site;
  site.StartWithRod();
  site.Measure("R1");
  site.s.Back();  // R1 again
  TPI::InstrumentSetupC setup;
  setup.Get();
  const SDI::PositionC station = setup.GetStationPosition();
  SDI::PositionC flat = station;
  flat.SetCoordinates({station.GetOrd1(), station.GetOrd2(), SDI::NO_HEIGHT});
  setup.SetStationPosition(flat);
  setup.Activate();
  site.Measure("R1");  // there is no tip without heights
  site.s.Answer(5313, 2);
  setup.SetStationPosition(station);
  setup.Activate();
  EXPECT_TRUE(site.Measured().empty());
  site.Measure("R1");
  site.Measure("R1");  // the same reflector: refused, nothing stored
  site.s.Answer(5312, 2);
  EXPECT_EQ(site.Measured().size(), 1u);
  site.Measure("R2");
  site.s.F(5);  // stored; the next hidden point begins
  EXPECT_EQ(site.Measured().size(), 1u);
  site.s.Back();
  site.s.Finish();
  EXPECT_EQ(site.Measured().size(), 1u);
}
}
