#include <gtest/gtest.h>

#include <fstream>

#include "app/AblTest.h"
#include "app/Points.h"
#include "export/tests/Reader.h"
#include "geometry/Line.h"
#include "gui/Script.h"
#include "job/Features.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "screens/MainMenu.h"

namespace {
std::string Read(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

struct SiteC {
  GUI::ScriptC s;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("site");
  const std::filesystem::path folder = s.Host().Root() / "Local" / "Data";

  GMP::Point3DC AddPoint(const wchar_t* id, double north, double east, double height) {
    ODM::MeasuredPointS point;
    point.pointId = id;
    point.position = SDI::PositionC::InGrid(north, east, height);
    point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    GMP::Point3DC vertex(east, north, height > SDI::NO_HEIGHT ? height : GMP::NaN());
    vertex.SetID(int(job->StoreMeasuredPoint(point).point.GetUniqueId()));
    return vertex;
  }
  void AddLine(const wchar_t* name, std::initializer_list<GMP::Point3DC> vertices) {
    Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
    for (auto to = vertices.begin() + 1; to != vertices.end(); ++to) shape->AddSegment(GMP::LineC(*(to - 1), *to));
    AddLine(name, shape);
  }
  void AddLine(const wchar_t* name, const Ptr<GMP::PolycurveC>& shape) {
    const auto line = job->Create<ODM::DbFeatureC>();
    line->SetName(name);
    line->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    line->SetGeometry(shape);
  }
  void StartFromMenu() {
    s.Invoke([] { ABL::MainMenuC::Open(); });
    s.Menu(15022);
  }
  void Finish() {
    s.Back();  // the menu
    s.Finish();
  }
};

// The records as a reader of such files sees them, fields parted by "|".
std::string ReadCsv(const std::filesystem::path& path, const char* encoding = "cp1252") {
  return RunProgram(
      "python3 -c 'import csv, sys\n"
      "for r in csv.reader(open(sys.argv[1], encoding=sys.argv[2]), delimiter=\";\"): print(\"|\".join(r))' '" +
      path.string() + "' " + encoding);
}

TEST(VantelOut, WritesTheSegmentsOfEachLine) {
  SiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto p1 = site.AddPoint(L"1", 100, 200, 50), p2 = site.AddPoint(L"2;a", 104, 203, 50);
  const auto p3 = site.AddPoint(L"3", 104, 203, 52), p4 = site.AddPoint(L"4", 110, 211, SDI::NO_HEIGHT);
  site.AddLine(L"Stra\u00DFe", {p1, p2, p3});
  site.AddLine(L"\"L2", {p3, p4});
  GMP::MultipointCurveC bend;
  bend.SetFromPoint(p1);
  const GMP::Point3DC between(200, 104, 50);
  bend.AddPoints(1, &between);
  bend.SetToPoint(p2);
  const Ptr<GMP::PolycurveC> kerb = new GMP::Polyline3DC;
  kerb->AddSegment(bend);
  GMP::CircularArcC halfCircle;
  halfCircle.Create(p2, GMP::Point3DC(203, 109, 50), GMP::Point3DC(203, 106.5, 50), true);
  kerb->AddSegment(halfCircle);
  site.AddLine(L"Kerb", kerb);
  const auto broken = site.job->Create<ODM::DbFeatureC>();
  broken->SetName(L"no shape");
  transaction.Commit();

  site.StartFromMenu();
  site.s.F(1);
  site.s.ExpectMessage(8001);
  EXPECT_NE(site.s.Dump().find("Lines: 3\\nLeft out: 1"), std::string::npos) << site.s.Dump();
  EXPECT_EQ(ReadCsv(site.folder / "site.csv"),  // whole before the user is told
            "Line|Segment|From|To|Length 3D [m]|Length 2D [m]|Total 3D [m]|Total 2D [m]\n"
            "Stra\u00DFe|1|1|2 a|5.000|5.000|5.000|5.000\n"
            "Stra\u00DFe|2|2 a|3|2.000|0.000|7.000|5.000\n"
            "\"L2|1|3|4|10.000|10.000|10.000|10.000\n"
            "Kerb|1|1|2 a|7.000|7.000|7.000|7.000\n"
            "Kerb|2|2 a||7.854|7.854|14.854|14.854\n");
  site.s.Answer(8001, 8);
  site.Finish();
}

TEST(VantelOut, LeavesClosedLinesOutAndWritesAnyLetter) {
  SiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const auto p1 = site.AddPoint(L"1", 100, 200, 50), p2 = site.AddPoint(L"2", 104, 203, 50);
  const auto p3 = site.AddPoint(L"3", 104, 209, 50);
  site.AddLine(L"\u041D\u0438\u0432\u0430", {p1, p2, p3});
  site.AddLine(L"fence", {p1, p2, p3, p1});
  site.AddLine(L"plot", {p1, p2, p3, p1});
  site.job->FindFeature(L"plot", 0xFF)->SetFeatureKind(ODM::DbFeatureC::FK_Area);  // which is no line
  transaction.Commit();
  site.StartFromMenu();
  site.s.F(1);
  EXPECT_NE(site.s.Dump().find("Lines: 1\\nLeft out: 1"), std::string::npos) << site.s.Dump();
  EXPECT_EQ(ReadCsv(site.folder / "site.csv", "utf-8-sig"),
            "Line|Segment|From|To|Length 3D [m]|Length 2D [m]|Total 3D [m]|Total 2D [m]\n"
            "Нива|1|1|2|5.000|5.000|5.000|5.000\n"
            "Нива|2|2|3|6.000|6.000|11.000|11.000\n");
  EXPECT_TRUE(Read(site.folder / "site.csv").starts_with("\xEF\xBB\xBF"));
  site.s.Answer(8001, 8);
  site.Finish();
}

TEST(VantelOut, AsksBeforeItStarts) {
  SiteC site;
  const std::filesystem::path file = site.folder / "site.csv";
  std::filesystem::create_directories(site.folder);
  std::ofstream(file) << "old";
  site.StartFromMenu();
  site.s.F(1);
  site.s.Answer(8004, 8);
  EXPECT_EQ(Read(file), "old");
  site.s.Do("type 3 \"\"");
  site.s.F(1);
  site.s.Answer(66, 2);
  site.s.Do("type 3 \"CON\"");  // no card takes it
  site.s.F(1);
  site.s.Answer(1066, 2);

  site.s.Do("type 3 \"walls\"");
  site.s.Do("see 3 \"walls.csv\"");
  site.s.Host().SetFreeSpace(1, 511999);
  site.s.F(1);
  site.s.Answer(8007, 2);
  EXPECT_FALSE(std::filesystem::exists(site.folder / "walls.csv"));
  site.s.Host().SetFreeSpace(1, 512000);
  site.s.F(1);
  site.s.Answer(8001, 4);  // another one
  EXPECT_TRUE(std::filesystem::exists(site.folder / "walls.csv"));
  site.s.Do("command 600");
  site.s.Back();
  site.s.Do("see 3 \"walls.csv\"");
  site.s.Back();
  site.Finish();
}

// No file may grow beyond the limit: the write fails as on a full card.
TEST(VantelOut, KeepsTheOldFileWhenItCannotFinish) {
  SiteC site;
  const std::filesystem::path file = site.folder / "site.csv";
  std::filesystem::create_directories(site.folder);
  std::ofstream(file) << "old";
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  for (int i = 0; i < 1000; ++i) site.AddLine(L"A line with a long name", {{0, 0, 0}, {1000, 1000, 0}});
  transaction.Commit();
  site.StartFromMenu();

  {
    const BSS::FullDeviceC full(40000);
    site.s.F(1);
    site.s.Answer(8004, 4);
  }

  site.s.Answer(8003, 2);
  EXPECT_EQ(Read(file), "old");
  site.s.CancelAt(50);
  site.s.F(1);
  site.s.Answer(8004, 4);
  EXPECT_EQ(Read(file), "old");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(site.folder), {}), 1);
  site.s.Back();
  site.Finish();
}

TEST(VantelOut, WaitsForTheCard) {
  SiteC site;
  site.s.Host().InsertDevice(8);
  site.StartFromMenu();
  site.s.Do("choose 5 0/7068");
  site.s.Host().RemoveDevice(8);
  site.s.F(1);
  site.s.ExpectMessage(6401);
  site.s.Host().InsertDevice(8);
  site.s.Answer(6401, 2);
  site.s.Answer(8001, 8);
  EXPECT_TRUE(std::filesystem::exists(site.s.Host().Root() / "SD" / "Data" / "site.csv"));
  site.Finish();
}

TEST(VantelOut, RemembersToWriteBesideTheJob) {
  SiteC site;
  site.StartFromMenu();
  site.s.Do("choose 4 0/8170");
  site.s.F(1);
  EXPECT_NE(site.s.Dump().find("/Export/site.csv\\nExport finished."), std::string::npos) << site.s.Dump();
  site.s.Answer(8001, 8);
  EXPECT_TRUE(std::filesystem::exists(site.job->GetInfo().GetPath().parent_path() / "Export" / "site.csv"));
  site.s.Menu(15022);
  site.s.Do("see 4 0/8170");
  site.s.F(1);
  site.s.Answer(8004, 8);
  site.s.Back();
  site.Finish();
}

TEST(VantelOut, HandsTheFileOver) {
  SiteC site;
  const std::filesystem::path drive = site.s.Host().Root() / "drive";
  std::filesystem::create_directories(drive / "Reports");
  site.s.Do("command 764");
  site.s.Do("type \"Sender of mails\" \"crew@example.org\"");
  site.s.Do("type \"Address of the cloud drive\" \"file://" + drive.string() + '"');
  site.s.F(1);
  site.StartFromMenu();
  site.s.Do("type \"E-mail to\" \"office@example.org\"");
  site.s.Do("tick \"Copy to the cloud drive\"");
  site.s.F(1);
  ASSERT_TRUE(site.s.WaitFor([&] { return site.s.Dump().find("Password") != std::string::npos; }, 10));
  EXPECT_FALSE(std::filesystem::is_empty(site.s.Host().Root() / "Local" / "Outbox"));
  site.s.Do("type 1 \"user\"");
  site.s.Do("type 2 \"secret\"");
  site.s.F(1);
  site.s.Do("row \"Reports\"");
  site.s.Do("confirm");
  site.s.F(1);
  site.s.Answer(8001, 8);
  EXPECT_TRUE(std::filesystem::exists(drive / "Reports" / "site.csv"));
  site.Finish();
}

TEST(VantelOut, NeedsAJob) {
  GUI::ScriptC s;
  s.Start(15022);
  s.F(1);
  s.Answer(8012, 2);
  s.Back();
  s.Finish();
}
}
