#include <gtest/gtest.h>

#include "app/AblTest.h"
#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/GivenPoints.h"
#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "geometry/Line.h"
#include "gui/AppMgnt.h"
#include "gui/Menu.h"
#include "gui/Script.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/Transaction.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "measure/TblMeasurement.h"
#include "screens/SurveyPages.h"

using namespace ABL;

namespace {
void AddPoint(ODM::DbDatabaseC& job, const wchar_t* id, double easting, double northing, double height,
              SDI::PositionC::CoordinateClassT kind = SDI::PositionC::CC_Control) {
  ODM::DbTransactionC transaction(&job);
  transaction.Begin();
  auto named = job.Create<ODM::DbAbstractPointC>();
  named->SetPointId(id);
  auto position = SDI::PositionC::InGrid(northing, easting, height);
  position.SetCoordinateClass(kind);
  auto point = job.Create<ODM::DbTechnicalPointC>();
  point->SetAbstractPoint(named);
  point->SetPosition(position);
  transaction.Commit();
}
class SiteC {
 public:
  SiteC() : sim(script), job(AblTestC::NewJob("site")) {
    for (const char* line :
         {"noise off", "speed 0", "station 1000 2000 50 h=1.600 zero=123.4", "prism A 1050 2010 51 pole=1.5",
          "prism B 980 2070 52 pole=1.5", "prism C 960 1950 49 pole=1.5"}) {
      sim(line);
    }
    script.Invoke([] {
      TPI::MeasConfigC pole;
      pole.Get();
      pole.SetReflectorHeight(1.5F);
      pole.Activate();
    });
    AddPoint(*job, L"ST", 1000, 2000, 50);
    AddPoint(*job, L"A", 1050, 2010, 51);
    AddPoint(*job, L"B", 980, 2070, 52);
    AddPoint(*job, L"C", 960, 1950, 49);
  }
  void Command(int number) {
    script.Invoke([number] { EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(number)); });
  }
  void MeasureKnown(const std::string& point) {
    script.Do("type \"Point\" \"" + point + '"');
    sim("aim " + point);
    script.F(1);
  }
  GUI::ScriptC script;
  SIM::ScriptSimC sim;
  ODM::DbDatabaseC* job;
};
}

TEST(Setup, ABacksightOrientsTheStation) {
  SiteC site;
  {
    const GUI::LockSetupCmdExecuteC lock;
    EXPECT_FALSE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SETUP_KNOWN_POINT));
  }
  AddPoint(*site.job, L"1", 1020, 2020, 50, SDI::PositionC::CC_Measured);  // a tree, first in the list
  AddPoint(*site.job, L"BASE", 8000, 9000, 90, SDI::PositionC::CC_Reference);
  site.Command(CMD_SETUP_KNOWN_POINT);
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP_SETUP));
  site.script.Do("see \"Station id\" \"A\"");
  site.script.Do("see \"Backsight\" \"B\"");
  site.script.Do("choose \"Station id\" \"B\"");
  site.script.Do("see \"Backsight\" \"C\"");
  site.script.Do("type \"Station id\" \"ST\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("type \"Backsight\" \"A\"");
  site.script.Do("type \"Reflector height\" \"1.5\"");
  site.sim("aim B");
  site.script.F(1);
  site.script.Answer(11134, GUI::MessageDialogC::MBR_No);  // not as far away as A
  site.script.Do("type \"Backsight\" \"ST\"");
  site.script.F(1);
  site.script.Answer(11133, GUI::MessageDialogC::MBR_Ok);
  site.script.Do("type \"Backsight\" \"A\"");
  site.script.Do("type \"Instrument height\" \"1.06\"");  // mistyped
  site.sim("aim A");
  site.script.F(2);
  site.sim("aim B");  // the battery was changed, say
  site.script.F(3);
  site.script.Answer(0, GUI::MessageDialogC::MBR_No);
  site.sim("aim A");
  site.script.F(1);
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(),
            "In height A is off by 0.540 m. Is the instrument 1.060 m high, and its reflector 1.500 m?");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. A is off by 0.000 m, in height by -0.540 m.\"");
  site.Command(CMD_SETUP_KNOWN_POINT);
  for (const char* line :
       {"see \"Station id\" \"ST\"", "type \"Station id\" \"C\"", "type \"Station id\" \"ST\"",
        "see \"Backsight\" \"A\"", "type \"Instrument height\" \"1.6\"", "f2", "see \"Slope distance\" \"50.998 m\""})
    site.script.Do(line);
  site.script.F(1);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsRunning(APP_SETUP));
  site.sim("aim B");
  site.Command(CMD_SETUP_KNOWN_POINT);  // once more, for the instrument height alone
  for (const char* line : {"type \"Station id\" \"ST\"", "type \"Backsight\" \"A\"",
                           "type \"Instrument height\" \"1.6\"", "f3", "answer 0 8", "back"})
    site.script.Do(line);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(hz, std::atan2(-20, 70) + 2 * std::numbers::pi, 1e-5);
  const auto backsight = site.job->FindTechnicalPoint(L"A", SDI::PositionC::CCF_All);
  SDI::PositionC place = backsight->GetPosition();
  for (const double corrected : {0.0, 0.2}) {
    place.SetCoordinates({place.GetOrd1() + corrected, place.GetOrd2(), 51});
    site.script.Invoke([&] { WriteToJob(site.job, [&] { return ABL::MovePoint(backsight, place), true; }); });
    EXPECT_EQ(TBL::STP::SetupHelperC::IsStationOfJob(), corrected == 0) << "its backsight lies elsewhere now";
  }
  site.script.Invoke(&TBL::STP::SetupHelperC::AcceptStation);
  const auto station = site.job->FindTechnicalPoint(L"ST", SDI::PositionC::CCF_All);
  site.script.Invoke([&] { DBCommonFunctionsC::DeleteTechPoint(site.job, station.GetUniqueId(), true); });
  site.script.Answer(11137, GUI::MessageDialogC::MBR_Ok);
  EXPECT_TRUE(station.IsInDB());
  AddPoint(*site.job, L"0", 1010, 2000, 50);  // another mark, first in the list
  site.sim("tps off");
  site.Command(CMD_FUNC_CHECK_PT_ID);
  site.sim("tps on");
  site.script.Do("expect title \"Check point\"");
  site.script.Do("see \"Point\" \"A\"");
  for (const char* line : {"file Local/Data/bm.txt point BM", "file Local/Data/bm.txt   position height=51",
                           "fill Local/Data/bm.txt", "type \"Point\" \"BM\""}) {
    site.script.Do(line);
  }
  site.sim("aim A");
  for (const int key : {2, 1}) {
    site.script.F(key);
    site.script.Do("see \"ΔEasting\" \"\"");
    site.script.Do("see \"ΔHeight\" \"0.000 m\"");
  }
  for (const char* line :
       {"command 600", "row \"BM\"", "f3", "type \"Height\" \"50.9\"", "f1", "back", "see \"ΔHeight\" \"0.100 m\""}) {
    site.script.Do(line);  // it is corrected in front
  }
  for (const char* line : {"type \"Reflector height\" \"1.6\"", "see \"ΔHeight\" \"0.000 m\""}) site.script.Do(line);
  for (const char* line : {"type \"Point\" \"A\"", "see \"ΔEasting\" \"0.000 m\""}) site.script.Do(line);
  for (const char* line : {"command 10000", "type \"Reflector height\" \"1.7\"", "back"}) site.script.Do(line);
  for (const char* line : {"choose \"Reflector\" \"360 Prism\"", "see \"ΔEasting\" \"\"", "f2",
                           "see \"ΔEasting\" \"0.029 m\"",  // the backsight has another prism than the pole
                           "type \"Reflector height\" \"0.3\"", "choose \"Reflector\" \"Orrin Round Prism\"",
                           "see \"Reflector height\" \"1.700 m\"", "choose \"Reflector\" \"360 Prism\"",
                           "type \"Reflector height\" \"0.3\""})
    site.script.Do(line);
  site.script.Back();
  site.script.Do("expect info \"Reflector: Orrin Round Prism, 1.700 m\"");
  TPI::MeasConfigC pole;
  site.script.Invoke([&] { pole.Get(); });
  EXPECT_TRUE(pole.GetReflectorName() == L"Orrin Round Prism") << "the next points are measured with it again";
  EXPECT_FLOAT_EQ(pole.GetReflectorHeight(), 1.7F) << "as it was raised in front";
  site.script.Finish();
}

TEST(Setup, WhoCorrectsABacksightReadsHowManyPointsAreTurned) {
  SiteC site;
  for (const std::string backsight : {"A", "B"}) {  // oriented anew before the second point
    site.Command(CMD_SETUP_KNOWN_POINT);
    for (const std::string& line :
         {std::string("type \"Station id\" \"ST\""), std::string("type \"Instrument height\" \"1.6\""),
          "type \"Backsight\" \"" + backsight + '"', "sim aim " + backsight, std::string("f1"),
          std::string("command 10000"), "type \"Point id\" \"" + backsight + '"', std::string("f1"),
          "type \"Point id\" \"Seen after " + backsight + '"', std::string("f1"), std::string("back")})
      site.script.Do(line);
  }
  for (const char* line : {"command 600", "row \"A\"", "f3", "type \"Easting\" \"1050.3\"", "f1", "row \"A\"", "f3",
                           "type \"Height\" \"51.5\"", "f1", "back"})
    site.script.Do(line);
  EXPECT_EQ(std::ranges::count(site.script.Infos(), StringC(L"Points measured from ST stay where they are: 1.")), 1)
      << "another height turns nothing, and the backsight itself does not stay";
  site.script.Finish();
}

TEST(Setup, TheNextPointsHaveThePrismThatIsOnThePole) {
  constexpr int former = GUI::FK4, typed = GUI::FK6;
  SiteC site;
  site.sim("prism A 1050 2010 51 pole=0.3 const=0.030");
  site.sim("aim A");
  const auto answer = [&](int key) {
    site.script.Answer(key);
    TPI::MeasConfigC pole;
    site.script.Invoke([&] { pole.Get(); });
    return pole.GetReflectorName().ToUtf8() + std::to_string(std::lround(1000 * pole.GetReflectorHeight()));
  };
  const auto open = [&](int screen) {  // while the instrument is being switched on
    site.sim("tps off");
    site.Command(screen);
    site.sim("tps on");
  };
  const auto leave = [&](const std::function<void()>& end, int isPole) {
    open(CMD_SETUP_KNOWN_POINT);
    for (const char* line :
         {"type \"Station id\" \"ST\"", "type \"Instrument height\" \"1.6\"", "type \"Backsight\" \"A\"",
          "choose \"Reflector\" \"360 Prism\"", "type \"Reflector height\" \"0.3\""})
      site.script.Do(line);
    end();
    EXPECT_EQ(GUI::Screen().message->text.ToUtf8(),
              "Measure the next points with Orrin Round Prism, 1.500 m, or with 360 Prism, 0.300 m?");
    return answer(isPole);
  };
  const auto setUp = [&](int isPole) {
    const std::string pole = leave([&] { site.script.F(1); }, isPole);
    site.script.Do("expect info \"Station ST set. A is off by 0.000 m, in height by 0.000 m.\"");
    return pole;
  };
  EXPECT_EQ(leave([&] { site.script.Back(); }, former), "Orrin Round Prism1500") << "not set up";
  const auto giveUp = [&] {
    site.sim("tps off");
    site.script.Back();
  };
  EXPECT_EQ(leave(giveUp, former), "Orrin Round Prism1500") << "the battery is empty";
  EXPECT_EQ(setUp(former), "Orrin Round Prism1500") << "the backsight stands on a tripod";
  EXPECT_EQ(setUp(typed), "360 Prism300") << "it was the pole";
  site.Command(CMD_FUNC_CHECK_PT_ID);
  site.script.Do("type \"Reflector height\" \"1.4\"");
  site.script.Back();
  EXPECT_EQ(answer(former), "360 Prism300") << "a tripod with the same prism was checked";
  open(CMD_FUNC_CHECK_PT_ID);
  for (const char* line : {"choose \"Reflector\" \"Mini Prism\"", "f1", "see \"ΔDistance\" \"0.000 m\"", "back"})
    site.script.Do(line);
  site.script.Do("expect info \"Reflector: 360 Prism, 0.300 m\"");
  for (const std::string mark : {"Foil", "Mini Prism"}) {  // on a wall: there is nothing to ask
    site.Command(CMD_RESECTION);
    for (const std::string& line :
         {"choose \"Reflector\" \"" + mark + '"', std::string("type \"Reflector height\" \"0\"")})
      site.script.Do(line);
    site.script.Back();
    TPI::MeasConfigC pole;
    site.script.Invoke([&] { pole.Get(); });
    EXPECT_EQ(pole.GetReflectorName().ToUtf8(), "360 Prism") << mark;
    EXPECT_FLOAT_EQ(pole.GetReflectorHeight(), 0.3F) << mark;
  }
  site.Command(CMD_RESECTION);  // the pole's own prism may go on at that height
  site.script.Do("type \"Reflector height\" \"0\"");
  site.script.Back();
  site.script.Answer(0, GUI::FK6);

  site.Command(CMD_RESECTION);  // the pole is raised for the first mark, and the last one is a foil
  site.sim("prism A 1050 2010 51 pole=1.5 const=0.030");
  for (const char* line :
       {"type \"Station id\" \"FS\"", "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\""})
    site.script.Do(line);
  site.MeasureKnown("A");
  for (const char* line : {"choose \"Reflector\" \"Foil\"", "type \"Reflector height\" \"0\""}) site.script.Do(line);
  site.sim("prism B 980 2070 52");
  site.MeasureKnown("B");
  site.script.F(5);
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_EQ(answer(typed), "360 Prism1500");

  const auto raiseAbove = [&](int screen) {  // what is typed in a survey in front is the pole's
    site.Command(screen);
    for (const char* line :
         {"type \"Reflector height\" \"0.2\"", "command 10000", "type \"Reflector height\" \"1.7\"", "back"})
      site.script.Do(line);
  };
  for (const int screen : {CMD_SETUP_KNOWN_POINT, CMD_RESECTION, CMD_FUNC_CHECK_PT_ID}) {
    raiseAbove(screen);
    site.script.Back();
    EXPECT_FALSE(GUI::Screen().message) << screen;
  }
  raiseAbove(CMD_SETUP_KNOWN_POINT);
  site.script.Do("type \"Reflector height\" \"0.3\"");
  site.script.Back();
  EXPECT_EQ(answer(former), "360 Prism1700");

  const auto chooseAbove = [&](int screen, const std::string& mark, const std::string& height) {
    site.Command(screen);
    for (const std::string& line :
         {"type \"Reflector height\" \"" + height + '"', "choose \"Reflector\" \"" + mark + '"',
          std::string("command 10000"), std::string("choose \"Reflector\" \"Orrin Round Prism\"")})
      site.script.Do(line);
  };
  for (const auto& [mark, height] : {std::pair("Foil", "0"), {"Mini Prism", "0.2"}, {"Reflectorless", "0.2"}}) {
    chooseAbove(CMD_SETUP_KNOWN_POINT, mark, height);  // the height is still that of the mark
    site.script.Back();
    site.script.Back();
    EXPECT_EQ(answer(former), "Orrin Round Prism1700") << mark;
  }
  chooseAbove(CMD_FUNC_CHECK_PT_ID, "Mini Prism", "0.2");
  site.script.Do("type \"Reflector height\" \"1.6\"");
  site.script.Back();
  site.script.Back();
  EXPECT_FALSE(GUI::Screen().message);
  site.Command(CMD_FUNC_CHECK_PT_ID);
  for (const char* line : {"see \"Reflector height\" \"1.600 m\"", "type \"Reflector height\" \"0.2\"",
                           "choose \"Reflector\" \"Mini Prism\""})  // two tripods, one with the pole's own prism
    site.script.Do(line);
  site.script.Back();
  EXPECT_EQ(answer(former), "Orrin Round Prism1600");
  site.script.Do("expect info \"Reflector: Orrin Round Prism, 1.600 m\"");
  site.script.Finish();
}

TEST(Setup, MarksOfTheDataJobCount) {
  SiteC site;
  AddPoint(*site.job, L"D", 1070, 1950, 50);
  AddPoint(*site.job, L"E", 1030, 2060, 50);
  for (const char* line : {"prism D 1070 1950 50 pole=1.5", "prism E 1030 2060 50 pole=1.5"}) site.sim(line);
  for (const char* line : {"job new empty", "job new today", "job use data empty"}) site.script.Do(line);
  site.Command(CMD_SETUP_KNOWN_POINT);
  for (const char* line : {"open \"Station id\"", "expect key f2 \"New\"", "back", "back", "job use data site"})
    site.script.Do(line);
  const auto setUp = [&](const std::string& backsight) {
    site.Command(CMD_SETUP_KNOWN_POINT);
    for (const char* line :
         {"type \"Station id\" \"ST\"", "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\""}) {
      site.script.Do(line);
    }
    site.script.Do("type \"Backsight\" \"" + backsight + '"');
    site.sim("aim " + backsight);
    site.script.F(1);
  };
  site.Command(CMD_SETUP_KNOWN_POINT);
  for (const char* line : {"open \"Station id\"", "row \"ST\"", "f1", "see \"Station id\" \"ST\"", "back"})
    site.script.Do(line);
  setUp("A");
  site.script.Do("expect info \"Station ST set. A is off by 0.000 m, in height by 0.000 m.\"");
  auto check = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(check->SetController(ControllerFactoryContainerC::Instance()->Create(CTL_CHECK_BACKSIGHT)));
  site.script.Start(std::move(check));
  for (const char* line : {"type \"Point\" \"D\"", "sim aim D", "f2", "see \"ΔEasting\" \"0.000 m\"", "f4"})
    site.script.Do(line);
  EXPECT_TRUE(GetMeasJob()->FindTechnicalPoint(L"D", SDI::PositionC::CCF_Control).IsValid()) << "the backsight now";
  ODM::DbDatabaseC* const office = AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_DataJob);
  const auto mark = office->FindTechnicalPoint(L"A", SDI::PositionC::CCF_Control);
  SDI::PositionC corrected = mark->GetPosition();
  corrected.SetCoordinates({2010, 1050, 51.02});
  site.script.Invoke([&] { WriteToJob(office, [&] { return mark->SetPosition(corrected), true; }); });
  setUp("A");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. A is off by 0.000 m, in height by -0.020 m.\"");
  AddPoint(*GetMeasJob(), L"B", 980.02, 2070, 52, SDI::PositionC::CC_Measured);
  setUp("B");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. B is off by 0.000 m, in height by 0.000 m.\"");
  AddPoint(*GetMeasJob(), L"C", 960, 1950, SDI::NO_HEIGHT);  // which the office knows
  setUp("C");
  site.script.Do("expect info \"Station ST set. C is off by 0.000 m, in height by 0.000 m.\"");
  std::istringstream text(  // a detail point has the id of E, which was levelled here beside it
      "point E\n  position class=35 north=1900 east=900 height=50\n"
      "point E_1\n  position class=15 subclass=5 north=2060 east=1030 height=50.02\n");
  ODM::FillJob(*GetMeasJob(), text);
  setUp("E");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. E_1 is off by 0.000 m, in height by -0.020 m.\"");
  AddPoint(*office, L"G", 1010, 1930, 50);
  AddPoint(*GetMeasJob(), L"G", 900, 1900, 50, SDI::PositionC::CC_Measured);
  AddPoint(*GetMeasJob(), L"G_1", 1010.05, 1930, 50);  // his own, beside that of the office
  site.sim("prism G 1010 1930 50 pole=1.5");
  setUp("G");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. G_2 is off by 0.000 m, in height by 0.000 m.\"");
  EXPECT_TRUE(FindGiven(*GetMeasJob(), {office->GetInfo().GetJobName(), L"A"}).IsValid()) << "other stations move it";
  AddPoint(*office, L"F", 1090, 1940, 50);  // another site has such a mark, too
  site.script.Do("job new other");
  AddPoint(*GetMeasJob(), L"F", 1030, 1940, 50);
  for (const char* line : {"job use meas today", "job control site other", "sim prism F 1030 1940 50 pole=1.5"})
    site.script.Do(line);
  setUp("F");
  site.script.Answer(0, GUI::MessageDialogC::MBR_Yes);
  site.script.Do("expect info \"Station ST set. F is off by 0.000 m, in height by 0.000 m.\"");
  site.script.Finish();
}

TEST(Setup, ABacksightMayBeAMeanOrABenchmark) {
  SiteC site;
  site.sim("setup ST");
  std::istringstream text(
      "point M\n  position class=30 north=2040 east=1050.1\n  position class=35 north=2040 east=1050\n"
      "  position class=35 north=2040 east=1050.2\n  position class=35 north=2040 east=1050.1\n"
      "point BM\n  position class=15 height=51\n  position class=35 north=2010 east=1050 height=51.02\n");
  ODM::FillJob(*site.job, text);
  site.script.Invoke([&] {
    WriteToJob(site.job, [&] {
      const auto mean = site.job->FindTechnicalPoint(L"M", SDI::PositionC::CCF_Averaged);
      return TBL::STP::CurrentRecordsC::GetSetup()->SetBacksightPoint(mean), true;
    });
  });
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
  constexpr const char* leaveOneOut[] = {"command 600", "row \"M\"", "f3", "tab 1", "key 32", "back", "back"};
  for (const char* line : leaveOneOut) site.script.Do(line);
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "it lies elsewhere without one of its measurements";
  site.script.Invoke([&] {
    TBL::STP::SetupHelperC::AcceptStation();
    EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
    const auto one = site.job->FindTechnicalPoint(L"M", SDI::PositionC::CCF_Measured);
    EXPECT_EQ(DeletePoint(one, DeletionT::Yes), DBCommonFunctionsC::OD_DeleteSuccess);
  });
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "also when that is deleted";
  site.Command(CMD_SETUP_KNOWN_POINT);
  for (const char* line : {"type \"Station id\" \"ST\"", "type \"Instrument height\" \"1.6\"",
                           "type \"Backsight\" \"BM\"", "type \"Reflector height\" \"1.5\"", "sim aim A", "f1"})
    site.script.Do(line);
  site.script.Do("expect info \"Station ST set. BM is off by 0.000 m, in height by 0.000 m.\"");
  site.script.Finish();
}

// Also when the distance alone was measured, and when an earlier measurement fitted.
TEST(Setup, AWrongPrismIsNoBacksightWithoutAQuestion) {
  SiteC site;
  site.sim("setup ST");
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(app->SetController(ControllerFactoryContainerC::Instance()->Create(CTL_CHECK_BACKSIGHT)));
  site.script.Start(std::move(app));
  site.script.Do("type \"Point\" \"A\"");
  site.sim("aim A");
  site.script.F(1);
  site.sim("aim B");
  for (const int key : {2, 1}) {
    site.script.F(key);
    site.script.F(4);
    site.script.Answer(11134, GUI::MessageDialogC::MBR_No);
  }
  site.sim("aim A");
  site.script.F(2);
  site.script.Invoke([] {  // a watch beneath has found that the tripod turns
    TPI::InstrumentSetupC station;
    ASSERT_TRUE(station.Get());
    station.SetHzOrientationCorr(station.GetHzOrientationCorr() + 0.001);
    ASSERT_TRUE(station.Activate());
  });
  site.script.F(4);
  site.script.Answer(MESSAGE_MeasureFirst, GUI::MessageDialogC::MBR_Ok);
  site.sim("aim B");
  site.script.F(2);
  site.sim("aim A");
  site.sim("hide A");
  site.script.F(2);
  site.script.Answer(1454, 32);  // cancel
  site.script.Do("see \"ΔEasting\" \"\"");
  site.script.F(4);
  site.script.Answer(MESSAGE_MeasureFirst, GUI::MessageDialogC::MBR_Ok);
  site.sim("show A");
  site.script.F(2);
  site.script.F(4);
  site.script.Finish();
}

TEST(Setup, ASurveyThatAskedForItGoesOn) {
  SiteC site;
  site.sim("reset");
  site.sim("speed 0");
  site.script.Start(10000);
  site.script.Answer(GUI::FK2);
  ASSERT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP_SETUP));
  site.script.Menu(1);
  site.script.Do("type \"Station id\" \"ST\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("choose \"Method\" \"Azimuth\"");
  site.script.Do("type \"Azimuth\" \"100\"");
  site.script.F(3);
  site.script.Do("expect title \"Survey\"");
  site.script.Back();
  site.script.Finish();
}

TEST(Setup, ASpireIsSightedWithoutADistance) {
  SiteC site;
  site.Command(CMD_SETUP_KNOWN_POINT);
  site.script.Do("type \"Station id\" \"ST\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("choose \"Method\" \"Azimuth\"");
  site.script.Do("type \"Azimuth\" \"100\"");
  site.sim("turn 80 95");
  site.script.F(3);
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(hz, std::numbers::pi / 2, 1e-5);
  site.script.Finish();
}

TEST(Setup, AResectionFindsThePlace) {
  SiteC site;
  site.sim("system gnss");  // that has measured the marks
  site.sim("tps off");
  site.Command(CMD_RESECTION);
  site.sim("tps on");
  site.script.Do("type \"Station id\" \"Behind the old church\"");
  site.script.Do("see \"Station id\" \"Behind the old c\"");  // no more fits into a job
  site.script.Do("type \"Station id\" \"FS \"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("type \"Reflector height\" \"1.5\"");
  site.script.Do("type \"Point\" \"1.5\"");
  site.sim("aim A");
  site.script.F(1);
  EXPECT_EQ(GUI::Screen().messageText, StringC(L"There is no point 1.5."));
  site.sim("prism C 960 1950 49 pole=1.5 const=0.030");
  const auto measure = [&](const std::string& id, const std::string& target) {
    site.script.Do("type \"Point\" \"" + id + '"');
    site.script.Do(target == "C" ? "choose \"Reflector\" \"360 Prism\"" : "choose \"Reflector\" \"Orrin Round Prism\"");
    site.sim("aim " + target);
    site.script.F(1);
  };
  for (const std::string target : {"A", "B", "C"}) measure(target + ' ', target);  // the blank isn't seen
  EXPECT_NE(site.script.Dump().find("Point = C"), std::string::npos) << "the next one is the mark below the instrument";
  site.script.Do("main");
  EXPECT_FALSE(AppSystemInfoC::Instance()->CanChangeJob(AppSystemInfoC::JM_MeasJob)) << "the marks are of this one";
  site.script.Back();
  measure("A", "C");
  site.script.Answer(GUI::MessageDialogC::MBR_No);  // the former one was right
  site.script.Do("see \"Targets\" \"3\"");
  site.script.F(5);
  site.script.Answer(GUI::MessageDialogC::MBR_No);
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP_SETUP)) << "back to measure another target";
  site.script.F(5);
  EXPECT_EQ(GUI::Screen().message->text.ToUtf8(),
            "Station FS: easting 1000.000 m, northing 2000.000 m, height 50.000 m.\n"
            "Off the known points: A 0.000 m, B 0.000 m, C 0.000 m.\nUse this station?");
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  site.script.Answer(GUI::FK4);  // the pole doesn't have the prism of C
  TPI::InstrumentSetupC setup;
  ASSERT_TRUE(setup.Get());
  EXPECT_EQ(setup.GetStationId(), StringC(L"FS"));
  EXPECT_NEAR(setup.GetStationPosition().GetOrd2(), 1000, 0.001);
  EXPECT_NEAR(setup.GetStationPosition().GetOrd1(), 2000, 0.001);
  EXPECT_NEAR(setup.GetStationPosition().GetOrd3(), 50, 0.001);
  const auto station = site.job->FindTechnicalPoint(L"FS", SDI::PositionC::CCF_All);
  EXPECT_EQ(station->GetPosition().GetInstrumentGroup(), SDI::PositionC::IG_TPS) << "not where a mark comes from";
  for (const char* line : {"command 600", "f2", "see \"Point id\" \"C1\"", "back", "back"}) site.script.Do(line);
  std::vector<std::pair<StringC, double>> sights;
  for (const auto& sight : ODM::DbTPSMeasurementExtentC(*site.job).Select()) {
    ASSERT_TRUE(sight->GetResultTechPoint().IsValid());
    sights.emplace_back(sight->GetResultTechPoint()->GetPointId(), sight->GetMeasData().GetHzAngle());
  }
  ASSERT_EQ(sights.size(), 3u);
  const std::tuple<const wchar_t*, double, double> targets[] = {{L"A", 50, 10}, {L"B", -20, 70}, {L"C", -40, -50}};
  for (size_t i = 0; i < sights.size(); ++i) {
    const auto& [id, east, north] = targets[i];
    EXPECT_EQ(sights[i].first, StringC(id));
    EXPECT_NEAR(std::remainder(sights[i].second - std::atan2(east, north), 2 * std::numbers::pi), 0, 1e-4)
        << "as the new station reads it";
  }
  for (const char* line : {"command 600", "row \"A\"", "f3", "type \"Height\" \"51.2\"", "f1", "back"})
    site.script.Do(line);
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "it took its height from there";
  for (const char* line : {"command 600", "row \"A\"", "f3", "type \"Height\" \"51\"", "f1", "back"})
    site.script.Do(line);

  site.Command(CMD_RESECTION);
  site.script.Do("type \"Station id\" \"FS\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("type \"Point\" \"\"");
  site.sim("speed 1");
  site.sim("aim A");
  site.script.F(1);
  site.script.Back();  // ends the sight alone
  site.script.F(1);
  site.script.Do("type \"Point\" \"A\"");  // the name of what is being measured
  site.sim.Idle(std::chrono::seconds(30));
  site.script.Do("see \"Targets\" \"1\"");
  site.script.Do("type \"Point\" \"A\"");
  site.script.Do("choose \"Reflector\" \"Orrin Round Prism\"");
  const auto measureAndChoose = [&](const std::string& target, const std::string& next, const std::string& reflector) {
    site.sim("aim " + target);
    site.script.F(1);
    site.script.F(5);                                  // waits for the target
    site.script.Do("type \"Point\" \"" + next + '"');  // while this one is measured
    site.script.Do("choose \"Reflector\" \"" + reflector + '"');
    site.script.Do("command 10000");                // it keeps its own pole
    if (next == "C") site.script.Answer(GUI::FK4);  // the former station, once
    site.script.Do("type \"Reflector height\" \"1.8\"");
    site.sim.Idle(std::chrono::seconds(30));
    for (const char* line : {"see \"Reflector height\" \"1.800 m\"", "type \"Reflector height\" \"1.5\"", "back"})
      site.script.Do(line);
    site.script.Do("see \"Point\" \"" + next + '"');
  };
  measureAndChoose("A", "C", "360 Prism");
  measureAndChoose("C", "B", "Orrin Round Prism");
  site.sim("speed 0");
  measure("B", "B");
  site.script.F(5);
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);  // it is where it should be
  site.script.Answer(65, GUI::FK6);                  // the job has that point
  EXPECT_EQ(ODM::DbTPSInstrumentSetupExtentC(*site.job).Count(), 1u);
  site.script.Back();
  site.script.Answer(GUI::MessageDialogC::MBR_No);  // all sights would be lost
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP_SETUP));
  site.script.Back();
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  site.script.Finish();
}

TEST(Setup, SatellitesMayHaveMeasuredTheKnownPoints) {
  SiteC site;
  site.script.Do("job system \"UTM 33\" 2 0 33");
  ASSERT_TRUE(WriteToJob(site.job, [&] {
    for (const auto& point : ODM::DbTechnicalPointExtentC(*site.job).Select()) {
      SDI::PositionC place = point->GetPosition();
      CVT::ConverterC().ToWgs84Geodetic(place);
      point->SetPosition(place);
    }
    return true;
  }));
  site.Command(CMD_RESECTION);
  site.script.Do("type \"Station id\" \"FS\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("type \"Reflector height\" \"1.5\"");
  for (const char* target : {"B", "C"}) site.MeasureKnown(target);
  site.script.Do("see \"Point\" \"A\"");  // further up: the next one is the mark below the instrument
  site.MeasureKnown("A");
  site.script.F(5);
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_FALSE(site.job->FindTechnicalPoint(L"FS", SDI::PositionC::CCF_All).IsNull());

  site.Command(CMD_FUNC_CHECK_PT_ID);
  site.MeasureKnown("A");
  site.script.Do("see \"ΔEasting\" \"0.000 m\"");
  site.script.Back();

  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
  site.Command(CMD_DATA_MANAGEMENT);
  site.script.F(2);
  for (const char* line : {"type \"Point id\" \"FS\"", "type \"Easting\" \"1000\"", "type \"Northing\" \"2000\"",
                           "type \"Height\" \"50.1\"", "f1"})
    site.script.Do(line);
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "its height was corrected";
  site.script.Back();
  site.script.Finish();
}

TEST(Setup, AResectionIsReducedByMarksThatAreTypedForIt) {
  SiteC site;  // whose marks lie in another coordinate system
  for (const char* line : {"job system \"Site grid\" 1 0 0 0.16 0.82 0 1", "job new work",
                           "job system \"UTM 33\" 2 0 33", "job use data site", "sim station 500000 5400000 0 h=1.6",
                           "sim prism A 500000 5400100.04 0 pole=1.5", "sim prism B 500100.04 5400000 0 pole=1.5",
                           "main", "menu 2", "menu 9", "tick \"Reduce to the projection\"", "f1", "back", "back"})
    site.script.Do(line);
  site.Command(CMD_RESECTION);
  AddPoint(*GetMeasJob(), L"A", 500000, 5400100, 0);
  AddPoint(*GetMeasJob(), L"B", 500100, 5400000, 0);
  for (const char* line :
       {"type \"Station id\" \"FS\"", "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\""})
    site.script.Do(line);
  for (const char* target : {"A", "B"}) site.MeasureKnown(target);
  site.script.F(5);
  EXPECT_NE(site.script.Dump().find("A 0.000 m, B 0.000 m"), std::string::npos) << site.script.Dump();
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  site.script.Finish();
}

// Also the first one, where no mark tells the site, and the next one on the mountain above.
TEST(Setup, AResectionIsReducedWhereItStands) {
  SiteC site;
  for (const char* line : {"job new mountain", "job system \"UTM 33\" 2 0 33", "main", "menu 2", "menu 9",
                           "tick \"Reduce to sea level\"", "tick \"Reduce to the projection\"", "f1", "back", "back"})
    site.script.Do(line);
  for (const auto& [height, ground] : {std::pair(0, 100.040016), {900, 100.054133}}) {  // 100 m in the grid
    const std::string east = StrFormatA("E%d", height), north = StrFormatA("N%d", height);
    AddPoint(*GetMeasJob(), StringC(east).c_str(), 500100, 5400000, height, SDI::PositionC::CC_Adjusted);
    AddPoint(*GetMeasJob(), StringC(north).c_str(), 500000, 5400100, height, SDI::PositionC::CC_Adjusted);
    site.sim(StrFormatA("station 500000 5400000 %d h=1.6", height));
    site.sim(StrFormatA("prism %s %f 5400000 %d pole=1.5", east.c_str(), 500000 + ground, height));
    site.sim(StrFormatA("prism %s 500000 %f %d pole=1.5", north.c_str(), 5400000 + ground, height));
    site.Command(CMD_RESECTION);
    site.script.Do(StrFormatA("type \"Station id\" \"S%d\"", height));
    site.script.Do("type \"Instrument height\" \"1.6\"");
    site.script.Do("type \"Reflector height\" \"1.5\"");
    for (const std::string& target : {east, north}) site.MeasureKnown(target.c_str());
    site.script.F(5);
    EXPECT_NE(site.script.Dump().find("easting 500000.000 m, northing 5400000.000 m"), std::string::npos)
        << site.script.Dump();
    site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  }
  site.script.Finish();
}

// B was measured at another place. It pulls the station away from all others; the question names B.
TEST(Setup, TheResectionNamesTheTargetThatIsWrong) {
  SiteC site;
  site.sim("prism D 1070 1950 50 pole=1.5");
  AddPoint(*site.job, L"D", 1070, 1950, 50);
  site.Command(CMD_RESECTION);
  site.script.Do("type \"Station id\" \"FS\"");
  site.script.Do("type \"Instrument height\" \"1.6\"");
  site.script.Do("type \"Reflector height\" \"1.5\"");
  site.sim("move B 980.3 2070.2 52");
  for (const char* target : {"A", "B", "C", "D"}) site.MeasureKnown(target);
  site.script.F(5);
  EXPECT_NE(site.script.Dump().find("B does not fit"), std::string::npos) << site.script.Dump();
  site.script.Do("key 16777216");  // its coordinates may be wrong: the sight stays
  site.script.Do("see \"Targets\" \"4\"");
  site.script.F(5);
  site.script.Answer(11135, GUI::MessageDialogC::MBR_No);
  site.script.F(5);
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  TPI::InstrumentSetupC setup;
  ASSERT_TRUE(setup.Get());
  EXPECT_NEAR(setup.GetStationPosition().GetOrd2(), 1000, 0.001);
  EXPECT_NEAR(setup.GetStationPosition().GetOrd1(), 2000, 0.001);
  for (const char* line :
       {"command 10000", "type \"Point id\" \"W1\"", "f1", "back", "command 600", "row \"B\"", "f3",
        "type \"Easting\" \"980.3\"", "f1", "row \"D\"", "f3", "type \"Easting\" \"1070.3\"", "f1", "back"})
    site.script.Do(line);
  EXPECT_EQ(std::ranges::count(site.script.Infos(), StringC(L"Points measured from FS stay where they are: 1.")), 1)
      << "the station has nothing from B";
  site.script.Finish();
}

// Under each other's id the sights to A and B give no position. Measured again, the right ones take their places.
TEST(Setup, ATargetOfTheResectionCanBeMeasuredAgain) {
  SiteC site;
  site.Command(CMD_RESECTION);
  for (const char* line :
       {"type \"Station id\" \"FS\"", "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\""})
    site.script.Do(line);
  const auto measure = [&site](const std::string& id, const std::string& target) {
    site.script.Do("type \"Point\" \"" + id + '"');
    site.sim("aim " + target);
    site.script.F(1);
  };
  measure("A", "B");
  measure("B", "A");
  measure("C", "C");
  for (const char* id : {"A", "B"}) {
    measure(id, id);
    site.script.Answer(GUI::MessageDialogC::MBR_Yes);
    site.script.Do("see \"Targets\" \"3\"");
  }
  measure("C", "C");  // fits the former one: both count
  site.script.Do("see \"Targets\" \"4\"");
  site.script.F(5);
  EXPECT_NE(site.script.Dump().find("C 0.000 m, A 0.000 m, B 0.000 m, C 0.000 m"), std::string::npos)
      << site.script.Dump();
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  site.script.Finish();
}

// While distances keep coming, Store takes the direction of a prism that is hidden. The next sight has none to replace.
TEST(Setup, ADirectionOfTheResectionStays) {
  SiteC site;
  TPI::MeasConfigC config;
  ASSERT_TRUE(config.Get());
  config.SetEDMMode(TPI::MeasDataC::EM_Tracking);
  ASSERT_TRUE(config.Activate());
  site.Command(CMD_RESECTION);
  for (const char* line : {"type \"Point\" \"A\"", "sim aim A", "sim hide A", "f2", "advance 1", "f1", "sim show A",
                           "advance 2", "type \"Point\" \"A\"", "f1", "see \"Targets\" \"2\"", "back", "back"})
    site.script.Do(line);
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  site.script.Finish();
}

// B and C stand elsewhere than the job says. In front B is corrected, both get other ids, C is typed anew under
// its own, A is deleted while it is chosen, and a wrong scale is corrected.
TEST(Setup, TheResectionFollowsAKnownPoint) {
  SiteC site;
  const auto setScale = [&](const char* typed) {
    for (const char* line : {"main", "menu 2", "menu 9", typed, "f1", "back", "back"}) site.script.Do(line);
  };
  setScale("type \"Factor\" \"0.999\"");
  site.Command(CMD_RESECTION);
  for (const char* line :
       {"type \"Station id\" \"FS\"", "type \"Instrument height\" \"1.6\"", "type \"Reflector height\" \"1.5\"",
        "sim move B 980.3 2070 53.5", "sim move C 960 1950.3 50.5"})
    site.script.Do(line);
  for (const std::string id : {"A", "B", "C"}) {
    site.script.Do("type \"Point\" \"" + id + '"');
    site.sim("aim " + id);
    site.script.F(1);
  }
  for (const char* line :
       {"command 600", "row \"B\"", "f3", "type \"Point id\" \"Spire\"", "type \"Easting\" \"980.3\"", "f1",
        "row \"C\"", "f3", "type \"Point id\" \"Well\"", "f1", "back", "type \"Point\" \"A\"", "command 600",
        "row \"A\"", "f4", "answer 67 4", "row \"Well\"", "f4", "answer 67 4"})
    site.script.Do(line);
  AddPoint(*site.job, L"Well", 960, 1950.3, 49);
  site.script.Back();
  setScale("type \"Factor\" \"1\"");
  site.script.F(5);
  EXPECT_NE(site.script.Dump().find("A 0.000 m, Spire 0.000 m, Well 0.000 m"), std::string::npos) << site.script.Dump();
  site.script.Answer(GUI::MessageDialogC::MBR_Yes);
  auto sights = ODM::DbTPSMeasurementExtentC(*site.job).Select();
  ASSERT_EQ(sights.Count(), 3u);
  EXPECT_TRUE((*sights.begin())->HasLostItsPoint()) << "else it counts as one to the backsight";
  site.script.Finish();
}

TEST(Instrument, TheKeysTurnTheTelescopeTheirWayInBothFaces) {
  SiteC site;
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  ASSERT_TRUE(app->SetController(ControllerFactoryContainerC::Instance()->Create(CTL_JOYSTICK)));
  site.script.Start(std::move(app));
  for (const char* face : {"face 1", "face 2"}) {
    site.sim("turn 20 90");
    site.sim(face);
    for (const int key : {3, 4}) {  // right, up
      site.script.F(key);
      site.script.Advance(2);
    }
    double hz = 0, v = 0;
    ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
    TPI::SensorC::ConvertToFace(1, hz, v);
    EXPECT_NEAR(hz, 30 * ZETA::PI / 200, 1e-9) << face;
    EXPECT_NEAR(v, 80 * ZETA::PI / 200, 1e-9) << face;
  }
  site.script.F(1);
  site.script.Finish();
}

TEST(Instrument, AirAndScaleStartRightAndRefuseTheImpossible) {
  SiteC site;
  const auto open = [&](int number) {
    auto app = std::make_unique<GUI::SingleControllerAppC>();
    ASSERT_TRUE(app->SetController(ControllerFactoryContainerC::Instance()->Create(number)));
    site.script.Start(std::move(app));
  };
  site.script.AnswerAlways(8652, GUI::MessageDialogC::MBR_Ok);  // the value must lie between ...
  TPI::CorrectionsC now;
  for (const char* line : {"main", "menu 2", "menu 8", "type \"Temperature\" \"30\"", "main", "menu 2", "menu 9",
                           "type \"Factor\" \"0.9996\"", "f1", "back", "back", "f1", "back", "back"})
    site.script.Do(line);
  ASSERT_TRUE(now.Get());
  EXPECT_NEAR(now.GetPpmAtmospheric(), 17, 0.5);  // of the tables for 30 degrees and standard pressure
  EXPECT_NEAR(now.GetPpmIndividual(), -400, 0.1);
  for (const char* line :
       {"main", "menu 2", "menu 8", "type \"ppm\" \"25\"", "type \"Temperature\" \"30.0\"", "f1", "back", "back"})
    site.script.Do(line);
  ASSERT_TRUE(now.Get());
  EXPECT_NEAR(now.GetPpmAtmospheric(), 25, 1e-3);  // a typed one stays when the air beside it does
  const double refraction = now.GetRefractionCoefficient();
  for (const bool on : {false, true}) {
    open(CTL_ATMOSPHERE);
    for (const char* line : {"tab 1", "tick \"Correct for refraction\"", "f1"}) site.script.Do(line);
    ASSERT_TRUE(now.Get());
    EXPECT_EQ(now.GetRefractionCoefficient(), on ? refraction : 0);
  }
  struct CaseS {
    int page;
    const char *line, *refused, *accepted;
  };
  for (const CaseS& c : {CaseS{CTL_ATMOSPHERE, "Pressure (mbar)", "0", "1000"},
                         {CTL_ATMOSPHERE, "Temperature", "255", "25.5"},
                         {CTL_SCALE, "Factor", "0", "1"},
                         {CTL_SCALE, "Factor", "-1", "1"}}) {
    open(c.page);
    const size_t told = site.script.Messages().size();
    EXPECT_ANY_THROW(site.script.Do(StrFormatA("type \"%s\" \"%s\"", c.line, c.refused)));
    EXPECT_GT(site.script.Messages().size(), told) << c.line << " " << c.refused;
    site.script.Do(StrFormatA("type \"%s\" \"%s\"", c.line, c.accepted));
    for (const char* line : {"sim tps off", "f1", "sim tps on"}) site.script.Do(line);
  }
}

TEST(Inverse, ComputesAndStaysOpenForTheAppThatAsked) {
  SiteC site;
  site.Command(CMD_INVERSE);
  ASSERT_TRUE(GUI::AppMgntC::Instance()->IsRunning(APP_INVERSE));
  EXPECT_EQ(AppLibrariesC::GetRunning(APP_FIRST, APP_LAST), StringC(L"Inverse")) << "for those who must run alone";
  site.script.Do("type \"From\" \"ST\"");
  site.script.Do("type \"To\" \"A\"");
  site.script.F(1);
  site.script.Do("see \"Distance\" \"50.990 m\"");
  site.script.Do("see \"Azimuth\" \"87.4334 gon\"");
  for (const char* line : {"command 600", "row \"A\"", "f3", "type \"Easting\" \"1040\"", "f1", "back"})
    site.script.Do(line);
  site.script.Do("see \"Distance\" \"41.231 m\"");
  site.script.Do("type \"To\" \"ST\"");
  site.script.Do("see \"Distance\" \"\"");
  for (const char* line : {"file bm.txt point BM", "file bm.txt   position class=15 height=51", "fill bm.txt",
                           "type \"To\" \"BM\"", "f1", "see \"ΔHeight\" \"1.000 m\"", "command 600", "row \"BM\"", "f3",
                           "type \"Height\" \"52\"", "f1", "back", "see \"ΔHeight\" \"2.000 m\""})
    site.script.Do(line);  // a benchmark has no distance
  site.script.Back();
  site.script.Finish();
}

TEST(CodingPage, SixPointsInZigzagGiveThreeLinesOfTwo) {
  SiteC site;
  site.sim("setup ST1");
  std::istringstream codes("code Kerb kind=4\ncode Axis kind=4\ncode Fence kind=4\n");
  ODM::FillJob(*site.job, codes);
  CodingSettingsC::SetOn(true);
  Ptr<TBL::SurveyModelC> model = new TBL::SurveyModelC;
  SkylidDlgHelperC coding(model.p, nullptr, 0, {}, {});
  EXPECT_FALSE(coding.StartAutoSurvey(FM_ZigZag)) << "a row without codes";
  struct SurveyC : GUI::ControllerC, TBL::MeasurementC {
    SurveyC(TBL::SurveyModelC* model, SkylidDlgHelperC& coding) : Coding(coding) {
      SetSurveyModel(model);
      AddDialog(1, coding.CreatePage(SystemStateC::MS_Tps, nullptr, nullptr));
    }
    void OnControllerActivated() override {
      ActivateMeasurement();
      GUI::ControllerC::OnControllerActivated();
    }
    void OnControllerClosed(int result) override { DeactivateMeasurement(result); }
    bool Store() override {
      std::vector<ODM::DbTechnicalPointRefC> stored;
      if (!PrepareStore() || !Coding.Store(*GetMeasResults(), *GetIdGenerator(), stored, Begun)) return false;
      GetMeasResults()->Finish();
      TPI::Sensor()->ResetDistance();
      FinishMeas();
      return true;
    }
    SkylidDlgHelperC& Coding;
    std::vector<ODM::DbFeatureRefC> Begun;
  };
  auto survey = std::make_unique<SurveyC>(model.p, coding);
  SurveyC& running = *survey;
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::move(survey));
  site.script.Start(std::move(app));
  site.script.Do("choose 1 \"Kerb\"");
  site.script.Do("choose 2 \"Axis\"");
  site.script.Do("choose 3 \"Fence\"");
  site.script.Invoke([&] { running.GetDialog(1)->OnChildFocusGot(1); });
  coding.SetPageActive(true);
  ASSERT_TRUE(coding.StartAutoSurvey(FM_ZigZag));
  for (int i = 0; i < 6; ++i) {
    site.sim("prism P " + std::to_string(1010 + i) + " 2010 51 pole=1.5");
    site.sim("aim P");
    site.script.F(1);
  }
  ASSERT_EQ(running.Begun.size(), 3u);
  std::vector<double> lengths;  // first and second point of each line lie 5, 3 and 1 m apart
  for (const auto& line : running.Begun) {
    const auto curve = PtrCast<GMP::PolycurveC>(line->GetGeometry());
    ASSERT_TRUE(curve) << line->GetName().ToUtf8();
    lengths.push_back(std::round(curve->GetLength()));
  }
  EXPECT_EQ(lengths, (std::vector<double>{5, 3, 1}));
  site.script.Back();
  site.script.Finish();
}
