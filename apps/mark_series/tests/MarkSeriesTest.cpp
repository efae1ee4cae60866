#include "job/Filters.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "stakeout/MKS_Target.h"
#include "stakeout/ScriptStake.h"

#include <gtest/gtest.h>

using namespace MKS;

namespace {
SDI::PositionC At(double n, double e, double h) {
  auto p = SDI::PositionC::InGrid(n, e, h);
  p.SetCoordinateClass(SDI::PositionC::CC_Control);
  return p;
}

// A wall north of the station from W1 to W2, and a ceiling above it. The real ones lie 5 cm behind, 10 cm higher.
class MarkSeriesTest : public testing::Test, protected SIM::SiteC {
 protected:
  MarkSeriesTest()
      : SiteC("marks", {"wall 980 2020.05 1030 2020.05 40 54.1", "tri 980 1980 54.1 1030 1980 54.1 1030 2021 54.1",
                        "tri 980 1980 54.1 1030 2021 54.1 980 2021 54.1"}) {
    Design(L"W1", 2020, 1000, 50);
    Design(L"W2", 2020, 1010, 50);
    Design(L"A", 2020, 1004, 52);
    Design(L"B", 2019.98, 1008, 51);
    Design(L"C", 2020, 999.5, 53);  // straight ahead: hit at the first try
  }
  void Design(const wchar_t* id, double n, double e, double h) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = At(n, e, h);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    writing.Commit();
  }
  void Run(std::initializer_list<const char*> lines) {
    for (const char* line : lines) s.Do(line);
  }
  std::vector<SDI::PositionC> Stored() {
    ODM::DbPointResRolenameFilterC role("staked");
    ODM::DbPointResultFilterListC filter{&role};
    ODM::DbPointResultIteratorC it;
    ODM::DbPointResultExtentC(*job).Select(it, &filter);
    std::vector<SDI::PositionC> found;
    for (bool more = it.First(); more; more = it.Next())
      found.push_back(it.GetCurrent()->GetTechnicalPoint()->GetPosition());
    return found;
  }
};
}

TEST(Target, FollowsTheRealSurface) {
  VerticalPlaneC wall;
  EXPECT_FALSE(wall.Create(At(5, 5, 1), At(5, 5, 9)));
  ASSERT_TRUE(wall.Create(At(0, 0, 10), At(30, 40, 10)));  // 50 m, towards 3 north 4 east
  const auto place = wall.Project(At(30, 40, 0));
  EXPECT_NEAR(place.station, 50, 1e-9);
  EXPECT_NEAR(wall.Project(At(-4, 3, 0)).offset, 5, 1e-9);            // to the right of the line
  TargetS target{SM_PlaneVertical, &wall, At(6 + 0.8, 8 - 0.6, 12)};  // 10 m along, 1 m to the left
  EXPECT_TRUE(target.GetAim({}) == At(6, 8, 12));
  const SDI::PositionC aim = target.GetAim(At(3 - 0.4, 4 + 0.3, 11));  // the wall stands half a metre to the right
  EXPECT_NEAR(aim.GetOrd1(), 6 - 0.4, 1e-9);
  EXPECT_NEAR(aim.GetOrd2(), 8 + 0.3, 1e-9);
  EXPECT_NEAR(target.GetDistance(At(3 - 0.4, 4 + 0.3, 12)), 5, 1e-9);

  target.method = SM_PlaneHorizontal;
  target.latestHeight = 14;
  EXPECT_EQ(target.GetAim({}).GetOrd3(), 14);
  EXPECT_EQ(target.GetAim(At(1, 1, 15)).GetOrd3(), 15);
  EXPECT_NEAR(target.GetDistance(At(6.8, 7.4, 99)), 0, 1e-9);

  target.method = SM_PlaneVertical;
  target.design = At(6, 8, SDI::NO_HEIGHT);
  EXPECT_NEAR(target.GetDistance(At(3, 4, 12)), 5, 1e-9) << "at any height";
}

TEST_F(MarkSeriesTest, OneLapOverTheChosenPointsOfAWall) {
  s.Start(15038);
  Run({"choose 1 \"On a wall\"", "shf1", "tick 1", "tick 2", "tick 4", "f1", "f1"});
  const auto isDrawn = [this](double from, double to) {
    return std::ranges::any_of(GSV::ScriptMapC(s).Items(GSV::GSV_Plan), [=](const GSV::SceneItemS& item) {
      return item.points.size() == 2 && item.points[0].GetEasting() == from && item.points[1].GetEasting() == to;
    });
  };
  Run({"choose 2 \"A\"", "choose 1 \"W1\""});
  EXPECT_TRUE(isDrawn(1000, 1004)) << "to the one that the other line shows";
  Run({"choose 1 \"A\"", "f1"});
  s.Answer(GUI::MessageDialogC::MBR_Ok);  // twice the same point makes no wall
  Run({"choose 1 \"W1\"", "choose 2 \"W2\""});
  EXPECT_TRUE(isDrawn(1000, 1010));
  EXPECT_EQ(std::ranges::count(GSV::ScriptMapC(s).Items(GSV::GSV_Plan), GSV::SYM_Flag, &GSV::SceneItemS::symbol), 2);
  Run({"f1", "map tap C", "map tap A", "map tap B", "f1"});
  EXPECT_TRUE(std::ranges::any_of(GSV::ScriptMapC(s).Items(GSV::GSV_Plan), [](const GSV::SceneItemS& item) {
    return item.points.size() == 3;
  })) << "the map marks them";
  s.F(4);
  s.Advance(60);
  const auto stored = Stored();
  ASSERT_EQ(stored.size(), 3u) << s.Dump();
  const double expected[][2] = {{999.5, 53}, {1004, 52}, {1008, 51}};
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_NEAR(stored[i].GetOrd1(), 2020.05, 0.001);
    EXPECT_NEAR(stored[i].GetOrd2(), expected[i][0], 0.005);
    EXPECT_NEAR(stored[i].GetOrd3(), expected[i][1], 0.005);
  }
  Run({"shf1", "tab 6", "tick \"Measure in two faces\"", "f1"});
  Run({"sim speed 1", "f4", "advance 3", "back", "advance 1", "expect key f4 \"All points\"", "sim speed 0"});
  s.F(4);
  s.Advance(60);
  EXPECT_EQ(Stored().size(), 6u) << s.Dump();
  EXPECT_TRUE(TPI::Sensor()->IsLaserPointerOn());
  s.Quit();
  EXPECT_FALSE(TPI::Sensor()->IsLaserPointerOn());
  s.Finish();
}

TEST_F(MarkSeriesTest, CeilingAndAStopInThePause) {
  Design(L"D", 2005, 1002, 54);
  Design(L"E", 2004, 1003, 54);
  Design(L"SKY", 1900, 1000, 60);  // nothing hangs there
  s.Start(15038);
  Run({"choose 1 \"On a ceiling or a floor\"", "shf1", "tick 1", "type \"Time to wait [s]\" \"5.9\"", "tick 4", "f1",
       "f1", "map tap D", "map tap E", "map tap SKY", "f1"});
  s.F(4);
  s.Advance(3);  // the first one is hit, and has five seconds
  EXPECT_EQ(s.Infos().back(), L"Mark the point: it goes on in 5 s.");
  s.Tab(1);
  EXPECT_NEAR(STO::ScriptStakeC(s).Controller().GetStakeCalculator()->GetResults().GetDeltaHt(), 0, 0.001)
      << "also the picture knows that the ceiling is higher";
  s.Tab(0);
  EXPECT_EQ(STO::ScriptStakeC(s).Controller().GetStakeModel()->GetStakePtId(), L"D");
  s.F(4);
  s.Advance(30);
  EXPECT_TRUE(Stored().empty());
  Run({"stake select E"});
  s.F(5);
  s.Advance(3);
  ASSERT_EQ(Stored().size(), 1u) << s.Dump();
  EXPECT_NEAR(std::hypot(Stored()[0].GetOrd1() - 2004, Stored()[0].GetOrd2() - 1003), 0, 0.005);
  EXPECT_NEAR(Stored()[0].GetOrd3(), 54.1, 0.001);
  EXPECT_TRUE(TPI::Sensor()->IsLaserPointerOn()) << "the spot is still to be marked";

  Run({"stake select SKY"});
  s.F(5);
  s.Advance(10);
  EXPECT_NE(s.Messages().back().text.str().find(L"SKY"), std::wstring::npos);
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(Stored().size(), 1u);
}
