#include <gtest/gtest.h>

#include <fstream>

#include "base/Archive.h"
#include "base/Clock.h"
#include "base/Cpi.h"
#include "base/Log.h"
#include "base/Rsc.h"
#include "base/TestHost.h"
#include "base/Zeta.h"

namespace {
constexpr double NOT_SET = std::numeric_limits<double>::quiet_NaN();
}

TEST(TestHost, NothingIsLeftOfTheTestBefore) {
  int ticks = 0;
  BSS::TimerC timer;
  OBS::ObserverC observer([&](int, int) { ++ticks; });
  observer.Attach(timer.GetSubject());
  std::filesystem::path root;
  {
    BSS::TestHostC host;
    root = host.Root();
    EXPECT_NEAR(BSS::ClockC::Instance().Now(), ZETA::CalendarToMjd(2024, 1, 2, 8), 1e-9);
    timer.Start(600000);
    host.Run(1800);
    EXPECT_EQ(ticks, 3);
    BSS::EventQueueC::Ui().Post([&] { ticks = 100; });
  }
  BSS::TestHostC next;
  next.Run(1800);
  EXPECT_TRUE(ticks == 3 && !timer.IsRunning() && !std::filesystem::exists(root));
}

TEST(Archive, EveryTypeComesBack) {
  BSS::TestHostC host;
  CPI::ConfigSetArchiveC out(15042, 3);
  EXPECT_FALSE(out.Open() || out.Write(1) || out.Store());
  EXPECT_TRUE(out.SetVersionNumber(0) && out.Write(true) && out.Write(std::int16_t(-7)) && out.Write(UINT64_MAX) &&
              out.Write(0.1F) && out.Write(-0.0) && out.Write(NOT_SET) && out.Write(1 / 3.0) &&
              out.Write(L"a\\n\nb \x20AC") && out.Write("\x80") && out.Store());

  CPI::ConfigSetArchiveC in(15042, 3);
  unsigned long version = 9;
  bool b = false;
  std::int16_t s = 0;
  std::uint64_t u = 0;
  double f = 0, zero = 1, nan = 0, third = 0;
  StringC text;
  std::string narrow;
  EXPECT_TRUE(in.Open() && in.GetVersionNumber(&version) && in.Read(b) && in.Read(s) && in.Read(u) && in.Read(f) &&
              in.Read(zero) && in.Read(nan) && in.Read(third) && in.Read(text) && in.Read(narrow) && in.IsAtEnd());
  EXPECT_TRUE(version == 0 && b && s == -7 && u == UINT64_MAX && f == 0.1F && std::signbit(zero) && std::isnan(nan) &&
              third == 1 / 3.0);
  EXPECT_TRUE(text == L"a\\n\nb \x20AC" && narrow == "\x80" && !in.Read(b));
}

TEST(Archive, AWrongTypeChangesNothing) {
  CPI::ArchiveC archive;
  archive.SetVersionNumber(1);
  archive.Write(-1), archive.Write(300), archive.Write(2.5);
  ASSERT_TRUE(archive.Open());
  unsigned positive = 5;
  signed char narrow = 5;
  bool flag = false;
  float single = 5;
  StringC text = L"5";
  EXPECT_FALSE(archive.Read(positive) || archive.Read(text) || archive.Read(flag));
  EXPECT_TRUE(archive.Read(narrow) && narrow == -1);
  EXPECT_FALSE(archive.Read(narrow));
  EXPECT_TRUE(archive.Read(positive) && positive == 300);
  EXPECT_FALSE(archive.Read(single) || archive.Read(positive));
  EXPECT_TRUE(narrow == -1 && single == 5 && text == L"5");
}

TEST(Archive, SetsAreApartAndDamageIsNoRecord) {
  BSS::TestHostC host;
  const auto write = [](CPI::ArchiveC&& archive, int value) {
    return archive.SetVersionNumber(1) && archive.Write(value) && archive.Store();
  };
  const auto read = [](CPI::ArchiveC&& archive) {
    int value = 0;
    return archive.Open() && archive.Read(value) ? value : -1;
  };
  std::vector<int> notices;
  OBS::ObserverC observer([&](int, int value) { notices.push_back(value); });
  observer.Attach(CPI::ConfigSetArchiveC::GetSubject());
  EXPECT_TRUE(write(CPI::ConfigSetArchiveC(1, 1), 10) && write(CPI::SystemArchiveC(1, 1), 20) &&
              write(CPI::TemporaryArchiveC(1, 1), 30));
  EXPECT_TRUE(CPI::ConfigSetArchiveC::SelectSet(L"../Tunnel") && !CPI::ConfigSetArchiveC::SelectSet(L"system"));
  EXPECT_EQ(notices, std::vector{65534});
  EXPECT_EQ(read(CPI::ConfigSetArchiveC(1, 1)), -1);
  EXPECT_TRUE(write(CPI::ConfigSetArchiveC(1, 1), 11) &&
              std::filesystem::exists(host.Root() / "config/.._Tunnel/1-1.txt"));
  EXPECT_TRUE(read(CPI::SystemArchiveC(1, 1)) == 20 && read(CPI::TemporaryArchiveC(1, 1)) == 30);
  EXPECT_TRUE(CPI::ConfigSetArchiveC::SelectSet(L"Default"));
  EXPECT_EQ(read(CPI::ConfigSetArchiveC(1, 1)), 10);
  std::ofstream(host.Root() / "config/Default/1-1.txt") << "v 1\ni 1";
  EXPECT_EQ(read(CPI::ConfigSetArchiveC(1, 1)), -1);
}

TEST(Archive, AFullDeviceKeepsTheOldRecord) {
  BSS::TestHostC host;
  CPI::SystemArchiveC archive(7, 1);
  EXPECT_TRUE(archive.SetVersionNumber(1) && archive.Write(L"old") && archive.Store());
  std::optional<BSS::FullDeviceC> full(10);
  const bool stored =
      archive.SetVersionNumber(1) && archive.Write(L"longer than the room that is left") && archive.Store();
  full.reset();
  StringC text;
  EXPECT_TRUE(!stored && archive.Open() && archive.Read(text) && text == L"old");
}

TEST(Sensor, FoldersAndDevices) {
  BSS::TestHostC host;
  CPI::SensorC& sensor = *CPI::Sensor();
  StringC path, root;
  EXPECT_TRUE(sensor.GetPath(CPI::deviceLocalMemory, CPI::ftRoot, root) &&
              sensor.GetPath(CPI::deviceLocalMemory, CPI::ftPointRelatedDB, path));
  EXPECT_EQ(path, root + L"Jobs/");
  EXPECT_TRUE(std::filesystem::is_directory(path.ToPath()));
  EXPECT_FALSE(sensor.GetPath(CPI::deviceSDCard, CPI::ftRoot, path) || sensor.GetPath(CPI::deviceCard2, 0, path) ||
               sensor.GetPath(1, 10, path));
  host.InsertDevice(CPI::deviceSDCard);
  EXPECT_EQ(sensor.GetPresentDevices(), 13u);
  std::uint64_t bytes = 0;
  EXPECT_TRUE(sensor.GetFreeSpaceOnDevice(8, &bytes) == CPI::RC_OK && bytes > 0);
  host.SetFreeSpace(8, 12);
  EXPECT_TRUE(sensor.GetFreeSpaceOnDevice(8, &bytes) == CPI::RC_OK && bytes == 12);
  host.RemoveDevice(CPI::deviceSDCard);
  EXPECT_EQ(sensor.GetFreeSpaceOnDevice(8, &bytes), CPI::RC_NOT_AVAILABLE);
  EXPECT_FALSE(sensor.DisplayFile(L"/none") || !sensor.DisplayFile(root));
  EXPECT_EQ(host.Opened(), std::vector{root});
}

TEST(Sounds, RepeatUntilStopped) {
  BSS::TestHostC host;
  RSC::PlayNamedSound("Reverse_Beep", 500);
  host.Run(1.2);
  RSC::PlayNamedSound("Reverse_Beep", -1);
  host.Run(5);
  std::vector<StringC> notices;
  RSC::Sinks().notice = [&](const StringC& text) { notices.push_back(text); };
  RSC::Announce(6, "POINT_STORED", L"P1"), RSC::Announce(6, "POINT_STORED", L"");
  EXPECT_TRUE(RSC::VoicePromptManagerC::getInstance()->playSound(RSC::VoicePromptManagerC::VP_PointStored));
  EXPECT_EQ(host.Sounds(), (std::vector<std::string>{"Reverse_Beep", "Reverse_Beep", "Reverse_Beep", "POINT_STORED",
                                                     "POINT_STORED", "VP_PointStored"}));
  EXPECT_EQ(notices, std::vector<StringC>{L"P1"});
}

TEST(SystemVariables, TestThenEnvironmentThenFile) {
  BSS::TestHostC host;
  std::filesystem::create_directories(host.Root() / "config");
  std::ofstream(host.Root() / "config/variables.txt") << "WPX_DEVELOPER=\nPATH=file\nJobCourier_INET_PORT=81\r\n";
  StringC value = L"x";
  EXPECT_TRUE(UTL::GetSystemVariable("WPX_DEVELOPER", &value) && value.IsEmpty());
  EXPECT_TRUE(UTL::GetSystemVariable("JobCourier_INET_PORT", &value) && value == L"81");
  EXPECT_TRUE(UTL::GetSystemVariable("PATH", &value) && value != L"file");
  const StringC mine = L"mine";
  UTL::SetSystemVariable("PATH", &mine);
  EXPECT_TRUE(UTL::GetSystemVariable("PATH", &value) && value == mine);
  EXPECT_FALSE(UTL::GetSystemVariable("JobCourier"));
}

TEST(Log, LinesLevelsAndLineFeeds) {
  BSS::TestHostC host;
  LOG::ChannelC& log = LOG::ChannelC::Get("Watch/Post");
  log.Write(LOG::Info, "Point %s stored\n", L"H\xF6he");
  log.Write(LOG::Error, "%d", "no number");
  LOG::SetMinLevel("Watch/Post", LOG::Warning);
  log.Write(LOG::Info, "quiet");
  EXPECT_EQ(LOG::Tail("Watch/Post"), (std::vector<std::string>{"2024-01-02 08:00:00.000 3 Point H\xC3\xB6he stored",
                                                               "2024-01-02 08:00:00.000 6 %d"}));
  LOG::TraceLine(1, "Rod", 12, "%.1f", 2);
  EXPECT_EQ(LOG::Tail("Trace", 1).front(), "2024-01-02 08:00:00.000 1 Rod:12 2.0");
  EXPECT_TRUE(QTN::AssertLogC::Entries().empty());
}
