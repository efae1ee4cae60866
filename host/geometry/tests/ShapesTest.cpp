#include <gtest/gtest.h>

#include "geometry/Line.h"
#include "geometry/Plane.h"

namespace {
using namespace GMP;
constexpr double PI = std::numbers::pi;

Point3DC P(double x, double y, double z = NaN()) { return Point3DC(x, y, z); }

// End of a clothoid from the origin along +X, turning left, by the series of the textbooks (x = L - L^3/40R^2 + ..., y
// = L^2/6R - ...)
Point3DC ClothoidEnd(double radius, double length) {
  const double t = length / (2 * radius);
  return P(length * (1 - t * t / 10 + std::pow(t, 4) / 216 - std::pow(t, 6) / 9360),
           length * (t / 3 - std::pow(t, 3) / 42 + std::pow(t, 5) / 1320 - std::pow(t, 7) / 75600));
}

template <class T, class... A>
Ptr<CurveC> Make(A... arguments) {
  auto shape = MakePtr<T>();
  EXPECT_EQ(shape->Create(arguments...), 0);
  return shape;
}
struct CurveS {
  const char* name;
  Ptr<CurveC> curve;
  double reach;
};  // reach: offsets for which the foot is the nearest one
std::vector<CurveS> AllCurves() {
  const Point3DC end = ClothoidEnd(300, 60), from = P(500000, 5300000, 10);
  const Point3DC to = P(from.GetX() + end.GetX(), from.GetY() + end.GetY(), 20),
                 mirrored = P(to.GetX(), from.GetY() - end.GetY(), 20);
  auto dense = MakePtr<MultipointCurveC>();
  dense->SetFromPoint(P(0, 0, 1));
  const Point3DC inner[] = {P(10, 1), P(20, 4), P(30, 9)};
  dense->AddPoints(3, inner);
  dense->SetToPoint(P(40, 16, 2));
  auto road = MakePtr<Polyline3DC>();
  CircularArcC arc;
  arc.Create(P(100, 0, 5), P(200, 100, 6), 100, false);
  road->AddSegment(LineC(P(0, 0, 4), P(100, 0, 5)));
  road->AddSegment(arc);
  road->AddSegment(LineC(P(200, 100, 6), P(200, 180, 7)));
  return {
      {"line", Make<LineC>(P(100, 200, 5), P(160, 280, 15)), 50},
      {"right arc", Make<CircularArcC>(P(0, 0), P(60, 80), 80.0, true), 50},
      {"left arc, major", Make<CircularArcC>(P(0, 100), P(-100, 0), P(0, 0), true), 50},
      {"three points", Make<CircularArcC>(P(0, 0), P(50, 40), P(100, 0)), 20},
      {"clothoid", Make<TransitionCurveC>(from, to, NaN(), 300.0, 60.0, false), 50},
      {"clothoid to the right", Make<TransitionCurveC>(from, mirrored, NaN(), 300.0, 60.0, true), 50},
      {"Bloss",
       Make<TransitionCurveC>(P(0, 0), P(59.95, 1.5), NaN(), 300.0, 60.0, false, 0.1, TransitionCurveC::TCL_Bloss), 50},
      {"cubic",
       Make<TransitionCurveC>(P(0, 0), P(59.94, 2.0), NaN(), 300.0, 60.0, false, 0.1, TransitionCurveC::TCL_Cubic), 50},
      {"arc to arc, cubic",
       Make<TransitionCurveC>(P(0, 0), P(59.75, 5), 200.0, 400.0, 60.0, false, 0.3, TransitionCurveC::TCL_Cubic), 50},
      {"parabola", Make<Parabola2C>(P(0, 100), P(150, 103), -2000.0), 20},
      {"chords", dense, 1},
      {"polyline", road, 40}};
}

TEST(Curves, APointAtADistanceAndOffsetProjectsBackToThem) {
  for (const auto& [name, curve, reach] : AllCurves()) {
    SCOPED_TRACE(name);
    const double length = curve->GetLength();
    ASSERT_GT(length, 30);
    for (double part : {0.02, 0.13, 0.31, 0.62, 0.97})
      for (double offset : {-reach, -0.5, 0.0, reach}) {
        Point3DC point, foot;
        double along, across;
        ASSERT_EQ(curve->ComputePointAlongCurve(part * length, offset, point), 0);
        ASSERT_EQ(curve->ProjectPointToCurve(point, foot, along, across), 0);
        EXPECT_NEAR(along, part * length, 1e-6);
        EXPECT_NEAR(across, offset, 1e-6);
      }
    Point3DC point, foot;
    double along, across;
    EXPECT_NE(curve->ComputePointAlongCurve(length + 0.001, 0, point), 0);
    EXPECT_TRUE(point.IsEmpty());
    ASSERT_EQ(curve->ComputePointAlongCurve(length + 3, 2, point, CurveC::eProjAlongCurve, CurveC::eExtendAfter), 0);
    ASSERT_EQ(curve->ProjectPointToCurve(point, foot, along, across, CurveC::eProjAlongCurve, CurveC::eExtendBoth), 0);
    EXPECT_NEAR(along, length + 3, 1e-6);
    EXPECT_NEAR(across, 2, 1e-6);

    auto segment = PtrCast<SegmentC>(curve->Clone());
    if (!segment) continue;
    ASSERT_EQ(curve->ComputePointAlongCurve(0.3 * length, 0.5, point), 0);
    ASSERT_EQ(segment->Reverse(), 0);
    ASSERT_EQ(segment->ProjectPointToCurve(point, foot, along, across), 0);
    EXPECT_NEAR(along, 0.7 * length, 1e-6);
    EXPECT_NEAR(across, -0.5, 1e-6);
  }
}

TEST(Curves, TransitionsHaveTheDirectionAndCurvatureOfTheirLaw) {
  const Point3DC end = ClothoidEnd(300, 60);
  TransitionCurveC clothoid;
  ASSERT_EQ(clothoid.Create(P(0, 0), end, 0, 300, 60, false, 1e-6), 0);  // the chord of the series, to a micrometre
  EXPECT_NEAR(clothoid.GetStartDirection(), 0, 1e-8);
  EXPECT_NEAR(clothoid.GetEndDirection(), 60 / 600.0, 1e-8);
  EXPECT_NEAR(clothoid.GetTangentPoint().GetX(), end.GetX() - end.GetY() / std::tan(0.1), 1e-6);
  EXPECT_EQ(clothoid.GetTransitionKind(), TransitionCurveC::TCK_Entry);
  EXPECT_NE(clothoid.Create(P(0, 0), P(59, 2), 0, 300, 60, false), 0);  // another chord
  EXPECT_TRUE(clothoid.IsEmpty());

  TransitionCurveC cubic;  // y = x^3 / (6 R L); at x = 59.9 the chord and the length follow from it
  const double c = 300 * 60, x = 59.94;
  double length = 0;
  for (int i = 0; i < 100000; ++i) length += std::hypot(1, std::pow((i + 0.5) / 100000 * x, 2) / (2 * c)) * x / 100000;
  ASSERT_NEAR(length, 60, 0.01);
  ASSERT_EQ(cubic.Create(P(0, 0), P(x, x * x * x / (6 * c)), 0, 300, 60, false, 0.02, TransitionCurveC::TCL_Cubic), 0);
  Point3DC half;
  ASSERT_EQ(cubic.ComputePointAlongCurve(30, 0, half), 0);
  EXPECT_NEAR(half.GetY(), std::pow(half.GetX(), 3) / (6 * c), 1e-3);
}

TEST(Arcs, AreMadeFromWhatSurveyorsKnow) {
  CircularArcC arc;
  ASSERT_EQ(arc.Create(P(4999999.5, 100.1), P(5000000.5, 100.1), 0.5, true),
            0);  // half a circle; rounding must not refuse it
  EXPECT_NEAR(arc.GetLength(), PI / 2, 1e-6);
  Point3DCollectionC points;
  ASSERT_EQ(arc.Densify(0.005, points), 0);
  EXPECT_EQ(points.GetPointCount(), 13);
  EXPECT_NE(arc.Densify(0.005, points, 12), 0);
  EXPECT_EQ(points.GetPointCount(), 0);
  EXPECT_EQ(arc.Create(P(11.162, 22.767), P(7.279, 21.262), P(10, 20), false), 0);  // rounded to the millimetre
  ASSERT_EQ(arc.Create(P(3.01, 0), P(0, 3), P(0, 0), false, 0.01), 0);              // to the centimetre
  EXPECT_EQ(arc.MapPoints([](Point3DC& p) { return p.SetZ(7), true; }), 0);
  EXPECT_EQ(arc.GetToPoint()->GetZ(), 7);
  EXPECT_NE(arc.Create(P(0, 0), P(1, 0), 0.4998, true), 0);
  EXPECT_NE(arc.Create(P(0, 0), P(0, 0), 5, true), 0);
  EXPECT_NE(arc.Create(P(0, 0), P(5, 1e-7), P(10, 0)), 0);

  ASSERT_EQ(arc.Create(P(0, 5), P(5, 0), P(0, -5)), 0);
  EXPECT_NEAR(arc.GetRadius(), 5, 1e-12);  // clockwise
  ExtentC extent;
  ASSERT_EQ(arc.GetExtent(extent), 0);
  EXPECT_NEAR(extent.GetMax().GetX(), 5, 1e-9);
  EXPECT_NEAR(extent.GetMin().GetX(), 0, 1e-9);

  ASSERT_EQ(arc.CreateCircle(P(10, 20, 3), 2), 0);
  EXPECT_NEAR(arc.GetLength(), 4 * PI, 1e-12);
  double distance;
  ASSERT_EQ(arc.GetClosestDistance(P(10, 20), distance), 0);
  EXPECT_NEAR(distance, 2, 1e-9);
  Area2DC area;
  ASSERT_EQ(area.AddSegment(arc), 0);
  EXPECT_NEAR(area.GetArea(), 4 * PI, 1e-9);
  EXPECT_TRUE(area.Contains(P(11.9, 20)));
  EXPECT_FALSE(area.Contains(P(11.5, 21.9)));

  ASSERT_EQ(arc.Create(P(0, 0), P(5, 15), P(10, 0), 10.0), 0);  // the long way round, over the top
  EXPECT_GT(arc.GetCentralAngle(), PI);
  EXPECT_EQ(arc.GetDefinition(), CircularArcC::AD_PointAndRadius);
}

TEST(Lines, UprightAndUselessOnes) {
  LineC pile(P(10, 20, 0), P(10, 20, -8));
  Point3DC point;
  EXPECT_FALSE(pile.IsEmpty());
  EXPECT_EQ(pile.GetLength(), 0);
  EXPECT_TRUE(IsNAN(pile.GetDirection()));
  EXPECT_EQ(pile.ComputePointAlongCurve(0, 0, point), 0);
  double distance;
  ASSERT_EQ(pile.GetClosestDistance(P(13, 24, -4), distance, GeometryC::e3D), 0);
  EXPECT_DOUBLE_EQ(distance, 5);
  EXPECT_TRUE(LineC(P(1, 2, 3), P(1, 2, 3)).IsEmpty());
  EXPECT_TRUE(LineC(P(1, 2), P(1, NaN(), 3)).IsEmpty());
  LineC across;
  ASSERT_EQ(across.Create(P(100, 200, 7), PI / 2 - PI / 2, 1000), 0);
  EXPECT_EQ(across.GetFromPoint()->GetX(), 100);
  EXPECT_EQ(across.GetToPoint()->GetZ(), 7);
}

TEST(Curves, Crossings) {
  Point3DCollectionC found;
  Point3DC p, q;
  CircularArcC circle;
  circle.CreateCircle(P(0, 0), 5);
  ASSERT_EQ(LineC(P(-10, 3, 0), P(10, 3, 20)).Intersect(circle, found), 0);
  ASSERT_EQ(found.GetPointCount(), 2);
  found.GetPoint(0, p);
  EXPECT_NEAR(p.GetX(), -4, 1e-9);
  EXPECT_NEAR(p.GetZ(), 6, 1e-9);
  EXPECT_NE(LineC(P(0, 0), P(1, 0)).Intersect(circle, found), 0);  // ends inside
  EXPECT_EQ(found.GetPointCount(), 0);
  ASSERT_EQ(LineC(P(0, 0), P(1, 0)).Intersect(circle, found, CurveC::eExtendAfter), 0);
  EXPECT_EQ(found.GetPointCount(), 1);
  EXPECT_NE(LineC(P(0, 0), P(1, 1)).Intersect(LineC(P(0, 1), P(1, 2)), found, CurveC::eExtendBoth), 0);

  const Point3DC end = ClothoidEnd(100, 80);
  TransitionCurveC clothoid, other;
  ASSERT_EQ(clothoid.Create(P(0, 0), end, 0, 100, 80, false), 0);
  ASSERT_EQ(other.Create(P(80, 0), P(80 - end.GetX(), end.GetY()), 0, 100, 80, true), 0);  // its mirror image at x = 40
  Parabola2C parabola;
  ASSERT_EQ(parabola.Create(P(0, 5), P(80, 5), 400), 0);
  for (const CurveC* curve : {static_cast<const CurveC*>(&other), static_cast<const CurveC*>(&parabola)}) {
    ASSERT_EQ(clothoid.Intersect(*curve, found), 0);
    EXPECT_EQ(found.GetPointCount(), 1);
    found.GetPoint(0, p);
    double distance;
    ASSERT_EQ(curve->GetClosestDistance(p, distance), 0);
    EXPECT_LT(distance, 1e-6);
  }
  clothoid.Intersect(other, found);
  found.GetPoint(0, p);
  EXPECT_NEAR(p.GetX(), 40, 1e-6);

  // outlines moved to the right, circles
  EXPECT_EQ(IntersectLines(LineC(P(0, 0), P(10, 0)), 2, LineC(P(10, 0), P(10, 10)), 3, p), 0);
  EXPECT_NEAR(p.GetX(), 13, 1e-12);
  EXPECT_NEAR(p.GetY(), -2, 1e-12);
  EXPECT_EQ(IntersectLineCircle(LineC(P(0, 0), P(10, 0)), -5, P(0, 0), 5, p, q), MAT::MAT_OneSolution);
  EXPECT_EQ(IntersectLineCircle(LineC(P(0, 0), P(10, 0)), -6, P(0, 0), 5, p, q), MAT::MAT_NoSolution);
  EXPECT_EQ(IntersectCircles(P(0, 0), 5, P(8, 0), 5, p, q), MAT::MAT_TwoSolutions);
  EXPECT_NEAR(p.GetY(), 3, 1e-12);  // left of the way from one centre to the other
  EXPECT_NEAR(q.GetY(), -3, 1e-12);
}

TEST(Polylines, CornersGapsAndInsertedSegments) {
  Polyline3DC line;
  line.AddSegment(LineC(P(0, 0), P(100, 0)));
  line.AddSegment(LineC(P(100, 0), P(100, 100)));
  line.AddSegment(LineC(P(100, 100), P(0, 100)));
  Point3DC foot;
  double along, offset;
  ASSERT_EQ(line.ProjectPointToCurve(P(103, -4), foot, along, offset), 0);  // outside the first corner
  EXPECT_DOUBLE_EQ(along, 100);
  EXPECT_DOUBLE_EQ(offset, 5);
  ASSERT_EQ(line.ProjectPointToCurve(P(40, 45), foot, along, offset), 0);
  EXPECT_DOUBLE_EQ(offset, -45);
  EXPECT_NE(line.ProjectPointToCurve(P(-5, -3), foot, along, offset), 0);
  EXPECT_TRUE(IsNAN(along));

  ASSERT_EQ(line.RemoveSegment(1), 0);
  EXPECT_EQ(line.GetPathCount(), 2);
  EXPECT_EQ(line.GetSegmentCount(), 2);
  ASSERT_EQ(line.InsertSegment(1, LineC(P(100, 0), P(100, 100))), 0);
  EXPECT_EQ(line.GetSegmentCount(), 3);
  EXPECT_EQ(line.GetLength(), 300);
  EXPECT_FALSE(line.IsClosed());
  Ptr<SegmentC> segment;
  EXPECT_NE(line.GetSegment(3, segment), 0);
  EXPECT_TRUE(segment.IsNull());
  const Polyline3DC copy(line);
  ASSERT_EQ(line.GetSegment(0, segment), 0);
  segment->Reverse();
  EXPECT_EQ(copy.GetFromPoint()->GetX(), 0);  // a copy has segments of its own
}

TEST(Polylines, TheProfileGivesTheHeights) {
  Polyline3DC line;
  line.AddSegment(LineC(P(0, 0, 1), P(200, 0, 1)));
  Parabola2C sag;
  ASSERT_EQ(sag.Create(P(0, 50), P(200, 50), 1000), 0);
  line.GetProfile()->AddSegment(sag);
  Point3DC point;
  ASSERT_EQ(line.ComputePointAlongCurve(100, 4, point), 0);
  EXPECT_NEAR(point.GetZ(), 50 - 200.0 * 200 / 8 / 1000, 1e-12);  // L^2 / 8H below the chord
  TransformationC lift;
  lift.SetTranslation(0, 0, 2);
  ASSERT_EQ(line.Transform(lift), 0);
  ASSERT_EQ(line.ComputePointAlongCurve(100, 4, point), 0);
  EXPECT_NEAR(point.GetZ(), 47, 1e-12);
}

TEST(Areas, ContainAndMeasure) {
  Area2DC diamond;  // with its corners on the rays that are counted
  const Point3DC corners[] = {P(0, -10), P(10, 0), P(0, 10), P(-10, 0)};
  for (int i = 0; i < 4; ++i) diamond.AddSegment(LineC(corners[i], corners[(i + 1) % 4]));
  EXPECT_TRUE(diamond.IsClosed());
  EXPECT_DOUBLE_EQ(diamond.GetArea(), 200);
  for (auto [x, y, inside] :
       {std::tuple(0, 0, true), {-11, 0, false}, {-9, 0, true}, {-5, 10, false}, {-5, -10, false}, {9, 2, false}})
    EXPECT_EQ(diamond.Contains(P(x, y)), inside) << x << " " << y;

  Area2DC tunnel;  // open below: closed by a straight line
  CircularArcC vault;
  ASSERT_EQ(vault.Create(P(-5, 4), P(5, 4), P(0, 4), true), 0);
  tunnel.AddSegment(LineC(P(-5, 0), P(-5, 4)));
  tunnel.AddSegment(vault);
  tunnel.AddSegment(LineC(P(5, 4), P(5, 0)));
  EXPECT_NEAR(tunnel.GetArea(), 40 + 12.5 * PI, 1e-9);
  EXPECT_TRUE(tunnel.Contains(P(3, 7.9)));
  EXPECT_FALSE(tunnel.Contains(P(3, 8.1)));
  EXPECT_TRUE(tunnel.Contains(P(0, 4)));
}

TEST(Shapes, FollowTheirPointsOrStayAsTheyWere) {
  TransformationC turn;
  turn.SetRotationAboutPoint(P(10, 10), PI / 2);
  for (const auto& [name, curve, reach] : AllCurves()) {
    SCOPED_TRACE(name);
    if (curve->GetGeometryType() == GeometryBaseC::GT_Parabola2) continue;  // stands in a profile
    const auto turned = PtrCast<CurveC>(curve->Clone());
    ASSERT_EQ(turned->Transform(turn), 0);
    Point3DC before, after;
    curve->ComputePointAlongCurve(curve->GetLength() / 3, 1, before);
    turned->ComputePointAlongCurve(curve->GetLength() / 3, 1, after);
    EXPECT_NEAR(after.GetX(), 10 - (before.GetY() - 10), 1e-6);
    EXPECT_NEAR(after.GetY(), 10 + (before.GetX() - 10), 1e-6);
    const std::string text = Describe(*curve);
    int calls = 0;
    EXPECT_NE(curve->MapPoints([&](Point3DC& p) { return p.SetX(p.GetX() + 1), ++calls < 2; }), 0);
    EXPECT_EQ(Describe(*curve), text);
  }
  Point3DC points[] = {P(1, 2, 3), P(4, 5)};
  TransformationC tilt;
  tilt.SetRotation(0.1, 0.2, 0.3);
  tilt.SetTranslation(5, 6, 7);
  EXPECT_EQ(tilt.Transform(1, points, points), 0);
  EXPECT_EQ(tilt.TransformInverse(1, points, points), 0);
  EXPECT_NEAR(points[0].GetZ(), 3, 1e-12);
  EXPECT_NE(tilt.Transform(2, points, points), 0);  // the second has no height
}

TEST(Planes, FootAndTerrain) {
  PlaneC plane;
  EXPECT_NE(plane.Create(P(0, 0, 0), {0, 0, 0}), 0);
  ASSERT_EQ(plane.Create(P(0, 0, 1), {0, 3, 4}), 0);
  Point3DC foot;
  ASSERT_EQ(plane.ProjectPointToPlane(P(7, 3, 5), foot), 0);
  EXPECT_NEAR(foot.GetY(), 0, 1e-12);
  EXPECT_NEAR(foot.GetZ(), 1, 1e-12);

  TerrainModelC terrain;
  const auto height = [](int x, int y) { return 100 + 0.1 * x - 0.2 * y; };
  for (int x = 0; x < 20; ++x)
    for (int y = 0; y < 20; ++y) {
      const Point3DC a = P(x, y, height(x, y)), b = P(x + 1, y, height(x + 1, y)),
                     c = P(x + 1, y + 1, height(x + 1, y + 1)), d = P(x, y + 1, height(x, y + 1));
      ASSERT_EQ(terrain.AddTriangle(TriangleC(a, b, c)), 0);
      ASSERT_EQ(terrain.AddTriangle(TriangleC(a, c, d)), 0);
    }
  EXPECT_EQ(terrain.AddTriangle(TriangleC(P(0, 0, 0), P(5, 0, 0), P(5, 0, 9))), 0);  // a wall
  EXPECT_NE(terrain.AddTriangle(TriangleC(P(0, 0), P(5, 0), P(5, 5))), 0);
  double z;
  for (auto [x, y] : {std::pair(3.3, 4.9), {0.0, 0.0}, {20.0, 20.0}, {7.0, 11.5}}) {
    ASSERT_EQ(terrain.GetHeight(x, y, z), 0);
    EXPECT_NEAR(z, 100 + 0.1 * x - 0.2 * y, 1e-9);
  }
  EXPECT_NE(terrain.GetHeight(20.01, 5, z), 0);
  EXPECT_TRUE(IsNAN(z));
}

TEST(Planes, FitThroughMeasuredPoints) {
  // A field of 10 m by 4 m, tilted as 3 to 4 and far from the origin. Each corner was hit 2 mm above and below it.
  const double x = 500'000, y = 5'000'000, z = 300;
  std::vector<VectorC> points;
  for (const double along : {-5.0, 5.0}) {
    for (const double across : {-2.0, 2.0}) {
      for (const double off : {-0.002, 0.002})
        points.push_back({x + 0.8 * across + 0.6 * off, y + along, z - 0.6 * across + 0.8 * off});
    }
  }
  PlaneFitS plane;
  ASSERT_TRUE(FitPlane(points, plane));
  EXPECT_NEAR(plane.normal.x, 0.6, 1e-7);
  EXPECT_NEAR(plane.normal.y, 0, 1e-7);
  EXPECT_NEAR(plane.normal.z, 0.8, 1e-7);
  EXPECT_NEAR(std::abs(plane.along.y), 1, 1e-7);
  EXPECT_NEAR(plane.middle.x, x, 1e-8);
  EXPECT_NEAR(plane.middle.z, z, 1e-8);
  const VectorC row[] = {{x, y, z}, {x + 1, y + 1, z + 1}, {x + 3, y + 3, z + 3}};
  EXPECT_FALSE(FitPlane(row, plane));
  EXPECT_FALSE(FitPlane(std::span(points).first(2), plane));
  EXPECT_FALSE(FitPlane({}, plane));
}

TEST(Storing, BringsBackEveryBitAndRefusesDamage) {
  std::vector<Ptr<GeometryC>> shapes;
  for (const auto& [name, curve, reach] : AllCurves()) shapes.push_back(curve);
  auto point = MakePtr<Point3DC>(0.1, NaN(), 1e-300);
  point->SetID(77);
  point->SetSpatialReference(MakePtr<GeographicCoordinateSystemC>());
  shapes.push_back(point);
  auto plane = MakePtr<PlaneC>();
  plane->Create(P(1, 2, 3), {1, 1, 1});
  shapes.push_back(plane);
  auto terrain = MakePtr<TerrainModelC>();
  terrain->AddTriangle(TriangleC(P(0, 0, 0), P(5, 0, 0), P(5, 0, 9)));
  shapes.push_back(terrain);
  auto circle = MakePtr<CircularArcC>();
  circle->CreateCircle(P(0.3, 0.7), 1.1);
  shapes.push_back(circle);
  shapes.push_back(MakePtr<Area2DC>());
  for (const auto& shape : shapes) {
    SCOPED_TRACE(Describe(*shape));
    const auto bytes = SaveGeometry(*shape);
    ASSERT_EQ(bytes.size(), shape->GetSizeMax());
    const auto loaded = LoadGeometry(bytes.data(), bytes.size());
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->GetGeometryType(), shape->GetGeometryType());
    EXPECT_EQ(SaveGeometry(*loaded), bytes);
    EXPECT_EQ(Describe(*loaded), Describe(*shape));
    for (size_t n = 0; n < bytes.size(); ++n) EXPECT_FALSE(LoadGeometry(bytes.data(), n));
    for (size_t i = 0; i < bytes.size(); ++i) {
      auto damaged = bytes;
      damaged[i] ^= std::byte(0x41);
      EXPECT_FALSE(LoadGeometry(damaged.data(), damaged.size())) << i;
    }
  }
}
}
