#include <gtest/gtest.h>

#include <fstream>

#include "base/Cpi.h"
#include "base/SafeFile.h"
#include "base/TestHost.h"
#include "files/WHK_LabelFile.h"
#include "files/WHK_LayoutFile.h"
#include "files/WHK_Parameters.h"

namespace WHK {
namespace {
class ShotSheetFiles : public testing::Test {
 protected:
  ~ShotSheetFiles() override { DataDeviceInfoC::SetDevice(CPI::deviceLocalMemory); }
  std::filesystem::path PathOf(const char* name) { return host.Root() / "Local/Data" / name; }
  void Write(const char* name, const std::string& text) {
    std::filesystem::create_directories(PathOf(name).parent_path());
    std::ofstream(PathOf(name), std::ios::binary) << text;
  }
  std::string Read(const char* name) { return BSS::ReadFile(PathOf(name)).value_or("none"); }
  BSS::TestHostC host;
};
constexpr double GON = ZETA::PI / 200, DEGREE = ZETA::PI / 180;
}

TEST_F(ShotSheetFiles, RecordsHaveTheNumbersOfTheOffice) {
  LabelBlockC metres({AU_Gon, DU_Metre}), feet({AU_Degrees, DU_Foot});
  for (const double gon : {399.99996, -0.00001, -50.0, 12.34567}) metres.AddAngle(LB_HzFace1, gon * GON);
  for (const double degrees : {12.5125, 359.99999, -0.5}) feet.AddAngle(LB_HzFace1, degrees * DEGREE);
  metres.AddDistance(LB_SlopeDistance, GMP::NaN());
  feet.AddDistance(LB_SlopeDistance, 0.3048);
  const double day = ZETA::CalendarToMjd(2009, 3, 7, 8, 5, 9);
  metres.AddJobDate(day);
  metres.AddDate(day);
  metres.AddTime(LB_Time, day);
  metres.AddText(LB_Surveyor, L"Jos\u00e9\n5=X");
  EXPECT_EQ(metres.GetLines(),
            "7=0.0000\r\n7=0.0000\r\n7=350.0000\r\n7=12.3457\r\n9=-999.999\r\n"
            "50=030709\r\n51=3-7-2009\r\n52=08:05:09\r\n53=Jos\xe9 5=X\r\n");
  EXPECT_EQ(feet.GetLines(), "7=12.3045\r\n7=0.0000\r\n7=359.3000\r\n9=1.000\r\n");
  EXPECT_EQ(FormatNumber(100.125, 2), "100.13") << "as on the screen";
}

TEST_F(ShotSheetFiles, AdditionsAreWholeOrNotThere) {
  Write("a.suv", "50=010224\r\n51=1-");  // the end was cut off
  const std::string before = Read("a.suv");
  {
    AdditionsC files;
    ASSERT_TRUE(files.Append(L"a.suv", "52=08:00:00\r\n") && files.Append(L"new.sta", "P,1,2,3\r\n"));
  }
  EXPECT_EQ(Read("a.suv"), before);
  EXPECT_EQ(Read("new.sta"), "none");
  const std::string longLine(5000, 'x');
  {
    const BSS::FullDeviceC full(1000);
    AdditionsC files;
    EXPECT_FALSE(files.Append(L"a.suv", longLine) || files.Append(L"new.sta", longLine));
  }
  EXPECT_EQ(Read("a.suv"), before);
  EXPECT_EQ(Read("new.sta"), "none");
  LabelBlockC block({});
  block.AddInt(LB_Temperature, 22);
  ASSERT_TRUE(block.AppendTo(L"A.SUV")) << "the name differs only in case";
  EXPECT_EQ(Read("a.suv"), before + "\r\n84=22\r\n");
  for (const wchar_t* name : {L"../a.suv", L"/tmp/a.suv", L"..", L""}) EXPECT_FALSE(block.AppendTo(name));
  DataDeviceInfoC::SetDevice(CPI::deviceSDCard);
  EXPECT_FALSE(block.AppendTo(L"a.suv")) << "there is no card";
}

TEST_F(ShotSheetFiles, PointsComeFromWholeRows) {
  Write("t.cal",
        "Name,East,North,Height\nST1,7,8,9\r\n\"A,\"\"1\"\"\",7,8,9\nK;1.5;2.5;3.5\nH,1,2\nE,,1,2,3\nD;512345,678;"
        "6789012,345;101,250\nZ,1,2,x");
  Write("line.sta", "ST1,1,2,3\r\nST2,4,5,6\r\nST2,-1,-1,-1\r\n");
  CsvPointCollectionC points;
  points.SetPrefix(L"ST");
  ASSERT_TRUE(points.ReadFrom(L"t.cal", L"LINE.STA"));
  EXPECT_EQ(points.GetSkippedCount(PF_Tie), 4);
  EXPECT_EQ(points.Find(L"ST1")->Easting, 7) << "a tie point stands before a station";
  EXPECT_EQ(points.Find(L"ST1", PF_Traverse)->Easting, 1);
  EXPECT_EQ(points.Find(L"ST2")->Easting, -1) << "measured again; and -1 is a coordinate like any other";
  EXPECT_EQ(points.Find(L"D")->Northing, 6789012.345);
  EXPECT_EQ(points.GetCount(PF_Any), 5);
  EXPECT_EQ(points.GetNewName(), StringC(L"ST4"));
  EXPECT_FALSE(points.ReadFrom(L"missing.cal", L"line.sta"));
  EXPECT_EQ(points.GetCount(PF_Any), 5) << "as before";

  EXPECT_FALSE(points.AppendPoint({L"A,B", {}, 1, 2, 3}) || points.AppendPoint({L"A", {}, 1, GMP::NaN(), 3}));
  ASSERT_TRUE(points.AppendPoint({L"\u010c1", {}, 0.0004, 6789012.3456, -2}));
  ASSERT_TRUE(points.AppendPoint({L"A,\"1\"", {}, 7, 8, 9})) << "the office calls it so";
  ASSERT_TRUE(points.ReadFrom(L"", L"line.sta"));
  ASSERT_TRUE(points.Find(L"\u010c1") && points.Find(L"A,\"1\""));
  EXPECT_EQ(points.Find(L"\u010c1")->Northing, 6789012.346);
  EXPECT_EQ(points.Find(L"A,\"1\"")->Easting, 7);
}

TEST_F(ShotSheetFiles, NamesCountUp) {
  const std::pair<const wchar_t*, const wchar_t*> names[] = {
      {L"", L"1"},     {L"19", L"20"}, {L"A9", L"A10"}, {L"129", L"130"}, {L"Z", L"AA"},
      {L"BZ", L"BAA"}, {L"A", L"B"},   {L"P#", L"P$"},  {L"P+", L"P-"},   {L"9999999999999999", L""}};
  for (const auto& [name, next] : names) EXPECT_EQ(GetNextName(name), StringC(next)) << StringC(name).ToUtf8();
}

namespace {
std::string GetParameters(const char* units, const char* kind, const char* scale, const std::string& blocks) {
  return std::string(units) + "\n0.0030 0 0.0040 0 0.0050 1 2 3 4 5 6 7000 8 0.9 1.1\n" + kind +
         " 25 0.2 95 STATION 0.3 " + scale + "\r\nanything\r\n" + blocks;
}
const std::string WAYPOINTS = "BEGIN WAYPOINTS\r\n101,1000,5000,1000,1100,25,100,0,0\r\nEND WAYPOINTS\r\n";
}

TEST_F(ShotSheetFiles, ParametersAreInMetresAndRadians) {
  Write("m.par", GetParameters("G M", "2Dx", "0", WAYPOINTS));
  ParametersC parameters;
  ASSERT_TRUE(parameters.Read(L"m.par"));
  EXPECT_NEAR(parameters.vFaceTolerance, 0.004 * GON, 1e-12);
  EXPECT_EQ(parameters.maxDistance, 7000);
  EXPECT_EQ(parameters.minDistance, 8);
  EXPECT_EQ(parameters.inLineTolerance, 1.1);
  EXPECT_EQ(parameters.stationPrefix, StringC(L"STATI"));
  EXPECT_EQ(parameters.scaleFactor, 1) << "0 stands for none";
  EXPECT_TRUE(parameters.IsReflectorHeight(double(5.0f)) && !parameters.IsReflectorHeight(4.99));

  Write("f.par", "\xEF\xBB\xBF" + GetParameters("D F", "2D", "0.9996", WAYPOINTS));
  parameters.foot = DU_UsFoot;
  ASSERT_TRUE(parameters.Read(L"f.par"));
  EXPECT_NEAR(parameters.backsightTolerance, 50 * DEGREE / 3600, 1e-12);
  EXPECT_NEAR(parameters.maxDistance, 7000 * 1200 / 3937.0, 1e-6);
  EXPECT_EQ(parameters.scaleFactor, 0.9996);

  const std::string broken[] = {"G M 1 2",
                                GetParameters("G M", "2D", "x", WAYPOINTS),
                                GetParameters("G M", "2D", "1", ""),
                                GetParameters("G M", "3D", "1", WAYPOINTS),
                                GetParameters("G M", "2D", "1", "BEGIN WAYPOINTS\n101,1100,0,0,1000,25,100,1,0\n"),
                                GetParameters("G M", "2D", "1", "BEGIN WAYPOINTS\n101,1000,0,0,1100,25,100,1\n")};
  for (const std::string& text : broken) {
    Write("b.par", text);
    EXPECT_FALSE(parameters.Read(L"b.par")) << text;
  }
  EXPECT_EQ(parameters.scaleFactor, 0.9996) << "as before";
}

TEST_F(ShotSheetFiles, TheOfficeMaySetSingleStakes) {
  Write("t.csv", "line,point,east,north,height\n101,12,5000.5,6000,100\n101,12,1,2,3\n101;12.5;7;8\n101,13,1,2,3\n");
  LayoutFileC layout;
  int skipped = 0;
  ASSERT_TRUE(layout.Load(L"t.csv", skipped));
  EXPECT_EQ(skipped, 2);
  ASSERT_TRUE(layout.Find(101, 12));
  EXPECT_EQ(layout.Find(101, 12)->GetX(), 5000.5) << "the first one counts";
  EXPECT_FALSE(layout.Find(101, 12.5) || layout.Find(102, 12));
  EXPECT_FALSE(layout.Load(L"missing.csv", skipped));
}
}
