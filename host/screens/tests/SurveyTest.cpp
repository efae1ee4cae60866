#include <gtest/gtest.h>

#include "app/Helpers.h"
#include "app/HostNumbers.h"
#include "app/Points.h"
#include "app/Registry.h"
#include "app/SystemState.h"
#include "gui/AppMgnt.h"
#include "gui/Config.h"
#include "gui/TabbedDialog.h"
#include "job/Features.h"
#include "job/JobText.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "screens/SurveyPages.h"

using namespace ABL;

namespace {
struct SiteC : SIM::SiteC {
  SiteC() : SIM::SiteC("site", {"prism P1 1010 2010 51.0 pole=1.5", "prism P2 1020 2010 51.0 pole=1.5"}) {}
};
}

TEST(Survey, StoresWhatIsMeasuredAndAddsItToTheOpenLine) {
  SiteC site;
  QuickFeatureC quick;
  quick.SetLineCode(L"Kerb");
  quick.Store();
  const auto line = LinesAreasManagerC::Instance()->BeginQuickLine();
  site.s.Start(10000);
  site.s.Do("type \"Reflector height\" \"1.5\"");
  site.sim("aim P1");
  site.s.F(1);
  site.sim("aim P2");
  site.s.F(1);
  PointListIteratorC points(site.job, DMPointFilterSettingC());
  DMPointFilterSettingC measured;
  measured.SetClassMask(SDI::PositionC::CCF_Measured);
  points.SetFilter(measured);
  ASSERT_EQ(points.GetItemCount(), 2);
  const auto& position = points.GetPointRef()->GetPosition();
  EXPECT_NEAR(position.GetOrd2(), 1010, 0.002);
  EXPECT_NEAR(position.GetOrd1(), 2010, 0.002);
  EXPECT_NEAR(position.GetOrd3(), 51, 0.002);
  EXPECT_FALSE(line->GetGeometry().IsNull());
  EXPECT_TRUE(dynamic_cast<GUI::ModelHandlerC*>(GUI::AppMgntC::Instance()->GetApp(CMD_SURVEY))->GetModel());
  site.s.Quit();
  site.s.Finish();
}

// Two measurements that agree within the limits of the mean are no correction.
TEST(Survey, TellsWhatWasFoundFromAPointThatIsMeasuredAgain) {
  constexpr int add = GUI::FK2, overwrite = GUI::FK4;
  for (const auto& [off, answer, isCorrected] : {std::tuple(0.03, add, false), std::tuple(0.03, overwrite, false),
                                                 std::tuple(1.0, add, true), std::tuple(1.0, overwrite, true)}) {
    SCOPED_TRACE(StrFormatA("%.2f m off, answer %d", off, answer));
    SiteC site;
    std::istringstream text(
        "point P1\n  position class=35 north=2010 east=1010 height=51\n"
        "point H\n  position class=20 north=2010 east=1015 height=51\n"
        "application Beside kind=3 type=10162\n  results\n    _Aux_Point=@P1\n    _Bearing=0.0\n    _HorizDist=5.0\n"
        "  role HiddenPoint point=H section=0\n"
        "setup P1 method=1 height=1.6\n"
        "point W\n  position class=35 north=2030 east=1012 height=50\n    tps hz=1 v=1.5 slope=20 height=1.5 "
        "setup=P1\n");
    ODM::FillJob(*site.job, text);
    site.sim(StrFormatA("prism P1 %.2f 2010 51 pole=1.5", 1010 + off));
    site.sim("aim P1");
    site.s.Start(10000);
    for (const char* line : {"type \"Reflector height\" \"1.5\"", "type \"Point id\" \"P1\""}) site.s.Do(line);
    site.s.F(1);
    site.s.Answer(65, answer);
    const StringC stay =
        L"\nHidden points found from P1 stay where they are: 1.\nPoints measured from P1 stay where they are: 1.";
    EXPECT_EQ(site.s.Infos().back().str().ends_with(stay.str()), isCorrected) << site.s.Infos().back().ToUtf8();
    if (isCorrected && answer == add)
      for (const auto& one : site.job->FindPoint(L"P1")->GetTechnicalPoints().Select())
        EXPECT_TRUE(one->GetCoordinateClass() != SDI::PositionC::CC_Measured || !DBCommonFunctionsC::IsUsedBySetup(one))
            << "the wrong one can be deleted";
    site.s.Quit();
    site.s.Finish();
  }
}

TEST(Survey, KeepsTheChosenCodeWhenTheJobGetsAnotherStation) {
  SiteC site;
  for (const char* line : {"job space off", "file job.txt code A kind=3", "file job.txt code B kind=3", "fill job.txt"})
    site.s.Do(line);
  site.s.Start(10000);
  for (const char* line : {"open \"Code\"", "row \"B\"", "back", "see \"Code\" \"None\"", "choose \"Code\" \"A\"",
                           "sim setup ST2", "see \"Code\" \"A\""})
    site.s.Do(line);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, TakesValuesOfACodeAsTheUserTypesThem) {
  SiteC site;
  for (const char* line :
       {"file job.txt code Tree kind=3", "file job.txt   attribute Height default=0.5", "fill job.txt",
        "mask 0 tps 230 227 127 128", "file Local/Codes/newer.txt code Tree",
        "file Local/Codes/newer.txt   attribute Kind", "file Local/Codes/newer.txt   attribute Height default=0.5"})
    site.s.Do(line);
  site.s.Start(10000);
  site.s.Tab(1);
  for (const char* line :
       {"choose \"Code\" \"Tree\"", "type \"Height\" \"12345,678\"", "see \"Height\" \"12345.678\"", "main", "menu 1",
        "menu 7", "f1", "back", "back", "see 127 \"\"", "see 128 \"12345.678\"", "type \"Height\" \"\"",
        "see \"Height\" \"\"", "type \"Height\" \"tall\"", "expect info \"Enter a value for Height.\""})
    site.s.Do(line);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, TakesItsCodeFromTheJobInUse) {
  SiteC site;
  for (const char* line :
       {"file a.txt code Tree kind=3", "file a.txt   attribute Height default=0.5", "file a.txt   attribute Kind",
        "file b.txt code Tree kind=3", "file b.txt   attribute Kind", "file b.txt   attribute Height default=0.5",
        "file b.txt code Lamp kind=3", "fill a.txt", "job new second", "fill b.txt", "job new third",
        "job use meas site", "mask 0 tps 227 127 128"})
    site.s.Do(line);
  site.s.Start(10000);
  site.s.Tab(1);
  for (const char* line : {"choose \"Code\" \"Tree\"", "type 127 \"12\"", "type 128 \"oak\"", "job use meas third",
                           "see \"Code\" \"None\"", "job use meas second", "see 127 \"oak\"", "see 128 \"12\"",
                           "choose \"Code\" \"Lamp\"", "choose \"Code\" \"Tree\"", "type 127 \"oak\"",
                           "type 128 \"12\"", "job use meas site", "see \"Height\" \"12\"", "see \"Kind\" \"oak\""})
    site.s.Do(line);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, ProposesTheNextIdOfTheJobInUse) {
  SiteC site;
  for (const char* line : {"job new second", "job use meas site", "sim aim P1"}) site.s.Do(line);
  site.s.Start(10000);
  for (const char* line :
       {"type \"Point id\" \" 100 \"", "f1", "job use meas second", "see \"Point id\" \"1\"", "f1",
        "see \"Point id\" \"2\"", "job use meas site", "see \"Point id\" \"101\"", "type \"Point id\" \"T<7>\"",
        "expect info \"<> cannot be used here.\"", "job use meas second", "see \"Point id\" \"T7\""})
    site.s.Do(line);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, ShowsTheJobInUseOnItsMap) {
  SiteC site;
  for (const char* line : {"job new second", "file b.txt point B", "file b.txt   position class=35 north=1 east=7",
                           "fill b.txt", "job use meas site"})
    site.s.Do(line);
  site.s.Start(10000);
  site.s.Tab(dynamic_cast<const GUI::TabbedDialogC*>(GUI::Screen().dialog)->GetPageCount());
  for (const char* line : {"map tap ST1", "main", "job use meas second", "back"}) site.s.Do(line);
  site.s.Answer(GUI::FK4);
  site.s.Do("map tap B");
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, AsksBeforeAKnownPointsIdStandsForAnotherPlace) {
  SiteC site;
  for (const char* line :
       {"file job.txt point FAR", "file job.txt   position class=15 north=2083 east=1010 height=51",
        "file job.txt point FREE", "file job.txt   position class=20 north=2000 east=1000 height=50",
        "file job.txt point HERE", "file job.txt   position class=15 north=2010 east=1010 height=51",
        "file job.txt point BM", "file job.txt   position class=15 height=51", "fill job.txt", "sim aim P1"})
    site.s.Do(line);
  const auto isMeasured = [&](const wchar_t* id) {
    return site.job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured).IsValid();
  };
  site.s.Start(10000);
  for (const char* line : {"type \"Reflector height\" \"1.5\"", "type \"Point id\" \"HERE\"", "f1",
                           "type \"Point id\" \"BM\"", "f1", "type \"Point id\" \"FAR\"", "f1"})
    site.s.Do(line);
  EXPECT_TRUE(isMeasured(L"HERE") && isMeasured(L"BM"));
  EXPECT_NE(site.s.Dump().find("73.000 m"), std::string::npos) << site.s.Dump();
  site.s.Answer(7367, GUI::MessageDialogC::MBR_No);
  EXPECT_FALSE(isMeasured(L"FAR"));
  site.s.F(3);
  site.s.Answer(7367, GUI::MessageDialogC::MBR_Yes);
  EXPECT_TRUE(isMeasured(L"FAR"));
  // Measured once more and overwritten, it is still the known point that shows.
  site.s.Do("type \"Point id\" \"FAR\"");
  site.s.F(1);
  site.s.Answer(65, GUI::FK4);
  site.s.Answer(7367, GUI::MessageDialogC::MBR_No);
  site.s.Do("type \"Point id\" \"FREE\"");
  site.s.F(1);
  site.s.Answer(7367, GUI::MessageDialogC::MBR_No);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, TellsWhatTheReceiverLacks) {
  SiteC site;
  site.s.Start(10000);
  site.s.ShF(2);
  site.s.Do("expect info \"The job has no coordinate system.\"");
  site.s.F(1);
  site.s.Do("expect info \"The receiver has no position yet.\"");
  for (const char* line : {"advance 2", "f1", "sim link off", "advance 2", "f1",
                           "expect info \"The receiver has no position yet.\"", "expect key f1 \"Stop\""})
    site.s.Do(line);
  for (const char* line :
       {"expect key shf3 \"Disconnect\"", "shf3", "expect key shf3 \"Connect\"", "sim link on", "advance 2",
        "see \"3D quality (code only)\" \"2.449 m\"", "shf3", "advance 2", "see \"3D quality (fixed)\" \"0.019 m\""})
    site.s.Do(line);
  site.s.Back();
  site.s.Answer(1650, 8);
  site.s.Quit();
  site.s.Finish();
}

TEST(Survey, AsksBeforeItGivesUpAPointThatTheReceiverOccupies) {
  SiteC site;
  const char* escape = "key 16777216";  // twice is once too often
  for (const char* line : {"crs grid", "system gnss", "rover 1010 2010 49.7"}) site.sim(line);
  site.s.Start(10000);
  for (const char* line :
       {"advance 2", "f1", "advance 3", "f1", "back", "answer 1650 4", "expect info \"Point 1 stored.\"", "f1",
        "advance 3", escape, escape, "expect key f1 \"Stop\"", "back", "answer 1650 8", "see \"Point id\" \"2\"", "f1"})
    site.s.Do(line);
  // The list goes alone. Above the question the pole is carried on.
  for (const char* line : {"advance 3", "open \"Code\"", "quit", "quit", "sim rover 1030 2010 49.7", "advance 60",
                           "answer 1650 4", "command 600", "see row \"2\" \"1010.000\"", "back"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, GoesOnWithTheChosenIdAndCodeWhenTheInstrumentChanges) {
  SiteC site;
  for (const char* line :
       {"file codes.txt code Tree kind=3", "file codes.txt   attribute Girth", "fill codes.txt", "start 10000",
        "type \"Point id\" \"T7\"", "choose \"Code\" \"Tree\"", "shf2", "see \"Point id\" \"T7\"",
        "see \"Code\" \"Tree\"", "quit",
        // Also when the total station has to ask first whether it still stands there.
        "job new other", "fill codes.txt", "start 10000", "type \"Point id\" \"T8\"", "choose \"Code\" \"Tree\"",
        "shf2", "answer 0 3", "see \"Point id\" \"T8\"", "see \"Code\" \"Tree\"", "quit",
        // The tripod was knocked: the next survey goes on with the satellites.
        "sim system gnss", "start 10000", "sim tilt 5 0", "shf2", "answer 0 2", "start 10000",
        "see \"Antenna height\" \"2.000 m\"", "quit", "sim tilt 0 0", "sim system tps",
        // The receiver is switched on while the survey is open.
        "sim link off", "start 10000", "answer 0 3", "expect key shf2 \"\"", "sim link on", "expect key shf2 \"GNSS\"",
        "quit",
        // The total station is packed away, or its battery changed.
        "sim tps off", "start 10000", "see \"Antenna height\" \"2.000 m\"", "quit", "sim tps on", "start 10000",
        "expect key shf2 \"GNSS\"", "quit",
        // It stood in for the receiver, until the user set it up.
        "sim system gnss", "sim link off", "start 10000", "quit", "command 783", "back", "sim link on", "start 10000",
        "expect key shf2 \"GNSS\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, SaysThatTheLinkHasBrokenAndLeavesNoLaserOn) {
  SiteC site;
  for (const char* line : {"start 10000", "command 31", "sim speed 1", "f1", "advance 0.5", "sim tps off", "advance 1"})
    site.s.Do(line);
  EXPECT_EQ(site.s.Messages().back().text, StringC(L"No total station is connected."));
  for (const char* line : {"answer 0 2", "quit", "sim tps on"}) site.s.Do(line);
  EXPECT_FALSE(TPI::Sensor()->IsLaserPointerOn());
  site.s.Finish();
}

TEST(Survey, DropsTheFormerDistanceWhenTheNextOneBegins) {
  SiteC site;
  for (const char* line :
       {"start 10000", "sim aim P1", "f2", "see \"Slope distance\" \"14.171 m\"", "sim speed 1", "f2",
        "see \"Slope distance\" \"\"", "advance 3", "see \"Slope distance\" \"14.171 m\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, GoesOnAfterABatteryThatWasEmptyDuringADistance) {
  SiteC site;
  for (const char* line : {"start 10000", "sim speed 1", "sim aim P1", "f1", "advance 0.5", "sim cut", "answer 0 2",
                           "sim aim P1", "f1", "advance 0.5", "sim tps off", "sim cut", "answer 0 2", "sim tps on",
                           "sim aim P1", "f1", "advance 2", "expect info \"Point 1 stored.\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, SaysWhyItRefusesASetting) {
  SiteC site;
  for (const char* line :
       {"start 10000", "sim caps -0x1000", "choose \"Distance mode\" \"Precise\"",
        "expect info \"This total station cannot do that.\"", "choose \"Reflector\" \"Reflectorless\"", "shf1",
        "choose \"Aiming\" \"Lock\"", "expect info \"Reflector: Reflectorless\"", "sim tps off",
        "choose \"Aiming\" \"Lock\"", "expect info \"No total station is connected.\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, AimsAsBeforeAfterAPointThatWasTooFarForIt) {
  SiteC site;
  for (const char* line :
       {"start 10000", "tab 2", "choose \"Distance mode\" \"Long range\"", "see \"Aiming\" \"By hand\"", "quit",
        "start 10000", "tab 2", "choose \"Distance mode\" \"Standard\"", "see \"Aiming\" \"Automatic\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, AsksForTheStationOnceAfterTheInstrumentWasLevelledAnew) {
  SiteC site;
  for (const char* line :
       {"start 10000", "sim aim P1", "sim tilt 5 0", "f1", "answer 0 2", "sim tilt 0 0", "f1", "answer 0 3",
        "see \"Point id\" \"2\"", "f1", "see \"Point id\" \"3\"",
        // In the middle of a sight.
        "sim speed 1", "f1", "sim tilt 5 0", "advance 2", "answer 352 2", "sim tilt 0 0", "f1", "answer 0 3",
        "advance 2", "see \"Point id\" \"4\"",
        // While distances keep coming.
        "choose \"Distance mode\" \"Tracking\"", "f2", "advance 2", "sim tilt 5 0", "advance 2", "sim tilt 0 0",
        "advance 2", "f1", "answer 0 3", "see \"Point id\" \"5\"", "f1", "see \"Point id\" \"6\"", "quit",
        // Before the survey is opened.
        "sim tilt 5 0", "start 10000", "answer 0 2", "sim tilt 0 0", "start 10000", "answer 0 3", "quit",
        // The next morning.
        "advance 50000", "start 10000", "answer 0 3", "quit", "start 10000", "see \"Point id\" \"6\"",
        // And the one after, in a survey that stayed open.
        "choose \"Distance mode\" \"Standard\"", "advance 50000", "f1", "answer 0 3", "advance 2",
        "see \"Point id\" \"7\"", "f1", "advance 2", "see \"Point id\" \"8\"", "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(Survey, KeepsTheStationWhenNobodySaysWhetherItHoldsInAnotherJob) {
  SiteC site;
  const char* escape = "key 16777216";
  for (const char* line :
       {"job new other", "job use meas site", "sim setup ST1", "main", "menu 1", "menu 2", "row \"other\"", "f1",
        escape, "menu 10000", "answer 0 3", "sim aim P1", "f1", "see \"Point id\" \"2\"", "quit", "back"})
    site.s.Do(line);
  EXPECT_EQ(TBL::STP::SetupHelperC::GetStationId(), StringC(L"ST1"));
  site.s.Finish();
}

TEST(Survey, AsksInEachJobWhetherItGoesOnWithoutAStation) {
  SiteC site;
  for (const char* line : {"job new other",
                           "job use meas site",
                           "start 10000",
                           "main",
                           "menu 1",
                           "menu 2",
                           "row \"other\"",
                           "f1",
                           "answer 11150 8",
                           "back",
                           "answer 0 3",
                           "main",
                           "back",  // it is said for this job
                           "main",
                           "menu 1",
                           "menu 2",
                           "row \"site\"",
                           "f1",
                           "back",
                           "answer 0 3",
                           "quit"})
    site.s.Do(line);
  site.s.Finish();
}

TEST(DisplayMasks, ShowTheLinesTheUserChose) {
  SiteC site;
  int notices = 0;
  OBS::ObserverC observer([&](int event, int) { notices += event == 4000; });
  observer.Attach(SystemStateC::Instance()->GetSubject());
  EXPECT_EQ(DisplayMaskSettingsC::GetName(2, SystemStateC::MS_Tps), StringC());
  GUI::ConfigC::Instance()->SetCoordinateOrder(1);
  const auto lines = DisplayMaskSettingsC::GetLines(0, SystemStateC::MS_Tps);
  const auto northing = std::find(lines.begin(), lines.end(), int(LINE_NORTHING));
  EXPECT_EQ(std::find(lines.begin(), lines.end(), int(LINE_EASTING)), northing + 1) << "in the user's order";
  site.s.Do("mask 2 tps 230 489 490");
  EXPECT_EQ(notices, 1);
  const StringC name = DisplayMaskSettingsC::GetName(2, SystemStateC::MS_Tps);
  EXPECT_EQ(DisplayMaskSettingsC::Find(name, SystemStateC::MS_Tps), 2);
  DisplayMaskSettingsC::Store(2, SystemStateC::MS_Tps, L"Rod", DisplayMaskSettingsC::GetLines(2, SystemStateC::MS_Tps));
  EXPECT_EQ(DisplayMaskSettingsC::Find(name, SystemStateC::MS_Tps), 2) << "settings have its former name";
  EXPECT_FALSE(DisplayMaskSettingsC::IsDefined(2, SystemStateC::MS_Gps));
  Ptr<TBL::SurveyModelC> model = new TBL::SurveyModelC;
  DisplayMaskDialogC page(2, model.p, SystemStateC::MS_Tps);
  ASSERT_TRUE(page.GetPointIdCtrl());
  EXPECT_TRUE(page.GetCtrl(LINE_V));
  EXPECT_FALSE(page.GetCtrl(LINE_CODE));
}
