#include "ScreenTest.h"
#include "app/CW_TestConfig.h"
#include "causeway/data/CW_EditData.h"
#include "causeway/data/CW_ViewEditData.h"
#include "causeway/design/CW_RoadLayer.h"
#include "design/Dtm.h"
#include "gui/Config.h"
#include "job/JobText.h"

namespace CW {
namespace {
// 100 m straight, 60 m of clothoid, then an arc of 300 m to the right; the crest lies 120 m from the start
constexpr const char* HIGHWAY =
    "line CL at 1000 2000 azimuth 0 station 100\nstraight 100\nclothoid 60 to 300\narc 80 radius 300\n"
    "profile 0 50 120 53 curve 60 240 50\nparallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\n"
    "parallel DitchL of CL -7 -1\nparallel DitchR of CL 7 -1\nlayer Formation centreline CL lines L CL R\n"
    "layer Subgrade centreline CL lines DitchL L CL R DitchR\n";

class DataTest : public ScreenTestC {
 protected:
  enum { MENU_Data = 5 };

  void Open() {
    Fill(HIGHWAY);
    site.s.Start(10040);
    site.s.Menu(MENU_Data);
  }
  void Leave() { Do({"back", "back"}); }
  static void ReopenDesign() {
    using JobsT = ABL::AppSystemInfoC;
    ABL::AblTestC::ChooseAgain(JobsT::JM_RoadJob);
  }
  static Ptr<RCL::LayerC> Load(const wchar_t* layer) {
    return RCL::LoadLayer(*ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_RoadJob), layer);
  }
  static std::vector<std::string> GetUsedLines(const RCL::LayerC& layer) {
    std::vector<std::string> names;
    for (size_t i = 0; const auto line = layer.GetStringline(i); ++i)
      if (line->IsIncluded()) names.push_back(line->GetName().ToUtf8());
    return names;
  }
  static double GetStart(const RCL::LayerC& layer) {
    RCL::ChainageInfoC info;
    EXPECT_TRUE(layer.GetCentreline()->GetChainageInfo(info));
    return info.GetStart().GetDbl();
  }
};

// 40 m into the arc the road has turned by 60 / 600 + 40 / 300, and fallen 2.5 % from the crest for 80 m
TEST_F(DataTest, LinesOfTheSectionAtAChainage) {
  Open();
  Do({"type \"Chainage\" \"300\"", "f4", "see \"Line\" \"CL\"", "see \"Chainage\" \"0+300.000 m\"",
      "see \"Direction\" \"14.8545 gon\"", "see \"Radius\" \"300.000 m\"", "see \"Height\" \"51.000 m\""});
  Do({"type \"Line\" \"R\"", "see \"Offset\" \"4.000 m\"", "see \"Height\" \"50.900 m\"", "f5",
      "see \"Grade\" \"-2.53 %\"", "see \"Height difference\" \"-0.100 m\""});  // 4 m nearer to the centre of the arc
  Do({"tab 1", "row \"L\"", "tab 0", "see \"Line\" \"L\""});                    // chosen in one place, chosen in all
  Do({"f2", "see \"Chainage\" \"0+290.000 m\"", "f3", "f3", "f3", "f3", "f3", "see \"Chainage\" \"0+340.000 m\"",
      "f3"});
  site.s.Answer(6603, 2);  // that is the end
  Do({"see \"Chainage\" \"0+340.000 m\"", "back", "see \"Chainage\" \"0+300.000 m\""});
  Do({"f4", "f2", "f1", "see \"Chainage\" \"0+290.000 m\""});  // going on keeps the place
  Leave();
}

TEST_F(DataTest, ElementsOfALine) {
  Open();
  Do({"type \"Chainage\" \"300\"", "f4", "f4", "see \"Chainage\" \"0+260.000 m\"", "see \"Type\" \"Circle\"", "f4",
      "see \"Chainage\" \"0+340.000 m\"", "f2"});
  Do({"see \"Chainage\" \"0+260.000 m\"", "see \"Radius\" \"300.000 m\"", "see \"Direction\" \"6.3662 gon\"", "f4",
      "see \"Chainage\" \"0+200.000 m\"", "see \"Radius\" \"\"", "see \"Direction\" \"0.0000 gon\""});
  Do({"tab 1", "see \"Chainage\" \"0+250.000 m\"", "see \"Height\" \"52.250 m\"", "see \"Grade\" \"-2.50 %\"", "f2",
      "see \"Chainage\" \"0+190.000 m\"", "see \"Grade\" \"2.50 %\"", "see \"Radius\" \"1200.000 m\"", "back", "back"});
  Leave();
}

// The profile begins after 20 m, and between 150 and 175 there is no road
TEST_F(DataTest, WhereALineHasNoElements) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 50\ngap 25\nstraight 50\nprofile 20 51 125 51\n"
      "parallel L of CL -4 -0.1\nlayer Formation centreline CL lines L CL\n");
  site.s.Start(10040);
  Do({"menu 5", "type \"Chainage\" \"110\"", "f4", "see \"Height\" \"\"", "f4", "f3",
      "see \"Chainage\" \"0+150.000 m\"", "see \"Type\" \"None\"", "see \"Direction\" \"\"", "f4",
      "see \"Chainage\" \"0+175.000 m\"", "f3", "see \"Chainage\" \"0+225.000 m\"", "see \"Type\" \"Straight\""});
  Do({"tab 1", "see \"Chainage\" \"\"", "f4", "see \"Chainage\" \"0+120.000 m\"", "f3", "see \"Grade\" \"0.00 %\"",
      "back"});
  Do({"type \"Chainage\" \"160\"", "see \"Northing\" \"\""});
  EXPECT_NE(site.s.Dump().find("There is a gap here."), std::string::npos);
  Do({"back"});
  Leave();
}

// A tap on an edge of the section chooses the line of that layer
TEST_F(DataTest, TapsInTheSection) {
  Do({"command 10000", "f2"});
  Open();
  Do({"f4", "tab 2", "map view 4"});
  GSV::ScriptMapC map(site.s);
  EXPECT_LT(map.Map().GetScene().GetViewport(GSV::GSV_CrossSection).metresPerPixel, 0.1)
      << "the prism of the survey below";
  const size_t oneLayer = map.Items(GSV::GSV_CrossSection).size();
  map.Menu(L"R");
  map.Choose(5);
  EXPECT_GT(map.Items(GSV::GSV_CrossSection).size(), oneLayer);
  const auto items = map.Items(GSV::GSV_CrossSection);
  const auto edge = std::find_if(items.begin(), items.end(), [](const auto& item) {
    return item.kind == GSV::SceneItemS::Line && std::abs(item.points[0].GetEasting() + 7) < 1e-6;
  });
  ASSERT_NE(edge, items.end());
  map.Tap(GSV::UniqueObjectIdT{nullptr, GSV::OT_AppData, edge->objectId});
  Do({"tab 0", "see \"Line\" \"DitchL\"", "f1", "see \"Layer\" \"Subgrade\""});
  Leave();
  Do({"back"});
}

// The other carriageway lies 12 m to the right, rises and counts from another start
TEST_F(DataTest, SectionOfTwoCarriageways) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\n"
      "line CR at 1012 2000 azimuth 0 station 80\nstraight 200\nprofile 0 53 200 55\nparallel R of CL 4 -0.1\n"
      "parallel R2 of CR 4 -0.1\nlayer Left centreline CL lines CL R\nlayer Right centreline CR lines CR R2\n");
  site.s.Start(10040);
  Do({"menu 5", "type \"Chainage\" \"150\"", "f4", "tab 2", "map view 4"});
  GSV::ScriptMapC map(site.s);
  map.Menu(L"CL");
  map.Choose(5);
  const auto items = map.Items(GSV::GSV_CrossSection);
  const auto right = std::find_if(items.begin(), items.end(), [](const auto& item) {
    return item.kind == GSV::SceneItemS::Line && std::abs(item.points[0].GetEasting() - 12) < 1e-6;
  });
  ASSERT_NE(right, items.end());
  EXPECT_NEAR(right->points[0].GetHeight(), 2.5, 1e-6);
  map.Tap(GSV::UniqueObjectIdT{nullptr, GSV::OT_AppData, right->objectId});
  Do({"tab 0", "see \"Northing\" \"2050.000 m\"", "see \"Chainage\" \"0+130.000 m\""});
  Leave();
}

// The kerb ends after 50 m
TEST_F(DataTest, TapsInPlan) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\nparallel R of CL 40 -0.1\n"
      "line Kerb at 980 2000 azimuth 0 station 100\nstraight 50\nprofile 0 51 50 51\n"
      "layer Formation centreline CL lines CL R Kerb\n");
  site.s.Start(10040);
  Do({"menu 5", "type \"Chainage\" \"200\"", "f4", "tab 2", "map tap R", "map tap Kerb"});
  site.s.Answer(2);
  Do({"tab 0", "see \"Line\" \"R\"", "back"});

  // A tap takes a line out of the layer, another one brings it back
  Do({"f3", "tab 2", "map tap R", "map tap Kerb", "map tap Kerb", "f1"});
  EXPECT_EQ(GetUsedLines(*Load(L"Formation")), (std::vector<std::string>{"CL", "Kerb"}));
  Leave();
}

// After 100 m the count goes back by 50 m: 170 comes twice
TEST_F(DataTest, AChainageThatComesTwice) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nequation back 200 ahead 150\nprofile 0 51 200 51\n"
      "parallel L of CL -4 -0.1\nlayer Formation centreline CL lines L CL\n");
  site.s.Start(10040);
  Do({"menu 5", "type \"Chainage\" \"170\""});
  site.s.Answer(6613, GUI::FK4);
  Do({"row \"2\"", "f1", "f4", "see \"Northing\" \"2120.000 m\"", "type \"Chainage\" \"180\""});
  site.s.Answer(6613, GUI::FK6);  // he doesn't say: it stays
  Do({"see \"Chainage\" \"0+170.000 m\"", "back"});

  // Another start moves the jump with it, also after the job was closed
  Do({"f3", "tab 1", "see \"End chainage\" \"0+250.000 m\"", "type \"Start chainage\" \"1000\"",
      "see \"End chainage\" \"1+150.000 m\"", "f1"});
  Leave();
  ReopenDesign();
  site.s.Start(10040);
  Do({"menu 5", "type \"Chainage\" \"1070\""});
  site.s.Answer(6613, GUI::FK4);
  Do({"row \"2\"", "f1", "f4", "see \"Northing\" \"2120.000 m\"", "back"});
  Leave();
}

TEST_F(DataTest, FeetAndNorthingFirst) {
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  GUI::ConfigC::Instance()->SetCoordinateOrder(1);
  Open();
  Do({"type \"Chainage\" \"492.126\"", "f4", "see \"Northing\" \"6725.722 ft\"", "see \"Height\" \"168.143 ft\""});
  const std::string page = site.s.Dump();
  EXPECT_LT(page.find("Northing"), page.find("Easting"));
  Do({"f3", "f3", "see \"Chainage\" \"5+57.743 ft\"", "back"});
  Leave();
}

// Three walls and a vault around the axis. A profile can't become the axis
TEST_F(DataTest, ProfileOfATunnel) {
  Do({"design tunnel.design"});
  site.s.Start(10040);
  Do({"menu 5", "see \"Layer\" \"Tube\"", "f3", "row \"Profile\""});
  EXPECT_ANY_THROW(site.s.F(4));
  Do({"back", "type \"Chainage\" \"150\"", "f4", "see \"Line\" \"CL\"", "see \"Northing\" \"2050.000 m\"",
      "see \"Type\" \"Straight\"", "f4", "f4", "see \"Chainage\" \"0+300.000 m\"", "back", "tab 2", "map view 4"});
  const auto items = GSV::ScriptMapC(site.s).Items(GSV::GSV_CrossSection);
  EXPECT_EQ(std::count_if(items.begin(), items.end(), [](const auto& i) { return i.kind == GSV::SceneItemS::Line; }),
            4);
  Do({"back"});
  Leave();
}

// They are read again only when something has changed
TEST_F(DataTest, LayersAreReadOnce) {
  Fill(HIGHWAY);
  const auto* info = ABL::AppSystemInfoC::Instance()->GetJobInfo(ABL::AppSystemInfoC::JM_RoadJob);
  ConfigContainerC::Instance()->AddConfig(std::make_unique<RoadTestConfigC>());
  ModelManagerC::Instance()->AddModel(MODEL_RoadConfig, MakePtr<RoadConfigModelC>());
  {
    const auto model =
        MakePtr<ViewEditDataModelC>(info->GetJobName(), ODM::DbJobC::SK_Road, ABL::AppSystemInfoC::eLocalMemory);
    const auto layer = model->GetView().GetSelectedLayer();
    ASSERT_TRUE(layer);
    model->ReloadLayers();
    EXPECT_EQ(model->GetView().GetSelectedLayer(), layer);
    const auto edit = MakePtr<EditDataModelC>(*model->GetDatabase(), layer);
    EXPECT_TRUE(edit->Store());  // nothing was edited
    model->ReloadLayers();
    EXPECT_EQ(model->GetView().GetSelectedLayer(), layer);
    edit->SetAllIncluded(false);
    EXPECT_TRUE(edit->Store());
    model->ReloadLayers();
    EXPECT_NE(model->GetView().GetSelectedLayer(), layer);
    EXPECT_EQ(model->GetView().GetLines().size(), 1u);  // the centreline stays in sight
  }
  ModelManagerC::Cleanup(), ConfigContainerC::Cleanup();
}

TEST_F(DataTest, AnEditedLayerStaysSo) {
  Open();
  Do({"f3", "row \"R\"", "f4", "row \"L\"", "f5", "tab 1", "see \"Centreline\" \"R\"",
      "see \"Start chainage\" \"0+100.000 m\"", "type \"Start chainage\" \"112.5\""});
  Do({"f1", "see \"Centreline\" \"R\"", "see \"Chainage\" \"0+112.500 m\"", "back", "back"});
  ReopenDesign();
  const auto formation = Load(L"Formation"), subgrade = Load(L"Subgrade");
  EXPECT_EQ(formation->GetCentreline()->GetName(), L"R");
  EXPECT_EQ(GetUsedLines(*formation), (std::vector<std::string>{"CL", "R"}));
  EXPECT_NEAR(GetStart(*formation), 112.5, 1e-9);
  EXPECT_EQ(subgrade->GetCentreline()->GetName(), L"CL");
  EXPECT_EQ(GetUsedLines(*subgrade).size(), 5u);
  EXPECT_NEAR(GetStart(*subgrade), 100, 1e-9);

  // The start as it came
  site.s.Start(10040);
  site.s.Menu(MENU_Data);
  Do({"f3", "tab 1", "see \"Start chainage\" \"0+112.500 m\"", "f4", "see \"Start chainage\" \"0+100.000 m\"", "back",
      "see \"Chainage\" \"0+112.500 m\""});
  Leave();
}

// Without a centreline there is nothing to look at, but it can be edited
TEST_F(DataTest, ALayerGetsItsFirstCentreline) {
  Fill(ROAD);
  ODM::DbDatabaseC* job = ABL::AppSystemInfoC::Instance()->GetJobDatabase(ABL::AppSystemInfoC::JM_RoadJob);
  const auto layer = Load(L"Formation");
  ABL::WriteToJob(job, [&] {
    return SetLineRole(*job, layer->GetUniqueId(), layer->GetCentrelineId(), ODM::DbLayerMemberC::LR_Centreline, false);
  });
  site.s.Start(10040);
  Do({"menu 5", "see \"Chainage\" \"\"", "f4"});
  site.s.Answer(6704, 2);
  Do({"f3", "tab 1", "see \"Centreline\" \"None\"", "tab 0", "row \"CL\"", "f4", "f1",
      "see \"Chainage\" \"0+100.000 m\"", "f4", "see \"Line\" \"CL\"", "back"});
  Leave();
}

TEST_F(DataTest, StakingKnowsAnEditedDesign) {
  Fill(ROAD);
  site.s.Start(10040);
  Do({"menu 1", "f1", "f2", "tab 2", "see \"Chainage\" \"0+150.000 m\"", "back", "menu 5", "f3", "tab 1",
      "type \"Start chainage\" \"1000\"", "f1", "f1", "menu 1", "f1", "f2", "tab 2", "see \"Chainage\" \"1+050.000 m\"",
      "back", "back"});
}

TEST_F(DataTest, AWriteProtectedOrFullCardChangesNothing) {
  Open();
  Do({"f3", "row \"R\"", "f4", "row \"L\"", "f5", "tab 1", "type \"Start chainage\" \"112.5\"", "tab 0"});
  using ErrorT = ODM::DbErrorC;
  for (const auto& [error, written] :
       {std::pair(ErrorT::EC_ReadOnly, 0), {ErrorT::EC_DiskFull, 1}, {ErrorT::EC_DiskFull, 2}}) {
    ODM::FailNext(error, written);
    Do({"f1"});
    site.s.Answer(2);
    EXPECT_EQ(Load(L"Formation")->GetCentreline()->GetName(), L"CL");
    EXPECT_EQ(GetUsedLines(*Load(L"Formation")).size(), 3u);
    EXPECT_NEAR(GetStart(*Load(L"Subgrade")), 100, 1e-9);
  }
  Do({"f1"});  // there is room again, and nothing has to be typed anew
  EXPECT_EQ(Load(L"Formation")->GetCentreline()->GetName(), L"R");
  Leave();
}
}
}
