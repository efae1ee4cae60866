#include "CW_Texts.h"
#include "ScreenTest.h"
#include "causeway/config/CW_Config.h"
#include "causeway/design/CW_RoadLayer.h"
#include "causeway/lines/CW_SelectElement.h"
#include "causeway/measure/CW_CatchPointStory.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "job/JobText.h"
#include "job/NewPoint.h"

namespace CW {
namespace {
using WizardT = ObjectWizardModelC;

class SlopeTest : public ScreenTestC {
 protected:
  static WizardT& GetTask() { return *ConfigContainerC::Instance()->GetActiveObjectWizardModel(); }
  static SetoutModelC& GetModel() { return *ConfigContainerC::Instance()->GetActiveSetoutModel(); }
};

// The slope runs out from R, 4 m beside the axis at 50.9: at 49.9 it meets the ground 2 m further out
TEST_F(SlopeTest, ACatchPointAndItsPeg) {
  Fill(ROAD);
  Open(MENU_Slope);
  Do({"choose \"Hinge\" \"R\"", "type \"Ratio in fill\" \"2\""});
  Do({"sim move P1 1005 2050 49.9", "sim aim P1", "f1", "f2", "tab 2", "see \"Offset to stake\" \"1.000 m\""});
  Do({"sim move P1 1006 2050 49.9", "sim aim P1"});
  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 20);  // the slope is still staked
  Do({"f1", "answer 2", "sim move P1 1005.5 2050 48.9", "sim aim P1", "f2", "see \"Offset to stake\" \"2.500 m\"",
      "sim move P1 1006 2050 49.9", "sim aim P1", "f1"});
  Do({"see \"Hinge reference\" \"R\"", "see \"Catch point chainage\" \"0+150.000 m\"",
      "see \"Offset to slope\" \"R 0.000 m\"", "see \"Cut or fill at hinge\" \"F 1.000 m\"",
      "see \"Offset to hinge\" \"R 2.000 m\""});
  const auto record = GetRecord(L"1", "CWPoints");
  EXPECT_NEAR(record.GetNumber("_OffsetCLine"), 6, 1e-3);
  EXPECT_NEAR(record.GetNumber("_DeltaOffset"), 0, 1e-3);
  EXPECT_NEAR(record.GetNumber("_DeltaHeight"), 0, 1e-3);
  const NextLinesModelC next(GetTask().GetSelectedLine(WizardT::LINE_Mid), RCL::ChainageC(150));
  ASSERT_EQ(next.GetLines().size(), 2u);
  EXPECT_EQ(next.GetLines()[0].Name, StringC(L"CL"));
  EXPECT_NEAR(next.GetLines()[0].HeightDifference.GetDbl(), 0.1, 1e-9);
  EXPECT_NEAR(next.GetLines()[1].HeightDifference.GetDbl(), -0.1, 1e-9);
  EXPECT_NEAR(next.GetLines()[1].Offset.GetDbl(), 4, 1e-9);

  // A peg 1.5 m further out and 0.3 m higher; it tells where the catch point lies. Then the slope is staked again
  Do({"f2", "sim move P1 1007.5 2050 50.2", "sim aim P1", "f2", "f3"});
  Do({"see \"Chainage\" \"0+150.000 m\"", "see \"Cut or fill at catch point\" \"C 0.300 m\"",
      "see \"Catch point offset\" \"L 1.500 m\"", "see \"Offset to hinge\" \"R 2.000 m\"", "f1"});
  Do({"sim move P1 1005 2050 49.9", "sim aim P1", "f2", "tab 2", "see \"Offset to stake\" \"1.000 m\""});

  // A command of the application has begun another peg; back ends it, and only then the screen
  Do({"shf1"});
  site.s.Invoke([] { GetModel().SetBool(MVI_StakesRefPeg, true); });
  Do({"f1", "expect title T_CW_STK_SLP_RFPT_TOK", "back"});
  EXPECT_FALSE(GetModel().GetBool(MVI_StakesRefPeg));
  Do({"expect title \"Stake manual slope\"", "back", "back"});
}

// Which lines are offered and proposed, for each purpose
TEST_F(SlopeTest, ChoiceOfLines) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\nparallel L2 of CL -8 -1\n"
      "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nlayer Formation centreline CL lines L2 L CL R\n");
  Open(MENU_Slope);
  site.s.Invoke([] {
    using enum SelectElementListC::RoleT;
    const auto getNames = [](std::initializer_list<WizardT::LineT> lines) {
      std::string names;
      for (WizardT::LineT line : lines) {
        const auto chosen = GetTask().GetSelectedLine(line);
        names += (chosen ? chosen->GetName().ToUtf8() : "-") + " ";
      }
      return names;
    };
    SelectElementModelC lines{ROLE_Working, ROLE_Slope, ROLE_Crown};
    lines.SetPlotChainage(RCL::ChainageC(150));
    lines.Update(true);
    EXPECT_EQ(getNames({WizardT::LINE_Mid}), "CL ");
    EXPECT_EQ(getNames({WizardT::LINE_LftSlope, WizardT::LINE_RgtSlope}), "CL R ");
    EXPECT_EQ(GetTask().GetRefHingeLine(), HINGE_Left);
    EXPECT_EQ(getNames({WizardT::LINE_LftCrown, WizardT::LINE_MidCrown, WizardT::LINE_RgtCrown}), "L CL R ");

    // What was chosen stays; a pair can't begin with the last line
    const auto list = lines.GetList(ROLE_Slope);
    GetTask().SetSelectedLine(list->GetListItem(0)->Identity, WizardT::LINE_LftSlope);
    lines.Update(true);
    EXPECT_EQ(getNames({WizardT::LINE_LftSlope, WizardT::LINE_RgtSlope}), "L2 L ");
    EXPECT_EQ(GetTask().GetRefHingeLine(), HINGE_Right);
    GetTask().SetSelectedLine(list->GetListItem(3)->Identity, WizardT::LINE_LftSlope);
    lines.Update(true);
    EXPECT_EQ(getNames({WizardT::LINE_LftSlope, WizardT::LINE_RgtSlope}), "CL R ");

    GetTask().GetSelectedLayer()->GetStringlineById(list->GetListItem(0)->Identity.GetUniqueId())->SetIncluded(false);
    lines.Update(false);
    EXPECT_EQ(lines.GetList(ROLE_Working)->GetItemCount(), 3u);
  });
  Do({"back", "back"});
}

// Another line is tapped and staked; another centreline stands in the job
TEST_F(SlopeTest, RolesOfLines) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\nparallel L of CL -60 -0.1\n"
      "parallel R of CL 60 -0.1\nlayer Formation centreline CL lines L CL R\n");
  Open(MENU_Line);
  Do({"f2", "tab 3", "map view 0"});
  GSV::ScriptMapC map(site.s);
  map.TapAt(1060, 2150);
  EXPECT_EQ(map.Menu(L"R"), (std::vector{1, 2, 1022}));
  map.Choose(2);
  EXPECT_EQ(GetTask().GetSelectedLine(WizardT::LINE_Mid)->GetName(), StringC(L"R"));
  map.TapAt(940, 2150);
  map.Menu(L"L");
  map.Choose(1);
  site.s.Invoke([] { GetTask().ReloadLayer(); });
  EXPECT_EQ(GetTask().GetSelectedLine(WizardT::LINE_Centre)->GetName(), StringC(L"L"));
  Do({"back", "back"});
}

TEST_F(SlopeTest, ALineWithAGap) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\n"
      "line W at 1060 2000 azimuth 0 station 100\nstraight 90\ngap 20\nstraight 80\nprofile 0 52 190 52\n"
      "layer Formation centreline CL lines CL W\n");
  Open(MENU_Line);
  Do({"type \"Defined chainage\" \"295\"", "f2", "tab 3", "map view 0"});
  GSV::ScriptMapC map(site.s);
  const auto choose = [&] {
    map.TapAt(1060, 2050);
    map.Menu(L"W");
    map.Choose(2);
  };
  choose();
  site.s.Answer(0, GUI::MessageDialogC::MBR_Ok);  // it ends before
  EXPECT_EQ(GetTask().GetSelectedLine(WizardT::LINE_Mid)->GetName(), StringC(L"CL"));
  Do({"tab 0", "type \"Defined chainage\" \"150\"", "tab 3"});
  choose();
  site.s.AnswerAlways(6601, 1);
  Do({"sim prism P2 1062 2195 52.5", "sim aim P2", "f2"});
  EXPECT_NEAR(GetModel().GetDouble(MVI_ActHosPntRef).GetDbl(), 2, 1e-6) << "beyond its end it is extended";
  Do({"sim move P2 1062 2100 52.5", "sim aim P2", "f2"});
  EXPECT_FALSE(GetModel().GetDouble(MVI_ActHosPntRef).IsValid()) << "in the gap there is no line";
  Do({"back", "back"});
}

// A line of the data job can be staked, but never carry the chainage; when another one is tapped it leaves the layer
TEST_F(SlopeTest, ALineOfTheDataJob) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nprofile 0 51 200 51\nparallel L of CL -60 -0.1\n"
      "layer Formation centreline CL lines L CL\n");
  std::istringstream kerb(
      "point K1\n  position class=15 north=2000 east=1060 height=52\n"
      "point K2\n  position class=15 north=2180 east=1060 height=52\nline Kerb points=K1,K2\n");
  ODM::DbDatabaseC* const data = ABL::AblTestC::NewJob("Data", ABL::AppSystemInfoC::JM_DataJob);
  ODM::FillJob(*data, kerb);
  Open(MENU_Line);
  Do({"f2", "tab 3", "map view 0"});
  GSV::ScriptMapC map(site.s);
  const auto layer = PtrCast<RoadLayerC>(GetTask().GetSelectedLayer());
  map.TapAt(1060, 2150);
  EXPECT_TRUE(layer->GetStringlineAdditional(0));
  map.TapAt(940, 2150);
  EXPECT_FALSE(layer->GetStringlineAdditional(0));
  map.TapAt(1060, 2150);
  EXPECT_EQ(map.Menu(L"Kerb"), (std::vector{2, 1022}));
  map.Choose(2);
  EXPECT_EQ(GetTask().GetSelectedLine(WizardT::LINE_Mid)->GetName(), StringC(L"Kerb"));
  Do({"tab 0", "type \"Defined chainage\" \"150\""});
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1060, 1e-6);
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefHgt).GetDbl(), 52, 1e-6);
  Do({"shf1", "tab 4", "tick \"Chainage along chords\"", "f1", "type \"Defined chainage\" \"160\""});
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1060, 1e-6) << "it stays when the layers are read again";
  Do({"main"});
  const auto move = [&](const wchar_t* id, double north) {
    SDI::PositionC place = SDI::PositionC::InGrid(north, 1061, 52);
    place.SetCoordinateClass(SDI::PositionC::CC_Control);
    data->FindTechnicalPoint(id, SDI::PositionC::CCF_All)->SetPosition(place);
  };
  ABL::WriteToJob(data, [&] { return move(L"K1", 2000), move(L"K2", 2180), true; });
  Do({"back"});
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1061, 1e-6) << "its points were corrected above";
  site.s.AnswerAlways(6601, 1);
  Do({"sim prism P2 1063 2195 52.5", "sim aim P2", "f2"});
  EXPECT_NEAR(GetModel().GetDouble(MVI_ActHosPntRef).GetDbl(), 2, 1e-6) << "beyond its end";
  Do({"shf1", "tab 4", "tick \"Extend lines\"", "f1", "f2"});
  EXPECT_FALSE(GetModel().GetDouble(MVI_ActHosPntRef).IsValid());
  Do({"back", "back"});
}

// A point of the job becomes the target: tapped on the map, or out of the list
TEST_F(SlopeTest, ASinglePoint) {
  Fill(ROAD);
  const auto create = [&](const wchar_t* name, SDI::PositionC position) {
    ODM::DbTransactionC transaction(site.job);
    transaction.Begin();
    position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::CreateTechnicalPoint(*site.job, name, position);
    transaction.Commit();
  };
  create(L"A", SDI::PositionC::InGrid(2180, 1002.5, 51.3)), create(L"Far", SDI::PositionC::InGrid(1500, 1000, 51));
  create(L"Nowhere", {});
  Open(MENU_Line);
  Do({"tab 1", "tick \"Apply offsets\"", "type \"Stake height diff.\" \"0.5\"",
      "tick \"Mirror offsets left and right\""});
  Do({"f2", "tab 3", "map view 0"});
  GSV::ScriptMapC map(site.s);
  map.Tap(L"A");
  map.Menu(L"A");
  map.Choose(4);
  site.s.Answer(6630, GUI::MessageDialogC::MBR_Yes);
  EXPECT_NEAR(GetModel().GetChainage(MVI_DefSta).GetValue().GetDbl(), 280, 1e-6);
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1002.5, 1e-6);
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefHgt).GetDbl(), 51.3, 1e-6);

  // Others are refused, and the user chooses again; the target stays
  Do({"shf6", "menu 5007", "row \"Nowhere\"", "f1"});
  site.s.Answer(MESSAGE_NoPlanCoordinates, GUI::MessageDialogC::MBR_Ok);
  Do({"row \"Far\"", "f1"});
  site.s.Answer(0, GUI::MessageDialogC::MBR_Ok);
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1002.5, 1e-6);
  Do({"back", "shf1", "tab 4", "tick \"Use scale factor\"", "type \"Scale factor\" \"1.0004\"", "f1"});
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1002.5, 1e-6) << "its coordinates count, nothing was typed";
  Do({"back", "back"});
}

// A chainage in a gap is refused, and the point stays the target. An offset that is typed there counts from then on
TEST_F(SlopeTest, BehindASinglePoint) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 50\ngap 20\nstraight 130\nprofile 0 51 200 51\n"
      "layer Formation centreline CL lines (CL)\n");
  Open(MENU_Line);
  Do({"tab 1", "tick \"Apply offsets\"", "type \"Stake offset\" \"2\"", "shf6", "menu 5007", "row \"ST1\"", "f1"});
  site.s.Answer(6630, GUI::MessageDialogC::MBR_No);
  Do({"see \"Stake offset\" \"0.000 m\"", "tab 0", "type \"Defined chainage\" \"160\""});
  site.s.Answer(6611, GUI::MessageDialogC::MBR_Ok);
  EXPECT_NEAR(GetModel().GetDouble(MVI_DefEst).GetDbl(), 1000, 1e-6);
  Do({"tab 1", "type \"Stake height diff.\" \"0.5\"", "tab 0", "type \"Defined chainage\" \"130\"", "tab 1",
      "see \"Stake offset\" \"2.000 m\"", "see \"Stake height diff.\" \"0.500 m\"", "back", "back"});
}
}
}
