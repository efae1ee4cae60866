#include "ScreenTest.h"
#include "base/SafeFile.h"
#include "causeway/config/CW_Config.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_QualityCheck.h"
#include "causeway/lines/CW_RoadComboLine.h"
#include "causeway/lines/CW_SelectElement.h"
#include "causeway/measure/CW_TpsInformation.h"
#include "causeway/setout/CW_SetoutModel.h"
#include "causeway/task/CW_ObjectWizardModel.h"
#include "map/Calculator.h"
#include "map/MapCtrl.h"
#include "measure/Sensor.h"

namespace CW {
namespace {
class ScreenTest : public ScreenTestC {};

TEST_F(ScreenTest, AStakedPointKeepsItsResults) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"0+150.5\"", "always 6617 2", "f1"});
  const auto record = GetRecord(L"1");
  ASSERT_TRUE(record.GetResult());
  EXPECT_NEAR(record.GetNumber("_CurrentChainage"), 150, 1e-3);
  EXPECT_NEAR(record.GetNumber("_DefinedChainage"), 150.5, 1e-9);
  EXPECT_NEAR(record.GetNumber("_OffsetCLine"), 2, 1e-3);
  EXPECT_NEAR(record.GetNumber("_LayerHeightDiff"), 0.15, 1e-3);
  EXPECT_TRUE(std::isnan(record.GetNumber("_ChainageInc")));
  Do({"back", "back"});
}

// Other lines, or another job, are another run, which the log tells of as well
TEST_F(ScreenTest, TheLogHasAllPoints) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"shf1", "tab 7", "tick \"Write a log\"", "type \"File name\" \"road.log\"", "f1", "always 6617 2", "f1", "shf1",
      "tab 4", "tick \"Extend lines\"", "f1", "f1"});
  Do({"job new other", "command 600", "back", "answer 0 3", "f1", "back", "menu 1", "f1", "back", "back"});
  const std::string entry = "Causeway\n02.01.2024 08:00:00\n",
                    place = "\nEasting: 1002.000 m\nNorthing: 2050.000 m\nHeight: 51.100 m\n\n";
  EXPECT_EQ(
      BSS::ReadFile(site.s.Host().Root() / "Local/Data/road.log"),
      entry + "Road\nPoint id: 1" + place + entry + "Road\nPoint id: 2" + place + entry + "other\nPoint id: 1" + place);
}

// Without a chainage there is no target: nothing is left of the former one
TEST_F(ScreenTest, AChainageThatWasEmptied) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"155\"", "tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"",
      "type \"Offset from centreline\" \"3\"", "tab 0", "type \"Defined chainage\" \"\"", "always 6617 2", "f2",
      "tab 2", "see \"Go right\" \"1.000 m\"", "f1"});
  for (const char* field : {"_DesPtEasting", "_DesPtOrtHeight", "_StakeDiffHeight"})
    EXPECT_TRUE(std::isnan(GetRecord(L"1").GetNumber(field))) << field;
  Do({"back", "back"});
}

// A stake on either side of the road, the rod right on it
TEST_F(ScreenTest, TheAngleOfASkewOffset) {
  Fill(ROAD);
  Open(MENU_Line);
  Do({"type \"Defined chainage\" \"150\"", "tab 1", "tick \"Apply offsets\"", "tick \"Offset not at right angles\"",
      "type \"Angle to alignment\" \"50\"", "type \"Stake offset\" \"-3\"", "sim move P1 997.87868 2047.87868 51",
      "sim aim P1", "f1", "type \"Stake offset\" \"3\"", "sim move P1 1002.12132 2052.12132 51", "sim aim P1", "f1",
      "back", "back"});
  for (const wchar_t* point : {L"1", L"2"})
    EXPECT_NEAR(GetRecord(point, "CWPoints").GetNumber("_ActAngleToAlgn"), std::numbers::pi / 4, 1e-4) << point;
}

// The road goes south, and the rod stands 5 m before its start
TEST_F(ScreenTest, TheWayToTheRoad) {
  Fill(std::string(ROAD).replace(std::string(ROAD).find("azimuth 0"), 9, "azimuth 200"));
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"110\"", "sim move P1 1003 2005 51.1", "sim aim P1", "f2", "answer 6601 3", "tab 2",
      "see \"Forward\" \"15.000 m\"", "see \"Go right\" \"3.000 m\"", "back", "back"});
}

// A manhole in between has an offset and a height of its own
TEST_F(ScreenTest, TheLineAfterASinglePoint) {
  Fill(ROAD);
  Do({"file Local/Data/p.txt point A", "file Local/Data/p.txt   position class=35 north=2070 east=1003 height=53",
      "fill Local/Data/p.txt"});
  Open(MENU_Line);
  Do({"f2", "shf6", "menu 5007", "row \"A\"", "f1", "answer 6630 4", "tab 2", "see \"Height to stake\" \"1.900 m\"",
      "tab 0", "type \"Defined chainage\" \"\"", "tab 2", "see \"Height to stake\" \"-0.100 m\"", "back", "back"});
}

// What was typed on the ground stays so with another scale: 20 m further on comes a chainage 20 m higher
TEST_F(ScreenTest, AnotherScale) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"100\"",
      "type \"Chainage increment\" \"20\"",
      "tab 1",
      "tick \"Apply offsets\"",
      "tick \"Stake at a fixed offset\"",
      "type \"Offset from centreline\" \"3\"",
      "tick \"Apply offsets\"",
      "shf1",
      "tab 4",
      "tick \"Use scale factor\"",
      "type \"Scale factor\" \"1.0004\"",
      "f1",
      "tab 0",
      "see \"Chainage increment\" \"20.000 m\"",
      "f5",
      "see \"Defined chainage\" \"0+120.000 m\"",
      "tab 1",
      "tick \"Apply offsets\"",
      "see \"Offset from centreline\" \"3.000 m\"",
      "back",
      "back"});
}

// Beyond the end of the road nothing is computed, and the point says nothing of it
TEST_F(ScreenTest, APointBeyondTheRoad) {
  Fill(ROAD);
  Open(MENU_Check);
  Do({"sim move P1 1002 2250 51.1", "sim aim P1", "f2"});
  site.s.Answer(6601, 3);  // the line isn't extended
  Do({"f3"});
  const auto record = GetRecord(L"1");
  for (const char* field : {"_CurrentChainage", "_OffsetCLine", "_LayerHeightDiff"})
    EXPECT_TRUE(std::isnan(record.GetNumber(field))) << field;
  Do({"back", "back"});
}

// The card is full: the user hears of it, what was stored stays whole, and the next one goes in when there is room
TEST_F(ScreenTest, AFullCard) {
  Fill(ROAD);
  Open(MENU_Check);
  Do({"always 6617 2", "f1"});
  {
    const BSS::FullDeviceC full(0);
    Do({"f1"});
  }
  Do({"answer 2"});
  Do({"f3"});
  for (const wchar_t* id : {L"1", L"2"}) EXPECT_NEAR(GetRecord(id).GetNumber("_CurrentChainage"), 150, 1e-3) << id;
  Do({"back", "back"});
}

// The total station follows the prism, as one person alone stakes out: guidance goes along, and storing doesn't stop it
TEST_F(ScreenTest, FollowingThePrism) {
  Fill(ROAD);
  site.s.Invoke([] {
    TPI::MeasConfigC config;
    EXPECT_TRUE(config.Get() && config.SetATRMode(SDI::TPSMeasDataC::AM_Lock) &&
                config.SetEDMMode(TPI::MeasDataC::EM_Tracking) && config.Activate());
  });
  Open(MENU_Stake);
  Do({"shf1", "tab 1", "tick \"Beep faster when near\"", "f1"});
  Do({"type \"Defined chainage\" \"160\"", "f2", "advance 1", "tab 2", "see \"Forward\" \"10.000 m\""});
  const auto countBeeps = [&] {
    const auto& sounds = site.s.Host().Sounds();
    return std::count(sounds.begin(), sounds.end(), "Reverse_Beep");
  };
  Do({"sim path P1 10 1002 2060 51.1", "advance 5", "see \"Forward\" \"5.000 m\""});
  EXPECT_EQ(countBeeps(), 0);
  Do({"advance 8", "see \"Forward\" \"0.000 m\""});
  EXPECT_GT(countBeeps(), 10);  // the last half metre
  Do({"f1"});
  // Out of tolerance; while he thinks about it the prism is carried away
  Do({"sim move P1 1002 2062 51.1", "advance 2"});
  site.s.Answer(6617, GUI::MessageDialogC::MBR_Ok);
  Do({"advance 1", "see \"Backwards\" \"2.000 m\""});
  const auto beeps = countBeeps();
  Do({"advance 3"});
  EXPECT_EQ(countBeeps(), beeps);
  EXPECT_NEAR(GetRecord(L"1").GetNumber("_CurrentChainage"), 160, 0.01);
  Do({"back", "back", "back"});
}

// A value that is typed leads to one calculation, whichever page shows it
TEST_F(ScreenTest, OneCalculationForAValue) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"f2", "tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"", "tab 0"});
  int count = 0;
  OBS::ObserverC observer([&](int event, int) { count += event == EV_Calculated; });
  observer.Attach(ConfigContainerC::Instance()->GetActiveSetoutModel()->GetSubject());
  Do({"type \"Defined chainage\" \"155\""});
  EXPECT_EQ(std::exchange(count, 0), 1);
  Do({"type \"Chainage increment\" \"10\"", "f5"});
  EXPECT_EQ(std::exchange(count, 0), 1);
  Do({"tab 1", "type \"Offset from centreline\" \"3\""});
  EXPECT_EQ(std::exchange(count, 0), 1);
  Do({"f2"});
  EXPECT_EQ(count, 1);
  observer.Detach();
  Do({"back", "back"});
}

// A slope in percent comes from a division
TEST_F(ScreenTest, ASlopeHasTheDecimalsOfADistance) {
  Fill(ROAD);
  Open(MENU_Check);
  site.s.Invoke([] {
    ConfigContainerC::Instance()->GetActiveSetoutModel()->SetDouble(MVI_ActRatSlpPct, 100 / 3.0);
    const auto line = RoadComboLineC::Create(MVI_ActRatSlpPct);
    line->RefreshControl();
    EXPECT_EQ(line->GetValueInputCtrl()->GetShownText().ToUtf8(), "33.333");
  });
  Do({"back", "back"});
}

// The road is built half a metre beside its design, and so is the stake
TEST_F(ScreenTest, AShiftedRoad) {
  Fill(ROAD);
  Open(MENU_Stake);
  site.s.Invoke([] {
    ObjectWizardModelC& task = *ConfigContainerC::Instance()->GetActiveObjectWizardModel();
    task.SetApplyShiftHoriz(true), task.SetShiftHoriz(SHIFT_Constant), task.SetShiftBeginHoriz(0.5);
    task.SetChainageBeginHoriz(RCL::ChainageC(100)), task.SetChainageEndHoriz(RCL::ChainageC(300));
  });
  Do({"type \"Defined chainage\" \"155\"", "tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"",
      "type \"Offset from centreline\" \"3\"", "sim move P1 1003.5 2055 50.925", "sim aim P1", "f2", "tab 2",
      "see \"Go right\" \"0.000 m\"", "see \"Height to stake\" \"0.000 m\"", "f1"});
  EXPECT_NEAR(GetRecord(L"1").GetNumber("_DeltaOffset"), 0, 1e-3);
  Do({"back", "back"});
}

// After 100 m the count goes back by 50 m: 170 comes twice
TEST_F(ScreenTest, AChainageThatComesTwice) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 200\nequation back 200 ahead 150\nprofile 0 51 200 51\n"
      "parallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\nlayer Formation centreline CL lines L CL R\n");
  Open(MENU_Stake);
  Do({"f2", "type \"Defined chainage\" \"0+120\"", "tab 2", "see \"Backwards\" \"30.000 m\"", "tab 0"});
  Do({"type \"Defined chainage\" \"0+170\""});
  EXPECT_GE(GUI::Screen().message->text.Find(L"2 times"), 0);
  site.s.Answer(6613, GUI::FK4);
  Do({"back", "see \"Defined chainage\" \"0+120.000 m\""});  // he doesn't say: the target stays, and steps go on there
  Do({"type \"Chainage increment\" \"10\"", "f5", "see \"Defined chainage\" \"0+130.000 m\""});
  Do({"type \"Defined chainage\" \"0+170\""});
  site.s.Answer(6613, GUI::FK4);
  Do({"row \"2\"", "f1", "see \"Defined chainage\" \"0+170.000 m\"", "tab 2", "see \"Forward\" \"70.000 m\""});

  // 20 m on the ground behind the jump, and 50 m of the grid before it, which are 20 mm more on the ground
  Do({"shf1", "tab 4", "tick \"Use scale factor\"", "type \"Scale factor\" \"1.0004\"", "f1", "tab 0",
      "type \"Defined chainage\" \"0+170\""});
  site.s.Answer(6613, GUI::FK1);
  Do({"see \"Defined chainage\" \"0+170.000 m\"", "tab 2", "see \"Forward\" \"70.020 m\"", "back", "back"});
}

// The lines that guide follow the mode, and an emptied offset is none
TEST_F(ScreenTest, GuidanceByDistanceAndTurn) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"152\"", "tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"",
      "type \"Offset from centreline\" \"4\"", "f2", "tab 2", "see \"Go right\" \"2.000 m\""});
  Do({"shf1", "tab 1", "choose \"Stake mode\" \"Polar\"", "f1", "see \"Distance\" \"2.828 m\"",
      "see \"Turn right\" \"50.0000 gon\""});
  Do({"shf1", "tab 1", "choose \"Stake mode\" \"Orthogonal\"", "f1", "see \"Forward\" \"2.000 m\""});
  Do({"tab 1", "type \"Offset from centreline\" \"\"", "see \"Offset from centreline\" \"0.000 m\"", "tab 2",
      "see \"Go left\" \"2.000 m\"", "back", "back"});
}

TEST_F(ScreenTest, AStakeInAGap) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 50\ngap 20\nstraight 50\nprofile 0 51 120 51\n"
      "parallel R of CL 4 -0.1\nlayer Formation centreline CL lines CL R\n");
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"160\""});
  site.s.Answer(6611, GUI::MessageDialogC::MBR_Ok);
  Do({"type \"Defined chainage\" \"171\"", "see \"Defined chainage\" \"0+171.000 m\"", "back", "back"});
}

// The prism stands 100 m north of the instrument, the target 40 m further and 30 m east. Who faces the instrument has
// it to his left
TEST_F(ScreenTest, TheWayOfOneWhoFacesTheInstrument) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"sim move P1 1000 2100 51.1", "sim aim P1", "type \"Defined chainage\" \"240\"", "tab 1",
      "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"", "type \"Offset from centreline\" \"30\"", "shf1",
      "tab 1", "choose \"Orientation\" \"To station\"", "f1", "f2"});
  const SetoutModelC& model = *ConfigContainerC::Instance()->GetActiveSetoutModel();
  const double turn = std::atan2(30, 140);
  EXPECT_NEAR(model.GetDouble(MVI_WayAlong).GetDbl(), 40, 1e-3);
  EXPECT_NEAR(model.GetDouble(MVI_WayAcross).GetDbl(), -30, 1e-3);
  EXPECT_NEAR(model.GetDouble(MVI_WayTurn).GetDbl(), -turn, 1e-5);
  EXPECT_NEAR(model.GetDouble(MVI_ShownAcross).GetDbl(), 100 * std::sin(turn), 1e-3);

  site.s.Invoke([] {
    TPI::MeasConfigC config;
    EXPECT_TRUE(config.Get());
    config.SetReflectorHeight(1.5f);
    EXPECT_TRUE(config.Activate());
  });
  const TpsInformationC& instrument = *TpsInformationC::Instance();
  EXPECT_NEAR(instrument.GetInstrumentPosition().GetX(), 1000, 1e-9);
  EXPECT_NEAR(instrument.GetInstrumentPosition().GetY(), 2000, 1e-9);
  EXPECT_NEAR(instrument.GetInstrumentHeight(), 1.6, 1e-6);
  EXPECT_NEAR(instrument.GetReflectorHeight(), 1.5, 1e-6);
  Do({"back", "back"});
}

// The target lies 10 mm ahead and 3 mm to the right, wherever the picture faces
TEST_F(ScreenTest, TheMapJudgesChainageAndOffset) {
  Fill(ROAD);
  Open(MENU_Stake);
  Do({"type \"Defined chainage\" \"150.01\"", "tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"",
      "type \"Offset from centreline\" \"2.003\"", "f2", "tab 3", "map view 2"});
  MAT::StakeCalculatorC& picture = *GSV::ScriptMapC(site.s).Map().GetNavigationViewManager()->GetStakeCalculator();
  const auto judge = [&](const char* orientation, const char* chainage, const char* offset) {
    Do({"shf1", "tab 1"});
    site.s.Do("choose \"Orientation\" \"" + std::string(orientation) + '"');
    Do({"tab 2", "choose \"Quality check\" \"Chainage and offset\""});
    site.s.Do("type \"Chainage difference\" \"" + std::string(chainage) + '"');
    site.s.Do("type \"Offset difference\" \"" + std::string(offset) + '"');
    Do({"f1"});
    return picture.CheckPosition();
  };
  for (const char* orientation : {"To north", "To station", "To alignment"}) {
    EXPECT_EQ(judge(orientation, "0.011", "0.004"), picture.CV_Within) << orientation;
    EXPECT_EQ(judge(orientation, "0.009", "0.004"), picture.CV_Beyond) << orientation;
    EXPECT_EQ(judge(orientation, "0.011", "0.002"), picture.CV_Beyond) << orientation;
  }
  site.s.Invoke([] {  // as tunnels have it
    ConfigContainerC::Instance()->GetActiveRoadConfigModel()->SetItemVal(RoadConfigModelC::MI_nQualityCheckType,
                                                                         short(QUAL_Profile));
  });
  Do({"tab 0", "type \"Defined chainage\" \"150.02\"", "tab 3"});
  EXPECT_EQ(picture.CheckPosition(), picture.CV_Beyond);
  Do({"shf1", "tab 4", "tick \"Use scale factor\"", "type \"Scale factor\" \"1.0004\"", "f1"});
  const MAT::StakeCalcResultC& ground = picture.GetResults();
  EXPECT_NEAR(ground.GetDelta2D(), std::hypot(ground.GetGoInOut(), ground.GetGoLeftRight()), 1e-7);
  Do({"back", "back"});
}

// With thousands of points the map is thinned out without leaving the screen
TEST_F(ScreenTest, AFilteredMap) {
  Fill(ROAD);
  Open(MENU_Check);
  Do({"always 6617 2", "f1", "f1", "tab 3"});
  const auto shows = [&](const wchar_t* id) {
    const auto items = GSV::ScriptMapC(site.s).Items(GSV::GSV_Plan);
    return std::any_of(items.begin(), items.end(), [&](const auto& item) { return item.label == StringC(id); });
  };
  EXPECT_TRUE(shows(L"1") && shows(L"2"));
  Do({"shf5", "type \"Show\" \"Ids like a pattern\"", "type \"Id (* and ? stand for others)\" \"2\"", "f1"});
  EXPECT_TRUE(!shows(L"1") && shows(L"2"));
  Do({"back", "back"});
}

// Places computed outside, by integrating the curvature in small steps: on the straight, in the transition, on the arc
TEST_F(ScreenTest, TargetsInACurve) {
  Fill(
      "line CL at 1000 2000 azimuth 0 station 100\nstraight 50\nclothoid 60 to 300\narc 100 radius 300\n"
      "profile 0 51 210 51\nparallel L of CL -4 -0.1\nparallel R of CL 4 -0.1\n"
      "layer Formation centreline CL lines L CL R\n");
  Open(MENU_Stake);
  Do({"tab 1", "tick \"Apply offsets\"", "tick \"Stake at a fixed offset\"", "type \"Offset from centreline\" \"3\""});
  struct RowS {
    const char* chainage;
    double east, north;
  };
  Do({"tab 0"});
  const SetoutModelC& model = *ConfigContainerC::Instance()->GetActiveSetoutModel();
  for (const RowS& row : {RowS{"130", 1003, 2030}, {"190", 1003.58955, 2089.85881}, {"260", 1013.99739, 2158.25467}}) {
    site.s.Do("type \"Defined chainage\" \"" + std::string(row.chainage) + '"');
    EXPECT_NEAR(model.GetDouble(MVI_DefEst).GetDbl(), row.east, 1e-5) << row.chainage;
    EXPECT_NEAR(model.GetDouble(MVI_DefNor).GetDbl(), row.north, 1e-5) << row.chainage;
    EXPECT_NEAR(model.GetDouble(MVI_DefHgt).GetDbl(), 50.925, 1e-4) << row.chainage;
  }
  Do({"sim move P1 1013.99739 2158.25467 50.925", "sim aim P1", "f1"});
  EXPECT_NEAR(GetRecord(L"1").GetNumber("_CurrentChainage"), 260, 1e-3);
  Do({"back", "back"});
}

// What the user left out of the layer shows in the section, but is not worked on
TEST_F(ScreenTest, ALineThatWasLeftOut) {
  Fill(ROAD);
  site.s.Start(10040);
  Do({"menu 5", "f3", "tab 0", "row \"R\"", "f5", "f1", "f1", "menu 13", "f1", "f2", "tab 3", "map view 4"});
  GSV::ScriptMapC map(site.s);
  for (const auto& [line, offers] : {std::pair(L"L", true), {L"R", false}}) {
    map.Tap(line);
    const std::vector<int> menu = map.Menu(line);
    EXPECT_EQ(std::count(menu.begin(), menu.end(), 2) > 0, offers) << line;
  }
  Do({"back", "back"});
}

// The section shows one layer or all; another one that is tapped there becomes the one to work on
TEST_F(ScreenTest, SectionOfAllLayers) {
  Fill(std::string(ROAD) +
       "parallel L2 of CL -6 -0.6\nparallel R2 of CL 6 -0.6\nlayer Base centreline CL lines L2 CL R2\n");
  Open(MENU_Check);
  Do({"f2", "tab 3", "map view 4"});
  GSV::ScriptMapC map(site.s);
  const size_t before = map.Items(GSV::GSV_CrossSection).size();
  EXPECT_EQ(map.Menu(L"R").size(), 1u);
  map.Choose(5);
  const auto items = map.Items(GSV::GSV_CrossSection);
  EXPECT_GT(items.size(), before);
  const auto base = std::find_if(items.begin(), items.end(), [](const GSV::SceneItemS& item) {
    return item.kind == GSV::SceneItemS::Line && std::abs(item.points.front().GetEasting() + 6) < 1e-6;
  });
  ASSERT_NE(base, items.end());
  map.Tap({nullptr, GSV::OT_AppData, base->objectId});
  EXPECT_EQ(map.Menu(L"CL"), (std::vector{3, 1022, 6}));
  map.Choose(3);
  Do({"tab 2", "see \"Height diff. to layer\" \"0.300 m\"", "back", "back"});
}

// The other layer doesn't have the line that was staked: the one that is proposed instead is the target
TEST_F(ScreenTest, ALineOfAnotherLayer) {
  Fill(std::string(ROAD) +
       "parallel L2 of CL -6 -0.6\nparallel R2 of CL 6 -0.6\nlayer Base centreline CL lines L2 CL R2\n");
  Open(MENU_Line);
  ObjectWizardModelC& task = *ConfigContainerC::Instance()->GetActiveObjectWizardModel();
  SelectElementModelC choice{SelectElementListC::ROLE_Working};
  task.SetSelectElementModel(&choice);
  site.s.Invoke([&] {
    const uint32_t right = task.GetSelectedLayer()->GetStringline(2)->GetUniqueId();
    EXPECT_TRUE(task.SetSelectedLine({right, SRC_RoadJob, nullptr}, ObjectWizardModelC::LINE_Mid));
  });
  Do({"type \"Defined chainage\" \"150\"", "f2", "tab 3", "map view 4"});
  const SetoutModelC& model = *ConfigContainerC::Instance()->GetActiveSetoutModel();
  EXPECT_NEAR(model.GetDouble(MVI_DefEst).GetDbl(), 1004, 1e-6);
  GSV::ScriptMapC map(site.s);
  map.Menu(L"R");
  map.Choose(5);
  const auto items = map.Items(GSV::GSV_CrossSection);
  const auto base = std::find_if(items.begin(), items.end(), [](const GSV::SceneItemS& item) {
    return item.kind == GSV::SceneItemS::Line && std::abs(item.points.front().GetEasting() + 6) < 1e-6;
  });
  ASSERT_NE(base, items.end());
  map.Tap({nullptr, GSV::OT_AppData, base->objectId});
  map.Menu(L"CL");
  map.Choose(3);
  EXPECT_NEAR(model.GetDouble(MVI_DefEst).GetDbl(), 1000, 1e-6);
  task.SetSelectElementModel(nullptr);
  Do({"back", "back"});
}
}
}
