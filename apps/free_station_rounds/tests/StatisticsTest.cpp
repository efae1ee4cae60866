#include <gtest/gtest.h>

#include "run/FKB_Statistics.h"
#include "station/FKB_StationRecords.h"

namespace {
using namespace FKB;
constexpr double NONE = std::numeric_limits<double>::quiet_NaN(), SECOND = ZETA::PI / 648000;

std::vector<SetS> Sets(std::initializer_list<ValuesT> means) {
  std::vector<SetS> sets;
  for (const ValuesT& mean : means) sets.push_back({.number = int(sets.size()) + 1, .mean = mean});
  return sets;
}
const ChecksS checks{{3 * SECOND, 3 * SECOND, 0.002}};

TEST(Statistics, MeansCrossNorthAndLeaveMissingDistancesAlone) {
  auto sets = Sets({{0.01, 1.5, 100}, {2 * ZETA::PI - 0.03, 1.6, NONE}});
  const TargetStatisticsT result = Evaluate(sets, checks);
  EXPECT_NEAR(result[V_Hz].mean, 2 * ZETA::PI - 0.01, 1e-12);
  EXPECT_NEAR(result[V_Hz].sigma, 0.04 / std::sqrt(2), 1e-12);
  EXPECT_NEAR(result[V_Vertical].mean, 1.55, 1e-12);
  EXPECT_DOUBLE_EQ(result[V_Dist].mean, 100);
  EXPECT_DOUBLE_EQ(result[V_Dist].sigma, 0.002) << "one value: the standard deviation that is known beforehand";
  EXPECT_EQ(result[V_Dist].test, TE_None);
}

// 3.84 is the limit for one degree of freedom: s = 1.9596 sigma.
TEST(Statistics, TheTestFailsFromItsLimitOn) {
  for (const auto& [factor, test] : {std::pair{1.95, TE_Succeeded}, std::pair{1.97, TE_Failed}}) {
    const double half = factor * 0.002 / std::sqrt(2);  // two values that far from their mean
    auto sets = Sets({{1, 1.5, 100 - half}, {1, 1.5, 100 + half}});
    EXPECT_EQ(Evaluate(sets, checks)[V_Dist].test, test) << factor;
  }
}

TEST(Statistics, ASetThatDoesNotFitIsMarkedOrLeftOut) {
  const auto make = [] {
    return Sets({{1, 1.5, 100.000}, {1 + 60 * SECOND, 1.5, 100.001}, {1, 1.5, 99.999}, {1 + SECOND, 1.5, 100.0}});
  };
  auto sets = make();
  TargetStatisticsT result = Evaluate(sets, checks);
  EXPECT_EQ(result[V_Hz].test, TE_Failed);
  EXPECT_TRUE(sets[1].isOutlier[V_Hz] && sets[1].isUsed);
  EXPECT_FALSE(sets[0].isOutlier[V_Hz] || sets[2].isOutlier[V_Hz] || sets[3].isOutlier[V_Hz]);

  ChecksS disabling = checks;
  disabling.disablesOutliers = true;
  sets = make();
  result = Evaluate(sets, disabling);
  EXPECT_FALSE(sets[1].isUsed);
  EXPECT_EQ(result[V_Hz].test, TE_Succeeded);
  EXPECT_NEAR(result[V_Hz].mean, 1 + SECOND / 3, 1e-12);
  EXPECT_NEAR(result[V_Dist].mean, 299.999 / 3, 1e-9) << "it no longer counts for the distance either";
  disabling.isOn = false;
  EXPECT_NEAR(Evaluate(sets, disabling)[V_Hz].mean, 1 + SECOND / 3, 1e-12) << "nothing switches it on again";
  EXPECT_TRUE(sets[1].isOutlier[V_Hz]) << "the job tells why it is out";
}

// A level sight of 100 m to the north-east, 1 mgon across and 2 mm along: 1.57 mm and 2 mm, turned by 50 gon.
TEST(Statistics, QualityOfAPolarPoint) {
  SDI::TPSMeasDataC sight;
  sight.SetHzAngle(ZETA::PI / 4);
  sight.SetVAngle(ZETA::PI / 2);
  sight.SetSlopeDist(100);
  const double gon = ZETA::PI / 200;
  const SDI::QualityC quality = GetPolarQuality(sight, {0.001 * gon, 0.002 * gon, 0.002}, 3);
  double north = 0, height = 0;
  ASSERT_TRUE(quality.GetSigma(1, north) && quality.GetSigma(3, height));
  EXPECT_NEAR(north, std::sqrt((0.00157080 * 0.00157080 + 0.002 * 0.002) / 2), 1e-7);
  EXPECT_NEAR(height, 0.00314159, 1e-7);
}
}
