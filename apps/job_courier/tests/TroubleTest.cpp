#include <fstream>

#include "app/AblTest.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "app/Points.h"
#include "base/SafeFile.h"
#include "brannlib/jobs/ODMEx_DbJob.h"
#include "job/CoordSystem.h"
#include "job/Media.h"
#include "model/JBC_QvbHelper.h"
#include "report/JBC_Signature.h"
#include "service/JBC_PlotDesk.h"
#include "service/JBC_SoapRequest.h"
#include "tests/Courier.h"

namespace JBC {
namespace {
namespace fs = std::filesystem;

// Each trouble is told, and the tasks from before are still there.
TEST_F(CourierC, KeepsItsTasksWhenTheServiceFails) {
  Fetch();
  s.Do("back");
  struct CaseS {
    std::string status, exceptions, raw;
    const char* message;
  };
  const CaseS cases[] = {
      {.status = "401 x", .message = "The task service does not accept this user and password."},
      {.status = "404 x", .message = "The answer of the task service cannot be read."},
      {.status = "200 x", .exceptions = "Licence & more", .message = "Licence"},
      {.raw = "HTTP/1.1 200 x\r\nContent-Length: 5\r\n\r\nhello", .message = "The answer"},
      {.raw = "HTTP/1.1 200 x\r\nContent-Length: 900\r\nConnection: close\r\n\r\n<a>", .message = "The answer"}};
  for (const CaseS& one : cases) {
    service.status = one.status;
    service.exceptions = one.exceptions == "" ? "" : "Licence";
    service.raw = one.raw;
    Do({"menu 5", "answer 29 4", "expect message 8001"});
    EXPECT_EQ(s.Messages().back().text.Find(StringC(one.message)), 0) << s.Messages().back().text.ToUtf8();
    Do({"answer 8001 2", "expect title \"Job courier\""});
  }
  service.raw = "HTTP/1.1 200 x\r\nContent-Length: 900\r\n\r\n<a>";  // and then nothing more
  s.CancelAt(0);
  Do({"menu 5", "answer 29 4", "expect title \"Job courier\""});
  service.raw.clear();
  service.status = "200 x";
  service.exceptions.clear();
  {
    const BSS::FullDeviceC full(100);
    Do({"menu 5", "answer 29 4", "answer 8001 2", "expect title \"Job courier\""});
  }
  Do({"menu 5", "answer 29 8", "see row \"T-1\""});
}

// Names, addresses and kinds come from outside.
TEST_F(CourierC, OpensHarmlessDocumentsAlone) {
  const std::string server = "http://127.0.0.1:" + std::to_string(service.GetPort()), address = server + "/plan";
  const auto document = [](const std::string& name, const std::string& url) {
    return "<a:D><a:File_Name>" + name + "</a:File_Name><a:URL>" + url + "</a:URL></a:D>";
  };
  service.tasks = {{.number = "T-1",
                    .documents = document("..\\../../plan.pdf", server + "/moved") + document("run.sh", address) +
                                 document("a.pdf", "file:///etc/passwd") + document("gone.png", address)}};
  Fetch();
  Do({"f3", "f3"});
  service.raw = "HTTP/1.1 200 x\r\nContent-Length: 4\r\n\r\n%PDF";
  Do({"f3", "answer 99 4", "f5", "f3", "answer 100 2", "f5", "f3", "answer 100 2", "f5"});
  service.raw = "HTTP/1.1 404 x\r\nContent-Length: 4\r\n\r\ngone";
  Do({"f3", "answer 99 4", "answer 101 2"});
  const fs::path folder = s.Host().Root() / "Local/Data/JobCourier";
  EXPECT_EQ(s.Host().Opened(), std::vector{StringC::FromPath(folder / "plan.pdf")});
  EXPECT_EQ(BSS::ReadFile(folder / "plan.pdf"), "%PDF");
  EXPECT_FALSE(fs::exists(folder / "gone.png"));
  EXPECT_EQ(service.lastHead.find("Authorization"), std::string::npos);
}

// What lies beside the job's own documents goes along, once each; ordinary photos do not.
TEST_F(CourierC, SendsFurtherFilesAndLogsNoSecret) {
  fs::create_directories(s.Host().Root() / "config");
  std::ofstream(s.Host().Root() / "config/registry.txt") << "[JobCourier]\nJobCourier_INET_LOG_ON=1\n";
  service.tasks = {{.number = "T-1", .type = 62}};
  Fetch();
  s.Do("f1");
  const fs::path job = GetJob()->GetInfo().GetPath().parent_path();
  fs::create_directories(job / "CourierAttach");
  for (const char* name : {"a.txt", "b.txt", "other.dxf"}) std::ofstream(job / "CourierAttach" / name) << name;
  std::ofstream(s.Host().Root() / "private") << "a letter";
  fs::create_symlink(s.Host().Root() / "private", job / "CourierAttach/photo.jpg");
  ABL::WriteToJob(GetJob(), [&] { return GetJob()->Create<ODM::DbImgImageC>()->SetName(L"View to the north"), true; });
  s.Do("f1");
  StakeOut({"P1"});
  Do({"back", "back", "f6", "f1", "answer 95 4", "answer 8001 2"});
  std::set<std::string> sent;
  for (int i = 0; service.Get("d4p1:Description", i) != "none"; ++i) sent.insert(service.Get("d4p1:Description", i));
  EXPECT_EQ(sent, (std::set<std::string>{"T-1_T-1_qvb", "T-1_SurveyReport", "T-1_a", "T-1_b", "T-1_other"}));
  for (const char* name : {"JBC_GetQvbTasks.xml", "JBC_Send_T-1.xml"}) {
    const std::string log = BSS::ReadFile(s.Host().Root() / "Local/Data" / name).value_or("");
    EXPECT_NE(log.find("anna"), std::string::npos) << name;
    EXPECT_EQ(log.find("secret"), std::string::npos) << name;
    EXPECT_EQ(log.find(">abc<"), std::string::npos) << name;
  }
  std::ofstream(s.Host().Root() / "config/registry.txt") << "[JobCourier]\nJobCourier_SIMULATE_SEND_ON=1\n";
  const int before = service.requests;
  Do({"f6", "answer 86 4", "f1", "answer 95 4", "answer 8001 2", "expect title \"Tasks\""});
#ifdef VIREO_SANITIZE
  EXPECT_EQ(service.requests, before);
#else
  EXPECT_GT(service.requests, before) << "a user's device pretends nothing";
#endif
  EXPECT_TRUE(fs::is_empty(s.Host().Root() / "Local/Temp") || !fs::exists(s.Host().Root() / "Local/Temp"));
}

TEST_F(CourierC, JobsGetTheCoordinateSystemOfTheSettings) {
  Fetch();
  Do({"sim gnss fixed", "sim system gnss", "f1", "f1", "answer 117 2", "back", "back", "sim system tps"});
  Do({"menu 1", "tab 1", "tick \"Always use this coordinate system\"", "see \"Coordinate system\" \"None\"", "f1"});
  Fetch();
  Do({"f1", "back", "back"});
  Do({"menu 1", "tab 1", "choose \"Coordinate system\" \"LV95\"", "f1"});
  Fetch();
  s.Do("f1");
  EXPECT_EQ(SystemT::Instance()->GetCoordSystemName(), L"LV95");
  s.Do("back");
  ODM::DbDatabaseC* store = SystemT::Instance()->GetCoordSystemStore();
  ABL::WriteToJob(store, [&] {
    for (const auto& system : ODM::DbTransformationSetExtentC(*store).Select())
      if (system->GetName() == L"LV95") system->SetName(L"Other");
    return true;
  });
  Do({"f1", "answer 92 2", "expect title \"Tasks\""});
}

TEST_F(CourierC, NothingIsHalfSent) {
  service.tasks = {{.number = "A/12", .type = 43}};  // with a drawing
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1", "P2"});
  Do({"back", "back", "f6"});
  const int before = service.requests;
  const fs::path sheet = s.Host().Root() / "Local/Styles/Field QC Summary Report.xsl", kept = s.Host().Root() / "kept";
  fs::rename(sheet, kept);
  Do({"f1", "answer 95 8", "f1", "answer 95 4", "answer 98 2"});  // corners are missing; the report cannot be made
  fs::rename(kept, sheet);
  s.Host().SetFreeSpace(1, 1000);
  Do({"f1", "answer 95 4"});
  while (GUI::AppMgntC::Instance()->IsInputBlocked()) s.Answer(2);
  s.Host().SetFreeSpace(1, 1 << 30);
  EXPECT_EQ(service.requests, before);
  Do({"f1", "answer 95 4", "answer 8001 2"});
  EXPECT_EQ(service.Get("Task_No"), "A/12");
  EXPECT_EQ(service.Get("d4p1:Description", 0), "A/12_A_12");
  EXPECT_EQ(service.Get("d4p1:File_Type", 0), ".dxf");
  EXPECT_EQ(service.Get("d4p1:Point_ID", 1), "2");
  EXPECT_EQ(service.Get("d4p1:Point_ID", 2), "none");
}

// What cannot be staked out as it was meant is refused before there is a job.
TEST_F(CourierC, RefusesTasksItCannotRead) {
  service.tasks = {{.number = "1", .corners = {{"N7", "K", "1234,56", "1", "1"}}},
                   {.number = "2", .corners = {{"N8", "K", "1", "", "1"}}},
                   {.number = std::string(32, '3')},
                   {.number = ".."},
                   {.number = "4", .corners = {{"N9", "K", "1.5E3", " 2 ", ""}}},
                   {.number = "5", .corners = {{"N8", "K", "1e300", "1", "1"}}}};
  Fetch();
  Do({"row \"1\"", "f1", "answer 91 2", "row \"2\"", "f1", "answer 91 2", "row \"33333333333333333333333333333333\"",
      "f1", "answer 90 2", "row \"..\"", "f1", "answer 90 2"});
  EXPECT_EQ(s.Messages()[s.Messages().size() - 4].text.Find(L"N7") > 0, true);
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"site");
  Do({"row \"5\"", "f1", "answer 91 2", "row \"4\"", "f1"});
  const auto corner = GetJob()->FindTechnicalPoint(L"N9", SDI::PositionC::CCF_Control);
  ASSERT_TRUE(corner.IsValid());
  EXPECT_EQ(corner->GetPosition().GetOrd2(), 1500);
  EXPECT_EQ(corner->GetPosition().GetNumOfDimensions(), 2);
}

TEST_F(CourierC, EachUserSeesHisOwnTasks) {
  Fetch();
  Do({"f1", "back", "back", "menu 1"});
  LogIn("ben");
  Do({"menu 5", "answer 29 8"});
  EXPECT_THROW(s.Do("see row \"T-1\""), GUI::ScriptErrorC);
  s.Do("back");
  // The office hands the task over: each has a job of his own, and the one of the first stays.
  Fetch();
  Do({"f1", "f1"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"T-1 (2)");
  StakeOut({"P1"});
  Do({"back", "back", "back", "menu 1"});
  LogIn("anna");
  Do({"menu 5", "answer 29 8", "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"0 of 3\"", "f1"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"T-1");
  Do({"back", "shf4", "answer 28 4"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"site") << "the job that was deleted was the one measured in";
  Do({"see row \"T-1\"", "f1", "back", "back", "menu 1"});
  LogIn("ben");
  Do({"menu 5", "answer 29 8", "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"1 of 3\"", "f1"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"T-1 (2)");
}

TEST_F(CourierC, ATaskWhoseJobWasDeletedInFrontGetsANewOne) {
  const auto deleteInFront = [this] {
    const ODM::DbDatabaseInfoC job = GetJob()->GetInfo();
    Do({"job use meas site", "command 600"});
    EXPECT_TRUE(ABL::JobManagementControllerC::DeleteJob(&job, SystemT::eLocalMemory));
    s.Do("back");
  };
  Fetch();
  Do({"f1", "back"});
  deleteInFront();
  Do({"expect key shf4 \"\"", "f1"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"T-1");
  Do({"back", "back"});
  deleteInFront();
  Do({"menu 5", "answer 29 8", "f1"});
  EXPECT_EQ(GetJob()->GetInfo().GetJobName(), L"T-1");
}

TEST_F(CourierC, CornersCanBeChosenBesideControlJobs) {
  Do({"quit", "job new plan", "file plan.txt point 3",
      "file plan.txt   position class=15 north=2060 east=1020 height=50", "fill plan.txt", "job use meas site",
      "job control plan", "start 15051"});
  Fetch();
  Do({"f1", "f1", "see 1 \"1\"", "choose 1 \"3\""});
  StakeOut({"P3"});
  Do({"see 1 \"1\"", "back", "back", "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"1 of 3\""});
}

TEST_F(CourierC, ATaskOnAStickGoesOnAfterTheNextStart) {
  s.Host().InsertDevice(SystemT::eUsb);
  Do({"main", "menu 1", "menu 1", "type \"Name\" \"plan\"", "choose \"Device\" \"USB stick\"", "f1", "answer 11150 4",
      "back", "back"});
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1"});
  Do({"back", "back", "back", "back", "start 15051", "menu 5", "answer 29 8",
      "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"1 of 3\""});
}

// The job of another sent task is deleted in front: the same one stays marked, and Delete takes that.
TEST_F(CourierC, DeletesTheMarkedJob) {
  service.tasks = {{.number = "T-1"}, {.number = "T-2"}, {.number = "T-3"}};
  Fetch();
  std::map<std::string, ODM::DbDatabaseInfoC> jobs;
  for (const std::string task : {"T-1", "T-2", "T-3"}) {
    Do({"row \"" + task + "\"", "shf5"});
    jobs[task] = GetJob()->GetInfo();
    Do({"f1", "answer 20 4", "answer 8001 2"});
  }
  Do({"back", "menu 6", "row \"T-2\"", "job use meas site", "job use data T-2",
      "command 600"});  // as after a power cut
  EXPECT_TRUE(ABL::JobManagementControllerC::DeleteJob(&jobs["T-1"], SystemT::eLocalMemory));
  Do({"back", "f4", "answer 28 4", "see row \"T-3\""});
  EXPECT_FALSE(fs::exists(jobs["T-2"].GetPath()));
  s.Do("back");
}

TEST_F(CourierC, ATaskThatWasGivenBackIsLookedAt) {
  service.tasks[0].corners.push_back(service.tasks[0].corners[0]);  // the outline is closed
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1", "P2", "P3"});
  Do({"answer 50 8", "back", "back", "shf5", "f1", "answer 20 4", "answer 8001 2", "back", "menu 6", "f2",
      "answer 87 4", "command 600", "back", "f1", "see row \"T-1\" \"4 of 4\"", "back"});
}

// The job's own filter is back after the stake-out, and after a cut at the next opening. The data job stays the user's:
// the fixed points may lie there.
TEST_F(CourierC, GivesBackWhatItLent) {
  ABL::AblTestC::NewJob("plan", SystemT::JM_DataJob);
  Fetch();
  s.Do("f1");
  const auto getDataJob = [] {
    const auto* info = SystemT::Instance()->GetJobInfo(SystemT::JM_DataJob);
    return info ? info->GetJobName() : StringC();
  };
  const auto isOn = [&] {
    ABL::DMPointFilterAccessorC filter;
    return filter.Attach(*GetJob(), false) && filter.IsOn();
  };
  EXPECT_FALSE(isOn());
  s.Do("f1");
  EXPECT_TRUE(isOn());
  EXPECT_EQ(getDataJob(), L"plan");
  Do({"main", "command 780"});
  EXPECT_FALSE(isOn()) << "a station setup wants the job's other points";
  Do({"back", "back"});
  EXPECT_TRUE(isOn());
  Do({"see 1 \"1\"", "back"});
  EXPECT_FALSE(isOn());
  ODMEx::PointFilterC::Apply(GetJob(), {});
  Do({"back", "f1"});
  EXPECT_FALSE(isOn());
  s.Do("quit");
  EXPECT_EQ(getDataJob(), L"plan");
}

TEST_F(CourierC, ASurveyBeneathKeepsItsJob) {
  Fetch();
  Do({"back", "back", "command 10000", "start 15051", "menu 5", "answer 29 8", "f1", "answer 6404 2", "back", "back",
      "back", "start 15051", "menu 5", "answer 29 8", "f1", "expect title \"T-1\""});
}

TEST_F(CourierC, TypesOfTasksAreLocked) {
  Do({"menu 1", "shf5", "type 1 \"sesame\"", "type 2 \"sesame\"", "f1", "row \"Setting out of Plots - New\"", "f3",
      "tick \"Drawing\"", "tab 2", "tick 4", "f1", "f1", "shf5", "type 1 \"1111\""});
  for (int i = 0; i < 3; ++i) Do({"f1", "answer 109 2"});
  Do({"type 1 \"sesame\"", "f1", "answer 110 2", "advance 31", "f1", "row \"Setting out of Plots - New\"", "f3",
      "see \"Drawing\" \"yes\""});
  int files = 0;
  for (const auto& file : fs::recursive_directory_iterator(s.Host().Root() / "config")) {
    if (!file.is_regular_file()) continue;
    const std::string settings = BSS::ReadFile(file.path()).value_or("");
    EXPECT_TRUE(settings.find("sesame") == settings.npos && settings.find("secret") == settings.npos) << file.path();
    ++files;
  }
  EXPECT_GT(files, 0);
}

// Only to a server that this device trusts, and never in clear over a network.
TEST(PlotDesk, ALoginGoesToTrustedServersAlone) {
  GUI::ScriptC s;
  TaskServiceC known(s.Host().Root() / "a", true, 21600), stranger(s.Host().Root() / "b", true, 21600);
  setenv("SSL_CERT_FILE", known.GetCertificate().c_str(), 1);
  const auto check = [](const std::string& server, bool isSecure) {
    return CreatePlotDesk()->CheckCredentials(
        {.server = StringC(server), .path = L"/a", .user = L"anna", .password = L"secret", .isSecure = isSecure});
  };
  EXPECT_TRUE(check("localhost:" + std::to_string(known.GetPort()), true).isDone);
  EXPECT_FALSE(check("localhost:" + std::to_string(stranger.GetPort()), true).isDone);
  EXPECT_FALSE(check("localhost:" + std::to_string(known.GetPort()), false).isDone);
  EXPECT_EQ(stranger.requests, 0);
  EXPECT_EQ(known.requests, 1);
  unsetenv("SSL_CERT_FILE");
}

TEST(PlotDesk, EncodesBytes) {
  const std::pair<const char*, const char*> samples[] = {
      {"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"\xFF\xFE\xFD\x01", "//79AQ=="}};
  for (const auto& [bytes, text] : samples) EXPECT_EQ(EncodeBase64(bytes), text);
}

TEST(Signature, InkStaysAndPaperClears) {
  constexpr int width = 187, height = 40;  // lower than the field that is cleared
  std::vector<uint32_t> sheet(width * height, 0xFFFFFFFF);
  const auto at = [&](int x, int y) -> uint32_t& { return sheet[size_t(y * width + x)]; };
  at(0, 5) = at(100, 20) = 0xFF000000;  // on the edge, in the field
  ClearPaper(width, height, sheet);
  EXPECT_EQ(at(0, 5) >> 24, 0u);
  EXPECT_EQ(at(100, 20) >> 24, 0u);

  std::vector<uint32_t> small{0xFF545454, 0xFF424242, 0xFF0000FF, 0xFF000000};
  ClearPaper(4, 1, small);
  EXPECT_EQ(small, (std::vector<uint32_t>{0x00FCFCFC, 0xFFC6C6C6, 0xFFFF0000, 0xFF000000}));
}

TEST(Areas, FollowTheOrderOfTheTask) {
  std::vector<TaskPoint> corners;
  for (const auto& [x, y] : {std::pair(0, 0), {40, 0}, {40, 30}, {0, 30}})
    corners.push_back({.design = {double(x), double(y), 5.0}, .staked = {double(x), double(y), 5.0}});
  EXPECT_EQ(GetDesignArea(corners), 1200);
  EXPECT_EQ(GetMeasuredArea(corners), 0);
  for (const size_t staked : {3, 0, 1}) corners[staked].stakedId = 1;
  EXPECT_EQ(GetMeasuredArea(corners), 600);
  corners.resize(2);
  EXPECT_EQ(GetDesignArea(corners), 0);
}
}
}
