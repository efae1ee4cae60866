#include "Fixture.h"

namespace GSV {
TEST(ObjectTypeSet, FillersDoNotCount) {
  EXPECT_EQ(ObjectTypeSetC({0, 12, 15, 15, 15}), ObjectTypeSetC({0, 12}));
  EXPECT_FALSE(ObjectTypeSetC().Contains(OT_Point));
  EXPECT_TRUE(ObjectTypeSetC::All().Contains(OT_Ifc));
}

class SelectionTestC : public MapTestC {
 protected:
  SelectionTestC() {
    map.AddView(GSV_Plan);
    data = map.GetViewAppDataManager(GSV_Plan);
    a = data->AddPoint({0, 0, 0}, SYM_Flag, L"A", ADF_Selectable);
    b = data->AddPoint({0, 100, 0}, SYM_Flag, L"B", ADF_Selectable);
    data->AddPoint({50, 50, 0}, SYM_Flag, L"not selectable", ADF_None);
    seen.Attach(map.GetSelection()->GetSubject());
  }
  AppDataManagerI* data;
  int a, b;
  std::vector<std::pair<int, int>> notices;
  OBS::ObserverC seen{[this](int id, int type) { notices.emplace_back(id, type); }};
};

TEST_F(SelectionTestC, OnlyTheUserNotifies) {
  SelectionC& selection = *map.GetSelection();
  selection.SelectAppData(a);
  selection.SelectAppData(99);  // unknown
  EXPECT_EQ(selection.GetItem(0).GetUniqueId(), static_cast<uint32_t>(a));
  selection.Clear();
  EXPECT_TRUE(notices.empty());

  TapAt({0, 100, 0});
  EXPECT_EQ(notices, (std::vector<std::pair<int, int>>{{b, OT_AppData}}));
  TapAt({50, 50, 0});
  TapAt({20, 20, 0});
  EXPECT_EQ(notices.size(), 1u);  // a tap on nothing changes nothing
  EXPECT_EQ(selection.GetItemCount(), 1);
  EXPECT_TRUE(data->RemoveAppData(b));
  EXPECT_EQ(selection.GetItemCount(), 0);

  selection.SetSelectableTypes({});
  TapAt({0, 0, 0});
  EXPECT_EQ(selection.GetItemCount(), 0);
}

TEST_F(SelectionTestC, SecondTapTakesOutInMultiMode) {
  SelectionC& selection = *map.GetSelection();
  selection.SetMultiSelectionMode(true);
  TapAt({0, 0, 0});
  TapAt({0, 100, 0});
  selection.SelectAppData(a);  // again: now the newest
  EXPECT_EQ(selection.GetItem(1).GetUniqueId(), static_cast<uint32_t>(a));
  TapAt({0, 0, 0});
  EXPECT_EQ(selection.GetItemCount(), 1);
  EXPECT_EQ(notices.back(), std::pair(a, int(OT_AppData)));
  selection.SelectAppData(a);
  selection.SetMultiSelectionMode(false);
  EXPECT_EQ(selection.GetItemCount(), 1);
  EXPECT_EQ(selection.GetItem(0).GetUniqueId(), static_cast<uint32_t>(a));
}

TEST_F(SelectionTestC, RepeatedTapGoesThroughWhatLiesTogether) {
  const int above = data->AddPoint({0, 0, 0}, SYM_Flag, L"A2", ADF_Selectable);
  for (int expected : {above, a, above}) {
    TapAt({0, 0, 0});
    EXPECT_EQ(map.GetSelection()->GetItem(0).GetUniqueId(), static_cast<uint32_t>(expected));
  }
}
}
