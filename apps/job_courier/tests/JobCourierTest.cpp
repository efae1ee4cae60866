#include <openssl/evp.h>

#include <fstream>

#include "app/Points.h"
#include "base/Platform.h"
#include "base/Txt.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Points.h"
#include "measure/Sensor.h"
#include "model/JBC_TaskRecord.h"
#include "tests/Courier.h"

namespace JBC {
namespace {
namespace fs = std::filesystem;

std::string Read(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

std::string Decode(const std::string& base64) {
  std::string bytes(base64.size(), '\0');
  const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(bytes.data()),
                                   reinterpret_cast<const unsigned char*>(base64.data()), int(base64.size()));
  bytes.resize(size_t(std::max(size, 0)) - size_t(base64.ends_with("==") ? 2 : base64.ends_with('=')));
  return bytes;
}

TEST_F(CourierC, ACornerThatIsRenamedStaysStakedOut) {
  Fetch();
  Do({"f1", "f1"});
  Do({"sim speed 1", "sim aim P1", "f1", "choose 1 \"3\"", "sim idle", "sim speed 0"});
  s.Do("see 1 \"3\"");  // chosen while the first one was measured
  StakeOut({"P3", "P2"});
  Do({"answer 50 8", "main", "command 10000", "f1", "back"});  // a wall beside the plot: no question
  Do({"command 600", "row \"3\"", "f3", "type 1 \"3x\"", "f1", "back", "back"});
  Do({"back", "back", "f1", "f1", "choose 1 \"1\""});
  StakeOut({"P1"});  // again: nobody is asked to finish a task that was complete before
  Do({"open 1", "row \"3x\"", "back", "back", "back", "see row \"T-1\" \"3 of 3\""});
  Do({"f2", "command 600", "row \"2\"", "f4", "answer 67 4", "back", "back", "see row \"T-1\" \"2 of 3\"", "quit"});
  s.Finish();
}

// The surveyor deletes one to stake it out again, and gives others new numbers. The office renames one, and has another
// one whose name a wall has.
TEST_F(CourierC, CornersKeepTheirPegs) {
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1", "P2"});
  Do({"command 600", "row \"1\"", "f4", "answer 67 4", "back"});
  StakeOut({"P3"});
  s.Do("see 1 \"1\"");
  StakeOut({"P1"});
  Do({"answer 50 8", "back", "command 10000", "type \"Point id\" \"W\"", "f1", "back", "command 600"});
  for (const auto& [from, to] : {std::pair("3", "30"), {"2", "3"}})
    Do({std::string("row \"") + from + '"', "f3", std::string("type \"Point id\" \"") + to + '"', "f1"});
  Do({"back", "back", "back"});
  service.tasks[0].corners[0].id = "A1";
  service.tasks[0].corners.push_back({"W", "K", "1000.000", "2080.000", "51.600"});
  Fetch();
  Do({"f1", "command 600", "see row \"A1\" \"Control\"", "see row \"3\" \"Control\"", "see row \"W\" \"Measured\"",
      "see row \"W_1\" \"Control\"", "back", "back", "see row \"T-1\" \"3 of 4\""});
}

// Why a task is given back is no remark on it: it may be staked out after all.
TEST_F(CourierC, AReasonGoesWithItsRefusalAlone) {
  Fetch();
  const std::vector<std::string> refuse{"f1", "answer 20 4", "answer 8001 2", "back"};
  Do({"shf5", "tab 1", "type 1 \"no way in\"", "back", "f2", "tab 1", "see 1 \"\"", "back"});
  service.completion = "False";
  Do({"shf5", "tab 1", "type 1 \"no way in\""});
  Do(refuse);
  service.completion = "True";
  s.Do("shf5");
  Do(refuse);
  EXPECT_EQ(service.Get("Remarks"), "no way in");
  Fetch();
  Do({"f2", "answer 85 4", "tab 1", "see 1 \"\"", "back"});
}

TEST_F(CourierC, StakesOutSignsAndSends) {
  Fetch();
  Do({"expect title \"Tasks\"", "see row \"T-1\"", "f1", "f1", "see 1 \"1\""});
  Do({"shf5", "type \"Id of the stored point\" \"1\""});  // as its corner
  Do({"sim prism P1 1000.018 2050 51.6", "sim aim P1", "f1", "choose 1 \"1\"", "shf5",
      "type \"Id of the stored point\" \"1\"", "sim prism P1 1000.01 2050 51.6", "sim aim P1", "f1", "answer 65 1"});
  s.Do("see 1 \"2\"");
  StakeOut({"P2", "P3"});
  const auto plot = GetJob()->FindFeature(L"Design", 1 << ODM::DbFeatureC::FK_Area);
  EXPECT_EQ(plot->GetDisplayAttributes().GetColour(), 0xFF0000u);
  Do({"answer 50 4", "tab 1", "type 1 \"a < b\"", "back", "back", "f6", "expect title \"T-1\"", "tab 1", "type 2 \"x\"",
      "back", "f6", "tab 1", "see 2 \"x\"", "type 2 \"b\"", "quit", "start 15051", "menu 5", "answer 29 8", "f6"});
  const int before = service.requests;
  Do({"f1", "answer 74 2"});
  Sign();
  Do({"f1", "answer 74 2"});
  Sign();
  EXPECT_EQ(service.requests, before) << "nothing goes out without the signatures";

  // The service says no: the task is not sent.
  service.completion = "False";
  Do({"tab 1", "type 3 \"c\"", "f1", "answer 8001 2"});
  service.completion = "True";
  Do({"f1", "answer 8001 2", "expect title \"Tasks\""});
  EXPECT_EQ(service.Get("Task_No"), "T-1");
  EXPECT_EQ(service.Get("User_Password") + service.Get("Security_Token"), "secretabc");
  EXPECT_EQ(service.Get("Remarks"), "a &lt; b\nb\nc");
  EXPECT_NE(service.lastHead.find("/Complete_Task\""), std::string::npos);
  const char* corners[][3] = {{"1000.010000", "2050.000000", "51.600000"},
                              {"1030.000000", "2050.000000", "51.600000"},
                              {"1030.000000", "2080.000000", "51.600000"}};
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(service.Get("d4p1:Point_ID", i), std::to_string(i + 1));
    EXPECT_EQ(service.Get("d4p1:Point_Type", i), "DEM");
    EXPECT_EQ(service.Get("d4p1:Point_X", i), corners[i][0]);
    EXPECT_EQ(service.Get("d4p1:Point_Y", i), corners[i][1]);
    EXPECT_EQ(service.Get("d4p1:Point_Z", i), corners[i][2]);
  }

  // What came is what lies on the device.
  const fs::path folder = GetJob()->GetInfo().GetPath().parent_path() / "CourierAttach";
  const char* files[] = {"Contractor Signature", "Consultant Signature", "T-1_T-1_qvb", "T-1_DemarcationReport",
                         "T-1_SurveyReport"};
  for (int i = 0; i < 5; ++i) {
    EXPECT_EQ(service.Get("d4p1:Description", i), files[i]);
    const std::string name = files[i] + service.Get("d4p1:File_Type", i),
                      content = Decode(service.Get("d4p1:File_Data", i));
    // The packed job is gone once it has arrived.
    EXPECT_EQ(content, i == 2 ? content : Read(folder / (i < 2 ? name : name.substr(4)))) << name;
    EXPECT_FALSE(content.empty());
    std::ofstream(s.Host().Root() / ("got" + std::to_string(i)), std::ios::binary) << content;
  }
  EXPECT_NE(Read(s.Host().Root() / "got3").find("449.85"), std::string::npos) << "(29.99 * 30) / 2";
  EXPECT_EQ(Read(s.Host().Root() / "got4").find("1@"), std::string::npos);

  int width = 0, height = 0;
  std::vector<uint32_t> ink;
  ASSERT_TRUE(TPI::ReadPicture(s.Host().Root() / "got0", width, height, ink));
  EXPECT_EQ(ink[size_t(100 * width + 200)] >> 24, 255u);
  EXPECT_LT(ink[size_t(100 * width + 200)] & 0xFF, 50u);
  EXPECT_EQ(ink[size_t(300 * width + 200)] >> 24, 0u);

  const fs::path unpacked = s.Host().Root() / "unpacked";
  ASSERT_EQ(std::system(("unzip -q " + (s.Host().Root() / "got2").string() + " -d " + unpacked.string()).c_str()), 0);
  ODM::DbDatabaseInfoC info;
  info.SetPath(unpacked / GetJob()->GetInfo().GetPath().filename());
  const auto copy = ODM::DbDatabaseC::Open(info, ODM::AS_Read_Only);
  EXPECT_EQ(ODM::DbPointResultExtentC(*copy).Count(), 4u);
  EXPECT_FALSE(fs::exists(unpacked / "CourierAttach"));
  Do({"back", "menu 6", "see row \"T-1\"", "back"});
}

// The surveyor walks around the plot, whatever the corners are called.
TEST_F(CourierC, CornersHaveAnyName) {
  service.tasks = {{.number = "T-1",
                    .corners = {{"1", "K", "1000.000", "2050.000", "51.600"},
                                {"A,1", "K", "1030.000", "2050.000", "51.600"},
                                {"3", "K", "1030.000", "2080.000", "51.600"}}}};
  Fetch();
  Do({"f1", "f1", "see 1 \"1\""});
  StakeOut({"P1"});
  s.Do("see 1 \"A,1\"");
  StakeOut({"P2"});
  s.Do("see 1 \"3\"");
  StakeOut({"P3"});
  Do({"answer 50 8", "back", "back", "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"3 of 3\""});
}

// Another job may be chosen in front. What belongs to the task stays in its own, and no other one goes to the office.
TEST_F(CourierC, ATaskKeepsToItsJob) {
  service.tasks = {{.number = "T-1", .type = 51}};
  Fetch();
  Do({"f1", "job use meas site", "f1", "see 1 \"1\""});
  StakeOut({"P1"});
  Do({"back", "back", "f6", "job use meas site"});
  Sign({"job use meas site"});
  Do({"job use meas site", "f1", "answer 8001 2"});
  EXPECT_EQ(service.Get("d4p1:Description", 0), "Contractor Signature");
  EXPECT_EQ(service.Get("d4p1:Description", 1), "T-1_T-1_qvb");
  const std::string archive = Decode(service.Get("d4p1:File_Data", 1));
  EXPECT_EQ(archive.find("site"), archive.npos);
  EXPECT_NE(archive.find("T-1"), archive.npos);
}

// Whatever prefix the service gives its elements.
TEST_F(CourierC, ReadsEveryPrefix) {
  for (const char* prefix : {"b:", "d4p1:", ""}) {
    service.prefix = prefix;
    service.tasks = {{.number = "9"}, {.number = "10"}, {.number = "10A"}};
    Fetch();
    Do({"row \"10\"", "row \"10A\"", "row \"9\"", "f3", "see \"Task No\" \"9\"", "see \"Points\" \"3\xC2\xA0\"",
        "see \"Task Type Arabic\" \"\xD9\x82\"", "expect key f5 \"\"", "f2", "see \"Easting\" \"1000.000\"", "f5",
        "see \"Point id\" \"2\"", "f1", "f1", "back"});
  }
}

TEST_F(CourierC, APegCountsWhereItsPointStillLies) {
  service.tasks = {{.number = "T-1", .type = 62}};
  service.tasks[0].corners[2].type = "";
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1", "P2"});
  Do({"back", "back", "back"});
  service.tasks[0].corners[0].x = "1000.500";
  service.tasks[0].corners[1].z = "51.900";
  Fetch();
  Do({"f1", "answer 119 2", "f1", "see 1 \"1\"", "back", "back", "see row \"T-1\" \"30.12.23\" \"09:05:00\" \"1 of 3\"",
      "command 600", "row \"2\"", "f3", "type \"Point id\" \"K-2\"", "f1", "back", "f6", "answer 119 2", "f1",
      "answer 95 4", "answer 8001 2"});
  EXPECT_EQ(service.Get("d4p1:Point_ID", 0), "2");
  EXPECT_EQ(service.Get("d4p1:Point_ID", 1), "none");
  const std::string report = Read(GetJob()->GetInfo().GetPath().parent_path() / "CourierAttach/SurveyReport.html");
  const size_t unstaked = report.find("not staked out");
  EXPECT_LT(report.find("1000.500"), unstaked);
  EXPECT_LT(unstaked, report.find("1030.000"));
  EXPECT_LT(report.find("<td>0.000"), report.find("not staked out", unstaked + 1)) << "renamed, it keeps its peg";
  EXPECT_NE(report.find("2080.000"), report.npos) << "a corner without a type is one, too";
}

TEST_F(CourierC, ATaskThatCameBackStartsAnew) {
  service.tasks = {{.number = "T-1", .type = 51}};
  Fetch();
  Do({"f1", "f1"});
  StakeOut({"P1", "P2", "P3"});
  s.Do("answer 50 4");
  Sign();
  Do({"f1", "answer 8001 2", "back"});
  service.tasks[0].corners[2] = {"9", "K9", "1030.000", "2081.000", "51.600"};
  s.Advance(60);
  for (int download = 0; download < 2; ++download) {  // the second one changes nothing
    Fetch();
    s.Do("see row \"T-1\"");
    if (download == 0) {
      Do({"f1", "answer 85 4", "f1", "see 1 \"1\""});
      StakeOut({"P1"});
      Do({"back", "back"});
    }
    s.Do("see row \"T-1\" \"30.12.23\" \"09:05:00\" \"1 of 3\"");
    s.Do("back");
    s.Advance(60);
  }
  Do({"back", "start 15051", "menu 5", "answer 29 8", "f6", "f1", "answer 74 2"});
  Sign();
  Do({"f1", "answer 8001 2"});
  EXPECT_EQ(service.Get("d4p1:Point_X", 0), "1000.010000");
  EXPECT_EQ(service.Get("d4p1:Point_X", 1), "1030.000000") << "as designed, which this type of task wants";
  EXPECT_EQ(service.Get("d4p1:Point_Type", 1), " K2");
  EXPECT_EQ(service.Get("d4p1:Point_ID", 2), "9");
  EXPECT_FALSE(GetJob()->FindTechnicalPoint(L"3", SDI::PositionC::CCF_Control).IsValid());
  const std::string report = Read(GetJob()->GetInfo().GetPath().parent_path() / "CourierAttach/SurveyReport.html");
  const size_t unstaked = report.find("not staked out");
  EXPECT_GT(unstaked, report.find("1000.010")) << "the first corner counts";
  EXPECT_NE(report.find("not staked out", unstaked + 1), std::string::npos);
}
}

TEST(JobCourier, HasWordsForAllTexts) { EXPECT_EQ(RSC::TxtC::Check(15051), std::vector<StringC>()); }
}
