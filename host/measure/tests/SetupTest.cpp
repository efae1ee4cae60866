#include <fstream>

#include "Survey.h"

#include "Instrument.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "job/JobXml.h"
#include "job/NewPoint.h"
#include "job/Transaction.h"
#include "measure/Backsight.h"
#include "measure/ScaleChange.h"
#include "measure/Setup.h"
#include "measure/SubControllers.h"

namespace TBL {
using SIM::GON;

// The point below it was measured from elsewhere since. In older jobs its backsight tells.
TEST_F(SurveyTest, TheNextTripodOfANewStationStaysInItsCoordinates) {
  for (const bool isNoted : {true, false}) {
    job = ABL::AblTestC::NewJob(isNoted ? "now" : "before");
    const auto measure = [&](const wchar_t* id, const SDI::PositionC& place,
                             const ODM::DbTPSInstrumentSetupRefC& from) {
      const auto point = ODM::CreateTechnicalPoint(*job, id, place);
      point->SetCoordinateClass(SDI::PositionC::CC_Measured);
      const auto sight = job->Create<ODM::DbTPSMeasurementC>();
      sight->SetInstrumentSetup(from);
      sight->SetResultTechPoint(point);
      return point;
    };
    const auto setUp = [&](const ODM::DbTechnicalPointRefC& station, const ODM::DbTechnicalPointRefC& backsight) {
      const auto setup = job->Create<ODM::DbTPSInstrumentSetupC>();
      SDI::TPSSetupDataC data;
      data.SetStationPosition(station->GetPosition());
      setup->SetSetupData(data);
      setup->SetStationPoint(station);
      setup->SetBacksightPoint(backsight);
      if (isNoted) STP::NoteCoordinates(setup);
      return setup;
    };
    const auto write = [&] {
      const auto first = ODM::CreateTechnicalPoint(*job, L"N", TPI::GetAssumedPlace(1));
      const auto next = measure(L"T", SDI::PositionC::InGrid(1000, 1100), setUp(first, {}));
      const auto tripod = setUp(next, isNoted ? ODM::DbTechnicalPointRefC() : first);
      const auto known = ODM::CreateTechnicalPoint(*job, L"K", SDI::PositionC::InGrid(5400000, 700000));
      known->SetCoordinateClass(SDI::PositionC::CC_Control);
      ABL::Replace({next}, measure(L"T", SDI::PositionC::InGrid(5400000, 700100), setUp(known, {})));
      EXPECT_FALSE(STP::IsOnMap(measure(L"S", SDI::PositionC::InGrid(1000, 1200), tripod)));
      EXPECT_TRUE(STP::IsOnMap(tripod->GetStationPoint()));
      return true;
    };
    s.Invoke([&] { EXPECT_TRUE(ABL::WriteToJob(job, write)); });
  }
}

TEST_F(SurveyTest, BacksightOrientsTheCircleInEitherFace) {
  // the known station again, from a circle that nobody oriented
  const auto station = job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_Control);
  for (int face : {1, 2}) {
    s.Invoke([] { TPI::InstrumentC::Instance().ForgetStored(); });
    sim("face " + std::to_string(face));
    sim("aim P2");  // due north of the station
    int error = -1;
    s.Invoke([&] { TPI::InstrumentC::Instance().Measure(true, [&](int e) { error = e; }); });
    ASSERT_EQ(error, TPI::ME_Void);
    TPI::MeasDataC sight;
    TPI::Sensor()->GetMeasurement(TPI::Sensor()->GetMeasHandleLast(), sight);
    STP::StationSetupC setup;
    setup.sight = sight;
    setup.azimuth = 0;
    setup.instrumentHeight = 1.7f;
    setup.backsightId = L"P2";
    s.Invoke([&] { EXPECT_FALSE(setup.Apply()) << "no station point"; });
    setup.station = station;
    s.Invoke([&] {
      const GUI::LockSetupCmdExecuteC lock;
      EXPECT_FALSE(setup.Apply()) << "an app beneath rests on its station";
    });
    s.Invoke([&] { EXPECT_TRUE(setup.Apply()); });

    TPI::InstrumentSetupC now;
    ASSERT_TRUE(now.Get());
    EXPECT_NEAR(SIM::Between(321 * GON, now.GetHzOrientationCorr()), 0, 1e-9);
    EXPECT_EQ(now.GetDeltaAzimuthCorr(), 0);
    for (const auto& stored : ODM::DbTPSMeasurementExtentC(*job).Select())
      EXPECT_NEAR(stored->GetMeasData().GetHeightDiff(), 1.1, 1e-6) << "from the height that was typed";
    sim("aim P1");
    double hz = 0, v = 0;
    TPI::Sensor()->GetAngles(hz, v);
    TPI::SensorC::ConvertToFace(1, hz, v);
    EXPECT_NEAR(hz / GON, 40.966553, 1e-6);
  }
  const auto record = STP::CurrentRecordsC::GetSetup();
  ASSERT_TRUE(record.IsValid());
  EXPECT_TRUE(record->GetStationPoint() == station);
  EXPECT_EQ(ODM::DbTPSInstrumentSetupExtentC(*job).Count(), 3u) << "one from the scene, one from each backsight";
  sim("tps off");  // what was measured before is stored all the same
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    job->Create<ODM::DbTPSInstrumentSetupC>();  // an app writes one of its own
    guard.Commit();
    STP::CurrentRecordsC::SetSetup({});  // the program starts anew
    EXPECT_TRUE(STP::CurrentRecordsC::GetSetup() == record);
    EXPECT_TRUE(STP::CurrentRecordsC::GetCorrection().IsValid());
    EXPECT_TRUE(STP::CurrentRecordsC::GetCalibration().IsValid());
  });
  sim("tps on");
  const auto run = job->FindApplication(L"StationSetup", 10071);
  ASSERT_TRUE(run.IsValid());
  EXPECT_TRUE(run->GetStatus() & ODM::DbApplicationC::AS_HasMeasurements);

  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    STP::SetupResultsC results;
    ASSERT_TRUE(results.AttachResults(run));
    results.SetTarget(2, station, station, 3);
    results.SetMethodName(L"Robust");
    guard.Commit();
  });
  STP::SetupResultsC results;
  ASSERT_TRUE(results.AttachResults(run, false));
  EXPECT_EQ(results.GetNumber("_Usage02"), 3);
  EXPECT_EQ(results.GetText("_Method"), L"Robust");
}

TEST_F(SurveyTest, TheXmlFileTellsHowFarTheTargetsOfAResectionLieOff) {
  Fill(
      "point P1\n  position class=15 north=2040 east=1030 height=52\n"
      "point P2\n  position class=15 north=2050.010 east=1000 height=51\n"
      "point Plan\n  position class=15 north=2040 east=1030\npoint Height\n  position class=15 height=52\n");
  const auto measure = [&](const char* target) {
    sim(std::string("aim ") + target);
    s.Invoke([] { TPI::InstrumentC::Instance().Measure(true, [](int) {}); });
    TPI::MeasDataC sight;
    TPI::Sensor()->GetMeasurement(TPI::Sensor()->GetMeasHandleLast(), sight);
    return sight;
  };
  STP::StationSetupC setup;
  setup.method = SDI::TPSSetupDataC::SM_Resection;
  setup.station = job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_Control);
  setup.instrumentHeight = 1.6;
  for (const wchar_t* id : {L"P1", L"Plan", L"Height"})
    setup.others.push_back({job->FindTechnicalPoint(id, SDI::PositionC::CCF_Control), measure("P1")});
  setup.backsightId = L"P2";
  setup.sight = measure("P2");
  setup.azimuth = 0;
  const std::filesystem::path file = s.Host().Root() / "job.xml";
  s.Invoke([&] {
    EXPECT_TRUE(setup.Apply());
    EXPECT_EQ(QVB::WriteJobXml({job, file}), 8001);
  });
  std::ifstream in(file);
  const std::string text((std::istreambuf_iterator<char>(in)), {});
  for (const char* expected : {"purpose=\"resection\"", "resectionType=\"Robust\"", "id=\"P1\" useKind=\"3d\"",
                               "id=\"Plan\" useKind=\"2d\"", "id=\"Height\" useKind=\"1d\"", "deltaHzDist=\"-0.010"})
    EXPECT_NE(text.find(expected), std::string::npos) << expected << text;
}

TEST_F(SurveyTest, AStationFromAnotherJobIsNoPointOfItsNameElsewhere) {
  ODM::DbDatabaseC* other = ABL::AblTestC::NewJob("other");
  s.Invoke([&] {
    ODM::DbTransactionC guard(other);
    guard.Begin();
    auto elsewhere = SDI::PositionC::InGrid(3000, 1500, 50);
    elsewhere.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::CreateTechnicalPoint(*other, L"ST1", elsewhere);
    guard.Commit();
    EXPECT_FALSE(STP::SetupHelperC::IsStationOfJob());
    STP::SetupHelperC::AcceptStation();
    EXPECT_TRUE(STP::SetupHelperC::IsStationOfJob());
    const auto point = STP::CurrentRecordsC::GetSetup()->GetStationPoint();
    ASSERT_TRUE(point.IsValid());
    EXPECT_EQ(point->GetPointId(), StringC(L"ST1_1"));
    EXPECT_NEAR(point->GetPosition().GetOrd1(), 2000, 1e-6);
  });
}

TEST_F(SurveyTest, AStationPointThatWasMovedIsDoubtedUntilTheUserHasAnsweredInItsOwnJob) {
  s.Invoke([&] {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    ABL::MovePoint(STP::CurrentRecordsC::GetSetup()->GetStationPoint(), SDI::PositionC::InGrid(2000.05, 1000, 50));
    guard.Commit();
  });
  Start();
  EXPECT_NE(s.Dump().find("station ST1 (0.050 m from its point here)"), std::string::npos) << s.Dump();
  s.Answer(GUI::FK6);
  ABL::AblTestC::NewJob("other");
  for (const char* name : {"other", "survey"}) {
    s.Do(std::string("job use meas ") + name);
    s.Invoke([&] {
      EXPECT_FALSE(STP::SetupHelperC::IsStationOfJob()) << name;
      STP::SetupHelperC::AcceptStation();
      EXPECT_TRUE(STP::SetupHelperC::IsStationOfJob()) << name;
    });
  }
}

TEST_F(SurveyTest, AStationIsDoubtedWhenACorrectedJobHasTakenThePlaceOfItsOwn) {
  ODM::DbTransactionC guard(job);
  guard.Begin();
  STP::CurrentRecordsC::GetSetup()->GetStationPoint()->SetPosition(SDI::PositionC::InGrid(2000.05, 1000, 50));
  guard.Commit();
  CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>());
  ABL::AppSystemInfoC::Instance()->GetSubject().Notify(ABL::AppSystemInfoC::JM_MeasJob, 0);
  EXPECT_FALSE(STP::SetupHelperC::IsStationOfJob());
}

TEST_F(SurveyTest, SubControllersRunAlone) {
  const auto run = [&](std::unique_ptr<GUI::ControllerC> controller) {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    app->SetController(std::move(controller));
    s.Start(std::move(app), 20001);
    return s.Closed().empty() ? -1 : s.Closed().back().result;
  };
  auto turn = std::make_unique<PositTelescopeControllerC>();
  turn->SetAngles(250 * GON, 95 * GON);
  EXPECT_EQ(run(std::move(turn)), 1);
  EXPECT_EQ(run(std::make_unique<ChangeFaceControllerC>()), 1);
  EXPECT_EQ(TPI::Sensor()->GetFace(), 2);
  auto aside = std::make_unique<PositTelescopeControllerC>();
  aside->SetHz(250 * GON);
  EXPECT_EQ(run(std::move(aside)), 1);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(hz, 50 * GON, 1e-9) << "it stays in face II and looks the same way";
  EXPECT_NEAR(v, 305 * GON, 1e-9);

  struct SearchC : PrismSearchControllerC {
    SearchC(int kind, std::vector<int>& e) : PrismSearchControllerC(kind), events(e) {}
    void OnSearchOperationEvent(int event, int) override { events.push_back(event); }
    std::vector<int>& events;
  };
  std::vector<int> events;
  EXPECT_EQ(run(std::make_unique<SearchC>(1, events)), 1);
  EXPECT_EQ(events, (std::vector<int>{ABL::OE_Start, ABL::OE_Success}));
  sim("hide P1");
  sim("hide P2");
  events.clear();
  EXPECT_EQ(run(std::make_unique<SearchC>(4, events)), 2);
  EXPECT_EQ(events, (std::vector<int>{ABL::OE_Start, ABL::OE_Fail}));
  sim("speed 1");
  events.clear();
  run(std::make_unique<SearchC>(4, events));
  s.Back();
  EXPECT_EQ(events, (std::vector<int>{ABL::OE_Start, ABL::OE_Stop}));
  sim("speed 0");
  sim("show P1");
  sim("show P2");
  EXPECT_EQ(run(std::make_unique<PrismScanControllerC>(0)), 1);
  TPI::PrismSearchConfigC search;
  search.Get();
  ASSERT_EQ(search.GetRegions().size(), 2u);
  EXPECT_NEAR(search.GetRegions()[1].dist, 50, 0.01);

  double height = 0;
  MeasurePlumbmetryC plummet;
  OBS::ObserverC answer([&](int, int, const BSS::TSK::MsgPtr& message) {
    const auto* m = dynamic_cast<const BSS::TSK::MsgObjectT<ATH::PlumbmetryMsgT>*>(message.get());
    ASSERT_TRUE(m);
    EXPECT_EQ(m->GetHeight(height), 0);
  });
  answer.Attach(plummet.GetSubject());
  s.Invoke([&] { EXPECT_EQ(plummet.StartPlumbmetryMeasurement(), 0); });
  EXPECT_NEAR(height, 1.6, 1e-9);
}

TEST_F(SurveyTest, CommandsReportTheirEnd) {
  std::vector<int> ended;
  OBS::ObserverC observer([&](int, int command) { ended.push_back(command); });
  observer.Attach(GUI::AppMgntC::Instance()->GetAppClosedSubject());
  Start();
  auto* commands = ABL::CommandFactoryContainerC::Instance();
  for (int id : {1, 2, 12, 26, 47, 31}) s.Invoke([&] { EXPECT_TRUE(commands->ExecuteCommand(id)) << id; });
  EXPECT_EQ(ended, (std::vector<int>{1, 2, 12, 26, 47, 31}));
  EXPECT_TRUE(TPI::Sensor()->IsLaserPointerOn());
  sim("caps -0x8");
  s.Invoke([&] { EXPECT_FALSE(commands->ExecuteCommand(ABL::CMD_FUNC_CHANGE_FACE_ID)) << "no motors"; });
  s.Invoke([&] { EXPECT_TRUE(commands->ExecuteCommand(ABL::CMD_SKY_PLOT)); });
  EXPECT_NE(s.Dump().find("SkyPlot.jpg"), std::string::npos) << s.Dump();
  s.F(1);
  s.Back();
  s.Finish();
  EXPECT_FALSE(TPI::Sensor()->IsLaserPointerOn()) << "the end of a survey switches it off";
}
}
