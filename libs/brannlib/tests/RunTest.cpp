#include <gtest/gtest.h>

#include "base/Cpi.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/Secret.h"
#include "base/Zeta.h"
#include "brannlib/run/GUIEx_Background.h"
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "brannlib/run/GUIEx_Progress.h"
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "brannlib/run/GUIEx_Util.h"
#include "brannlib/run/UTLEx_AccessCode.h"
#include "brannlib/run/UTLEx_SessionRecord.h"
#include "brannlib/run/UTLEx_Space.h"
#include "gui/AppMgnt.h"
#include "gui/BaseDialog.h"
#include "gui/Script.h"

using namespace GUIEx;

TEST(Run, TextsAndTimes) {
  BSS::TestHostC host;
  EXPECT_EQ(FileSizeToString_IEC(1023, 1), L"1023 bytes");
  EXPECT_EQ(FileSizeToString_IEC(1536, 1), L"1.5 KiB");
  EXPECT_EQ(FileSizeToString_IEC(uint64_t(1) << 30, 0), L"1 GiB");
  const double day = ZETA::CalendarToMjd(2024, 1, 2, 8, 0, 59.996);
  EXPECT_EQ(TimeToIsoString(day), L"2024-01-02T08:00:59.99");
  for (const wchar_t* zone : {L"", L"Z", L"+04:00", L"-0330"})
    EXPECT_NEAR(IsoStringToTime(StringC(L"2024-01-02T08:00:59.99") + zone), day, 1e-6);
  EXPECT_EQ(IsoStringToTime(L"2024-01-02T08:00:59 am"), -1);
  EXPECT_EQ(ParseDate(L"25.12.2020", 0), ParseDate(L"12/25/20", 1));
  for (const wchar_t* bad : {L"", L"x", L"30.2.2020", L"1.13.2020", L"1.1", L"1.1.2020x"})
    EXPECT_EQ(ParseDate(bad, 0), -1) << StringC(bad).ToUtf8();
  EXPECT_NEAR(ParseTime(L"12:15:00 am", 1), 0.25 / 24, 1e-12);
  EXPECT_NEAR(ParseTime(L"1:05:30 pm", 1), (13 * 3600 + 330) / 86400.0, 1e-12);
  EXPECT_EQ(ParseTime(L"24:00:00", 0), -1);
  EXPECT_NEAR(GetLocalTimeOffset(), 1 / 24.0, 1e-9);
}

TEST(Run, ProgressReportsAHundredTimesOrTwo) {
  struct : ProgressI {
    int reports = 0;
    bool aborted = false;
    void UpdateProgress(float) override { ++reports; }
    bool IsAborted() override { return aborted; }
  } progress;
  ProgressManager manager(&progress);
  manager.SetMaximum(1000);
  for (int i = 0; i < 1000; ++i) EXPECT_TRUE(manager.Increment());
  EXPECT_EQ(progress.reports, 125);
  progress.aborted = true;
  EXPECT_FALSE(manager.Add(0));
}

TEST(Run, ATimerIsNeverEarlyAndMayGoInItsHandler) {
  BSS::TestHostC host;
  auto timer = std::make_unique<SleepTimer>();
  const double start = BSS::ClockC::Instance().NowUtc();
  double fired = 0;
  OBS::ObserverC observer([&](int event, int) {
    EXPECT_EQ(event, 1);
    fired = BSS::ClockC::Instance().NowUtc();
    timer.reset();
  });
  observer.Attach(timer->GetSubject());
  timer->Start(10'000);
  host.Run(9'999);
  EXPECT_EQ(fired, 0);
  EXPECT_EQ(timer->GetRemainingSeconds(), 1);
  host.Run(2);
  EXPECT_NEAR((fired - start) * 86400, 10'000, 0.01);
  SleepTimer repeating;
  int count = 0;
  OBS::ObserverC counter([&](int, int) { ++count; });
  counter.Attach(repeating.GetSubject());
  repeating.StartRepeating(60);
  host.Run(601);
  EXPECT_EQ(count, 10);
}

TEST(Run, SecretsStayOnTheirDevice) {
  StringC stored, clear;
  {
    BSS::TestHostC host;
    const StringC secret = L"p\u00e4ss \U0001F600";
    stored = BSS::SecretC::Protect(secret);
    EXPECT_NE(stored, BSS::SecretC::Protect(secret)) << "a fresh nonce each time";
    EXPECT_TRUE(BSS::SecretC::Reveal(stored, clear) && clear == secret);
    StringC damaged = stored;
    damaged.SetAt(20, damaged.GetAt(20) == L'0' ? L'1' : L'0');
    EXPECT_FALSE(BSS::SecretC::Reveal(damaged, clear) || BSS::SecretC::Reveal(L"clear text", clear) ||
                 !clear.IsEmpty());
    EXPECT_TRUE(BSS::SecretC::Protect(L"").IsEmpty() && BSS::SecretC::Reveal(L"", clear));

    UTLEx::AccessCodeC code(15000, 9, L"1234", true);
    EXPECT_TRUE(code.Check(L"1234") && !code.Check(L"") && !code.Check(L"12345") && !code.Check(L"000000"));
    EXPECT_TRUE(!code.Set(L"") && code.Set(L"own") && code.Check(L"own") && !code.Check(L"1234"));
  }
  BSS::TestHostC other;
  EXPECT_FALSE(BSS::SecretC::Reveal(stored, clear));
}

TEST(Run, ACutOffRunIsFoundUntilItIsRestored) {
  GUI::ScriptC script;
  int state = 0;
  const auto make = [&] {
    return UTLEx::SessionRecordC(
        1, 4, [&](CPI::ArchiveC& a) { a.Write(state); }, [&](CPI::ArchiveC& a) { return a.Read(state) && state != 0; });
  };
  auto first = make();
  EXPECT_FALSE(first.Begin());
  state = 5;
  EXPECT_TRUE(first.Save());
  for (int cut = 0; cut < 2; ++cut) {  // the second cut comes while the first is being restored
    auto next = make();
    state = 0;
    EXPECT_TRUE(next.Begin() && next.IsRestoring() && state == 5);
    state = 1;
    EXPECT_TRUE(next.Save());
  }
  auto last = make();
  EXPECT_TRUE(last.Begin());
  last.RestoreDone();
  EXPECT_TRUE(last.End());
  EXPECT_FALSE(make().Begin());
}

TEST(Run, SpaceAndDevices) {
  GUI::ScriptC script;
  BSS::TestHostC& host = script.Host();
  host.SetFreeSpace(CPI::deviceLocalMemory, 1000);
  StringC data;
  CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftUserAscii, data);
  EXPECT_TRUE(UTLEx::CmdCheckFreeSpace(data + L"x", 999, false).Execute());
  EXPECT_FALSE(UTLEx::CmdCheckFreeSpace(data + L"x", 1000, false).Execute());
  script.AnswerAlways(6403, 2);
  script.Invoke([] { EXPECT_FALSE(UTLEx::CmdCheckFreeSpace(L"/media/pulled/x", 1, true).Execute()); });
  EXPECT_EQ(script.Messages().size(), 1u) << "a card that is gone is told";
  QTN::AssertLogC::Clear();
  script.AnswerAlways(6401, 32);
  script.Invoke(
      [] { EXPECT_TRUE(UTLEx::RequestDevice(CPI::deviceLocalMemory) && !UTLEx::RequestDevice(CPI::deviceSDCard)); });
}

TEST(Run, WorkInTheBackgroundEndsOnTheUsersThread) {
  BSS::TestHostC host;
  auto background = std::make_unique<BackgroundC>();
  std::vector<int> results;
  const auto note = [&](int result) {
    EXPECT_TRUE(BSS::EventQueueC::Ui().IsUiThread() && !background->IsRunning());
    results.push_back(result);
  };
  const auto wait = [&] {
    while (background->IsRunning()) host.Run(), std::this_thread::yield();
  };
  const auto untilStopped = [](const std::stop_token& stop) {
    while (!stop.stop_requested()) std::this_thread::yield();
    return 7;
  };
  EXPECT_TRUE(background->Start([](auto) { return BSS::EventQueueC::Ui().IsUiThread() ? 1 : 2; }, note));
  EXPECT_FALSE(background->Start([](auto) { return 3; }, note)) << "one at a time";
  wait();
  background->Start([](auto) -> int { throw std::runtime_error("card"); }, note);
  wait();
  background->Start(untilStopped, note);
  background->Cancel();
  wait();
  background->Start(untilStopped, note, 60);
  host.Run(61);
  wait();
  EXPECT_EQ(results, (std::vector{2, -1, 7, 7}));
  background->Start(untilStopped, note);
  background.reset();
  host.Run();
  EXPECT_EQ(results.size(), 4u) << "nobody waits for it any more";
}

TEST(Run, CallsToOneselfComeLaterOrNever) {
  BSS::TestHostC host;
  struct CommandC : AsyncCommand {
    explicit CommandC(std::vector<int>& calls) : calls(calls) {}
    void OnExecuteAsync(int a, int b) override { calls.push_back(a + b); }
    std::vector<int>& calls;
  };
  std::vector<int> calls;
  CommandC command(calls);
  command.ExecuteAsync(1, 2), command.ExecuteAsync(3, 4);
  std::make_unique<CommandC>(calls)->ExecuteAsync(5, 6);
  EXPECT_TRUE(calls.empty());
  host.Run();
  EXPECT_EQ(calls, (std::vector{3, 7}));
}

TEST(Run, ResourcesAreWrittenIntoTheLog) {
  BSS::TestHostC host;
  host.SetFreeSpace(CPI::deviceLocalMemory, 3 << 20);
  const auto has = [](const char* text) {
    const auto lines = LOG::Tail("BRANN_Lib", 100);
    return std::any_of(lines.begin(), lines.end(),
                       [text](const std::string& line) { return line.find(text) != line.npos; });
  };
  UTLEx::LogFreeSpaceOnDevices("BRANN_Lib");
  EXPECT_TRUE(has("Memory devices:") && has(" 3.0 MiB free in Internal memory"));
  UTLEx::CmdCheckFreeMemory memory("BRANN_Lib");
  EXPECT_TRUE(memory.Execute() && memory.GetAvailable() > 0 && has("# Memory free: "));
  memory.ReportConsumed();
  EXPECT_TRUE(has("Available       : ") && has("Consumed memory : "));
  UTLEx::MemoryProbe probe("Step");
  probe.Start();
  static std::vector<char> used;  // static, or an optimiser leaves it out
  used.assign(64 << 20, 'x');
  EXPECT_GT(probe.Report(), 32 << 20);
  EXPECT_TRUE(has("#MemoryWorkingSet: ") && has("Step consume  "));
  {
    const UTLEx::TraceScope scope("Work");
    const UTLEx::ScopedTimer timer("Work");
    host.Run(1.5);
  }
  EXPECT_TRUE(has("Work end") && has("Work took 1.500 s."));
  EXPECT_FALSE(UTLEx::ShellOpen(L"/none"));
  EXPECT_TRUE(QTN::AssertLogC::Take("File not found"));
}

TEST(Run, APeerAnswersOnlyWhatARuleAllows) {
  GUI::ScriptC script;
  script.Start(std::make_unique<GUI::ApplicationC>());
  MessageAutocloser closer;
  closer.StartWatching();
  closer.AddRule(152, 3), closer.AddRule(1060, 11);
  int answer = -1;
  script.Invoke([&] { answer = GUI::ShowHostMessage(MESSAGE_NoInternet); });
  EXPECT_EQ(answer, 4) << "answered by itself";
  EXPECT_FALSE(closer.HasRaisedMessages());
  for (const int number : {67, 1060}) {
    answer = -1;
    OBS::SubjectC peer;
    OBS::ObserverC onPeer([&](int, int) {
      EXPECT_EQ(closer.PressKeyIfAllowed(GUI::FK4), number == 1060);
      if (number == 67) GUI::AppMgntC::Instance()->GetCurrentDialog()->Close(8);
    });
    onPeer.Attach(peer);
    peer.Post(0);
    script.Invoke([&] { answer = GUI::ShowHostMessage(number); });
    EXPECT_EQ(answer, number == 1060 ? 4 : 8);
  }
  OBS::SubjectC peer;
  OBS::ObserverC onPeer([&](int, int) { EXPECT_TRUE(MessageAutocloser::CloseModalDialogs()); });
  onPeer.Attach(peer);
  peer.Post(0);
  script.Invoke([&] { answer = GUI::ShowMessage(GUI::MessageDialogC::MT_Question, 1, L"Delete?", 2 | 32); });
  EXPECT_EQ(answer, 32) << "cancel, not OK";
}
