#include "TunnelTest.h"
#include "causeway/task/CWT_TunnelObjectWizardModel.h"
#include "causeway/tunnel/CWT_TunnelSetout.h"

namespace CWT {
namespace {
constexpr double c_pi = std::numbers::pi;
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
    double along = chainage - 1000, direction = azimuth / 200 * c_pi, east = 1000, north = 2000;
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
const ProfileS c_profiles[] = {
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
    for (const ProfileS& profile : c_profiles) {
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
}
