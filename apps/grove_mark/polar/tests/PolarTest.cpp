#include <gtest/gtest.h>

#include "GVM_TpsConfig.h"
#include "app/AblTest.h"
#include "gui/AppMgnt.h"
#include "job/Filters.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "model/GVM_Model.h"
#include "stakeout/ScriptStake.h"

namespace GVM {
// A line to the east with trees every 10 m, and the station in the south-west.
class PolarTestC : public testing::Test {
 protected:
  PolarTestC() {
    ABL::AblTestC::SetJobSpaceUsed(true);  // with one job there is nothing to choose
    for (const char* line :
         {"noise off", "speed 0", "station 2100 1000 60 h=1.600", "setup B", "station 2000 1000 50 h=1.600", "setup A",
          "station 1990 980 50 h=1.600", "setup S", "prism T1 2010.1 989.9 51", "prism T2 2020 1000.1 52"})
      sim(line);
    script.Start(GVM_APP_ID);
    script.Do("type 1 \"A\"");
    script.Do("type 2 \"B\"");
    script.F(1);
    script.F(1);
  }
  void Set(std::initializer_list<const char*> lines) {
    script.ShF(1);
    for (const char* line : lines) script.Do(line);
    script.F(1);
  }
  double GetAzimuth() {
    double hz = 0, v = 0;
    EXPECT_TRUE(TPI::Sensor()->GetAngles(hz, v));
    return TPI::SensorC::HzToAzimuth(hz);
  }
  static double AzimuthTo(double easting, double northing) { return std::atan2(easting - 1990, northing - 980); }

  GUI::ScriptC script;
  SIM::ScriptSimC sim{script};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("plantation");
};

TEST_F(PolarTestC, FollowsThePrismFromTreeToTree) {
  Set({"tick \"Take the closest point next\"", "choose \"Point id of a tree\" \"Grid line and point\"", "tab 4",
       "tick \"Turn automatically\"", "tab 2", "type \"Position limit\" \"0.5\""});
  sim("aim T1");
  script.F(2);
  script.Advance(2);
  script.Do("see 300 \"1\"");
  script.Do("see 301 \"1\"");
  EXPECT_NEAR(GetAzimuth(), AzimuthTo(2010, 990), 1e-5);
  sim("aim T1");
  script.F(1);  // the same tree: the telescope stays where the prism is
  script.Advance(2);
  EXPECT_NEAR(GetAzimuth(), AzimuthTo(2010.1, 989.9), 1e-5);
  sim("aim T2");
  script.F(1);
  const auto tree = job->FindTechnicalPoint(L"+1 +3", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(tree.IsValid());
  EXPECT_NEAR(tree->GetPosition().GetOrd1(), 1000.1, 1e-3);
  EXPECT_TRUE(job->FindTechnicalPoint(L"+2 +2", SDI::PositionC::CCF_Measured).IsValid());
  script.Quit();
  script.Finish();
}

TEST_F(PolarTestC, ChosenTreeAndTypedIdSurviveTheSettings) {
  script.F(5);
  script.Menu(1);
  script.F(5);
  script.Menu(0);
  STO::StakeoutModelC& model = *STO::ScriptStakeC(script).Controller().GetStakeModel();
  script.Invoke([&] { model.GetSurveyModel()->SetPointId(L"OAK7"); });
  Set({"tab 3", "tick \"Edit the design height\""});
  script.Do("see 300 \"1\"");
  script.Do("see 301 \"1\"");
  EXPECT_EQ(model.GetSurveyModel()->GetPointId(), StringC(L"OAK7"));
  EXPECT_FALSE(model.GetStakePos().GetOrd3() > SDI::NO_HEIGHT);
  Set({"tab 0", "choose \"Point id of a tree\" \"Grid line and point\""});
  script.ShF(5);
  script.Do("type \"Id of the stored point\" \"OAK8\"");
  script.Do("type \"Design height\" \"51.5\"");
  script.Do("type 300 \"-2\"");
  EXPECT_EQ(model.GetSurveyModel()->GetPointId(), StringC(L"OAK8"));
  EXPECT_EQ(model.GetStakePos().GetOrd3(), 51.5);  // for the next tree, too
  EXPECT_NEAR(model.GetStakePos().GetOrd1(), 1020, 1e-6);
  script.F(5);
  script.Menu(4);
  script.Answer(GUI::MessageDialogC::MBR_Ok);  // nothing is measured yet
  script.Do("see 300 \"-2\"");

  script.Back();
  script.F(1);
  script.Do("see 300 \"-2\"");
  script.F(5);
  script.Quit();  // also from the menu
  script.Finish();
}

TEST_F(PolarTestC, TheFirstFaceIsOfTheChosenTree) {
  Set({"tab 4", "tick \"Measure in two faces\"", "tab 2", "type \"Position limit\" \"50\""});
  sim("aim T1");
  script.F(1);
  script.Do("type 301 \"1\"");
  script.F(1);
  EXPECT_FALSE(job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured).IsValid()) << script.Dump();
  script.Quit();
  script.Finish();
}

TEST_F(PolarTestC, TellsThatTheOtherSystemCannotStakeOut) {
  script.ShF(2);
  EXPECT_NE(script.Dump().find("for GNSS receivers"), std::string::npos) << script.Dump();
  script.Answer(GUI::MessageDialogC::MBR_Ok);
  script.Do("expect title \"Define grid\"");
  sim("system tps");
  script.F(1);
  script.Do("expect title \"Stake out trees\"");
  script.Quit();
  script.Finish();
}

TEST_F(PolarTestC, DrawsTheReferenceLineWhereItsPointsLieNow) {
  for (const char* line :
       {"back", "back", "tab 1", "command 600", "row \"B\"", "f3", "type \"Northing\" \"1010\"", "f1", "back"})
    script.Do(line);
  const std::vector<GSV::SceneItemS> items = GSV::ScriptMapC(script).Items(GSV::GSV_Plan);
  const auto line = std::ranges::find(items, GSV::SceneItemS::Line, &GSV::SceneItemS::kind);
  ASSERT_NE(line, items.end());
  EXPECT_NEAR(line->points.back().GetNorthing(), 1010, 1e-6);
  script.Quit();
  script.Finish();
}

TEST_F(PolarTestC, TreesStandApart) {
  script.Back();
  script.Do("type \"Spacing along the line\" \"0\"");
  script.Answer(8652, GUI::MessageDialogC::MBR_Ok);
  script.Do("type \"Spacing along the line\" \"0.01\"");
  script.F(1);
  script.Do("expect title \"Stake out trees\"");
  script.Quit();
  script.Finish();
}

TEST_F(PolarTestC, AsksForTheJobsWhenThereAreSeveral) {
  script.Quit();
  ABL::AblTestC::NewJob("design");
  script.Start(GVM_APP_ID);
  EXPECT_EQ(script.Dump().find("Stake out trees: reference line"), std::string::npos) << script.Dump();
  script.F(1);
  script.Do("expect title \"Stake out trees: reference line\"");
  script.Back();
  EXPECT_EQ(script.Dump().find("Stake out trees: reference line"), std::string::npos) << script.Dump();
  script.Quit();
  script.Finish();
}

TEST(TpsConfig, KeepsEachSetting) {
  GUI::ScriptC script;
  const Ptr<TpsGroveMarkConfigModelC> config(new TpsGroveMarkConfigModelC), again(new TpsGroveMarkConfigModelC);
  config->Load();
  EXPECT_EQ(config->GetOrientation(), STO::OR_App);
  config->SetEnableAutoPos(STO::Yes);
  config->SetTwoFaces(true);
  config->SetPosLimit(0.07);
  config->SetOrientLineStake(L"Hedge");
  config->SetPointIdType(PIT_GridReference);
  config->SetShowSelectMenuAfterStore(false);
  ASSERT_TRUE(config->Store());
  again->Load();
  EXPECT_EQ(again->GetEnableAutoPos(), STO::Yes);
  EXPECT_TRUE(again->GetTwoFaces());
  EXPECT_EQ(again->GetPosLimit(), 0.07);
  EXPECT_EQ(again->GetOrientLineStake(), StringC(L"Hedge"));
  EXPECT_EQ(again->GetPointIdType(), PIT_GridReference);
  EXPECT_FALSE(again->IsShowSelectMenuAfterStore());

  CPI::ConfigSetArchiveC damaged(GVM_APP_ID, 1);
  damaged.SetVersionNumber(1);
  for (int i = 0; i < 30; ++i) damaged.Write(77);
  ASSERT_TRUE(damaged.Store());
  again->Load();
  EXPECT_EQ(again->GetClosestPt(), STO::No);
  EXPECT_EQ(again->GetPosLimit(), 0.02);
  EXPECT_EQ(again->GetOrientation(), STO::OR_App);
}
}
