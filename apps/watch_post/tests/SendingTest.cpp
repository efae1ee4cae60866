#include <fstream>

#include "base/Archive.h"
#include "base/Cloud.h"
#include "base/HostTexts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/tests/TlsServer.h"
#include "cloud/WPX_Outbox.h"
#include "cloud/WPX_QrCode.h"
#include "gui/Application.h"
#include "gui/Message.h"
#include "model/WPX_AppModel.h"
#include "report/WPX_Sending.h"
#include "results/WPX_ActivityLog.h"
#include "schedule/WPX_TransferTimes.h"
#include "tests/Slope.h"

namespace {
namespace fs = std::filesystem;
constexpr double REAL_SECONDS = 20;

std::string Read(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

StringC Write(const fs::path& folder, const wchar_t* name, const char* content) {
  fs::create_directories(folder);
  const StringC path = IO::Path::Combine(StringC::FromPath(folder), name);
  std::ofstream(path.ToPath()) << content;
  return path;
}

// ---- The outbox

struct ReceiverS {
  std::atomic<int> Answer = UR_Delivered;
  std::mutex Mutex;
  std::vector<std::string> Got;
};

class TestService : public CloudService {
 public:
  explicit TestService(ReceiverS& receiver) : m_receiver(receiver) {}
  const char* GetId() const override { return SERVICE_Mail; }
  bool IsReady() const override { return true; }
  std::function<int(std::stop_token)> Prepare(const Upload& upload) override {
    const auto subject = upload.Metadata.find("Subject");
    const std::string what = IO::Path::GetFileName(upload.File).ToUtf8() + "|" +
                             (subject == upload.Metadata.end() ? "" : subject->second.ToUtf8()) + "|";
    return [this, what, file = upload.File](const std::stop_token&) {
      const int answer = what.starts_with("bad") ? 413 : int(m_receiver.Answer);
      const std::lock_guard lock(m_receiver.Mutex);
      if (answer == UR_Delivered) m_receiver.Got.push_back(what + Read(file.ToPath()));
      return answer;
    };
  }

 private:
  ReceiverS& m_receiver;
};

TEST(WatchSending, FilesWaitUntilTheyHaveArrived) {
  GUI::ScriptC s;
  const fs::path root = s.Host().Root();
  ReceiverS receiver;
  const auto open = [&] {
    auto uploader = std::make_unique<CloudUploader>();
    uploader->SetCacheFolder(StringC::FromPath(root / "outbox"));
    uploader->AddService(std::make_unique<TestService>(receiver));
    return uploader;
  };
  const auto send = [&](CloudUploader& uploader) {
    uploader.SendPending();
    EXPECT_TRUE(s.WaitFor([&] { return !uploader.IsSending(); }, REAL_SECONDS));
  };
  const StringC subject = L"\"Dam\" 100% \x4e2d\n>";

  auto uploader = open();
  receiver.Answer = UR_Offline;
  for (const wchar_t* name : {L"bad", L"1 \x4e2d.html", L"2.html", L"alarm.html"})
    ASSERT_TRUE(uploader->Enqueue({.Service = SERVICE_Mail,
                                   .File = Write(root / "new", name, "text"),
                                   .Metadata = {{"Subject", subject}},
                                   .IsAlarm = name[0] == L'a'}));
  EXPECT_TRUE(fs::is_empty(root / "new"));
  send(*uploader);
  EXPECT_EQ(uploader->GetPending().size(), 4u);

  uploader = open();  // the program was started again
  ASSERT_EQ(uploader->GetPending().size(), 4u);
  EXPECT_EQ(uploader->GetPending()[1].Metadata.at("Subject"), subject);
  EXPECT_TRUE(uploader->GetPending()[3].IsAlarm);
  receiver.Answer = UR_Delivered;
  send(*uploader);
  const std::string end = "|" + subject.ToUtf8() + "|text";
  EXPECT_EQ(receiver.Got, (std::vector<std::string>{"alarm.html" + end, "1 \xE4\xB8\xAD.html" + end, "2.html" + end}));
  ASSERT_EQ(uploader->GetPending().size(), 1u);  // what nobody takes holds up nothing
  EXPECT_EQ(uploader->GetPending()[0].Result, 413);

  // Without its index a file still waits.
  receiver.Answer = UR_Offline;
  EXPECT_TRUE(
      uploader->Enqueue({.Service = SERVICE_Mail, .File = Write(root / "new", L"3.html", "text"), .Metadata = {}}));
  send(*uploader);
  uploader.reset();
  fs::remove(root / "outbox/index.info");
  receiver.Answer = UR_Delivered;
  uploader = open();
  send(*uploader);
  EXPECT_EQ(receiver.Got.back(), "3.html||text");
}

// ---- The monitoring server

// A file arrives while the user looks at the outbox: Delete takes the one that he has marked or ticked, as before.
TEST(WatchSending, TheMarkedFileIsDeletedWhileOthersGo) {
  GUI::ScriptC s;
  ReceiverS receiver;
  CloudUploader uploader;
  uploader.SetCacheFolder(StringC::FromPath(s.Host().Root() / "outbox"));
  uploader.AddService(std::make_unique<TestService>(receiver));
  receiver.Answer = UR_Offline;
  for (const wchar_t* name : {L"1.html", L"2.html", L"3.html", L"4.html", L"5.html"})
    ASSERT_TRUE(uploader.Enqueue({.Service = SERVICE_Mail, .File = Write(s.Host().Root() / "new", name, "text")}));
  ASSERT_TRUE(s.WaitFor([&] { return !uploader.IsSending(); }, REAL_SECONDS));
  receiver.Answer = UR_Delivered;
  const auto sendFirst = [&] {
    uploader.SendPending({uploader.GetPending(SERVICE_Mail).front()});
    ASSERT_TRUE(s.WaitFor([&] { return !uploader.IsSending(); }, REAL_SECONDS));
  };
  auto app = std::make_unique<GUI::SingleControllerAppC>();
  app->SetController(std::make_unique<UploadQueueController>(uploader, SERVICE_Mail));
  s.Start(std::move(app));
  s.Do("row \"3.html\"");
  sendFirst();
  s.ShF(4);
  s.Do("check \"4.html\"");
  s.Do("row \"5.html\"");
  sendFirst();
  s.ShF(4);
  const auto left = uploader.GetPending(SERVICE_Mail);
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left.front().GetName(), StringC(L"5.html"));
  s.Back();
  s.Finish();
}

TEST(WatchSending, TheServerGetsTheFileAndNobodyElseTheLogin) {
  GUI::ScriptC s;
  const fs::path root = s.Host().Root();
  std::vector<TlsServerC::RequestT> requests;
  const auto answer = [&](const TlsServerC::RequestT& request) {
    requests.push_back(request);
    const bool isKnown = request.head.find("Authorization: Basic Y3JldzpzZWNyZXQ=") != std::string::npos;
    return std::string(isKnown ? "HTTP/1.1 200 x\r\n" : "HTTP/1.1 401 x\r\nWWW-Authenticate: Basic realm=\"x\"\r\n") +
           "Content-Length: 0\r\n\r\n";
  };
  TlsServerC server(root / "server", answer), stranger(root / "stranger", answer);
  setenv("SSL_CERT_FILE", server.certificate.c_str(), 1);
  const auto send = [&](unsigned port, const wchar_t* password) {
    requests.clear();
    VigilantCloud cloud({StringC::Formatted(L"localhost:%u", port), L"/api", L"crew", password});
    return cloud.Prepare({.Service = SERVICE_Vigil,
                          .File = Write(root, L"a b.txt", "P1,1,2,3\r\n"),
                          .Metadata = {{"Job", L"D&m #1"}, {"JobDateTime", L"2024-01-02T08:00:00.00"}}})({});
  };
  EXPECT_EQ(send(server.port, L"secret"), UR_Delivered);
  ASSERT_FALSE(requests.empty());
  EXPECT_TRUE(requests.back().head.starts_with(
      "POST /api/Upload/?filename=a%20b.txt&jobName=D%26m%20%231&fileCreationTime=2024-01-02T08%3A00%3A00.00 "))
      << requests.back().head;
  EXPECT_EQ(requests.back().body, "P1,1,2,3\r\n");
  const StringC orphan = Write(root, L"20240102_080000_D\xe4m.1.txt", "P1,1,2,3\r\n");
  VigilantCloud cloud({StringC::Formatted(L"https://localhost:%u ", server.port), L"/api", L"crew", L"secret"});
  EXPECT_EQ(cloud.Prepare({.Service = SERVICE_Vigil, .File = orphan, .Metadata = {}})({}), UR_Delivered);
  EXPECT_NE(requests.back().head.find("&jobName=D%C3%A4m.1&fileCreationTime=2024-01-02T08%3A00%3A00.00 "),
            std::string::npos)
      << requests.back().head;
  EXPECT_EQ(send(server.port, L"wrong"), UR_Refused);
  EXPECT_EQ(send(stranger.port, L"secret"), UR_Offline);
  EXPECT_TRUE(requests.empty());
  unsetenv("SSL_CERT_FILE");
}

// The server knows the user, and takes no file. He finds it among his data.
TEST(WatchSending, WhatTheServerDoesNotTakeStays) {
  RunC run;
  const fs::path root = run.s.Host().Root();
  int tries = 0;
  TlsServerC server(root / "server", [&](const TlsServerC::RequestT& request) {
    const bool isFile = request.head.starts_with("POST");
    tries += isFile;
    return std::string(isFile ? "HTTP/1.1 500 x\r\n" : "HTTP/1.1 200 x\r\n") + "Content-Length: 0\r\n\r\n";
  });
  setenv("SSL_CERT_FILE", server.certificate.c_str(), 1);
  AppModel settings;
  settings.SetItemVal(AppModel::MI_VigilServer, StringC::Formatted(L"http://localhost:%u", server.port));
  ASSERT_TRUE(settings.StoreServices());
  run.Do(
      {"start 15030", "f1", "f1", "f1", "f1", "advance 5", "f1", R"(radio "Leave the results")", "f1", "back", "back"});
  run.Do({R"(radio "Export the job")", "f1", "f1", R"(type "User" "crew")", R"(type "Password" "secret")", "f1"});
  const auto waitFor = [&](int message) {
    EXPECT_TRUE(run.s.WaitFor(
        [&] { return run.s.Dump().find("message " + std::to_string(message)) != std::string::npos; }, REAL_SECONDS));
  };
  waitFor(9999);
  run.s.Do("answer 9999 4");
  waitFor(9998);
  run.Do({"answer 9998 2", "back", "back", "back"});
  EXPECT_EQ(tries, 1);
  EXPECT_EQ(IO::Directory::GetFiles(StringC::FromPath(root / "Local/Data"), L"*_dam.txt").size(), 1u);
  unsetenv("SSL_CERT_FILE");
}

// ---- A run

TEST(WatchSending, EachCycleReportsAndAnAlarmComesOnce) {
  RunC run;
  auto& set = *run.model.GetMonitoringSet();
  set.Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
  ASSERT_TRUE(run.model.Save());
  CPI::SystemArchiveC account(0, 2);
  account.SetVersionNumber(1), account.Write(StringC()), account.Write(StringC(L"post@example.org")),
      account.Write(StringC());
  ASSERT_TRUE(account.Store());

  run.s.AnswerAlways(9999, GUI::MessageDialogC::MBR_Ok);
  run.Do({"start 15030", "shf1", R"(tick "Send results by mail")", R"(type "To" "office@example.org")",
          R"(tick "Mail at once when a tolerance is exceeded")", R"(choose "Send" "After each cycle")", "f1"});
  const fs::path mails = run.s.Host().Root() / "Local/Outbox";
  const auto count = [&](const char* what) {
    int found = 0;
    std::error_code isNew;
    for (const auto& mail : fs::directory_iterator(mails, isNew))
      found += Read(mail.path()).find(what) != std::string::npos;
    return found;
  };
  // Before the clock goes on: sending has a limit.
  const auto waitFor = [&](int reports) {
    EXPECT_TRUE(run.s.WaitFor([&] { return count("_R1.html") == reports; }, REAL_SECONDS)) << count("_R1.html");
  };
  run.Do({"f1", "f1", R"(radio "At an interval")", "f1", "f1", "advance 5"});
  waitFor(1);
  run.sim("move P1 1020.02 2040 55");
  run.s.Do("advance 3600");
  waitFor(2);
  run.sim("move P1 1020 2040 55");
  run.s.Do("advance 3600");
  waitFor(3);
  EXPECT_EQ(count("_W.html"), 1);

  // A stylesheet that fails is a failure, and the next report brings that cycle too.
  const TransferS before = GetLastTransfer(SERVICE_Mail);
  const fs::path sheet = run.s.Host().Root() / "Local/Styles/WatchPostReport[EN].xsl",
                 kept = run.s.Host().Root() / "kept";
  fs::rename(sheet, kept);
  run.s.Do("advance 3600");
  EXPECT_EQ(GetLastTransfer(SERVICE_Mail).LastCycle, before.LastCycle);
  const double now = BSS::ClockC::Instance().NowUtc();
  const auto activities = ActivityLog::Read(now - 1, now);
  EXPECT_TRUE(std::ranges::any_of(activities,
                                  [](const Activity& a) { return a.Event == SERVICE_Mail && a.Code == UR_Failed; }));
  EXPECT_TRUE(std::ranges::any_of(activities, [](const Activity& a) {
    return a.Event == SERVICE_Mail && a.Code == UR_Delivered && a.Text.Find(L"only to Local/Outbox") > 0;
  })) << "there is no mail server";
  run.Do({"shf1", "f1", "answer 9996 2"});
  fs::rename(kept, sheet);
  run.s.Do("advance 3600");
  waitFor(4);
  EXPECT_EQ(GetLastTransfer(SERVICE_Mail).LastCycle, run.ReadCycles().back().Application.GetUniqueId());
  run.Do({"back", "answer 8001 4"});
  fs::rename(sheet, kept);
  run.Do({"f1", "answer 9996 2", "back", "back", "back", "back"});
}

TEST(WatchSending, AClockThatIsSetBackHoldsNoReportBack) {
  RunC run;
  run.s.AnswerAlways(MESSAGE_NoMailAccount, GUI::MessageDialogC::MBR_Ok);
  run.Do({"start 15030", "shf1", R"(tick "Send results by mail")", R"(type "To" "office@example.org")",
          R"(choose "Send" "After each cycle")", "f1", "f1", "f1", R"(radio "At an interval")", "f1"});
  run.s.Invoke([] { BSS::ClockC::Instance().SetManual(ZETA::CalendarToMjd(2005, 1, 1, 0), 0); });
  run.Do({"f1", "advance 5"});
  EXPECT_EQ(IO::Directory::GetFiles(IO::Path::Combine(ActivityLog::GetFolder(), L"SendToMail"), L"[*").size(), 1u);
  run.Do({"back", "answer 8001 4", "back", "back", "back"});
}

TEST(WatchSending, TheReportOfTheDayBringsAllSetsOfTheDay) {
  for (const bool isFoggy : {false, true}) {
    RunC run;
    run.s.AnswerAlways(MESSAGE_NoMailAccount, GUI::MessageDialogC::MBR_Ok);
    run.Do({"start 15030", "shf1", R"(tick "Send results by mail")", R"(type "To" "office@example.org")", "f1", "f1",
            "f1", R"(radio "At an interval")", R"(type "One cycle every" "12:00:00")", "f1", "f1", "advance 5", "back",
            "answer 8001 4", "back"});
    if (isFoggy)
      for (const char* hide : {"hide P1", "hide P2", "hide P3"}) run.sim(hide);
    run.Do({"f2", R"(tick "Copy a set")", R"(type "Set" "Wall")", "f1", "f1", "f1", "f1", "advance 50000"});
    if (!isFoggy)  // P1 was mistyped. The report comes before the next cycle.
      run.Do({"command 600", R"(row "P1")", "f3", R"(type "Point id" "P1B")", R"(type "Easting" "1019.99")", "f1",
              "back"});
    run.s.Do("advance 123500");
    std::vector<std::string> mails;
    for (const StringC& file :
         IO::Directory::GetFiles(IO::Path::Combine(ActivityLog::GetFolder(), L"SendToMail"), L"[*"))
      mails.push_back(Read(file.ToPath()));
    ASSERT_EQ(mails.size(), isFoggy ? 1u : 2u);
    for (const std::string& mail : mails) EXPECT_EQ(mail.find(">P1<") == std::string::npos, !isFoggy) << mail;
    std::ranges::sort(mails, {}, &std::string::size);
    EXPECT_EQ(mails.back().find("<h2>Wall") != std::string::npos, !isFoggy) << mails.back();
    EXPECT_NE(mails.back().find("<h2>Dam"), std::string::npos) << mails.back();
    if (!isFoggy) EXPECT_EQ(mails[0].find("<h2>Dam"), std::string::npos) << mails[0];
    run.Do({"back", "answer 8001 4", "back", "back", "back"});
  }
}

// The job takes nothing of the cycle, because it may not or cannot. Its alarm leaves all the same.
TEST(WatchSending, AnAlarmNeedsNoStoredPoints) {
  struct CaseT {
    bool Stores;
    std::optional<uint64_t> Room;  // bytes that a file can have
    const char* Alarm;
  };
  const CaseT cases[] = {{false, {}, "\r\nP1, Movement in plan: 0.0200 m"},
                         {true, 20'000, "\r\nP1, Movement in plan: 0.0200 m"},
                         {true, 0, "\r\n02.01.24 09:00:00 P1, Movement in plan: 0.0200 m"}};
  for (const CaseT& c : cases) {
    RunC run;
    run.model.GetMonitoringSet()->Tolerances.Set(ToleranceCollection::TK_2D, 0.01f);
    ASSERT_TRUE(run.model.Save());
    for (const int message : {9999, int(MESSAGE_NoMailAccount)})
      run.s.AnswerAlways(message, GUI::MessageDialogC::MBR_Ok);
    run.Do({"start 15030", "shf1", R"(tick "Send results by mail")", R"(type "To" "office@example.org")",
            R"(tick "Mail at once when a tolerance is exceeded")"});
    if (!c.Stores) run.Do({"tab 4", R"(type "Access code" "6279")", R"(tick "Store measured points")"});
    run.Do({"f1", "f1", "f1", R"(radio "At an interval")", "f1", "f1", "advance 5"});
    run.sim("move P1 1020.02 2040 55");
    {
      std::optional<BSS::FullDeviceC> full;
      if (c.Room) full.emplace(*c.Room);
      run.s.Do("advance 3600");
    }
    run.sim("move P1 1020 2040 55");
    run.s.Do("advance 3600");
    std::string waiting;  // nobody has told from where mail is sent
    for (const StringC& file :
         IO::Directory::GetFiles(IO::Path::Combine(ActivityLog::GetFolder(), L"SendToMail"), L"[*"))
      waiting += Read(file.ToPath());
    EXPECT_NE(waiting.find(c.Alarm), std::string::npos) << waiting;
    EXPECT_EQ(waiting.find("Tolerances"), waiting.rfind("Tolerances"));
    run.Do({"back", "answer 8001 4", "back", "back", "back"});
  }
}

// The server gets the places, the drive its report: of each cycle, compared as the set wants it.
TEST(WatchSending, WhatTheJobDoesNotKeepGoesOutAfterEachCycle) {
  RunC run;
  run.model.GetMonitoringSet()->TolRefTime = Time::FT_Hour + 1;
  ASSERT_TRUE(run.model.Save());
  const fs::path drive = run.s.Host().Root() / "drive";
  fs::create_directories(drive);
  const std::string address = "type \"Address of the cloud drive\" \"file://" + drive.string() + '"';
  run.Do({"command 764", address.c_str(), "f1"});
  ASSERT_TRUE(Cloud::DriveC::Instance().SignIn(L"crew", L"secret"));
  AppModel settings;
  AppModel::EngineeringSettings kept = settings.GetEngineeringSettings();
  kept.StoreMeasPoint = false;
  ASSERT_TRUE(settings.SetEngineeringSettings(kept));
  for (const int item : {AppModel::MI_IsVigilActive, AppModel::MI_IsStrongboxActive}) settings.SetItemVal(item, true);
  for (const int item : {AppModel::MI_VigilScheduleRepeat, AppModel::MI_StrongboxScheduleRepeat})
    settings.SetItemVal(item, int(Time::FT_Auto));
  settings.SetItemVal(AppModel::MI_StrongboxPath, StringC(L"/Dam"));
  ASSERT_TRUE(settings.StoreServices());

  // The instrument keeps its station.
  run.Do({"command 600", R"(row "ST1")", "f3", R"(type "Point id" "Pillar")", "f1", "back"});
  run.sim("move P1 1020.02 2040 55");
  const auto getLast = [&](const StringC& folder, size_t count) {
    std::vector<StringC> files;
    EXPECT_TRUE(
        run.s.WaitFor([&] { return (files = IO::Directory::GetFiles(folder, L"*")).size() == count; }, REAL_SECONDS));
    return files.empty() ? std::string() : Read(std::ranges::max(files).ToPath());
  };
  run.Do({"start 15030", "f1", "f1", R"(radio "At an interval")", "f1", "f1", "advance 5"});
  getLast(StringC::FromPath(drive / "Dam"), 1);  // before the clock goes on: sending has a limit
  run.sim("move P1 1020.05 2040 55");
  run.s.Do("advance 3600");
  const std::string places = getLast(IO::Path::Combine(ActivityLog::GetFolder(), L"SendToVigil"), 2),
                    report = getLast(StringC::FromPath(drive / "Dam"), 2);
  EXPECT_NE(places.find("1020.0500"), std::string::npos) << places;
  EXPECT_NE(places.find("ST1             ,      1000.0000,      2000.0000,     50.0000,"), std::string::npos) << places;
  EXPECT_NE(report.find("<td>0.0300</td>"), std::string::npos) << report;
  EXPECT_NE(report.find("<td>2024-01-02 09:00</td>"), std::string::npos) << report;
  run.Do({"back", "answer 8001 4", "back", "back", "back"});
  run.model.Reload();
  EXPECT_NEAR(run.model.GetSet()->Positions[0]->Last.x, 1020.05, 1e-3);  // where the next run looks for it
}

TEST(WatchSending, WhoSendsFilesToTheDriveSignsInFirst) {
  RunC run;
  run.Do({"command 764", R"(type "Address of the cloud drive" "file:///none")", "f1",
          "file Local/Data/WatchPost/Strongbox/[24010207000012]dam.html text", "start 15030", "answer 8003 4",
          R"(see "User" "")", "f6", "back"});
}

// Read back by a program of its own, which was written from the standard.
TEST(WatchSending, TheAddressOfTheServerAsACode) {
  constexpr std::array<std::string_view, 21> expected{
      "#######..#....#######", "#.....#..##.#.#.....#", "#.###.#.#.#.#.#.###.#", "#.###.#.###.#.#.###.#",
      "#.###.#.##.##.#.###.#", "#.....#.###.#.#.....#", "#######.#.#.#.#######", "........#..##........",
      "#.#####..#..#.#####..", ".#...#......#..######", "##....##.#.#.#....##.", ".###.#....#.....###..",
      "#.#...####.#..#.##..#", "........#.#.#######.#", "#######...#.#.##..##.", "#.....#.##.#.#..###..",
      "#.###.#.#.###.#.##.##", "#.###.#.#.#..####.#..", "#.###.#.##.#####..#..", "#.....#..#...#.##.#..",
      "#######.#...######.#."};
  const auto code = MakeQrCode("http://a.org");
  ASSERT_EQ(code.size(), expected.size());
  for (size_t y = 0; y < code.size(); ++y)
    for (size_t x = 0; x < code.size(); ++x) EXPECT_EQ(code[y][x], expected[y][x] == '#') << x << " " << y;
  EXPECT_EQ(MakeQrCode(std::string(180, 'x')).size(), 53u);
  EXPECT_TRUE(MakeQrCode(std::string(181, 'x')).empty());
}
}
