#include "Pegs.h"
#include "gui/AppMgnt.h"
#include "measure/Setup.h"

namespace ABLEx {
class PointTable : public SurveySite {
 protected:
  std::string Pegs() const {
    std::string all;
    ABL::DMPointFilterSettingC filter;
    filter.SetClassMask(SDI::PositionC::CCF_Control);
    ABL::PointListIteratorC points(job, filter);
    for (bool more = !points.IsEmpty(); more; more = points.Advance()) all += points.GetElementStr().ToUtf8() + " ";
    return all;
  }
  void Type(int line, const char* text) { s.Do("type " + std::to_string(line) + " \"" + text + "\""); }
  void AddPeg(const char* id, const char* east, const char* depth = "2") {
    s.F(2);
    Type(PEG_Id, id);
    Type(PEG_Depth, depth);
    Type(PEG_Easting, east);
    Type(PEG_Northing, "2000");
    s.F(1);
  }
  PegsC pegs{job};
};

TEST_F(PointTable, PointsAreMadeEditedAndDeletedFromTheTable) {
  auto* table = Start(std::make_unique<DataMngPointTabbedControllerC>(pegs));
  const std::string station = Pegs();  // "ST1 "
  AddPeg("A1", "1001");
  s.F(2);
  EXPECT_NE(s.Dump().find("A2"), std::string::npos) << "the next id is proposed\n" << s.Dump();
  s.F(5);
  EXPECT_EQ(s.Dump().find("Code"), std::string::npos) << "the peg would not get it\n" << s.Dump();
  s.Back();
  s.F(1);
  s.Answer(5623, GUI::MessageDialogC::MBR_Ok);  // no depth
  Type(PEG_Id, "A1");
  Type(PEG_Depth, "2");
  Type(PEG_Easting, "1002");
  Type(PEG_Northing, "2000");
  s.F(1);
  s.Answer(65, GUI::MessageDialogC::MBR_Ok);
  Type(PEG_Id, "A2");
  Type(PEG_Depth, "200");
  s.F(1);
  s.Answer(7777, GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(Pegs(), "A1 " + station) << "refused by the app's record: nothing stays";
  Type(PEG_Depth, "3");
  s.F(1);
  EXPECT_EQ(Pegs(), "A1 A2 " + station);
  EXPECT_EQ(table->GetTableDlg()->GetPoint()->GetPointId(), L"A2") << "the new point is the current one";

  s.Key(0x01000004);  // Return, as a second tap on the row
  Type(PEG_Easting, "1012");
  s.F(3);  // the point before; what was changed is stored first
  EXPECT_NE(s.Dump().find("A1"), std::string::npos) << s.Dump();
  EXPECT_NEAR(job->FindTechnicalPoint(L"A2", SDI::PositionC::CCF_Control)->GetPosition().GetOrd2(), 1012, 1e-6);
  Type(PEG_Id, "B1");
  s.F(1);
  EXPECT_EQ(Pegs(), "A2 B1 " + station);

  s.F(4);
  s.Invoke([] { GUI::AppMgntC::Instance()->GetCurrentDialog()->Close(GUI::MessageDialogC::MBR_Ok); });
  EXPECT_EQ(Pegs(), "A2 B1 " + station);
  s.F(4);
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_EQ(Pegs(), "A2 " + station);
  EXPECT_EQ(table->GetTableDlg()->GetPoint()->GetPointId(), L"A2") << "the row before";
  ASSERT_TRUE(table->GetTableDlg()->SelectPoint(job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_Control)));
  s.F(4);
  s.Answer(11137, GUI::MessageDialogC::MBR_Ok);  // the station needs it
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
  s.F(3);
  Type(PEG_Depth, "2");
  Type(PEG_Easting, "1003");
  s.F(1);
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "its point lies elsewhere now";
  s.F(1);
  s.Finish();
  EXPECT_EQ(pegs.changes, (std::vector<int>{0, 0, 2, 2, 1, 2, 3}));
}

TEST_F(PointTable, SelectionGoesWithTheUserToTheMapAndBack) {
  auto* table = Start(std::make_unique<DataMngPointTabbedControllerC>(pegs));
  AddPeg("A1", "1001");
  AddPeg("A2", "1002");
  s.Tab(1);
  auto* map = dynamic_cast<GSV::GeospatialViewDialogC*>(table->GetPage(1)->GetActiveDialog());
  ASSERT_TRUE(map);
  ASSERT_EQ(map->GetSelection()->GetCount(GSV::OT_Point), 1);
  s.Invoke([&] {
    map->GetSelection()->Clear();
    map->GetSelection()->SelectPoint(job, job->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Control).GetUniqueId());
  });
  s.Tab(0);
  EXPECT_EQ(table->GetTableDlg()->GetPoint()->GetPointId(), L"A1");
  const auto list = [&](unsigned classes) {
    s.Invoke([&] {
      pegs.GetFilter().SetClassMask(classes);
      table->GetTableDlg()->GetList().GetPoints().SetFilter(pegs.GetFilter());
    });
    s.Tab(1);
  };
  list(SDI::PositionC::CCF_Measured);
  EXPECT_EQ(map->GetSelection()->GetCount(GSV::OT_Point), 0) << "no point is listed";
  s.Tab(0);
  list(SDI::PositionC::CCF_Control);
  s.F(1);
  EXPECT_EQ(pegs.changes.back(), CHANGE_Chosen) << "the map's point is taken, too";
  s.Finish();
}

TEST_F(PointTable, KeysAndFilterOfTheApp) {
  struct : PegsC {
    using PegsC::PegsC;
    std::vector<KeyS> GetKeys() override {
      const auto page = [this] {
        opened = changes.empty() ? -1 : changes.back();
        return EmptyPage();
      };
      const auto first = [this](GUI::ControllerC&, int result) {
        return result == GUI::EC_KEY_CONT ? GetDatabase()->FindTechnicalPoint(L"A1", SDI::PositionC::CCF_Control)
                                          : ODM::DbTechnicalPointRefC();
      };
      return {{GUI::FK5, L"Find", true, page, first}, {GUI::SHFK2, L"Send", false, page, nullptr}};
    }
    std::unique_ptr<GUI::ControllerC> CreateFilter() override {
      GetFilter().SetIdPattern(L"A2");
      GetFilter().SetMode(ABL::PFM_Pattern);
      return EmptyPage();
    }
    static std::unique_ptr<GUI::ControllerC> EmptyPage() {
      auto page = std::make_unique<GUI::ControllerC>();
      page->AddDialog(1, std::make_unique<GUI::StandardDialogC>(), true);
      page->SetFunctionKey(GUI::FK1, L"Take", page.get());
      return page;
    }
    int opened = 0;
  } own(job);
  auto* table = Start(std::make_unique<DataMngPointTabbedControllerC>(own));
  AddPeg("A1", "1001");
  AddPeg("A2", "1002");
  const auto current = [&] { return table->GetTableDlg()->GetPoint()->GetPointId(); };
  s.F(5);
  EXPECT_EQ(own.opened, 3) << "the app knows the row";
  s.Back();
  EXPECT_EQ(current(), L"A2");
  s.F(5);
  s.F(1);
  EXPECT_EQ(current(), L"A1");
  s.ShF(2);
  s.F(1);
  EXPECT_EQ(current(), L"A1");
  s.ShF(5);
  s.F(1);
  EXPECT_EQ(current(), L"A2");
  EXPECT_EQ(own.changes.back(), 4);
}

class LinePageC : public GUI::ControllerC {
 public:
  explicit LinePageC(PointCatalogueI& points) {
    auto page = std::make_unique<GUI::StandardDialogC>();
    line = page->AddCtrl(std::make_unique<SelectFixPointComboLineC>(points));
    line->SetId(1);
    AddDialog(1, std::move(page));
  }
  SelectFixPointComboLineC* line;
};

TEST_F(PointTable, LineKeepsItsPointWhenTheTableIsLeft) {
  auto* page = Start(std::make_unique<LinePageC>(pegs));
  const auto open = [&] {
    s.Invoke([&] { page->line->GetComboBoxDynInputCtrl()->Perform({GUI::ActionT::OpenList}); });
  };
  ODM::DbTechnicalPointRefC point;
  open();
  AddPeg("A1", "1001");
  s.F(1);
  ASSERT_TRUE(page->line->GetSelectedPoint(point)) << s.Dump();
  EXPECT_EQ(point->GetPointId(), L"A1");
  open();
  s.F(3);
  Type(PEG_Id, "C7");
  s.F(1);
  AddPeg("D1", "1002");
  s.Back();
  ASSERT_TRUE(page->line->GetSelectedPoint(point));
  EXPECT_EQ(point->GetPointId(), L"C7");
  EXPECT_EQ(page->line->GetShownText(), L"C7");
  s.Invoke([&] { ABL::DBCommonFunctionsC::DeleteTechPoint(job, point.GetUniqueId(), false); });
  EXPECT_FALSE(page->line->GetSelectedPoint(point)) << "D1 was not chosen";
}
}
