#include <gtest/gtest.h>

#include <fstream>

#include "Steps.h"
#include "app/AblTest.h"
#include "calculation/SAU_Statistics.h"
#include "geometry/Line.h"
#include "gui/Script.h"
#include "job/Features.h"
#include "job/Media.h"
#include "job/Transaction.h"
#include "map/Scene.h"
#include "map/ScriptMap.h"
#include "points/SAU_PointCloud.h"
#include "points/SAU_PointFile.h"
#include "report/SAU_Pictures.h"

namespace {
using namespace SAU;

TEST(Points, StatisticsCountWhatLiesWithinTheLimits) {
  const std::vector<double> a{0.01, NAN, -0.03}, b{0.02, 0.5};
  const Statistics all = ComputeStatistics({a, b}, -0.03, 0.1);
  EXPECT_EQ(all.count, 3u);
  EXPECT_EQ(all.excluded, 2u);
  EXPECT_NEAR(all.mean, 0, 1e-12);
  EXPECT_NEAR(all.deviation, std::sqrt(0.0014 / 2), 1e-12);
  EXPECT_DOUBLE_EQ(all.minimum, -0.03);
  EXPECT_TRUE(std::isnan(ComputeStatistics({}, -1, 1).mean));

  const Histogram histogram = ComputeHistogram({a, b}, {-0.05, 0, 0.02, 1});
  EXPECT_EQ(histogram.counts, (std::vector<uint32_t>{1, 1, 2}));
}

TEST(Points, TextFilesAreReadInTheirForm) {
  const auto file = std::filesystem::temp_directory_path() / ("points-" + std::to_string(getpid()) + ".txt");
  const struct {
    const char* text;
    int form;
    double factor;
    Point first;
    size_t count, leftOut;
  } cases[] = {
      {"2\n1 2 3 -900 10 20 30\n4 5 6 -900 10 20 30\n", RS_FromPts, 1, {1, 2, 3}, 2, 0},
      {"A,10,20,30\nnonsense\nB;1;2;3\n", RS_FromXy, 0.001, {0.01, 0.02, 0.03}, 2, 1},
      {"A 10 20 30\n", RS_FromYx, 1, {20, 10, 30}, 1, 0},
      {"1 2 3\n4 5 6o\n", RS_FromPts, 1, {1, 2, 3}, 1, 1},
      {"3\n1 2 3\nx 5 6\n7 8 9\n", RS_FromPts, 1, {1, 2, 3}, 2, 1},
      {"A,10,20,30\nB,,20,30,5\nC;10;;30;5\n", RS_FromXy, 1, {10, 20, 30}, 1, 2},
      {"P 1 ,10.5,20.5\nP 2, 10, 20, 30\nP 3,10,20\n", RS_FromXy, 1, {10, 20, 30}, 1, 2},
      {"A,10,20,30,wall 2026 12 24\nB 1 2 3 wall,7,8,9\n", RS_FromXy, 1, {10, 20, 30}, 2, 0},
      {"P1 10.5, 20.5, 30.5\nP2;1 2 3\n", RS_FromXy, 1, {10.5, 20.5, 30.5}, 2, 0},
      {"P1 10, 20, 30, origin\n", RS_FromXy, 1, {10, 20, 30}, 1, 0},
      {"P1,,100,200,30\nA 1 2 3\n", RS_FromXy, 1, {1, 2, 3}, 1, 1},
      {"A;10,5;20,5;30,5\n\"B 1\"  \t 1 2 3\n", RS_FromXy, 1, {10.5, 20.5, 30.5}, 2, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.text);
    std::ofstream(file) << c.text;
    std::vector<Point> points;
    size_t leftOut = 0;
    ASSERT_EQ(ReadPointFile(StringC(file.wstring()), c.form, c.factor, points, nullptr, &leftOut), IR_Done);
    ASSERT_EQ(points.size(), c.count);
    EXPECT_EQ(leftOut, c.leftOut);
    EXPECT_LT(Length(points[0] - c.first), 1e-12);
  }
  std::vector<Point> points;
  const auto read = [&](const char* text, int form) {
    std::ofstream(file) << text;
    return ReadPointFile(StringC(file.wstring()), form, 1, points, nullptr);
  };
  EXPECT_EQ(read("no coordinates\n", RS_FromXy), IR_NoData);
  EXPECT_EQ(read("1\n1e300 2 3\n", RS_FromPts), IR_NoData) << "no place lies there";
  EXPECT_EQ(read("2\n1 2 3\n4 5 6\n3\n1 2 3\n4 5", RS_FromPts), IR_CutOff) << "in the second cloud";
  std::filesystem::remove(file);
}

// The axis of a slanting pipe goes through the centres of two arcs, which are chosen one after the other.
TEST(Points, CentresOfArcsGoToOneLineAfterTheOther) {
  GUI::ScriptC s;
  ODM::DbDatabaseC* const job = ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  s.Invoke([job] {
    ODM::DbTransactionC transaction(job);
    transaction.Begin();
    for (const auto& [name, east] : {std::pair(L"Foot", 1000.0), {L"Top", 1010.0}}) {
      GMP::CircularArcC arc;
      arc.Create({east - 2, 2050, 50}, {east + 2, 2050, 50}, 2, true);
      const Ptr<GMP::Polyline3DC> shape(new GMP::Polyline3DC);
      shape->AddSegment(arc);
      const auto line = job->Create<ODM::DbFeatureC>();
      line->SetName(name);
      line->SetGeometry(shape);
    }
    transaction.Commit();
  });
  StartWithPoint(s, "north=2040 east=1005 height=50");
  for (const char* line : {"tick \"Plane, cylinder or cone\"", "f1", "tick \"Cylinder\"", "f1", "tab 1",
                           "map menu Foot", "map choose 771", "map menu Top", "map choose 771", "map menu Top",
                           "map choose 770", "tab 0", "see \"First point of the axis\" \"Foot_CT\"",
                           "see \"Second point of the axis\" \"Top_CT\"", "see \"Radius\" \"2.000 m\""})
    s.Do(line);
  for (const char* line : {"tab 1", "command 600", "row \"Top_CT\"", "f3", "type \"Easting\" \"1020\"", "f1", "back"})
    s.Do(line);
  const auto reachesTop = [](const GSV::SceneItemS& item) {
    return item.kind == GSV::SceneItemS::Line &&
           std::ranges::any_of(item.points, [](const auto& point) { return point.GetEasting() > 1019; });
  };
  EXPECT_TRUE(std::ranges::any_of(GSV::ScriptMapC(s).Items(GSV::GSV_Orbital), reachesTop)) << "where it lies now";
  s.Do("quit");
}

// A job from elsewhere can name any file as a picture, or hold a link to one.
TEST(Pictures, ComeFromTheJobsFolderOnly) {
  GUI::ScriptC host;  // with a device of its own
  ODM::DbDatabaseC& job = *ABL::AblTestC::NewJob("pictures");
  const auto folder = (job.GetPath() + job.GetJob()->GetSubFolder()).ToPath(), secret = folder / "secret.jpg";
  const auto elsewhere = folder.parent_path().parent_path() / "private.jpg";
  std::filesystem::create_directories(folder / "Images");
  for (const auto& file : {secret, elsewhere, folder / "Images" / "wall.jpg"}) std::ofstream(file) << "picture";
  std::filesystem::create_symlink(elsewhere, folder / "Images" / "linked.jpg");
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  for (const wchar_t* name : {L"../secret", L"linked", L"wall"}) {
    auto image = job.Create<ODM::DbImgImageC>();
    image->SetFileName(name);
    image->SetTime(60000);
  }
  transaction.Commit();
  const auto pictures = GetPictures(job, 0);
  ASSERT_EQ(pictures.size(), 1u);
  EXPECT_EQ(pictures[0].path.ToPath(), folder / "Images" / "wall.jpg");
}

// A wall of 2 m in a job whose station and control points stand 100 m around it.
TEST(Pictures, OfTheResultsShowTheComparedPoints) {
  GUI::ScriptC s;
  s.Do("site site");
  for (const char* line : {"point F", "  position class=15 north=2100 east=900 height=50", "point B",
                           "  position class=35 north=2050 east=1002 height=50"})
    s.Do(std::string("file Local/Data/b.txt ") + line);
  s.Do("fill Local/Data/b.txt");
  StartWithPoint(s, "north=2050 east=1000 height=50");
  for (const char* line :
       {"tick \"Plane, cylinder or cone\"", "f1", "tick \"Vertical plane\"", "f1", "choose \"First point\" \"A\"",
        "choose \"Second point\" \"B\"", "f1", "tick \"Points of the job\"", "f1", "check \"A\"", "check \"B\"", "f1",
        "f1", "f1", "expect title \"Results\""})
    s.Do(line);
  EXPECT_LT(GSV::ScriptMapC(s).Map().GetScene().GetViewport(GSV::GSV_Plan).metresPerPixel, 0.02);
  s.Do("shf2");
  EXPECT_LT(GSV::ScriptMapC(s).Map().GetScene().GetViewport(GSV::GSV_Orbital).metresPerPixel, 0.02);
}

// The same with two points that are measured for it.
TEST(Pictures, OfTheResultsShowTheMeasuredPoints) {
  GUI::ScriptC s;
  s.Do("site site");
  for (const char* line : {"point F", "  position class=15 north=2100 east=900 height=50"})
    s.Do(std::string("file Local/Data/b.txt ") + line);
  s.Do("fill Local/Data/b.txt");
  StartWithPoint(s, "north=2050 east=1000 height=50");
  for (const char* line :
       {"tick \"Plane, cylinder or cone\"", "f1", "tick \"Horizontal plane\"", "f1", "choose \"Point\" \"A\"", "f1",
        "tick \"Measure points now\"", "f1", "f1", "f1", "sim prism P 1010 2010 50.002", "sim aim P", "f1",
        "sim move P 1012 2010 50.004", "sim aim P", "f1", "f4", "expect title \"Results\""})
    s.Do(line);
  EXPECT_LT(GSV::ScriptMapC(s).Map().GetScene().GetViewport(GSV::GSV_Plan).metresPerPixel, 0.02);
}

TEST(Pictures, OfTheMapGoIntoTheReport) {
  GUI::ScriptC s;
  const auto data = s.Host().Root() / "Local/Data";
  s.Do("site site");
  StartWithPoint(s, "north=8 east=7 height=50");
  for (const char* line :
       {"tick \"Plane, cylinder or cone\"", "f1", "tick \"Horizontal plane\"", "f1", "choose \"Point\" \"A\"", "f1"})
    s.Do(line);
  CompareJobPoints(s);
  for (const char* line : {"expect title \"Results\"", "f5", "shf6", "menu 2", "f1", "answer 8016 8"}) s.Do(line);
  std::ostringstream report;
  report << std::ifstream(data / "site.xml").rdbuf();
  EXPECT_NE(report.str().find("<Image filename=\"Screen1.jpg\" width=\"800\" height=\"480\" desc=\"Results\""),
            std::string::npos)
      << report.str();
  EXPECT_TRUE(std::filesystem::is_regular_file(data / "site_Images" / "Screen1.jpg"));
  s.F(1);
  s.Answer(8001, 4);
  s.Finish();
}
}
