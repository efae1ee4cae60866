#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "base/SafeFile.h"
#include "base/TestHost.h"
#include "design/Surface.h"

namespace QTN {
namespace {
using PointT = Calculation3D::Point3DT;
using SurfaceT = Calculation3D::Surface;
constexpr double PI = std::numbers::pi;

class SurfaceTest : public testing::Test {
 protected:
  std::shared_ptr<SurfaceT> Mesh(const std::vector<PointT>& points, ResultT expected = RC3_Ok) {
    auto surface = std::make_shared<SurfaceT>();
    auto cloud = std::make_shared<Calculation3D::PointCloud>();
    cloud->SetPoints(points);
    surface->AddPointCloud(cloud);
    EXPECT_EQ(calculation.Triangulate(*surface, meshing, filter, progress), expected);
    return surface;
  }
  static uint32_t Count(const SurfaceT& surface) {
    uint32_t count = 0;
    surface.GetNumberTriangles(count);
    return count;
  }
  static std::vector<PointT> Grid(double east, double north, const std::function<double(double, double)>& height) {
    std::vector<PointT> points;
    for (double x = 0; x <= 20; x += 0.5) {
      for (double y = 0; y <= 10; y += 0.5) points.push_back({east + x, north + y, height(x, y)});
    }
    return points;
  }
  // Distance of a point from the mesh, negative behind it
  double Off(const SurfaceT& surface, const PointT& p) {
    PointT foot, normal;
    uint32_t triangle = 0;
    EXPECT_TRUE(isSuccess(calculation.ProjectPoint(surface, p, foot, triangle, &normal)));
    const PointT d{p.x - foot.x, p.y - foot.y, p.z - foot.z};
    return std::copysign(std::sqrt(d.x * d.x + d.y * d.y + d.z * d.z),
                         d.x * normal.x + d.y * normal.y + d.z * normal.z);
  }

  SurfaceTest() { calculation.GetDefaults(meshing), calculation.GetDefaults(filter); }
  BSS::TestHostC host;
  Calculation3D calculation;
  Calculation3D::MeshingParametersT meshing;
  Calculation3D::FilterParametersT filter;
  Calculation3D::ProgressStateC* progress = nullptr;
};
}

TEST_F(SurfaceTest, FieldIsTheSameForAnyOrderOfPoints) {
  auto points = Grid(500000, 5300000, [](double x, double y) { return 400 + 0.1 * x - 0.05 * y; });
  const auto surface = Mesh(points);
  EXPECT_EQ(Count(*surface), 2u * 40 * 20);
  std::shuffle(points.begin(), points.end(), std::mt19937(7));
  const auto other = Mesh(points);
  ASSERT_EQ(Count(*other), Count(*surface));
  std::array<PointT, 3> a, b;
  for (uint32_t i = 0; i < Count(*surface); i += 37) {
    surface->GetTriangle(i, a), other->GetTriangle(i, b);
    for (size_t k = 0; k < 3; ++k) EXPECT_TRUE(a[k].x == b[k].x && a[k].y == b[k].y && a[k].z == b[k].z);
  }
  std::vector<std::vector<PointT>> rings;
  ASSERT_TRUE(isSuccess(surface->GetOutline(rings)));
  ASSERT_EQ(rings.size(), 1u);
  EXPECT_EQ(rings[0].size(), 2u * (40 + 20) + 1);

  const double steep = std::sqrt(1 + 0.01 + 0.0025);
  for (const bool quick : {false, true}) {
    if (quick) calculation.OptimizeForSearching(*surface);
    EXPECT_NEAR(Off(*surface, {500007.3, 5300004.1, 400 + 0.73 - 0.205 + 0.5}), 0.5 / steep, 1e-6);
    EXPECT_NEAR(Off(*surface, {500007.3, 5300004.1, 400 + 0.73 - 0.205 - 0.5}), -0.5 / steep, 1e-6);
    EXPECT_NEAR(std::abs(Off(*surface, {500000 - 2, 5300005, 400 - 0.25})), 2, 1e-6);  // beside it
  }
}

TEST_F(SurfaceTest, FewPointsRowsAndStrays) {
  Mesh({{0, 0, 0}, {1, 0, 0}}, RC3_Failed);
  Mesh({{0, 0, 0}, {1, 1, 1}, {2, 2, 2}, {3, 3, 3}}, RC3_Failed);
  auto points = Grid(0, 0, [](double, double) { return 5.0; });
  for (int i = 0; i < 5; ++i) points.push_back({60.0 + i, 3.0 * (i % 2), 90});  // a bird
  EXPECT_EQ(Count(*Mesh(points)), 1600u);
}

// A yard that was measured every 5 m, as exactly as the pole was placed, has settled by 10 mm.
TEST_F(SurfaceTest, PointsMeasuredAgainAtTheBorderReadTheirSettlement) {
  std::mt19937 random(3);
  for (const double beside : {0.0, 0.001, 0.02, 0.1}) {
    std::uniform_real_distribution<double> place(-beside, beside), rough(-0.01, 0.01);
    std::vector<PointT> points;
    for (int x = 0; x <= 40; x += 5) {
      for (int y = 0; y <= 30; y += 5)
        points.push_back({5000 + x + place(random), 2000 + y + place(random), 50 + 0.02 * x + rough(random)});
    }
    const auto surface = Mesh(points);
    for (const PointT& p : points)
      EXPECT_NEAR(Off(*surface, {p.x, p.y, p.z - 0.01}), -0.01, 0.0015) << beside << ": " << p.x << ' ' << p.y;
  }
}

// The poles of the first profile stood 4 mm before and behind its chainage.
TEST_F(SurfaceTest, ASectionThroughTheFirstProfileIsWhole) {
  std::vector<PointT> points;
  for (int x = 0; x <= 40; x += 10) {
    for (int y = 0; y <= 30; y += 5) points.push_back({x + (y % 2 ? 0.004 : -0.004), double(y), 50 - 0.02 * y});
  }
  std::vector<std::vector<PointT>> chains;
  ASSERT_TRUE(isSuccess(calculation.CutWithPlane(*Mesh(points), {0, 0, 0}, {0, 1, 0}, {0, 0, 1}, chains)));
  ASSERT_EQ(chains.size(), 1u);
  EXPECT_NEAR(std::abs(chains[0].back().y - chains[0].front().y), 30, 1e-6);
}

TEST_F(SurfaceTest, AWallKeepsItsFrontWhenACornerIsMeasuredAgain) {
  for (const double end : {-0.02, 0.0, 0.02}) {
    EXPECT_NEAR(Off(*Mesh({{0, 0, 0}, {10, end, 0}, {0, 0, 5}, {10, end, 5}}), {5, 1, 2}), 1, 0.02) << end;
    EXPECT_NEAR(Off(*Mesh({{0, 0, 0}, {end, 10, 0}, {0, 0, 5}, {end, 10, 5}}), {1, 5, 2}), 1, 0.02) << end;
  }
}

// A scan has such triangles at its border. Alone, this one would look east, and so to the back of the wall.
TEST_F(SurfaceTest, ATriangleThatHangsOnByACornerLooksAsTheWallDoes) {
  Calculation3D::Surface wall;
  ASSERT_TRUE(isSuccess(wall.SetTriangles({{0, 0, 0}, {10, 0, 0}, {10, 0, 5}, {0, 0, 5}, {11, 0.2, 5}, {11, 0.2, 6}},
                                          {2, 4, 5, 0, 1, 2, 0, 2, 3})));
  EXPECT_NEAR(Off(wall, {5, 1, 2}), 1, 1e-6);
  EXPECT_GT(Off(wall, {10.8, 1, 5.3}), 0);
}

// Three points at its border lie nearly in a row, the middle one 3 mm deeper by the noise of the scanner: the sliver
// between them stands on edge.
TEST_F(SurfaceTest, BesideTheBorderOfAScanDeviationsKeepTheirSign) {
  Calculation3D::Surface wall;
  ASSERT_TRUE(
      isSuccess(wall.SetTriangles({{0, 0, 0}, {0.0005, -0.003, 0.03}, {0, 0, 0.06}, {0.03, 0, 0.015}, {0.03, 0, 0.045}},
                                  {0, 1, 2, 0, 3, 1, 1, 3, 4, 1, 4, 2})));
  for (const double side : {-0.02, 0.02}) EXPECT_GT(Off(wall, {-0.01, side, 0.03}) * side, 0);
}

TEST_F(SurfaceTest, AWallOfTwoLayersLooksOutward) {
  std::vector<PointT> corners;
  std::vector<uint32_t> faces;
  for (const auto& [from, to] : {std::pair(0.0, 0.2), {0.2, 0.3}}) {
    const auto first = uint32_t(corners.size());
    for (const double z : {0, 3}) corners.insert(corners.end(), {{0, from, z}, {5, from, z}, {5, to, z}, {0, to, z}});
    for (const uint32_t corner :
         {0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7, 0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7})
      faces.push_back(first + corner);
  }
  SurfaceT wall;
  ASSERT_TRUE(isSuccess(wall.SetTriangles(corners, faces)));
  for (const PointT& p : {PointT{2, -0.01, 1}, {2, 0.31, 1}, {-0.01, 0.1, 1}, {5.01, 0.25, 1}, {2, 0.1, -0.01}})
    EXPECT_NEAR(Off(wall, p), 0.01, 1e-9) << p.x << ' ' << p.y;
}

TEST_F(SurfaceTest, TubesAreBodies) {
  std::mt19937 random(42);
  std::normal_distribution<double> noise(0, 0.002);
  std::vector<PointT> points;
  for (double along = 0; along <= 12; along += 0.25) {
    for (int i = 0; i < 80; ++i) {
      const double angle = 2 * PI * i / 80, radius = 3 + noise(random);
      points.push_back({100 + along + noise(random), 200 + radius * std::cos(angle), 50 + radius * std::sin(angle)});
    }
  }
  const auto surface = Mesh(points);
  calculation.OptimizeForSearching(*surface);
  std::vector<std::vector<PointT>> rings;
  surface->GetOutline(rings);
  EXPECT_EQ(rings.size(), 2u);  // its two mouths, no holes
  for (double angle = 0.1; angle < 6.2; angle += 0.7) {
    EXPECT_NEAR(Off(*surface, {106.1, 200 + 3.5 * std::cos(angle), 50 + 3.5 * std::sin(angle)}), 0.5, 0.01);
    EXPECT_NEAR(Off(*surface, {106.1, 200 + 2.5 * std::cos(angle), 50 + 2.5 * std::sin(angle)}), -0.5, 0.01);
  }
  std::vector<std::vector<PointT>> chains;
  ASSERT_TRUE(isSuccess(calculation.CutWithPlane(*surface, {106.1, 0, 0}, {106.1, 1, 0}, {106.1, 0, 1}, chains)));
  ASSERT_EQ(chains.size(), 1u);
  EXPECT_EQ(chains[0].front().y, chains[0].back().y);
  EXPECT_EQ(chains[0].front().z, chains[0].back().z);
}

// A pipe measured with a total station: some points around it, every metre.
TEST_F(SurfaceTest, FewPointsAroundAPipeAreABodyToo) {
  for (const int around : {16, 24}) {
    std::vector<PointT> points;
    for (int along = 0; along <= 20; ++along) {
      for (int i = 0; i < around; ++i) {
        const double angle = 2 * PI * (i + 0.1) / around;
        points.push_back({double(along), 2 * std::cos(angle), 2 * std::sin(angle)});
      }
    }
    std::vector<std::vector<PointT>> chains;
    ASSERT_TRUE(isSuccess(calculation.CutWithPlane(*Mesh(points), {9.9, 0, 0}, {9.9, 1, 0}, {9.9, 0, 1}, chains)));
    ASSERT_EQ(chains.size(), 1u) << around;
    double way = 0;
    for (size_t i = 1; i < chains[0].size(); ++i)
      way += std::hypot(chains[0][i].y - chains[0][i - 1].y, chains[0][i].z - chains[0][i - 1].z);
    EXPECT_NEAR(way, 2 * around * 2 * std::sin(PI / around), 0.1) << around;
  }
}

// Neighbours in one row tell nothing about how the surface stands.
TEST_F(SurfaceTest, ProfilesOfARoadAreAField) {
  std::mt19937 random(1);
  std::normal_distribution<double> beside(0, 0.01), rough(0, 0.03);
  filter.minDistance = 15;
  for (const auto& [wide, deep] : {std::pair(10.0, 0.0), {10, 3}, {3.5, 2}}) {  // in a cutting or ditch, too
    std::vector<PointT> points;
    for (double x = 0; x <= 100; x += 10) {
      for (double y = -wide; y <= wide; y += 0.25)
        points.push_back({x + beside(random), y, rough(random) - std::clamp(wide - 1 - std::abs(y), 0.0, deep)});
    }
    const auto surface = Mesh(points);
    for (double x = 5; x < 100; x += 10) EXPECT_LT(std::abs(Off(*surface, {x, 0, -deep})), 0.1) << x;
  }
}

TEST_F(SurfaceTest, WallsThatTurnACornerAreWhole) {
  std::vector<PointT> points;
  for (double up = 0; up <= 3; ++up) {
    for (double along = 0; along <= 12; along += 2)
      points.push_back({along, 0, up}), points.push_back({12, along + 2, up});
  }
  const auto surface = Mesh(points);
  const double side = Off(*surface, {1, -0.02, 1.3});
  EXPECT_NEAR(std::abs(side), 0.02, 1e-3);
  for (double along = 1; along < 12; along += 0.5) {
    EXPECT_NEAR(Off(*surface, {along, -0.02, 1.3}), side, 1e-3) << along;
    EXPECT_NEAR(Off(*surface, {12.02, along, 1.3}), side, 1e-3) << along;
  }

  points.clear();  // a pit: its floor, and each wall down to it
  for (double x = 0; x <= 10; x += 0.5) {
    for (double y = 0; y <= 8; y += 0.5) {
      const double beside = 0.06 * std::sin(7 * x + 5 * y);
      points.push_back({x, y, 0});
      for (double z = 0; z <= 3; ++z) {
        if (x == 0 || x == 10) points.push_back({x, y + beside, z});
        if (y == 0 || y == 8) points.push_back({x + beside, y, z});
      }
    }
  }
  const auto pit = Mesh(points);
  for (const PointT& p :
       {PointT{5.1, 0.02, 1.3}, {9.98, 4.1, 1.3}, {5.1, 7.98, 1.3}, {0.02, 4.1, 1.3}, {5.1, 4.1, 0.02}})
    EXPECT_NEAR(Off(*pit, p), 0.02, 1e-3) << p.x << ' ' << p.y;

  points.clear();  // a tank without floor and roof
  for (int i = 0; i < 48; ++i) {
    for (double z = 0; z <= 6; z += 0.5)
      points.push_back({5 * std::cos(i * PI / 24), 5 * std::sin(i * PI / 24), z + 0.002 * std::sin(7 * i + z)});
  }
  const auto tank = Mesh(points);
  for (const double angle : {0.1, 1.6, 3.1, 4.6})
    EXPECT_GT(Off(*tank, {5.1 * std::cos(angle), 5.1 * std::sin(angle), 2.2}), 0.09) << angle;

  std::mt19937 random(8);
  std::uniform_real_distribution<double> anywhere(0, 1);
  points.clear();  // a house by hand: rows of four, the outer ones close to the corners
  for (const double along : {0.07, 2.0, 4.0, 6.0, 7.93}) {
    for (double up = 0; up <= 3; ++up) {
      const auto at = [&](double way) { return way + 0.1 * anywhere(random); };
      const auto off = [&] { return 0.01 * anywhere(random); };
      for (const PointT& p : {PointT{at(along), off(), at(up)},
                              {8 + off(), at(along), at(up)},
                              {at(along), 8 + off(), at(up)},
                              {off(), at(along), at(up)}})
        points.push_back(p);
    }
  }
  const auto byHand = Mesh(points);
  for (double along = 0.5; along < 8; along += 0.5) {
    for (const PointT& p : {PointT{along, -0.05, 1.3}, {8.05, along, 1.3}, {along, 8.05, 1.3}, {-0.05, along, 1.3}})
      EXPECT_GT(Off(*byHand, p), 0.01) << p.x << ' ' << p.y;
  }

  points.clear();  // a small scan of a house
  for (int i = 0; i < 1500; ++i) {
    const double along = 6 * anywhere(random), up = 3 * anywhere(random), face = i % 4 < 2 ? 0 : 6;
    points.push_back(i % 2 ? PointT{along, face, up} : PointT{face, along, up});
  }
  const auto house = Mesh(points);
  for (double along = 0.5; along < 6; along += 0.5) {
    for (double up = 0.5; up < 3; up += 0.5) {
      for (const PointT& p : {PointT{along, -0.1, up}, {6.1, along, up}, {along, 6.1, up}, {-0.1, along, up}})
        EXPECT_GT(Off(*house, p), 0) << p.x << ' ' << p.y << ' ' << p.z;
    }
  }
}

// By hand, too, but many points.
TEST_F(SurfaceTest, TheWallsOfAYardAreWhole) {
  std::mt19937 random(1);
  std::normal_distribution<double> off(0, 0.003);
  std::vector<PointT> points;
  for (double up = 0; up <= 4; up += 0.8) {
    for (double x = 0; x < 18; x += 0.5)
      points.push_back({x, off(random), up}), points.push_back({x + 0.5, 12 + off(random), up});
    for (double y = 0; y < 12; y += 0.5)
      points.push_back({18 + off(random), y, up}), points.push_back({off(random), y + 0.5, up});
  }
  const auto yard = Mesh(points);
  for (double x = 0.4; x < 18; x += 0.4) {
    for (const double y : {-0.05, 12.05}) EXPECT_NEAR(Off(*yard, {x, y, 1.3}), 0.05, 0.01) << x << ' ' << y;
  }
}

// A triangle that lies over others would turn the sign of some deviations there.
TEST_F(SurfaceTest, ASmallScanOfAPipeIsOneLayer) {
  constexpr double radius = 0.2;
  for (const unsigned seed : {1, 2, 3}) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> anywhere(0, 1);
    std::normal_distribution<double> noise(0, 0.003);
    std::vector<PointT> points;
    for (int i = 0; i < 1200; ++i) {
      const double angle = 2 * PI * anywhere(random), out = radius + noise(random);
      points.push_back({2 * anywhere(random), out * std::cos(angle), out * std::sin(angle)});
    }
    const auto pipe = Mesh(points);
    calculation.OptimizeForSearching(*pipe);
    int count = 0, wrong = 0;
    for (double along = 0.2; along < 1.8; along += 0.02) {
      for (double angle = 0; angle < 6.2; angle += 0.1, count += 2) {
        for (const double off : {-0.02, 0.02}) {
          const double out = radius + off;
          wrong += Off(*pipe, {along, out * std::cos(angle), out * std::sin(angle)}) * off <= 0;
        }
      }
    }
    EXPECT_LT(wrong, 0.003 * count) << seed;
  }
}

// One wrong triangle at the corner must not turn half a wall.
TEST_F(SurfaceTest, ASmallScanOfTwoWallsHasOneFront) {
  std::uniform_real_distribution<double> anywhere(0, 1);
  for (const unsigned seed : {68, 284}) {
    std::mt19937 random(seed);
    std::vector<PointT> points;
    for (int i = 0; i < 360; ++i) {
      const double along = 12 * anywhere(random), up = 3 * anywhere(random), off = 0.006 * anywhere(random);
      points.push_back(i % 2 ? PointT{along, off, up} : PointT{12 + off, along, up});
    }
    const auto walls = Mesh(points);
    const double side = Off(*walls, {6, -0.1, 1.5});
    for (double along = 0.5; along < 12; along += 0.5) {
      for (const PointT& p : {PointT{along, -0.1, 1.5}, {12.1, along, 1.5}})
        EXPECT_GT(Off(*walls, p) * side, 0) << seed << ": " << p.x << ' ' << p.y;
    }
  }
}

TEST_F(SurfaceTest, ProfilesOfTwoWallsAreABody) {
  std::mt19937 random(1);
  std::normal_distribution<double> beside(0, 0.01);
  std::vector<PointT> points;
  for (int x = 0; x <= 30; x += 2) {
    for (double up = 0; up <= 3; up += 0.25) {
      for (const double y : {0, 3}) points.push_back({x + beside(random), y, up});
    }
  }
  const auto surface = Mesh(points);
  for (double x = 3; x < 29; x += 2) EXPECT_NEAR(std::abs(Off(*surface, {x, 3.05, 1.2})), 0.05, 0.001) << x;
}

// The points of a profile lie near each other, the next profile far away.
TEST_F(SurfaceTest, ATunnelInProfilesIsWhole) {
  constexpr double radius = 4;
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.003);
  std::vector<PointT> points;
  for (int x = 0; x <= 60; x += 2) {
    for (int i = 0; i <= 36; ++i) {
      const double angle = PI * i / 36, out = radius + noise(random);
      points.push_back({x + noise(random), out * std::cos(angle), out * std::sin(angle)});
    }
  }
  const auto tunnel = Mesh(points);
  for (int x = 3; x < 60; x += 2) {
    for (double angle = 0.4; angle < 2.7; angle += 0.2) {
      for (const double off : {-0.05, 0.05}) {
        const PointT p{double(x), (radius + off) * std::cos(angle), (radius + off) * std::sin(angle)};
        EXPECT_NEAR(Off(*tunnel, p), off, 0.015) << x << ' ' << angle;
      }
    }
  }
}

TEST_F(SurfaceTest, BothWallsOfARampInProfilesLookInside) {
  for (const unsigned seed : {2, 4, 5}) {
    std::mt19937 random(seed);
    std::normal_distribution<double> noise(0, 0.005);
    std::vector<PointT> points;
    for (double x = 0; x <= 30; x += 1.5) {
      for (int i = -24; i <= 24; ++i) {
        const double way = i / 6.0, y = std::clamp(way, -2.0, 2.0), z = std::max(0.0, std::abs(way) - 2);
        points.push_back({x + noise(random), y + noise(random), z + noise(random)});
      }
    }
    const auto ramp = Mesh(points);
    for (double x = 3; x < 28; ++x) {
      for (const PointT& p : {PointT{x, -1.95, 1}, {x, 0, 0.05}, {x, 1.95, 1}})
        EXPECT_NEAR(Off(*ramp, p), 0.05, 0.02) << seed << ": " << x << ' ' << p.y;
    }
  }
}

TEST_F(SurfaceTest, ScannedWallsAreNoFieldAloneOrAroundAYard) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.002);
  std::uniform_real_distribution<double> beside(-0.04, 0.04);
  std::vector<PointT> points;
  const auto check = [&] {
    const auto surface = Mesh(points);
    for (double x = 0.5; x < 7; x += 0.1) EXPECT_NEAR(std::abs(Off(*surface, {x, 0.05, 1.2})), 0.05, 0.01) << x;
  };
  for (double along = 0.05; along < 8; along += 0.1) {
    for (double up = 0.05; up < 2; up += 0.1) {
      points.push_back({along + beside(random), noise(random), up + beside(random)});
      points.push_back({along + beside(random), 8 + noise(random), up + beside(random)});
    }
  }
  check();
  for (double x = 0.05; x < 8; x += 0.1) {
    for (double y = 0.05; y < 8; y += 0.1) points.push_back({x + beside(random), y + beside(random), noise(random)});
  }
  check();
}

// Near the instrument points lie closer than the ground is rough, and pieces of it stand upright.
TEST_F(SurfaceTest, ASectionThroughAPloughedFieldIsWhole) {
  std::mt19937 random(1);
  std::normal_distribution<double> clods(0, 0.1);
  std::vector<PointT> points;
  for (const auto& [size, apart] : {std::pair(15.0, 0.5), {0.3, 0.02}}) {
    for (double x = -size; x <= size; x += apart) {
      for (double y = -size; y <= size; y += apart) points.push_back({x, y, clods(random)});
    }
  }
  std::vector<std::vector<PointT>> chains;
  calculation.CutWithPlane(*Mesh(points), {0, 0.013, 0}, {1, 0.013, 0}, {0, 0.013, 1}, chains);
  EXPECT_EQ(chains.size(), 1u);
}

// Far from the scanner its points lie in rows.
TEST_F(SurfaceTest, TheFloorOfALongCorridorHasNoHoles) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.002);
  for (const double apart : {1.1, 2.5}) {
    std::vector<PointT> points;
    const auto add = [&](int row, double y, double z) {
      points.push_back({apart * row + noise(random), y + noise(random), z + noise(random)});
    };
    for (int row = 0; row < 20; ++row) {
      for (double way = 0; way <= 4; way += 0.1)
        add(row, way, 0), add(row, way, 3), add(row, 0, 0.75 * way), add(row, 4, 0.75 * way);
    }
    const auto surface = Mesh(points);
    for (int row = 3; row < 17; ++row)
      EXPECT_NEAR(std::abs(Off(*surface, {apart * (row + 0.5), 2, 0.05})), 0.05, 0.01) << row;
  }
}

TEST_F(SurfaceTest, NoiseIsThinnedWithinTheTolerance) {
  std::mt19937 random(1);
  std::normal_distribution<double> noise(0, 0.003);
  const auto hill = [](double x, double y) { return 3 * std::sin(x / 5) * std::cos(y / 7); };
  std::vector<PointT> points;
  for (double x = 0; x <= 20; x += 0.2) {
    for (double y = 0; y <= 20; y += 0.2) points.push_back({x, y, hill(x, y) + noise(random)});
  }
  calculation.GetBestPointsPreset(meshing);
  meshing.deviationErrorAbsoluteTolerance3D = 0.03f;
  const auto surface = Mesh(points);
  EXPECT_LT(Count(*surface), 2000u);
  EXPECT_GT(Count(*surface), 50u);
  for (double x = 1; x < 19; x += 2.3) {
    for (double y = 1; y < 19; y += 1.7) EXPECT_LT(std::abs(Off(*surface, {x, y, hill(x, y)})), 0.05);
  }
}

TEST_F(SurfaceTest, CancelledHalfWay) {
  struct HalfC : Calculation3D::ProgressStateC {
    void OnProgress(double part) override {
      if (part >= 0.5) Cancel();
    }
  } half;
  progress = &half;
  const auto surface = Mesh(Grid(0, 0, [](double, double) { return 0.0; }), RC3_Cancelled);
  EXPECT_EQ(Count(*surface), 0u);
}

TEST_F(SurfaceTest, FilesAndCuts) {
  // a cube of 2 m whose faces came with any sense
  const std::vector<PointT> c{{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2}, {0, 2, 2}};
  SurfaceT cube;
  ASSERT_EQ(cube.SetTriangles(c, {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7, 0, 1, 5, 0, 5, 4,
                                  1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7}),
            RC3_Ok);
  EXPECT_EQ(cube.SetTriangles(c, {0, 1, 8}), RC3_BadIndex);
  EXPECT_NEAR(Off(cube, {3, 3, 3}), std::sqrt(3), 1e-9);  // off a corner, and outside
  EXPECT_NEAR(Off(cube, {1, 1, 0.2}), -0.2, 1e-9);
  const auto cut = [&](double z) {
    std::vector<std::vector<PointT>> chains;
    calculation.CutWithPlane(cube, {0, 0, z}, {1, 0, z}, {0, 1, z}, chains);
    return chains;
  };
  ASSERT_EQ(cut(1).size(), 1u);
  EXPECT_EQ(cut(1)[0].size(), 9u);
  ASSERT_EQ(cut(2).size(), 1u);  // in the plane of a face: its outline
  EXPECT_EQ(cut(2)[0].size(), 5u);
  EXPECT_TRUE(cut(3).empty());

  const auto path = host.Root() / "cube.dxf";
  ASSERT_EQ(calculation.SaveSurface(Calculation3D::FK_Dxf, StringC::FromPath(path), cube), RC3_Ok);
  SurfaceT read;
  uint32_t errors = 9;
  ASSERT_EQ(calculation.LoadSurface(Calculation3D::FK_Dxf, StringC::FromPath(path), read, errors), RC3_Ok);
  EXPECT_EQ(Count(read), 12u);
  EXPECT_EQ(errors, 0u);
  std::filesystem::resize_file(path, 700);
  EXPECT_EQ(calculation.LoadSurface(Calculation3D::FK_Dxf, StringC::FromPath(path), read, errors), RC3_BadFile);
  EXPECT_EQ(Count(read), 12u);  // what was there stays
  EXPECT_EQ(calculation.LoadSurface(Calculation3D::FK_Msh, StringC::FromPath(path), read, errors), RC3_BadFile);

  const auto stl = host.Root() / "part.stl";
  std::ofstream(stl)
      << "solid part\nfacet normal 0 0 1\nouter loop\nvertex 0 0 0\nvertex 1 0 0\nvertex 0 1 0\nendloop\nendfacet\n"
         "facet normal 0 0 1\nouter loop\nvertex 0 0 0\nvertex 0 0 0\nvertex 0 1 0\nendloop\nendfacet\nendsolid part\n"
         "solid other\nfacet normal 0 0 1\nouter loop\nvertex 5 0 0\nvertex 6 0 0\nvertex 5 1 0\nendloop\nendfacet\n"
         "endsolid other\n";
  ASSERT_EQ(calculation.LoadSurface(Calculation3D::FK_Stl, StringC::FromPath(stl), read, errors), RC3_Ok);
  EXPECT_EQ(Count(read), 2u) << "two bodies";
  EXPECT_EQ(errors, 1u);
  std::string binary(84 + 50, '\0');
  const uint32_t one = 1;
  const float corners[] = {0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0};
  std::memcpy(binary.data() + 80, &one, 4), std::memcpy(binary.data() + 84, corners, sizeof corners);
  std::ofstream(stl, std::ios::binary) << binary;
  EXPECT_EQ(calculation.LoadSurface(Calculation3D::FK_Stl, StringC::FromPath(stl), read, errors), RC3_Ok);
  std::ofstream(stl, std::ios::binary) << binary.substr(0, 120);
  EXPECT_EQ(calculation.LoadSurface(Calculation3D::FK_Stl, StringC::FromPath(stl), read, errors), RC3_BadFile);
}

TEST_F(SurfaceTest, BusinessKnowsItsLastSurface) {
  std::shared_ptr<ABL::BusinessI> business;
  ASSERT_TRUE(ABL::BusinessContainerC::Instance()->GetBusiness(31, business));
  auto* own = dynamic_cast<SUR::SurfaceBusinessC*>(business.get());
  ASSERT_TRUE(own && own->GetCalculation3D());
  EXPECT_FALSE(own->GetSurfacePtr());
}

// A step of 2 x 1 m in a block, inserted twice: moved, turned by 90 degrees and doubled; and as a row of three.
TEST_F(SurfaceTest, BlocksOfADrawing) {
  const auto path = host.Root() / "blocks.dxf";
  std::ofstream(path) << "0\nSECTION\n2\nBLOCKS\n0\nBLOCK\n2\nSTEP\n10\n1\n20\n1\n30\n0\n"
                         "0\n3DFACE\n10\n1\n20\n1\n30\n0\n11\n3\n21\n1\n31\n0\n12\n3\n22\n2\n32\n0\n"
                         "0\nPOINT\n10\n3\n20\n1\n30\n0.5\n"
                         "0\nPOLYLINE\n70\n64\n0\nVERTEX\n70\n192\n10\n50\n20\n0\n0\nVERTEX\n70\n192\n10\n51\n20\n0\n"
                         "0\nVERTEX\n70\n192\n10\n51\n20\n1\n0\nVERTEX\n70\n192\n10\n50\n20\n1\n"
                         "0\nVERTEX\n70\n128\n71\n1\n72\n-2\n73\n3\n74\n4\n0\nENDBLK\n"  // without SEQEND
                         "0\nBLOCK\n2\nOTHER\n10\n0\n20\n0\n0\nENDBLK\n0\nENDSEC\n"
                         "0\nSECTION\n2\nENTITIES\n"
                         "0\nINSERT\n1001\nAPP\n2\nSTEP\n10\n100\n20\n200\n30\n10\n41\n2\n42\n2\n43\n2\n50\n90\n"
                         "0\nINSERT\n2\nSTEP\n10\n0\n20\n0\n70\n3\n44\n5\n0\nENDSEC\n0\nEOF\n";
  std::vector<PointT> points;
  ASSERT_TRUE(ReadDxfPoints(path, false, points));
  ASSERT_EQ(points.size(), 4u);
  EXPECT_NEAR(points[0].x, 100, 1e-9);  // 2 m along x, doubled, now along y
  EXPECT_NEAR(points[0].y, 204, 1e-9);
  EXPECT_NEAR(points[0].z, 11, 1e-9);
  EXPECT_NEAR(points[3].x, 12, 1e-9);  // the third of the row
  ASSERT_TRUE(ReadDxfPoints(path, true, points));
  EXPECT_EQ(points.size(), 4u * (3 + 4));
  SurfaceT surface;
  uint32_t errors = 0;
  ASSERT_TRUE(isSuccess(calculation.LoadSurface(Calculation3D::FK_Dxf, StringC::FromPath(path), surface, errors)));
  EXPECT_EQ(Count(surface), 4u * (1 + 2));
  EXPECT_EQ(errors, 0u);

  std::string drawing = *BSS::ReadFile(path);  // a damaged base point would move everything in the block
  drawing.replace(drawing.find("STEP\n10\n1\n") + 8, 1, "l");
  std::ofstream(path) << drawing;
  EXPECT_FALSE(ReadDxfPoints(path, false, points));
}
}
