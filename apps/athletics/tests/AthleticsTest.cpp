#include <fcntl.h>
#include <gtest/gtest.h>
#include <pty.h>
#include <unistd.h>

#include "ATH_Texts.h"
#include "base/SafeFile.h"
#include "base/Zeta.h"
#include "events/ATH_HzJumps.h"
#include "events/ATH_Pole.h"
#include "events/ATH_Throw.h"
#include "map/ScriptMap.h"
#include "measure/Sim.h"

namespace {
using namespace ATH;
using PointT = GMPEx::Point;

TEST(Athletics, MarksAreCutAndNeverLoseACentimetre) {
  for (int centimetres = 1; centimetres <= 10000; ++centimetres) {
    const double mark = centimetres / 100.0;
    ASSERT_EQ(TruncateMark(TruncateMark(mark, 4), 2), mark);
    ASSERT_EQ(TruncateMark(mark + 0.0099, 2), mark);
  }
  EXPECT_EQ(TruncateMark(-3.219, 2), -3.21);
  EXPECT_EQ(TruncateMark(NO_MARK, 3), NO_MARK);
}

TEST(Athletics, MessagesToTheScoreboard) {
  const double time = ZETA::CalendarToMjd(2024, 5, 1, 12, 34, 56);
  ResultT discus{
      .Athlete = L"123", .Event = EV_Discus, .Mark = 45.67, .Time = time, .Place = {1234.5678, 2345.6789, 0}};
  EXPECT_EQ(GetScoreboardFrame(discus), "\x02 45.67\x03\r\n");
  EXPECT_EQ(GetResultSentence(discus), "$ATH01,1.0,123,1,1,,45.67,1234.5678,2345.6789,2024,05,01,12,34,56,62\r\n");
  const ResultT foul{
      .Athlete = L"77", .Event = EV_LongJump, .IsValid = false, .Time = ZETA::CalendarToMjd(2024, 5, 1, 12, 40, 7)};
  EXPECT_EQ(GetScoreboardFrame(foul), "\x02     x\x03\r\n");
  EXPECT_EQ(GetResultSentence(foul), "$ATH01,1.0,77,5,0,,,,,2024,05,01,12,40,07,76\r\n");
  const ResultT bar{
      .Athlete = L"9", .Event = EV_PoleVault, .Mark = 5.8, .Time = ZETA::CalendarToMjd(2024, 5, 1, 13, 2, 45)};
  EXPECT_EQ(GetResultSentence(bar), "$ATH01,1.0,9,6,1,,5.80,,,2024,05,01,13,02,45,5F\r\n");
}

TEST(Athletics, MarksFromTheMeasuredPlace) {
  GUI::ScriptC script;
  const Ptr<AppConfigModelC> config(new AppConfigModelC);
  HzJumpsModelC jumps(config.Get());
  EXPECT_FALSE(IsMark(jumps.ComputeMark({4, 7, 0})));
  config->HzJump = {true, {0, 0, 0}, {10, 0, 0}};
  EXPECT_DOUBLE_EQ(jumps.ComputeMark({4, 7.36544, 3}), 7.3654);
  EXPECT_DOUBLE_EQ(jumps.ComputeMark({12, -3, 0}), 3);  // beside the end of the line

  ThrowModelC discus(config.Get(), EV_Discus), hammer(config.Get(), EV_Hammer), javelin(config.Get(), EV_Javelin);
  discus.SetCentre({0, 0, 0});
  EXPECT_DOUBLE_EQ(discus.ComputeMark({40, 30, 1}), 48.75);
  EXPECT_FALSE(IsMark(hammer.ComputeMark({40, 30, 1})));
  PointT centre;
  double radius = 0;
  ASSERT_TRUE(discus.ComputeCircle({{1.25, 0, 0.01}, {0, 1.25, 0.02}, {-1.25, 0, 0.03}}, centre, radius));
  EXPECT_NEAR(centre.Distance3DTo({0, 0, 0.02}), 0, 1e-9);
  EXPECT_NEAR(radius, 1.25, 1e-9);
  EXPECT_FALSE(discus.ComputeCircle({{0, 0, 0}, {1, 1e-7, 0}, {2, 0, 0}}, centre, radius));
  // Thrown to the north: the ends lie at 2 m west and east of the middle, the centre 8 m behind the arc.
  ASSERT_TRUE(javelin.ComputeCircle({{98, 200, 0}, {102, 200, 0}}, centre, radius));
  EXPECT_NEAR(centre.Distance2DTo({100, 200 - std::sqrt(60.0), 0}), 0, 1e-9);
  EXPECT_FALSE(javelin.ComputeCircle({{0, 0, 0}, {17, 0, 0}}, centre, radius));
}

TEST(Athletics, HeightOfTheBar) {
  GUI::ScriptC script;
  const Ptr<AppConfigModelC> config(new AppConfigModelC);
  PoleModelC pole(config.Get());
  double deviation = 0;
  EXPECT_FALSE(pole.ComputeGroundPlane({{0, 0, 0}, {5, 5, 0}, {10, 10, 1}}, deviation));
  ASSERT_TRUE(pole.ComputeGroundPlane({{0, 0, 0}, {10, 0, 0.02}, {0, 10, -0.01}}, deviation));
  EXPECT_NEAR(deviation, 0.03, 1e-12);
  EXPECT_NEAR(config->Pole.GetGroundHeight(), 0.01 / 3, 1e-12);
  config->Pole = {true, 1, 0, {0, 5, 1.2}, {4, 5, 1.2}};
  const PointT axis(2, 0, 1.5);
  const double zenith = std::atan(1 / 0.6);
  const auto straight = pole.ComputeCrossBarHeight({axis, 0, zenith});
  ASSERT_TRUE(straight);
  EXPECT_NEAR(straight->Height, 4.5, 1e-5);
  EXPECT_EQ(straight->Offset, 0);
  for (const double offset : {0.1, -0.1}) {  // away from the instrument, whatever its sign
    pole.SetOffset(offset);
    EXPECT_NEAR(pole.ComputeCrossBarHeight({axis, 0, zenith})->Height, 4.56, 1e-5);
  }
  EXPECT_FALSE(pole.ComputeCrossBarHeight({axis, ZETA::PI / 2, zenith}));  // along the bar
  EXPECT_FALSE(pole.ComputeCrossBarHeight({axis, ZETA::PI, zenith}));      // away from it
}

// A scoreboard on port 1. The instrument stands at 1000 east, 2000 north.
class GroundTest : public testing::Test, protected SIM::SiteC {
 protected:
  explicit GroundTest(std::initializer_list<const char*> words = {"prism L1 1010 2010 50", "prism L2 1010 2020 50",
                                                                  "prism Jump 1017.2399 2013 49.9",
                                                                  "prism Far 1050 2040 50"})
      : SiteC("athletics", words) {
    const auto ports = s.Host().Root() / "ports";
    std::filesystem::create_directories(ports);
    char name[200];
    EXPECT_EQ(openpty(&m_board, &m_line, name, nullptr, nullptr), 0);
    fcntl(m_board, F_SETFL, O_NONBLOCK);
    ABL::ApplRemoteInterfaceC::SetInterfacePort(ABL::ApplRemoteInterfaceC::AI_Port1, L"RS232");
    m_port = ports / "RS232";
    m_device = name;
    std::filesystem::create_symlink(m_device, m_port);
  }
  ~GroundTest() override {
    close(m_line);
    close(m_board);
  }
  std::string ReadBoard() {
    std::string text;
    s.WaitFor(
        [&] {
          char data[200];
          const ssize_t count = read(m_board, data, sizeof data);
          if (count > 0) text.append(data, size_t(count));
          return text.ends_with("\n");
        },
        2);
    return text;
  }
  void Open(const char* event) {
    s.Start(ATH_APP_ID);
    s.Do(std::string("choose 1 \"") + event + "\"");
    s.F(1);
  }
  void Measure(const char* prism) {
    sim(std::string("aim ") + prism);
    s.F(2);
    sim.Idle(std::chrono::seconds(20));
  }
  void MeasureSeries(std::initializer_list<const char*> prisms) {
    for (const char* prism : prisms) {
      Measure(prism);
      s.F(3);
    }
  }
  void ExpectInJob(const wchar_t* id, const PointT& place) {
    const auto point = job->FindTechnicalPoint(id, SDI::PositionC::CCF_Measured);
    ASSERT_TRUE(point.IsValid()) << StringC(id).ToUtf8();
    EXPECT_LT(PointT(point->GetPosition()).Distance3DTo(place), 0.002) << StringC(id).ToUtf8();
  }
  int m_board = -1, m_line = -1;
  std::filesystem::path m_port;
  std::string m_device;
};

TEST_F(GroundTest, AJumpFromTheFoulLineToTheRanking) {
  Open("Long jump");
  s.Menu(1);
  MeasureSeries({"L1", "L1"});  // stored twice: no line
  s.Answer(2);
  s.Menu(1);
  MeasureSeries({"L1", "L2"});
  s.Menu(2);
  s.Do("type 1 \"12 A\"");
  Measure("Jump");
  s.Do("see 2 \"7.23 m\"");
  s.ShF(5);  // a look at the results leaves the mark
  s.Do("expect title \"Results by time\"");
  s.F(1);
  s.Do("see 2 \"7.23 m\"");

  std::filesystem::remove(m_port);  // the scoreboard is unplugged
  s.F(3);
  s.Answer(8605, GUI::MessageDialogC::MBR_No);
  s.ShF(5);
  s.F(5);
  s.Do("expect title \"Ranking: long jump\"");
  EXPECT_EQ(s.Dump().find("12 A"), std::string::npos);
  s.F(1);
  s.F(1);
  for (const char* line : {"shf1", "tick \"Write a results log\"", "f1"}) s.Do(line);
  s.F(3);
  s.Answer(8605, GUI::MessageDialogC::MBR_Ok);  // without results it stays, to be sent again
  s.Do("see 2 \"7.23 m\"");
  for (const char* line : {"shf1", "tick \"Write a results log\"", "f1"}) s.Do(line);
  s.F(5);  // a foul that was not sent is no mark either
  s.Answer(8605, GUI::MessageDialogC::MBR_No);
  s.F(3);
  s.Answer(261, 2);
  Measure("Jump");
  s.F(3);
  s.Answer(8605, GUI::MessageDialogC::MBR_Yes);  // kept without sending
  s.ShF(5);
  EXPECT_NE(s.Dump().find("12 A"), std::string::npos);
  s.F(1);
  s.ShF(2);
  s.Do("see hidden 4");  // it is not called sent
  s.Do("type 1 \"12 A\"");
  Measure("Jump");
  std::filesystem::create_symlink(m_device, m_port);
  s.F(3);
  EXPECT_EQ(ReadBoard(), "\x02  7.23\x03\r\n");
  s.Do("type 1 \"12 B\"");
  s.F(5);
  EXPECT_EQ(ReadBoard(), "\x02     x\x03\r\n");
  s.ShF(5);
  EXPECT_NE(s.Dump().find("12 B"), std::string::npos);
  s.F(5);
  EXPECT_NE(s.Dump().find("12 A"), std::string::npos);
  EXPECT_NE(s.Dump().find("7.23"), std::string::npos);
  EXPECT_EQ(s.Dump().find("12 B"), std::string::npos);  // a foul has no place
  s.F(1);
  s.F(1);

  // The jump was another athlete's, and then the red flag is raised.
  s.Do("type 1 \"12 C\"");
  Measure("Jump");
  s.F(3);
  s.ShF(2);
  s.Do("type 1 \"12 D\"");
  s.F(3);
  s.Answer(8606, 4);
  s.ShF(2);
  s.F(5);
  s.Answer(8606, 4);
  s.ShF(5);
  EXPECT_EQ(s.Dump().find("12 C"), std::string::npos);
  s.F(5);
  EXPECT_EQ(s.Dump().find("12 D"), std::string::npos);
  s.Quit();
  s.Finish();
}

TEST_F(GroundTest, EachThrowHasItsOwnCentreAndKeepsIt) {
  const auto getReflectorHeight = [] {
    TPI::MeasConfigC config;
    config.Get();
    return config.GetReflectorHeight();
  };
  s.Invoke([] {
    TPI::MeasConfigC config;
    config.Get();
    config.SetReflectorHeight(1.5F);
    config.Activate();
  });
  Open("Discus");
  s.Menu(1);
  Measure("L1");
  s.F(3);
  s.Tab(1);
  Measure("L2");
  s.F(3);
  ExpectInJob(L"Centre", {1010, 2010, 50});  // the check has a point of its own
  ExpectInJob(L"Rim", {1010, 2020, 50});
  const auto log = BSS::ReadFile(s.Host().Root() / "Local/Data/Athletics.log");
  EXPECT_NE(log.value_or("").find("  Centre Point: \t X = 10"), std::string::npos);
  s.F(4);
  s.Menu(3);
  s.Tab(1);
  s.Tab(0);
  Measure("Far");
  s.Do("see 2 \"48.75 m\"");
  s.Tab(1);
  const GSV::ScriptMapC map(s);
  EXPECT_EQ(map.Find(L"48.75 m").kind, GSV::SceneItemS::Line) << "a label beside the prism has no room";
  const GSV::ViewportS port = map.Map().GetScene().GetViewport(GSV::GSV_Plan);
  EXPECT_LT(std::abs(1050 - port.easting), 400 * port.metresPerPixel) << "beside the picture";
  s.Tab(0);
  s.F(3);
  EXPECT_EQ(ReadBoard(), "\x02 48.75\x03\r\n");
  s.Back();
  s.Back();
  s.Do("choose 1 \"Hammer\"");
  s.F(1);
  EXPECT_THROW(s.Menu(3), GUI::ScriptErrorC);
  s.Quit();
  Open("Discus");  // after a new start
  s.Answer(8603, 4);
  s.Menu(3);
  EXPECT_EQ(getReflectorHeight(), 0);
  s.Do("command 10000");  // a point for somebody else
  EXPECT_EQ(getReflectorHeight(), 1.5F);
  s.Back();
  EXPECT_EQ(getReflectorHeight(), 0);
  s.Quit();
  EXPECT_EQ(getReflectorHeight(), 1.5F);
  s.Finish();
}

TEST_F(GroundTest, TheBarFromTheGroundToTheScoreboard) {
  for (const char* word : {"prism G1 998 2020 50.0", "prism G2 1002 2020 50.0", "prism G3 1000 2025 50.0",
                           "prism U1 998 2020 50.1", "prism U2 1002 2020 50.1", "prism Bar 1000 2020 54.52"})
    sim(word);
  Open("Pole vault");
  s.Menu(1);
  MeasureSeries({"G1", "G2", "G3"});
  s.F(3);
  s.Menu(2);
  MeasureSeries({"U1", "U2"});
  s.Menu(3);
  sim.Idle(std::chrono::seconds(20));
  sim("turn 100 100");  // along the bar
  s.Advance(1);
  s.F(3);
  s.Answer(261, 2);
  sim("aim Bar");
  s.Advance(1);
  s.Do("see 4 \"4.52 m\"");
  s.Tab(1);
  s.Do("shf2");
  EXPECT_EQ(GSV::ScriptMapC(s).Map().GetViewType(), GSV::GSV_Orbital) << "from above uprights are points";
  s.Tab(0);
  const auto log = s.Host().Root() / "Local/Data/Athletics.log";
  std::filesystem::remove(log);
  std::filesystem::create_directory(log);  // it can't be written
  s.F(3);
  EXPECT_EQ(ReadBoard(), "\x02  4.52\x03\r\n");
  s.Answer(8607, 2);
  ExpectInJob(L"1", {1000, 2020, 54.52});
  s.Do("type 1 \"1\"");  // the same athlete once more
  sim("aim U1");
  s.Advance(1);
  s.F(3);
  s.Answer(8607, 2);
  ExpectInJob(L"1", {1000, 2020, 54.52});
  ExpectInJob(L"1_1", {998, 2020, 50.1});
  s.Back();
  s.Menu(3);  // nothing is stored this time
  sim.Idle(std::chrono::seconds(20));
  s.Back();
  s.Answer(8600, 4);
  s.Quit();
  s.Finish();
}
}
