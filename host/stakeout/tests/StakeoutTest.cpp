#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Dependents.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Cpi.h"
#include "geometry/Plane.h"
#include "gui/AppMgnt.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Values.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"
#include "stakeout/Dialog.h"
#include "stakeout/Results.h"
#include "stakeout/ScriptStake.h"

namespace STO {
// A station in the south of two design points, with a reflector beside each.
class StakeoutTestC : public testing::Test {
 protected:
  StakeoutTestC() {
    Design(L"P1", 1010, 2000, 50);
    Design(L"P2", 1010, 2005, 50);
    for (const char* line : {"noise off", "speed 0", "station 2000 1000 50 h=1.600", "setup ST1",
                             "prism R1 2000.010 1009.990 50.005", "prism R2 2005 1009.500 50"})
      sim(line);
  }
  void Design(const wchar_t* id, double n, double e, double h) { Design(id, SDI::PositionC::InGrid(n, e, h)); }
  void Design(const wchar_t* id, const SDI::PositionC& place) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = place;
    point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    writing.Commit();
  }
  std::vector<ODM::DbPointResultRefC> Staked() {
    ODM::DbPointResRolenameFilterC role("staked");
    ODM::DbPointResultFilterListC filter{&role};
    std::vector<ODM::DbPointResultRefC> out;
    for (const auto& record : ODM::DbPointResultExtentC(*job).Select(&filter)) out.push_back(record);
    return out;
  }

  GUI::ScriptC script;
  SIM::ScriptSimC sim{script};
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("stake");
  ScriptStakeC stake{script};
  static std::string Text(const StringC& text) { return text.ToUtf8(); }
};

TEST_F(StakeoutTestC, MeasuresStoresAndGoesOn) {
  script.Invoke([] { EXPECT_TRUE(ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT)); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  EXPECT_EQ(Text(model.GetStakePtId()), "P1");
  EXPECT_FALSE(model.GetDelta2D().Valid);
  for (const char* line : {"open \"Take the closest point\"", "expect info \"Measure a point first.\""})
    script.Do(line);
  sim("aim R1");
  script.F(2);
  EXPECT_NEAR(model.GetDeltaLength().Value, 0.010, 2e-4);  // to the north
  EXPECT_NEAR(model.GetDeltaCross().Value, -0.010, 2e-4);  // to the left
  EXPECT_NEAR(model.GetDeltaHt().Value, -0.005, 2e-4);     // cut
  EXPECT_NEAR(model.GetAzimuth().Value, 1.75 * std::numbers::pi, 0.02);
  EXPECT_NO_THROW(script.Do("stake results")) << "an answer is no mistake";
  script.F(1);

  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_EQ(Text(record.designId), "P1");
  EXPECT_NEAR(record.GetDelta2D().Value, 0.0141, 2e-4);
  EXPECT_EQ(record.designPoint->GetStatus() & 12, 8u);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  EXPECT_EQ(Text(stake.Controller().GetStakeCalculator()->GetTargetName()), "P2");

  model.GetConfigModel()->SetWriteLog(1);
  model.GetConfigModel()->SetLogFile(L"staked.txt");
  sim("aim R2");
  script.F(1);
  script.Answer(5019, GUI::FK1);  // half a metre off: not stored
  EXPECT_EQ(Staked().size(), 1u);
  script.F(3);
  script.Answer(5019, GUI::FK2);
  EXPECT_EQ(Staked().size(), 2u);
  const size_t told = script.Infos().size();
  script.Do("open \"Take the closest point\"");
  EXPECT_EQ(script.Infos().size(), told) << "to measure would not help: all are staked";
  script.Quit();
  StringC data;
  ASSERT_TRUE(CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::GetDefaultDevice(), 1, data));
  EXPECT_GT(std::filesystem::file_size((data + L"staked.txt").ToPath()), 0u);
  script.Finish();
}

TEST_F(StakeoutTestC, CutAndFillFollowThePoleThatIsCorrected) {
  for (const char* line : {"command 10005", "sim aim R1", "f1", "back", "command 600", "row \"1\"", "f3",
                           "type \"Reflector height\" \"0.2\"", "f1", "back"})
    script.Do(line);
  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_NEAR(Staked()[0]->GetTechnicalPoint()->GetPosition().GetOrd3(), 49.805, 2e-4);
  EXPECT_NEAR(record.GetDeltaHt().Value, 0.195, 2e-4);
  EXPECT_NEAR(record.GetDelta2D().Value, 0.0141, 2e-4);
  EXPECT_NEAR(record.GetDelta3D().Value, 0.1955, 2e-4);
  ODM::DbVariantC direction;
  EXPECT_TRUE(Staked()[0]->GetGenericResult("StakeOutPointResult")->GetField("_CutFill", direction));
  EXPECT_EQ(Text(direction.GetString()), "Fill");
  script.Finish();
}

TEST_F(StakeoutTestC, ResultsFollowTheTelescopeAndAStoreTakesWhatWasMeasured) {
  sim("caps -0x8");  // without motors
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  auto& model = static_cast<TPS::TpsStakeoutModelC&>(*stake.Controller().GetStakeModel());
  sim("turn 10 100");
  EXPECT_FALSE(model.GetDelta2D().Valid) << "without a distance";
  sim("aim R1");
  script.F(2);
  const double slope = std::hypot(0.010, 9.990, 1.595), turn = std::numbers::pi / 20;
  sim("turn 10 100");
  EXPECT_NEAR(model.GetDeltaNorthing().Value, 10 - slope * std::cos(turn), 2e-4);
  EXPECT_NEAR(model.GetDeltaEasting().Value, -slope * std::sin(turn), 2e-4);
  EXPECT_NEAR(model.GetDeltaHt().Value, -1.6, 2e-4);
  model.GetConfigModel()->SetAngleUpdate(No);
  sim("turn 20 100");
  EXPECT_NEAR(model.GetDeltaEasting().Value, -slope * std::sin(turn), 2e-4) << "held";
  model.GetConfigModel()->SetAngleUpdate(Yes);

  sim("aim R1");
  EXPECT_NEAR(model.GetDeltaEasting().Value, -0.010, 2e-4);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  constexpr double gon = std::numbers::pi / 200;
  sim(StringC::Formatted(L"turn %.5f %.5f", hz / gon + 0.015, v / gon).ToUtf8());  // a hand on the instrument
  EXPECT_NEAR(model.GetDeltaEasting().Value, -0.010 - 9.990 * 0.015 * gon, 2e-4);
  script.F(3);
  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_NEAR(record.GetDeltaEast().Value, -0.010, 1e-4);
  EXPECT_NEAR(Staked()[0]->GetTechnicalPoint()->GetPosition().GetOrd2(), 2000.010, 1e-4);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, GoesOnToWhatIsNotStakedYet) {
  for (const wchar_t* id : {L"1", L"2"}) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(1010, 2000, 50);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    writing.Commit();
  }
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetStorePtIDMethod(SPM_Running);
  sim("aim R1");
  stake.Select(L"1");
  script.F(1);
  ASSERT_EQ(Staked().size(), 1u) << script.Dump();
  EXPECT_EQ(Text(model.GetStakePtId()), "P1") << "neither the measured point 2 nor the stored one";
  script.F(1);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  stake.Select(L"1");
  script.F(5);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2") << "P1 is staked";
  script.F(5);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2") << "the instrument stands on ST1";
  model.GetConfigModel()->SetClosestPt(Yes);
  stake.Select(L"P1");
  script.F(1);
  EXPECT_EQ(Text(model.GetStakePtId()), "2") << "what was stored is nearer";
  for (const char* line : {"command 600", "shf5", "choose 1 \"Ids like a pattern\"", "type 4 \"P*\"", "f1", "back"})
    script.Do(line);
  stake.Select(L"P1");
  script.F(1);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2") << "the lists don't show 2";
  script.Quit();
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& later = *stake.Controller().GetStakeModel();
  EXPECT_EQ(Text(later.GetStakePtId()), "P2") << "the first that isn't staked";
  later.GetConfigModel()->SetClosestPt(Yes);
  stake.Select(L"2");
  script.F(1);
  EXPECT_EQ(Text(later.GetStakePtId()), "P2") << "the pegs of the former stake-out are nearer";
  ODM::DbDatabaseC* yesterday = ABL::AblTestC::NewJob("yesterday", ABL::AppSystemInfoC::JM_DataJob);
  std::istringstream text("point 3\n  position class=35 north=1010 east=2000 height=50\n");
  ODM::FillJob(*yesterday, text);
  EXPECT_EQ(stake.Controller().GetStakeNeed(yesterday->FindTechnicalPoint(L"3", SDI::PositionC::CCF_All)),
            StakeoutControllerC::SN_Measured)
      << "only in the other job 3 is a result";
  script.Quit();
  std::istringstream design("point D\n  position class=15 north=1010 east=2000 height=50\n");
  ODM::FillJob(*ABL::AblTestC::NewJob("today", ABL::AppSystemInfoC::JM_DataJob), design);
  script.Do("job control yesterday today");
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  EXPECT_EQ(Text(stake.Controller().GetStakeModel()->GetStakePtId()), "D") << "of all control jobs";
  stake.Controller().GetStakeModel()->GetConfigModel()->SetOrientPointStake(L"D");
  stake.Controller().GetStakeModel()->GetConfigModel()->SetOrientation(OR_PointStake);
  EXPECT_EQ(stake.Controller().GetStakeCalculator()->GetOrientationMode(), MAT::StakeCalculatorC::OM_Point);
  const std::string named = ABL::GetMeasJob()->GetInfo().GetDatabaseName();
  stake.Controller().GetStakeModel()->Set("DataJob", StringC::FromUtf8(named));
  script.Invoke([&] { stake.Controller().UpdateGraphicsOrientation(); });
  EXPECT_EQ(stake.Controller().GetStakeCalculator()->GetOrientationMode(), MAT::StakeCalculatorC::OM_Point)
      << "the settings offer the control jobs, also where the app has named another one";
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, BeginsWithNoTargetOfTheStation) {
  for (const char* line : {"command 783", "type \"Station id\" \"ST1\"", "type \"Instrument height\" \"1.6\"",
                           "type \"Backsight\" \"P1\"", "sim aim R1", "f1", "command 10005"})
    script.Do(line);
  EXPECT_EQ(Text(stake.Controller().GetStakeModel()->GetStakePtId()), "P2") << script.Dump();
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, TellsThatTheDesignHasAnotherCoordinateSystem) {
  const auto begin = [&] {
    sim("setup ST1");
    script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  };
  for (const char* line : {"job new plan", "job system \"Local grid\" 1 0 0 0.16 0.82 0 1", "job new work",
                           "job system \"State grid\" 1 0 0 0.17 0.82 0 1", "job use data plan"}) {
    script.Do(line);
  }
  begin();
  script.Answer(0, GUI::MessageDialogC::MBR_Ok);
  script.Quit();
  script.Do("job system \"Local grid\"");
  begin();
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, PegsThatAreGoneCanBeStakedAgain) {
  ODM::DbDatabaseC* design = ABL::AblTestC::NewJob("design", ABL::AppSystemInfoC::JM_DataJob);
  std::istringstream text(
      "point D\n  position class=15 north=1010 east=2000 height=50\n"
      "point E\n  position class=15 north=1010 east=2000 height=50\n");
  ODM::FillJob(*design, text);
  const auto isStaked = [&] {
    const auto point = design->FindTechnicalPoint(L"D renamed", SDI::PositionC::CCF_All);
    return bool(point->GetStatus() & ODM::DbTechnicalPointC::TS_Staked);
  };
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  const auto getPoint = [&] { return Text(stake.Controller().GetStakeModel()->GetStakePtId()); };
  sim("aim R1");
  for (int i = 0; i < 2; ++i) script.F(1);
  stake.Select(L"D");
  script.F(1);
  EXPECT_EQ(getPoint(), "D") << "all are staked";
  script.F(5);
  EXPECT_EQ(getPoint(), "E") << "the user wants the next one all the same";
  script.Quit();

  ABL::JobHelperC open;
  open.AttachDatabase(design);
  ABL::AblTestC::NewJob("next design", ABL::AppSystemInfoC::JM_DataJob);
  const auto pegs = Staked();
  ASSERT_EQ(pegs.size(), 3u);
  ABL::WriteToJob(design, [&] { return design->FindPoint(L"D")->SetPointId(L"D renamed"), true; });
  for (const size_t ofD : {0, 2}) {
    EXPECT_TRUE(isStaked()) << "a peg is still there";
    ABL::DBCommonFunctionsC::DeleteTechPoint(job, pegs[ofD]->GetTechnicalPoint().GetUniqueId(), false);
  }
  EXPECT_FALSE(isStaked());

  const auto point = design->FindTechnicalPoint(L"D renamed", SDI::PositionC::CCF_All);
  ABL::WriteToJob(design, [&] { return point->SetStatus(ODM::DbTechnicalPointC::TS_Staked), true; });
  for (const double north : {1010.005, 1010.5}) {
    EXPECT_TRUE(isStaked()) << "within what a peg may be off";
    ABL::WriteToJob(design, [&] { return ABL::MovePoint(point, SDI::PositionC::InGrid(north, 2000, 50)), true; });
  }
  EXPECT_FALSE(isStaked()) << "the peg stands where the point was";
  script.Finish();
}

TEST_F(StakeoutTestC, ADeletedPointIsNotReplacedByItsPeg) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetStorePtIDMethod(SPM_DesignId);
  sim("aim R1");
  script.F(1);
  stake.Select(L"P1");
  for (const char* line : {"command 600", "row \"P1\"", "f4", "answer 67 4", "back"}) script.Do(line);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, TheRecordHasTheMeanOfBothFaces) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  dynamic_cast<TPS::TpsConfigModelC&>(*stake.Controller().GetStakeModel()->GetConfigModel()).SetTwoFaces(true);
  sim("error c=0.02 index=0.02");  // 3 mm at the point, to the other side in each face
  sim("aim R1");
  sim("speed 1");
  script.F(1);
  stake.Select(L"P2");  // the next one, once both faces are there
  script.Do("sim idle");
  EXPECT_TRUE(Staked().empty());
  script.F(1);
  script.Do("sim idle");
  ASSERT_EQ(Staked().size(), 1u) << script.Dump();
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_NEAR(record.GetDelta2D().Value, 0.0141, 2e-4);
  EXPECT_NEAR(record.GetDeltaHt().Value, -0.005, 2e-4);
  EXPECT_EQ(Text(stake.Controller().GetStakeModel()->GetStakePtId()), "P2");

  for (const char* line : {"f1", "sim idle"}) script.Do(line);
  stake.Select(L"P1");
  for (const char* line : {"f1", "sim idle"}) script.Do(line);
  EXPECT_EQ(Staked().size(), 1u) << "the first face was that of P2";
  for (const char* line :
       {"command 600", "row \"P1\"", "f3", "type \"Height\" \"50.01\"", "f1", "back", "f1", "sim idle"})
    script.Do(line);
  EXPECT_EQ(Staked().size(), 2u) << "the point was corrected between its two faces";
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, APointMayGetAnIndividualId) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  sim("aim R1");
  script.F(2);
  script.ShF(5);
  script.F(3);
  EXPECT_TRUE(Staked().empty());
  EXPECT_FALSE(script.Infos().empty()) << "nothing is stored, and nobody tells why";
  script.Do("type \"Id of the stored point\" \"ST1\"");  // the peg would not be seen under the station's
  script.F(3);
  script.Answer(7367, GUI::MessageDialogC::MBR_No);
  EXPECT_TRUE(Staked().empty());
  script.Do("type \"Id of the stored point\" \"OAK\"");
  script.F(3);
  EXPECT_EQ(Staked().size(), 1u);
  EXPECT_TRUE(job->FindPoint(L"OAK").IsValid());
  ConfigModelC& config = *stake.Controller().GetStakeModel()->GetConfigModel();
  sim("aim R2");
  for (const auto method : {SPM_Suffix, SPM_Running}) {
    config.SetStorePtIDMethod(method);
    stake.Select(L"P2");
    for (int i = 0; i < 2; ++i) script.ShF(5);  // taken back
    script.F(1);
    script.Answer(5019, GUI::FK2);
  }
  EXPECT_TRUE(job->FindPoint(L"P2STK.").IsValid());
  EXPECT_TRUE(job->FindPoint(L"1").IsValid()) << "running ids go on after a suffix";
  stake.Controller().GetStakeModel()->GetSurveyModel()->SetPointId(L"1");  // typed in a display mask
  stake.Select(L"P1");
  script.F(1);
  script.Answer(65, GUI::FK2);
  script.Answer(5019, GUI::FK2);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, PegsOfLongIdsKeepWhereTheyDiffer) {
  ConfigModelC config;
  config.SetPrefixorSuffixStr(L"STK.");
  for (const auto& [method, id] :
       {std::pair(SPM_DesignId, "AXIS-NORTH-0002"), std::pair(SPM_Prefix, "STK.S-NORTH-0002"),
        std::pair(SPM_Suffix, "S-NORTH-0002STK."), std::pair(SPM_Running, "")}) {
    config.SetStorePtIDMethod(method);
    EXPECT_EQ(Text(StakeoutControllerC::GetPegId(config, {}, L"AXIS-NORTH-0002")), id);
  }
}

TEST_F(StakeoutTestC, PointsAreChosenByListAndMap) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  const StakeoutModelC& model = *stake.Controller().GetStakeModel();
  script.F(5);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  script.ShF(3);
  EXPECT_EQ(Text(model.GetStakePtId()), "P1");
  for (const auto& [forward, expected] :
       {std::pair(false, "ST1"), {true, "P1"}, {true, "P2"}}) {  // beyond the ends, too
    script.Invoke([&, forward = forward] { EXPECT_TRUE(stake.Controller().GetStakePage()->StepWrapped(forward)); });
    EXPECT_EQ(Text(model.GetStakePtId()), expected);
  }
  script.Do("stake select P2");
  EXPECT_EQ(model.GetStakePos().GetOrd2(), 2005);
  std::istringstream benchmark(
      "point BM\n  position class=15 height=50\n  position class=35 north=1010 east=2003 height=50.02");
  script.Invoke([&] { ODM::FillJob(*job, benchmark); });
  script.Do("stake select BM");
  const SDI::PositionC place = model.GetStakePos();
  EXPECT_EQ(std::tuple(place.GetOrd1(), place.GetOrd2(), place.GetOrd3()), std::tuple(1010, 2003, 50));
  script.Tab(1);
  GSV::ScriptMapC(script).Tap(L"P1");
  EXPECT_EQ(Text(model.GetStakePtId()), "P1");
  sim("aim R1");
  for (const char* line : {"tab 0", "f1", "tab 1", "map tap P1"}) script.Do(line);
  EXPECT_EQ(Text(model.GetStakePtId()), "P1") << "not the peg there";
  Design(L"1", 1030, 2010, 50);  // as that peg is called
  script.Do("map at 2010 1030");
  EXPECT_EQ(Text(model.GetStakePtId()), "1");
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, ATapOnAMeasuredPointLeavesTheDesignPoint) {
  job = ABL::AblTestC::NewJob("design");
  Design(L"D1", 1010, 2001, 50);
  Design(L"D2", 1020, 2005, 50);
  script.Do("job use meas \"stake\"");
  script.Do("job use data \"design\"");
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  const StakeoutModelC& model = *stake.Controller().GetStakeModel();
  script.Tab(1);
  GSV::ScriptMapC(script).Tap(L"P2");  // the second point of its job, as D2 is
  EXPECT_EQ(Text(model.GetStakePtId()), "D1");
  const GSV::ItemT marked = GSV::ScriptMapC(script).Selected()[0];
  EXPECT_EQ(Text(marked.GetDatabase()->Get<ODM::DbTechnicalPointC>(marked.GetUniqueId())->GetPointId()), "D1");
  GSV::ScriptMapC(script).Tap(L"D2");
  EXPECT_EQ(Text(model.GetStakePtId()), "D2");
  for (const char* line : {"sim prism D2 2005 1020 50", "sim aim D2", "tab 0", "f1", "back", "job use data \"stake\"",
                           "command 10005", "stake select P2", "tab 1", "map tap 1", "tab 0"})
    script.Do(line);
  script.Do("see \"Point to stake\" \"1\"");  // the job with D2 is switched off
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, AQuickCodeThatWasGivenUpIsNotForTheNextPeg) {
  for (const char* line :
       {"file Local/Codes/QuickCodes.txt 11 Bin", "file codes.txt code Bin kind=3", "fill codes.txt", "command 10005",
        "sim speed 3", "sim aim R1", "key 1", "key 1", "f1", "back", "sim speed 0", "f1", "back"})
    script.Do(line);
  ASSERT_EQ(Staked().size(), 1u);
  EXPECT_EQ(Text(QVB::ReadCode(Staked()[0]->GetTechnicalPoint()).name), "");
  script.Finish();
}

TEST_F(StakeoutTestC, AsksWhetherTheInstrumentStandsThere) {
  job = ABL::AblTestC::NewJob("next");  // the station belongs to the first one
  const auto start = [] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); };
  script.Invoke(start);
  EXPECT_NE(script.Dump().find("Go on with station ST1 as it was set up?"), std::string::npos);
  script.Answer(GUI::FK6);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(ABL::APP_STAKEOUT));
  script.Invoke(start);
  script.Answer(GUI::FK4);
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(ABL::APP_STAKEOUT));
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, AnotherJobGetsARunOfItsOwn) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  sim("aim R1");
  script.F(1);
  job = ABL::AblTestC::NewJob("next");
  script.F(1);
  script.Answer(5019, GUI::FK2);  // far from the next point
  ASSERT_EQ(Staked().size(), 1u) << script.Dump();
  EXPECT_TRUE(Staked()[0]->GetApplication().IsValid());
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, TheOtherInstrumentGoesOnWithTheSamePoint) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  script.F(5);
  for (const char* line :
       {"shf1", "choose \"Stored point id\" \"Prefix and design point id\"", "type \"Prefix or suffix\" \"STK/.\"",
        "tab 3", "tick \"Use a height offset\"", "type \"Height offset\" \"0.3\"", "f1"})
    script.Do(line);
  for (const char* storedId : {"1", "STK.P2"}) {  // each instrument has settings of its own, but for the height
    script.ShF(2);
    StakeoutModelC& model = *stake.Controller().GetStakeModel();
    EXPECT_EQ(Text(model.GetStakePtId()), "P2");
    EXPECT_EQ(Text(model.GetSurveyModel()->GetPointId()), storedId);
    EXPECT_EQ(model.GetConfigModel()->GetEnableHeightOffset(), Yes);
    EXPECT_EQ(model.GetConfigModel()->GetHtOffset(), 0.3);
  }
  // An id that is typed for the next peg goes along, and is gone when that instrument needs it no longer.
  for (const char* line :
       {"shf2", "shf5", "type \"Id of the stored point\" \"X7\"", "shf2", "see \"Id of the stored point\" \"X7\"",
        "shf5", "shf2", "expect key shf5 \"Individual id\""})
    script.Do(line);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, FollowsThePointThatThePictureIsTurnedTo) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  sim("aim R1");
  script.F(2);
  for (const char* line : {"shf1", "tab 1", "choose 1 \"To a point of the stake job\"", "choose 2 \"P2\"", "f1"})
    script.Do(line);
  EXPECT_TRUE(script.Infos().empty()) << "the point is there";
  EXPECT_NEAR(model.GetDeltaLength().Value, -0.010, 1e-3);  // P2 lies in the east, P1 behind
  for (const char* line : {"f1", "choose \"Point to stake\" \"P1\"", "f2"}) script.Do(line);
  EXPECT_NEAR(model.GetDeltaLength().Value, -0.010, 1e-3) << "turned to the point that was stored";
  for (const char* line :
       {"command 600", "row \"P2\"", "f3", "type \"Easting\" \"2000.01\"", "type \"Northing\" \"1020\"", "f1", "back"})
    script.Do(line);
  EXPECT_NEAR(model.GetDeltaLength().Value, 0.010, 1e-3);
  for (const char* line : {"main", "menu 2", "menu 9", "type \"Factor\" \"0.9996\"", "f1", "back", "back"})
    script.Do(line);
  EXPECT_FALSE(model.GetDeltaLength().Valid) << "the distance had another scale";
  for (const char* line : {"command 38", "f1", "shf1", "tab 1", "choose 1 \"To a line of the stake job\"",
                           "choose 4 \"Line 1\"", "back"})  // begun since the settings were open
    script.Do(line);
  script.Quit();
  script.Finish();
}

// The mean of several distances takes a while.
TEST_F(StakeoutTestC, GoesOnMeasuringInItsJobBeneathAnotherApp) {
  const auto play = [&](std::initializer_list<const char*> lines) {
    for (const char* line : lines) script.Do(line);
  };
  const auto canChangeJob = [] {
    return ABL::AppSystemInfoC::Instance()->CanChangeJob(ABL::AppSystemInfoC::JM_MeasJob);
  };
  play({"sim speed 1", "sim aim R1", "command 10000", "choose \"Distance mode\" \"Averaging\"", "back", "command 10005",
        "shf5", "type \"Id of the stored point\" \"X1\"", "f1", "expect key f1 \"Stop\"", "expect key f3 \"\"",
        "main"});
  EXPECT_FALSE(canChangeJob());
  play({"command 600", "row \"P1\"", "f3", "type \"Easting\" \"2000.500\"", "f1"});
  script.Advance(3);
  script.Answer(5019, GUI::FK2);
  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_NEAR(record.GetDeltaEast().Value, 2000.5 - 2000.01, 1e-4) << "the corrected point";
  EXPECT_EQ(Text(Staked()[0]->GetTechnicalPoint()->GetPointId()), "X1");
  script.Back();
  EXPECT_TRUE(canChangeJob());
  script.Back();

  play({"sim aim R2", "f1", "command 600", "row \"P2\"", "f4", "answer 67 4", "f2", "type \"Point id\" \"P2\"",
        "type \"Easting\" \"2005.500\"", "type \"Northing\" \"1010\"", "type \"Height\" \"50\"", "f1", "back"});
  script.Advance(3);
  script.Answer(5019, GUI::FK2);
  ASSERT_EQ(Staked().size(), 2u);
  ABL::StakeResultsModelC anew(Staked()[1]);
  ASSERT_TRUE(anew.Load());
  EXPECT_NEAR(anew.GetDeltaEast().Value, 0.5, 1e-4) << "the point that was typed anew";
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, HeightsComeFromTheTerrainModel) {
  const auto useTerrain = [](const char* name, double level) {
    ODM::DbDatabaseC* terrainJob = ABL::AblTestC::NewJob(name, ABL::AppSystemInfoC::JM_DtmJob);
    Ptr<GMP::TerrainModelC> terrain = new GMP::TerrainModelC;  // rises by 1 in 10 towards the north
    terrain->AddTriangle({{1900, 1000, level}, {2100, 1000, level}, {2000, 1100, level + 10}});
    ODM::DbTransactionC writing(terrainJob);
    writing.Begin();
    auto record = terrainJob->Create<ODM::DbFeatureC>();
    record->SetFeatureKind(ODM::DbFeatureC::FK_TerrainModel);
    record->SetGeometry(terrain);
    writing.Commit();
  };
  useTerrain("ground", 42);
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetDtmUse(DTM_Height);
  sim("aim R1");
  script.F(2);
  EXPECT_NEAR(model.GetDeltaHt().Value, 43 - 50.005, 2e-4);  // P1 lies at 1010
  script.Do("main");
  script.Invoke([&] { useTerrain("in front", 40); });
  script.Back();
  EXPECT_NEAR(model.GetDeltaHt().Value, 41 - 50.005, 2e-4);
  script.Do("see \"Design height\" \"41.000 m\"");
  model.GetConfigModel()->SetEnableHeightOffset(Yes);
  model.GetConfigModel()->SetHtOffset(0.5);
  script.F(1);
  ASSERT_EQ(Staked().size(), 1u);
  ABL::StakeResultsModelC record(Staked()[0]);
  EXPECT_TRUE(record.Load() && record.IsDtmUsed());
  EXPECT_NEAR(record.GetDesignHeight().Value, 41.5, 1e-6) << "reports compare the measured height with it";
  script.F(4);
  script.Advance(5);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(v, std::atan2(std::hypot(10, 5), 41.5 - 51.6), 1e-6) << "the telescope finds the prism on its peg";

  Design(L"P3", 1210, 2005, 50);
  for (const char* line : {"stake select P3", "expect info \"The point lies outside the terrain model.\""})
    script.Do(line);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, ALevelledPointIsStakedInHeight) {
  SDI::PositionC level;
  level.GetCRS() = SDI::CrsC(SDI::CrsC::CS_Vertical, SDI::CrsC::GD_Local, SDI::CrsC::HK_Orthometric);
  level.SetCoordinates({0, 0, 51});
  Design(L"BM", level);
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetEnableHeightOffset(Yes);
  model.GetConfigModel()->SetHtOffset(0.1);
  script.Do("type \"Point to stake\" \"BM\"");
  sim("aim R1");
  script.F(2);
  EXPECT_NEAR(model.GetDeltaHt().Value, 51.1 - 50.005, 2e-4);
  EXPECT_FALSE(model.GetDelta2D().Valid) << "it has no place";
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, AverageOutOfLimitIsShownBeforeTheNextPoint) {
  Design(L"P3", 1010, 2010, 50);
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetPosCheck(No);
  const auto storeAs = [&](const wchar_t* id, const char* prism) {
    model.GetSurveyModel()->SetPointId(id);
    sim(std::string("aim ") + prism);
    script.F(1);
  };
  storeAs(L"A", "R1");
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  script.Do("stake select P1");
  sim("speed 1");
  storeAs(L"A", "R2");
  script.Do("stake select P2");  // while this one is measured
  script.Do("advance 10");
  script.Answer(GUI::FK2);  // one more measurement of the same point
  EXPECT_EQ(Staked().size(), 2u);
  EXPECT_EQ(Text(model.GetStakePtId()), "P1");
  script.F(1);  // what the average rests on
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  sim("speed 0");
  storeAs(L"B", "R1");
  storeAs(L"C", "R1");
  for (const YesNoT closest : {No, Yes}) {
    model.GetConfigModel()->SetClosestPt(closest);
    script.Do("stake select P1");
    storeAs(L"A", "R2");
    script.Answer(GUI::FK2);
    script.F(1);
    EXPECT_EQ(Text(model.GetStakePtId()), "P1") << "all are staked";
  }
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, BeepsNearThePointWhileItIsInFront) {
  const auto countBeeps = [&] {
    const auto& sounds = script.Host().Sounds();
    const auto before = std::count(sounds.begin(), sounds.end(), "Reverse_Beep");
    script.Advance(3);
    return std::count(sounds.begin(), sounds.end(), "Reverse_Beep") - before;
  };
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  stake.Controller().GetStakeModel()->GetConfigModel()->SetBeepNearPt(Yes);
  sim("aim R1");
  script.F(2);
  EXPECT_GT(countBeeps(), 0);
  script.Do("command 10000");
  EXPECT_EQ(countBeeps(), 0) << "another point is measured there";
  script.Back();
  EXPECT_GT(countBeeps(), 0);
  script.F(3);
  EXPECT_EQ(countBeeps(), 0);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, APointThatIsChosenDuringASightIsTheNextOne) {
  Design(L"P3", 1010, 2010, 50);
  for (const char* line : {"command 10005", "sim speed 1", "sim aim R1", "f1", "f5", "f5", "sim idle"}) script.Do(line);
  ASSERT_EQ(Staked().size(), 1u);
  EXPECT_EQ(Text(Staked()[0]->GetTechnicalPoint()->GetPointId()), "1");
  ABL::StakeResultsModelC record(Staked()[0]);
  ASSERT_TRUE(record.Load());
  EXPECT_EQ(Text(record.designId), "P1");
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  EXPECT_EQ(Text(model.GetStakePtId()), "P3");
  for (const char* line : {"f2", "back"}) script.Do(line);  // ends the distance alone
  for (const char* line : {"sim hide R1", "f1", "choose \"Point to stake\" \"P2\"", "advance 10"}) script.Do(line);
  script.Answer(1454, GUI::MessageDialogC::MBR_Cancel);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2") << "also after one that found no prism";

  model.GetConfigModel()->SetClosestPt(Yes);
  for (const char* line : {"sim prism R2 2005 1010 50", "sim aim R2", "f1", "f5", "sim idle"}) script.Do(line);
  EXPECT_EQ(Text(model.GetStakePtId()), "P3") << "the closest one was that of the sight";

  Design(L"P4", 1009, 2006, 50);
  Design(L"P5", 1015, 2010, 50);
  for (const char* next : {"P4", "P5", "P4", "P3", "P4"}) {
    script.F(5);
    EXPECT_EQ(Text(model.GetStakePtId()), next) << "the closest of those that he has not passed over";
  }
  for (const char* line : {"sim prism R2 2006 1009 50", "sim aim R2", "f1", "sim idle"}) script.Do(line);
  EXPECT_EQ(Text(model.GetStakePtId()), "P5") << "likewise after a store";
  for (const wchar_t* id : {L"P4", L"P5"})
    ABL::WriteToJob(
        job, [&] { return job->FindTechnicalPoint(id, 255)->SetStatus(ODM::DbTechnicalPointC::TS_Staked), true; });
  script.F(5);
  EXPECT_EQ(Text(model.GetStakePtId()), "P3") << "the last one that is open";
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, TurnsToTheNextPointAfterAStore) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  auto& config = dynamic_cast<TPS::TpsConfigModelC&>(*stake.Controller().GetStakeModel()->GetConfigModel());
  config.SetEnableAutoPos(Yes);
  sim("aim R1");
  script.F(1);
  script.Advance(5);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(TPI::SensorC::HzToAzimuth(hz), std::atan2(5, 10), 1e-3);  // P2
  config.SetUseManPtId(Yes);
  config.SetStakeMode(SM_Polar);
  script.Invoke([&] { stake.Controller().RefreshResultControls(); });
  EXPECT_NE(script.Dump().find("Id of the stored point"), std::string::npos);
  EXPECT_NE(script.Dump().find("Turn right"), std::string::npos);
  sim("aim R2");
  script.F(2);
  script.Do("see \"Away from the station (+), back (-)\" \"0.445 m\"");
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, TurnsToThePointFromBothFaces) {
  constexpr double gon = std::numbers::pi / 200, above = 80 * gon, below = 120 * gon;
  Design(L"UP", 1010, 2010, 60);
  Design(L"DOWN", 1010, 2010, 40);
  Design(L"FLAT", 1010, 2010, SDI::NO_HEIGHT);
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  const double distance = std::hypot(10, 10);
  const struct {
    const wchar_t* point;
    const char* telescope;  // before, as read in face I
    double zenith;
  } cases[] = {{L"UP", "turn 300 120", std::atan2(distance, 60 - 51.6)},
               {L"DOWN", "turn 300 80", std::atan2(distance, 40 - 51.6)},
               {L"FLAT", "turn 300 80", above},
               {L"FLAT", "turn 300 120", below}};
  for (const auto& c : cases)
    for (const char* face : {"face 1", "face 2"}) {
      SCOPED_TRACE(StringC(c.point).ToUtf8() + " " + c.telescope + " " + face);
      stake.Select(c.point);
      sim(c.telescope);
      sim(face);
      script.F(4);
      script.Advance(5);
      double hz = 0, v = 0;
      ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
      EXPECT_NEAR(hz, 50 * gon, 1e-6);
      EXPECT_NEAR(v, c.zenith, 1e-6);
    }
  sim("speed 1");
  sim("turn 300 120");
  script.F(4);
  script.F(1);  // too early
  script.Do("expect info \"The telescope turns...\"");
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, SaysThatNoInstrumentIsConnectedAndTakesOneThatComesLater) {
  const auto open = [this] {
    script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  };
  script.Invoke([] { ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_None); });
  sim("tps off");
  sim("link off");
  open();
  EXPECT_NE(script.Dump().find("No total station is connected."), std::string::npos) << script.Dump();
  script.Answer(0, 2);
  sim("tps on");
  EXPECT_TRUE(TBL::MeasurementC::CheckSensor(false));
  open();
  EXPECT_NE(script.Dump().find("Reflector height"), std::string::npos) << script.Dump();
  sim("tps off");
  script.F(4);  // Turn there
  script.Answer(0, 2);
  sim("tps on");
  script.Quit();
  script.Invoke([] { ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_Gps); });  // packed away since
  EXPECT_TRUE(TBL::MeasurementC::CheckSensor(false));
  script.Finish();
}

TEST_F(StakeoutTestC, AMistypedPointIsNotStored) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  script.Do("type \"Point to stake\" \"P11\"");
  EXPECT_NE(script.Dump().find("The point does not exist."), std::string::npos);
  script.F(4);  // Turn there
  script.Answer(5510, 2);
  sim("aim R1");
  script.F(1);
  script.Answer(5510, 2);
  EXPECT_TRUE(Staked().empty());
  script.Do("type \"Point to stake\" \"P1\"");
  EXPECT_EQ(script.Dump().find("The point does not exist."), std::string::npos);
  script.F(1);
  EXPECT_EQ(Staked().size(), 1u);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, ClosesAfterTheStoreWhenSomebodyAsksInsideIt) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  bool asked = false;
  OBS::ObserverC observer([&](int event, int) {
    if (event == 2 && !std::exchange(asked, true)) GUI::AppMgntC::Instance()->GetActiveApp()->Close(1, false);
  });
  observer.Attach(job->GetSubject());
  sim("aim R1");
  script.F(1);
  ASSERT_EQ(Staked().size(), 1u);
  EXPECT_TRUE(ABL::StakeResultsModelC(Staked()[0]).Load());  // the record was written all the same
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(ABL::APP_STAKEOUT));
  script.Finish();
}

TEST_F(StakeoutTestC, SettingsOpenAndTheTypedHeightStays) {
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  model.GetConfigModel()->SetEditHeight(Yes);
  script.Invoke([&] { dynamic_cast<GUI::ModelC&>(model).Notify(SME_Layout); });
  script.Do("type 4 \"51.5\"");
  EXPECT_EQ(model.GetStakePos().GetOrd3(), 51.5);
  script.ShF(1);
  for (int page : {0, 1, 2, 4, 5, 3}) {
    script.Tab(page);
    EXPECT_EQ(script.Dump().find("?10005"), std::string::npos) << script.Dump();  // a text that is missing
  }
  script.Do("tick \"Use a height offset\"");
  script.Do("type \"Height offset\" \"0.25\"");
  script.Tab(0);
  script.Do("tick \"Show a display mask\"");
  script.F(1);
  EXPECT_TRUE(stake.Controller().GetStakeDialog()->GetDialogForId(PAGE_Display));
  EXPECT_EQ(model.GetConfigModel()->GetHtOffset(), 0.25);
  EXPECT_EQ(model.GetStakePos().GetOrd3(), 51.5);
  script.Quit();
  script.Finish();
}

// Heights count with both instruments, and an id that is typed for one point is no rule for the next day.
TEST_F(StakeoutTestC, SettingsHoldForTheNextStakeout) {
  const auto open = [&] {
    script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  };
  const auto shows = [&](const char* text) { return script.Dump().find(text) != std::string::npos; };
  open();
  sim("aim R1");
  for (const char* line :
       {"f2", "shf1", "tick \"Type the id of the next stored point\"", "tab 3", "tick \"Use a height offset\"",
        "type \"Height offset\" \"0.3\"", "tab 4", "tick \"Message line\"", "f1"})
    script.Do(line);
  EXPECT_TRUE(shows("\nline ")) << script.Dump();
  for (const char* line : {"shf1", "tick \"Message line\"", "f1"}) script.Do(line);
  EXPECT_FALSE(shows("\nline ")) << script.Dump();
  EXPECT_TRUE(shows("Id of the stored point"));
  for (const char* line : {"f3", "quit"}) script.Do(line);
  open();
  EXPECT_FALSE(shows("Id of the stored point"));
  for (const char* line : {"shf2", "quit"}) script.Do(line);
  open();
  EXPECT_TRUE(shows("Antenna height"));
  EXPECT_TRUE(shows("offset 0.300 m")) << script.Dump();
  script.Quit();
  sim("link off");  // the receiver is packed away
  open();
  EXPECT_TRUE(shows("Reflector height")) << script.Dump();
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, SatelliteForm) {
  auto grid = std::make_shared<CVT::CoordSystemDefC>();
  grid->name = L"Test";
  grid->kind = CVT::CoordSystemDefC::CST_Classic;
  grid->ellipsoid = CVT::EllipsoidC{L"WGS84", 6378137.0, 1 / 298.257223563};
  grid->projection = CVT::ProjectionC{L"TM", 1, {0, 0, 0.16, 0.82, 0, 1}};
  CVT::SetActiveDefinition(grid);
  for (const char* line : {"crs job", "system gnss", "gnss none", "rover 2000.010 1009.990 50.005 pole=2.000"})
    sim(line);
  script.Invoke([] { ABL::CommandFactoryContainerC::Instance()->ExecuteCommand(ABL::CMD_STAKEOUT); });
  script.F(1);
  EXPECT_FALSE(script.Infos().empty()) << "no position, and nobody tells";
  for (const char* line : {"expect info \"The receiver has no position yet.\"", "open \"Take the closest point\"",
                           "expect info \"The receiver has no position yet.\""})
    script.Do(line);
  sim("gnss float");
  script.Advance(2);
  const auto getMapLine = [&] { return Text(stake.Controller().GetGsvCtrl()->GetScene().GetInfoText()); };
  EXPECT_EQ(Text(GUI::Screen().messageText), "No fixed solution: 3D quality 0.656 m");
  EXPECT_EQ(getMapLine(), Text(GUI::Screen().messageText));
  sim("gnss fixed");
  script.Advance(2);
  EXPECT_EQ(Text(GUI::Screen().messageText), "");
  EXPECT_EQ(getMapLine(), "");
  sim("gnss none");
  script.Advance(2);
  EXPECT_EQ(getMapLine(), "The receiver has no position yet.");
  sim("gnss fixed");
  script.Advance(2);
  for (const char* line : {"expect key shf3 \"Disconnect\"", "shf3", "expect key shf3 \"Connect\"", "shf3"})
    script.Do(line);
  const StakeoutModelC& model = *stake.Controller().GetStakeModel();
  EXPECT_NEAR(model.GetDeltaLength().Value, 0.010, 2e-3);
  EXPECT_NEAR(model.GetDeltaCross().Value, -0.010, 2e-3);
  const auto measure = [&] {
    script.F(1);
    script.Advance(3);
    script.F(1);
  };
  sim("rover 2001 1009.990 50.005 pole=2.000");
  script.Advance(2);
  measure();
  script.F(1);
  script.Answer(5019, GUI::FK1);  // a metre off: back, and there once more
  sim("rover 2000.010 1009.990 50.005 pole=2.000");
  script.Advance(2);
  measure();
  script.F(1);
  EXPECT_EQ(Staked().size(), 1u);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  stake.Select(L"P1");
  script.F(1);
  stake.Select(L"P2");  // while this one is measured
  script.Do("expect info STO_NotStoredYet");
  script.Advance(3);
  script.F(1);
  script.F(1);
  EXPECT_EQ(Text(model.GetStakePtId()), "P2");
  script.Quit();
  ASSERT_EQ(Staked().size(), 2u);
  ABL::DBCommonFunctionsC::DeleteTechPoint(job, Staked()[0]->GetTechnicalPoint().GetUniqueId(), false);
  EXPECT_TRUE(job->FindTechnicalPoint(L"P1", SDI::PositionC::CCF_All)->GetStatus() & ODM::DbTechnicalPointC::TS_Staked)
      << "its other peg is still there";
  script.Finish();
}

namespace {
// An app with a stake-out of its own: a fixed point, a plain page, hooks that cut the base out.
struct OwnControllerC : TPS::TpsStakeoutControllerC {
  OwnControllerC() : TpsStakeoutControllerC(nullptr, nullptr, false, false) {
    AddDialog(DLG_STAKEOUT, std::make_unique<GUI::StandardDialogC>(), false);
    SetActiveDialog(DLG_STAKEOUT, false);
  }
  void InitStakePoint() override {}
  void UpdateGraphicsOrientation() override {}
  bool CheckDifferences() override { return accepts; }
  bool accepts = false;
};
struct HostAppC : GUI::ApplicationC {
  explicit HostAppC(std::unique_ptr<GUI::ControllerC> c) : controller(std::move(c)) {}
  void OnInitApplication() override { AddController(7, std::move(controller), true); }
  void OnActiveControllerClosed(int, int result) override { Close(result, false); }
  std::unique_ptr<GUI::ControllerC> controller;
};
}

TEST_F(StakeoutTestC, AppWithoutStakePage) {
  script.Start(std::make_unique<HostAppC>(std::make_unique<OwnControllerC>()), 15998);
  StakeoutModelC& model = *stake.Controller().GetStakeModel();
  const auto point = SDI::PositionC::InGrid(1010, 2000, 50);
  script.Invoke([&] { model.SetStakePos(point); });
  EXPECT_EQ(stake.Controller().GetStakeDlgPage(), nullptr);
  sim("aim R1");
  script.F(1);
  EXPECT_TRUE(Staked().empty()) << "the app has refused it";
  dynamic_cast<OwnControllerC&>(stake.Controller()).accepts = true;
  script.F(1);
  EXPECT_EQ(Staked().size(), 1u);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, MarksAPegBesideItsPoint) {
  for (const char* line : {"command 10005", "tab 1"}) script.Do(line);
  const auto countMarks = [&] {
    return std::ranges::count(GSV::ScriptMapC(script).Items(GSV::GSV_Plan), GSV::SYM_StakeTarget,
                              &GSV::SceneItemS::symbol);
  };
  EXPECT_EQ(countMarks(), 0) << "the map marks the point itself";
  script.Invoke([&] { stake.Controller().GetStakeModel()->SetStakePos(SDI::PositionC::InGrid(1010, 2003, 50)); });
  sim("aim R1");
  script.F(2);
  EXPECT_EQ(countMarks(), 1);
  script.Quit();
  script.Finish();
}

TEST_F(StakeoutTestC, ChildStakesOutAFixedPlaceAndCloses) {
  auto controller = ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_STAKE_POINT);
  ASSERT_TRUE(controller);
  auto* names = dynamic_cast<ABL::DataExchangeC*>(controller->GetModel());
  ASSERT_TRUE(names);
  for (const char* name : {"StkPos", "StoreClose"}) names->Set(name, true);
  names->Set("StkPosE", 2000.0), names->Set("StkPosN", 1010.0), names->Set("StkPosH", 50.0);
  script.Start(std::make_unique<HostAppC>(std::move(controller)), 15998);
  script.Do("tab 1");
  const auto shown = GSV::ScriptMapC(script).Items(GSV::GSV_Plan);
  const auto target = std::ranges::find(shown, GSV::SYM_StakeTarget, &GSV::SceneItemS::symbol);
  ASSERT_NE(target, shown.end()) << "no point of the job lies there, and nothing is measured yet";
  EXPECT_EQ(target->points.at(0).GetEasting(), 2000);
  sim("aim R1");
  script.F(1);
  ASSERT_FALSE(script.Closed().empty());
  EXPECT_EQ(script.Closed()[0].id, 7);
  EXPECT_EQ(script.Closed()[0].result, 1);
  EXPECT_EQ(Staked().size(), 1u);
  script.Finish();
}
}
