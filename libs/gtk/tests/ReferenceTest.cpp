#include <gtest/gtest.h>

#include <random>

#include "gtk/reference/GTK_ReferenceGeometry.h"

using namespace GTK;
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC;

namespace {
constexpr double PI = std::numbers::pi;

// A chain of straights and arcs, joined at angles of up to a quarter turn; it winds its way north.
Ptr<GtkReference2DC> RandomLine(unsigned seed) {
  std::mt19937 random(seed);
  const auto between = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(random); };
  auto line = MakePtr<GtkReference2DC>();
  Point3DC from(1000, 2000, 10);
  for (int i = 0; i < 12; ++i) {
    const double direction = PI / 2 + between(-0.7, 0.7), length = between(5, 40);
    const Point3DC to(from.GetX() + length * std::cos(direction), from.GetY() + length * std::sin(direction), 10);
    if (i % 3 == 1) {
      CircularArcC arc;
      EXPECT_EQ(arc.Create(from, to, between(1.0, 3.0) * length, i % 2), 0);
      EXPECT_EQ(line->AddSegment(arc), 0);
    } else {
      EXPECT_EQ(line->AddSegment(LineC(from, to)), 0);
    }
    from = to;
  }
  line->SetStartChainage(500);
  return line;
}
double DistanceTo(const GtkReferenceGeometryC& line, const Point3DC& p) {  // a second method: points every centimetre
  double least = 1e9;
  for (int i = 0; i < line.GetSegmentCount(); ++i) {
    const auto segment = line.GetSegment(i);
    const int steps = int(segment->GetLength() / 0.01) + 1;
    for (int k = 0; k <= steps; ++k) {
      Point3DC q;
      segment->ComputePointAlongCurve(segment->GetLength() * k / steps, 0, q);
      least = std::min(least, std::hypot(q.GetX() - p.GetX(), q.GetY() - p.GetY()));
    }
  }
  return least;
}
GtkReference2DC Corner() {  // 60 m north, then 40 m east
  GtkReference2DC line;
  line.AddSegment(LineC({10, 20, 1}, {10, 80, 2}));
  line.AddSegment(LineC({10, 80, 2}, {50, 80, 3}));
  return line;
}
}

TEST(Reference, ChainageAndOffsetComeBack) {
  for (unsigned seed = 0; seed < 20; ++seed) {  // a road: each element goes on in the direction of the last
    std::mt19937 random(seed);
    const auto between = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(random); };
    GtkReference2DC road;
    Point3DC from(1000, 2000);
    double heading = 0;
    for (int i = 0; i < 30; ++i) {
      const double radius = between(30, 200) * (i % 4 == 1 ? 1 : -1), length = between(5, 20);  // positive: to the left
      CircularArcC arc;
      Point3DC to(from.GetX() + length * std::cos(heading), from.GetY() + length * std::sin(heading));
      if (i % 2) {
        const double end = heading + length / radius;
        const Point3DC centre(from.GetX() - radius * std::sin(heading), from.GetY() + radius * std::cos(heading));
        to = Point3DC(centre.GetX() + radius * std::sin(end), centre.GetY() - radius * std::cos(end));
        ASSERT_EQ(arc.Create(from, to, centre, radius < 0), 0);
        ASSERT_EQ(road.AddSegment(arc), 0);
        heading = end;
      } else {
        ASSERT_EQ(road.AddSegment(LineC(from, to)), 0);
      }
      from = to;
    }
    road.SetStartChainage(500);
    for (int i = 0; i < 50; ++i) {
      const double chainage = 500 + between(-1000, road.GetLength() + 1000), offset = between(-5, 5);
      Point3DC point, foot;
      double distance, found;
      ASSERT_EQ(road.ComputeDesignPoint(chainage, offset, point), 0);
      ASSERT_EQ(road.ComputeBasePoint(point, foot, distance, found), 0);
      EXPECT_NEAR(distance + 500, chainage, 1e-6);
      EXPECT_NEAR(found, offset, 1e-6);
    }
  }
}

TEST(Reference, BasePointIsTheNearestPlace) {
  for (unsigned seed = 0; seed < 3; ++seed) {
    const auto line = RandomLine(seed);
    std::mt19937 random(seed);
    std::uniform_real_distribution<> aside(-60, 60), up(0, 250);
    for (int i = 0; i < 12; ++i) {
      const Point3DC point(1000 + aside(random), 2000 + up(random));
      Point3DC foot;
      double distance, offset;
      ASSERT_EQ(line->ComputeBasePoint(point, foot, distance, offset), 0);
      ASSERT_TRUE(line->GetBasePoint().m_poSegment);
      const bool isBeyond = line->GetBasePoint().m_eType == DPT_Extension;
      EXPECT_LE(std::abs(offset), DistanceTo(*line, point) + 1e-6);
      if (!isBeyond) {
        EXPECT_NEAR(std::abs(offset), DistanceTo(*line, point), 0.01);
      }
      EXPECT_NEAR(std::hypot(foot.GetX() - point.GetX(), foot.GetY() - point.GetY()), std::abs(offset), 1e-6);
    }
  }
}

TEST(Reference, BesideACornerTheVertexIsTheFoot) {
  GtkReference2DC line = Corner();
  Point3DC foot;
  double distance, offset;
  ASSERT_EQ(line.ComputeBasePoint({7, 84}, foot, distance, offset), 0);
  EXPECT_NEAR(distance, 60, 1e-9);
  EXPECT_NEAR(offset, -5, 1e-9);
  EXPECT_EQ(line.GetBasePoint().m_eType, DPT_AnglePoint);
  EXPECT_EQ(line.GetBasePoint().m_usSegmentIndex, 0);
  ASSERT_EQ(line.ComputeBasePoint({12, 15}, foot, distance, offset), 0);
  EXPECT_NEAR(distance, -5, 1e-9);
  EXPECT_NEAR(offset, 2, 1e-9);
  EXPECT_EQ(line.GetBasePoint().m_eType, DPT_Extension);

  GtkReference2DC area = Corner();
  area.AddSegment(LineC({50, 80, 3}, {10, 20, 1}));
  EXPECT_EQ(area.MarkAsArea(), 4);
  ASSERT_EQ(area.ComputeBasePoint({8, 19}, foot, distance, offset), 0);  // where it closes
  EXPECT_NEAR(distance, 0, 1e-9);
  EXPECT_NEAR(offset, -std::sqrt(5), 1e-9);  // outside, though to the right of the last side
}

TEST(Reference, OffsetThatReachesTheCentre) {
  GtkReference2DC line;  // 10 m north, a quarter circle of 5 m to the right, 10 m east
  CircularArcC arc;
  line.AddSegment(LineC({0, 0}, {0, 10}));
  arc.Create({0, 10}, {5, 15}, 5, true);
  line.AddSegment(arc);
  line.AddSegment(LineC({5, 15}, {15, 15}));
  EXPECT_NEAR(line.GetMaximumOffset(), 5, 2e-4);
  EXPECT_EQ(line.GetMinimumOffset(), -2000);
  Point3DC p;
  EXPECT_EQ(line.ComputeDesignPoint(10, 6, p), 0);
  EXPECT_EQ(line.GetDesignPoint().m_eType, DPT_EndOfPreviousSegment);
  EXPECT_NEAR(p.GetX(), 6, 1e-9);
  EXPECT_NE(line.ComputeDesignPoint(12, 6, p), 0);
  EXPECT_EQ(line.GetDesignPoint().m_eError, DPE_CurveOffsetRadius);
  EXPECT_EQ(line.ComputeDesignPoint(10 + 2.5 * PI, 6, p), 0);
  EXPECT_EQ(line.GetDesignPoint().m_eType, DPT_EndOfCurve);
}

TEST(Reference, HeightsComeFromTheProfile) {
  GtkReference3DC road;
  road.AddSegment(LineC({0, 0}, {0, 300}));
  GtkReference2DC* profile = road.GetVerticalAlignment();
  GMP::Parabola2C crest;  // from +8 % to -3 % over 100 m: y = 0.08 x - 0.11 / 200 x^2
  ASSERT_EQ(crest.Create({100, 58}, {200, 60.5}, 100 / (-0.03 - 0.08)), 0);
  ASSERT_EQ(profile->AddSegment(LineC({0, 50}, {100, 58})), 0);
  ASSERT_EQ(profile->AddSegment(crest), 0);
  road.SetStartChainage(1000);
  double height;
  ASSERT_TRUE(road.GetHeightAtChainage(1050, height));  // not along the sloping element
  EXPECT_NEAR(height, 54, 1e-9);
  ASSERT_TRUE(road.GetHeightAtChainage(1150, height));
  EXPECT_NEAR(height, 58 + 0.08 * 50 - 0.11 / 200 * 2500, 1e-9);
  EXPECT_FALSE(road.GetHeightAtChainage(1250, height));
  Point3DC p;
  ASSERT_EQ(road.ComputeDesignPoint(1250, 0, p), 0);
  EXPECT_TRUE(GMP::IsNAN(p.GetZ()));
  EXPECT_EQ(road.GetVerticalPointType(1000), DPT_BOP);
  EXPECT_EQ(road.GetVerticalPointType(1100), DPT_BeginOfCurve);
  EXPECT_EQ(road.GetVerticalPointType(1150), DPT_OnParabola);
  EXPECT_EQ(road.GetVerticalPointType(1250), DPT_Undefined);

  GMP::Polyline3DC stored;
  ASSERT_EQ(road.FillPolyline(stored), 0);
  EXPECT_EQ(road.CompareWithPolyline(stored), 0);
  GtkReference3DC copy(road);
  copy.AddSegment(LineC({0, 300}, {0, 310}));
  EXPECT_EQ(copy.CompareWithPolyline(stored), -1);
  EXPECT_EQ(road.GetSegmentCount(), 1);
}

TEST(Reference, ParallelLine) {
  GtkReference2DC line = Corner();
  EXPECT_EQ(line.CreateOffsetLine(3, 0.5), 0);
  EXPECT_NEAR(line.GetStartPoint()->GetX(), 13, 1e-9);
  EXPECT_NEAR(line.GetSegment(0)->GetToPoint()->GetY(), 77, 1e-9);
  EXPECT_NEAR(line.GetSegment(0)->GetToPoint()->GetX(), 13, 1e-9);
  EXPECT_NEAR(line.GetSegment(0)->GetToPoint()->GetZ(), 2.5, 1e-9);
  EXPECT_NEAR(line.GetLength(), 57 + 37, 1e-9);
  EXPECT_EQ(line.CreateOffsetLine(38), 4);  // the second straight would turn round
  EXPECT_NEAR(line.GetLength(), 57 + 37, 1e-9);

  GtkReference2DC loop;  // a straight of 20 m and a half circle of 10 m radius, running to the right
  CircularArcC arc;
  loop.AddSegment(LineC({0, 0}, {0, 20}));
  arc.Create({0, 20}, {20, 20}, Point3DC(10, 20), true);
  loop.AddSegment(arc);
  EXPECT_EQ(loop.CreateOffsetLine(10), 2);
  EXPECT_EQ(loop.CreateOffsetLine(4), 0);
  EXPECT_NEAR(loop.GetLength(), 20 + PI * 6, 1e-9);
}

TEST(Reference, ParallelOfASharpCornerBetweenArcs) {
  // Two arcs of 50 m around (0, 0) and (80, 0) meet at (40, 30). Their parallels meet above (40, 0), where the radius
  // is the long side of a triangle: 41² = 40² + 9², 58² = 40² + 42².
  for (const int side : {1, -1}) {  // clockwise, and its mirror image
    CircularArcC behind, ahead;
    ASSERT_EQ(behind.Create({0, side * 50.0}, {40, side * 30.0}, Point3DC(0, 0), side > 0), 0);
    ASSERT_EQ(ahead.Create({40, side * 30.0}, {80, side * 50.0}, Point3DC(80, 0), side > 0), 0);
    for (const auto& [offset, y] : {std::pair{9.0, 9.0}, {-8.0, 42.0}}) {
      GtkReference2DC line;
      line.AddSegment(behind);
      line.AddSegment(ahead);
      ASSERT_EQ(line.CreateOffsetLine(side * offset), 0) << offset;
      EXPECT_NEAR(line.GetSegment(0)->GetToPoint()->GetX(), 40, 1e-9);
      EXPECT_NEAR(line.GetSegment(0)->GetToPoint()->GetY(), side * y, 1e-9);
    }
  }
}

TEST(Reference, ChangedElements) {
  // Heading 350 degrees into a chord towards 10 degrees: the fitted arc turns right.
  const double heading = PI / 2 + PI / 18;
  const Point3DC joint(std::cos(heading) * 10, std::sin(heading) * 10);
  GtkReference2DC line;
  line.AddSegment(LineC({0, 0}, joint));
  const Point3DC end(joint.GetX() + 20 * std::sin(PI / 18), joint.GetY() + 20 * std::cos(PI / 18));
  CircularArcC arc;
  arc.Create(joint, end, 500, false);
  line.AddSegment(arc);
  ASSERT_EQ(line.UpdateSegment(0, LineC({0, 0}, joint), false), 0);
  const auto fitted = PtrCast<CircularArcC>(line.GetSegment(1));
  ASSERT_TRUE(fitted);
  EXPECT_TRUE(fitted->IsClockwise());
  EXPECT_NEAR(fitted->GetStartDirection(), heading, 1e-9);

  GtkReference2DC corner = Corner();
  const auto second = corner.GetSegment(1);
  EXPECT_EQ(corner.UpdateSegment(0, LineC({10, 20}, {10, 90}), true), 0);  // what follows moves along
  EXPECT_NEAR(corner.GetEndPoint()->GetY(), 90, 1e-9);
  EXPECT_NEAR(corner.GetEndPoint()->GetX(), 50, 1e-9);
  EXPECT_NEAR(second->GetToPoint()->GetY(), 80, 1e-9);                      // what was handed out stays
  EXPECT_NE(corner.UpdateSegment(0, LineC({10, 20}, {50, 90}), false), 0);  // nothing is left of the next one
  EXPECT_NEAR(corner.GetLength(), 70 + 40, 1e-9);
  EXPECT_EQ(corner.DeleteSegment(0, true), 0);
  EXPECT_EQ(corner.GetSegmentCount(), 1);
  EXPECT_NEAR(corner.GetStartPoint()->GetY(), 20, 1e-9);
}
