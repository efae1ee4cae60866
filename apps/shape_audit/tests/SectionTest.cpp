#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "Steps.h"
#include "app/AblTest.h"
#include "calculation/SAU_CalculationCommand.h"
#include "ifc/SAU_IfcObject.h"
#include "ifc/SAU_IfcProfile.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Cylinder.h"
#include "report/SAU_Report.h"
#include "sections/SAU_SectionsCommand.h"
#include "surfaces/SAU_ReferenceComposite.h"

namespace {
using namespace SAU;

TEST(Sections, StationsEndWithTheEnd) {
  EXPECT_EQ(GetStations(0, 30, 10), (std::vector<double>{0, 10, 20, 30}));
  EXPECT_EQ(GetStations(0, 25, 10), (std::vector<double>{0, 10, 20, 25}));
  EXPECT_EQ(GetStations(5, 5, 10), (std::vector<double>{5}));
  EXPECT_TRUE(GetStations(30, 0, 10).empty());
  EXPECT_EQ(GetStations(0, 100, 0.1).size(), 1001u) << "steps do not add up their errors";
}

TEST(Sections, FrameLooksAlongTheNormal) {
  Section section;
  section.origin = {10, 20, 5};
  section.normal = {1, 0, 0};
  const auto frame = section.GetTransformation();
  EXPECT_LT(Length(frame.Apply({10, 17, 7}) - Point{3, 1, 2}), 1e-12);
  EXPECT_LT(Length(frame.Apply({12, 20, 5}) - Point{0, -1, 0}), 1e-12);
}

std::vector<Point> MakeGrid(double height) {
  std::vector<Point> points;
  for (int x = 0; x <= 20; ++x)
    for (int y = -5; y <= 5; ++y) points.push_back({double(x), double(y), height});
  return points;
}

// A floor 20 m long lies 2 cm above its reference.
TEST(Sections, CutsCarryTheDeviations) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("sections");
  s.Invoke([] {
    const Ptr<AppModel> model(new AppModel);
    const auto design = std::make_shared<Surface>(MakeGrid(5));
    model->GetConfigModel()->SetItemVal(AppConfigModel::MI_FilterMinDistanceBetweenPoints, 0.1);
    ASSERT_EQ(design->Prepare(model->GetConfigModel()->GetMeshSettings(), nullptr), PR_Ready);
    model->SetReference(design, L"", RS_JobPoints);
    VectorPointCloud cloud;
    for (const Point& point : MakeGrid(5.02)) cloud.AddPoint(point);
    model->SetComparedCloud(std::move(cloud), L"", PCS_File);
    ASSERT_TRUE(CalculationCommand(*model).Execute());

    const Ptr<SectionsModel> sections(new SectionsModel);
    sections->TakeAxis(MakeStraight({0.5, 0, 5}, {20, 0, 5}));
    sections->SetItemVal(MI_SecEndDist, 15.0);
    ASSERT_TRUE(SectionsCommand(*model, *sections).Execute());
    ASSERT_EQ(sections->Sections.size(), 3u);
    for (const auto& section : sections->Sections) {
      EXPECT_GT(section->cloud.GetPointCount(), 2u);
      for (const double deviation : section->cloud.GetScalars(ProjectionData::S_Distance))
        EXPECT_NEAR(deviation, 0.02, 1e-6);
    }

    const auto report = std::filesystem::temp_directory_path() / ("sections-" + std::to_string(getpid()) + ".xml");
    const auto write = [&] {
      Report(*model, {}, {}).Write(StringC::FromPath(report), nullptr);
      std::ifstream file(report);
      return std::string(std::istreambuf_iterator<char>(file), {});
    };
    EXPECT_NE(write().find("<PointCloud>\n<Points>\n<Point x=\"0.000000\""), std::string::npos);
    model->SetSectionsModel(sections.Get());
    EXPECT_NE(write().find("<Section chainage=\"10.000000\">"), std::string::npos);
    model->SetSectionsModel(nullptr);
    std::filesystem::remove(report);
  });
}

std::shared_ptr<Cylinder> MakePipe(const Point& end, double radius) {
  const auto pipe = std::make_shared<Cylinder>();
  pipe->AddPoint({5000, 2000, 100}, L"A"), pipe->AddPoint(end, L"B");
  pipe->SetLength(0, radius);
  EXPECT_TRUE(pipe->Compute());
  return pipe;
}

// Compares what is measured with the pipe.
Ptr<AppModel> MakeModel(const std::shared_ptr<Cylinder>& pipe) {
  Ptr<AppModel> model(new AppModel);
  model->SetReference(pipe, L"", RS_Cylinder);
  return model;
}

// A point of a pipe that leads north.
Point GetPlaceAround(double radius, double north, double angle) {
  return {5000 + radius * std::cos(angle), north, 100 + radius * std::sin(angle)};
}

// What was measured of a pipe is cut every so many metres along it.
Ptr<SectionsModel> MakeSections(AppModel& model, VectorPointCloud measured, double from, double to, double interval) {
  model.SetComparedCloud(std::move(measured), L"", PCS_File);
  EXPECT_TRUE(CalculationCommand(model).Execute());
  Ptr<SectionsModel> sections(new SectionsModel);
  if (!sections->TakeAxis(model.GetReference())) sections->TakeAxis(MakeStraight({0, 0, 0}, {0, 0, 1}));
  sections->SetItemVal(MI_SecStartDist, from);
  sections->SetItemVal(MI_SecEndDist, to);
  sections->SetItemVal(MI_SecInterval, interval);
  SectionsCommand(model, *sections).Execute();
  return sections;
}

// The same of a pipe that leads north from 2000.
Ptr<SectionsModel> MakeSections(double radius, double length, VectorPointCloud measured, double from, double to,
                                double interval) {
  const Ptr<AppModel> model = MakeModel(MakePipe({5000, 2000 + length, 100}, radius));
  return MakeSections(*model, std::move(measured), from, to, interval);
}

// A pipe, the only object of a building model, measured with a total station: 8 points around it every 4 m, the first
// and last ones a little beyond its ends.
TEST(Sections, PipeMeasuredInRingsIsClosedFromEndToEnd) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("pipe");
  s.Invoke([] {
    constexpr double radius = 0.4, length = 20;
    constexpr int around = 8;
    const Ptr<AppModel> model(new AppModel);
    const ReferenceComposite::MembersT pipe{MakePipe({5012, 2016, 100}, radius)};
    model->SetReference(std::make_shared<ReferenceComposite>(pipe), L"", RS_Ifc);
    VectorPointCloud cloud;
    for (const double along : {-0.1, 4.0, 8.0, 12.0, 16.0, 20.1}) {
      for (int i = 0; i < around; ++i) {
        const double angle = 2 * std::numbers::pi * i / around, out = radius * std::cos(angle);
        cloud.AddPoint(
            {5000 + 0.6 * along + 0.8 * out, 2000 + 0.8 * along - 0.6 * out, 100 + radius * std::sin(angle)});
      }
    }
    const Ptr<SectionsModel> sections = MakeSections(*model, std::move(cloud), 0, length, 5.0);
    ASSERT_EQ(sections->Sections.size(), 5u);
    for (const auto& section : sections->Sections) {
      EXPECT_EQ(section->lines.size(), 1u) << section->chainage;
      EXPECT_GE(section->cloud.GetPointCount(), size_t(around)) << section->chainage;
      for (const double deviation : section->cloud.GetScalars(ProjectionData::S_Distance))
        EXPECT_NEAR(deviation, 0, 0.01) << section->chainage;
    }
  });
}

// A column of 40 by 60 cm, the only object of a building model: two points on each face every 50 cm, up to 3 cm beside.
// Once its profile is known, once it is a body that grows wider.
TEST(Sections, ColumnMeasuredInRingsHasAllItsFaces) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("column");
  s.Invoke([] {
    Extrusion axis{{}, {0, 0, 0}, {0, 0, 1}, 3};
    for (int i = 0; i < 4; ++i) axis.toWorld.m[i][i] = 1;
    const auto outline = ProfileOutline::Create({{-0.2, -0.3}, {0.2, -0.3}, {0.2, 0.3}, {-0.2, 0.3}});
    std::vector<Point> corners;
    for (const double z : {0, 3}) {
      const double x = 0.2 + 0.1 * z;
      corners.insert(corners.end(), {{-x, -0.3, z}, {x, -0.3, z}, {x, 0.3, z}, {-x, 0.3, z}});
    }
    const auto body = IfcMesh::Create(corners, {0, 2, 1, 0, 3, 2, 4, 5, 6, 4, 6, 7, 0, 1, 5, 0, 5, 4,
                                                1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6, 3, 0, 4, 3, 4, 7});
    for (const double growing : {0.0, 0.1}) {
      const Ptr<AppModel> model(new AppModel);
      ReferenceComposite::MembersT column{body};
      if (growing == 0) column = {std::make_shared<IfcProfile>(*outline, axis)};
      model->SetReference(std::make_shared<ReferenceComposite>(column), L"", RS_Ifc);
      VectorPointCloud cloud;
      for (int ring = 1; ring <= 5; ++ring) {
        for (const double side : {-1.0, 1.0}) {
          for (const double along : {-0.1, 0.1}) {
            const double z = 0.5 * ring + 0.3 * side * along;
            cloud.AddPoint({side * (0.2 + growing * z + 0.01 * std::hypot(1, growing)), along, z});
            cloud.AddPoint({along, side * 0.31, z});
          }
        }
      }
      const Ptr<SectionsModel> sections = MakeSections(*model, std::move(cloud), 0.5, 2.5, 0.25);
      ASSERT_EQ(sections->Sections.size(), 9u);
      for (const auto& section : sections->Sections) {
        for (const double deviation : section->cloud.GetScalars(ProjectionData::S_Distance))
          EXPECT_NEAR(deviation, 0.01, 1e-6) << section->chainage;
        if (std::fmod(section->chainage, 0.5) > 0.1) continue;  // between two rings
        EXPECT_EQ(section->cloud.GetPointCount(), 8u) << section->chainage;
        EXPECT_EQ(section->lines.size(), 1u) << section->chainage;
      }
    }
  });
}

// A rough tunnel, measured by hand: points around it every 5 m, up to 2 cm beside their chainage, and each ring half a
// step turned. The settings are as they come.
TEST(Sections, RingsHaveEachOfTheirPointsOnce) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("rings");
  const auto measure = [](int rings, int count) {  // directions; each ring has every other one
    constexpr double radius = 3;
    const double step = 2 * std::numbers::pi / count;
    std::mt19937 random(7);
    std::uniform_real_distribution<double> rough(-0.2, 0.2), beside(-0.02, 0.02);
    double measured[4][1600];
    VectorPointCloud cloud;
    for (int ring = 0; ring < rings; ++ring) {
      for (int i = ring % 2; i < count; i += 2) {
        const double deviation = measured[ring][i] = rough(random), out = radius + deviation;
        cloud.AddPoint(GetPlaceAround(out, 2005 + 5 * ring + beside(random), i * step));
      }
    }
    const Ptr<SectionsModel> sections = MakeSections(radius, 30, std::move(cloud), 5.0, 5.0 * rings, 2.5);
    ASSERT_EQ(sections->Sections.size(), size_t(2 * rings - 1));
    for (const auto& made : sections->Sections) {
      const Section& section = *made;
      const int half = int(std::lround((section.chainage - 5) / 2.5)), ring = half / 2;
      const bool isBetween = half % 2 == 1;
      std::set<int> met;
      EXPECT_EQ(section.lines.size(), 1u) << section.chainage;
      if (isBetween && count > 20) continue;  // not every point of a dense ring reaches so far
      EXPECT_EQ(section.cloud.GetPointCount(), size_t(isBetween ? count : count / 2)) << section.chainage;
      for (uint32_t k = 0; k < section.cloud.GetPointCount(); ++k) {
        const Point& p = section.cloud.GetPoints()[k];
        const double direction = std::atan2(p.z - 100, p.x - 5000) / step + count;
        const int i = int(isBetween ? std::floor(direction) : std::round(direction)) % count, next = (i + 1) % count;
        const int own = i % 2 == ring % 2 ? i : next, other = own == i ? next : i;
        met.insert(i);
        EXPECT_NEAR(section.cloud.GetScalars(ProjectionData::S_Distance)[k],
                    isBetween ? (measured[ring][own] + measured[ring + 1][other]) / 2 : measured[ring][i], 0.003)
            << section.chainage << ' ' << i;
      }
      EXPECT_EQ(met.size(), section.cloud.GetPointCount()) << section.chainage;
    }
  };
  s.Invoke([&] { measure(4, 20), measure(4, 120), measure(4, 1600), measure(1, 20); });
}

// Nobody measures the floor of a heading that is full of mud: 20 points on walls and roof every 5 m.
TEST(Sections, FloorThatNobodyMeasuredStaysOpen) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("floor");
  s.Invoke([] {
    constexpr double radius = 2, degree = std::numbers::pi / 180;
    VectorPointCloud cloud;
    for (int along = 0; along <= 20; along += 5) {
      for (int angle = -40 + along % 2 * 6; angle <= 220; angle += 13)
        cloud.AddPoint(GetPlaceAround(radius, 2000.0 + along, angle * degree));
    }
    const Ptr<SectionsModel> sections = MakeSections(radius, 20, std::move(cloud), 0, 20.0, 2.5);
    ASSERT_EQ(sections->Sections.size(), 9u);
    for (const auto& section : sections->Sections) {
      ASSERT_EQ(section->lines.size(), 1u) << section->chainage;
      const auto& line = section->lines[0];
      EXPECT_GE(line.size(), 20u) << section->chainage;
      for (size_t i = 1; i < line.size(); ++i) EXPECT_LT(Length(line[i] - line[i - 1]), 1) << section->chainage;
    }
  });
}

// Half of a pipe was scanned, but for what somebody stood in front of.
TEST(Sections, ScannedPipeHasNoPointsWhereNoneWereMet) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("shadow");
  s.Invoke([] {
    constexpr double radius = 3, degree = std::numbers::pi / 180;
    const Ptr<AppModel> model = MakeModel(MakePipe({5000, 2010, 100}, radius));
    VectorPointCloud cloud;
    for (double along = 0; along < 10; along += 0.1) {
      for (int angle = 0; angle <= 180; angle += 2) {
        if (along > 4 && along < 6 && angle > 60 && angle < 100) continue;
        cloud.AddPoint(GetPlaceAround(radius, 2000 + along, angle * degree));
      }
    }
    const Ptr<SectionsModel> sections = MakeSections(*model, std::move(cloud), 5.05, 5.05, 1);
    ASSERT_EQ(sections->Sections.size(), 1u);
    const Section& section = *sections->Sections[0];
    EXPECT_EQ(section.lines.size(), 2u);
    EXPECT_GE(section.cloud.GetPointCount(), 72u);
    for (const double deviation : section.cloud.GetScalars(ProjectionData::S_Distance)) EXPECT_NEAR(deviation, 0, 0.01);

    model->GetConfigModel()->SetItemVal(AppConfigModel::MI_MeshMethod1, false);
    model->GetConfigModel()->SetItemVal(AppConfigModel::MI_MeshMethod2, true);
    ASSERT_TRUE(SectionsCommand(*model, *sections).Execute());
    EXPECT_EQ(sections->Sections[0]->lines.size(), 2u) << "with the best points";
    EXPECT_GE(sections->Sections[0]->cloud.GetPointCount(), 36u);
  });
}

double GetLength(const Section& section) {
  double length = 0;
  for (const auto& line : section.lines)
    for (size_t i = 1; i < line.size(); ++i) length += Length(line[i] - line[i - 1]);
  return length;
}

// 40 points every 5 m, up to 5 cm beside their chainage: within a ring they lie as far apart along the pipe as around
// it.
TEST(Sections, NarrowPipeIsClosedBetweenItsRings) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("narrow");
  s.Invoke([] {
    constexpr double radius = 0.75;
    constexpr int around = 40;
    std::mt19937 random(1);
    std::uniform_real_distribution<double> beside(-0.05, 0.05);
    VectorPointCloud cloud;
    for (int along = 0; along <= 40; along += 5) {
      for (int i = 0; i < around; ++i)
        cloud.AddPoint(GetPlaceAround(radius, 2000 + along + beside(random), 2 * std::numbers::pi * i / around));
    }
    const Ptr<SectionsModel> sections = MakeSections(radius, 40, std::move(cloud), 0, 40.0, 2.5);
    ASSERT_EQ(sections->Sections.size(), 17u);
    for (const auto& section : sections->Sections)
      EXPECT_NEAR(GetLength(*section), 2 * std::numbers::pi * radius, 0.05) << section->chainage;
  });
}

// A drain 40 cm wide, scanned every 10 cm around it.
TEST(Sections, ScannedDrainIsRound) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("drain");
  s.Invoke([] {
    constexpr double radius = 0.2, degree = std::numbers::pi / 180;
    VectorPointCloud cloud;
    for (double along = 0; along < 4; along += 0.05)
      for (int angle = 0; angle < 360; angle += 30)
        cloud.AddPoint(GetPlaceAround(radius, 2000 + along, angle * degree));
    const Ptr<SectionsModel> sections = MakeSections(radius, 4, std::move(cloud), 2.02, 2.02, 1);
    ASSERT_EQ(sections->Sections.size(), 1u);
    for (const double deviation : sections->Sections[0]->cloud.GetScalars(ProjectionData::S_Distance))
      EXPECT_NEAR(deviation, 0, 0.001);
  });
}

// By hand every fourth point comes to lie 15 cm beside its chainage. Another part of the tunnel may have been scanned.
TEST(Sections, RingsHaveTheirPointsFarBesideToo) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("beside");
  const auto measure = [](bool isScanned) {
    constexpr double radius = 3, degree = std::numbers::pi / 180;
    constexpr int around = 12;
    VectorPointCloud cloud;
    for (int along = 14; along <= 24; along += 2) {
      for (int i = 0; i < around; ++i) {
        const double beside = i % 4 == 0 ? 0.15 : 0.01 * (i % 3), ahead = i % 8 < 4 ? beside : -beside;
        cloud.AddPoint(GetPlaceAround(radius, 2000 + along + ahead, 360.0 / around * i * degree));
      }
    }
    for (double along = 0; isScanned && along < 10; along += 0.1)
      for (int angle = 0; angle < 360; angle += 5) cloud.AddPoint(GetPlaceAround(radius, 2000 + along, angle * degree));
    const Ptr<SectionsModel> sections = MakeSections(radius, 30, std::move(cloud), 14.0, 24.0, 2.0);
    ASSERT_EQ(sections->Sections.size(), 6u);
    for (const auto& section : sections->Sections) {
      EXPECT_EQ(section->cloud.GetPointCount(), size_t(around)) << section->chainage;
      EXPECT_NEAR(GetLength(*section), 2 * std::numbers::pi * radius, 0.25) << section->chainage;
    }
  };
  s.Invoke([&] { measure(false), measure(true); });
}

// Around the hopper of a silo, which is as steep as wide, by hand every other point comes to lie 5 cm above its ring.
TEST(Sections, RingsOfAConeFollowItsSlope) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("hopper");
  s.Invoke([] {
    const auto hopper = std::make_shared<Cone>();
    hopper->AddPoint({5000, 2000, 100}, L"A"), hopper->AddPoint({5000, 2000, 102}, L"B");
    hopper->SetLength(0, 1), hopper->SetLength(1, 3);
    ASSERT_TRUE(hopper->Compute());
    const Ptr<AppModel> model(new AppModel);
    model->SetReference(hopper, L"", RS_Cone);
    VectorPointCloud cloud;
    for (int i = 0; i < 12; ++i) {
      const double angle = std::numbers::pi / 6 * i, up = i % 2 * 0.05;
      cloud.AddPoint({5000 + (2 + up) * std::cos(angle), 2000 + (2 + up) * std::sin(angle), 101 + up});
    }
    const Ptr<SectionsModel> sections = MakeSections(*model, std::move(cloud), 1, 1, 1);
    ASSERT_EQ(sections->Sections.size(), 1u);
    for (const double deviation : sections->Sections[0]->cloud.GetScalars(ProjectionData::S_Distance))
      EXPECT_NEAR(deviation, 0, 0.001);
  });
}

// From one tripod, 20 m away points lie five times as far apart around a tunnel as beside it. Where the scan ends, a
// few of them are no section.
TEST(Sections, ScannedTunnelIsClosedFarFromTheInstrument) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("tripod");
  s.AnswerAlways(8024, GUI::MessageDialogC::MBR_Ok);
  constexpr double radius = 4;
  const auto scan = [](double degrees, double up, double farthest, double from, double to) {
    const double step = degrees * std::numbers::pi / 180;
    VectorPointCloud cloud;
    for (double zenith = step; zenith < std::numbers::pi; zenith += step) {
      for (double hz = 0; hz < 2 * std::numbers::pi; hz += step) {
        const Point way{std::sin(zenith) * std::sin(hz), std::sin(zenith) * std::cos(hz), std::cos(zenith)};
        const double a = way.x * way.x + way.z * way.z, b = way.z * up;
        const double distance = (std::sqrt(b * b + a * (radius * radius - up * up)) - b) / a;
        if (distance * std::abs(way.y) < farthest) cloud.AddPoint(Point{5000, 2025, 100 + up} + distance * way);
      }
    }
    return MakeSections(radius, 50, std::move(cloud), from, to, 10.0)->Sections;
  };
  s.Invoke([&] {
    auto sections = scan(2, 0, 25, 5, 45);
    const auto near = scan(2, 1.6 - radius, 25, 15, 35);  // the ground is met at a flat angle
    sections.insert(sections.end(), near.begin(), near.end());
    ASSERT_EQ(sections.size(), 8u);
    for (const auto& section : sections)
      EXPECT_NEAR(GetLength(*section), 2 * std::numbers::pi * radius, 0.2) << section->chainage;
    EXPECT_TRUE(scan(2.5, 0, 15, 40, 40).empty());
  });
}
}
