#include <gtest/gtest.h>
#include "records/Gnss.h"
#include "records/Media.h"
#include "records/Tps.h"
#include "records/Version.h"
#include "records/Visit.h"

using namespace SDI;

TEST(Position, DimensionFollowsSystemAndHeight) {
  struct {
    int system;
    double plan, height;
    int dimension;
  } cases[] = {{0, 1, 1, 0},   {1, 1, 1, 3},   {2, 1, 1, 3}, {3, 1, NO_HEIGHT, 2}, {3, 1, -50, 3},
               {3, NAN, 5, 1}, {3, 1, NAN, 2}, {4, 0, 5, 1}, {4, 0, NO_HEIGHT, 0}};
  EXPECT_EQ(PositionC().GetNumOfDimensions(), 0);
  for (const auto& c : cases) {
    PositionC p;
    p.GetCRS() = CrsC(c.system, 1, 2);
    p.SetCoordinates({c.plan, c.plan, c.height});
    EXPECT_EQ(p.GetNumOfDimensions(), c.dimension) << c.system << ' ' << c.plan << ' ' << c.height;
  }
}

TEST(Position, ClassMasks) {
  const std::pair<int, unsigned> masks[] = {{15, 2},  {20, 4},   {25, 8},   {30, 16}, {35, 32},
                                            {40, 64}, {45, 128}, {50, 256}, {0, 0}};
  for (auto [c, mask] : masks) EXPECT_EQ(PositionC::ClassToMask(c), mask) << c;
}

TEST(Position, QualityNeedsItsParts) {
  QualityC q;
  double v = -1;
  q.SetCovariance({9, 0, 0, 16, 0, 144}, QualityC::QV_First | QualityC::QV_Second);
  q.SetScale(2);
  EXPECT_TRUE(q.GetCQ(2, v));
  EXPECT_DOUBLE_EQ(v, 10);
  EXPECT_FALSE(q.GetCQ(3, v) || q.GetCQ(1, v) || q.GetSigma(3, v) || q.GetCQ(0, v));
  q.SetCovariance(q.GetCovariance(), 7);
  EXPECT_TRUE(q.GetCQ(3, v));
  EXPECT_DOUBLE_EQ(v, 26);
}

TEST(Tps, SettersLeaveValidityAlone) {
  TPSMeasDataC m;
  EXPECT_EQ(Describe(m), Describe(TPSMeasDataC()));
  m.SetValidFlags(TPSMeasDataC::V_HzAngle);
  m.SetSlopeDist(12.5);
  EXPECT_TRUE(m.IsHorizontalAngleValid());
  EXPECT_FALSE(m.IsSlopeDistValid());
  EXPECT_NE(Describe(m), Describe(TPSMeasDataC()));
}

TEST(Tps, AzimuthAcrossTheSeam) {
  constexpr double pi = std::numbers::pi;
  const std::tuple<int, double, double> cases[] = {{1, 0.5, 0.5},           {2, pi + 0.5, 0.5}, {2, 0.5, pi + 0.5},
                                                   {1, -0.5, 2 * pi - 0.5}, {1, -1e-20, 0},     {1, 2 * pi, 0}};
  for (auto [face, hz, azimuth] : cases) {
    TPSMeasDataC m;
    m.SetFaceKind(face);
    m.SetHzAngle(hz);
    EXPECT_NEAR(m.GetAzimuth(), azimuth, 1e-12) << face << ' ' << hz;
  }
}

TEST(Gnss, AbsentUntilSet) {
  GPSMeasDataC g;
  GPSMeasDataC::DopsT dops;
  double height;
  unsigned available = 9, used = 9;
  uint8_t a, u;
  uint16_t id;
  uint32_t record;
  EXPECT_FALSE(g.GetDOPs(dops) || g.GetAntennaHeight(height) || g.GetSatInfo(available, used) || g.HasEpochCount() ||
               g.GetReference(0, id, record));
  EXPECT_FALSE(g.GetRtkInfo() || g.IsNetworkRtk());
  g.SetSatInfo(GPSMeasDataC::GPS, 9, 7);
  g.SetSatInfo(GPSMeasDataC::Galileo, 5, 4);
  EXPECT_TRUE(g.GetSatInfo(available, used));
  EXPECT_EQ(available, 14u);
  EXPECT_EQ(used, 11u);
  EXPECT_FALSE(g.GetSatInfo(GPSMeasDataC::GLONASS, a, u));
  g.SetReference(0, 12, 345);
  EXPECT_TRUE(g.GetReference(0, id, record));
  EXPECT_EQ(record, 345u);
}

TEST(Version, TextAndOrder) {
  EXPECT_EQ(VersionC(8, 0, 1234).GetText(0), StringC(L"8.00"));
  EXPECT_EQ(VersionC(8, 0, 1234).GetText(6), StringC(L"8.00.1234"));
  EXPECT_EQ(VersionC(8, 1, 2).GetNumber(), 0x08010002u);
  EXPECT_LT(VersionC(7, 99, 9999), VersionC(8));
}
