#include <poll.h>
#include <pty.h>
#include <unistd.h>

#include <fstream>

#include "PLF_Texts.h"
#include "base/Clock.h"
#include "base/Log.h"
#include "base/TestPort.h"
#include "base/Zeta.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "job/Filters.h"
#include "link/tests/Peer.h"
#include "measure/MeasResults.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "records/PLF_Records.h"
#include "requests/PLF_PointImport.h"
#include "stream/PLF_Condition.h"
#include "stream/PLF_LinkDelay.h"

using namespace PLF;

namespace {
class LiveFeedTest : public testing::Test, protected SIM::SiteC {
 protected:
  LiveFeedTest() : SiteC("stream", {"prism P 1030 2040 52", "aim P"}) {}
  const unsigned port = PLT::FindFreePort();
  const std::string enterPort = "type 5 \"" + std::to_string(port) + "\"";
  void Open(std::initializer_list<std::string> lines) {
    s.Start(15040);
    s.ShF(1);
    for (const std::string& line : lines) s.Do(line);
    s.F(1);
  }
  static std::vector<std::string> Lines(const std::filesystem::path& path) {
    std::ifstream file(path);
    std::vector<std::string> lines;
    for (std::string line; std::getline(file, line);) lines.push_back(line);
    return lines;
  }
  std::filesystem::path Find(const char* name) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(s.Host().Root()))
      if (entry.path().filename() == name) return entry.path();
    return {};
  }
};

StreamPointS SamplePoint() {
  StreamPointS point;
  point.id = L"ABCDEFGHIJ";
  point.data.SetHzAngle(1.25);
  point.data.SetVAngle(1.5);
  point.data.SetSlopeDist(50.0016);
  point.data.SetValidFlags(7);
  point.data.SetTimeStampMs(4711);
  point.position = SDI::PositionC::InGrid(463000.0004, -12.3456, 52);
  point.time = ZETA::CalendarToMjd(2024, 1, 2, 13, 5, 7.5);
  return point;
}
}

TEST(Records, FormatsAsTheyAreDescribed) {
  GUI::ScriptC s;
  StreamPointS point = SamplePoint();
  const std::pair<int, const char*> cases[] = {
      {1, "%R8P,0,0:0,1.250000000000,1.500000000000,0.0,0.000000000000,0.000000000000,0.0,50.0016,4711\r\n"},
      {13, "%R8P,0,0:0,1.250000000000,1.500000000000,0.0,4711,0.000000000000,0.000000000000,0.0,0,0\r\n"},
      {5, "ABCDEFGHIJ,463000.000,-12.346,52.000,02.01.2024,13:05:07.50\r\n"},
      {12, "ABCDEFGHIJ,-12.346,463000.000,52.000,02.01.2024,13:05:07.50,4711\r\n"},
      {20,
       "ABCDEFGHIJ,463000.000,-12.346,52.000,1.250000000000,1.500000000000,50.0016,1,0,02.01.2024,"
       "13:05:07.50000000,4711\r\n"},
      {23, "$PTNL,PJK,120507.50,02.01.2024,+463000.000,N,-12.346,E,15,50,1.0,GHT+52.000,M*"},
      {18, "$PSIMSSB,120507.50,ABCDEFGHIJ,A,,C,H,M,-12.346,463000.000,52.000,"},
      {7, "$GPGGA,120507.50,,,,,,,,,,,,,*7C\r\n"},  // the job has no coordinate system
      {4, "*110001+000000ABCDEFGHIJ 81..00-0000000000012346 82..00+0000000463000000 83..00+0000000000052000 87..1"},
      {2, ""},  // 463000.000 m has nine digits, the word eight
  };
  EXPECT_EQ(WriteOs(point, true), "$OS,ABCDEFGHIJ,-12.346,463000.000,52.000,02.01.2024,13:05:07.50\r\n");
  for (const auto& [format, expected] : cases) {
    const std::string record = FormatRecord(format, point, 10001);
    EXPECT_EQ(record.substr(0, std::strlen(expected)), expected) << format;
    EXPECT_EQ(record.empty(), format == 2) << format;
  }
  EXPECT_EQ(FormatTime(60311 + 59.9966 / 86400, 3) + FormatTime(60311 + 59.9966 / 86400, 2), "00:00:59.99700:00:59.99");
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  GUI::ConfigC::Instance()->SetTimeFormat(1);
  point.position.SetCoordinates({304.8, 0, 3.048});
  EXPECT_EQ(FormatRecord(5, point, 1), "ABCDEFGHIJ,1000.000,0.000,10.000,02.01.2024,13:05:07.50pm\r\n");
  GUI::ConfigC::Instance()->SetDistanceUnit(2);  // feet and inches
  EXPECT_EQ(FormatRecord(6, point, 1), "ABCDEFGHIJ,0.000,1000.000,10.000,02.01.2024,13:05:07.50pm\r\n");
  GUI::ConfigC::Instance()->SetDistanceUnit(1);
  GUI::ConfigC::Instance()->SetAngleUnit(4);  // which no word can have: this record has no angles
  EXPECT_NE(FormatRecord(4, point, 1).find(" 82..01+0000000001000000 "), std::string::npos) << "the same feet";
  EXPECT_EQ(FormatRecord(8, point, 1).substr(0, 52), "$GPGGA,120507.50,304.800,N,0.000,E,4,10,1.0,3.048,M,");
}

TEST(Records, OtherProgramsFindThePlace) {
  GUI::ScriptC s;
  auto system = std::make_shared<CVT::CoordSystemDefC>();
  system->kind = CVT::CoordSystemDefC::CST_Classic;
  system->projection = {L"", 1, {500000, 0, std::numbers::pi / 20, 0, 0, 0.9996}};  // the meridian of 9 degrees
  CVT::SetActiveDefinition(system);
  StreamPointS point = SamplePoint();
  constexpr double meridianTo45 = 4984944.378;
  point.position.SetCoordinates({meridianTo45 * 0.9996, 500000, 52});
  // Axes of 3 and 1 m, the long one 30 degrees east of north
  SDI::QualityC quality;
  quality.SetCovariance({7, 2 * std::sqrt(3.0), 0, 3, 0, 4}, 7);
  point.position.SetQuality(quality);
  const std::string record = FormatRecord(22, point, 1);
  CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>());
  double latitude = 0, longitude = 0;
  ASSERT_EQ(std::sscanf(record.c_str(), "$GPGGA,120507.50,%lf,N,%lf,E,4,10,1.0,52.000,M,", &latitude, &longitude), 2)
      << record;
  EXPECT_NEAR(std::fmod(latitude + 40, 100), 40, 1e-5);  // 4500.0 or 4459.99999
  EXPECT_NEAR(longitude, 900, 1e-5);
  EXPECT_NE(record.find("$GPGST,120507.50,3.7417,3.0000,1.0000,30.0000,2.6458,1.7321,2.0000*"), std::string::npos)
      << record;
}

TEST(Condition, CountsFromTheLastRecord) {
  GUI::ScriptC s;
  PLFConfigModelC config;
  struct StepS {
    uint32_t ms;
    double east, height;
    bool isDue;
  };
  const std::map<int, std::vector<StepS>> cases = {
      {SC_Time,
       {{1000, 0, 0, false}, {1150, 0, 0, false}, {1151, 0, 0, true}, {1250, 0, 0, false}, {1351, 0, 0, true}}},
      {SC_Distance, {{0, 0, 0, false}, {1, 0.9, 5, false}, {2, 1.1, 0, true}, {3, 2, 0, false}, {4, 2.1, 0, true}}},
      {SC_Height, {{0, 0, 0, false}, {1, 9, 0.4, false}, {2, 0, 0.6, true}, {3, 0, 0.2, false}}},
      {SC_DistanceOrHeight, {{0, 0, 0, false}, {1, 0.2, 0.6, true}, {2, 1.3, 0.6, true}}},
      {SC_Stationary,
       {{0, 0, 0, false},
        {3001, 0.1, 0, true},
        {9000, 0.1, 0, false},
        {9100, 5, 0, false},
        {12000, 5.5, 0, false},
        {12101, 5, 0, true}}},
      {SC_StoredPoint, {{0, 0, 0, false}, {99999, 99, 9, false}}}};
  for (const auto& [kind, steps] : cases) {
    config.Condition = kind;
    StreamConditionC condition(config);
    for (const StepS& step : steps) {
      const GMP::Point3DC here(step.east, 0, step.height);
      EXPECT_EQ(condition.IsDue(step.ms, here), step.isDue) << kind << " at " << step.ms;
      if (step.isDue) condition.OnSent(step.ms, here);
    }
  }
}

TEST_F(LiveFeedTest, TrackingFillsAFileUntilTheCardIsFull) {
  Open({"tick 1", "type 8 \"3\"", "tab 1", "choose 1 \"File\"", "type 18 \"walk.txt\""});
  s.Back();
  s.Start(15040);  // it begins by itself
  s.Advance(3);
  s.Do("sim path P 10 1040 2040 52");
  s.Advance(5);
  const auto path = Find("walk.log");
  ASSERT_FALSE(path.empty()) << s.Dump();
  const auto records = Lines(path);
  ASSERT_GT(records.size(), 20u);
  EXPECT_EQ(records.front().substr(0, 27), "1,2040.000,1030.000,52.000,");
  {
    const BSS::FullDeviceC full(std::filesystem::file_size(path) + 10);
    s.Advance(2);
    s.Answer(GUI::MessageDialogC::MBR_Ok);
  }
  s.Advance(2);
  EXPECT_EQ(Lines(path), records);                        // nothing of the one that found no room
  std::ofstream(path, std::ios::app) << "1,2040.000,10";  // and then the battery was empty
  s.F(4);
  s.Advance(2);
  const auto all = Lines(path);
  EXPECT_GT(all.size(), records.size() + 1);
  for (const std::string& line : all) EXPECT_EQ(std::ranges::count(line, ','), 5) << line;
}

// With a new battery the instrument's clock begins anew, as it does after 49 days.
TEST_F(LiveFeedTest, SingleDistancesGoOnWithANewBattery) {
  Open({"tab 1", "choose 1 \"File\""});
  s.F(4);
  s.Answer(8056, GUI::MessageDialogC::MBR_Ok);
  s.F(1);
  s.Advance(60);
  BSS::ClockC& clock = BSS::ClockC::Instance();
  clock.SetManual(clock.NowUtc(), 2.0 / 24);  // summer time begins
  s.F(1);
  s.Do("see \"Last record\" \"09:01:00.00\"");
  s.Advance(4'294'957);
  s.F(1);
  s.Answer(0, GUI::FK4);  // the station holds
  s.Do("see \"Records sent\" \"2\"");
  s.Do("see \"Last record\" \"02:03:37.00\"");
  s.Advance(4'295'067.3);  // this time it was on for longer than before
  s.F(1);
  s.Answer(0, GUI::FK4);
  s.Do("see \"Last record\" \"19:08:04.30\"");
}

// The records are dated by when the instrument measured, not by when that arrived.
TEST_F(LiveFeedTest, ARadioLinkIsMeasuredFirst) {
  s.Do("sim radio 80");
  Open({"type 8 \"5\"", "tab 1", "choose 1 \"File\"", "choose 2 \"Id, N, E, height, time, instrument time\"",
        "type 18 \"RADIO.LOG\""});
  s.ShF(4);
  EXPECT_EQ(s.Infos().back(), Text(I_PLF_NEEDS_TRACKING));
  s.Back();
  s.Do("command 10000");
  s.Do("choose \"Distance mode\" \"Tracking\"");
  s.F(1);
  s.Back();
  s.Start(15040);
  s.ShF(4);
  EXPECT_EQ(s.Infos().back(), Text(I_PLF_START_DISTANCES));
  s.F(2);
  s.Advance(1);
  s.Do("see \"Link\" \"Rhythm of the radio link: 3 of 10\"");
  s.Advance(5);
  EXPECT_NE(s.Infos().back().str().find(L"5 answers, delay 80 ms, deviation 0 ms"), std::wstring::npos) << s.Dump();
  EXPECT_TRUE(Lines(Find("RADIO.LOG")).empty());
  ODM::DbGenericResultAccessorC statistics;
  ODM::DbVariantC delay;
  ASSERT_TRUE(statistics.AttachResults(job->FindApplication(L"ApplLiveFeed", 15040), false));
  ASSERT_TRUE(statistics.ReadValue("_AvgTimeSyncDiff", delay));
  EXPECT_EQ(delay.GetLong(), 80);
  s.F(4);
  s.Advance(2);
  const auto records = Lines(Find("RADIO.LOG"));
  ASSERT_GT(records.size(), 5u);
  int hour = 0, minute = 0;
  double second = 0, stamp = 0;
  const std::string time = records.back().substr(records.back().find(':') - 2);
  ASSERT_EQ(std::sscanf(time.c_str(), "%d:%d:%lf,%lf", &hour, &minute, &second, &stamp), 4) << time;
  const BSS::ClockC& clock = BSS::ClockC::Instance();
  const double now = std::fmod(clock.Now(), 1) * 86400, ago = (clock.TickMs() - stamp) / 1000;
  EXPECT_NEAR(now - ago, hour * 3600 + minute * 60 + second, 0.011);
}

TEST(LinkDelay, ComesFromTheRhythmAndTheAnswers) {
  LinkDelayC delay;
  for (const int interval : {100, 100, 100, 100, 100, 100, 100, 100, 100, 400}) delay.AddInterval(interval);
  ASSERT_TRUE(delay.HasRhythm());
  EXPECT_EQ(delay.GetPause(), 25);
  const auto makeEven = [](int interval) {
    LinkDelayC link;
    for (int i = 0; i < LinkDelayC::INTERVALS; ++i) link.AddInterval(interval);
    return link;
  };
  LinkDelayC link = makeEven(120);
  for (const auto& [ms, counts] : std::map<int, bool>{{30, false}, {31, true}, {119, true}, {120, false}})
    EXPECT_EQ(link.AddDelay(ms), counts) << ms;
  EXPECT_EQ(link.GetMean(), 75);
  EXPECT_EQ(link.GetDeviation(), 44);
  link = makeEven(240);
  for (int i = 0; i < 5; ++i) EXPECT_FALSE(link.AddDelay(5));
  EXPECT_EQ(link.GetPause(), 50);
  for (int i = 0; i < 10; ++i) EXPECT_FALSE(link.AddDelay(5));
  EXPECT_EQ(link.GetPause(), 40);
  EXPECT_TRUE(link.AddDelay(5));  // a quick link must come to an end, too
}

TEST_F(LiveFeedTest, StoredPointsAndRequestsOverTheNetwork) {
  Open({"choose 2 \"With each stored point\"", "tab 1", "choose 1 \"Network (TCP/IP)\"", enterPort});
  Net::PeerC peer(s, port);
  EXPECT_EQ(peer.Ask("%R8Q,5,1:"), "%R8P,0,1:53");
  peer.Send("%R8Q,4,2:\r\n");
  ASSERT_TRUE(s.WaitFor([this] { return !s.Messages().empty(); }, 5));  // single distances
  s.Advance(21);                                                        // nobody is there to answer
  EXPECT_EQ(peer.Read(), "%R8P,0,2:0");
  s.Do("key X");  // the user types meanwhile
  EXPECT_EQ(peer.Ask("%R8Q,9,3: OAK7 "), "%R8P,0,3:0");
  EXPECT_EQ(peer.Ask("%R8Q,3,4:"), "%R8P,0,4:27");
  EXPECT_EQ(peer.Ask("%R8Q,1,5:"), "%R8P,0,5:0");
  for (const char* line : {"tab 1", "type \"Reflector height\" \"1\"", "key 2"}) s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,3,6:").substr(0, 30), "OAK7,2040.000,1030.000,50.000,");
  EXPECT_EQ(peer.Read(), "%R8P,0,6:0");
  ASSERT_TRUE(job->FindPoint(L"OAK7").IsValid());

  EXPECT_EQ(peer.Ask("%R8Q,6,7:1"), "%R8P,0,7:0");
  for (const char* wrong : {"0,1.2", "1,2040,1030", "0,1.2,nan", "x"})
    EXPECT_EQ(peer.Ask("%R8Q,7,8:" + std::string(wrong)), "%R8P,0,8:3080");
  EXPECT_EQ(peer.Ask("%R8Q,7,9:1,2000,1050,51.6"), "%R8P,0,9:0");  // 50 m to the east
  double hz = 0, v = 0;
  ASSERT_TRUE(TPI::Sensor()->GetAngles(hz, v));
  EXPECT_NEAR(TPI::SensorC::HzToAzimuth(hz), std::numbers::pi / 2, 1e-4);
  s.Do("sim fail 25");  // no box on an empty site: the peer hears it
  EXPECT_EQ(peer.Ask("%R8Q,7,9:0,1.2,1.5"), "%R8P,0,9:41");
  s.Do("sim tps off");
  EXPECT_EQ(peer.Ask("%R8Q,1,9:"), "%R8P,0,9:26");
  EXPECT_EQ(peer.Ask("%R8Q,6,9:1"), "%R8P,0,9:31");
  s.Do("sim tps on");
  EXPECT_EQ(peer.Ask("%R8Q,8,10:12a"), "%R8P,0,10:54");
  EXPECT_EQ(peer.Ask("%R8Q,8,11:1234567890123\r\n%R8Q,5,12:"), "%R8P,0,12:3107");  // the first one is under way by then
  s.Advance(0.2);
  long long received = 0, answered = 0;
  ASSERT_EQ(std::sscanf(peer.Read().c_str(), "%%R8P,0,11:0,1234567890123,%lld,%lld", &received, &answered), 2);
  EXPECT_EQ(answered - received, 100) << "the time of the last distance";
  EXPECT_EQ(peer.Ask("%R8Q,10,12:A,1,1,2,3"), "%R8P,0,12:3081");  // nobody has allowed it
  EXPECT_EQ(peer.Ask("%R8Q,17,13:"), "%R8P,0,13:1");
  EXPECT_EQ(peer.Ask("%R8Q,12,14:"), "%R8P,0,14:3081");
  EXPECT_EQ(peer.Ask("%R8Q,5,15:"), "%R8P,0,15:0");
  s.Do("sim aim P");
  s.Advance(50000);  // it measures day and night, and nobody is there to say that the station holds
  EXPECT_EQ(peer.Ask("%R8Q,1,16:"), "%R8P,0,16:0");
}

TEST_F(LiveFeedTest, ARequestForADistanceTakesTheNextOneThatComes) {
  s.Do("command 10000");
  s.Do("choose \"Distance mode\" \"Tracking\"");
  s.Back();
  Open({"tab 1", "choose 1 \"Network (TCP/IP)\"", enterPort});
  s.F(2);
  s.Advance(1);
  Net::PeerC peer(s, port);
  EXPECT_EQ(peer.Ask("%R8Q,1,1:\r\n%R8Q,5,2:"), "%R8P,0,2:3107");  // the first one is under way by then
  s.F(1);                                                          // the user stores the last distance
  s.Advance(1);
  EXPECT_EQ(peer.Read(), "%R8P,0,1:0");
  sim("hide P");
  EXPECT_EQ(peer.Ask("%R8Q,1,3:\r\n%R8Q,5,4:"), "%R8P,0,4:3107");
  s.Advance(5);
  EXPECT_EQ(peer.Read(), "%R8P,0,3:28");
  sim("show P");
  s.Advance(1);
  EXPECT_EQ(peer.Ask("%R8Q,1,4:\r\n%R8Q,5,5:"), "%R8P,0,5:3107");
  s.Do("command 10000");  // the next distance is that survey's
  EXPECT_EQ(peer.Read(), "%R8P,0,4:28");
  s.Back();
  s.Do("command 600");  // the user looks at the points
  EXPECT_EQ(peer.Ask("%R8Q,2,5:"), "%R8P,0,5:0");
  s.Back();
  sim("speed 1");
  s.F(1);  // the user's point keeps its name, and is stored
  EXPECT_EQ(peer.Ask("%R8Q,9,5:OAK"), "%R8P,0,5:55");
  EXPECT_EQ(peer.Ask("%R8Q,1,6:"), "%R8P,0,6:26");
  EXPECT_EQ(peer.Ask("%R8Q,7,7:0,1.2,1.5"), "%R8P,0,7:40");
  EXPECT_EQ(peer.Ask("%R8Q,2,8:"), "%R8P,0,8:1");
  s.Advance(5);
  s.Do("expect info \"Point 2 stored.\"");
  for (const char* line : {"command 10000", "choose \"Distance mode\" \"Averaging\"", "back"}) s.Do(line);
  EXPECT_EQ(peer.Ask("%R8Q,1,9:\r\n%R8Q,5,10:"), "%R8P,0,10:3107");
  s.Advance(0.5);
  EXPECT_EQ(peer.Ask("%R8Q,5,11:"), "%R8P,0,11:3107") << "two distances of three";
  s.Advance(0.5);
  EXPECT_EQ(peer.Read(), "%R8P,0,9:0");
}

// The stream takes the port; the device's own line for a stored point still goes out.
TEST_F(LiveFeedTest, SerialOutputLosesNoStoredPoint) {
  int peer = -1, line = -1;
  char name[200], data[500];
  ASSERT_EQ(openpty(&peer, &line, name, nullptr, nullptr), 0);
  std::filesystem::create_directories(s.Host().Root() / "ports");
  std::filesystem::create_symlink(name, s.Host().Root() / "ports/COM1");
  TBL::RlxOutputS output;
  output.on = true;
  output.port = 4;
  output.words = {11, 81};
  ASSERT_TRUE(output.Store());
  s.Start(15040);
  s.F(1);  // nothing is plugged in at that port
  s.Do("expect info \"Point 1 is stored, but it did not go out over the serial line.\"");
  output.port = 1;
  ASSERT_TRUE(output.Store());
  const auto storeOne = [&] {
    s.F(1);
    pollfd arrival{peer, POLLIN, 0};
    const ssize_t count = poll(&arrival, 1, 5000) > 0 ? read(peer, data, sizeof data) : 0;
    return std::string(data, size_t(std::max<ssize_t>(count, 0)));
  };
  EXPECT_EQ(storeOne(), "11....+00000002 81..16+10300000 \r\n");  // by the device
  s.F(4);
  s.Answer(8056, GUI::MessageDialogC::MBR_Ok);
  ASSERT_TRUE(s.WaitFor([this] { return s.Dump().find("= Connected") != std::string::npos; }, 5)) << s.Dump();
  EXPECT_EQ(storeOne(), "11....+00000003 81..16+10300000 \r\n");  // by the stream
  s.Do("type \"Point id\" \"FENCE10001\"");                       // 8 characters have no room for it
  EXPECT_EQ(storeOne(), "*11....+000000FENCE10001 81..16+0000000010300000 \r\n");
  for (const char* above : {"command 10000", "f1",
                            "expect info \"Point FENCE10002 is stored, but it did not go out over the serial line.\""})
    s.Do(above);
  close(line);
  close(peer);
}

TEST_F(LiveFeedTest, ImportedPointsNeverReplaceMeasuredOnes) {
  PointImportC import;
  const auto store = [&import](const char* text, bool withReplace) {
    std::vector<PointImportC::PointS> points;
    if (const auto point = PointImportC::Parse(text, withReplace)) points.push_back(*point);
    return !points.empty() && import.Store(points) ? points.front().id.ToUtf8() : "";
  };
  EXPECT_EQ(store("ABCDEFGHIJKL,1,100,200,300", false), "ABCDEFGHIJKL");
  EXPECT_TRUE(LOG::Tail("Feedline", 1).at(0).ends_with("Point ABCDEFGHIJKL stored."));
  EXPECT_EQ(store("ABCDEFGHIJKL,1,100,200,300", false), "ABCDEFGHIJ(1)");
  EXPECT_EQ(store("ABCDEFGHIJKL,1,0,101,201,0", true), "ABCDEFGHIJKL");
  const auto point = job->FindTechnicalPoint(L"ABCDEFGHIJKL", SDI::PositionC::CCF_All);
  EXPECT_EQ(point->GetPosition().GetOrd1(), 101);
  EXPECT_EQ(point->GetPosition().GetNumOfDimensions(), 2);
  EXPECT_EQ(store("ST1,1,1,101,201,301", true), "ST1(1)");  // the station stays
  TPI::MeasDataC sight;
  sight.SetValidFlags(TPI::MeasDataC::V_HzAngle);
  TBL::STP::StationSetupC setup;
  setup.station = point;
  setup.azimuth = 0;
  setup.sight = sight;
  EXPECT_TRUE(setup.Apply() && TBL::STP::SetupHelperC::IsStationOfJob());
  store("ABCDEFGHIJKL,1,0,150,201,0", true);
  EXPECT_FALSE(TBL::STP::SetupHelperC::IsStationOfJob()) << "a survey asks";
  store("ABCDEFGHIJKL,1,0,101,201,0", true);
  EXPECT_TRUE(TBL::STP::SetupHelperC::IsStationOfJob());
  for (const char* wrong :
       {"A,1,1,2", "A,1,1,2,inf", "A,1,1e300,2,3", ",1,1,2,3", "A,1,1,2,3x", "A2345678901234567,1,1,2,3"})
    EXPECT_EQ(store(wrong, false), "") << wrong;
}

TEST_F(LiveFeedTest, ManyPointsAtOnceAreOneStepForTheJob) {
  Open({"tick 9", "tab 1", "choose 1 \"Network (TCP/IP)\"", enterPort});
  Net::PeerC peer(s, port);
  std::string requests;
  for (int i = 0; i < 250; ++i) requests += "%R8Q,11," + std::to_string(i) + ":SAME,0,1,100,200,300\r\n";
  peer.Send(requests + "%R8Q,10,998:A,1,1,2\r\n%R8Q,5,999:\r\n");
  EXPECT_EQ(peer.Read(), "%R8P,0,0:0,SAME");
  for (int i = 1; i < 250; ++i)
    EXPECT_EQ(peer.Read(), "%R8P,0," + std::to_string(i) + ":0,SAME(" + std::to_string(i) + ")");
  EXPECT_EQ(peer.Read(), "%R8P,0,998:3080");
  EXPECT_EQ(peer.Read(), "%R8P,0,999:53");
  EXPECT_TRUE(job->FindPoint(L"SAME(249)").IsValid());
}
