#include <gtest/gtest.h>

#include <fstream>

#include "KNM_Application.h"
#include "app/AblTest.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "geometry/Line.h"
#include "gui/Script.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/Transaction.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "model/KNM_Records.h"
#include "tests/Beeps.h"

namespace KNM {
TEST(Polar, StakesAStoredLineOnTheTerrain) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::SetJobSpaceUsed(false);
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("road");
  StringC folder;
  ASSERT_TRUE(CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftUserAscii, folder));
  std::filesystem::create_directories(std::filesystem::path(folder.str()) / "Design");
  std::ofstream(std::filesystem::path(folder.str()) / "Design/Ground.xml")
      << "<LandXML version='1.2'><Units><Metric linearUnit='meter'/></Units><Surfaces><Surface name='G'>"
         "<Definition><Pnts><P id='1'>990 1990 50</P><P id='2'>990 2090 60</P><P id='3'>1090 1990 50</P></Pnts>"
         "<Faces><F>1 2 3</F></Faces></Definition></Surface></Surfaces></LandXML>";
  GMP::Polyline2DC axis;  // 20 m east, then north
  axis.AddSegment(GMP::LineC({2000, 1000}, {2020, 1000}));
  axis.AddSegment(GMP::LineC({2020, 1000}, {2020, 1020}));
  ODM::DbTransactionC writing(job);
  writing.Begin();
  auto feature = job->Create<ODM::DbFeatureC>();
  feature->SetName(L"Axis");
  feature->SetGeometry(axis.Clone());
  writing.Commit();
  for (const char* line : {"noise off", "speed 0", "crs grid", "station 1990 980 50 h=1.600", "setup S",
                           "station 2000 1000 50 h=1.600", "setup A", "prism T1 2010 998.010 51.500"})
    sim(line);

  for (const char* line :
       {"main", "menu 1", "menu 6", "choose 1 \"Ground.xml\"", "choose 2 \"DTM job\"", "f1", "back", "back"})
    script.Do(line);
  script.Start(KNM_APP_ID);
  // The terrain that is in use is proposed, and stays when the design lies in another job.
  for (const char* line : {"choose \"Stake\" \"Stored line\"", "choose \"Height\" \"Of the terrain\"",
                           "see \"Job with the terrain\" \"Ground\"", "choose \"Job with the design\" \"Ground\"",
                           "choose \"Job with the design\" \"road\"", "open \"Stored line\"", "row \"Axis\"", "f1",
                           "type \"Chainage\" \"10\"", "type \"Offset\" \"1\"", "type \"Height offset\" \"-0.5\"", "f1",
                           "shf1", "tab 1", "choose \"Orientation\" \"Point of the design\"", "choose 2 \"A\"", "f1"})
    script.Do(line);
  EXPECT_EQ(
      std::ranges::count(script.Infos(), StringC(L"The reference for the orientation is not available: north is up.")),
      0);
  EXPECT_EQ(std::ranges::count(GSV::ScriptMapC(script).Items(GSV::GSV_Plan), GSV::OT_Surface, &GSV::SceneItemS::type),
            1);
  script.Do("type \"Offset\" \"2\"");
  script.Do("see \"Terrain height with offset\" \"51.500 m\"");  // 52 less the offset
  script.Do("type \"Id of the stored point\" \"K1\"");
  sim("aim T1");
  script.F(2);
  EXPECT_TRUE(CPI::ConfigSetArchiveC(KNM_APP_ID, 0).Open());  // the power may go while he stakes
  for (const char* line : {"command 10000", "shf1", "see \"Aiming\" \"Automatic\"", "back", "back"})  // the user's
    script.Do(line);
  script.F(6);
  for (const char* line : {"shf1", "tab 1"}) script.Do(line);
  EXPECT_THROW(script.Do("choose 2 \"S\""), GUI::ScriptErrorC) << "the picture would turn while he checks the point";
  script.Do("f1");
  for (const char* line : {"f3", "type 20 \"53\"", "f1"}) script.Do(line);  // one more height on this spot
  script.F(1);

  // Beside the terrain he is told until he is back.
  const auto countWarnings = [&script] {
    return std::ranges::count(script.Infos(), StringC(L"The point lies outside the terrain model."));
  };
  script.Do("type \"Offset\" \"50\"");
  script.Advance(45);
  EXPECT_EQ(countWarnings(), 3);
  script.Do("type \"Offset\" \"2\"");
  script.Advance(45);
  EXPECT_EQ(countWarnings(), 3);

  // Behind the offset corner the next design point lies on the other leg.
  script.Do("type \"Chainage\" \"30\"");
  script.Do("see \"Terrain height with offset\" \"52.700 m\"");
  script.Do("see \"Offset\" \"2.000 m\"");
  const ODM::DbTechnicalPointRefC point = job->FindTechnicalPoint(L"K1", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(point.IsValid());
  ODM::DbPointResultIteratorC results;
  point->GetPointResults().Select(results);
  ASSERT_TRUE(results.First());
  ACS::DbPointResultAccessorC record;
  ACS::DbApplSettingsAccessorC settings;
  ASSERT_TRUE(record.Attach(results.GetCurrent(), false));
  ASSERT_TRUE(settings.AttachSettings(results.GetCurrent()->GetApplication(), false));
  EXPECT_TRUE(settings.IsLineReference());
  EXPECT_EQ(settings.GetText("_RefID"), L"Axis");
  EXPECT_EQ(record.GetText("_DesignHgtSource"), L"Terrain height with offset");
  EXPECT_NEAR(record.GetStaked(record.P_Offset).Value, 1.99, 1e-3);
  EXPECT_NEAR(record.GetDelta(record.P_Offset).Value, 0.01, 1e-3);
  EXPECT_NEAR(record.GetDesign(record.P_Northing).Value, 998, 1e-6);
  ODM::DbPointResultIteratorC more;
  job->FindTechnicalPoint(L"K2", SDI::PositionC::CCF_Measured)->GetPointResults().Select(more);
  ACS::DbPointResultAccessorC typed;
  ASSERT_TRUE(more.First() && typed.Attach(more.GetCurrent(), false));
  EXPECT_EQ(typed.GetNumber("_HeightOffset"), 0) << "a typed height has none";
  script.Invoke([] {
    EXPECT_TRUE(GetModel()->LoadWorkingState());
    EXPECT_EQ(GetModel()->GetOffset(), 2) << "that of the last peg, also after a power cut";
  });

  // The pole was 0.2 m high. What the app has stored follows, also while it is closed, and of a peg that got its code
  // in the cut sheet.
  std::istringstream code(
      "code WALL kind=4\ncode PEG kind=4\ncode PEG kind=3\npoint P\n  position class=15 north=2000 east=1200");
  ODM::FillJob(*job, code);
  script.Invoke([] { EXPECT_EQ(GetModel()->FindCode(L"PEG", false)->GetCodeKind(), 3) << "one is of lines"; });
  script.Invoke(
      [] { EXPECT_TRUE(GetModel()->FindCode(L"WALL", false).IsValid()) << "a quick code makes no second one"; });
  for (const char* line :
       {"back", "f2", "row \"K1\"", "f3", "choose \"Code\" \"PEG\"", "shf1", "tab 3", "type 21 \"Km \"", "f1", "f1"})
    script.Do(line);
  StringC description;
  ODM::DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(0, description);
  EXPECT_EQ(description, L"Km 0+010.000m PEG R:1.990m CUT0.000m");
  // A point without a height gets that of the terrain, or reads that it lies outside.
  for (const char* line : {"f1", "choose \"Stake\" \"Several points\"", "type \"Points\" \"A P\"", "f1", "f5"})
    script.Do(line);
  EXPECT_EQ(script.Infos().back(), L"The point lies outside the terrain model.");
  script.Quit();
  for (const char* line : {"command 600", "row \"K1\"", "f3", "type \"Reflector height\" \"0.2\"", "f1", "back"})
    script.Do(line);
  ASSERT_TRUE(record.Attach(results.GetCurrent(), false));
  EXPECT_NEAR(record.GetNumber("_DeltaHt"), 0.2, 1e-3);
  EXPECT_NEAR(record.GetNumber("_SAO_DeltaHt"), 0.2, 1e-3);
  EXPECT_NEAR(record.GetNumber("_StakedHtOffset"), -0.2, 1e-3);
  EXPECT_NEAR(record.GetNumber("_SAO_OrthoHeight"), 51.3, 1e-3);
  ODM::DbTechnicalPointGenResultAccessorC(point).GetPointAnnotation(0, description);
  EXPECT_EQ(description, L"Km 0+010.000m PEG R:1.990m FILL0.200m");

  for (const char* line :
       {"job use meas Ground", "job system \"UTM 33\" 2 0 33", "job use meas road", "job system \"UTM 32\" 2 0 32"})
    script.Do(line);
  script.Start(KNM_APP_ID);
  script.F(1);
  script.Do("expect message 0");  // the heights come from another place
  script.Do("answer 0 2");
  script.Quit();
  script.Finish();
}

TEST(Polar, ADirectionIsDrawnWhereItBegins) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::SetJobSpaceUsed(false);
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("way");
  for (const char* line : {"noise off", "speed 0", "crs grid", "station 2010 1000 50 h=1.600", "setup 2",
                           "station 2000 1000 50 h=1.600", "setup 1"})
    sim(line);
  script.Start(KNM_APP_ID);
  script.Do("tick \"Go on from the point by azimuth and distance\"");
  const auto getMark = [&script](const char* command) {  // its end
    script.Do("type \"Azimuth\" \"" + std::string(command) + "\"");
    script.F(3);
    GSV::ScriptMapC map(script);
    GSV::CoordPntC end;
    for (const GSV::SceneItemS& item : map.Items(GSV::GSV_Plan))
      if (item.kind == GSV::SceneItemS::Arrow && item.argb == 0xFFFF8C00) end = item.points.back();
    EXPECT_EQ(map.Info(), L"200.0000 gon");
    script.Back();
    return end;
  };
  const GSV::CoordPntC end = getMark("1-2 100");
  EXPECT_NEAR(end.GetNorthing(), 998, 1e-6);
  EXPECT_NEAR(end.GetEasting(), 2000, 1e-6);
  EXPECT_TRUE(getMark("200").IsEmpty());

  for (const char* line :
       {"type \"Point id\" \"2\"", "type \"Distance\" \"2\"", "f1", "type \"Id of the stored point\" \"S\""})
    script.Do(line);
  sim("prism T1 2010 998 50");
  sim("aim T1");
  for (const int key : {2, 6, 1}) script.F(key);
  StringC description;
  const auto staked = job->FindTechnicalPoint(L"S", SDI::PositionC::CCF_Measured);
  ODM::DbTechnicalPointGenResultAccessorC(staked).GetPointAnnotation(0, description);
  EXPECT_EQ(description, L"STK2 D:0.000m CUT0.000m");
  script.Quit();
  script.Finish();
}

TEST(Polar, AFormShowsOnTheMapWhatItsCommandMeans) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("forms");
  for (const char* line : {"crs grid", "station 2020 1000 50", "setup A2", "station 2000 1000 50", "setup A1",
                           "station 2000 1020 50", "setup B1"})
    sim(line);
  script.Start(KNM_APP_ID);
  const GSV::ScriptMapC map(script);
  for (const char* line : {"choose \"Stake\" \"Several points\"", "type \"Points\" \"A*\"", "f3"}) script.Do(line);
  EXPECT_EQ(map.Selected().size(), 2u);
  for (const char* line : {"back", "choose \"Stake\" \"Arc\"", "type \"Arc\" \"A1-A2 5.\"", "f3"}) script.Do(line);
  EXPECT_EQ(map.Info(), L"No line to stake can be made of this.");
  script.Back();
  script.Quit();
  script.Finish();
}

TEST(Polar, APointThatFollowsTheUserIsDrawn) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::SetJobSpaceUsed(false);
  ABL::AblTestC::NewJob("along");
  for (const char* line : {"noise off", "speed 0", "crs grid", "station 2020 1000 50 h=1.600", "setup 2",
                           "station 2000 1000 50 h=1.600", "setup 1", "prism T1 2010 998 50"})
    sim(line);
  script.Start(KNM_APP_ID);
  for (const char* line :
       {"choose \"Stake\" \"Line\"", "type \"Line\" \"1-2\"", "type \"Offset\" \"-4\"", "shf1",
        "tick \"The design point follows me along the line\"", "f1", "f1", "type \"Id of the stored point\" \"D1\""})
    script.Do(line);
  sim("aim T1");
  script.F(2);
  script.Do("tab 2");
  const std::vector<GSV::SceneItemS> items = GSV::ScriptMapC(script).Items(GSV::GSV_Plan);
  const auto target = std::ranges::find(items, GSV::SYM_StakeTarget, &GSV::SceneItemS::symbol);
  ASSERT_NE(target, items.end());
  EXPECT_NEAR(target->points[0].GetEasting(), 2010, 1e-6);
  EXPECT_NEAR(target->points[0].GetNorthing(), 1004, 1e-6);
  const auto head = std::ranges::find(items, GSV::SceneItemS::Arrow, &GSV::SceneItemS::kind);
  ASSERT_NE(head, items.end());
  EXPECT_NEAR(head->points.back().GetEasting(), 2020, 1e-6) << "the line runs from 1 to 2";
  script.Quit();
  script.Finish();
}

// The line turns back to the left. Outside of its corner a peg lies to the right, also ahead of the first side.
TEST(Polar, BesideASharpCornerThePegSaysHowFarTheCornerOfTheOffsetLineIs) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::SetJobSpaceUsed(false);
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("corner");
  for (const char* line :
       {"noise off", "speed 0", "crs grid", "station 2010 1010 50 h=1.600", "setup 3", "station 2020 1000 50 h=1.600",
        "setup 2", "station 2000 1000 50 h=1.600", "setup 1", "prism T1 2022 1001 50"})
    sim(line);
  script.Start(KNM_APP_ID);
  for (const char* line :
       {"choose \"Stake\" \"Line\"", "type \"Line\" \"1-2-3\"", "type \"Offset\" \"1\"", "shf1",
        "tick \"The design point follows me along the line\"", "f1", "f1", "type \"Id of the stored point\" \"D1\"",
        "command 600", "row \"3\"", "f3", "type \"Point id\" \"4\"", "f1", "back"})
    script.Do(line);
  sim("aim T1");
  script.F(2);
  script.F(6);
  script.F(1);
  script.Answer(9307, 4);
  ODM::DbPointResultIteratorC results;
  job->FindTechnicalPoint(L"D1", SDI::PositionC::CCF_Measured)->GetPointResults().Select(results);
  ACS::DbPointResultAccessorC record;
  ASSERT_TRUE(results.First() && record.Attach(results.GetCurrent(), false));
  EXPECT_NEAR(record.GetStaked(record.P_Offset).Value, std::sqrt(5), 1e-3);
  EXPECT_NEAR(record.GetDelta(record.P_Offset).Value, record.GetNumber("_Delta2D"), 1e-6);
  ACS::DbApplSettingsAccessorC settings;
  ASSERT_TRUE(settings.AttachSettings(results.GetCurrent()->GetApplication(), false));
  EXPECT_EQ(settings.GetText("_RefID"), L"1-2-4") << "3 has got another id";
  script.Quit();
  script.Finish();
}

TEST(Polar, BeepsWhileThePrismIsFollowed) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("beeps");
  for (const char* line : {"noise off", "speed 0", "crs grid", "station 2020 1000 50 h=1.600", "setup A",
                           "station 2000 1000 50 h=1.600", "setup S", "prism T1 2020.1 1000 50", "aim T1"})
    sim(line);
  script.Start(KNM_APP_ID);
  for (const char* line : {"shf1", "tab 1", "tick \"Beep near the point\"", "f1", "type \"Point id\" \"A\"", "f1",
                           "type \"Id of the stored point\" \"K1\"", "f1"})
    script.Do(line);
  EXPECT_GT(CountBeeps(script), 0);
  script.F(1);
  EXPECT_EQ(CountBeeps(script), 0) << "the peg is checked";
  for (const int key : {6, 2}) script.F(key);
  EXPECT_EQ(CountBeeps(script), 0) << "he has stopped";
  script.Quit();
  script.Finish();
}

// The line runs east, the picture faces the station in the north: what it calls forward is the offset.
TEST(Polar, ThePictureKeepsToTheLimitsOfChainageAndOffset) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::NewJob("limits");
  for (const char* line :
       {"noise off", "speed 0", "crs grid", "station 1980 980 50 h=1.600", "setup A", "station 2020 980 50 h=1.600",
        "setup B", "station 2000 1000 50 h=1.600", "setup S", "prism T1 2000 980.050 50", "prism T2 2000.050 980 50"})
    sim(line);
  script.Start(KNM_APP_ID);
  for (const char* line : {"choose \"Stake\" \"Line\"", "type \"Line\" \"A-B\"", "f1", "shf1", "tab 2",
                           "type \"Limit of the chainage\" \"0.1\"", "type \"Limit of the offset\" \"0.01\"", "f1",
                           "type \"Chainage\" \"20\"", "type \"Id of the stored point\" \"K1\""})
    script.Do(line);
  GSV::ScriptMapC map(script);
  const MAT::StakeCalculatorC& picture = *map.Map().GetNavigationViewManager()->GetStakeCalculator();
  for (const auto& [aim, verdict] : {std::pair("aim T1", picture.CV_Beyond), std::pair("aim T2", picture.CV_Within)}) {
    sim(aim);
    script.F(2);
    EXPECT_EQ(picture.CheckPosition(), verdict) << aim;
  }
  script.Quit();
  script.Finish();
}

// Whatever write finds the card full: the job has the point with its results, or nothing of it, and a second try
// stores.
TEST(Polar, AFullCardLeavesNoHalfPoint) {
  GUI::ScriptC script;
  SIM::ScriptSimC sim(script);
  ABL::AblTestC::SetJobSpaceUsed(false);
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("full");
  for (const char* line :
       {"noise off", "speed 0", "crs grid", "station 1990 980 50 h=1.600", "setup S", "station 2010 1000 50 h=1.600",
        "setup B", "station 2000 1000 50 h=1.600", "setup A", "prism T1 2010.010 999.990 50.005"})
    sim(line);
  script.Start(KNM_APP_ID);
  script.Do("type \"Point id\" \"B\"");
  script.F(1);
  script.Do("type \"Id of the stored point\" \"SP1\"");
  sim("aim T1");
  script.F(2);
  const auto getHeightSource = [job](const wchar_t* id) -> StringC {
    const ODM::DbTechnicalPointRefC point = job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured);
    ODM::DbPointResultIteratorC results;
    if (!point.IsValid()) return L"no point";
    point->GetPointResults().Select(results);
    ACS::DbPointResultAccessorC record;
    return results.First() && record.Attach(results.GetCurrent(), false) ? record.GetText("_DesignHgtSource") : L"";
  };
  int refused = 0;
  for (int writes = 0; writes < 1000; writes += 7, ++refused) {
    script.F(6);
    script.F(3);
    script.Do("type 30 \"50.5\"");
    script.F(1);
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, writes);
    script.F(1);
    ODM::FailNext(0, 0);
    if (!GUI::Screen().message) break;
    EXPECT_EQ(getHeightSource(L"SP1"), L"no point") << writes;
    EXPECT_EQ(getHeightSource(L"SP2"), L"no point") << writes;
    script.Answer(7777, 2);
  }
  EXPECT_GT(refused, 5);
  EXPECT_EQ(getHeightSource(L"SP1"), L"Design height");
  EXPECT_EQ(getHeightSource(L"SP2"), L"Typed height");
  script.Do("expect title \"Stake out points and lines\"");
  EXPECT_EQ(script.Infos().back(), L"2 heights stored on this spot.");
  script.Quit();
  script.Finish();
}
}
