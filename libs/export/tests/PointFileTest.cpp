#include "export/app/EXP_PointFile.h"

#include "Site.h"

namespace {
constexpr int APP_ID = 16998;

struct PointsC : EXP::PointFileC {
  PointsC() : PointFileC(APP_ID, L"xyz") {}
  void WritePoint(IO::StreamWriterC& file, const StringC& id, const GMP::Point3DC& place) override {
    file.Format("%.1f %.1f ", place.GetX(), place.GetY()).WriteReal(place.GetZ(), 1).Format(" %s\n", id);
  }
};

TEST(PointFile, HasEachPointAndReplacesTheFormerFile) {
  constexpr int done = 8001, exists = 8004;
  SiteC site;
  site.s.Start(std::make_unique<PointsC>(), APP_ID);
  site.s.F(1);
  site.s.Answer(done, 8);
  EXPECT_EQ(site.GetFiles().at("site.xyz"), "") << "a job without points";
  site.AddPoint(L"Tür", {2010, 1030, 50});
  site.AddPoint(L"Wall", {2020, 1040, -9e10});
  site.s.Start(std::make_unique<PointsC>(), APP_ID);
  site.s.F(1);
  site.s.Answer(exists, GUI::MessageDialogC::MBR_Yes);
  site.s.Answer(done, 8);
  EXPECT_EQ(site.GetFiles().at("site.xyz"), "1030.0 2010.0 50.0 Tür\n1040.0 2020.0  Wall\n");
  site.s.Finish();
}
}
