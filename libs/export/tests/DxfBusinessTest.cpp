#include "export/dxf/DXF_Business.h"

#include "Drawing.h"
#include "app/Helpers.h"
#include "app/Points.h"
#include "base/Txt.h"

namespace {
std::string Read(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

TEST(DxfBusiness, DrawsTheMeasuringJob) {
  DrawnSiteC site;
  site.Fill(
      "code Tree text=\"Any tree\"\n"
      "point 100\n"
      "  position class=15 north=100 east=200 height=12.3456\n"
      "  code Tree\n"
      "point 2^3\n"
      "  position class=35 north=100 east=210\n"
      "point 3\n"
      "  position class=50 north=100 east=220 height=3\n"
      "line Fence_001 points=100,2^3\n");

  ABL::DMPointFilterSettingC none;  // in the list of points
  none.SetMode(ABL::PFM_Graphic);
  ASSERT_TRUE(ABL::WriteToJob(site.job, [&] {
    ABL::DMPointFilterAccessorC active;
    return active.Attach(*site.job) && active.SetSetting(none) && active.SetOn(true);
  }));
  DXF::DxfBusiness business;
  ASSERT_TRUE(business.Export(StringC::FromPath(site.file)));
  EXPECT_EQ(ReadDxf(site.file),
            "INSERT 0 Control (200.000 100.000 12.346) 0.0\n"
            "TEXT Point_ID (200.100 100.100 12.346) 0.30 '100'\n"
            "TEXT Height (199.900 99.900 12.346) 0.30 '12.346'\n"
            "TEXT Point_code (200.100 99.900 12.346) 0.30 'Tree'\n"
            "INSERT 0 Measured (210.000 100.000 0.000) 0.0\n"
            "TEXT Point_ID (210.100 100.100 0.000) 0.30 '25E3'\n"
            "TEXT Point_code (210.100 99.900 0.000) 0.30 ''\n"
            "POINT 0 (220.000 100.000 3.000)\n"
            "TEXT Point_ID (220.100 100.100 3.000) 0.30 '3'\n"
            "TEXT Height (219.900 99.900 3.000) 0.30 '3.000'\n"
            "TEXT Point_code (220.100 99.900 3.000) 0.30 ''\n"
            "POLYLINE 0 open 3D (200.000 100.000 12.346) (210.000 100.000 0.000)\n");
  const std::string gdal = ReadWithGdal(site.file);  // which loses symbols whose heights are no numbers
  EXPECT_NE(gdal.find("MULTILINESTRING Z ((200.0 100.1 12.3456,200.1 99.9 12.3456)"), gdal.npos) << gdal;
  EXPECT_EQ(std::count(gdal.begin(), gdal.end(), '\n'), 13) << gdal;

  site.Fill(  // a peg with the id of its design; the second measurement counts
      "point 4\n"
      "  position class=15 north=100 east=230 height=5\n"
      "  position class=35 north=101 east=230 height=5\n"
      "  position class=35 north=102 east=230 height=5\n");
  business.GetConfig().m_fSymbolSize = 0.5f;
  ASSERT_TRUE(business.Export(StringC::FromPath(site.folder / "large.dxf")));
  const std::string large = ReadDxf(site.folder / "large.dxf");
  EXPECT_NE(large.find("(200.500 100.500 12.346) 1.50 '100'"), large.npos);
  for (const auto& [place, isDrawn] :
       {std::pair("(230.000 100.000", true), {"(230.000 101.000", false}, {"(230.000 102.000", true}})
    EXPECT_EQ(large.find(place) != large.npos, isDrawn) << place << "\n" << large;
}

TEST(DxfBusiness, KeepsTheOldDrawingWhenItCannotFinish) {
  DrawnSiteC site;
  DXF::DxfBusiness business;
  const StringC path = StringC::FromPath(site.file);
  std::string points;
  for (int i = 0; i < 1000; ++i) points += StrFormatA("point %d\n  position class=35 north=0 east=%d height=0\n", i, i);
  site.Fill(points);
  std::ofstream(site.file) << "old";
  const auto expectOld = [&] {
    EXPECT_EQ(Read(site.file), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(site.folder), {}), 1);
  };

  site.s.CancelAt(50);
  site.s.Invoke([&] { EXPECT_FALSE(business.Export(path)); });
  expectOld();

  site.s.Host().SetFreeSpace(1, 511999);
  EXPECT_FALSE(business.Export(path));
  expectOld();
  site.s.Host().SetFreeSpace(1, 1 << 30);

  {
    const BSS::FullDeviceC full(100000);
    EXPECT_FALSE(business.Export(path));
  }
  expectOld();

  EXPECT_TRUE(business.Export(path));
  EXPECT_NE(Read(site.file), "old");
}

TEST(DxfBusiness, NeedsAJobAFolderAndAName) {
  DXF::DxfBusiness business;
  {
    GUI::ScriptC s;
    EXPECT_FALSE(business.Export(StringC::FromPath(s.Host().Root() / "a.dxf")));
  }
  DrawnSiteC site;
  EXPECT_FALSE(business.Export(StringC::FromPath(site.folder / "missing" / "a.dxf")));
  EXPECT_FALSE(business.Export(StringC::FromPath(site.folder) + L"/"));
  EXPECT_FALSE(business.Export({}));

  const std::filesystem::path working = std::filesystem::current_path();
  std::filesystem::current_path(site.folder);
  EXPECT_TRUE(business.Export(L"site.dxf"));
  std::filesystem::current_path(working);
  EXPECT_EQ(ReadDxf(site.file), "");  // a job without anything
}

TEST(DxfBusiness, HasWordsForAllTexts) { EXPECT_EQ(RSC::TxtC::Check(14051), std::vector<StringC>()); }
}
