#include "TunnelTest.h"
#include "app/JobHelper.h"
#include "causeway/dtm/CWT_DtmCreator.h"
#include "geometry/Plane.h"

namespace CWT {
namespace {
using ResultT = TunnelBusinessC::CreationResult;

struct ProgressS : DtmCreatorProgressI {
  int reports = 0, allowed = 1 << 30;
  bool ReportProgress(float, uint32_t) override { return ++reports <= allowed; }
};

std::vector<GMP::TriangleC> Read(const ResultT& result) {
  ABL::JobHelperC job;
  Ptr<GMP::TerrainModelC> terrain;
  std::vector<GMP::TriangleC> triangles;
  if (job.Open(result.DtmJobName, result.DtmJobDevice)) RCL::LoadTerrainModel(*job.GetDatabase(), terrain);
  GMP::TriangleC triangle({}, {}, {});
  for (int i = 0; terrain && terrain->GetTriangle(i, triangle) == 0; ++i) triangles.push_back(triangle);
  return triangles;
}
double GetArea(const std::vector<GMP::TriangleC>& triangles) {
  double area = 0;
  for (const auto& t : triangles) {
    const auto way = [&](int i) {
      return std::array{t.GetPoint(i).GetX() - t.GetPoint(0).GetX(), t.GetPoint(i).GetY() - t.GetPoint(0).GetY(),
                        t.GetPoint(i).GetZ() - t.GetPoint(0).GetZ()};
    };
    const auto a = way(1), b = way(2);
    area += std::hypot(a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]) / 2;
  }
  return area;
}
// Places all over a triangle
template <class F>
void ForPlaces(const GMP::TriangleC& triangle, F&& visit) {
  constexpr int PARTS = 4;
  for (int i = 0; i <= PARTS; ++i) {
    for (int k = 0; i + k <= PARTS; ++k) {
      const std::array weights{double(i) / PARTS, double(k) / PARTS, double(PARTS - i - k) / PARTS};
      double x = 0, y = 0, z = 0;
      for (int c = 0; c < 3; ++c) {
        const GMP::Point3DC& corner = triangle.GetPoint(c);
        x += weights[c] * corner.GetX(), y += weights[c] * corner.GetY(), z += weights[c] * corner.GetZ();
      }
      visit(GMP::Point3DC(x, y, z));
    }
  }
}
// The middles of edges that one triangle alone has: where the surface ends
std::vector<GMP::Point3DC> GetBorder(const std::vector<GMP::TriangleC>& triangles) {
  std::map<std::array<long, 3>, std::pair<GMP::Point3DC, int>> edges;
  for (const auto& triangle : triangles) {
    for (int i = 0; i < 3; ++i) {
      const GMP::Point3DC &a = triangle.GetPoint(i), &b = triangle.GetPoint((i + 1) % 3);
      const GMP::Point3DC middle(std::midpoint(a.GetX(), b.GetX()), std::midpoint(a.GetY(), b.GetY()),
                                 std::midpoint(a.GetZ(), b.GetZ()));
      auto& edge =
          edges[{std::lround(middle.GetX() * 1e5), std::lround(middle.GetY() * 1e5), std::lround(middle.GetZ() * 1e5)}];
      edge.first = middle, ++edge.second;
    }
  }
  std::vector<GMP::Point3DC> border;
  for (const auto& [key, edge] : edges)
    if (edge.second == 1) border.push_back(edge.first);
  return border;
}
constexpr char PIPE[] =
    "section 1000 of Tube -4 1.5 arc 4 1.5 radius 4 arc -4 1.5 radius 4\n"
    "section 1250 of Tube -4 1.5 arc 4 1.5 radius 4 arc -4 1.5 radius 4\n";
}

class TunnelSurfaceTest : public TunnelTest {};

// A pipe that is straight for 100 m and then bends to the right: its surface is known
TEST_F(TunnelSurfaceTest, APipeInACurve) {
  constexpr double BEND = 90;
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 100\narc 150 radius 90\nprofile 0 50 250 50\n"
      "layer Tube centreline CL lines (CL)\n" +
      std::string(PIPE));
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  const ResultT result = business.CreateDtm(nullptr, 0, 0);
  ASSERT_EQ(result.Status, TunnelBusinessC::DTM_Made);
  EXPECT_FALSE(result.HasGaps);
  EXPECT_NEAR(result.Chainage, 1000, 1e-6);
  const auto triangles = Read(result);
  double largest = 0;
  for (const auto& triangle : triangles) {
    ForPlaces(triangle, [&](const GMP::Point3DC& p) {
      const double aside = p.GetY() < 100 ? p.GetX() : BEND - std::hypot(p.GetX() - BEND, p.GetY() - 100);
      largest = std::max(largest, std::abs(std::hypot(aside, p.GetZ() - 51.5) - 4));
    });
  }
  EXPECT_LT(largest, 0.005);
  EXPECT_NEAR(GetArea(triangles) / (2 * std::numbers::pi * 4 * 250), 1, 1e-3);
  EXPECT_LT(triangles.size(), 30000u);
}

// Walls lean outwards, the cross slope changes, an arc grows out of the roof, the axis climbs over a crest, and the
// task moves the tunnel: all of the surface is where points are measured against
TEST_F(TunnelSurfaceTest, AnythingThatChanges) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 20 station 1000\nstraight 30\nclothoid 40 to 120\narc 50 radius 120\n"
      "profile 0 50 60 56 curve 40 120 54\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -3 0 line -5 4 line 5 4 line 3 0 line -3 0\n"
      "section 1050 of Tube -3 0 line -5 4 arc 5 4 radius 6 line 3 0 line -3 0\n"
      "section 1120 of Tube -3 0 line -5 5 arc 5 5 radius 5.5 line 3 0 line -3 0\n"
      "super Tube 1010 slope 0 pivot 0 0\nsuper Tube 1035 slope 0.06 pivot 3 0\n");
  UseCrossSlopes();
  for (const bool isSquare : {false, true}) {
    TunnelBusinessC business;
    CW::RoadBusinessConfig config;
    using TunnelT = CW::RoadBusinessConfig::TunnelCfg;
    config.Tunnel.ProfileDefinition = isSquare ? TunnelT::TP_Perpendicular : TunnelT::TP_Vertical;
    ASSERT_TRUE(business.SetConfig(config) && Load(business));
    const ResultT result = business.CreateDtm(nullptr, 1115, 1005);  // ends in any order
    ASSERT_EQ(result.Status, TunnelBusinessC::DTM_Made);
    EXPECT_FALSE(result.HasGaps);
    const auto triangles = Read(result);
    double largest = 0;
    for (size_t i = 0; i < triangles.size(); i += 41) {
      ForPlaces(triangles[i], [&](const GMP::Point3DC& p) {
        const double offset = std::abs(Measure(business, p));
        largest = std::isnan(offset) ? 9 : std::max(largest, offset);
      });
    }
    EXPECT_LT(largest, 0.005);
    for (const GMP::Point3DC& place : GetBorder(triangles)) {
      const double chainage = business.CalculateProjection(place)->GetChainage(CW::MVI_ActSta).GetValue().GetDbl();
      EXPECT_LT(std::min(std::abs(chainage - 1005), std::abs(chainage - 1115)), 0.01) << "a crack";
    }
    EXPECT_GT(triangles.size(), 100u);
    EXPECT_LT(triangles.size(), 20000u);
  }
}

TEST_F(TunnelSurfaceTest, OldAndNewSurfaces) {
  const std::string axis =
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 250\nprofile 0 50 250 50\n"
      "layer Tube centreline CL lines (CL)\n";
  Fill(axis + PIPE);
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  ProgressS progress;
  const ResultT first = business.CreateDtm(&progress, 1000, 1100);
  ASSERT_EQ(first.Status, TunnelBusinessC::DTM_Made);
  const double area = GetArea(Read(first));
  EXPECT_NEAR(area, 2 * std::numbers::pi * 400, 3);

  // Made of the same: used again
  progress.reports = 0;
  const ResultT again = business.CreateDtm(&progress, 1000, 1100);
  EXPECT_EQ(again.DtmJobName, first.DtmJobName);
  EXPECT_EQ(again.Chainage, first.Chainage);
  EXPECT_EQ(progress.reports, 0);

  // Stopped: the old one stays
  progress.allowed = 1;
  EXPECT_EQ(business.CreateDtm(&progress, 1000, 1200).Status, TunnelBusinessC::DTM_Stopped);
  EXPECT_EQ(GetArea(Read(first)), area);

  // Another design under the same names
  Clear();
  Fill(axis +
       "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
       "section 1250 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n");
  const ResultT revised = business.CreateDtm(nullptr, 1000, 1100);
  EXPECT_EQ(revised.DtmJobName, first.DtmJobName);
  EXPECT_NEAR(GetArea(Read(revised)), 2400, 1e-6);
  EXPECT_EQ(Read(revised).size(), 8u);

  // The same walls with an equation: the range ends 50 m further on
  Clear();
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 250\nequation back 1050 ahead 1000\n"
      "profile 0 50 250 50\nlayer Tube centreline CL lines (CL)\n"
      "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
      "section 1250 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n");
  EXPECT_NEAR(GetArea(Read(business.CreateDtm(nullptr, 1000, 1100))), 3600, 1e-6);

  // From 1100 on it is wider, with a corner more in the roof
  Clear();
  Fill(axis +
       "section 1000 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
       "section 1100 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n"
       "section 1100 of Tube -6 0 line -6 4 line 0 4 line 6 4 line 6 0 line -6 0\n"
       "section 1250 of Tube -6 0 line -6 4 line 0 4 line 6 4 line 6 0 line -6 0\n");
  for (const auto& [end, walls] : {std::pair(1100, 2400), {1250, 7200}}) {
    const ResultT widened = business.CreateDtm(nullptr, 1000, end);
    EXPECT_FALSE(widened.HasGaps);
    EXPECT_NEAR(GetArea(Read(widened)), walls, 0.1);
  }

  // A hole in the design is told, and such a surface isn't used again
  Clear();
  Fill(axis + PIPE +
       "section 1100 of Tube -4 1.5 arc 4 1.5 radius 4 arc -4 1.5 radius 4\n"
       "section 1150 of Tube -4 0 line -4 4 line 4 4 line 4 0 line -4 0\n");
  for (int i = 0; i < 2; ++i) {
    progress = {};
    const ResultT holed = business.CreateDtm(&progress, 0, 0);
    EXPECT_EQ(holed.Status, TunnelBusinessC::DTM_Made);
    EXPECT_TRUE(holed.HasGaps);
    EXPECT_GT(progress.reports, 0);
    EXPECT_NEAR(GetArea(Read(holed)), area, 1e-6);
  }
}

// Whatever moves the surface makes a new one
TEST_F(TunnelSurfaceTest, AnotherSetting) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 250\nprofile 0 50 250 50\n"
      "layer Tube centreline CL lines (CL)\n" +
      std::string(PIPE));
  const TunnelStageT<InspectMethodC> stage;
  ASSERT_TRUE(stage.task->GetLayerFromDb());
  const auto isMadeAnew = [&] {
    ProgressS progress;
    EXPECT_EQ(DtmCreatorC({}).Create(*stage.method, stage.GetLayer(), &progress).Status, TunnelBusinessC::DTM_Made);
    return progress.reports > 0;
  };
  stage.task->SetApplyShiftTunnel(true), stage.task->SetShiftBeginTunnel(0.1);
  EXPECT_TRUE(isMadeAnew());
  const std::function<void()> changes[] = {
      [&] { stage.settings->SetItemVal(TunnelConfigModelC::MI_PendularLength, 2.5); },
      [&] { stage.task->SetShiftTunnelMethod(TSHIFT_Linear); },
      [&] { stage.task->SetShiftEndTunnel(0.2); },
      [&] { stage.task->SetChainageBeginTunnel(RCL::ChainageC(1050)); },
      [&] { stage.task->SetChainageEndTunnel(RCL::ChainageC(1150)); },
      [&] { stage.task->SetBeforeAfterHoriz(CW::OUT_Zero); },
      [&] { stage.task->SetBeforeAfterVert(CW::OUT_Holds); }};
  for (const auto& change : changes) {
    change();
    EXPECT_TRUE(isMadeAnew()) << &change - changes;
    EXPECT_FALSE(isMadeAnew()) << &change - changes;
  }
}

// The terrain that the user works with can have the same name
TEST_F(TunnelSurfaceTest, AnotherJobOfThatName) {
  Fill(
      "job tunnel\nline CL at 0 0 azimuth 0 station 1000\nstraight 250\nprofile 0 50 250 50\n"
      "layer Tube centreline CL lines (CL)\n" +
      std::string(PIPE));
  ODM::DbDatabaseC* terrain = ABL::AblTestC::NewJob("Tube_DTM", ABL::AppSystemInfoC::JM_DtmJob);
  TunnelBusinessC business;
  ASSERT_TRUE(Load(business));
  const ResultT result = business.CreateDtm(nullptr, 0, 0);
  ASSERT_EQ(result.Status, TunnelBusinessC::DTM_Made);
  EXPECT_FALSE(Read(result).empty());
  ODM::DbFeatureIteratorC features;
  ODM::DbFeatureExtentC(*terrain).Select(features);
  EXPECT_FALSE(features.First());
  ABL::AblTestC::NewJob("Next tunnel", ABL::AppSystemInfoC::JM_TunnelJob);
  EXPECT_EQ(business.CreateDtm(nullptr, 0, 0).DtmJobName, result.DtmJobName);
}
}
