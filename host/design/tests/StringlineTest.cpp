#include "DesignTest.h"

namespace RCL {
TEST_F(DesignTest, PlacesOnEachElementProjectBack) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  ASSERT_TRUE(line);
  EXPECT_NEAR(line->GetLength().GetDbl(), 545, 1e-6);
  for (double distance : {0.0, 60.0, 120.0, 133.0, 171.5, 180.0, 250.0, 380.0, 401.0, 440.0, 465.0, 500.0, 545.0}) {
    for (double offset : {-7.5, 0.0, 12.0}) {
      const auto place = Compute(*line, distance, offset);
      ASSERT_TRUE(place);
      EXPECT_EQ(place->GetExtStatus(ALN_Horizontal), EXT_None) << distance;
      const auto foot = Project(*line, place->GetPoint().GetX(), place->GetPoint().GetY());
      ASSERT_TRUE(foot) << distance;
      EXPECT_NEAR(foot->GetDistance().GetDbl(), distance, 1e-5);
      EXPECT_NEAR(foot->GetOffset().GetDbl(), offset, 1e-5);
    }
  }
}

TEST_F(DesignTest, BlossCurveTurnsAsMuchAsAClothoid) {
  Fill("line CL at 0 0 azimuth 100 station 0\nstraight 50\nbloss 80 to -200\narc 60 radius -200\n");
  const auto line = LoadLine(*job, L"CL");
  EXPECT_NEAR(Compute(*line, 130)->GetDirection(ALN_Horizontal).GetDbl(), 80 / 400.0, 1e-8);  // L / 2R
  EXPECT_NEAR(Compute(*line, 90)->GetRadius(ALN_Horizontal).GetDbl(), -400, 1e-6);
  EXPECT_EQ(Compute(*line, 90)->GetElementType(ALN_Horizontal), ET_BlossIn);
  const auto place = Compute(*line, 77, 6);
  EXPECT_NEAR(Project(*line, place->GetPoint().GetX(), place->GetPoint().GetY())->GetDistance().GetDbl(), 77, 1e-5);
}

// By the closed series of the clothoid: A^2 = R L, x = L - L^5/(40 A^4), y = L^3/(6 A^2) - L^7/(336 A^6), turned by
// L/(2R)
TEST_F(DesignTest, ClothoidAsInTheTables) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  const double L = 60, R = 300, A2 = R * L,
               x = L - std::pow(L, 5) / (40 * A2 * A2) + std::pow(L, 9) / (3456 * std::pow(A2, 4));
  const double y = std::pow(L, 3) / (6 * A2) - std::pow(L, 7) / (336 * std::pow(A2, 3)), d = PI / 4;
  const auto end = Compute(*line, 180);
  EXPECT_NEAR(end->GetPoint().GetX(), 500000 + (120 + x) * std::cos(d) + y * std::sin(d), 1e-5);
  EXPECT_NEAR(end->GetPoint().GetY(), 5300000 + (120 + x) * std::sin(d) - y * std::cos(d), 1e-5);
  EXPECT_NEAR(end->GetDirection(ALN_Horizontal).GetDbl(), d - L / (2 * R), 1e-8);
  EXPECT_NEAR(end->GetAzimuth().GetDbl(), PI / 2 - d + L / (2 * R), 1e-8);
  EXPECT_NEAR(end->GetRadius(ALN_Horizontal).GetDbl(), 300, 1e-6);
  EXPECT_NEAR(Compute(*line, 150)->GetRadius(ALN_Horizontal).GetDbl(), 600, 1e-3);
  EXPECT_FALSE(Compute(*line, 120)->GetRadius(ALN_Horizontal).IsValid());
  EXPECT_EQ(Compute(*line, 120)->GetElementType(ALN_Horizontal), ET_ClothoidIn);
  EXPECT_EQ(Compute(*line, 400)->GetElementType(ALN_Horizontal), ET_ClothoidOut);
}

TEST_F(DesignTest, HeightsAndGrades) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  // a parabola of 60 m about 150: slopes +2 % and -5.5/395
  const double up = 0.02, down = -5.5 / 395, parameter = 60 / (down - up);
  EXPECT_NEAR(Compute(*line, 100)->GetPoint().GetZ(), 414, 1e-9);
  const auto crest = Compute(*line, 150, 0, 1.5);
  EXPECT_NEAR(crest->GetPoint().GetZ(), 415 + 900 / (2 * parameter) + 1.5, 1e-9);
  EXPECT_NEAR(crest->GetRadius(ALN_Vertical).GetDbl(), -parameter, 1e-6);  // a crest turns clockwise
  EXPECT_EQ(crest->GetElementType(ALN_Vertical), ET_Parabola2);
  EXPECT_NEAR(Compute(*line, 100)->GetZenithAngle().GetDbl(), PI / 2 - std::atan(up), 1e-12);
  const auto falling = Compute(*line, 300);
  EXPECT_NEAR(falling->GetZenithAngle().GetDbl(), PI / 2 - std::atan(down), 1e-12);
  EXPECT_NEAR(falling->GetDirection(ALN_Vertical).GetDbl(), 2 * PI + std::atan(down), 1e-12);
}

TEST_F(DesignTest, FootAtRightAnglesToTheSlope) {
  Fill("line CL at 0 0 azimuth 100 station 0\nstraight 100\nprofile 0 10 100 20\n");
  const auto line = LoadLine(*job, L"CL");
  // 10 %: a point 1.01 m above the line at 50, measured upright. Its foot lies 0.1 of the remaining height further up
  const auto foot = Project(*line, 50, -2, 15 + 1.01);
  ASSERT_TRUE(foot);
  EXPECT_NEAR(foot->GetDistance().GetDbl(), 50, 1e-9);
  EXPECT_NEAR(foot->GetOffset().GetDbl(), 2, 1e-9);
  EXPECT_NEAR(foot->GetDistance(Result3DC::RS_Perpendicular).GetDbl(), 50 + 0.1, 1e-9);
  EXPECT_NEAR(foot->GetOffset(Result3DC::RS_Perpendicular).GetDbl(), std::hypot(1, 0.1), 1e-9);
  EXPECT_FALSE(Project(*line, 50, -2)->GetOffset(Result3DC::RS_Perpendicular).IsValid());
}

TEST_F(DesignTest, KinksHairpinsAndEnds) {
  auto polyline = MakePtr<GMP::Polyline3DC>();
  const GMP::Point3DC corners[] = {{0, 0}, {100, 0}, {100, 10}, {0, 10}};
  for (int i = 0; i < 3; ++i) polyline->AddSegment(GMP::LineC(corners[i], corners[i + 1]));
  StringlineC line(polyline);
  const auto count = [&](double x, double y) {
    CollectionC<Ptr<Polyline3DInfoI>> infos;
    CollectionC<Ptr<Project3DResultC>> results;
    return line.Project3D(GMP::Point3DC(x, y), infos, results);
  };
  EXPECT_EQ(Compute(line, 50)->GetExtStatus(ALN_Vertical),
            EXT_Invalid);  // without heights there is nothing to take for one
  const auto corner = Project(line, 103, -4);
  EXPECT_NEAR(corner->GetDistance().GetDbl(), 100, 1e-9);
  EXPECT_NEAR(corner->GetOffset().GetDbl(), 5, 1e-9);
  const auto before = Project(line, -7, -3);
  EXPECT_EQ(before->GetExtStatus(ALN_Horizontal), EXT_Before);
  EXPECT_NEAR(before->GetDistance().GetDbl(), -7, 1e-9);
  EXPECT_NEAR(before->GetOffset().GetDbl(), 3, 1e-9);
  line.UseExtensions(false);
  EXPECT_EQ(count(50, 4), 3u);  // there, back and between
  EXPECT_EQ(count(-7, -3), 0u);
  EXPECT_EQ(count(GMP::NaN(), 1), 0u);
  const auto behind = Compute(line, 211);
  ASSERT_TRUE(behind);
  EXPECT_EQ(behind->GetExtStatus(ALN_Horizontal), EXT_Behind);
  EXPECT_FALSE(behind->GetPoint().HasPlan());
  EXPECT_FALSE(Compute(StringlineC(), 1));

  polyline->AddSegment(GMP::LineC(corners[3], corners[0]));  // a ring has a corner where it begins, too
  EXPECT_NEAR(Project(line, -3, -4)->GetDistance().GetDbl(), 0, 1e-9);
  EXPECT_NEAR(Project(line, -3, -4)->GetOffset().GetDbl(), 5, 1e-9);

  auto sharp = MakePtr<GMP::Polyline3DC>();  // to the left by more than a right angle
  sharp->AddSegment(GMP::LineC(corners[0], corners[1]));
  sharp->AddSegment(GMP::LineC(corners[1], {20, 60}));
  EXPECT_NEAR(Project(StringlineC(sharp), 104, 3)->GetOffset().GetDbl(), 5, 1e-9);
}

TEST_F(DesignTest, GapsAndTheirElements) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  const auto gap = Compute(*line, 452);
  EXPECT_EQ(gap->GetExtStatus(ALN_Horizontal), EXT_InGap);
  EXPECT_EQ(Info(*line, 452)->GetElementType(ALN_Horizontal), ET_Undefined);
  EXPECT_NEAR(Info(*line, 452)->GetLength(ALN_Horizontal, Polyline3DInfoI::LV_Element).GetDbl(), 25, 1e-6);
  EXPECT_EQ(Project(*line, gap->GetPoint().GetX(), gap->GetPoint().GetY())->GetExtStatus(ALN_Horizontal), EXT_InGap);
  const auto number = [&](double d, Polyline3DInfoI::LevelT level) {
    return Info(*line, d)->GetNumber(ALN_Horizontal, level);
  };
  EXPECT_EQ(number(120 - 1e-6, Polyline3DInfoI::LV_Element), 1u);  // callers step over a boundary like this
  EXPECT_EQ(number(120 + 1e-6, Polyline3DInfoI::LV_Element), 2u);
  EXPECT_EQ(number(119, Polyline3DInfoI::LV_Part), number(430, Polyline3DInfoI::LV_Part));
  EXPECT_NE(number(430, Polyline3DInfoI::LV_Part), number(466, Polyline3DInfoI::LV_Part));
  EXPECT_TRUE(Info(*line, 545)->IsLast(ALN_Horizontal, Polyline3DInfoI::LV_Alignment));
  EXPECT_TRUE(Info(*line, 439)->IsLast(ALN_Horizontal, Polyline3DInfoI::LV_Part));
  EXPECT_FALSE(Info(*line, 439)->IsLast(ALN_Horizontal, Polyline3DInfoI::LV_Alignment));
  DoubleC previous, next;
  line->GetTangentPoints(120.0, previous, next);
  EXPECT_NEAR(previous.GetDbl(), 0, 1e-6);
  EXPECT_NEAR(next.GetDbl(), 180, 1e-6);
}

TEST_F(DesignTest, CutsCountLeftAsNegative) {
  Fill(ROAD);
  const auto centre = LoadLine(*job, L"CL"), left = LoadLine(*job, L"L1"), right = LoadLine(*job, L"R1");
  for (double distance : {50.0, 150.0, 250.0, 420.0, 500.0}) {
    const auto base = Compute(*centre, distance);
    GMP::LineC cut;
    cut.Create(base->GetPoint(), base->GetDirection(ALN_Horizontal).GetDbl() - PI / 2, 1000);
    const auto offset = [&](const StringlineC& line) {
      CollectionC<Ptr<Polyline3DInfoI>> infos;
      CollectionC<Ptr<Intersect3DResultC>> results;
      Ptr<Intersect3DResultC> nearest, result;
      line.Intersect3D(cut, infos, results);
      for (size_t i = 0; results.GetItem(i, result); ++i) {
        if (!nearest || result->GetOffset().Abs() < nearest->GetOffset().Abs()) nearest = result;
      }
      return nearest;
    };
    ASSERT_TRUE(offset(*left) && offset(*right));
    EXPECT_NEAR(offset(*left)->GetOffset().GetDbl(), -3.5, 1e-3);
    EXPECT_NEAR(offset(*right)->GetOffset().GetDbl(), 3.5, 1e-3);
    EXPECT_NEAR(offset(*right)->GetPoint().GetZ(), base->GetPoint().GetZ() - 0.0875, 2e-3);
  }
}

TEST_F(DesignTest, ChainagesOverEquationsAndGaps) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  // scopes: 1000..1200, 2000..2100, 1500..1745
  const auto at = [&](double distance) {
    ChainageC chainage;
    EXPECT_TRUE(line->GetChainage(chainage, distance));
    return chainage;
  };
  EXPECT_EQ(at(150), ChainageC(1150, 0));
  EXPECT_EQ(at(200), ChainageC(2000, 1));  // a boundary belongs to the scope it opens
  EXPECT_EQ(at(452), ChainageC(1652, 2));
  for (double distance : {0.0, 199.0, 200.0, 299.9, 300.0, 452.0, 545.0}) {
    DoubleC back;
    ASSERT_TRUE(line->GetDistance(at(distance), back));
    EXPECT_NEAR(back.GetDbl(), distance, 1e-6);
  }
  DoubleC distance;
  EXPECT_TRUE(line->GetDistance(ChainageC(2050, 0), distance));  // the scope is a preference
  EXPECT_NEAR(distance.GetDbl(), 250, 1e-6);
  EXPECT_FALSE(line->GetDistance(ChainageC(990), distance));
  EXPECT_FALSE(line->GetDistance(ChainageC(1300), distance));
  line->SetChainageShift(10.0);
  EXPECT_EQ(at(250).GetValue(), DoubleC(2060.0));
  EXPECT_TRUE(line->StoreChainageShift());
  EXPECT_EQ(LoadLine(*job, L"CL")->GetChainageShift(), DoubleC(10.0));
  ChainageInfoC info;
  ASSERT_TRUE(line->GetChainageInfo(info));
  EXPECT_NEAR(info.GetEnd().GetDbl(), 1755, 1e-6);
  EXPECT_NEAR(info.GetMax().GetDbl(), 2110, 1e-6);
  CollectionC<Ptr<ScopeC>> scopes;
  EXPECT_TRUE(line->GetScopes(ChainageC(1700), scopes));
  EXPECT_EQ(scopes.GetCount(), 1u);
  EXPECT_NEAR(line->GetNextStation(105, 0, 20).GetDbl(), 120, 1e-9);
  EXPECT_NEAR(line->GetNextStation(105, 0, -20).GetDbl(), 100, 1e-9);
  EXPECT_NEAR(line->GetNextStation(120.00005, 0, 20).GetDbl(), 140, 1e-9);
}

TEST_F(DesignTest, ChordChainageShortensArcs) {
  struct RailLoaderC : LoaderC {
    DoubleC GetChordLength() const override { return 20.0; }
  };
  Fill("job rail\nline CL at 0 0 azimuth 0 station 0\nstraight 100\narc 300 radius 200\n");
  const auto line = RailLoaderC().LoadStringline(job.Get(), job->FindFeature(L"CL", ~0u), 0);
  ChainageC chainage;
  const double there = 100 + 2 * 200 * std::asin(0.05) * 3;  // three chords of 20 m
  ASSERT_TRUE(line->GetChainage(chainage, there));
  EXPECT_NEAR(chainage.GetValue().GetDbl(), 160, 1e-6);
  EXPECT_NEAR(line->GetNextStation(100, 100, 60).GetDbl(), there, 1e-6);
}

TEST_F(DesignTest, DoublesAndFunctions) {
  EXPECT_FALSE((DoubleC(1.0) / 0.0).IsValid());
  EXPECT_FALSE((DoubleC() + 1.0).IsValid());
  EXPECT_FALSE(Sqrt(-1.0).IsValid());
  EXPECT_FALSE(DoubleC() < 1.0 || DoubleC() >= 1.0 || DoubleC() == DoubleC());
  EXPECT_TRUE(DoubleC() != DoubleC());
  EXPECT_EQ(ChainageC(5, 65535).GetScopeId(), SCOPE_None);
  double direction = 0;
  EXPECT_NEAR(RectToPolar({3, 5}, {3, 1}, &direction), 4, 1e-12);  // from the second to the first
  EXPECT_NEAR(direction, PI / 2, 1e-12);
  const auto right = PolarPoint({0, 0, 7}, PI / 2, 10, 2);
  EXPECT_NEAR(right.GetX(), 2, 1e-12);
  EXPECT_NEAR(right.GetY(), 10, 1e-12);
  ODM::DbRoadSuperElevationC a, b;
  a.SetChainage(100), a.SetSlopeRight(-0.02), a.SetPivotOffset(0), b.SetChainage(200), b.SetSlopeRight(-0.06),
      b.SetPivotOffset(2);
  DoubleC angle;
  GMP::Point3DC pivot;
  ASSERT_TRUE(ComputeRotation(150.0, {&b, &a}, angle, pivot));
  EXPECT_NEAR(angle.GetDbl(), std::atan(0.04), 1e-12);  // falling to the right is clockwise
  EXPECT_NEAR(pivot.GetX(), 1, 1e-12);
}

TEST_F(DesignTest, DensifiedLineStaysWithinItsTolerance) {
  Fill(ROAD);
  const auto line = LoadLine(*job, L"CL");
  std::vector<std::vector<GMP::Point3DC>> parts;
  ASSERT_TRUE(Densify(*line, 0.01, 0.01, parts));
  ASSERT_EQ(parts.size(), 2u);
  EXPECT_GT(parts[0].size(), 20u);
  EXPECT_EQ(parts[1].size(), 2u);
  for (size_t i = 0; i + 1 < parts[0].size(); ++i) {
    const auto &a = parts[0][i], &b = parts[0][i + 1];
    const auto foot = Project(*line, (a.GetX() + b.GetX()) / 2, (a.GetY() + b.GetY()) / 2);
    EXPECT_LT(foot->GetOffset().Abs().GetDbl(), 0.0101);
    EXPECT_NEAR(foot->GetPoint().GetZ(), (a.GetZ() + b.GetZ()) / 2, 0.0101);
  }
}
}
