#include "app/AblTest.h"
#include "base/TestPort.h"
#include "gui/AppMgnt.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "link/tests/Peer.h"
#include "measure/Sim.h"
#include "stakeout/ScriptStake.h"

using Net::PeerC;

namespace {
// Two design points, and a prism a little beside the second one. The station is a third point of the list.
class MarkFeedTest : public testing::Test, protected SIM::SiteC {
 protected:
  MarkFeedTest() : SiteC("marks", {"prism P 1030.020 2039.990 51.950", "aim P"}) {
    Design(L"A", 2050, 1000, 50);
    Design(L"B", 2040, 1030, 52);
    s.Start(15021);
    s.Answer(8001, GUI::MessageDialogC::MBR_Ok);  // no device yet
    for (const char* line : {"shf1", "choose 1 \"Serial port\"", "back", "shf1", "see 1 \"Device by name\"",
                             "choose 1 \"Network (TCP/IP)\"", "tick 4"})
      s.Do(line);
    s.Do("type 6 \"" + std::to_string(port) + "\"");
    s.F(1);
  }
  void Design(const wchar_t* id, double n, double e, double h) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(n, e, h);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Control);
    ODM::DbTransactionC writing(job);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    writing.Commit();
  }
  const unsigned port = PLT::FindFreePort();
  std::string Chosen() { return STO::ScriptStakeC(s).Controller().GetStakeModel()->GetStakePtId().ToUtf8(); }
};
}

TEST_F(MarkFeedTest, TheOtherDeviceDrivesTheStakeOut) {
  PeerC peer(s, port);
  EXPECT_EQ(Chosen(), "A");
  EXPECT_EQ(peer.Ask("%R8Q,4,7:"), "%R8E:502,B");
  EXPECT_EQ(peer.Read(), "%R8P,0,7:0");
  EXPECT_EQ(peer.Ask("%R8Q,3,8:"), "%R8P,0,8:27");  // nothing is measured yet
  EXPECT_EQ(peer.Ask("%R8Q,6,9:1"), "%R8P,0,9:0");

  EXPECT_EQ(peer.Ask("%R8Q,1,10:"), "%R8P,0,10:0");
  const std::string event = peer.Read();
  // The design lies 20 mm west, 10 mm north of the prism and 50 mm above it.
  EXPECT_TRUE(
      event.starts_with("%R8E:B,1030.0200,2039.9900,51.9500,1030.0000,2040.0000,52.0000,-0.0200,0.0100,0.0500,,,,,,"
                        "2024:01:02,08:0"))
      << event;
  TPI::MeasConfigC config;
  ASSERT_TRUE(config.Get() && config.SetATRMode(TPI::MeasDataC::AM_Lock) && config.Activate());
  EXPECT_EQ(peer.Ask("%R8Q,1,11:"), "%R8P,0,11:0");
  EXPECT_TRUE(peer.Read().starts_with("%R8E:B,"));
  s.Do("sim hide P");  // the lock is lost
  EXPECT_EQ(peer.Ask("%R8Q,1,11:"), "%R8P,0,11:28");
  EXPECT_EQ(peer.Ask("%R8Q,6,12:"), "%R8P,0,12:31");
  s.Do("sim show P");
  s.Do("sim aim P");
  s.Do("sim tps off");
  EXPECT_EQ(peer.Ask("%R8Q,1,12:"), "%R8P,0,12:26");
  s.Do("sim tps on");
  STO::ScriptStakeC(s).Controller().GetStakeModel()->GetSurveyModel()->SetCodeText(L"OAK,1");
  s.F(2);  // the user measures
  EXPECT_NE(peer.Read().find(",0.0500,OAK 1,,,,,2024:"), std::string::npos);
  for (const char* line :
       {"file codes.txt code ELM", "file codes.txt   attribute Height default=0.5", "fill codes.txt"})
    s.Do(line);
  ABL::SurveyModelC& survey = *STO::ScriptStakeC(s).Controller().GetStakeModel()->GetSurveyModel();
  for (const auto& code : ODM::DbCodeDescriptorExtentC(*job).Select()) survey.SetQuickCode(code);
  s.F(2);
  EXPECT_NE(peer.Read().find(",0.0500,ELM,0.5000,,,,2024:"), std::string::npos);

  // A question on the screen belongs to the user; what the peer wants meanwhile is refused.
  EXPECT_EQ(peer.Ask("%R8Q,3,13:\r\n%R8Q,4,14:"), "%R8P,0,14:3107");
  EXPECT_TRUE(GUI::AppMgntC::Instance()->IsInputBlocked());
  s.Advance(21);  // nobody is there to answer: the peer does not wait for ever
  EXPECT_EQ(peer.Read(), "%R8P,0,13:27");
  peer.Send("%R8Q,3,13:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return GUI::AppMgntC::Instance()->IsInputBlocked(); }, 5));
  s.Answer(5019, GUI::FK2);
  EXPECT_EQ(peer.Read(), "%R8E:502,ST1");
  EXPECT_EQ(peer.Read(), "%R8P,0,13:0");
  EXPECT_EQ(peer.Ask("%R8Q,4,15:"), "%R8E:502,1");  // the stored point is the last of the list
  EXPECT_EQ(peer.Read(), "%R8P,0,15:0");
  EXPECT_EQ(peer.Ask("%R8Q,4,15:"), "%R8E:502,A");
  EXPECT_EQ(peer.Read(), "%R8P,0,15:0");
  EXPECT_EQ(peer.Ask("%R8Q,7,16:"), "%R8P,0,16:3081");

  // A telescope that cannot turn holds nobody up.
  dynamic_cast<STO::TPS::TpsConfigModelC&>(*STO::ScriptStakeC(s).Controller().GetStakeModel()->GetConfigModel())
      .SetEnableAutoPos(STO::Yes);
  s.Do("sim speed 1");
  EXPECT_EQ(peer.Ask("%R8Q,4,17:"), "%R8E:502,B");
  EXPECT_EQ(peer.Read(), "%R8P,0,17:0");
  EXPECT_EQ(peer.Ask("%R8Q,1,18:\r\n%R8Q,2,19:"), "%R8P,0,19:3107");
  s.Do("sim idle");
  EXPECT_EQ(peer.Read(), "%R8P,0,18:0") << "once it has turned";
  EXPECT_TRUE(peer.Read().starts_with("%R8E:B,1030.0200,2039.9900,"));
  for (const char* step : {"%R8Q,5,18:", "%R8Q,4,18:"}) peer.Ask(step), peer.Read();
  for (const char* line : {"sim tilt 1 0", "advance 9"}) s.Do(line);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsInputBlocked()) << "the second turn had to wait";
  for (const char* line : {"sim tilt 0 0", "sim speed 0"}) s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,5,17:"), "%R8E:502,A");
  EXPECT_EQ(peer.Read(), "%R8P,0,17:0");
  s.Do("sim tilt 1 0");
  EXPECT_EQ(peer.Ask("%R8Q,4,18:"), "%R8E:502,B");
  EXPECT_EQ(peer.Read(), "%R8P,0,18:0");
  EXPECT_EQ(peer.Ask("%R8Q,1,19:"), "%R8P,0,19:26");
  EXPECT_EQ(peer.Ask("%R8Q,5,20:"), "%R8E:502,A");
  EXPECT_EQ(peer.Read(), "%R8P,0,20:0");
  s.Do("sim tilt 0 0");

  // The peer goes on with these points, so another job has to wait.
  s.Do("main");
  EXPECT_FALSE(ABL::AppSystemInfoC::Instance()->CanChangeJob(ABL::AppSystemInfoC::JM_MeasJob));
  s.Back();
  s.Answer(0, 3);  // it was levelled anew: the station still holds

  // What fails in another app is told there, whoever measured here last.
  s.Do("sim hide P");
  EXPECT_EQ(peer.Ask("%R8Q,1,21:"), "%R8P,0,21:28");
  s.Do("command 10000");
  s.F(2);
  s.Answer(1454, GUI::MessageDialogC::MBR_Cancel);
  s.Quit();

  s.ShF(1);  // the settings are open
  EXPECT_EQ(peer.Ask("%R8Q,4,17:"), "%R8P,0,17:1");
  s.F(1);
  s.F(4);
  EXPECT_EQ(peer.Read(), "%R8E:502,1");  // the same peer all the time

  for (const char* line : {"command 600", "row \"1\"", "f3", "type \"Point id\" \"Nail\"", "f1", "back"}) s.Do(line);
  EXPECT_EQ(peer.Read(), "%R8E:502,Nail");

  // The points of another design job come over the same link.
  s.Do("main");
  std::istringstream hall("point H1\n  position class=15 north=0 east=0\npoint H2\n  position class=15 height=52.5\n");
  s.Invoke([&] { ODM::FillJob(*ABL::AblTestC::NewJob("hall", ABL::AppSystemInfoC::JM_DataJob), hall); });
  s.Back();
  EXPECT_EQ(peer.Read(), "%R8E:502,H1");
  EXPECT_EQ(peer.Ask("%R8Q,4,22:"), "%R8E:502,H2");
  EXPECT_EQ(peer.Read(), "%R8P,0,22:0");
  for (const char* line : {"sim show P", "sim aim P", "f2"}) s.Do(line);
  EXPECT_TRUE(peer.Read().starts_with("%R8E:H2,1030.0200,2039.9900,51.9500,,,52.5000,,,0.5500,")) << "a benchmark";

  for (const char* line : {"shf1", "tab 0", "tick 4", "f1", "expect title T_HYB_TITLE_NO_LINK"}) s.Do(line);
  s.Quit();
  s.Finish();
}

TEST_F(MarkFeedTest, AHeightStillBeingTypedStaysWithItsPoint) {
  PeerC peer(s, port);
  for (const char* line :
       {"shf1", "tab 4", "tick \"Edit the design height\"", "f1", "type \"Design height\" \"51\"", "key 7"})
    s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,4,1:"), "%R8E:502,B");
  EXPECT_EQ(peer.Read(), "%R8P,0,1:0");
  s.Do("see \"Design height\" \"52.000 m\"");

  s.F(2);
  peer.Read();
  s.Do("type \"Reflector height\" \"0.2\"");
  EXPECT_TRUE(peer.Read().starts_with("%R8E:B,1030.0200,2039.9900,51.7500,")) << "the page shows other differences";
  for (const char* line : {"mask 0 tps 421", "shf1", "tab 1", "tick \"Show a display mask\"",
                           "choose \"Display mask\" \"Page 1\"", "f1", "tab 1", "type 421 \"0.3\"", "key 1"})
    s.Do(line);
  peer.Read();
  EXPECT_TRUE(peer.Ask("%R8Q,3,2:").starts_with("%R8E:B,1030.0200,2039.9900,50.9500,")) << "typed on the user's page";
  s.Answer(5019, GUI::FK1);
  EXPECT_EQ(peer.Read(), "%R8P,0,2:27");
  for (const char* line : {"tab 0", "shf5", "type \"Id of the stored point\" \"Nail\"", "key 9"}) s.Do(line);
  peer.Send("%R8Q,3,3:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return GUI::AppMgntC::Instance()->IsInputBlocked(); }, 5));
  s.Answer(5019, GUI::FK2);
  EXPECT_FALSE(job->FindTechnicalPoint(L"9", SDI::PositionC::CCF_Measured).IsNull());
  s.Quit();
  s.Finish();
}

TEST_F(MarkFeedTest, APointIsStoredInBothFaces) {
  PeerC peer(s, port);
  for (const char* line : {"shf1", "tab 5", "tick \"Measure in two faces\"", "f1", "sim error c=0.05 index=0.03"})
    s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,1,1:"), "%R8P,0,1:0");
  peer.Read();
  EXPECT_TRUE(peer.Ask("%R8Q,3,2:").starts_with("%R8E:A,")) << "the second face";
  ASSERT_TRUE(s.WaitFor([] { return GUI::AppMgntC::Instance()->IsInputBlocked(); }, 5));
  s.Answer(5019, GUI::FK2);
  EXPECT_EQ(peer.Read(), "%R8E:502,B");
  EXPECT_EQ(peer.Read(), "%R8P,0,2:0");
  const auto stored = job->FindTechnicalPoint(L"1", SDI::PositionC::CCF_Measured);
  ASSERT_FALSE(stored.IsNull());
  EXPECT_NEAR(stored->GetPosition().GetOrd2(), 1030.02, 0.001);

  for (const char* line : {"f1", "sim idle"}) s.Do(line);
  peer.Read();
  EXPECT_EQ(peer.Ask("%R8Q,4,3:"), "%R8P,0,3:1") << "the user has the other face still to measure";
  for (const char* line : {"sim speed 1", "f1"}) s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,4,3:"), "%R8P,0,3:1");
  EXPECT_EQ(peer.Ask("%R8Q,3,3:"), "%R8P,0,3:27") << "the user measures the other face";
  EXPECT_EQ(peer.Ask("%R8Q,2,3:"), "%R8P,0,3:29");
  s.Advance(20);
  s.Answer(5019, GUI::FK2);  // his point is complete
  s.Do("sim speed 0");
  peer.Read(), peer.Read();

  // What was measured elsewhere is not stored for the place that the telescope looks at.
  for (const char* line : {"shf1", "tab 5", "tick \"Measure in two faces\"", "f1"}) s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,1,3:"), "%R8P,0,3:0");
  peer.Read();
  s.Do("sim turn 0 100");
  EXPECT_EQ(peer.Ask("%R8Q,3,4:"), "%R8P,0,4:27");
  s.Do("sim aim P");
  TPI::MeasConfigC config;
  ASSERT_TRUE(config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Averaging) && config.Activate());
  peer.Send("%R8Q,1,5:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5));
  s.Advance(1);
  EXPECT_EQ(peer.Read().substr(0, 5), "%R8E:") << "the answer comes with the mean";
  for (int i = 0; i < 9 && peer.Read() != "%R8P,0,5:0"; ++i) {
  }
  peer.Read();
  peer.Send("%R8Q,1,6:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5));
  for (const char* line : {"advance 0.3", "sim hide P", "advance 0.5", "sim show P", "advance 4"}) s.Do(line);
  EXPECT_TRUE(peer.Read().starts_with("%R8E:"));
  EXPECT_EQ(peer.Read(), "%R8P,0,6:28");
  EXPECT_EQ(peer.Read(0.2), "") << "the prism may be elsewhere by now";
  s.Quit();
  s.Finish();
}

TEST_F(MarkFeedTest, APeerThatComesWhileAPointIsMeasuredLeavesItAlone) {
  for (const char* line : {"shf1", "tab 5", "tick \"Measure in two faces\"", "f1"}) s.Do(line);
  {
    PeerC peer(s, port);
    EXPECT_EQ(peer.Ask("%R8Q,1,1:"), "%R8P,0,1:0");
    s.Do("sim speed 1");
    peer.Send("%R8Q,3,2:\r\n");
    const auto& screen = dynamic_cast<TBL::MeasurementC&>(STO::ScriptStakeC(s).Controller());
    ASSERT_TRUE(s.WaitFor([&] { return screen.IsMeasuring(); }, 5));
  }
  PeerC next(s, port);
  EXPECT_EQ(next.Ask("%R8Q,1,1:"), "%R8P,0,1:26");
  s.Advance(30);
  EXPECT_FALSE(GUI::AppMgntC::Instance()->IsInputBlocked()) << "nobody is there to answer a question about it";
  s.Quit();
  s.Finish();
}

TEST_F(MarkFeedTest, AQuestionAboutTheStationHoldsNobodyUp) {
  PeerC peer(s, port);
  s.Do("sim tilt 1 0");
  EXPECT_EQ(peer.Ask("%R8Q,1,0:"), "%R8P,0,0:26");
  s.Do("sim tilt 0 0");
  peer.Send("%R8Q,1,1:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return GUI::AppMgntC::Instance()->IsInputBlocked(); }, 5));
  s.Advance(21);
  EXPECT_EQ(peer.Read(), "%R8P,0,1:26");
  peer.Send("%R8Q,1,2:\r\n");
  ASSERT_TRUE(s.WaitFor([] { return GUI::AppMgntC::Instance()->IsInputBlocked(); }, 5));
  s.Answer(0, 3);
  EXPECT_EQ(peer.Read(), "%R8P,0,2:0");
  s.Quit();
  s.Finish();
}

TEST_F(MarkFeedTest, ThePlaceFollowsATelescopeThatIsTurnedByHand) {
  s.Do("sim caps -0x8");
  PeerC peer(s, port);
  EXPECT_EQ(peer.Ask("%R8Q,1,1:"), "%R8P,0,1:0");
  EXPECT_TRUE(peer.Read().starts_with("%R8E:A,1030.0200,2039.9900,"));
  s.Do("sim turn 0 100");
  EXPECT_TRUE(peer.Read().starts_with("%R8E:A,1000.0000,2050.0")) << "as far to the north";
  STO::ScriptStakeC(s).Controller().GetStakeModel()->Set("DtmUse", int(STO::DTM_Height));
  s.Do("sim aim P");
  peer.Read();
  s.F(2);
  EXPECT_NE(peer.Read().find(",1000.0000,2050.0000,,"), std::string::npos) << "there is no terrain, nor a height";
  s.Quit();
  s.Finish();
}

// Also while the total station is away.
TEST_F(MarkFeedTest, TheChosenPortIsThereTheNextTime) {
  for (const char* line : {"shf1", "tab 0", "choose 1 \"Port of the instrument\"", "choose 3 \"Port 1\"", "f1", "back",
                           "start 15021", "sim tps off", "shf1", "tab 0", "see 3 \"Port 1\"", "back", "back"})
    s.Do(line);
  s.Finish();
}
