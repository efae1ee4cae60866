#include <gtest/gtest.h>

#include "geometry/Mat.h"

namespace {
using namespace MAT;
using SDI::PositionC, SDI::TPSMeasDataC;
constexpr double PI = std::numbers::pi, GON = PI / 200;

PositionC HeightOnly(double height) {
  PositionC p;
  p.GetCRS() = SDI::CrsC(4, 1, 2);
  p.SetCoordinates({0, 0, height});
  return p;
}

TEST(Angles, AreBroughtIntoTheirRange) {
  struct CaseS {
    double in, lower, upper, out;
  };
  for (const CaseS& c : {CaseS{-1e-17, 0, 2 * PI, 0},
                         {2 * PI, 0, 2 * PI, 0},
                         {7, 0, 2 * PI, 7 - 2 * PI},
                         {-4, -PI, PI, 2 * PI - 4},
                         {2 * PI - 1e-9, 0, 2 * PI - 1e-7, 0}}) {
    double angle = c.in;
    EXPECT_TRUE(AdjustAngle(angle, c.lower, c.upper));
    EXPECT_NEAR(angle, c.out, 1e-15) << c.in;
  }
  double angle = 1e9;
  EXPECT_TRUE(AdjustAngle(angle));
  EXPECT_NEAR(std::sin(angle), std::sin(1e9), 1e-6);
  angle = GMP::NaN();
  EXPECT_FALSE(AdjustAngle(angle));
  angle = 3;
  EXPECT_FALSE(AdjustAngle(angle, 1, 1));
  EXPECT_EQ(angle, 3);
  EXPECT_DOUBLE_EQ(SwitchMathSurveyAngle(PI), 1.5 * PI);
  EXPECT_NEAR(AngleDifference(2 * PI - 0.1, 0.2), 0.3, 1e-15);
  EXPECT_EQ(AngleDifference(0, PI), PI);
  EXPECT_EQ(AngleDifference(PI, 0), PI);
  EXPECT_TRUE(AngleAtPoint(PositionC::InGrid(10, 0), PositionC::InGrid(0, 0), PositionC::InGrid(-5, -1e-12), angle));
  EXPECT_NEAR(angle, PI, 1e-12);
  EXPECT_FALSE(AngleAtPoint(PositionC::InGrid(0, 0), PositionC::InGrid(0, 0), PositionC::InGrid(5, 5), angle));
}

TEST(Polar, InverseGivesTheMeasurementBack) {
  for (double azimuth : {0.0, 0.001, 100 * GON, 399.9999 * GON})
    for (double height : {SDI::NO_HEIGHT, 37.5})
      for (bool face2 : {false, true}) {
        const PositionC station = PositionC::InGrid(5300000, 500000, height == SDI::NO_HEIGHT ? height : 20);
        const PositionC target =
            PositionC::InGrid(5300000 + 200 * std::cos(azimuth), 500000 + 200 * std::sin(azimuth), height);
        TPSMeasDataC m;
        EXPECT_EQ(Inverse(m, station, target, 0.3, 1.6, 2.0),
                  height == SDI::NO_HEIGHT ? MAT_2DSolution : MAT_3DSolution);
        EXPECT_NEAR(std::abs(AngleDifference(azimuth, m.GetHzAngle())), 0, 1e-9);
        EXPECT_NEAR(m.GetHorizontalDist(), 200, 1e-6);
        EXPECT_EQ(m.GetValidFlags(), height == SDI::NO_HEIGHT ? 9u : 31u);
        if (height != SDI::NO_HEIGHT) {
          EXPECT_NEAR(m.GetSlopeDist() * std::cos(m.GetVAngle()), 17.5 + 2.0 - 1.6, 1e-9);
        }
        if (face2) {
          m.SetHzAngle(m.GetHzAngle() + PI);
          m.SetVAngle(2 * PI - m.GetVAngle());
          m.SetFaceKind(TPSMeasDataC::FK_Face2);
        }
        PositionC back;
        back.SetCoordinateClass(35);
        EXPECT_EQ(PolarPoint(back, station, m, 0, 1.6), height == SDI::NO_HEIGHT ? MAT_2DSolution : MAT_3DSolution);
        EXPECT_NEAR(back.GetOrd1(), target.GetOrd1(), 1e-6);
        EXPECT_NEAR(back.GetOrd2(), target.GetOrd2(), 1e-6);
        EXPECT_NEAR(back.GetOrd3(), target.GetOrd3(), 1e-6);
        EXPECT_EQ(back.GetCoordinateClass(), 35);
      }
}

TEST(Polar, CodesThatAppsBranchOn) {
  double azimuth, zenith, slope, horizontal, height;
  const auto inverse = [&](const PositionC& a, const PositionC& b) {
    return Inverse(azimuth, zenith, slope, horizontal, height, a, b);
  };
  EXPECT_EQ(inverse(PositionC::InGrid(1, 2, 5), PositionC::InGrid(1, 2, 9)), MAT_SamePoint);
  EXPECT_EQ(height, 4);
  EXPECT_EQ(horizontal, 0);
  EXPECT_EQ(zenith, 0);
  EXPECT_EQ(inverse(PositionC::InGrid(1, 2, 5), HeightOnly(3)), MAT_1DSolution);
  EXPECT_EQ(height, -2);
  EXPECT_EQ(inverse(PositionC::InGrid(1, 2, 5), PositionC()), MAT_NoSolution);

  PositionC out;
  TPSMeasDataC m;
  EXPECT_EQ(PolarPoint(out, PositionC::InGrid(0, 0), m, 0, 0), MAT_NoSolution);
  EXPECT_EQ(PolarPoint(out, HeightOnly(1), 5, 0), MAT_1DSolution);
  EXPECT_EQ(PolarPoint(out, PositionC::InGrid(0, 0, 3), GMP::NaN(), 0), MAT_BadInput);
  EXPECT_EQ(PolarPoint(out, PositionC::InGrid(0, 0, 3), 10, PI / 2, true, 2), MAT_3DSolution);
  EXPECT_EQ(out.GetOrd3(), 5);
  EXPECT_EQ(PointByBearing(out, PositionC::InGrid(0, 0, 3), PI / 2, 10, true), MAT_3DSolution);
  EXPECT_NEAR(out.GetOrd2(), -10, 1e-12);

  EXPECT_EQ(PointByTwoDistances(out, PositionC::InGrid(0, 0, 1), PositionC::InGrid(8, 0, 3), 5, 5, 0), MAT_Ok);
  EXPECT_NEAR(out.GetOrd2(), 3, 1e-12);  // right of the way to the north
  EXPECT_EQ(out.GetOrd3(), 2);
  EXPECT_EQ(PointByTwoDistances(out, PositionC::InGrid(0, 0), PositionC::InGrid(10.0005, 0), 5, 5, 1), MAT_Ok);
  EXPECT_EQ(PointByTwoDistances(out, PositionC::InGrid(0, 0), PositionC::InGrid(10.01, 0), 5, 5, 1), MAT_NoSolution);
  EXPECT_EQ(PointByTwoDistances(out, PositionC::InGrid(0, 0), PositionC::InGrid(0, 0), 5, 5, 1), MAT_SamePoint);

  out = PositionC::InGrid(0, 0, 77);
  EXPECT_EQ(IntersectRays(out, PositionC::InGrid(0, 0), PositionC::InGrid(0, 10), 50 * GON, 350 * GON), MAT_Ok);
  EXPECT_NEAR(out.GetOrd1(), 5, 1e-9);
  EXPECT_NEAR(out.GetOrd2(), 5, 1e-9);
  EXPECT_EQ(out.GetOrd3(), 77);
  EXPECT_EQ(IntersectRays(out, PositionC::InGrid(0, 0), PositionC::InGrid(0, 10), 50 * GON, 150 * GON),
            MAT_NoSolution);  // behind the second station
  EXPECT_EQ(IntersectRays(out, PositionC::InGrid(0, 0), PositionC::InGrid(0, 10), 0, 1e-7), MAT_NoSolution);
}

TEST(Distances, AreReducedAsTheSimulatedInstrumentMakesThem) {
  SDI::TPSCorrectionDataC correction;
  correction.SetRefractionCoefficient(0.13);
  constexpr double radius = 6378137, k = 0.13;
  for (double distance : {20.0, 3000.0})
    for (double height : {-0.3, 0.0, 0.4}) {
      const double dh = height * distance, v = dh - (1 - k) / (2 * radius) * distance * distance,
                   flat = distance / (1 - (1 - k / 2) / radius * v);
      double d, h;
      ReduceDistance(std::hypot(v, flat), std::atan2(flat, v), correction, d, h);
      EXPECT_NEAR(d, distance, 1e-5);
      EXPECT_NEAR(h, dh, 1e-5);
    }
  EXPECT_NEAR(HeightDifference(300, PI / 2, 1.6, 2.0, correction), -0.4 + 0.87 * 300 * 300 / 2 / radius, 1e-9);
  correction.SetPpmProjection(-400);
  correction.SetPpmHeight(-80);
  correction.SetPpmIndividual(10);
  double d, h, slope, zenith;
  ReduceDistance(1000, PI / 2, correction, d, h);
  EXPECT_NEAR(d, 1000 - 0.47, 1e-6);
  MeasuredDistance(d, h, correction, slope, zenith);
  EXPECT_NEAR(slope, 1000, 1e-6);
  EXPECT_NEAR(zenith, PI / 2, 1e-9);
}

TEST(Faces, MeanAndOffsets) {
  const auto reading = [](double hz, double v, double slope, int face) {
    TPSMeasDataC m;
    m.SetValidFlags(7);
    m.SetHzAngle(face == 2 ? std::fmod(hz + PI, 2 * PI) : hz), m.SetVAngle(face == 2 ? 2 * PI - v : v),
        m.SetSlopeDist(slope), m.SetFaceKind(face);
    return m;
  };
  TPSMeasDataC mean;
  int checks = 0;
  ASSERT_TRUE(TwoFaceMean(reading(2 * PI - 1e-4, 1.5, 50, 1), reading(3e-4, 1.502, 50.004, 2), mean, checks, PI / 400,
                          PI / 400, 0.01));
  EXPECT_NEAR(mean.GetHzAngle(), 1e-4, 1e-7);
  EXPECT_NEAR(mean.GetVAngle(), 1.501, 1e-7);
  EXPECT_NEAR(mean.GetSlopeDist(), 50.002, 1e-12);
  EXPECT_EQ(mean.GetFaceKind(), TPSMeasDataC::FK_Mean);
  EXPECT_TRUE(TwoFaceMean(reading(1, 0.001, 50, 1), reading(1.5, 0.001, 50, 2), mean, checks, PI / 400, PI / 400,
                          0.01));  // near the zenith
  EXPECT_FALSE(TwoFaceMean(reading(1, 1.5, 50, 1), reading(1.1, 1.5, 50, 2), mean, checks, PI / 400, PI / 400, 0.01));
  EXPECT_EQ(checks, 1);
  EXPECT_TRUE(TwoFaceMean(reading(1, 1.5, 50, 1), reading(1.1, 1.5, 50, 2), mean, checks, PI / 400, PI / 400,
                          0.01));  // Hz left out
  EXPECT_FALSE(TwoFaceMean(reading(1, 1.5, 50, 1), reading(1, 1.5, 50.02, 2), mean, checks, PI / 400, PI / 400, 0.01));
  EXPECT_EQ(checks, 4);
  EXPECT_TRUE(TwoFaceMean(reading(1, 1.5, 50, 1), reading(1, 1.5, 50.02, 2), mean, checks, PI / 400, PI / 400,
                          0.01));  // the distance left out
  EXPECT_NEAR(mean.GetSlopeDist(), 50.01, 1e-12);
  EXPECT_FALSE(TwoFaceMean(reading(1, 1.5, 50, 1), reading(1, 1.5, 50, 1), mean, checks, PI / 400, PI / 400, 0.01));

  TPSMeasDataC pipe = reading(0, PI / 2, 9, 1), out;
  EXPECT_EQ(ReduceToCentre(out, pipe), MAT_NoSolution);
  pipe.SetValidFlags(7 | TPSMeasDataC::V_Offsets);
  pipe.SetOffsetLength(1), pipe.SetOffsetRight(10), pipe.SetOffsetUp(0);
  ASSERT_EQ(ReduceToCentre(out, pipe), MAT_Ok);
  EXPECT_NEAR(out.GetHzAngle(), PI / 4, 1e-12);
  EXPECT_NEAR(out.GetSlopeDist(), std::sqrt(200), 1e-12);
}

TEST(Matrices, InverseEigenvaluesAndMeans) {
  MatrixC m(2, 2), vectors(0, 0), values(0, 0);
  m(0, 0) = 2, m(0, 1) = m(1, 0) = -1, m(1, 1) = 2;
  EXPECT_NEAR((m * m.Inverse() - m / 2)(0, 0), 0, 1e-15);
  ASSERT_TRUE(m.CalcEigenvalueSym(vectors, values));
  EXPECT_NEAR(values(0, 0), 1, 1e-12);
  EXPECT_NEAR(values(1, 0), 3, 1e-12);
  EXPECT_NEAR(vectors(0, 0), std::sqrt(0.5), 1e-12);
  EXPECT_TRUE(GMP::IsNAN(MatrixC(2, 2).Inverse()(1, 1)));

  const double in[] = {10, 12, 14}, weights[] = {1, 2, 1};
  double residuals[3], mean, sdMean, sdSingle, min, max;
  EXPECT_EQ(WeightedMean(3, in, weights, residuals, mean, sdMean, sdSingle, min, max), MAT_Ok);
  EXPECT_EQ(mean, 12);
  EXPECT_EQ(residuals[0], -2);
  EXPECT_EQ(sdSingle, 2);
  EXPECT_EQ(sdMean, 1);
  EXPECT_EQ(WeightedMean(0, in, weights, nullptr, mean, sdMean, sdSingle, min, max), MAT_NoSolution);
  EXPECT_TRUE(GMP::IsNAN(mean));
}
}
