#include <gtest/gtest.h>

#include "map/ScriptMap.h"

namespace GSV {
namespace {
struct MapPageC : GeospatialViewDialogC {
  MapPageC() {
    GetGsvCtrl()->AddView(GSV_Plan);
    GetGsvCtrl()->AddView(GSV_Orbital);
    AppDataManagerI* data =
        GetGsvCtrl()->CreateAppDataManager({{GSV_Plan, false, false, true}, {GSV_Orbital, false, false, true}});
    data->AddPoint({1000, 2000, 50}, SYM_KnownPoint, L"A", ADF_Selectable);
    data->AddPoint({1030, 2080, 55}, SYM_KnownPoint, L"B", ADF_Selectable);
    data->AddPoint({1010, 2040, 55}, SYM_KnownPoint, L"inert", ADF_None);
    GetGsvCtrl()->SetInfoText(L"Tap a point");
    GetGsvCtrl()->ShowInfoText(true);
  }
};
struct MapAppC : GUI::ApplicationC {
  void OnInitApplication() override {
    auto controller = std::make_unique<GUI::ControllerC>();
    controller->AddDialog(1, std::make_unique<MapPageC>(), true);
    AddController(1, std::move(controller), true);
  }
};
}

TEST(ScriptMap, UsesTheMapOfAPageAsAPersonDoes) {
  GUI::ScriptC script;
  ScriptMapC map(script);
  EXPECT_THROW(map.Map(), std::runtime_error);
  script.Start(std::make_unique<MapAppC>(), 15999);
  map.Tap(L"B");
  ASSERT_EQ(map.Selected().size(), 1u);
  EXPECT_EQ(map.Selected()[0].GetUniqueId(), map.Find(L"B").objectId);
  EXPECT_THROW(map.Tap(L"inert"), std::runtime_error);
  script.ShF(2);
  EXPECT_EQ(map.Map().GetViewType(), GSV_Orbital);
  script.Do("map tap A");  // the projected point
  EXPECT_EQ(map.Selected()[0].GetUniqueId(), map.Find(L"A").objectId);
  EXPECT_NO_THROW(script.Do("map info")) << "an answer is no mistake";
  const std::filesystem::path picture = script.Host().Root() / "map.png";
  map.Png(picture);
  EXPECT_GT(std::filesystem::file_size(picture), 1000u);
  script.Quit();
  script.Finish();
}
}
