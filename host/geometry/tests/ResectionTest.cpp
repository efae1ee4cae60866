#include <gtest/gtest.h>

#include <random>

#include "geometry/Mat.h"

namespace {
using namespace MAT;
using SDI::PositionC, SDI::TPSMeasDataC;
constexpr double PI = std::numbers::pi;

struct StationS {  // an instrument at a place, with a circle that is turned, and everything that the computations fill
  double north = 1000, east = 2000, height = 50, turn = 1.234;
  std::mt19937 random{7};
  double noise = 0;
  std::vector<TPSMeasDataC> observations;
  std::vector<PositionC> control;
  PositionC station = PositionC::InGrid(0, 0), second = PositionC::InGrid(0, 0);
  SDI::TPSSetupDataC setup, setup2, old;
  std::vector<ResidualT> direction = std::vector<ResidualT>(10), distance = direction, heights = direction;
  std::vector<double> east1, east2, north1, north2;
  double scale = 1;

  StationS() { old.SetHzOrientationCorr(0.5); }
  void Sight(double n, double e, double h, unsigned valid = 31, double measuredScale = 1) {
    std::normal_distribution<double> normal;
    const double s = std::hypot(n - north, e - east) / measuredScale, hz = std::atan2(e - east, n - north) - turn;
    TPSMeasDataC m;
    m.SetValidFlags(valid);
    m.SetHzAngle(std::fmod(hz + noise * normal(random) * std::hypot(4.7e-6, 0.001 / s) + 4 * PI, 2 * PI));
    m.SetHorizontalDist(s + noise * normal(random) * std::hypot(0.001 + 1.5e-6 * s, 0.001));
    m.SetHeightDiff(h - height + noise * normal(random) * std::hypot(0.001, s * 4.7e-6));
    m.SetVAngle(PI / 2);
    observations.push_back(m);
    control.push_back(PositionC::InGrid(n, e, h));
  }
  ResultT Solve(unsigned mask = 3, unsigned robust = 0, double acceptance = 0.01) {
    return CalcFreeStation(station, second, setup, setup2, direction, distance, east1, east2, north1, north2, scale,
                           observations, control, uint16_t(observations.size()), {}, old, acceptance, mask, robust);
  }
  double Miss() const { return std::hypot(station.GetOrd1() - north, station.GetOrd2() - east); }
};

TEST(FreeStation, IsExactWithoutNoise) {
  for (unsigned robust : {0u, 1u}) {
    StationS s;
    for (int i = 0; i < 12; ++i)
      s.Sight(1000 + 80 * std::cos(i), 2000 + (40 + i) * std::sin(i), 52, i % 3 == 1 ? 1 : i % 3 == 2 ? 8 : 9);
    ASSERT_EQ(s.Solve(3, robust), MAT_OneSolution);
    EXPECT_LT(s.Miss(), 1e-6);
    EXPECT_NEAR(s.setup.GetHzOrientationCorr(), 0.5 + 1.234, 1e-8);  // on top of the old orientation
    EXPECT_EQ(s.direction.size(), 12u);                              // more targets than the tables had entries
    EXPECT_EQ(s.station.GetQuality().GetValidFlags(), 3u);
    EXPECT_TRUE(std::all_of(s.direction.begin(), s.direction.end(),
                            [](const ResidualT& r) { return r.flag == 0 && std::abs(r.value) < 1e-8; }));
    EXPECT_EQ(s.scale, 1);
  }
  StationS s;
  for (auto [n, e] : {std::pair(1050, 2000), {990, 2070}, {980, 1950}}) s.Sight(n, e, 52, 31, 1.0004);
  ASSERT_EQ(s.Solve(7), MAT_OneSolution);
  EXPECT_NEAR(s.scale, 1.0004, 1e-9);
  EXPECT_LT(s.Miss(), 1e-6);

  StationS onLine;  // on the line of two full targets, and three directions alone
  onLine.Sight(1000, 2050, 50), onLine.Sight(1000, 1930, 50);
  EXPECT_EQ(onLine.Solve(), MAT_OneSolution);
  EXPECT_LT(onLine.Miss(), 1e-6);
  StationS directions;
  directions.Sight(1100, 2010, 50, 1), directions.Sight(950, 2080, 50, 1), directions.Sight(970, 1920, 50, 1);
  EXPECT_EQ(directions.Solve(), MAT_OneSolution);
  EXPECT_LT(directions.Miss(), 1e-6);
}

TEST(FreeStation, SaysWhatTheDataDoNotDetermine) {
  StationS few;
  few.Sight(1050, 2000, 50);
  EXPECT_EQ(few.Solve(), MAT_TooFewData);
  StationS unturned;
  unturned.Sight(1050, 2000, 50, 8), unturned.Sight(950, 2050, 50, 8), unturned.Sight(980, 1950, 50, 8);
  EXPECT_EQ(unturned.Solve(), MAT_Singular);
  StationS danger;  // station and targets on one circle
  for (double a : {0.3, 1.5, 4.0}) danger.Sight(1050 + 50 * std::cos(a), 2000 + 50 * std::sin(a), 50, 1);
  EXPECT_EQ(danger.Solve(), MAT_Singular);

  StationS two;  // distance and direction to A, direction to B
  two.north = 940, two.east = 1120;
  two.Sight(1000, 1000, 50, 9), two.Sight(1000, 1100, 50, 1);
  ASSERT_EQ(two.Solve(), MAT_TwoSolutions);
  const bool firstIsTrue = two.Miss() < 1e-6;
  const PositionC &mirror = firstIsTrue ? two.second : two.station, &place = firstIsTrue ? two.station : two.second;
  EXPECT_NEAR(place.GetOrd1(), 940, 1e-6);
  EXPECT_NEAR(place.GetOrd2(), 1120, 1e-6);
  EXPECT_NEAR(mirror.GetOrd1(), 880, 1e-6);
  EXPECT_NEAR(mirror.GetOrd2(), 1060, 1e-6);

  StationS turn;  // the orientation alone, from one target
  turn.Sight(1050, 2020, 50, 9);
  turn.station = PositionC::InGrid(1000, 2000, 3);
  ASSERT_EQ(turn.Solve(2), MAT_OneSolution);
  EXPECT_NEAR(turn.setup.GetHzOrientationCorr(), 1.734, 1e-9);
  EXPECT_TRUE(turn.station == PositionC::InGrid(1000, 2000, 3));
}

// Random layouts at 20 to 200 m
TEST(FreeStation, KnowsItsAccuracyAndMarksTheTargetThatMoved) {
  std::mt19937 random(42);
  std::uniform_real_distribution<double> unit;
  int within = 0, rightlyMarked = 0, layouts = 300;
  for (int run = 0; run < layouts; ++run) {
    StationS s;
    s.noise = 1;
    s.random.seed(unsigned(run));
    for (int i = 0; i < 4; ++i) {
      const double azimuth = (i + 0.8 * unit(random)) * PI / 2, reach = 20 + 180 * unit(random);
      s.Sight(1000 + reach * std::cos(azimuth), 2000 + reach * std::sin(azimuth), 50);
    }
    ASSERT_EQ(s.Solve(), MAT_OneSolution);
    double cq;
    s.station.GetQuality().GetCQ(2, cq);
    within += s.Miss() < 2.5 * cq;

    const int moved = run % 4;
    const double where = 2 * PI * unit(random);
    const PositionC& point = s.control[moved];
    s.control[moved] =
        PositionC::InGrid(point.GetOrd1() + 0.05 * std::cos(where), point.GetOrd2() + 0.05 * std::sin(where), 50);
    ASSERT_EQ(s.Solve(), MAT_OneSolution);
    bool right = true;
    for (int i = 0; i < 4; ++i)
      right &= (s.direction[i].flag == 1) == (i == moved) && s.distance[i].flag == s.direction[i].flag;
    rightlyMarked += right;
  }
  EXPECT_GE(within, 0.95 * layouts);
  EXPECT_GE(rightlyMarked, 0.99 * layouts);
}

// One of ten control points is a metre off: the others decide.
TEST(FreeStation, RobustWeightsKeepTheStationWithTheGoodTargets) {
  const auto miss = [](unsigned robust, double noise) {
    StationS s;
    s.noise = noise;
    for (int i = 0; i < 10; ++i)
      s.Sight(1000 + (40 + 7 * i) * std::cos(2.1 * i), 2000 + (40 + 7 * i) * std::sin(2.1 * i), 50);
    s.control[3] = PositionC::InGrid(s.control[3].GetOrd1() + 0.8, s.control[3].GetOrd2() - 0.6, 50);
    EXPECT_EQ(s.Solve(3, robust), MAT_OneSolution);
    EXPECT_EQ(s.direction[3].flag, 1);
    return s.Miss();
  };
  for (double noise : {0.0, 1.0}) {
    EXPECT_GT(miss(0, noise), 0.03);
    EXPECT_LT(miss(1, noise), 0.003);
  }
}

// Measured under the name of a point that lies elsewhere: the others give the station, and it is marked.
TEST(FreeStation, IsFoundWithATargetThatWasTakenForAnotherOne) {
  std::mt19937 random(3);
  std::uniform_real_distribution<double> off(-200, 200);
  for (int run = 0; run < 100; ++run) {
    StationS s;
    s.Sight(1020, 1950, 50), s.Sight(1070, 2040, 50), s.Sight(940, 1990, 50);
    s.control[0] = PositionC::InGrid(1000 + off(random), 2000 + off(random), 50);
    ASSERT_EQ(s.Solve(3, 1, 0.05), MAT_OneSolution) << run;
    EXPECT_LT(s.Miss(), 0.001) << run;
  }
  StationS exchanged;  // the two would fit, far away, and the good one be marked
  exchanged.Sight(1020, 1950, 50), exchanged.Sight(1070, 2040, 50), exchanged.Sight(940, 1990, 50);
  std::swap(exchanged.control[0], exchanged.control[1]);
  EXPECT_NE(exchanged.Solve(3, 1, 0.05), MAT_OneSolution);
}

TEST(FreeStation, DistancesAloneGiveAPositionAndLeaveTheOrientation) {
  StationS s;
  for (auto [n, e] : {std::pair(1050, 2000), {950, 2050}, {980, 1950}}) s.Sight(n, e, 50, 8);
  s.setup.SetHzOrientationCorr(0.5);
  ASSERT_EQ(s.Solve(1), MAT_OneSolution);
  EXPECT_LT(s.Miss(), 1e-6);
  EXPECT_EQ(s.setup.GetHzOrientationCorr(), 0.5);
}

TEST(Helmert, AndHeights) {
  StationS s;
  for (auto [n, e, h] : {std::tuple(1050, 2000, 52), {990, 2070, 55}, {980, 1950, 49}, {1020, 1940, 51}})
    s.Sight(n, e, h);
  const auto helmert = [&](unsigned mask) {
    return CalcFreeStationHelmert(s.station, s.setup, s.direction, s.distance, s.heights, s.east1, s.north1, s.scale,
                                  s.observations, s.control, 4, s.old, mask, 1);
  };
  ASSERT_EQ(helmert(7), MAT_OneSolution);
  EXPECT_LT(s.Miss(), 1e-6);
  EXPECT_NEAR(s.setup.GetHzOrientationCorr(), 1.734, 1e-9);
  EXPECT_NEAR(s.scale, 1, 1e-9);

  s.control[2] = PositionC::InGrid(980.04, 1950, 49.05);
  ASSERT_EQ(helmert(3), MAT_OneSolution);
  EXPECT_EQ(s.distance[2].flag, 1);
  EXPECT_EQ(s.distance[0].flag + s.distance[1].flag + s.distance[3].flag, 0);
  const double north = s.station.GetOrd1();
  ASSERT_EQ(helmert(8), MAT_OneSolution);
  EXPECT_EQ(s.station.GetOrd1(), north);
  EXPECT_EQ(s.heights[2].flag, 1);

  s.control[2] = PositionC::InGrid(980, 1950, 49);
  ASSERT_EQ(TransferHeight(s.station, s.heights, s.observations, s.control, 4, {}, s.old, 0.01, 0), MAT_OneSolution);
  EXPECT_NEAR(s.station.GetOrd3(), 50, 1e-9);
  double sigma;
  EXPECT_TRUE(s.station.GetQuality().GetSigma(3, sigma));
  EXPECT_NEAR(sigma, 0.0005, 0.0001);  // a millimetre each
  EXPECT_EQ(TransferHeight(s.station, s.heights, s.observations, s.control, 0, {}, s.old, 0.01, 0), MAT_TooFewData);
}
}
