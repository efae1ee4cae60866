#include "Fixture.h"
#include "geometry/Line.h"

namespace GSV {
TEST_F(MapTestC, ItemIdsRiseOverAllManagersAndAreNeverReused) {
  AppDataManagerI* plan = map.CreateAppDataManager({{GSV_Plan}, {GSV_None}});
  AppDataManagerI* section = map.CreateAppDataManager({{GSV_CrossSection}});
  ASSERT_TRUE(plan && section);
  EXPECT_EQ(map.CreateAppDataManager({{GSV_Orbital}, {GSV_Plan}}), nullptr);  // the plan belongs to another set
  EXPECT_EQ(map.CreateAppDataManager({}), nullptr);

  EXPECT_EQ(plan->AddPoint({10, 20, 5}, SYM_Flag, L"A", ADF_None), 1);
  EXPECT_EQ(section->AddLine({{0, 1, 2}, {0, 3, 2}}, LS_Dash, "red", ADF_None), 2);
  EXPECT_EQ(plan->AddPoint({}, SYM_Flag, L"nowhere", ADF_None), -1);
  EXPECT_EQ(plan->AddPoint({11, 20, 5}, 12, "Yellow", L"B", ADF_None), 3);
  EXPECT_TRUE(plan->RemoveAppData(3));
  EXPECT_FALSE(plan->RemoveAppData(3));
  EXPECT_FALSE(plan->RemoveAppData(2));  // the other manager's
  for (int none : {0, -1}) EXPECT_FALSE(plan->UpdateAppData(none, "red"));
  EXPECT_EQ(plan->AddPoint({11, 20, 5}, 12, "Yellow", L"B", ADF_None), 4);
  EXPECT_EQ(map.GetScene().GetItems(GSV_Plan).size(), 2u);
  EXPECT_EQ(map.GetScene().GetItems(GSV_CrossSection).size(), 1u);
}

TEST_F(MapTestC, UpdatesKeepWhatIsNotGiven) {
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Navigation);
  ASSERT_TRUE(data);
  EXPECT_EQ(map.GetViewAppDataManager(GSV_Plan), data);
  EXPECT_EQ(map.GetViewAppDataManager(GSV_Profile), nullptr);

  const int dot = data->AddPoint({10, 20, 5}, 12, "#8000ff00", L"P1", ADF_Selectable);
  EXPECT_TRUE(data->UpdateAppData(dot, GMP::Point3DC(21, 11, 6)));  // a point is a geometry too, easting first
  const SceneItemS* item = map.GetScene().Find(dot);
  ASSERT_TRUE(item);
  EXPECT_EQ(item->points, std::vector<CoordPntC>{CoordPntC(11, 21, 6)});
  EXPECT_EQ(item->kind, SceneItemS::Dot);
  EXPECT_EQ(item->argb, 0x8000FF00u);
  EXPECT_TRUE(data->UpdateAppData(dot, {12, 21, 6}, 4, "grey40"));
  EXPECT_EQ(item->argb, 0xFF666666u);
  EXPECT_EQ(item->label, L"P1");
  EXPECT_EQ(item->flags, ADF_Selectable);

  const int line = data->AddArrow({{0, 0, 0}, {10, 0, 0}}, LS_Solid, AHP_End, "lawngreen");
  const int head = data->AddArrowOnItem(line, AHP_Start, 0, 1.5);
  EXPECT_TRUE(data->UpdateAppData(line, {{0, 0, 0}, {0, 10, 0}}));
  EXPECT_EQ(map.GetScene().Find(head)->points.back(), CoordPntC(0, 10, 0));  // it follows its line
  EXPECT_TRUE(data->RemoveAppData(line));
  EXPECT_EQ(map.GetScene().Find(head), nullptr);
}

TEST_F(MapTestC, CurvesAreSplitForTheirScale) {
  GMP::CircularArcC circle;
  ASSERT_GE(circle.CreateCircle({100, 200, 0}, 50), 0);
  const int id = map.GetViewAppDataManager(GSV_Plan)->AddGeometry(circle, LS_Solid, "blue", L"zone", ADF_Selectable);
  map.ZoomAll();
  const auto chordError = [&] {
    double worst = 0;
    const std::vector<CoordPntC> points = map.GetScene().GetItems(GSV_Plan).at(0).points;
    for (size_t i = 1; i < points.size(); ++i) {
      const double n = (points[i - 1].GetNorthing() + points[i].GetNorthing()) / 2 - 200;
      const double e = (points[i - 1].GetEasting() + points[i].GetEasting()) / 2 - 100;
      worst = std::max(worst, 50 - std::hypot(n, e));
    }
    return worst;
  };
  EXPECT_LE(chordError(), map.GetScene().GetViewport(GSV_Plan).metresPerPixel);
  for (int i = 0; i < 5; ++i) map.OnZoom(2, 400, 240);
  EXPECT_LE(chordError(), map.GetScene().GetViewport(GSV_Plan).metresPerPixel);
  EXPECT_EQ(map.GetScene().Find(id)->kind, SceneItemS::Fill);  // closed and selectable
}

TEST_F(MapTestC, ManyElementsAreOneItem) {
  map.AddView(GSV_Plan);
  AppDataManagerI* data = map.GetViewAppDataManager(GSV_Plan);
  const std::vector<CoordPntC> corners{{0, 0, 5}, {0, 10, 5}, {10, 0, 5}, {10, 10, 5}, {0, 10, 5}, {10, 0, 5}};
  const int wrong = data->AddMany(3, corners, {0xFFFF0000}, 1, ADF_Selectable);
  const int triangles = data->AddMany(3, corners, {0xFFFF0000, 0xFF00FF00}, 1, ADF_Selectable);
  const int dots = data->AddMany(1, {{50, 50, 5}, {50, 50, 8}}, {0xFFFF0000, 0xFF00FF00}, 4, ADF_Selectable);
  EXPECT_EQ(wrong, -1);
  EXPECT_EQ(data->GetTappedElement(triangles), -1);
  const auto selected = [&] { return map.GetSelection()->GetItem(0).GetUniqueId(); };
  TapAt({2, 2, 0});
  EXPECT_EQ(data->GetTappedElement(triangles), 0);
  map.GetSelection()->SetMultiSelectionMode(true);
  TapAt({8, 8, 0});
  EXPECT_EQ(data->GetTappedElement(triangles), 1);
  EXPECT_EQ(selected(), static_cast<uint32_t>(triangles)) << "another element doesn't take the item out";
  map.GetSelection()->Clear();
  TapAt({50, 50, 0});
  EXPECT_EQ(data->GetTappedElement(triangles), -1);
  EXPECT_EQ(data->GetTappedElement(dots), 1) << "the higher one covers the other";
  EXPECT_FALSE(data->UpdateAppData(dots, {1, 2, 3}));
  EXPECT_TRUE(data->RemoveAppData(dots));
}

TEST_F(MapTestC, AHoleIsNoPartOfItsArea) {
  map.AddView(GSV_Plan);
  GMP::PolycurveC area;
  for (double radius : {50, 30}) {
    GMP::CircularArcC circle;
    GMP::PathC ring;
    ASSERT_TRUE(circle.CreateCircle({0, 0, 0}, radius) >= 0 && ring.AddSegment(circle) >= 0 && area.AddPath(ring) >= 0);
  }
  map.GetViewAppDataManager(GSV_Plan)->AddGeometry(area, LS_Solid, "blue", L"zone", ADF_Selectable);
  map.ZoomAll();
  TapAt({0, 0, 0});
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 0);
  TapAt({40, 0, 0});
  EXPECT_EQ(map.GetSelection()->GetItemCount(), 1);
}
}
