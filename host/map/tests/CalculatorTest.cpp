#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/TestHost.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"

namespace MAT {
constexpr double PI = std::numbers::pi;

struct CaseS {
  int mode;
  double length, cross;  // from (east 10, north 10) to (13, 14): 3 east, 4 north
};
class StakeCalculatorModes : public testing::TestWithParam<CaseS> {};

TEST_P(StakeCalculatorModes, GuidesAlongItsReference) {
  StakeCalculatorC c;
  c.SetStation({10, 0, 0});                     // south of the position
  c.SetOrientationPoint({20, 10, 0}, L"east");  // east of it
  ASSERT_TRUE(c.SetAlignment(GMP::LineC({0, 0, 0}, {1, 1, 0}), false));
  EXPECT_FALSE(c.SetAlignment(GMP::LineC()));
  c.SetOrientationMode(GetParam().mode);
  c.SetTarget({13, 14, 5}, true);
  c.SetCurrent({10, 10, 6}, true);
  c.Update();
  EXPECT_NEAR(c.GetResults().GetGoInOut(), GetParam().length, 1e-6);
  EXPECT_NEAR(c.GetResults().GetGoLeftRight(), GetParam().cross, 1e-6);
  EXPECT_DOUBLE_EQ(c.GetResults().GetDeltaHt(), -1);
  c.SetReverse(true);
  c.Update();
  EXPECT_NEAR(c.GetResults().GetGoInOut(), -GetParam().length, 1e-6);
}
const double R = std::numbers::sqrt2 / 2;
INSTANTIATE_TEST_SUITE_P(All, StakeCalculatorModes,
                         testing::Values(CaseS{0, 4, 3}, CaseS{1, -4, -3}, CaseS{2, 4, 3}, CaseS{3, 3, -4},
                                         CaseS{4, 7 * R, -R}, CaseS{5, 5, 0}));

TEST(StakeCalculator, MissingValuesStayMissing) {
  StakeCalculatorC c;
  c.SetPolar(true);
  c.SetTarget({13, 14, GMP::NaN()}, true);
  c.SetCurrent({10, 10, 6}, true);
  c.SetAlongAcross(10000.0, 2);
  c.SetHeightCheck(true, 0.02, -0.02);
  c.SetPositionCheck(1, 5, 5);
  c.Update();
  const StakeCalcResultC& r = c.GetResults();
  EXPECT_FALSE(r.HasDeltaHt() || r.HasDelta3D() || r.HasAlong() || r.HasGoInOut());
  EXPECT_DOUBLE_EQ(r.GetAcross(), 2);
  EXPECT_DOUBLE_EQ(r.GetGoDistance(), 5);
  EXPECT_NEAR(r.GetTurnLeftRight(), std::atan2(3, 4), 1e-12);
  EXPECT_EQ(c.CheckPosition(), StakeCalculatorC::CV_Within);  // equal to its limit
  EXPECT_EQ(c.CheckHeight(), StakeCalculatorC::CV_Unchecked);
  c.SetCurrent({}, false);
  c.Update();
  EXPECT_FALSE(c.GetResults().HasDelta2D());
}

TEST(StakeCalculator, ABenchmarkHasCutAndFill) {
  StakeCalculatorC c;
  c.SetTarget({GMP::NaN(), GMP::NaN(), 5}, true);
  c.SetCurrent({10, 10, 6}, true);
  c.Update();
  EXPECT_DOUBLE_EQ(c.GetResults().GetDeltaHt(), -1);
  EXPECT_FALSE(c.GetResults().HasDelta2D() || c.GetResults().HasGoInOut());
  GMP::Point3DC target;
  EXPECT_FALSE(c.GetTarget(target)) << "nobody knows where it lies";
}

TEST(StakeCalculator, ResultsMayBeCorrectedInsideTheNotice) {
  StakeCalculatorC c;
  int calculated = 0;
  OBS::ObserverC observer([&](int event, int) {
    if (event != StakeCalculatorC::NC_Calculated) return;
    ++calculated;
    StakeCalcResultC mine = c.GetResults();
    mine.SetDeltaHt(0.5);
    c.SetResults(mine);
    c.Update();
  });
  observer.Attach(c.GetSubject());
  c.SetTarget({13, 14, 5}, true);
  c.SetCurrent({10, 10, 6}, true);
  c.Update();
  c.Update();
  EXPECT_EQ(calculated, 1);
  EXPECT_EQ(c.GetResults().GetDeltaHt(), 0.5);
}

TEST(StakeCalculator, SunIsInTheSouthAtNoon) {
  BSS::TestHostC host;
  auto grid = std::make_shared<CVT::CoordSystemDefC>();
  grid->name = L"Test";
  grid->kind = CVT::CoordSystemDefC::CST_Classic;
  grid->ellipsoid = CVT::EllipsoidC{L"WGS84", 6378137.0, 1 / 298.257223563};
  grid->projection = CVT::ProjectionC{L"TM", 1, {0, 0, 0.16, 0.82, 0, 1}};  // 9.167 degrees east, 46.98 north
  CVT::SetActiveDefinition(grid);
  const double day = 60311;  // 2 January 2024: the sun is 4 minutes late, and 36.7 early for the longitude
  const auto sunAt = [&](double hour) {
    BSS::ClockC::Instance().SetManual(day + hour / 24);
    StakeCalculatorC c;
    c.SetOrientationMode(StakeCalculatorC::OM_Sun);
    c.SetTarget({0, 100, 0}, true);
    c.SetCurrent({0, 0, 0}, true);
    c.Update();
    return std::remainder(c.GetReferenceAzimuth(), 2 * PI) * 180 / PI;
  };
  EXPECT_NEAR(std::abs(sunAt(11.455)), 180, 0.5);
  EXPECT_NEAR(sunAt(15.455), -127.07, 0.5);  // four hours later, shortly before it sets in the south-west
  CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>());
}

TEST(StakeCalculator, BullsEyeComesAndGoesWithTheDistance) {
  BSS::TestHostC host;
  for (const bool offered : {true, false}) {
    GSV::GeospatialViewCtrlC map;
    map.AddView(GSV::GSV_Navigation);
    if (offered) map.AddView(GSV::GSV_BullsEye);
    StakeCalculatorC& c = *map.GetNavigationViewManager()->GetStakeCalculator();
    c.SetBullsEye(true);
    c.SetTarget({0, 0, 0}, true);
    double closest = 1e9;
    for (const auto& [distance, near] :
         {std::pair(0.55, false), std::pair(0.45, true), std::pair(0.55, true), std::pair(0.65, false)}) {
      c.SetCurrent({distance, 0, 0}, true);
      c.Update();
      EXPECT_EQ(map.GetViewType(), near && offered ? GSV::GSV_BullsEye : GSV::GSV_Navigation) << distance;
      closest = std::min(closest, map.GetScene().GetViewport(map.GetViewType()).metresPerPixel);
    }
    EXPECT_LT(closest, 0.8 / (0.36 * 480) + 1e-9);
    c.SetCurrent({0.1, 0, 0}, true);
    for (const bool on : {true, false}) {  // also when it is switched off beside the point
      c.SetBullsEye(on);
      c.Update();
      EXPECT_EQ(map.GetViewType(), on && offered ? GSV::GSV_BullsEye : GSV::GSV_Navigation);
      EXPECT_EQ(map.GetScene().GetViewport(map.GetViewType()).metresPerPixel < closest, on);
    }
  }
}

// A rover scatters by a centimetre while its pole stands still.
TEST(StakeCalculator, ThePictureKeepsItsScaleWhileThePositionScatters) {
  BSS::TestHostC host;
  GSV::GeospatialViewCtrlC map;
  map.AddView(GSV::GSV_BullsEye);
  StakeCalculatorC& c = *map.GetNavigationViewManager()->GetStakeCalculator();
  c.SetTarget({0, 0, 0}, true);
  const auto scaleAt = [&](double distance) {
    c.SetCurrent({distance, 0, 0}, true);
    c.Update();
    return map.GetScene().GetViewport(GSV::GSV_BullsEye).metresPerPixel;
  };
  const double scale = scaleAt(0.11);
  for (const double distance : {0.095, 0.105, 0.087, 0.11}) EXPECT_EQ(scaleAt(distance), scale) << distance;
  EXPECT_LT(scaleAt(0.06), scale);
  EXPECT_EQ(scaleAt(0.095), scale / 2);
  map.OnZoom(2, 400, 240);
  EXPECT_EQ(scaleAt(0.095), scale / 4);
  map.ZoomAll();
  EXPECT_EQ(scaleAt(0.095), scale / 2);
}

// A checked pile, or a prism that is watched: nobody walks there.
TEST(StakeCalculator, MillimetresThatAnAppShowsFillTheCircle) {
  BSS::TestHostC host;
  GSV::GeospatialViewCtrlC map;
  map.AddView(GSV::GSV_Navigation);
  StakeCalcResultC shown;
  shown.SetDeltaLength(-0.01);
  shown.SetDeltaCross(0.003);
  map.GetNavigationViewManager()->GetStakeCalculator()->SetResults(shown);
  EXPECT_LT(map.GetScene().GetViewport(GSV::GSV_Navigation).metresPerPixel, 0.001);
}
}
