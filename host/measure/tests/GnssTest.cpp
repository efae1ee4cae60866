#include <gtest/gtest.h>

#include "Receiver.h"
#include "app/AblTest.h"
#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "app/Restart.h"
#include "app/SystemState.h"
#include "gui/Script.h"
#include "gui/StandardDialog.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "measure/GblMeasurement.h"
#include "measure/IdGenerator.h"

namespace GBL {
class RoverC : public GUI::ControllerC, public MeasurementC {
 public:
  RoverC() {
    SetSurveyModel(new SurveyModelC);
    AddGuardController(7, CreateMeasStartController());
  }
  void OnInitController() override {
    GUI::ControllerC::OnInitController();
    auto dialog = std::make_unique<GUI::StandardDialogC>();
    auto line = ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_ANTENNA_HEIGHT, GetSurveyModel());
    line->SetId(ABL::LINE_ANTENNA_HEIGHT);
    dialog->AddCtrl(std::move(line));
    AddDialog(1, std::move(dialog));
  }
  void OnControllerActivated() override {
    ActivateMeasurement();
    GUI::ControllerC::OnControllerActivated();
  }
  void OnControllerClosed(int result) override {
    DeactivateMeasurement(result);
    GUI::ControllerC::OnControllerClosed(result);
  }
  void OnEventReceived(int, int channel) override { pulses.push_back({channel, GetSurveyModel()->GetPosition()}); }
  std::vector<std::pair<int, SDI::PositionC>> pulses;
};

class GnssTest : public testing::Test {
 protected:
  GnssTest() {
    job = ABL::AblTestC::NewJob("gnss");
    for (const char* word : {"noise off", "speed 0", "system gnss", "rover 1000 2000 450 pole=2.000"}) sim(word);
  }
  void Start() {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    auto controller = std::make_unique<RoverC>();
    rover = controller.get();
    app->SetController(std::move(controller));
    s.Start(std::move(app), 20002);
  }
  GUI::ScriptC s;
  SIM::ScriptSimC sim{s};
  ODM::DbDatabaseC* job = nullptr;
  RoverC* rover = nullptr;
};

TEST_F(GnssTest, StaysInUseWhenTheProgramStartsAgain) {
  s.Invoke([] { ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_None); });  // so it begins
  EXPECT_TRUE(ABL::QuerySystemState());
  ASSERT_TRUE(ABL::RestartC::SetFirstApp(15030));
  s.Invoke([] { ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_None); });
  EXPECT_FALSE(ABL::QuerySystemState()) << "a watch goes on";
  ASSERT_TRUE(ABL::RestartC::SetFirstApp(0));
  sim("link off");
  s.Invoke([] { ABL::SystemStateC::Instance()->GoBackTo(ABL::SystemStateC::MS_None); });
  EXPECT_FALSE(ABL::QuerySystemState()) << "the receiver is packed away";
}

TEST_F(GnssTest, OccupiesAndStoresTheMarkBelowTheAntenna) {
  Start();
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Ready) << "no position yet";
  s.Advance(1);
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Measuring);
  s.Advance(5);
  sim("gnss code");  // the fix is lost, the mean is as good as it was
  s.Advance(1);
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Measured);
  sim("rover 1100 2000 450");  // the surveyor walks on before he stores
  s.Advance(2);
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Ready);
  const auto point = job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(point.IsValid()) << s.Dump();
  // 2000 m north of 47 degrees: 2000 / meridian radius there; 1000 m east of 9 degrees
  EXPECT_NEAR(point->GetPosition().GetOrd1() * 180 / ZETA::PI, 47 + 2000 / 6369514.0 * 180 / ZETA::PI, 2e-6);
  EXPECT_NEAR(point->GetPosition().GetOrd2() * 180 / ZETA::PI,
              9 + 1000 / (6389586.0 * std::cos(47.018 * ZETA::PI / 180)) * 180 / ZETA::PI, 2e-6);
  EXPECT_NEAR(point->GetPosition().GetOrd3(), 450, 1e-4);
  EXPECT_EQ(point->GetPosition().GetCoordinateSourcePos(), 51);
  SDI::GPSMeasDataC data;
  ASSERT_TRUE(point->GetGpsMeasData(data));
  EXPECT_EQ(data.GetEpochCount(), 6u);
  double cq = 0;
  EXPECT_TRUE(point->GetPosition().GetQuality().GetCQ(3, cq) && cq < 0.02);

  sim("gnss fixed");
  s.Advance(1);
  s.F(1);
  s.Advance(3);
  sim("rover 1100 2008 450");  // this time he walks on before he stops
  s.Advance(3);
  s.F(1);
  s.F(1);
  const auto torn = job->FindTechnicalPoint(L"2", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(torn.IsValid()) << s.Dump();
  EXPECT_TRUE(torn->GetPosition().GetQuality().GetCQ(3, cq));
  EXPECT_NEAR(cq, 1.63, 0.1);
  s.Back();
  s.Finish();
}

TEST_F(GnssTest, ASiteWithAGeoidHasTheHeightsOfItsJob) {
  CVT::CoordSystemDefC& system = SIM::Scene().system;
  system.geoid = {L"EGM96", "egm96_15.gtx", 2, 0};
  Start();
  s.Advance(1);
  SDI::PositionC place = rover->GetSurveyModel()->GetPosition();
  CVT::ConverterC converter;
  converter.SetDefinition(system);
  converter.ToLocalGrid(place);
  EXPECT_NEAR(place.GetOrd3(), 450, 1e-4);
  s.Back();
  s.Finish();
}

// The rover's pole is 2.000 m long.
TEST_F(GnssTest, AnAntennaHeightThatIsCorrectedHoldsForTheWholeOccupation) {
  Start();
  const std::string line = std::to_string(ABL::LINE_ANTENNA_HEIGHT);
  const auto type = [&](const char* height) { s.Do("type " + line + " \"" + height + "\""); };
  for (const bool isStopped : {false, true}) {
    type("1.4");
    s.Advance(1);
    s.F(1);
    s.Advance(3);
    if (isStopped) s.F(1);
    type("2");
    type("");
    s.Advance(1);
    if (!isStopped) s.F(1);
    s.F(1);
    const auto point = job->FindTechnicalPoint(isStopped ? L"2" : L"1", SDI::PositionC::CCF_Measured);
    ASSERT_TRUE(point.IsValid()) << s.Dump();
    EXPECT_NEAR(point->GetPosition().GetOrd3(), 450, 1e-4);
    SDI::GPSMeasDataC data;
    ASSERT_TRUE(point->GetGpsMeasData(data));
    double height = 0;
    EXPECT_TRUE(data.GetAntennaHeight(height));
    EXPECT_NEAR(height, 2, 1e-6);
  }

  s.Advance(1);
  s.F(1);
  s.Advance(2);
  Start();  // a survey in between has a shorter pole, on another point
  type("1.5");
  sim("rover 1000 2030 450 pole=1.500");
  s.Advance(1);
  s.Back();
  s.Advance(2);
  s.F(1);
  const auto point = job->FindTechnicalPoint(L"3", SDI::PositionC::CCF_Measured);
  ASSERT_TRUE(point.IsValid()) << s.Dump();
  EXPECT_NEAR(point->GetPosition().GetOrd3(), 450, 1e-4);
  const auto before = job->FindTechnicalPoint(L"2", SDI::PositionC::CCF_Measured);
  EXPECT_NEAR(point->GetPosition().GetOrd1(), before->GetPosition().GetOrd1(), 1e-9);
}

TEST_F(GnssTest, PointsNameTheStationOfTheirCorrections) {
  Start();
  const auto measure = [&](const wchar_t* id) {
    s.Advance(1);
    for (int i = 0; i < 3; ++i) s.F(1);
    const auto point = job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated);
    SDI::GPSMeasDataC data;
    uint16_t number = 0;
    uint32_t record = 0;
    EXPECT_TRUE(point.IsValid() && point->GetGpsMeasData(data)) << s.Dump();
    EXPECT_GT(data.GetStartEpoch(), 0);
    data.GetReference(0, number, record);
    const auto station = job->Get<ODM::DbReferenceStationC>(record);
    EXPECT_TRUE(station.IsNull() || station->GetReferenceId() == number);
    return station;
  };
  s.AnswerAlways(7777, GUI::MessageDialogC::MBR_Ok);
  s.Advance(1);
  for (int i = 0; i < 2; ++i) s.F(1);
  int failures = -1;
  while (rover->GetMeasState() == SS_Measured) {  // until a store has fewer writes than may pass
    EXPECT_TRUE(ODM::DbTechnicalPointExtentC(*job).IsEmpty());
    EXPECT_TRUE(ODM::DbReferenceStationExtentC(*job).IsEmpty()) << "goes with the point that was not stored";
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, ++failures);
    s.F(1);
  }
  EXPECT_GT(failures, 4);
  ODM::FailNext(0, 0);

  const auto near = measure(L"2");
  ASSERT_TRUE(near.IsValid());
  EXPECT_EQ(measure(L"3"), near);
  sim("base 7 1000 2500 460 antenna=1.6");
  const auto placed = measure(L"4");
  sim("base 7 1000 2600 460");
  EXPECT_EQ(measure(L"5")->GetStationPoint()->GetPointId(), L"REF7_1") << "it was carried on";
  sim("base 7 1000 2500 460");
  EXPECT_EQ(measure(L"6"), placed);
  EXPECT_EQ(ODM::DbReferenceStationExtentC(*job).Count(), 3u);
  EXPECT_EQ(placed->GetAntennaHeight(), 1.6);
  const SDI::PositionC mark = placed->GetStationPoint()->GetPosition(),
                       point = job->FindTechnicalPoint(L"4", SDI::PositionC::CCF_Measured)->GetPosition();
  EXPECT_NEAR((mark.GetOrd1() - point.GetOrd1()) * 6369514, 500, 0.05);
  EXPECT_NEAR(mark.GetOrd3() - point.GetOrd3(), 10, 1e-4);

  sim("base 8 1000 2500 460");
  rover->TogglePointIdMode();
  rover->GetSurveyModel()->SetPointId(L"REF8");
  EXPECT_EQ(measure(L"REF8")->GetStationPoint()->GetPointId(), L"REF8_1") << "that name is the surveyor's";

  rover->GetKeyHandler()->SwitchOff();
  EXPECT_TRUE(measure(L"7").IsNull()) << "no corrections, no station";
}

TEST_F(GnssTest, RunningIdsGoOnAfterAnIndividualOne) {
  Start();
  const auto measure = [&](const wchar_t* id) {
    rover->GetSurveyModel()->SetPointId(id);
    s.Advance(1);
    for (int i = 0; i < 3; ++i) s.F(1);
    return rover->GetSurveyModel()->GetPointId();
  };
  rover->GetSurveyModel()->SetPointId(L"200");  // for the next running one
  rover->TogglePointIdMode();
  EXPECT_EQ(measure(L"TREE"), L"200") << s.Dump();
  EXPECT_EQ(measure(L"200"), L"201");
  StringC next;
  ABL::IdGeneratorC(ABL::IdGeneratorC::GK_Measured, nullptr).GetNextPointId(next);
  EXPECT_EQ(next, L"201") << "the total station goes on with them";
}

TEST_F(GnssTest, EventsComeWithTheirInterpolatedPosition) {
  sim("event 1");  // nobody hears it
  Start();
  s.Advance(1);
  const double north = rover->GetSurveyModel()->GetPosition().GetOrd1();
  s.Advance(0.5);
  sim("event 2");
  sim("rover 1000 2010 450");
  s.Advance(0.5);
  ASSERT_EQ(rover->pulses.size(), 1u);
  EXPECT_EQ(rover->pulses[0].first, 2);
  const double step = rover->GetSurveyModel()->GetPosition().GetOrd1() - north;
  EXPECT_NEAR(rover->pulses[0].second.GetOrd1() - north, step / 2, 1e-12);
  EXPECT_EQ(rover->GetSurveyModel()->GetEvent(2).count, 1);
  EXPECT_EQ(rover->GetSurveyModel()->GetEvent(2).week, 2295) << "2 January 2024";
}

TEST_F(GnssTest, WithoutAFixNothingIsStored) {
  sim("gnss none");
  Start();
  s.Advance(3);
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Ready);
  sim("gnss float");
  s.Advance(1);
  s.F(1);
  s.F(1);
  s.F(1);
  EXPECT_EQ(job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured)->GetPosition().GetCoordinateSourcePos(), 50);
  s.Do("expect info \"Point 1 stored. No fixed solution: 3D quality 0.656 m\"");
  rover->GetKeyHandler()->SwitchOff();
  s.Advance(1);
  EXPECT_EQ(rover->GetSurveyModel()->GetEpoch().GetSolutionType(), 2) << "no corrections, no phase solution";

  sim("link off");
  s.Advance(1);
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Ready) << "the last position is that of another place";
  EXPECT_EQ(rover->GetSurveyModel()->GetPosition().GetNumOfDimensions(), 0);
  sim("link on");
  s.Advance(1);
  s.Back();
  s.Advance(60);
  Start();
  s.F(1);
  EXPECT_EQ(rover->GetMeasState(), SS_Ready) << "likewise";
}

TEST_F(GnssTest, TheKeyOfTheCorrectionsFollowsASurveyInFront) {
  Start();
  rover->GetKeyHandler()->SetKey(GUI::SHFK3, rover);
  s.Do("expect key shf3 \"Disconnect\"");
  Start();
  rover->GetKeyHandler()->SwitchOff();
  s.Back();
  s.Do("expect key shf3 \"Connect\"");
}

TEST_F(GnssTest, TheStateOfTheSolutionStandsBesideTheQuality) {
  Start();
  const auto line = ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_QUALITY_3D, rover->GetSurveyModel());
  ASSERT_TRUE(line);
  for (const auto& [word, caption] : {std::pair("gnss fixed", L"3D quality (fixed)"),
                                      {"gnss float", L"3D quality (float)"},
                                      {"gnss code", L"3D quality (code only)"},
                                      {"gnss none", L"3D quality (no position)"}}) {
    sim(word);
    s.Advance(1);
    EXPECT_EQ(line->GetCaption(), StringC(caption));
  }
}
}
