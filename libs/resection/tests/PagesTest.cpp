#include <fstream>

#include "Station.h"
#include "gui/AppMgnt.h"
#include "gui/Config.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"
#include "resection/WZD_ResectionResultsController.h"

namespace WZD {
namespace {
struct BlankC : GSV::PainterI {
  void Line(const std::vector<GSV::PixelS>&, GSV::LineStyleT, int, uint32_t) override {}
  void Polygon(const std::vector<GSV::PixelS>&, uint32_t) override {}
  void Text(GSV::PixelS, const StringC&, uint32_t) override {}
  void Image(GSV::PixelS, const StringC&) override {}
};

class PagesTest : public StationTest {
 protected:
  using OptionsS = ResectionResultsController::OptionsS;
  void Open(const OptionsS& options = {}) {
    model.SetItemVal(ResectionResultsModel::MI_StationId, StringC(L"FS1"));
    model.SetTolerances(0.001, 0.05, 0.05);
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    s.Invoke([&] {
      model.CalculateResection();
      ASSERT_TRUE(app->SetController(std::make_unique<ResectionResultsController>(
          &model,
          [this] {
            return std::make_unique<DbManager>(&model, DbManager::RecordS{L"StationWizard", 15031});
          },
          options)));
    });
    s.Start(std::move(app), 15031);
  }
  // K3 does not count, and of K2 the direction alone.
  void MeasureForTwoSolutions() {
    sim("prism K2 1030 2050 49");  // nearer to K1 than the station is
    MeasureTargets();
    const auto k2 = resection.Targets()->Get(1);
    SDI::PositionC known = k2->GetControlPoint();
    known.SetCoordinates({2050, 1030, 49});
    k2->SetControlPoint(known);
    k2->SetUsage(U_HzOnly);
    resection.Targets()->Get(2)->SetUsage(U_None);
  }
  static GSV::GeospatialViewDialogC* GetMapPage() {
    auto* pages = dynamic_cast<GUI::TabbedControllerC*>(GUI::AppMgntC::Instance()->GetActiveController());
    return dynamic_cast<GSV::GeospatialViewDialogC*>(pages->GetPage(4)->GetActiveDialog());
  }
  bool Shows(const std::string& text) { return s.Dump().find(text) != std::string::npos; }
};
}

TEST_F(PagesTest, ShowsTheStationAndAcceptsIt) {
  MeasureTargets();
  Open();
  for (const char* line : {"Easting = 1000.000 m #", "Northing = 2000.000 m #", "Height = 50.000 m #"})
    EXPECT_TRUE(Shows(line)) << s.Dump();
  sim("aim K2");  // the new orientation follows the telescope: K2 lies at 379.5167 gon
  EXPECT_TRUE(Shows("New orientation = 379.5167 gon")) << s.Dump();
  sim("face 2");
  sim("aim K2");
  EXPECT_TRUE(Shows("New orientation = 379.5167 gon")) << "the same line of sight\n" << s.Dump();
  sim("face 1");
  s.Tab(2);
  s.Tab(3);
  s.Do("view 1");
  sim("aim K3");
  s.Tab(0);
  EXPECT_TRUE(Shows("New orientation = 275.7762 gon")) << "turned meanwhile";
  s.Invoke([] {
    GUI::ConfigC::Instance()->SetCoordinateOrder(1);
    GUI::ConfigC::Instance()->SetDirectionFormat(3);
  });
  EXPECT_TRUE(Shows("Bearing = SW")) << s.Dump();
  EXPECT_LT(s.Dump().find("Northing = "), s.Dump().find("Easting = ")) << s.Dump();
  s.Tab(2);
  EXPECT_LT(s.Dump().find("of northing = "), s.Dump().find("of easting = ")) << s.Dump();
  s.Tab(3);
  EXPECT_LT(s.Dump().find("ΔNorthing"), s.Dump().find("ΔEasting")) << s.Dump();

  s.Tab(1);
  s.Do("type 7 \"1.800\"");
  s.Tab(0);
  EXPECT_TRUE(Shows("Height = 49.800 m #")) << s.Dump();
  s.Tab(1);
  s.Do("type 7 \"1.600\"");
  s.Tab(0);
  EXPECT_TRUE(Shows("Height = 50.000 m #")) << s.Dump();

  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 5);
  s.F(1);
  s.Answer(7777, 2);
  EXPECT_EQ(InForce().GetStationId(), L"") << "not stored: the old station, and the pages stay";
  s.F(1);
  s.Answer(8004, 2);
  EXPECT_EQ(InForce().GetStationId(), L"FS1");
  EXPECT_EQ(s.Closed().back().result, GUI::EC_KEY_CONT);
  s.Finish();
}

TEST_F(PagesTest, TargetsAreSwitchedAndRemoved) {
  MeasureTargets();
  const auto k3 = resection.Targets()->Get(2);
  SDI::PositionC off = k3->GetControlPoint();
  off.SetCoordinates({off.GetOrd1() + 0.15, off.GetOrd2(), off.GetOrd3()});
  k3->SetControlPoint(off);
  Open();
  s.Answer(5014, 2);  // a known point lies off
  s.Answer(5015, 2);
  s.Tab(3);
  EXPECT_TRUE(Shows("K3 | 3D | !")) << s.Dump();
  s.Do("row \"K3\"");
  for (const char* use : {"K3 | 2D", "K3 | 1D", "K3 | No"}) {
    s.F(3);
    EXPECT_TRUE(Shows(use)) << s.Dump();
  }
  double east = 0;
  EXPECT_TRUE(model.GetItemVal(ResectionResultsModel::MI_Easting, east));
  EXPECT_NEAR(east, truth.east, 1e-3);

  s.Do("row \"K1\"");
  s.F(4);
  s.Answer(5003, 8);
  EXPECT_EQ(resection.Targets()->Count(), 3u);
  s.F(4);
  s.Answer(5003, 4);
  EXPECT_EQ(resection.Targets()->Count(), 2u);
  EXPECT_FALSE(Shows("f1")) << "one target is no station";
  s.Do("row \"K3\"");
  s.F(3);
  EXPECT_TRUE(Shows("f1 \"Set\"")) << s.Dump();
  s.Back();
  s.Finish();
}

TEST_F(PagesTest, ChoosesBetweenTwoSolutions) {
  MeasureForTwoSolutions();
  Open({.backKey = true});
  s.Answer(5008, 2);
  ASSERT_TRUE(Shows("f4 \"Other solution\"")) << s.Dump();
  s.F(4);
  EXPECT_TRUE(resection.IsSecondSolutionSelected());
  s.Tab(4);
  auto* page = GetMapPage();
  ASSERT_TRUE(page);
  EXPECT_EQ(page->GetSelection()->GetItemCount(), 1) << "the target that the table begins with";
  BlankC paper;  // taps count in pixels of the last picture
  GSV::Paint(*page->GetGsvCtrl(), paper, 800, 480);
  const GSV::ViewportS view = page->GetGsvCtrl()->GetScene().GetViewport(GSV::GSV_Plan);
  int stations = 0;
  for (const GSV::SceneItemS& item : page->GetGsvCtrl()->GetScene().GetItems(GSV::GSV_Plan)) {
    stations += item.kind == GSV::SceneItemS::Symbol && item.symbol == GSV::SYM_Station;
  }
  EXPECT_EQ(stations, 2);
  s.Invoke([&] {
    page->GetGsvCtrl()->OnTap(400 + int((1030 - view.easting) / view.metresPerPixel),
                              240 - int((2050 - view.northing) / view.metresPerPixel), false);
  });
  const GSV::ItemT k2OnMap = page->GetSelection()->GetItem(0);
  s.Tab(3);
  EXPECT_TRUE(Shows("> K2")) << s.Dump();
  s.Do("row \"K1\"");
  EXPECT_FALSE(page->GetSelection()->GetItem(0) == k2OnMap);
  s.F(5);
  EXPECT_EQ(s.Closed().back().result, GUI::EC_KEY_ESC);
  s.Finish();
}

// The lines to K3 are grey, or not there.
TEST_F(PagesTest, StationsOnTheMapCanBearTheirIds) {
  MeasureForTwoSolutions();
  for (const bool areNamed : {false, true}) {
    SCOPED_TRACE(areNamed);
    Open({.namesStations = areNamed});
    s.Answer(5008, 2);
    s.Tab(4);
    auto* page = GetMapPage();
    ASSERT_TRUE(page);
    std::set<std::string> labels;
    int lines = 0;
    for (const GSV::SceneItemS& item : page->GetGsvCtrl()->GetScene().GetItems(GSV::GSV_Plan)) {
      labels.insert(item.label.ToUtf8());
      lines += item.kind == GSV::SceneItemS::Line;
    }
    EXPECT_EQ(lines, areNamed ? 4 : 6);
    EXPECT_EQ(labels.count("FS1_1") + labels.count("FS1_2"), areNamed ? 2u : 0u);
    EXPECT_TRUE(labels.count("K3"));
    s.Quit();
  }
  s.Finish();
}

// Each prism is drawn where the new station will see it: on its known point, with the scale that comes with the
// station.
TEST_F(PagesTest, TheMapHasTheScaleOfTheNewStation) {
  sim("air 900");
  resection.SetCalculateScale(true);
  MeasureTargets();
  Open();
  s.Tab(1);
  s.Do("tick \"Apply the computed scale\"");
  s.Tab(4);
  int seen = 0;
  for (const GSV::SceneItemS& item : GetMapPage()->GetGsvCtrl()->GetScene().GetItems(GSV::GSV_Plan)) {
    if (item.kind != GSV::SceneItemS::Symbol || item.symbol != GSV::SYM_MeasuredPoint) continue;
    ++seen;
    const double east = item.points[0].GetEasting(), north = item.points[0].GetNorthing();
    EXPECT_TRUE(std::ranges::any_of(
        prisms,
        [&](const PrismS& prism) { return std::hypot(east - prism.place.east, north - prism.place.north) < 0.01; }))
        << east << ' ' << north;
  }
  EXPECT_EQ(seen, 3);
  s.Back();
  s.Finish();
}

TEST_F(PagesTest, AStationWithoutItsHeightIsAskedFor) {
  AddPoint(*job, L"OLD", {1, 2, 3}, SDI::PositionC::CC_Measured);
  s.Invoke([&] {
    std::istringstream codes("code STN kind=3\n");
    ODM::FillJob(*job, codes);
  });
  MeasureTargets();
  for (size_t i = 0; i < 3; ++i) resection.Targets()->Get(i)->SetUsage(U_Position);
  Open({.editStationId = true, .map = false});
  std::ostringstream log;
  log << std::ifstream(s.Host().Root() / "log/BRANN_Lib.log").rdbuf();
  EXPECT_NE(log.str().find(" 3 residuals: E:"), std::string::npos) << log.str();
  s.Tab(1);
  s.Do("type 6 \"OLD\"");
  s.Answer(65, 2);
  EXPECT_EQ(model.GetStationId(), L"FS1");
  s.Do("type 6 \"NEW\"");
  s.Do("choose \"Code\" \"STN\"");
  s.F(1);
  s.Answer(5036, 8);
  EXPECT_EQ(InForce().GetStationId(), L"");
  sim("tps off");
  s.F(1);
  s.Answer(5036, 4);
  s.Answer(200, 2);
  sim("tps on");
  EXPECT_TRUE(model.GetApplyComputedHeight()) << "a height that is found meanwhile would not count";
  s.F(1);
  s.Answer(5036, 4);
  s.Answer(8004, 2);
  EXPECT_EQ(InForce().GetStationId(), L"NEW");
  EXPECT_EQ(job->FindPoint(L"NEW")->GetCodeInstances().Count(), 1u);
  EXPECT_EQ(InForce().GetStationPosition().GetNumOfDimensions(), 2);
  s.Finish();
}
}
