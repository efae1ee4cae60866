#include <gtest/gtest.h>

#include "geometry/Mat.h"
#include "model/KRY_IntersectionCalc.h"

namespace {
using namespace KRY;

struct PlaceC {
  double north, east, height;
};

ObservationDataC Look(const PlaceC& from, const PlaceC& to, double error = 0) {
  constexpr float INSTRUMENT = 1.5f;
  ObservationDataC observation;
  observation.station = SDI::PositionC::InGrid(from.north, from.east, from.height);
  observation.instrumentHeight = INSTRUMENT;
  const double north = to.north - from.north, east = to.east - from.east;
  double hz = std::atan2(east, north) + error;
  MAT::AdjustAngle(hz);
  observation.measurement.SetHzAngle(hz);
  double slope, zenith;
  MAT::MeasuredDistance(std::hypot(north, east), to.height - from.height - double(INSTRUMENT), {}, slope, zenith);
  observation.measurement.SetVAngle(zenith);
  observation.measurement.SetValidFlags(3);
  return observation;
}

IntersectInfoC MakePoint(std::vector<ObservationDataC> observations) {
  IntersectInfoC point;
  point.observations = std::move(observations);
  return point;
}

void ExpectAt(const IntersectInfoC& point, const PlaceC& place) {
  EXPECT_TRUE(point.TestStatus(ST_Position | ST_Height));
  EXPECT_NEAR(point.position.GetOrd1(), place.north, 1e-6);
  EXPECT_NEAR(point.position.GetOrd2(), place.east, 1e-6);
  EXPECT_NEAR(point.position.GetOrd3(), place.height, 1e-6);
}

TEST(Intersection, FindsThePointInEveryDirection) {
  const PlaceC target{1000, 1000, 80};
  for (double turn = 0; turn < 2 * ZETA::PI; turn += ZETA::PI / 8) {
    const auto station = [&](double angle, double distance) -> PlaceC {
      return {1000 + distance * std::cos(turn + angle), 1000 + distance * std::sin(turn + angle), 50};
    };
    IntersectInfoC point = MakePoint({Look(station(0, 100), target), Look(station(1, 150), target)});
    EXPECT_TRUE(Calculate(point, {}).empty());
    ExpectAt(point, target);
    point.observations.push_back(Look(station(2.5, 60), target));
    EXPECT_TRUE(Calculate(point, {}).empty());
    ExpectAt(point, target);
    for (const auto& o : point.observations) {
      EXPECT_NEAR(o.result.hzResidual, 0, 1e-9);
      EXPECT_NEAR(o.result.vtResidual, 0, 1e-9);
    }
  }
}

// Turning the whole site must turn the result and change nothing else, also where bearings jump to zero.
TEST(Intersection, AdjustsErrorsTheSameInEveryDirection) {
  struct ResultC {
    double along, across, deviation, residual;
  };
  const auto adjust = [](double turn) {
    const double c = std::cos(turn), s = std::sin(turn);
    const auto place = [&](double along, double across) -> PlaceC {
      return {along * c - across * s, along * s + across * c, 0};
    };
    const PlaceC target = place(100, 0);
    IntersectInfoC point = MakePoint(
        {Look(place(0, 0), target, 1e-4), Look(place(10, 50), target, -1e-4), Look(place(0, -60), target, 1e-4)});
    Calculate(point, {});
    const double n = point.position.GetOrd1(), e = point.position.GetOrd2();
    double deviation = 0;
    EXPECT_TRUE(point.position.GetQuality().GetCQ(2, deviation));
    return ResultC{n * c + e * s, e * c - n * s, deviation, point.observations[0].result.hzResidual};
  };
  const ResultC expected = adjust(1);
  EXPECT_NEAR(expected.along, 100, 0.03);
  EXPECT_GT(expected.deviation, 0.001);
  EXPECT_LT(std::abs(expected.residual), 2e-4);
  for (const double turn : {0.0, 1e-5, -1e-5, 2.0, 4.0}) {
    const ResultC turned = adjust(turn);
    EXPECT_NEAR(turned.along, expected.along, 1e-5) << turn;
    EXPECT_NEAR(turned.across, expected.across, 1e-5) << turn;
    EXPECT_NEAR(turned.deviation, expected.deviation, 1e-5) << turn;
    EXPECT_NEAR(turned.residual, expected.residual, 1e-7) << turn;
  }
}

TEST(Intersection, ComputesNothingThatIsNotDetermined) {
  const PlaceC target{100, 0, 10}, a{0, 0, 0}, b{0, 80, 0}, beyond{-50, 0, 0};
  IntersectInfoC point = MakePoint({Look(a, target), Look(b, target)});
  Calculate(point, {});
  for (auto& observation : point.observations) observation.useHz = false;
  EXPECT_TRUE(Calculate(point, {}).empty());
  EXPECT_EQ(point.status, 0u) << "no height without a position";
  EXPECT_EQ(point.position.GetCoordinateClass(), SDI::PositionC::CC_Null);

  point = MakePoint({Look(a, target), Look(beyond, target), Look({-90, 0, 0}, target)});  // all on one line
  EXPECT_EQ(Calculate(point, {}), std::vector{NoticeT::NoPosition});
  EXPECT_EQ(point.status, 0u);

  point = MakePoint({Look(a, target), Look(b, target)});
  for (auto& observation : point.observations)
    observation.station.SetCoordinates({observation.station.GetOrd1(), observation.station.GetOrd2(), SDI::NO_HEIGHT});
  Calculate(point, {});
  EXPECT_EQ(point.status, uint32_t(ST_Position)) << "the stations have no height";
  EXPECT_EQ(point.position.GetCRS().GetHeightKind(), SDI::CrsC::HK_Undefined);
}

TEST(Intersection, GlancingRays) {
  const PlaceC target{100, 0, 0};
  ConfigDataC config;
  config.warningGlancing = true;
  IntersectInfoC point = MakePoint({Look({0, 0, 0}, target), Look({0, 20, 0}, target)});  // they meet at 12.6 gon
  EXPECT_EQ(Calculate(point, config), std::vector{NoticeT::Glancing});
  ExpectAt(point, target);
  point.observations.push_back(Look({0, -20, 0}, target));
  EXPECT_EQ(Calculate(point, config), std::vector{NoticeT::Glancing});
  ExpectAt(point, target);
  config.glancingAngle = 0;
  EXPECT_TRUE(Calculate(point, config).empty());
  ExpectAt(point, target);
}
}
