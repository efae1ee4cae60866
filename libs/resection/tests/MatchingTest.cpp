#include <gtest/gtest.h>

#include <random>

#include "resection/WZD_Matching.h"

namespace WZD {
namespace {
constexpr double NONE = std::numeric_limits<double>::quiet_NaN();
using PointsT = std::vector<PointC>;

// What an instrument at another place, turned and with some noise, sees of them.
PointsT See(const PointsT& points, double noise = 0.003, bool mirrored = false) {
  std::mt19937 generator(7);
  std::normal_distribution<double> error(0, noise);
  const double c = std::cos(2.1), s = std::sin(2.1);
  PointsT seen;
  for (const PointC& p : points) {
    const double x = mirrored ? -p.x : p.x;
    seen.push_back({c * x - s * p.y - 700 + error(generator), s * x + c * p.y + 90 + error(generator),
                    p.z - 12 + error(generator)});
  }
  return seen;
}
size_t CountRight(const std::vector<MatchC>& matches) {
  return size_t(std::count_if(matches.begin(), matches.end(), [](const MatchC& m) { return m.source == m.target; }));
}
}

TEST(Matching, FindsWhatIsCertainAndNothingElse) {
  const PointsT square{{0, 0, 5}, {20, 0, 5}, {20, 20, 5}, {0, 20, 5}};
  PointsT squareAndOne = square, level = {{0, 0, 5}, {31, 4, 5}, {12, 27, 5}}, flat = level;
  squareAndOne.push_back({33, 7, 5});
  for (PointC& p : flat) p.z = NONE;
  struct CaseS {
    const char* what;
    PointsT prisms, control;
    size_t found;
    bool mirrored = false;
  };
  const PointsT pair{{0, 0, 5}, {31, 4, 7}}, levelPair{{0, 0, 5}, {31, 4, 5.05}};
  const PointsT slope{{0, 0, 5}, {31, 4, 7}, {12, 27, 9}}, zeros{{0, 0, 0}, {31, 4, 0}, {12, 27, 0}, {50, 9, 8}};
  const PointsT pegs{slope[0], slope[1], {500, 0, 6}, {531, 4, 6}, {512, 27, 6}};
  const PointsT corner{{0, 0, 5}, {31, 4, 5}, {12, 27, 9}},
      floors{corner[0], corner[1], corner[2], {0, 0, 9}, {31, 4, 9}, {12, 27, 5}};
  const PointsT rows{{0, 0, 5}, {10, 0, 6}, {25, 0, 8}, {0, 90, 5}, {10, 90, 6}, {25, 90, 8}};
  const PointsT wall{{0, 0, 5.02}, {5, 0, 5.02}, {10, 0, 5}, {15, 0, 5}, {20, 0, 5.02}, {25, 0, 4.99}};
  for (const CaseS& c : {CaseS{"two at different heights", pair, pair, 2},
                         {"two within the tolerance in height", levelPair, levelPair, 0},
                         {"three at one height", level, level, 3},
                         {"control points without heights", level, flat, 3},
                         {"control points whose height 0 means none, beside one with a height", slope, zeros, 3},
                         {"marks above one another on two floors", corner, floors, 3},
                         {"two marks, and pegs at one height that fit in plan", slope, pegs, 2},
                         {"square", square, square, 0},
                         {"square with one point more", squareAndOne, squareAndOne, 5},
                         {"one of two equal rows", {rows[0], rows[1], rows[2]}, rows, 0},
                         {"a row along a wall, that fits turned round, too", {wall.begin(), wall.end() - 1}, wall, 0},
                         {"mirrored", squareAndOne, squareAndOne, 0, true},
                         {"a single prism", {pair[0]}, pair, 0}}) {
    SCOPED_TRACE(c.what);
    const auto matches = MatchingS{}.Find(See(c.prisms, 0.002, c.mirrored), c.control);
    ASSERT_TRUE(matches);
    EXPECT_EQ(matches->size(), c.found);
    EXPECT_EQ(CountRight(*matches), c.found);
  }
}

TEST(Matching, ManyPoints) {
  std::mt19937 generator(3);
  std::uniform_real_distribution<double> plan(0, 600), height(0, 10);
  PointsT control;
  for (int i = 0; i < 1000; ++i) control.push_back({plan(generator), plan(generator), height(generator)});
  PointsT prisms = See({control.begin(), control.begin() + 5});
  prisms.push_back({1, 2, 3});  // not known
  auto matches = MatchingS{}.Find(prisms, control);
  ASSERT_TRUE(matches);
  EXPECT_EQ(CountRight(*matches), 5u);
  EXPECT_EQ(matches->size(), 5u);

  for (PointC& p : prisms) p.x *= 1.0004, p.y *= 1.0004;  // a scale that nobody has told the instrument
  prisms.resize(3);
  EXPECT_EQ(CountRight(*MatchingS{.plan = 0.5}.Find(prisms, control)), 3u);

  MatchingS cancelled;
  int calls = 0;
  cancelled.onTarget = [&] { return ++calls < 10; };
  EXPECT_FALSE(cancelled.Find(prisms, control));
  EXPECT_EQ(calls, 10);
}

TEST(Matching, BySpatialLengths) {
  const PointsT control{{0, 0, 5}, {31, 4, 9}, {12, 27, -3}, {80, 80, 0}};
  MatchingS spatial{.spatial = true};
  PointsT tilted;  // no instrument of a tilted frame has its height differences
  for (const PointC& p : control) tilted.push_back({p.x, p.z, -p.y});
  EXPECT_EQ(CountRight(*spatial.Find({tilted.begin(), tilted.begin() + 3}, control)), 3u);
  EXPECT_TRUE(spatial.Find({tilted.begin(), tilted.begin() + 2}, control)->empty());
}
}
