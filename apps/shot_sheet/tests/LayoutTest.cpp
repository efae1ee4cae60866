#include <gtest/gtest.h>

#include "base/Zeta.h"
#include "geometry/WHK_Grid3D.h"
#include "geometry/WHK_Line2D.h"

namespace WHK {
namespace {
LayoutRowT Row(std::string_view text) { return LayoutRowT(text, {.joinRuns = true, .minFields = LAYOUT_FIELDS}); }
GMP::Point3DC At(const LayoutI& layout, const StakeNumberS& number, double along = 0, double across = 0) {
  GMP::Point3DC place;
  EXPECT_TRUE(layout.GetPosition(number, along, across, place)) << number.point;
  return place;
}
void ExpectPlace(const GMP::Point3DC& place, double east, double north) {
  EXPECT_NEAR(place.GetX(), east, 1e-6);
  EXPECT_NEAR(place.GetY(), north, 1e-6);
}
}

// East for 2500 m, a gap in the numbers, then south.
TEST(Line2D, HasGapsAndBends) {
  Line2D line;
  ASSERT_TRUE(line.AddWaypoint(Row("101,1000,5000,1000,1100,25,100,1,0"), {}));
  ASSERT_TRUE(line.AddWaypoint(Row("101;1101;7500;1000;1200;20;200;0.9996;0"), {}));
  ExpectPlace(At(line, {0, 101, 1050.5}), 6262.5, 1000);
  ExpectPlace(At(line, {0, 101, 1050}, 2, 3), 6252, 997);
  ExpectPlace(At(line, {0, 101, 1111}, 0, 1), 7499, 800);
  GMP::Point3DC place;
  for (const double point : {999.5, 1100.5, 1200.5}) EXPECT_FALSE(line.GetPosition({0, 101, point}, 0, 0, place));

  StakeNumberS number;
  double across = 0, along = 0;
  ASSERT_TRUE(line.Project({6250, 1003}, number, across));
  EXPECT_NEAR(number.point, 1050, 1e-9);
  EXPECT_NEAR(across, -3, 1e-9) << "north is left of a line to the east";
  ASSERT_TRUE(line.Project({4975, 1000}, number, across));
  EXPECT_NEAR(number.point, 999, 1e-9);
  EXPECT_FALSE(line.Project({7510, 1010}, number, across)) << "outside of the bend";

  // At the wrong end of the gap, 25 m off; and from outside of the bend.
  ASSERT_TRUE(line.GetWay({0, 101, 1100}, {7525, 1000}, {7500, 1000}, along, across));
  EXPECT_NEAR(along, -25, 1e-9);
  ASSERT_TRUE(line.GetWay({0, 101, 1101}, {7510, 1010}, {7500, 1000}, along, across));
  EXPECT_NEAR(along, 10 / 0.9996, 1e-9);
  EXPECT_NEAR(across, 10 / 0.9996, 1e-9) << "west is right of a line to the south";
}

TEST(Grid3D, MayBeOblique) {
  Grid3D grid;
  ASSERT_TRUE(grid.SetGrid(GK_Receiver, Row("1,101,0,0,0,50,100,200,1"), {}));
  EXPECT_FALSE(grid.IsComplete());
  ASSERT_TRUE(grid.SetGrid(GK_Source, Row("10,5001,1000,2000,20,50,90,200,0.9996"), {}));
  ExpectPlace(At(grid, {GK_Receiver, 3, 104}), 400, 150);

  // Worked by hand: 2.5 intervals along 20 gon, then 3 across along 90 gon.
  const StakeNumberS stake{GK_Source, 13, 5003.5};
  const double gon = ZETA::PI / 200, east = 1000 + 125 * std::sin(20 * gon) + 600 * std::sin(90 * gon),
               north = 2000 + 125 * std::cos(20 * gon) + 600 * std::cos(90 * gon);
  ExpectPlace(At(grid, stake), east, north);
  StakeNumberS found{GK_Source};
  double along = 0, across = 0;
  ASSERT_TRUE(grid.Project({east, north}, found, across));
  EXPECT_NEAR(found.line, 13, 1e-9);
  EXPECT_NEAR(found.point, 5003.5, 1e-9);
  const GMP::Point3DC aside(east - 5 * std::sin(90 * gon), north - 5 * std::cos(90 * gon));
  ASSERT_TRUE(grid.GetWay(stake, aside, {east, north}, along, across));
  EXPECT_NEAR(along, 0, 1e-9);
  EXPECT_NEAR(across, 5 / 0.9996, 1e-9);

  for (const char* row :
       {"1,1,0,0,0,0,100,200,1", "1,1,0,0,0,50,100,0,1", "1,1,0,0,50,50,250,200,1", "1,1,0,0,0,50,100,200"})
    EXPECT_FALSE(grid.SetGrid(GK_Receiver, Row(row), {})) << row;
}
}
