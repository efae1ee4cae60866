#include "TunnelTest.h"
#include "causeway/dtm/CWT_Surface.h"

namespace CWT {
namespace {
constexpr double PI = std::numbers::pi;
using PlaceT = std::array<double, 2>;

// A straight of 100 m from chainage 1000, then an arc of 150 m to the right
struct AxisS {
  double azimuth, radius, grade;  // gon; slope

  std::string Describe() const {
    std::ostringstream text;
    text << "job tunnel\nline CL at 1000 2000 azimuth " << azimuth << " station 1000\nstraight 100\narc 150 radius "
         << radius << "\nprofile 0 50 250 " << 50 + 250 * grade << "\nlayer Tube centreline CL lines (CL)\n";
    return text.str();
  }
  // In the plane across the axis, upright or at right angles to the slope
  GMP::Point3DC At(double chainage, double x, double y, bool isSquare) const {
    double along = chainage - 1000, direction = azimuth / 200 * PI, east = 1000, north = 2000;
    const double straight = std::min(along, 100.0), lean = isSquare ? std::atan(grade) : 0;
    east += straight * std::sin(direction), north += straight * std::cos(direction);
    if (along > 100) {
      const double end = direction + (along - 100) / radius;
      east += radius * (std::cos(direction) - std::cos(end)), north += radius * (std::sin(end) - std::sin(direction));
      direction = end;
    }
    const double back = y * std::sin(lean);
    return {east + x * std::cos(direction) - back * std::sin(direction),
            north - x * std::sin(direction) - back * std::cos(direction), 50 + grade * along + y * std::cos(lean)};
  }
};

struct PointS {
  PlaceT place, nearest;
  double offset;
};
struct ProfileS {
  const char *clockwise, *back;
  std::vector<PointS> points;
};
const ProfileS PROFILES[] = {
    {"-4 1.5 arc 4 1.5 radius 4 arc -4 1.5 radius 4",
     "4 1.5 arc -4 1.5 radius -4 arc 4 1.5 radius -4",
     {{{3, 5.5}, {2.4, 4.7}, 1}, {{-1.8, -0.9}, {-2.4, -1.7}, -1}, {{4.25, 1.5}, {4, 1.5}, 0.25}}},
    {"-4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1",
     "-4 -1 line 4 -1 line 4 2 arc -4 2 radius -4 line -4 -1",
     {{{0, 5.9}, {0, 6}, -0.1},
      {{4.2, 0}, {4, 0}, 0.2},
      {{-3.9, 2}, {-4, 2}, -0.1},
      {{4.3, -1.4}, {4, -1}, 0.5},
      {{0, -0.8}, {0, -1}, -0.2}}},
    {"-4 -1 line -4 2 line 0 5 line 4 2 line 4 -1 line -4 -1",
     "-4 -1 line 4 -1 line 4 2 line 0 5 line -4 2 line -4 -1",
     {{{3, 5}, {1.92, 3.56}, 1.8},
      {{-5, 5}, {-3.2, 2.6}, 3},
      {{0, 5.7}, {0, 5}, 0.7},
      {{0.3, 4.4}, {0.48, 4.64}, -0.3}}}};
}

TEST_F(TunnelTest, PointsAgainstProfiles) {
  int number = 0;
  for (const AxisS& axis : {AxisS{0, 300, 0}, AxisS{137, -90, 0.2}}) {
    for (const ProfileS& profile : PROFILES) {
      for (const char* way : {profile.clockwise, profile.back}) {
        New(("Tube" + std::to_string(++number)).c_str());
        Fill(axis.Describe() + "section 1000 of Tube " + way + "\nsection 1250 of Tube " + way + "\n");
        TunnelBusinessC business;
        ASSERT_TRUE(Load(business));
        for (const bool isSquare : {false, true}) {
          CW::RoadBusinessConfig config;
          using TunnelT = CW::RoadBusinessConfig::TunnelCfg;
          config.Tunnel.ProfileDefinition = isSquare ? TunnelT::TP_Perpendicular : TunnelT::TP_Vertical;
          ASSERT_TRUE(business.SetConfig(config));
          for (const double chainage : {1040.0, 1170.0}) {
            for (const PointS& point : profile.points) {
              SCOPED_TRACE(testing::Message() << way << " grade " << axis.grade << " square " << isSquare << " at "
                                              << chainage << ": " << point.place[0] << " " << point.place[1]);
              const auto* values =
                  business.CalculateProjection(axis.At(chainage, point.place[0], point.place[1], isSquare));
              ASSERT_TRUE(values);
              EXPECT_NEAR(values->GetChainage(CW::MVI_ActSta).GetValue().GetDbl(), chainage, 1e-4);
              EXPECT_NEAR(values->GetDouble(CW::MVI_ActProfileDiff).GetDbl(), point.offset, 1e-4);
              if (isSquare) {
                EXPECT_NEAR(values->GetDouble(CW::MVI_ActHgtCtlPerp).GetDbl(), 50 + axis.grade * (chainage - 1000),
                            1e-4);
                EXPECT_NEAR(values->GetDouble(CW::MVI_ActSqrVosPntCtl).GetDbl(), point.place[1], 1e-4);
              }
              const GMP::Point3DC nearest = axis.At(chainage, point.nearest[0], point.nearest[1], isSquare);
              double distance = 9;
              nearest.GetClosestDistance(values->GetPt3D(CW::MVI_ProfilePoint3D), distance, GMP::GeometryC::e3D);
              EXPECT_LT(distance, 1e-4);
            }
          }
        }
      }
    }
  }
}

// Outside of a corner of the axis the way from the corner counts. It goes round a square, and the slope ends at 50
TEST_F(TunnelTest, BesideACorner) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 0\nstraight 100\nturn 100\nstraight 100\nturn 100\nstraight 100\n"
      "turn 100\nstraight 100\nprofile 0 50 50 70 350 70 400 50\nlayer Tube centreline CL lines (CL)\n"
      "section 0 of Tube -3 0 line -3 6 line 3 6 line 3 0 line -3 0\n"
      "section 400 of Tube -3 0 line -3 6 line 3 6 line 3 0 line -3 0\n");
  const GMP::Point3DC atTheStart(-3, -0.875, 54), besideTheWall(-3, 100.875, 74), aboveTheCrown(0, 48.9, 76);
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  EXPECT_NEAR(Measure(business, atTheStart), 0.125, 1e-6);
  EXPECT_NEAR(Measure(business, besideTheWall), 0.125, 1e-6);
  CW::RoadBusinessConfig config;
  config.Tunnel.ProfileDefinition = CW::RoadBusinessConfig::TunnelCfg::TP_Perpendicular;
  ASSERT_TRUE(business.SetConfig(config));
  EXPECT_NEAR(Measure(business, besideTheWall), 0.125, 1e-6);
  EXPECT_NEAR(Measure(business, aboveTheCrown), 0.1, 1e-6);
}

// A ramp winds 3 m down with each turn and is 2.6 m high: 1 cm above the ceiling of the second one
TEST_F(TunnelTest, ARampBelowItself) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 100 station 0\narc 60 radius 10\narc 60 radius 10\narc 60 radius 10\n"
      "profile 0 50 180 41.405634\nlayer Tube centreline CL lines (CL)\n"
      "section 0 of Tube -2 0 line -2 2.6 line 2 2.6 line 2 0 line -2 0\n"
      "section 180 of Tube -2 0 line -2 2.6 line 2 2.6 line 2 0 line -2 0\n");
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  EXPECT_NEAR(Measure(business, {0, -19, 48.11}), 0.01, 1e-3);
}

// What the task and the settings move: points, and the surface with them
TEST_F(TunnelTest, Shifts) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nprofile 0 50 200 70\n"
      "layer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n"
      "section 1200 of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n"
      "super Tube 1000 slope 0.05 pivot 0 0\n");
  UseCrossSlopes();
  const TunnelStageT<InspectMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  const double turn = std::atan(0.05);  // the right side rises
  // A place of the turned profile that has moved by 0.3 to the right, by the pendulum and 0.2 up, and out by 0.1
  const auto at = [&](double chainage, double x, double y) {
    return GMP::Point3DC(x * std::cos(turn) - y * std::sin(turn) + 0.3 + 0.05 * 1.6, chainage - 1000,
                         50 + 0.1 * (chainage - 1000) + x * std::sin(turn) + y * std::cos(turn) + 0.2);
  };
  CW::ObjectWizardModelC& task = *stage.task;
  task.SetApplyShiftHoriz(true), task.SetShiftHoriz(CW::SHIFT_Constant), task.SetShiftBeginHoriz(0.3);
  task.SetChainageBeginHoriz(RCL::ChainageC(1020)), task.SetChainageEndHoriz(RCL::ChainageC(1200));
  task.SetBeforeAfterHoriz(CW::OUT_Zero);
  task.SetApplyShiftVert(true), task.SetShiftVert(CW::SHIFT_Constant), task.SetShiftBeginVert(0.2);
  task.SetChainageBeginVert(RCL::ChainageC(1000)), task.SetChainageEndVert(RCL::ChainageC(1200));
  stage.settings->SetItemVal(TunnelConfigModelC::MI_ApplyPendularShift, true);
  stage.settings->SetItemVal(TunnelConfigModelC::MI_PendularLength, 1.6);
  stage.task->SetApplyShiftTunnel(true), stage.task->SetShiftTunnelMethod(TSHIFT_Linear);
  stage.task->SetShiftEndTunnel(0.2), stage.task->SetChainageBeginTunnel(RCL::ChainageC(1050));
  stage.task->SetChainageEndTunnel(RCL::ChainageC(1150));
  EXPECT_NEAR(stage.Measure(at(1100, 4.35, 0)), 0.25, 1e-6);
  EXPECT_NEAR(stage.Measure(at(1100, 0, 6)), -0.1, 1e-6);  // the crown has moved with the corners
  EXPECT_NEAR(stage.Measure(at(1100, 4.4, -1.5)), std::hypot(0.3, 0.4), 1e-6);
  EXPECT_NEAR(stage.Measure(at(1040, 0, 6.1)), 0.1, 1e-6);                         // before the tunnel shift
  EXPECT_NEAR(stage.Measure(at(1180, 0, 6.1)), -0.1, 1e-6);                        // behind it the last value holds
  EXPECT_NEAR(stage.Measure(at(1010, 4.1, 0)), 0.1 + 0.3 * std::cos(turn), 1e-6);  // before the horizontal one

  SurfaceC surface(*stage.method, stage.GetLayer(), 0.005);
  ASSERT_TRUE(surface.Build(0, 200, nullptr));
  EXPECT_FALSE(surface.HasGaps());
  GMP::TriangleC triangle({}, {}, {});
  double largest = 0;
  for (int i = 0; surface.GetTerrain()->GetTriangle(i, triangle) == 0; i += 7) {
    const GMP::Point3DC &a = triangle.GetPoint(0), &b = triangle.GetPoint(2);
    const double offset = std::abs(stage.Measure(
        {std::midpoint(a.GetX(), b.GetX()), std::midpoint(a.GetY(), b.GetY()), std::midpoint(a.GetZ(), b.GetZ())}));
    largest = std::isnan(offset) ? 9 : std::max(largest, offset);
  }
  EXPECT_LT(largest, 0.005);
}

// The answer depends on the point alone, whatever was asked before, and by whom
TEST_F(TunnelTest, PointsInAnyOrder) {
  const std::string design =
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nprofile 0 50 200 50\n"
      "layer Tube centreline CL lines (CL)\nlayer Duct centreline CL lines (CL)\n"
      "section 1000 of Tube -4 -1 line -4 5 line 4 5 line 4 -1 line -4 -1\n"
      "section 1200 of Tube -4 -1 line -4 5 line 4 5 line 4 -1 line -4 -1\n"
      "section 1000 of Duct -1 0 line -1 1 line 1 1 line 1 0 line -1 0\n"
      "section 1200 of Duct -1 0 line -1 1 line 1 1 line 1 0 line -1 0\n"
      "super Tube 1000 slope 0 pivot 0 0\nsuper Tube 1200 slope 0.1 pivot 0 0\n";
  Fill(design);
  UseCrossSlopes();
  TunnelBusinessC tube, duct;
  ASSERT_TRUE(Load(tube) && Load(duct, L"Duct"));
  EXPECT_EQ(tube.LoadLayers().at(0).ChainageMax, 1200);
  const double turn = std::atan(0.05);  // half way
  const GMP::Point3DC early(0, 0, 49.1), late(4 * std::cos(turn), 100, 50 + 4 * std::sin(turn));
  for (int i = 0; i < 2; ++i) {
    EXPECT_NEAR(Measure(tube, early), -0.1, 1e-6);
    EXPECT_NEAR(Measure(tube, late), 0, 1e-6);
    EXPECT_NEAR(Measure(duct, {0, 30, 51.2}), 0.2, 1e-6);
  }

  // A revised design under the same names counts from the next point on
  Clear();
  Fill(std::string(design).replace(design.find("Tube -4 -1"), 10, "Tube -5 -1"));
  EXPECT_NEAR(Measure(tube, {-4.2, 0, 50}), -3.8 / std::sqrt(37), 1e-6);
  const auto curve = tube.CalculateCrossSection(RCL::ChainageC(1000));
  ASSERT_TRUE(curve);
  EXPECT_NEAR(curve->GetFromPoint()->GetX(), -5, 1e-9);
  EXPECT_NEAR(curve->GetFromPoint()->GetZ(), 49, 1e-9);
}

// After an equation the same chainages come again; they are other places
TEST_F(TunnelTest, ChainagesThatComeAgain) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nequation back 1100 ahead 1050\n"
      "profile 0 50 200 50\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1150 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1200 of Tube -6 0 line -6 4 line 6 4 line 6 0 line -6 0\n");
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  EXPECT_NEAR(Measure(business, {5.1, 175, 51}), 0.1, 1e-6) << "half way between the last two profiles";
  for (const double along : {60.0, 110.0}) {
    const auto* values = business.CalculateProjection({4.1, along, 51});
    EXPECT_NEAR(values->GetDouble(CW::MVI_ActProfileDiff).GetDbl(), 0.1, 1e-6);
    EXPECT_NEAR(values->GetChainage(CW::MVI_ActSta).GetValue().GetDbl(), 1060, 1e-6);
  }
  const auto result = business.CreateDtm(nullptr, 0, 0);
  EXPECT_EQ(result.Status, TunnelBusinessC::DTM_Made);
  EXPECT_FALSE(result.HasGaps);

  New("Restart");
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nequation back 1100 ahead 0\n"
      "profile 0 50 200 50\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 100 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n");
  ASSERT_TRUE(Load(business));
  EXPECT_EQ(business.CreateDtm(nullptr, 1080, 40).Chainage, 1080);
  EXPECT_EQ(business.CreateDtm(nullptr, 0, 1100).Chainage, 1000) << "all chainages";
  EXPECT_EQ(business.CreateDtm(nullptr, 30, 1100).Chainage, 30) << "from there to the end";

  New("Jump");
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 200\nequation back 1100 ahead 1500\n"
      "profile 0 50 200 50\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1200 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n");
  ASSERT_TRUE(Load(business));
  EXPECT_EQ(business.CreateDtm(nullptr, 1300, 1600).Chainage, 1500) << "no place has the first one";
}

// Where there is no answer nothing looks like one, and nothing is left of the point before
TEST_F(TunnelTest, PointsWithoutAnAnswer) {
  TunnelBusinessC business;
  EXPECT_TRUE(business.LoadLayers().empty());
  EXPECT_FALSE(business.CalculateProjection({0, 0, 0}));
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 100\ngap 20\nstraight 100\nprofile 0 50 220 50\n"
      "layer Tube centreline CL lines (CL)\n"
      "section 1020 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1150 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1160 of Tube -4 0 line 4 4 line 4 0 line -4 0\n");
  ASSERT_TRUE(Load(business));
  for (const double along : {10.0, 110.0, 152.0, 300.0}) {  // before the first profile, in a gap, between unlike ones
    EXPECT_NEAR(Measure(business, {4.1, 50, 51}), 0.1, 1e-6);
    const auto* values = business.CalculateProjection({4.1, along, 51});
    ASSERT_TRUE(values);
    EXPECT_FALSE(values->GetDouble(CW::MVI_ActProfileDiff).IsValid()) << along;
    EXPECT_TRUE(values->GetPt3D(CW::MVI_ProfilePoint).IsEmpty() && values->GetPt3D(CW::MVI_ProfilePoint3D).IsEmpty());
  }
  EXPECT_FALSE(business.CalculateCrossSection(RCL::ChainageC(1010)));
}
}
