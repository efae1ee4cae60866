#include "Fixture.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"

namespace GSV {
namespace {
struct CommandC : ContextMenuCommandI {
  CommandC(bool offered, int& runs) : offered(offered), runs(runs) {}
  bool Execute() override { return ++runs, true; }
  bool CanExecute() override { return offered && at.GetX() > 0; }  // the place is known by now
  void SetTapPosition(const GMP::Point3DC& p) override { at = p; }
  bool offered;
  int& runs;
  GMP::Point3DC at;
};
}

TEST_F(MapTestC, MenuShowsWhatCanBeDone) {
  int runs = 0;
  const auto add = [&](bool offered, const wchar_t* text, int id, int parent = -1) {
    return map.AddContextMenuItem(std::make_unique<CommandC>(offered, runs), text, id, parent);
  };
  map.AddView(GSV_Plan);
  map.CentreAt({1000, 2000, 0});
  map.AddContextMenuItem(nullptr, {}, -1);  // separator
  add(true, L"Turn there", 1);
  map.AddContextMenuItem(nullptr, {}, -1);
  add(false, L"Not now", 2);
  map.AddContextMenuItem(nullptr, {}, -1);
  map.AddContextMenuItem(nullptr, L"Empty", 3);
  EXPECT_TRUE(add(false, L"Not now either", 4, 3));
  EXPECT_FALSE(add(true, L"Lost", 5, 99));
  map.AddContextMenuItem(nullptr, L"More", 6);
  add(true, L"Inside", 7, 6);
  map.OnTap(400, 240, true);
  std::vector<StringC> shown;
  for (const auto& entry : map.GetOpenMenu()) shown.push_back(entry.separator ? StringC(L"-") : entry.text);
  EXPECT_EQ(shown, (std::vector<StringC>{L"Turn there", L"-", L"More", L"Inside"}));
  EXPECT_EQ(map.GetOpenMenu().back().parent, 2);
  EXPECT_FALSE(map.ChooseMenuEntry(2));
  EXPECT_TRUE(map.ChooseMenuEntry(3));
  EXPECT_EQ(runs, 1);
  EXPECT_TRUE(map.GetOpenMenu().empty());
}

TEST_F(MapTestC, ViewsAndTheirNotices) {
  std::vector<int> shown;
  OBS::ObserverC observer([&](int, int view) { shown.push_back(view); });
  observer.Attach(map.GetShownSubject());
  map.AddView(GSV_Plan);
  map.AddView(GSV_Orbital);
  map.OnSHF2Pressed();
  map.SetViewType(GSV_Plan);
  EXPECT_TRUE(shown.empty());  // nobody sees it yet
  map.OnViewShown(true);
  map.OnSHF2Pressed();
  map.OnSHF2Pressed();
  EXPECT_FALSE(map.SetViewType(GSV_Camera));
  EXPECT_EQ(shown, (std::vector<int>{GSV_Plan, GSV_Orbital, GSV_Plan}));
}

TEST_F(MapTestC, TheCamerasPictureFollowsTheTelescope) {
  map.AddView(GSV_Camera);
  map.SetViewType(GSV_Camera);
  map.OnViewShown(true);
  const auto drawn = map.GetRevision();
  TPI::Sensor()->GetSubject(TPI::SensorC::SU_Direction).Notify(0);
  EXPECT_GT(map.GetRevision(), drawn);
}

TEST(CameraView, PointsAndPressesLieWhereTheTelescopeSeesThem) {
  SIM::SiteC site("camera", {"prism P 1010 2020 51.6", "aim P"});  // level, 22.361 m away
  for (const char* face : {"face 1", "face 2"}) {
    site.sim(face);
    site.s.Invoke([&] {
      GeospatialViewCtrlC map;
      map.AddView(GSV_Camera);
      const int point = map.CreateAppDataManager({{GSV_Camera}})  // 2 m right of the prism, 1 m above it
                            ->AddPoint({2019.1056, 1011.7889, 52.6}, SYM_Flag, {}, ADF_Selectable);
      int runs = 0;
      auto command = std::make_unique<CommandC>(true, runs);
      const GMP::Point3DC& pressed = command->at;
      map.AddContextMenuItem(std::move(command), L"Turn there", 1);
      map.OnTap(510, 185, false);
      EXPECT_EQ(int(map.GetSelection()->GetItem(0).GetUniqueId()), point) << face;
      map.OnTap(510, 185, true);
      const double east = pressed.GetX() - 1000, north = pressed.GetY() - 2000;
      EXPECT_NEAR(std::atan2(east, north), std::atan2(11.7889, 19.1056), 1e-3) << face;
      EXPECT_NEAR((pressed.GetZ() - 51.6) / std::hypot(east, north), 1 / std::hypot(11.7889, 19.1056), 1e-3) << face;
    });
  }
}

// A kerb runs past the instrument, 1 m to its right and 1 m below its axis, and a bend lies 10 m around it.
TEST(CameraView, LinesBesideTheInstrumentAreWhole) {
  SIM::SiteC site("camera", {"prism P 1000 2030 51.6", "aim P"});
  site.s.Invoke([&] {
    GeospatialViewCtrlC map;
    map.AddView(GSV_Camera);
    AppDataManagerI* items = map.CreateAppDataManager({{GSV_Camera}});
    items->AddPoint({12000, 1000, 50.6}, SYM_Flag, {}, ADF_None);  // far away: the map itself is coarse
    const int kerb = items->AddLine({{1970, 1001, 50.6}, {2030, 1001, 50.6}}, LS_Solid, "black", ADF_Selectable);
    GMP::CircularArcC arc;
    ASSERT_EQ(arc.Create({990, 2000, 50.6}, {1010, 2000, 50.6}, 10, true), 0);
    const int bend = items->AddGeometry(arc, LS_Solid, "black", {}, ADF_Selectable);
    const double focal = 400 / std::tan(20 * std::numbers::pi / 200);
    const auto tap = [&](double right, double ahead) {
      map.GetSelection()->Clear();
      map.OnTap(int(400 + focal * right / ahead), int(240 + focal / ahead), false);
      return int(map.GetSelection()->GetItem(0).GetUniqueId());
    };
    EXPECT_EQ(tap(1, 7), kerb);
    EXPECT_EQ(tap(-2, std::sqrt(96)), bend);
  });
}

TEST_F(MapTestC, RemembersViewAndPlaceForItsConfiguration) {
  {
    OpenMapC first;
    first.AddView(GSV_Plan);
    first.AddView(GSV_Orbital);
    first.SetViewConfiguration(7);
    first.OnViewShown(true);
    first.CentreAt({500, 600, 0});
    first.OnViewShown(false);
  }
  map.SetViewConfiguration(7);
  map.AddView(GSV_Orbital);
  map.AddView(GSV_Plan);
  map.OnViewShown(true);
  EXPECT_EQ(map.GetViewType(), GSV_Plan);
  EXPECT_EQ(map.GetScene().GetViewport(GSV_Plan).northing, 500);
  map.OnViewShown(false);

  const auto other = ODM::DbDatabaseC::OpenInMemory(L"other");
  Store(*other, L"A", 9000, 3000, 50);
  OpenMapC next;
  next.SetViewConfiguration(7);
  next.AddView(GSV_Orbital);
  next.AddView(GSV_Plan);
  next.SetViewingVolumeJob(ABL::JobHelperRefC(other.p));
  next.OnViewShown(true);
  EXPECT_EQ(next.GetViewType(), GSV_Plan);
  EXPECT_EQ(next.GetScene().GetViewport(GSV_Plan).northing, 9000) << "the place of another job";
}
}
