#include <gtest/gtest.h>

#include <fstream>

#include "gui/Script.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Cylinder.h"
#include "primitives/SAU_Planes.h"
#include "surfaces/SAU_Profiles.h"
#include "surfaces/SAU_Surface.h"

namespace {
using namespace SAU;
using DataT = ProjectionData;

std::shared_ptr<PrimitiveI> Make(std::shared_ptr<PrimitiveI> shape, const std::vector<Point>& points,
                                 const std::vector<double>& lengths = {}) {
  for (const Point& point : points) shape->AddPoint(point, L"");
  for (size_t i = 0; i < lengths.size(); ++i) shape->SetLength(i, lengths[i]);
  return shape->Compute() ? shape : nullptr;
}
void ExpectFoot(const ProjectionData& data, const Point& foot) {
  EXPECT_LT(Length(data.GetFoot() - foot), 1e-9)
      << data.GetFoot().x << ' ' << data.GetFoot().y << ' ' << data.GetFoot().z;
}

TEST(Reference, PrimitivesAnswerSignedDistanceAndFoot) {
  const std::vector<Point> axis{{0, 0, 10}, {20, 0, 10}};
  const struct {
    const char* name;
    std::shared_ptr<PrimitiveI> shape;
    Point point;
    double distance;
    Point foot;
  } cases[] = {
      {"above", Make(std::make_shared<PlaneHz>(), {{5, 5, 20}}), {1, 2, 20.3}, 0.3, {1, 2, 20}},
      {"right of an upright plane, whatever the heights",
       Make(std::make_shared<PlaneVt>(), {{0, 0, 5}, {0, 10, 90}}),
       {2, 3, 7},
       2,
       {0, 3, 7}},
      {"counter-clockwise from above",
       Make(std::make_shared<Plane>(), {{0, 0, 1}, {9, 0, 1}, {0, 9, 1}}),
       {2, 2, 0},
       -1,
       {2, 2, 1}},
      {"inside a cylinder", Make(std::make_shared<Cylinder>(), axis, {2}), {5, 0, 11.5}, -0.5, {5, 0, 12}},
      {"the point that defines its end",
       Make(std::make_shared<Cylinder>(), {{5010, 2010, 101}, {5040, 2050, 103}}, {2}),
       {5040, 2050, 103},
       0,
       {5040, 2050, 103}},
      {"beyond its end", Make(std::make_shared<Cylinder>(), axis, {2}), {23, 0, 11}, 3, {20, 0, 11}},
      {"in the bore of a pipe", Make(std::make_shared<HollowCylinder>(1), axis, {2}), {5, 0, 10.4}, 0.6, {5, 0, 11}},
      {"in its wall", Make(std::make_shared<HollowCylinder>(1), axis, {2}), {5, 0, 11.9}, -0.1, {5, 0, 12}},
      {"beside a cone", Make(std::make_shared<Cone>(), axis, {4, 2}), {10, 0, 14}, 1, {10, 0, 13}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    ASSERT_TRUE(c.shape);
    ProjectionData data;
    c.shape->Project(data, c.point);
    EXPECT_NEAR(data[DataT::S_Distance], c.distance, 1e-9);
    ExpectFoot(data, c.foot);
  }
}

TEST(Reference, PointsThatMakeNoShapeAreRefused) {
  EXPECT_FALSE(Make(std::make_shared<PlaneVt>(), {{3, 4, 5}, {3, 4, 9}})) << "one above the other";
  EXPECT_FALSE(Make(std::make_shared<Plane>(), {{0, 0, 0}, {1, 1, 1}, {2, 2, 2}})) << "in line";
  EXPECT_FALSE(Make(std::make_shared<Cylinder>(), {{1, 1, 1}, {1, 1, 1}}, {2})) << "no axis";
  EXPECT_FALSE(Make(std::make_shared<Cylinder>(), {{0, 0, 0}, {1, 0, 0}}, {0})) << "no radius";
  EXPECT_FALSE(Make(std::make_shared<HollowCylinder>(3), {{0, 0, 0}, {1, 0, 0}}, {2})) << "the bore is wider";
  EXPECT_FALSE(Make(std::make_shared<Cone>(), {{0, 0, 0}, {1, 0, 0}}, {NAN, 2})) << "no first radius";
  EXPECT_FALSE(Make(std::make_shared<Cone>(), {{0, 0, 0}, {1, 0, 0}}, {2, NAN})) << "no second radius";
}

// Seen from above: the first outline runs east, and south of it lies on its right.
TEST(Reference, OutlinesArePositiveOnTheirRight) {
  const Point down{0, 0, -1};
  const Profiles open({{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}}}, down);
  const Profiles square({{{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}}}, down);
  const struct {
    const Profiles& outline;
    Point point;
    double distance;
  } cases[] = {{open, {5, -2, 0}, 2},
               {open, {5, 1, 0}, -1},
               {open, {11, -1, 0}, std::sqrt(2.0)},
               {square, {-1, -1, 0}, std::sqrt(2.0)},
               {square, {5, 9, 0}, -1},
               {square, {5, 12, 0}, 2}};
  for (const auto& c : cases) {
    ProjectionData data;
    c.outline.Project(data, c.point);
    EXPECT_NEAR(data[DataT::S_Distance], c.distance, 1e-9) << c.point.x << ' ' << c.point.y;
  }
}

TEST(Reference, PipeIsCutIntoTwoCircles) {
  const auto pipe = Make(std::make_shared<HollowCylinder>(1), {{0, 0, 10}, {20, 0, 10}}, {2});
  const auto cut = pipe->GetSection({5, 0, 10}, {1, 0, 0}, 100);
  ASSERT_TRUE(cut);
  ProjectionData data;
  cut->Project(data, {5, 0, 12.25});
  EXPECT_NEAR(data[DataT::S_Distance], 0.25, 1e-9);
  ExpectFoot(data, {5, 0, 12});
  EXPECT_FALSE(pipe->GetSection({25, 0, 10}, {1, 0, 0}, 100)) << "beyond its end";
}

// The noise of a scanner turned the outermost sliver of a wall away.
TEST(Reference, SectionsKeepTheirSignBesideTheBorderOfAScan) {
  const auto wall = std::make_shared<Mesh::HostSurfaceT>();
  wall->SetTriangles({{0, 0, 0}, {0.0005, -0.003, 0.03}, {0, 0, 0.06}, {0.03, 0, 0.015}, {0.03, 0, 0.045}},
                     {0, 1, 2, 0, 3, 1, 1, 3, 4, 1, 4, 2});
  const auto cut = Mesh(wall).GetSection({0, 0, 0.028}, {0, 0, 1}, 100);
  ASSERT_TRUE(cut);
  for (const double side : {-0.02, 0.02}) {
    ProjectionData data;
    cut->Project(data, {-0.01, side, 0.028});
    EXPECT_GT(data[DataT::S_Distance] * side, 0);
  }
}

TEST(Reference, PointsBecomeASurface) {
  std::vector<Point> points;
  for (int x = 0; x <= 20; ++x)
    for (int y = 0; y <= 20; ++y) points.push_back({double(x), double(y), 5 + 0.1 * x});
  Surface surface(points);
  const MeshSettings settings{0.001, 5, 0.1};
  ASSERT_EQ(surface.Prepare(settings, nullptr), PR_Ready);
  EXPECT_GT(surface.GetTriangleCount(), 0u);
  ProjectionData data;
  surface.Project(data, {10, 10, 7});
  EXPECT_NEAR(data[DataT::S_Distance], 1 / std::sqrt(1.01), 0.005);
  EXPECT_FALSE(surface.IsMeshOld(settings));
  EXPECT_TRUE(surface.IsMeshOld({0.05, 5, 0.1}));
  const uint32_t triangles = surface.GetTriangleCount();
  surface.ClearMesh();
  ASSERT_EQ(surface.Prepare({0.05, 3, 0.1}, nullptr), PR_Ready);
  EXPECT_EQ(surface.GetTriangleCount(), triangles) << "none of so few is noise";
}

std::string WriteXml(const ReferenceI& reference) {
  const auto file = std::filesystem::temp_directory_path() / ("mesh-" + std::to_string(getpid()) + ".xml");
  IO::XmlStreamWriterC writer(StringC::FromPath(file));
  reference.WriteXml(writer);
  writer.Close();
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  std::filesystem::remove(file);
  return text.str();
}

// Stylesheets find the size of an imported mesh where that of a mesh of points is.
TEST(Reference, ReportCountsAnImportedMesh) {
  const auto surface = std::make_shared<Mesh::HostSurfaceT>();
  surface->SetTriangles({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {0, 1, 2});
  const std::string text = WriteXml(Mesh(surface));
  EXPECT_NE(text.find("<Surface>\n<MeshInfo vertices=\"3\" triangles=\"1\"/>"), std::string::npos) << text;
}

TEST(Reference, ReportLeavesOutWhatAPointLacks) {
  const std::string level = WriteXml(*Make(std::make_shared<PlaneHz>(), {{NAN, NAN, 50}}));
  EXPECT_NE(level.find("<Point name=\"\" z=\"50.000000\"/>"), std::string::npos) << level;
}

TEST(Reference, UserAndReportLearnHowTooManyPointsWereMeshed) {
  GUI::ScriptC s;
  std::vector<Point> points;
  for (int i = 0; i <= 200000; ++i) points.push_back({i % 500 * 0.1, i / 500 * 0.1, 5});
  Surface surface(points);
  s.Invoke([&] {
    GUIEx::ProgressDialog progress;
    surface.Prepare({0.01, 5, 5}, &progress);
  });
  s.Answer(8029, GUI::MessageDialogC::MBR_Ok);
  EXPECT_NE(WriteXml(surface).find("meshStrategy=\"3\""), std::string::npos);
}
}
