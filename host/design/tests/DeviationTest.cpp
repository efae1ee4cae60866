#include "design/Deviation.h"

#include <gtest/gtest.h>

#include <random>

#include "base/TestHost.h"

namespace QTN {
namespace {
using PointT = ZETA::Vector3T;
using SurfaceT = Calculation3D::Surface;
using enum ProjectionData::ScalarT;

class LevelC : public ProjectorI {  // a floor at 20
 public:
  void Project(ProjectionData& data, const PointT& p) const override {
    if (p.x < 0) return;
    data[S_Distance] = p.z - 20;
    data.SetFoot({p.x, p.y, 20});
    data.Normal = {0, 0, 1};
  }
};

std::shared_ptr<SurfaceT> MakeBox(const PointT& low, const PointT& high) {
  std::vector<PointT> corners;
  for (int i = 0; i < 8; ++i)
    corners.push_back({i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z});
  auto box = std::make_shared<SurfaceT>();
  EXPECT_TRUE(isSuccess(box->SetTriangles(corners, {0, 1, 3, 0, 3, 2, 4, 5, 7, 4, 7, 6, 0, 1, 5, 0, 5, 4,
                                                    2, 3, 7, 2, 7, 6, 0, 2, 6, 0, 6, 4, 1, 3, 7, 1, 7, 5})));
  return box;
}
// A strip of long triangles that is bent and tilted, as road and tunnel surfaces are
std::shared_ptr<SurfaceT> MakeStrip(int ribs) {
  std::vector<PointT> vertices;
  std::vector<uint32_t> corners;
  for (int i = 0; i <= ribs; ++i) {
    const double across = 0.2 * i, height = 400 + std::sin(across);
    vertices.push_back({500000 + across, 5300000, height});
    vertices.push_back({500000 + across, 5301000, height + 30});
    if (i == 0) continue;
    const auto v = uint32_t(2 * i);
    for (const uint32_t corner : {v - 2, v, v - 1, v, v + 1, v - 1}) corners.push_back(corner);
  }
  auto strip = std::make_shared<SurfaceT>();
  EXPECT_TRUE(isSuccess(strip->SetTriangles(vertices, corners)));
  return strip;
}
}

TEST(DeviationTest, SignThenOffset) {
  const struct {
    bool invert;
    double offset, height, deviation, foot;
  } cases[] = {{false, 0, 20.3, 0.3, 20},         {true, 0.05, 20.3, -0.35, 19.95}, {false, 0.05, 20.3, 0.25, 20.05},
               {false, 0.05, 19.9, -0.15, 20.05}, {false, 0.05, 20, -0.05, 20.05},  {true, 0.05, 20, -0.05, 19.95}};
  for (const auto& c : cases) {
    const ProjectionData data = ComputeDeviation(LevelC(), {5, 6, c.height}, {.invert = c.invert, .offset = c.offset});
    EXPECT_NEAR(data[S_Distance], c.deviation, 1e-12) << c.height;
    EXPECT_NEAR(data[S_ProjectionZ], c.foot, 1e-9) << c.height;
    EXPECT_EQ(data.Normal.z, c.invert ? -1 : 1);
    EXPECT_TRUE(std::isnan(data[S_Chainage]));
  }
  EXPECT_FALSE(ComputeDeviation(LevelC(), {-1, 0, 20}, {.invert = true, .offset = 1}).IsValid());
  EXPECT_FALSE(ComputeDeviation(LevelC(), {1, 0, GMP::NaN()}, {}).IsValid());
  const DeviationRulesS limits{.low = -0.5, .high = 0.5};
  EXPECT_TRUE(limits.IsWithin(0.5) && limits.IsWithin(-0.5) && !limits.IsWithin(0.51) && !limits.IsWithin(GMP::NaN()));
}

TEST(DeviationTest, ChainageAndOffsetsOfAnAxis) {
  BSS::TestHostC host;
  const auto line = MakePtr<GMP::Polyline3DC>();
  line->AddSegment(GMP::LineC(GMP::Point3DC(0, 0, 10), GMP::Point3DC(0, 100, 20)));
  const Ptr<RCL::StringlineC> axis = MakePtr<RCL::StringlineC>(line);
  const ProjectionData data = ComputeDeviation(LevelC(), {3, 40, 20.1}, {.axis = axis});
  EXPECT_NEAR(data[S_Distance], 0.1, 1e-9);
  EXPECT_NEAR(data[S_Chainage], 40, 1e-9);
  EXPECT_NEAR(data[S_OffsetHz], 3, 1e-9);
  EXPECT_NEAR(data[S_OffsetVt], 6.1, 1e-9);  // straight up, also where the axis rises
}

TEST(DeviationTest, BodiesHaveAnInside) {
  const SurfaceProjectorC box(MakeBox({0, 0, 0}, {10, 4, 0.5}));
  const struct {
    PointT at;
    double distance;
  } cases[] = {{{5, 2, 0.25}, -0.25}, {{5, 2, 0.6}, 0.1}, {{5, 2, -1}, 1},    {{9.9, 2, 0.25}, -0.1},
               {{13, 8, 0.2}, 5},     {{13, 4, 0.25}, 3}, {{-2, -1, 2.5}, 3}, {{10, 4, 0.5}, 0}};
  for (const auto& c : cases)
    EXPECT_NEAR(ComputeDeviation(box, c.at, {})[S_Distance], c.distance, 1e-9) << c.at.x << ' ' << c.at.y;
}

// Every triangle of every mesh, one after the other, finds the same: near and far, beside it and beyond its ends
TEST(DeviationTest, FindsTheNearestOfAllTriangles) {
  const auto strip = MakeStrip(400);
  Calculation3D calculation;
  std::mt19937 random(5);
  std::uniform_real_distribution<double> east(499990, 500090), north(5299950, 5301050), height(380, 450);
  std::vector<PointT> points;
  for (int i = 0; i < 9000; ++i) points.push_back({east(random), north(random), height(random)});
  points[17].z = GMP::NaN();

  std::vector<PointT> feet;  // before the mesh is prepared for searching all triangles are looked at
  for (int i = 0; i < 200; ++i) {
    uint32_t triangle = 0;
    feet.emplace_back();
    calculation.ProjectPoint(*strip, points[size_t(i)], feet.back(), triangle);
  }
  std::vector<std::atomic<int>> taken(points.size());
  std::vector<ProjectionData> found(points.size());
  ASSERT_EQ(ComputeDeviations(SurfaceProjectorC(strip), points, {},
                              [&](size_t i, const ProjectionData& data) { ++taken[i], found[i] = data; }),
            RC3_Ok);
  for (size_t i = 0; i < points.size(); ++i) {
    ASSERT_EQ(taken[i], 1);
    ASSERT_EQ(found[i].IsValid(), i != 17);
    if (i >= feet.size() || i == 17) continue;
    EXPECT_NEAR(found[i][S_ProjectionX], feet[i].x, 1e-6);
    EXPECT_NEAR(found[i][S_ProjectionY], feet[i].y, 1e-6);
    EXPECT_NEAR(found[i][S_ProjectionZ], feet[i].z, 1e-6);
  }
}

TEST(DeviationTest, StopsWhenCancelled) {
  struct StopC : Calculation3D::ProgressStateC {
    void OnProgress(double) override { Cancel(), ++asked; }
    std::atomic<int> asked = 0;
  } stop;
  const std::vector<PointT> points(2000000, PointT{1, 1, 21});
  std::atomic<size_t> count = 0;
  const auto take = [&](size_t, const ProjectionData&) {
    ++count;
    while (stop.asked < 2)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the first answer counts by then
  };
  EXPECT_EQ(ComputeDeviations(LevelC(), points, {}, take, &stop), RC3_Cancelled);
  EXPECT_LT(count, points.size());
}

TEST(DeviationTest, BoxesSideBySide) {
  std::vector<BoxS> boxes(300);
  for (size_t i = 0; i < boxes.size(); ++i) {
    boxes[i].Add({double(i), 0, 0});
    boxes[i].Add({double(i) + 0.5, 1, 3});
  }
  boxes.push_back({{-HUGE_VAL, -HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL, HUGE_VAL}});
  const BoxIndexC index(boxes);
  std::set<uint32_t> offered;
  index.FindNearest({100.2, 0.5, 1}, [&](uint32_t i) {
    offered.insert(i);
    return i == 100 ? 0.0 : HUGE_VAL;
  });
  EXPECT_TRUE(offered.contains(100) && offered.contains(300));
  EXPECT_LT(offered.size(), 30u);
  offered.clear();
  index.FindOnPlane({7.25, 0, 0}, {1, 0, 0}, [&](uint32_t i) { offered.insert(i); });
  EXPECT_EQ(offered, (std::set<uint32_t>{7, 300}));
}

TEST(DeviationTest, CutsHaveThePositiveSideOnTheirRight) {
  Calculation3D calculation;
  const auto box = MakeBox({0, 0, 0}, {4, 2, 3});
  for (const bool prepared : {false, true}) {
    if (prepared) calculation.OptimizeForSearching(*box);
    for (const double z : {0.0, 1.0, 3.0}) {  // on faces too
      std::vector<std::vector<PointT>> chains;
      ASSERT_TRUE(isSuccess(calculation.CutWithPlane(*box, {0, 0, z}, {1, 0, z}, {0, 1, z}, chains)));
      ASSERT_EQ(chains.size(), 1u) << z;
      double area = 0;  // counter-clockwise when one looks up, along the normal: clockwise from above
      for (size_t i = 1; i < chains[0].size(); ++i)
        area += (chains[0][i - 1].x * chains[0][i].y - chains[0][i].x * chains[0][i - 1].y) / 2;
      EXPECT_NEAR(area, -8, 1e-9) << z;
    }
  }
  std::vector<std::vector<PointT>> chains;
  const auto strip = MakeStrip(10);
  calculation.CutWithPlane(*strip, {0, 5300500, 0}, {1, 5300500, 0}, {0, 5300500, 1}, chains);  // looks south
  ASSERT_EQ(chains.size(), 1u);
  EXPECT_LT(chains[0].size(), 25u);
  // What is above lies on the right of those who go left: east, for one who looks south
  EXPECT_NEAR(chains[0].back().x - chains[0].front().x, 2, 1e-6);
}
}
