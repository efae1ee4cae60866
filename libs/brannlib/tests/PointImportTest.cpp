#include <fstream>

#include "Pegs.h"
#include "app/HostNumbers.h"
#include "base/Cpi.h"
#include "brannlib/survey/points/ABLEx_PointImport.h"
#include "brannlib/survey/points/ABLEx_PointRecords.h"
#include "job/JobText.h"
#include "job/NewPoint.h"

namespace ABLEx {
class PegImportC : public PointImportI {
 public:
  std::vector<FormatT> GetFormats() const override {
    return {{1, L"Pegs", "*.csv", 1, L"File", L"id, easting, northing, height", {.headerLines = 1}}};
  }
  bool Take(const IO::TextRecordC& line, int, ODM::DbDatabaseC& job) override {
    const StringC id = line.GetText(0);
    double east = 0, north = 0, height = 0;
    if (line.GetCount() > 4 || !ClaimId(id)) return false;
    ODM::GetOrCreatePoint(job, id);
    const bool isRead = line.GetNumber(1, east) == IO::TextRecordC::FT_Ok &&
                        line.GetNumber(2, north) == IO::TextRecordC::FT_Ok &&
                        line.GetNumber(3, height) == IO::TextRecordC::FT_Ok;
    return isRead && CreateControlPoint(job, id, east, north, height).IsValid();
  }
  StringC GetText(int what, int a, int b) const override { return StringC::Formatted(L"%d: %d, %d", what, a, b); }
};

class PointImport : public SurveySite {
 protected:
  PointImport() {
    StringC folder;
    CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::eLocalMemory, 1, folder);
    std::filesystem::create_directories(folder.ToPath());
    path = folder.ToPath() / "pegs.csv";
  }
  void Write(const std::string& text) { std::ofstream(path) << text; }
  void Open() {
    Start(std::make_unique<PointImportControllerC>(pegs, std::make_unique<PegImportC>(), 105, ABL::LINE_DATA_JOB));
    s.Do("choose \"File\" \"pegs.csv\"");
  }
  static std::string Lines(int count) {
    std::string text = "id,e,n,h\n";
    for (int i = 1; i <= count; ++i) text += "P" + std::to_string(i) + ",1000.5,2000.25,50\n";
    return text;
  }
  uint32_t Count() const { return uint32_t(Stored(SDI::PositionC::CC_Control).size()) - 1; }  // without the station
  std::filesystem::path path;
  PegsC pegs{job};
};

TEST_F(PointImport, BadLinesAreToldAndLeaveNothing) {
  Write(
      "\xEF\xBB\xBFid,e,n,h\nA1,1000,2000,50\r\nA1,1001,2000,50\n\nA2345678901234567,1,2,3\nA3,x,2000,50\nA3,1003,2000,"
      "50\n");
  Open();
  s.F(1);
  EXPECT_NE(s.Dump().find("8001: 2, 3"), std::string::npos) << s.Dump();
  EXPECT_NE(s.Dump().find("3, 5, 6"), std::string::npos) << s.Dump();
  s.Answer(GUI::MessageDialogC::MBR_Yes);  // another file
  EXPECT_EQ(Count(), 2u);
  Write("");
  s.F(1);
  EXPECT_NE(s.Dump().find("8004"), std::string::npos) << s.Dump();
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  s.Host().SetFreeSpace(ABL::AppSystemInfoC::eLocalMemory, 400 * 1024);
  Write(Lines(3));
  s.F(1);
  EXPECT_NE(s.Dump().find("8008"), std::string::npos) << s.Dump();
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  EXPECT_EQ(Count(), 2u);
  s.Back();
  s.Finish();
}

TEST_F(PointImport, TellsOnceWhatWasFoundFromPointsThatLieElsewhereNow) {
  std::string text;
  for (const std::string id : {"P1", "P2", "P3"}) {
    const std::string place = id == "P3" ? "north=2000.25 east=1000.5 height=50" : "north=2010 east=1000 height=50";
    text += "point " + id + "\n  position class=35 " + place + "\npoint H" + id +
            "\n  position class=20 north=2010 east=1005 height=50\napplication " + id +
            " kind=3 type=10162\n  results\n    _Aux_Point=@" + id +
            "\n    _Bearing=0.0\n    _HorizDist=5.0\n  role HiddenPoint point=H" + id + " section=0\n";
  }
  std::istringstream lines(text);
  ODM::FillJob(*job, lines);
  Write(Lines(3));
  Open();
  s.F(1);
  EXPECT_EQ(s.Infos(), std::vector<StringC>{L"Hidden points found from P1, P2 stay where they are: 2."});
  s.Answer(GUI::MessageDialogC::MBR_No);
}

TEST_F(PointImport, CancelledPointsThatWereReadStay) {
  Write(Lines(1200));
  Open();
  s.CancelAt(50);
  s.F(1);
  s.Answer(GUI::MessageDialogC::MBR_Yes);
  EXPECT_NE(s.Dump().find("8009"), std::string::npos) << s.Dump();
  EXPECT_GE(Count(), 500u);
  EXPECT_LT(Count(), 1200u);
  EXPECT_EQ(ODM::DbAbstractPointExtentC(*job).Count(), Count() + 1) << "none half";
  s.Answer(GUI::MessageDialogC::MBR_Ok);
}

TEST_F(PointImport, TheFileOfTheLastTimeIsChosenAgain) {
  Write(Lines(1));
  std::filesystem::copy_file(path, path.parent_path() / "a.csv");
  Open();
  s.Back();
  Start(std::make_unique<PointImportControllerC>(pegs, std::make_unique<PegImportC>(), 105, ABL::LINE_DATA_JOB));
  EXPECT_NE(s.Dump().find("pegs.csv"), std::string::npos) << s.Dump();
  s.Back();
  std::filesystem::remove(path);
  Start(std::make_unique<PointImportControllerC>(pegs, std::make_unique<PegImportC>(), 105, ABL::LINE_DATA_JOB));
  EXPECT_NE(s.Dump().find("File = a.csv"), std::string::npos) << s.Dump();
}

TEST_F(PointImport, AnotherDeviceShowsItsFirstFile) {
  s.Host().InsertDevice(ABL::AppSystemInfoC::eSDCard);
  StringC card;
  ASSERT_TRUE(CPI::SensorC::GetInstance()->GetPath(ABL::AppSystemInfoC::eSDCard, 1, card));
  std::filesystem::create_directories(card.ToPath());
  std::ofstream(card.ToPath() / "card.csv") << Lines(1);
  Start(std::make_unique<PointImportControllerC>(pegs, std::make_unique<PegImportC>(), 105, ABL::LINE_DATA_JOB));
  s.F(1);
  EXPECT_EQ(s.Messages().back().text, L"5: 0, 0") << "no file is there to choose";
  s.Answer(GUI::MessageDialogC::MBR_Ok);
  s.Do("choose 1 \"SD card\"");
  EXPECT_NE(s.Dump().find("File = card.csv"), std::string::npos) << s.Dump();
}
}
