#include <fcntl.h>
#include <gtest/gtest.h>
#include <pty.h>
#include <unistd.h>

#include "job/Filters.h"
#include "measure/Sim.h"
#include "stakeout/ScriptStake.h"

namespace {
// The other device sits at the far end of a port that the user chooses when he sees that it is not connected.
class TeleMarkTest : public testing::Test, protected SIM::SiteC {
 protected:
  TeleMarkTest() : SiteC("remote", {"prism P 1700 2900 51.6", "aim P"}) {
    char name[200];
    EXPECT_EQ(openpty(&m_peer, &m_line, name, nullptr, nullptr), 0);
    fcntl(m_peer, F_SETFL, O_NONBLOCK);
    std::filesystem::create_directories(s.Host().Root() / "ports");
    std::filesystem::create_symlink(name, s.Host().Root() / "ports/COM99");
    s.Start(15015);
    for (const char* line : {"main", "menu 2", "menu 5", "type 4 \"COM99\"", "f1", "back", "back"}) s.Do(line);
    EXPECT_TRUE(s.WaitFor([this] { return !s.Infos().empty(); }, 5));
  }
  ~TeleMarkTest() override {
    close(m_line);
    close(m_peer);
  }
  std::string Read() {
    const auto end = [this] { return m_received.find("\r\n"); };
    s.WaitFor(
        [&] {
          char data[500];
          const ssize_t count = read(m_peer, data, sizeof data);
          if (count > 0) m_received.append(data, size_t(count));
          return end() != std::string::npos;
        },
        5);
    const std::string line = m_received.substr(0, end());
    m_received.erase(0, line.size() + 2);
    return line;
  }
  void Send(const std::string& request) { EXPECT_GT(write(m_peer, (request + "\r\n").data(), request.size() + 2), 0); }
  std::string Ask(const std::string& request) {
    Send(request);
    return Read();
  }
  // The request measures while the settings want distances all the time. False: none is under way.
  bool Track(const std::string& request) {
    s.Invoke([] {
      TPI::MeasConfigC config;
      EXPECT_TRUE(config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Tracking) && config.Activate());
    });
    Send(request);
    return s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5);
  }
  size_t CountStored() {
    ODM::DbPointResRolenameFilterC role("staked");
    ODM::DbPointResultFilterListC filter{&role};
    size_t count = 0;
    for ([[maybe_unused]] const auto& record : ODM::DbPointResultExtentC(*job).Select(&filter)) ++count;
    return count;
  }
  int m_peer = -1, m_line = -1;
  std::string m_received;
};
}

TEST_F(TeleMarkTest, PointAfterPoint) {
  for (int point = 1; point <= 3; ++point) {
    const std::string t = std::to_string(point);
    ASSERT_EQ(Ask("%R9Q,1," + t + ":T" + t + " ,2900.000,1700.000,51.600"), "%R9P,0," + t + ":0");
    const STO::StakeoutModelC& model = *STO::ScriptStakeC(s).Controller().GetStakeModel();
    EXPECT_EQ(model.GetStakePtId().ToUtf8(), "T" + t);
    const std::string answer = Ask("%R9Q,2," + t + ":");
    double hz = 0, v = 0, slope = 0;
    ASSERT_EQ(std::sscanf(answer.c_str(), ("%%R9P,0," + t + ":0,%lf,%lf,%lf,").c_str(), &hz, &v, &slope), 3) << answer;
    EXPECT_NEAR(v, std::numbers::pi / 2, 1e-4);
    EXPECT_NEAR(slope, std::hypot(700, 900), 0.001);
    EXPECT_EQ(CountStored(), size_t(point));
  }
  s.Advance(50000);  // the other device works at night, too
  EXPECT_TRUE(Ask("%R9Q,3,4:").starts_with("%R9P,0,4:0,"));
  EXPECT_TRUE(Ask("%R9Q,4,5:").starts_with("%R9P,0,5:0,"));

  const std::string right = Ask("%R9Q,2,6:");
  s.Do("sim error c=0.05 index=0.03");
  for (const char* line : {"shf1", "tab 4", "tick \"Measure in two faces\"", "f1"}) s.Do(line);
  EXPECT_EQ(Ask("%R9Q,2,6:"), right) << "the mean of both";
  EXPECT_NE(Ask("%R9Q,3,6:"), right);
  EXPECT_EQ(Ask("%R9Q,4,6:"), right);
  s.Do("sim hide P");
  EXPECT_EQ(Ask("%R9Q,2,7:"), "%R9P,0,7:26");
  for (const char* line : {"sim show P", "sim aim P"}) s.Do(line);
  ASSERT_TRUE(Track("%R9Q,2,6:"));
  s.Advance(4);
  EXPECT_EQ(Read(), right) << "also while the settings want distances all the time";
  s.Invoke([] {
    TPI::MeasConfigC config;
    EXPECT_TRUE(config.Get() && config.SetEDMMode(TPI::MeasDataC::EM_Averaging) && config.Activate());
  });
  Send("%R9Q,3,7:");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5));
  s.Advance(1);
  EXPECT_TRUE(Read().starts_with("%R9P,0,7:0,"));
  EXPECT_TRUE(Ask("%R9Q,5,8:").starts_with("%R9P,0,8:")) << "one answer, with the mean";
  ASSERT_TRUE(s.WaitFor([] { return !TPI::Sensor()->IsTrackDistance(); }, 5));
  Send("%R9Q,3,8:");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5));
  for (const char* line : {"advance 0.5", "sim hide P", "advance 0.5", "sim show P", "advance 4"}) s.Do(line);
  EXPECT_EQ(Read(), "%R9P,0,8:26");
  Send("%R9Q,2,9:");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsTrackDistance(); }, 5));
  for (const char* line : {"advance 0.3", "sim hide P", "advance 0.5", "sim show P", "advance 3"}) s.Do(line);
  EXPECT_TRUE(Read().starts_with("%R9P,0,9:0,")) << "it was stored, though somebody walked by";
}

TEST_F(TeleMarkTest, APointThatArrivesKeepsItsNameWhileTheUserTypesOrMeasures) {
  const STO::StakeoutModelC& model = *STO::ScriptStakeC(s).Controller().GetStakeModel();
  ASSERT_EQ(Ask("%R9Q,1,1:T1,2900,1700,51.6"), "%R9P,0,1:0");
  for (const char* line : {"f2", "key 9"}) s.Do(line);
  ASSERT_EQ(Ask("%R9Q,1,2:T2,2900,1701,51.6"), "%R9P,0,2:0");
  for (const char* line : {"see \"Point to stake\" \"T2\"", "see \"East (+), west (-)\" \"1.000 m\""}) s.Do(line);
  s.Do("sim speed 1");
  s.F(1);
  ASSERT_EQ(Ask("%R9Q,1,3:T3,2900,1702,51.6"), "%R9P,0,3:0");
  EXPECT_EQ(Ask("%R9Q,2,4:"), "%R9P,0,4:26");
  EXPECT_EQ(Ask("%R9Q,8,5:"), "%R9P,0,5:29");
  EXPECT_EQ(model.GetStakePtId(), L"T2") << "it is still measured";
  s.Do("sim idle");
  EXPECT_EQ(model.GetStakePtId(), L"T3");
  EXPECT_TRUE(Read().starts_with("%R9E:501,1,"));

  for (const char* line : {"shf1", "tab 4", "tick \"Measure in two faces\"", "f1", "f1", "sim idle"}) s.Do(line);
  ASSERT_EQ(Ask("%R9Q,1,4:T4,2900,1703,51.6"), "%R9P,0,4:0");
  EXPECT_EQ(model.GetStakePtId(), L"T3") << "its other face comes first";
  for (const char* line : {"f1", "sim idle"}) s.Do(line);
  EXPECT_EQ(model.GetStakePtId(), L"T4");

  for (const char* line : {"sim speed 0", "f1", "sim idle"}) s.Do(line);
  Read();
  ASSERT_EQ(Ask("%R9Q,1,5:T5,2900,1704,51.6"), "%R9P,0,5:0");
  EXPECT_TRUE(Ask("%R9Q,3,6:").starts_with("%R9P,0,6:0,"));
  const size_t stored = CountStored();
  for (const char* line : {"f1", "sim idle"}) s.Do(line);
  EXPECT_EQ(CountStored(), stored) << "T5 has only one face yet";

  s.Invoke([&] {
    STO::ScriptStakeC(s).Controller().GetStakeModel()->GetConfigModel()->SetStorePtIDMethod(STO::SPM_DesignId);
  });
  ASSERT_EQ(Ask("%R9Q,1,7:T6,2900,1705,51.6"), "%R9P,0,7:0");
  s.F(2);
  EXPECT_TRUE(Ask("%R9Q,4,8:").starts_with("%R9P,0,8:0,"));
  EXPECT_FALSE(job->FindTechnicalPoint(L"T5", SDI::PositionC::CCF_Measured).IsNull()) << "it was measured for T5";

  ASSERT_EQ(Ask("%R9Q,1,9:T5,2900,1704,51.6"), "%R9P,0,9:0");
  EXPECT_TRUE(Ask("%R9Q,2,10:").starts_with("%R9E:502,")) << "there is a T5";
  EXPECT_EQ(Ask("%R9Q,8,11:"), "%R9P,0,11:29") << "the user may have it stored";
  s.Answer(65, GUI::FK2);
  EXPECT_TRUE(Read().starts_with("%R9E:503,"));
  EXPECT_TRUE(Read().starts_with("%R9P,0,10:0,"));
  s.Do("type \"Point to stake\" \"T7\"");
  EXPECT_TRUE(Ask("%R9Q,2,12:").starts_with("%R9P,0,12:0,")) << "nobody is asked about T5 once more";
  EXPECT_TRUE(job->FindPoint(L"T7").IsValid());
}

TEST_F(TeleMarkTest, TheTelescopeTurnsToEachPointOnce) {
  for (const char* line : {"shf1", "tab 4", "tick \"Turn automatically\"", "f1"}) s.Do(line);
  ASSERT_EQ(Ask("%R9Q,1,1:A,2900,1500,51.6"), "%R9P,0,1:0");
  EXPECT_EQ(Ask("%R9Q,2,2:"), "%R9P,0,2:26") << "nobody stands there yet";
  s.Do("sim aim P");
  for (const char* t : {"3", "4"})
    EXPECT_TRUE(Ask(std::string("%R9Q,2,") + t + ":").starts_with(std::string("%R9P,0,") + t + ":0,"));
  s.Do("sim speed 1");
  for (const char* point : {"%R9Q,1,5:B,2900,1500,51.6", "%R9Q,1,5:C,2900,1700,51.6"}) Ask(point);
  EXPECT_EQ(Ask("%R9Q,2,6:\r\n%R9Q,7,7:"), "%R9P,0,7:3107") << "it still turns";
  s.Do("sim idle");
  EXPECT_TRUE(Read().starts_with("%R9P,0,6:0,"));
  for (const char* point : {"%R9Q,1,8:D,2900,1500,51.6", "%R9Q,1,8:E,2900,1700,51.6"}) Ask(point);
  for (const char* line : {"sim tilt 1 0", "advance 9"}) s.Do(line);
  EXPECT_EQ(Ask("%R9Q,7,9:"), "%R9P,0,9:0,0") << "no box waits for somebody";
}

TEST_F(TeleMarkTest, AHeightStillBeingTypedCountsForAStoreAsWithTheUsersKey) {
  ASSERT_EQ(Ask("%R9Q,1,1:A,2900,1700,51.6"), "%R9P,0,1:0");
  for (const char* line : {"type \"Reflector height\" \"1.5\"", "key 2"}) s.Do(line);
  EXPECT_TRUE(Ask("%R9Q,2,2:").starts_with("%R9P,0,2:0,"));
  s.Do("see \"Cut (-), fill (+)\" \"2.000 m\"");
  for (const char* line : {"mask 0 tps 421", "shf1", "tab 0", "tick \"Show a display mask\"",
                           "choose \"Display mask\" \"Page 1\"", "f1", "tab 1", "type 421 \"0.3\"", "key 1"})
    s.Do(line);
  EXPECT_TRUE(Ask("%R9Q,2,2:").starts_with("%R9P,0,2:0,"));
  for (const char* line : {"tab 0", "see \"Cut (-), fill (+)\" \"1.000 m\"", "type \"Reflector height\" \"1\""})
    s.Do(line);
  s.Do("key .");
  EXPECT_EQ(Ask("%R9Q,2,3:"), "%R9P,0,3:26") << "that is no height, and no box waits for somebody";
}

TEST_F(TeleMarkTest, EachTrackedDistanceIsSentUntilItStops) {
  ASSERT_TRUE(Track("%R9Q,3,0:"));
  s.Do("command 10000");
  EXPECT_EQ(Read(), "%R9P,0,0:26") << "the first one is for the survey that the user has opened";
  s.Back();
  EXPECT_EQ(Ask("%R9Q,5,1:"), "%R9P,0,1:0");
  ASSERT_TRUE(Track("%R9Q,3,1:"));
  s.Advance(3);
  for (int i = 0; i < 3; ++i) EXPECT_TRUE(Read().starts_with("%R9P,0,1:0,"));
  std::string answer = Ask("%R9Q,3,3:");
  while (answer.starts_with("%R9P,0,1:0,")) answer = Read();
  EXPECT_EQ(answer, "%R9P,0,3:26");
  s.Advance(2);
  EXPECT_TRUE(Read().starts_with("%R9P,0,1:0,")) << "the distances are not for a refused request";
  answer = Ask("%R9Q,5,2:");
  while (answer.starts_with("%R9P,0,1:0,")) answer = Read();
  EXPECT_EQ(answer, "%R9P,0,2:0");

  ASSERT_TRUE(Track("%R9Q,3,4:"));
  s.Advance(1);
  answer = Ask("%R9Q,5,5:\r\n%R9Q,4,6:");
  while (answer.starts_with("%R9P,0,4:0,")) answer = Read();
  EXPECT_EQ(answer, "%R9P,0,5:0");
  EXPECT_TRUE(Read().starts_with("%R9P,0,6:0,")) << "it is stored, though the end of the tracking comes later";

  s.Do("sim hide P");
  ASSERT_TRUE(Track("%R9Q,3,7:"));
  s.Advance(3);
  EXPECT_EQ(Read(), "%R9P,0,7:26");
  for (const char* line : {"sim show P", "sim aim P", "advance 2"}) s.Do(line);
  EXPECT_TRUE(Read().starts_with("%R9P,0,7:0,")) << "it goes on trying";
  for (const char* line : {"command 10000", "f2"}) s.Do(line);
  answer = Ask("%R9Q,8,8:");
  while (answer.starts_with("%R9P,0,7:0,")) answer = Read();
  EXPECT_EQ(answer, "%R9P,0,8:29") << "the user needs them in his survey";
  for (const char* line : {"f2", "back", "sim hide P", "command 1"}) s.Do(line);
  s.Answer(1454, GUI::MessageDialogC::MBR_Cancel);  // the user aims meanwhile, and is told
}

TEST_F(TeleMarkTest, AHiddenPrismHoldsNobodyUp) {
  ASSERT_EQ(Ask("%R9Q,1,1:A,2900,1700,51.6"), "%R9P,0,1:0");
  s.Do("sim hide P");
  EXPECT_EQ(Ask("%R9Q,3,2:"), "%R9P,0,2:26");
  s.Do("sim speed 1");
  Send("%R9Q,3,3:");
  ASSERT_TRUE(s.WaitFor([] { return TPI::Sensor()->IsBusy(); }, 5));
  EXPECT_EQ(Ask("%R9Q,8,4:\r\n%R9Q,3,5:"), "%R9P,0,4:0");
  s.Advance(20);
  EXPECT_EQ(Read(), "%R9P,0,5:26");
  s.Do("sim speed 0");
  s.Do("sim show P");
  s.Do("sim aim P");
  EXPECT_TRUE(Ask("%R9Q,3,3:").starts_with("%R9P,0,3:0,"));
  s.Do("sim hide P");
  s.F(2);  // the user's own failure is told
  s.Answer(1454, GUI::MessageDialogC::MBR_Cancel);
}

TEST_F(TeleMarkTest, AQuestionAboutTheStationHoldsNobodyUp) {
  s.Do("sim tilt 1 0");
  EXPECT_EQ(Ask("%R9Q,3,0:"), "%R9P,0,0:26");
  s.Do("sim tilt 0 0");
  EXPECT_TRUE(Ask("%R9Q,3,1:").starts_with("%R9E:502,"));
  s.Advance(21);
  EXPECT_TRUE(Read().starts_with("%R9E:503,"));
  EXPECT_EQ(Read(), "%R9P,0,1:26");
}

TEST_F(TeleMarkTest, WhatItCannotHave) {
  const std::pair<const char*, const char*> cases[] = {
      {"%R9Q,1,1:A,2040,1030", "%R9P,0,1:3080"},
      {"%R9Q,1,2:A,2040,1030,nan", "%R9P,0,2:3080"},
      {"%R9Q,1,2:A,2040,1e300,50", "%R9P,0,2:3080"},
      {"%R9Q,1,3:A23456789012345678,2900,1700,52", "%R9P,0,3:3080"},
      {"%R9Q,1,4:A,2000.05,1000.05,50", "%R9P,0,4:25"},  // the station
      {"%R9Q,4,5:", "%R9P,0,5:27"},
      {"%R9Q,5,6:", "%R9P,0,6:28"},
      {"%R9Q,6,7:1,2,3", "%R9P,0,7:601"},
      {"%R9Q,7,8:", "%R9P,0,8:0,0"},
      {"%R9Q,8,9:", "%R9P,0,9:29"},
      {"%R9Q,9,10:", "%R9P,0,10:3081"},
  };
  ASSERT_EQ(Ask("%R9Q,1,0:OLD,2900,1700,52"), "%R9P,0,0:0");
  for (const auto& [request, answer] : cases) EXPECT_EQ(Ask(request), answer);
  EXPECT_EQ(STO::ScriptStakeC(s).Controller().GetStakeModel()->GetStakePtId(), L"OLD");
}

TEST_F(TeleMarkTest, BoxesAndTheUsersPointsAreReported) {
  ASSERT_EQ(Ask("%R9Q,1,1:A,2900,1705,52"), "%R9P,0,1:0");
  s.F(1);  // 5 m off: stored without a question
  const std::string told = Read();
  EXPECT_EQ(told.substr(0, 13), "%R9E:501,1,0,");
  EXPECT_EQ(CountStored(), 1u);
  for (const char* line : {"command 10005", "type \"Point to stake\" \"ST1\"", "f1"}) s.Do(line);
  s.Answer(5019, GUI::FK1);  // his own stake-out in front asks him
  s.Back();
  for (int i = 0; i < 2; ++i) Read();
  const char* const twoFaces[] = {"shf1", "tab 4", "tick \"Measure in two faces\"", "f1"};
  for (const char* line : twoFaces) s.Do(line);
  for (const char* line : {"sim error c=0.05 index=0.03", "f1", "sim idle", "f1", "sim idle"}) s.Do(line);
  EXPECT_EQ(Read(), told) << "their mean";
  for (const char* line : twoFaces) s.Do(line);
  EXPECT_EQ(Ask("%R9Q,10,2:"), "%R9P,0,2:0");
  EXPECT_EQ(Read().substr(0, 9), "%R9E:502,");
  EXPECT_EQ(Ask("%R9Q,2,3:"), "%R9P,0,3:26");
  EXPECT_EQ(Ask("%R9Q,11,3:"), "%R9P,0,3:3107");  // the user has not closed the first one
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(Read().substr(0, 9), "%R9E:503,");
  s.Do("sim tps off");
  EXPECT_EQ(Ask("%R9Q,3,3:"), "%R9P,0,3:26");
  EXPECT_EQ(Ask("%R9Q,2,3:"), "%R9P,0,3:26");
  s.Do("sim tps on");

  s.Do("sim speed 1");
  ASSERT_GT(write(m_peer, "%R9Q,3,4:\r\n%R9Q,7,5:\r\n%R9Q,8,6:\r\n", 33), 0);
  EXPECT_EQ(Read(), "%R9P,0,5:3107");
  EXPECT_EQ(Read(), "%R9P,0,6:0");  // it takes the place of the distance, which gets no answer
  EXPECT_EQ(Ask("%R9Q,7,7:"), "%R9P,0,7:0,0");
}
