#include <gtest/gtest.h>

#include <fstream>

#include "VIZ_ConvToDB.h"
#include "app/AblTest.h"
#include "app/Helpers.h"
#include "gui/Script.h"
#include "job/JobText.h"
#include "job/Points.h"
#include "screens/MainMenu.h"

namespace {
TEST(DutchNormImport, OnlyWholeRecordsArePoints) {
  using namespace VIZ;
  const struct {
    const wchar_t* line;
    LineKindT kind;
    const wchar_t* number = L"";
    double easting = 0, northing = 0;
  } cases[] = {
      {L"04N12345    X  1234567Y -7654321", LK_Point, L"12345", 1234.567, -7654.321},
      {L"04Y        7CTREE     N  a b    X        9N9        ", LK_Point, L"  a b", 0.009, 0.007},
      {L"01N1        X        1Y        1", LK_Other},
      {L"04N1        X        1", LK_Other},
      {L"04A1        B2        C3        D4        E5        X        1Y        1N1", LK_Other},  // beyond
      {L"04N1        X        1Y    12a45", LK_Damaged},
      {L"04N1        X        1Y     1e20", LK_Damaged},
      {L"04N1        X        1Y    123", LK_Damaged},  // cut off
      {L"04N         X        1Y        1", LK_Damaged},
  };
  for (const auto& c : cases) {
    PointT point;
    EXPECT_EQ(ReadPoint(c.line, point), c.kind) << StringC(c.line).ToUtf8();
    if (c.kind != LK_Point) continue;
    EXPECT_EQ(point.number, c.number);
    EXPECT_DOUBLE_EQ(point.easting, c.easting);
    EXPECT_DOUBLE_EQ(point.northing, c.northing);
  }
}

TEST(DutchNormImport, AllPointsOrNone) {
  GUI::ScriptC s;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("site");
  const std::filesystem::path path = s.Host().Root() / "Local" / "Data" / "plan.sfn";
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path) << std::string(150, '-') + "04N9        X        1Y        1\n"  // one long line
                      << "04N1        X   155000Y   463000\n04N2        X   155010Y   463000\n";
  const auto countPoints = [&] { return ODM::DbTechnicalPointExtentC(*job).Count(); };
  s.Invoke([] { ABL::MainMenuC::Open(); });
  s.Menu(15007);
  s.Do("choose 7 \"plan\"");

  s.CancelAt(100);
  s.F(1);
  s.Do("expect info 15007/10");
  EXPECT_EQ(countPoints(), 0u);
  for (const int writes : {0, 3, 6}) {
    ODM::FailNext(ODM::DbErrorC::EC_DiskFull, writes);
    s.F(1);
    ODM::FailNext(0, 0);
    s.Answer(7777, 2);
    EXPECT_EQ(countPoints(), 0u) << writes;
  }
  std::filesystem::rename(path, path.string() + ".away");
  s.F(1);
  s.Answer(EXP::RC_File, 2);
  std::filesystem::rename(path.string() + ".away", path);

  s.F(1);
  s.Answer(EXP::RC_Ok, 4);
  EXPECT_EQ(countPoints(), 2u);
  GMP::Point3DC place;
  const auto imported = job->FindTechnicalPoint(L"2", 255);
  EXPECT_TRUE(ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(imported, place, false));
  EXPECT_EQ(imported->GetPosition().GetCRS().GetHeightKind(), SDI::CrsC::HK_Undefined) << "exports name the kind";
  EXPECT_TRUE(place.GetX() == 155.01 && place.GetY() == 463 && GMP::IsNAN(place.GetZ()));
  s.Back();
  s.Back();
  s.Finish();
}
}
