#include <gtest/gtest.h>

#include <fstream>

#include "FillDesign.h"
#include "Steps.h"
#include "app/AblTest.h"
#include "calculation/SAU_CalculationCommand.h"
#include "gui/Script.h"
#include "layers/SAU_TunnelPoints.h"
#include "map/Scene.h"
#include "map/ScriptMap.h"
#include "points/SAU_PointCloud.h"
#include "primitives/SAU_Cylinder.h"
#include "primitives/SAU_Planes.h"
#include "report/SAU_Report.h"
#include "sections/SAU_SectionsBuilder.h"
#include "sections/SAU_SectionsCommand.h"
#include "surfaces/SAU_ReferenceComposite.h"

namespace {
using namespace SAU;
using DataT = ProjectionData;

// A road to the north, 8 m wide, that falls by 2.5 % to both sides and rises by 3 % from chainage 1000 on.
class Road : public testing::Test {
 protected:
  void SetUp() override {
    std::istringstream road(
        "job road\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nprofile 0 50 100 53\n"
        "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nlayer Top centreline CL lines L CL R\n");
    ABL::AblTestC::NewJob("measured");
    ABL::AblTestC::SetJobSpaceUsed(false);
    ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("road", ABL::AppSystemInfoC::JM_RoadJob), road));
    const auto layers = CreateLayerBusiness(RS_RoadLayer)->LoadLayers();
    ASSERT_EQ(layers.size(), 1u);
    layerId = layers[0].UniqueId;
  }
  static Point At(double chainage, double offset, double above) {
    const double along = chainage - 1000;
    return {1000 + offset, 2000 + along, 50 + 0.03 * along - 0.025 * std::abs(offset) + above};
  }
  GUI::ScriptC s;
  uint32_t layerId = 0;
};

TEST_F(Road, DeviationsCarryChainageAndOffsets) {
  const auto layer = RoadLayer::Create(layerId, CW::RoadBusinessConfig::PT_Vertical);
  ASSERT_TRUE(layer);
  const DataT data = QTN::ComputeDeviation(*layer, At(1030, 2, 0.05), {.offset = 0.01});
  EXPECT_NEAR(data[DataT::S_Distance], 0.04, 1e-6);
  EXPECT_LT(Length(data.GetFoot() - At(1030, 2, 0.01)), 1e-6);
  EXPECT_NEAR(data[DataT::S_Chainage], 1030, 1e-6);
  EXPECT_NEAR(data[DataT::S_OffsetHz], 2, 1e-6);
  EXPECT_NEAR(data[DataT::S_OffsetVt], 0, 1e-6);
  EXPECT_FALSE(QTN::ComputeDeviation(*layer, At(1130, 2, 0.05), {}).IsValid()) << "beyond the end";
  EXPECT_FALSE(RoadLayer::Create(layerId + 1000, CW::RoadBusinessConfig::PT_Vertical));
}

// The user chooses another road job while the page is open.
TEST_F(Road, PageFollowsTheRoadJob) {
  std::istringstream road(
      "job road\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nprofile 0 50 100 53\n"
      "parallel L of CL -4 -0.1\nlayer Base centreline CL lines L CL\n");
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("other", ABL::AppSystemInfoC::JM_RoadJob), road));
  for (const char* line : {"job use road road", "start 15035", "tick \"Design data\"", "f1", "tick \"Road layer\"",
                           "f1", "see \"Layer\" \"Top\"", "job use road other", "see \"Layer\" \"Base\"", "quit"})
    s.Do(line);
}

// A floor is compared with a plane, its chainages are counted along the road.
TEST_F(Road, ReportNamesTheCentreLine) {
  const Ptr<AppModel> model(new AppModel);
  const auto plane = std::make_shared<PlaneHz>();
  plane->AddPoint({0, 0, 50}, L"P");
  ASSERT_TRUE(plane->Compute());
  model->SetReference(plane, L"Plane", RS_PlaneHz);
  model->SetAlignment(LoadCentreLine(RS_RoadLayer, layerId));
  ABL::AblTestC::NewJob("next road", ABL::AppSystemInfoC::JM_RoadJob);
  const auto file = std::filesystem::temp_directory_path() / ("line-" + std::to_string(getpid()) + ".xml");
  const auto write = [&] {
    Report(*model, {}, {}).Write(StringC::FromPath(file), nullptr);
    std::ostringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
  };
  const std::string line = "<Alignment name=\"CL\" qvbJobName=\"road\"/>";
  EXPECT_NE(write().find("</ReferenceInfo>\n" + line), std::string::npos) << write();
  const Ptr<SectionsModel> sections(new SectionsModel);
  model->SetSectionsModel(sections.Get());
  EXPECT_NE(write().find("<Sections>\n" + line), std::string::npos) << write();
  model->SetSectionsModel(nullptr);
  std::filesystem::remove(file);
}

// Points 2 cm above the road: a floor that is compared with a plane has its sections along the same line.
TEST_F(Road, SectionsFollowTheCentreLine) {
  s.Invoke([&] {
    const Ptr<AppModel> model(new AppModel);
    model->GetConfigModel()->SetItemVal(AppConfigModel::MI_FilterMinDistanceBetweenPoints, 0.1);
    model->SetReference(RoadLayer::Create(layerId, CW::RoadBusinessConfig::PT_Vertical), L"Top", RS_RoadLayer);
    VectorPointCloud cloud;
    for (int along = 0; along <= 100; along += 2) {
      for (int offset = -3; offset <= 3; ++offset) cloud.AddPoint(At(1000 + along, offset, 0.02));
    }
    model->SetComparedCloud(std::move(cloud), L"", PCS_File);
    ASSERT_TRUE(CalculationCommand(*model).Execute());
    for (const double deviation : model->GetComparedCloud().GetScalars(DataT::S_Distance))
      ASSERT_NEAR(deviation, 0.02, 1e-6);

    const Ptr<SectionsModel> sections(new SectionsModel);
    sections->Line = model->GetReference()->GetAlignment();
    ASSERT_TRUE(sections->Line);
    sections->SetItemVal(MI_SecStartDist, 1010.0);
    sections->SetItemVal(MI_SecEndDist, 1035.0);
    ASSERT_TRUE(SectionsCommand(*model, *sections).Execute());
    std::vector<double> chainages;
    for (const auto& section : sections->Sections) {
      chainages.push_back(section->chainage);
      EXPECT_GT(section->cloud.GetPointCount(), 5u);
      for (const double deviation : section->cloud.GetScalars(DataT::S_Distance)) EXPECT_NEAR(deviation, 0.02, 1e-4);
    }
    EXPECT_EQ(chainages, (std::vector<double>{1010, 1020, 1030, 1035}));
  });
}

// The settings are as they come.
TEST_F(Road, MeasuredProfilesAreWholeFromTheFirstToTheLast) {
  s.Invoke([&] {
    const auto cut = [&](VectorPointCloud cloud, double from, double to) {
      const Ptr<AppModel> model(new AppModel);
      model->SetReference(RoadLayer::Create(layerId, CW::RoadBusinessConfig::PT_Vertical), L"Top", RS_RoadLayer);
      model->SetComparedCloud(std::move(cloud), L"", PCS_File);
      EXPECT_TRUE(CalculationCommand(*model).Execute());
      const Ptr<SectionsModel> sections(new SectionsModel);
      sections->Line = model->GetReference()->GetAlignment();
      sections->SetItemVal(MI_SecStartDist, from);
      sections->SetItemVal(MI_SecEndDist, to);
      sections->SetItemVal(MI_SecInterval, 5.0);
      EXPECT_TRUE(SectionsCommand(*model, *sections).Execute());
      return sections->Sections;
    };
    // Five points every 5 m, the poles up to 20 cm beside their chainage.
    VectorPointCloud profiles;
    for (int i = 0; i < 55; ++i)
      profiles.AddPoint(At(1010 + i / 5 * 5 + 0.1 * (i * 7 % 5 - 2), 1.75 * (i % 5 - 2), 0.01 * (i % 5)));
    const auto sections = cut(std::move(profiles), 1010, 1060);
    ASSERT_EQ(sections.size(), 11u);
    for (const auto& section : sections) {
      const auto deviations = section->cloud.GetScalars(DataT::S_Distance);
      EXPECT_EQ(section->lines.size(), 1u) << section->chainage;
      ASSERT_EQ(deviations.size(), 5u) << section->chainage;
      const bool isFromLeft = deviations[0] < deviations[4];
      for (int i = 0; i < 5; ++i)
        EXPECT_NEAR(deviations[size_t(isFromLeft ? i : 4 - i)], 0.01 * i, 1e-4) << section->chainage;
    }

    // Three in a row on its left side make no profile of a road whose other points lie anywhere.
    VectorPointCloud anywhere;
    for (int i = 0; i < 30; ++i) anywhere.AddPoint(At(1010 + 1.6 * i, 3.4 * (i % 3 - 1), 0));
    for (const int offset : {-3, -2, -1}) anywhere.AddPoint(At(1030, offset, 0));
    EXPECT_GT(cut(std::move(anywhere), 1030, 1030).at(0)->cloud.GetPointCount(), 3u);
  });
}

// A crest with a radius of 1 km in a bend, built as designed and measured every 20 m: halfway the chords lie 5 cm below
// it, and 25 cm beside it.
TEST_F(Road, SectionsBetweenMeasuredProfilesFollowItsBends) {
  std::istringstream road(
      "job road\nline CL at 1000 2000 azimuth 0 station 1000\narc 100 radius 200\nprofile 0 50 50 52 curve 80 100 50\n"
      "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nlayer Top centreline CL lines L CL R\n");
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("crest", ABL::AppSystemInfoC::JM_RoadJob), road));
  s.Invoke([] {
    const Ptr<AppModel> model(new AppModel);
    model->GetConfigModel()->SetItemVal(AppConfigModel::MI_FilterMinDistanceBetweenPoints, 30.0);
    const auto layer = RoadLayer::Create(CreateLayerBusiness(RS_RoadLayer)->LoadLayers().at(0).UniqueId,
                                         CW::RoadBusinessConfig::PT_Vertical);
    model->SetReference(layer, L"Top", RS_RoadLayer);
    VectorPointCloud cloud;
    for (int along = 20; along <= 80; along += 20) {
      for (const int offset : {-3, 0, 3}) {
        Ptr<RCL::Polyline3DInfoI> info;
        Ptr<RCL::Compute3DResultC> place;
        ASSERT_TRUE(layer->GetAlignment()->Compute3D(along, offset, 0.0, info, place));
        cloud.AddPoint(QTN::ComputeDeviation(*layer, ToPoint(place->GetPoint()), {}).GetFoot());
      }
    }
    model->SetComparedCloud(std::move(cloud), L"", PCS_File);
    ASSERT_TRUE(CalculationCommand(*model).Execute());
    const Ptr<SectionsModel> sections(new SectionsModel);
    sections->Line = layer->GetAlignment();
    sections->SetItemVal(MI_SecStartDist, 1050.0);
    sections->SetItemVal(MI_SecEndDist, 1050.0);
    for (const bool isReversed : {false, true}) {
      model->GetConfigModel()->SetItemVal(AppConfigModel::MI_InvertProjectionSign, isReversed);
      ASSERT_TRUE(SectionsCommand(*model, *sections).Execute());
      const auto deviations = sections->Sections.at(0)->cloud.GetScalars(DataT::S_Distance);
      EXPECT_GE(deviations.size(), 5u);
      for (const double deviation : deviations) EXPECT_NEAR(deviation, 0, 1e-3);
    }
  });
}

// Shortly before the end the chainages jump back: that of the end comes twice.
TEST_F(Road, SectionsReachTheEnd) {
  std::istringstream road(
      "job road\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nequation back 1080 ahead 1050\n"
      "profile 0 50 100 53\nparallel L of CL -4 -0.1\nlayer Top centreline CL lines L CL\n");
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("back", ABL::AppSystemInfoC::JM_RoadJob), road));
  const Ptr<SectionsModel> sections(new SectionsModel);
  sections->Line = LoadCentreLine(RS_RoadLayer, CreateLayerBusiness(RS_RoadLayer)->LoadLayers()[0].UniqueId);
  sections->SetItemVal(MI_SecStartDist, 1000.0);
  sections->SetItemVal(MI_SecEndDist, 1070.0);
  EXPECT_NEAR(sections->GetRange()->to, 100, 1e-6);
}

TEST_F(Road, SettingsOfItsSectionsHaveTheDesign) {
  StartWithPoint(s, "north=2030 east=1002 height=50.9");
  for (const char* line : {"tick \"Design data\"", "f1", "tick \"Road layer\"", "f1", "f1"}) s.Do(line);
  CompareJobPoints(s);
  for (const char* line :
       {"shf6", "menu 5", "expect title \"Sections\"", "shf1", "tab 4", "see \"Working corridor\" \"200.000 m\""})
    s.Do(line);
}

// A tank beside the road, of which five rings were measured. Deviations count inwards, up to 5 mm.
TEST_F(Road, SectionsOfATankFollowItsAxis) {
  const auto add = [&](const std::string& id, double east, double north, double height) {
    s.Do(StrFormatA("file t.txt point %s\n  position class=35 north=%.4f east=%.4f height=%.3f", id.c_str(), north,
                    east, height));
  };
  add("A", 1020, 2050, 50), add("B", 1020, 2050, 54);
  for (int i = 0; i < 60; ++i) {
    const double angle = i % 12 * std::numbers::pi / 6;
    add(std::to_string(i), 1020 + 2.01 * std::sin(angle), 2050 + 2.01 * std::cos(angle), 50.5 + i / 12 * 0.5);
  }
  for (const char* line : {"fill t.txt", "start 15035", "tick \"Plane, cylinder or cone\"", "f1", "tick \"Cylinder\"",
                           "f1", "choose \"First point of the axis\" \"A\"",
                           "choose \"Second point of the axis\" \"B\"", "type \"Radius\" \"2\"", "f1"})
    s.Do(line);
  CompareJobPoints(s);
  for (const char* line : {"shf1", "tab 1", "tick \"Reverse the sign of deviations\"", "type \"Upper limit\" \"0.005\"",
                           "f1", "shf6", "menu 5", "see \"End distance\" \"4.000 m\"", "type \"Interval\" \"1\"", "f1",
                           "tab 0", "see \"Distance along axis\" \"1.000 m\"", "tab 2", "map at 1020 2052.01", "tab 0",
                           "see \"Deviation\" \"-0.010 m\"", "see \"Distance along axis\" \"2.000 m\""})
    s.Do(line);
}

TEST_F(Road, SoDoThoseOfAPipeOfABuilding) {
  const auto pipe = std::make_shared<Cylinder>();
  pipe->AddPoint({1020, 2050, 50}, L"A"), pipe->AddPoint({1020, 2050, 54}, L"B");
  pipe->SetLength(0, 2);
  ASSERT_TRUE(pipe->Compute());
  const Ptr<AppModel> model(new AppModel);
  model->SetReference(std::make_shared<ReferenceComposite>(ReferenceComposite::MembersT{pipe}), L"Pipe", RS_Ifc);
  model->SetAlignment(LoadCentreLine(RS_RoadLayer, layerId));
  const SectionsBuilderController page(*model);
  EXPECT_EQ(model->GetSectionsModel()->GetLimits()->last, 4);
}

// 5 km of road, of which 30 m were measured: the maps of the results and of the sections open there.
TEST_F(Road, ResultsOfALongRoadShowWhatWasMeasured) {
  std::istringstream road(
      "job road\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 5000\nprofile 0 50 5000 50\n"
      "parallel L of CL -4 0\nparallel R of CL 4 0\nlayer Top centreline CL lines L CL R\n");
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("long", ABL::AppSystemInfoC::JM_RoadJob), road));
  for (int i = 0; i < 21; ++i)
    s.Do(StrFormatA("file f.txt point %d\n  position class=35 north=%d east=%d height=50", i, 2100 + i / 3 * 5,
                    998 + i % 3 * 2));
  for (const char* line :
       {"fill f.txt", "start 15035", "tick \"Design data\"", "f1", "tick \"Road layer\"", "f1", "f1"})
    s.Do(line);
  CompareJobPoints(s);
  const auto scale = [&] { return GSV::ScriptMapC(s).Map().GetScene().GetViewport(GSV::GSV_Plan).metresPerPixel; };
  EXPECT_LT(scale(), 0.5);
  const auto items = GSV::ScriptMapC(s).Map().GetScene().GetItems(GSV::GSV_Plan);
  EXPECT_EQ(std::ranges::count(items, GSV::SceneItemS::Line, &GSV::SceneItemS::kind), 3) << "with the layer's lines";
  for (const char* line :
       {"file far.txt point F", "file far.txt   position class=15 north=3000 east=900 height=50", "fill far.txt",
        "shf6", "menu 5", "type \"End chainage\" \"1200\"", "f1", "expect key f3 \"Next\""})
    s.Do(line);
  EXPECT_LT(scale(), 0.5);
}

// The other design has the chosen layer, too, under another id.
TEST_F(Road, TheChosenLayerStaysInAnotherDesign) {
  std::istringstream road(
      "job road\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nprofile 0 50 100 53\n"
      "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nparallel B of CL 4 -1\n"
      "layer Base centreline CL lines L B\nlayer Top centreline CL lines L CL R\n");
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("other", ABL::AppSystemInfoC::JM_RoadJob), road));
  s.Do("job use road road");
  StartWithPoint(s, "north=2030 east=1002 height=50.9");
  for (const char* line : {"tick \"Design data\"", "f1", "tick \"Road layer\"", "f1", "see \"Layer\" \"Top\"",
                           "job use road other", "see \"Layer\" \"Top\"", "f1"})
    s.Do(line);
  CompareJobPoints(s);
  for (const char* line :
       {"map at 1002 2030", "tab 0", "see \"Deviation\" \"0.050 m\"", "command 600", "job use road road", "back",
        "expect info \"Another design is in use now. Choose the reference again to compare with it.\""})
    s.Do(line);
}

// A measured point is overwritten by one beyond the end of the road: it leaves the map.
TEST_F(Road, PointWithoutDeviationIsNotShown) {
  for (const char* line : {"site site",
                           "sim prism P 1001 2030 50.9",
                           "sim prism Q 1002 2130 53",
                           "start 15035",
                           "tick \"Design data\"",
                           "f1",
                           "tick \"Road layer\"",
                           "f1",
                           "f1",
                           "tick \"Measure points now\"",
                           "f1",
                           "f1",
                           "f1",
                           "sim aim P",
                           "tab 2",
                           "type \"Point id\" \"P\"",
                           "f1",
                           "sim idle",
                           "type \"Point id\" \"P\"",
                           "sim aim Q",
                           "f1",
                           "answer 65 3",
                           "sim idle",
                           "tab 4"})
    s.Do(line);
  const auto items = GSV::ScriptMapC(s).Items(GSV::GSV_Plan);
  EXPECT_EQ(std::ranges::count(items, GSV::SceneItemS::Dot, &GSV::SceneItemS::kind), 0);
}

// Those who look after the app may take a terrain model as a plain mesh.
TEST(Terrain, BecomesAMesh) {
  GUI::ScriptC s;
  std::istringstream design("job dtm\nface Ground 1000 2000 50  1010 2000 50  1000 2010 50\n"),
      other(
          "job dtm\nface Clay 1000 2000 40  1010 2000 40  1000 2010 40\n"
          "face Ground 1000 2000 60  1010 2000 60  1000 2010 60\n");
  ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("rock", ABL::AppSystemInfoC::JM_DtmJob), other));
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("ground", ABL::AppSystemInfoC::JM_DtmJob), design));
  s.Start(15035);
  s.Do("shf1");
  s.Do("tab 3");
  for (int i = 0; i < 6; ++i) s.Key('d');
  s.Back();
  s.Back();
  s.Start(15035);
  for (const char* line : {"tick \"Design data\"", "f1", "tick \"_Dtm to mesh\"", "f1", "see \"Layer\" \"Ground\"",
                           "job use dtm rock", "see \"Layer\" \"Ground\"", "choose \"Layer\" \"Clay\"",
                           "job use dtm ground", "f1", "expect title \"Points to compare\"", "shf6", "menu 3"})
    s.Do(line);
  s.Quit();
  s.Answer(8001, GUI::MessageDialogC::MBR_Yes);
  s.Finish();
}

// What was measured of a tunnel is cut every 10 m.
Ptr<SectionsModel> MakeTunnelSections(uint32_t layerId, VectorPointCloud measured, double from, double to) {
  const Ptr<AppModel> model(new AppModel);
  model->GetConfigModel()->SetItemVal(AppConfigModel::MI_FilterMinDistanceBetweenPoints, 15.0);
  model->SetReference(TunnelLayer::Create(layerId, 0, 0), L"Tube", RS_TunnelLayer);
  model->SetComparedCloud(std::move(measured), L"", PCS_File);
  EXPECT_TRUE(CalculationCommand(*model).Execute());
  Ptr<SectionsModel> sections(new SectionsModel);
  sections->Line = model->GetReference()->GetAlignment();
  sections->SetItemVal(MI_SecStartDist, from);
  sections->SetItemVal(MI_SecEndDist, to);
  EXPECT_TRUE(SectionsCommand(*model, *sections).Execute());
  return sections;
}

// Measured every 10 m, it is whole between these places, too.
void ExpectWholeBetweenRings(uint32_t layerId, double from, double to) {
  std::vector<std::pair<double, double>> ring{{-4, 0.5}, {-4, -1}, {-2, -1}, {0, -1}, {2, -1}, {4, -1}, {4, 0.5}};
  for (int i = 0; i <= 9; ++i)
    ring.emplace_back(4 * std::cos(i * std::numbers::pi / 9), 2 + 4 * std::sin(i * std::numbers::pi / 9));
  VectorPointCloud cloud;
  for (int along = 0; along <= 100; along += 10) {
    for (const auto& [offset, height] : ring) cloud.AddPoint({1000 + offset, 2000.0 + along, 50 + height});
  }
  const Ptr<SectionsModel> sections = MakeTunnelSections(layerId, std::move(cloud), from, to);
  ASSERT_EQ(sections->Sections.size(), 10u);
  const double chord = 4 * (std::cos(std::numbers::pi / 18) - 1);
  for (const auto& section : sections->Sections) {
    EXPECT_EQ(section->lines.size(), 1u) << section->chainage;
    EXPECT_GE(section->cloud.GetPointCount(), ring.size()) << section->chainage;
    for (const double deviation : section->cloud.GetScalars(DataT::S_Distance)) {
      EXPECT_GT(deviation, chord - 1e-3) << section->chainage;
      EXPECT_LT(deviation, 1e-3) << section->chainage;
    }
  }
}

// Scanned every 8 cm, no point lies in the corner of wall and floor itself.
void ExpectCornerOfAScan(uint32_t layerId) {
  VectorPointCloud cloud;
  for (double north = 2030; north < 2031; north += 0.08) {
    for (double way = 0.04; way < 1; way += 0.08)
      cloud.AddPoint({996, north, 49 + way}), cloud.AddPoint({996 + way, north, 49});
  }
  const Ptr<SectionsModel> sections = MakeTunnelSections(layerId, std::move(cloud), 1030.5, 1030.5);
  ASSERT_EQ(sections->Sections.size(), 1u);
  for (const double deviation : sections->Sections[0]->cloud.GetScalars(DataT::S_Distance))
    EXPECT_NEAR(deviation, 0, 0.002);
}

// To the north, 100 m long and 8 m wide, with upright walls below an arch. It begins at a height of 50 m.
bool MakeTunnel(const std::string& endHeight) {
  std::istringstream design("job tunnel\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nprofile 0 50 100 " +
                            endHeight +
                            "\nlayer Tube centreline CL lines (CL)\n"
                            "section 1000 of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n"
                            "section 1100 of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n");
  ABL::AblTestC::NewJob("measured");
  return RCL::FillDesign(*ABL::AblTestC::NewJob("tube", ABL::AppSystemInfoC::JM_TunnelJob), design);
}

TEST(Tunnel, DeviationsAreThoseOfTheProfile) {
  GUI::ScriptC s;
  ASSERT_TRUE(MakeTunnel("50"));
  s.Invoke([] {
    const auto layers = CreateLayerBusiness(RS_TunnelLayer)->LoadLayers();
    ASSERT_EQ(layers.size(), 1u);
    const auto tunnel = TunnelLayer::Create(layers[0].UniqueId, 1060, 1020);
    ASSERT_TRUE(tunnel);
    const double arch = 6 / std::sqrt(2.0);  // its centre lies 2 m above the axis
    const struct {
      Point point;
      double distance;
      Point foot;
    } cases[] = {{{1003.97, 2030, 50.5}, -0.03, {1004, 2030, 50.5}},
                 {{995.9, 2030, 50.5}, 0.1, {996, 2030, 50.5}},
                 {{1000, 2030, 55.5}, -0.5, {1000, 2030, 56}},
                 {{1000 + arch, 2030, 52 + arch}, 2, {1000 + 4 / std::sqrt(2.0), 2030, 52 + 4 / std::sqrt(2.0)}}};
    for (const auto& c : cases) {
      const DataT data = QTN::ComputeDeviation(*tunnel, c.point, {});
      EXPECT_NEAR(data[DataT::S_Distance], c.distance, 1e-4) << c.point.x;
      EXPECT_LT(Length(data.GetFoot() - c.foot), 1e-4) << c.point.x;
      EXPECT_NEAR(data[DataT::S_Chainage], 1030, 1e-4);
    }
    const DataT onWall = QTN::ComputeDeviation(*tunnel, {1004, 2030, 50.5}, {.offset = 0.05});
    EXPECT_LT(Length(onWall.GetFoot() - Point{1004.05, 2030, 50.5}), 1e-4) << "shotcrete lies outside";
    EXPECT_FALSE(QTN::ComputeDeviation(*tunnel, {1000, 2070, 52}, {}).IsValid()) << "beyond the chosen part";
    EXPECT_TRUE(QTN::ComputeDeviation(*TunnelLayer::Create(layers[0].UniqueId, 0, 0), {1000, 2070, 52}, {}).IsValid());

    ASSERT_EQ(tunnel->Prepare({}, nullptr), PR_Ready);
    EXPECT_GT(tunnel->GetTriangleCount(), 10u);
    EXPECT_TRUE(WriteTunnelPoints(*tunnel));
    ExpectWholeBetweenRings(layers[0].UniqueId, 1005, 1095);
    ExpectCornerOfAScan(layers[0].UniqueId);
  });
}

// A decline of 12 % with upright profiles, built as designed. Every other point lies 8 cm beside its ring.
TEST(Tunnel, RingsFollowItsSlope) {
  GUI::ScriptC s;
  ASSERT_TRUE(MakeTunnel("62"));
  s.Invoke([] {
    VectorPointCloud cloud;
    for (int i = 0; i <= 12; ++i) {
      const double angle = i * std::numbers::pi / 12, along = 30 + i % 2 * 0.08;
      cloud.AddPoint({1000 + 4 * std::cos(angle), 2000 + along, 52 + 0.12 * along + 4 * std::sin(angle)});
    }
    const uint32_t layer = CreateLayerBusiness(RS_TunnelLayer)->LoadLayers().at(0).UniqueId;
    const Ptr<SectionsModel> sections = MakeTunnelSections(layer, std::move(cloud), 1030, 1030);
    ASSERT_EQ(sections->Sections.size(), 1u);
    EXPECT_EQ(sections->Sections[0]->cloud.GetPointCount(), 13u);
    for (const double deviation : sections->Sections[0]->cloud.GetScalars(DataT::S_Distance))
      EXPECT_NEAR(deviation, 0, 0.001);
  });
}

// Within a tunnel the chainages jump ahead, or back to some that come again.
TEST(Tunnel, IsWholeBetweenItsRingsWhereChainagesJump) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  for (const int ahead : {2000, 1020}) {
    const std::string end = std::to_string(ahead + 47);
    std::istringstream design(
        "job tunnel\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nequation back 1053 ahead " +
        std::to_string(ahead) +
        "\nprofile 0 50 100 50\nlayer Tube centreline CL lines (CL)\n"
        "section 1000 of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n"
        "section " +
        end + " of Tube -4 -1 line -4 2 arc 4 2 radius 4 line 4 -1 line -4 -1\n");
    ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob(end.c_str(), ABL::AppSystemInfoC::JM_TunnelJob), design));
    s.Invoke([&] {
      const auto layers = CreateLayerBusiness(RS_TunnelLayer)->LoadLayers();
      ASSERT_EQ(layers.size(), 1u);
      ExpectWholeBetweenRings(layers[0].UniqueId, 1005, ahead + 42);
      EXPECT_TRUE(WriteTunnelPoints(*TunnelLayer::Create(layers[0].UniqueId, 1005, 1500))) << "no place has the end";
    });
  }
}

// The next time it is longer: nobody has chosen the former end.
TEST(Tunnel, IsTakenWholeAgain) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  for (const std::string length : {"100", "60"}) {
    std::istringstream design(
        "job tunnel\nline CL at 1000 2000 azimuth 0 station 0\nstraight " + length + "\nprofile 0 50 " + length +
        " 50\nlayer Tube centreline CL lines (CL)\nsection 0 of Tube -4 -1 line 0 4 line 4 -1\nsection " + length +
        " of Tube -4 -1 line 0 4 line 4 -1\n");
    ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob(length.c_str(), ABL::AppSystemInfoC::JM_TunnelJob), design));
  }
  s.Start(15035);
  for (const char* line :
       {"tick \"Design data\"", "f1", "tick \"Tunnel layer\"", "f1", "see \"End chainage\" \"0+060.000 m\"", "f1",
        "back", "job use tunnel 100", "f1", "f1", "see \"End chainage\" \"0+100.000 m\""})
    s.Do(line);
  s.Quit();
  s.Finish();
}

// Its middle lies on both sides of the place where chainages begin anew.
TEST(Tunnel, CanBeComparedAcrossNewChainages) {
  GUI::ScriptC s;
  std::istringstream design(
      "job tunnel\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 100\nequation back 1050 ahead 0\n"
      "profile 0 50 100 50\nlayer Tube centreline CL lines (CL)\nsection 1000 of Tube -4 -1 line 0 4 line 4 -1\n"
      "section 50 of Tube -4 -1 line 0 4 line 4 -1\n");
  ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("tube", ABL::AppSystemInfoC::JM_TunnelJob), design));
  s.Invoke([] {
    const auto tunnel = TunnelLayer::Create(CreateLayerBusiness(RS_TunnelLayer)->LoadLayers().at(0).UniqueId, 1030, 20);
    for (const auto& [along, isThere] : {std::pair(20, false), {40, true}, {60, true}, {80, false}})
      EXPECT_EQ(QTN::ComputeDeviation(*tunnel, {1000, 2000.0 + along, 50}, {}).IsValid(), isThere) << along;
  });
  StartWithPoint(s, "north=2040 east=1000 height=50");
  for (const char* line : {"tick \"Design data\"", "f1", "tick \"Tunnel layer\"", "f1",
                           "type \"Start chainage\" \"1030\"", "type \"End chainage\" \"20\"", "f1", "back", "f1", "f1",
                           "see \"Start chainage\" \"1+030.000 m\"", "see \"End chainage\" \"0+020.000 m\""})
    s.Do(line);
  s.Quit();
  s.Finish();
}

// One million triangles are not shown: the user chooses a shorter part, and goes on. A point in front of it has its
// chainage alone.
TEST(Tunnel, ThatIsTooLongAsksForAShorterPart) {
  GUI::ScriptC s;
  ABL::AblTestC::NewJob("measured");
  ABL::AblTestC::SetJobSpaceUsed(false);
  std::stringstream design;
  design << "job tunnel\nline CL at 1000 2000 azimuth 0 station 1000\nstraight 300\nprofile 0 50 300 50\n"
            "layer Tube centreline CL lines (CL)\n";
  for (int chainage = 1000; chainage <= 1300; ++chainage)  // so wide that each metre takes thousands of triangles
    design << "section " << chainage << " of Tube -9000 0 arc 9000 0 radius 9500 arc -9000 0 radius 9500\n";
  ASSERT_TRUE(RCL::FillDesign(*ABL::AblTestC::NewJob("tube", ABL::AppSystemInfoC::JM_TunnelJob), design));
  StartWithPoint(s, "north=2002 east=1000 height=52");
  for (const char* line : {"tick \"Design data\"", "f1", "tick \"Tunnel layer\"", "f1", "f1"}) s.Do(line);
  CompareJobPoints(s);
  for (const char* line : {"answer 8017 2", "expect title \"Design data\"", "type \"Start chainage\" \"1005\"",
                           "type \"End chainage\" \"1010\"", "f1", "expect title \"Results\"", "map at 1000 2002",
                           "tab 0", "see \"Deviation\" \"\"", "see \"Chainage\" \"1+002.000 m\""})
    s.Do(line);
  s.Quit();
  s.Answer(8001, GUI::MessageDialogC::MBR_Yes);
  s.Finish();
}
}
