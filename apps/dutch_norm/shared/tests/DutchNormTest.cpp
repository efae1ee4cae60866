#include <gtest/gtest.h>

#include <fstream>
#include <numbers>

#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "app/Jobs.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/jobs/ODMEx_SightedPoint.h"
#include "files/VIZ_ExchangeFiles.h"
#include "files/VIZ_PointCodes.h"
#include "gui/TabbedDialog.h"
#include "hidden/VIZ_HiddenPtModel.h"
#include "hidden/VIZ_HiddenPtResult.h"
#include "job/Codes.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/JobText.h"
#include "job/Measurement.h"
#include "job/NewPoint.h"
#include "job/VIZ_Backup.h"
#include "job/VIZ_QvbCodesHelper.h"
#include "map/MapCtrl.h"
#include "map/Scene.h"
#include "measure/GblMeasurement.h"
#include "measure/Setup.h"
#include "measure/Sim.h"
#include "measure/TblMeasurement.h"
#include "quality/VIZ_CheckQuality.h"

namespace VIZ {
namespace {
using PointT = ODM::DbTechnicalPointRefC;

Ptr<BaseSurveyModelC> MakeModel() {
  return Ptr<BaseSurveyModelC>(new BaseSurveyModelC(Ptr<ConfigModelC>(new ConfigModelC),
                                                    Ptr<ABL::SurveyModelC>(new TBL::SurveyModelC),
                                                    Ptr<ABL::SurveyModelC>(new GBL::SurveyModelC)));
}
void Fill(ODM::DbDatabaseC& job, const std::string& text) {
  std::istringstream lines(text);
  ODM::FillJob(job, lines);
}
PointT Find(ODM::DbDatabaseC& job, const std::string& id) {
  return job.FindTechnicalPoint(StringC(id), SDI::PositionC::CCF_All);
}
// What an exchange file tells of each sight, in its order: point and line code.
std::string Arrange(ODM::DbDatabaseC& job) {
  const PointCodesC codes(job);
  std::vector<SightS> sights;
  const ODM::DbTechnicalPointSortCriterionC byAge(false);
  for (const auto& point : ODM::DbTechnicalPointExtentC(job).Select(nullptr, &byAge))
    if (point->GetPosition().GetCoordinateSubClass() != SDI::PositionC::CSC_TPS_HiddenPoint)  // it is in no file
      sights.push_back({point, {}, codes.Get(point)});
  std::string order;
  for (const SightS& sight : codes.Arrange(sights))
    order += (sight.point->GetPointId() + sight.codes.lineCode.Left(2)).ToUtf8();
  return order;
}
std::vector<std::string> ReadLines(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  std::vector<std::string> lines;
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  return lines;
}

// ---- Lines and areas

// A half circle of radius 5 from W over N to E, with straights on either side.
constexpr const char* HALF_CIRCLE =
    "point A\n  position class=35 north=0 east=-20 height=1\n"
    "point W\n  position class=35 north=0 east=-5 height=1\n"
    "point N\n  position class=35 north=5 east=0 height=1\n"
    "point E\n  position class=35 north=0 east=5 height=1\n"
    "point Z\n  position class=35 north=0 east=25 height=1\n";

struct LineCaseS {
  const char* name;
  std::vector<std::pair<LineCodeT, const char*>> points;
  int kind, segments;
  double length;
};

TEST(DutchNormLines, PointsMakeOneLineOrArea) {
  SIM::SiteC site("lines");
  Fill(*site.job, HALF_CIRCLE);
  const double half = 5 * std::numbers::pi;
  const int line = ODM::DbFeatureC::FK_Line, area = ODM::DbFeatureC::FK_Area;
  const LineCaseS cases[] = {
      {"two points", {{LC_Begin, "A"}, {LC_Close, "W"}}, line, 1, 15},
      {"a point beside it", {{LC_Begin, "A"}, {LC_Point, "N"}, {LC_Continue, "W"}, {LC_Close, "E"}}, line, 2, 25},
      {"an arc alone", {{LC_Begin, "W"}, {LC_Arc, "N"}, {LC_Close, "E"}}, line, 1, half},
      {"an arc that is seen late",
       {{LC_Begin, "W"}, {LC_Continue, "N"}, {LC_Arc, "N"}, {LC_Continue, "N"}, {LC_Close, "E"}},
       line,
       1,
       half},
      {"an arc in the middle",
       {{LC_Begin, "A"}, {LC_Continue, "W"}, {LC_Arc, "N"}, {LC_Continue, "E"}, {LC_Close, "Z"}},
       line,
       3,
       15 + half + 20},
      {"a ring",
       {{LC_Begin, "W"}, {LC_Continue, "N"}, {LC_Continue, "E"}, {LC_Close, "W"}},
       line,
       3,
       10 + 2 * std::hypot(5, 5)},
      {"a half round", {{LC_Begin, "W"}, {LC_Arc, "N"}, {LC_Continue, "E"}, {LC_Close, "W"}}, line, 2, half + 10},
      {"a loop at its end",
       {{LC_Begin, "A"}, {LC_Continue, "W"}, {LC_Continue, "N"}, {LC_Continue, "E"}, {LC_Close, "W"}},
       line,
       4,
       15 + 10 + 2 * std::hypot(5, 5)},
      {"what follows the end", {{LC_Begin, "A"}, {LC_Close, "W"}, {LC_Continue, "Z"}}, line, 1, 15},
      {"an area", {{LC_Begin, "W"}, {LC_Rectangle, "N"}, {LC_Close, "E"}}, area, 2, 2 * std::hypot(5, 5)}};
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", LC_Arc, Find(*site.job, "N"));  // by a kerb that was measured before
  for (const LineCaseS& one : cases) {
    SCOPED_TRACE(one.name);
    const unsigned before = ODM::DbFeatureExtentC(*site.job).Count();
    for (const auto& [code, point] : one.points) EXPECT_TRUE(codes.StoreLine(code, Find(*site.job, point)));
    ODM::DbFeatureIteratorC features;
    ODM::DbFeatureExtentC(*site.job).Select(features);
    ASSERT_EQ(features.Count(), before + 1);
    ASSERT_TRUE(features.Last());
    EXPECT_EQ(features.GetCurrent()->GetFeatureKind(), one.kind);
    const auto shape = PtrCast<GMP::PolycurveC>(features.GetCurrent()->GetGeometry());
    ASSERT_TRUE(shape);
    EXPECT_EQ(shape->GetSegmentCount(), one.segments);
    EXPECT_NEAR(shape->GetLength(), one.length, 1e-6);
  }
}

TEST(DutchNormLines, GoOnAfterARestartAndWithoutPointsThatWereDeleted) {
  constexpr const char* OTHER = "point X\n  position class=35 north=30 east=30 height=1\n";
  SIM::SiteC site("restart");
  Fill(*site.job, "point P\n  position class=35 north=50 east=0\npoint Q\n  position class=35 north=60 east=0\n");
  Fill(*site.job, HALF_CIRCLE);
  Fill(*site.job, OTHER);
  Ptr<BaseSurveyModelC> run = MakeModel();
  const auto measure = [&](LineCodeT code, const char* id) {
    QvbCodesHelperC codes(run.p);
    EXPECT_TRUE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", code, Find(*site.job, id)));
    EXPECT_TRUE(codes.StoreLine(code, Find(*site.job, id)));
    ODM::DbFeatureIteratorC lines;
    ODM::DbFeatureExtentC(*site.job).Select(lines);
    EXPECT_LE(lines.Count(), 2U);
    return lines.Last() ? PtrCast<GMP::PolycurveC>(lines.GetCurrent()->GetGeometry())->GetLength() : 0;
  };
  measure(LC_Begin, "P");
  measure(LC_Close, "Q");
  measure(LC_Begin, "A");
  run = MakeModel();
  measure(LC_Continue, "X");
  ABL::DeletePoint(Find(*site.job, "X"), ABL::DeletionT::WithCorners);
  EXPECT_NEAR(measure(LC_Continue, "W"), 15, 1e-6);
  run = MakeModel();
  for (const char* id : {"A", "Q"}) {  // measured again, to check the station
    const auto again = Find(*site.job, id)->GetPosition();
    ABL::WriteToJob(site.job, [&] { return ODM::CreateTechnicalPoint(*site.job, StringC(id), again), true; });
  }
  measure(LC_Arc, "N");
  run = MakeModel();
  EXPECT_NEAR(measure(LC_Continue, "E"), 15 + 5 * std::numbers::pi, 1e-6);
  ABL::DeletePoint(Find(*site.job, "N"), ABL::DeletionT::WithCorners);  // no arc any more
  ABL::DeletePoint(Find(*site.job, "A"), ABL::DeletionT::Yes);
  EXPECT_NEAR(measure(LC_Close, "Z"), 45, 1e-6);
  ABL::DeletePoint(Find(*site.job, "Z"), ABL::DeletionT::WithCorners);
  Fill(*site.job, "point Z\n  position class=35 north=0 east=35 height=1\n");
  EXPECT_NEAR(measure(LC_Close, "Z"), 55, 1e-6);
  for (const auto answer : {ABL::DeletionT::WithCorners, ABL::DeletionT::Yes}) {  // its last two
    for (const char* id : {"Z", "E"}) ABL::DeletePoint(Find(*site.job, id), answer);
    Fill(*site.job, "point E\n  position class=35 north=0 east=5\npoint Z\n  position class=35 north=0 east=35\n");
    EXPECT_NEAR(measure(LC_Continue, "E"), 25, 1e-6);
    EXPECT_NEAR(measure(LC_Close, "Z"), 55, 1e-6);
  }
  ABL::DeletePoint(Find(*site.job, "A"), ABL::DeletionT::Yes);  // the other measurement, too
  EXPECT_EQ(Arrange(*site.job), "ST1P1 Q8 W1 Q7 E2 Z8 ") << "the line begins with the first point that is left";
  run = MakeModel();
  Fill(*site.job, OTHER);
  EXPECT_NEAR(measure(LC_Continue, "X"), 55, 1e-6);

  QvbCodesHelperC codes(run.p);
  EXPECT_TRUE(codes.StoreLine(LC_Begin, Find(*site.job, "W")) && codes.StoreLine(LC_Continue, Find(*site.job, "E")));
  ODM::DbFeatureIteratorC lines;
  ODM::DbFeatureExtentC(*site.job).Select(lines);
  ASSERT_TRUE(lines.Last() && ABL::WriteToJob(site.job, [&] { return lines.GetCurrent().Delete(), true; }));
  EXPECT_TRUE(codes.StoreLine(LC_Continue, Find(*site.job, "Z")));
  EXPECT_EQ(ODM::DbFeatureExtentC(*site.job).Count(), lines.Count() - 1) << "it begins anew when the line was deleted";
}

TEST(DutchNormLines, AnArcStaysWhenItsEndIsMeasuredAgain) {
  SIM::SiteC site("arc");
  Fill(*site.job, HALF_CIRCLE);
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  for (const auto& [code, id] : {std::pair(LC_Begin, "W"), {LC_Arc, "N"}, {LC_Close, "Z"}})
    EXPECT_TRUE(codes.StoreLine(code, Find(*site.job, id)));
  ABL::DeletePoint(Find(*site.job, "Z"), ABL::DeletionT::Yes);
  EXPECT_TRUE(codes.StoreLine(LC_Close, Find(*site.job, "E")));
  auto lines = ODM::DbFeatureExtentC(*site.job).Select();
  ASSERT_EQ(lines.Count(), 1U);
  EXPECT_NEAR(PtrCast<GMP::PolycurveC>((*lines.begin())->GetGeometry())->GetLength(), 5 * std::numbers::pi, 1e-6);
}

TEST(DutchNormLines, TheFilesHaveEachLineAsFarAsTheyHaveItsCorners) {
  SIM::SiteC site("outline");
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  const auto measure = [&](LineCodeT code, const std::string& id, const std::string& place) {
    Fill(*site.job, "point " + id + "\n  position class=35 height=1 " + place + "\n");
    EXPECT_TRUE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", code, Find(*site.job, id)));
    EXPECT_TRUE(codes.StoreLine(code, Find(*site.job, id)));
  };
  measure(LC_Begin, "W", "north=0 east=-5");
  measure(LC_Continue, "N", "north=5 east=0");
  measure(LC_Continue, "E", "north=0 east=5");
  const auto overwrite = [&](const char* id, LineCodeT code) {
    std::vector<PointT> former;
    for (const auto& sight : Find(*site.job, id)->GetAbstractPoint()->GetTechnicalPoints().Select())
      former.push_back(sight);
    ABL::WriteToJob(site.job, [&] {
      const PointT now = ODM::CreateTechnicalPoint(*site.job, StringC(id), former.front()->GetPosition());
      ABL::Replace(former, now);
      return codes.StoreLine(code, now);
    });
  };
  const auto add = [&](const char* id, LineCodeT code) {
    ABL::WriteToJob(site.job, [&] {
      return codes.StoreLine(code,
                             ODM::CreateTechnicalPoint(*site.job, StringC(id), Find(*site.job, id)->GetPosition()));
    });
  };
  overwrite("N", LC_Point);
  overwrite("W", LC_Close);
  measure(LC_Begin, "H", "subclass=14 north=9 east=0");  // hidden: it is in neither file
  measure(LC_Rectangle, "K", "north=9 east=5");
  measure(LC_Begin, "I", "subclass=14 north=20 east=0");
  measure(LC_Arc, "A", "north=25 east=5");
  measure(LC_Continue, "B", "north=20 east=10");
  measure(LC_Begin, "J", "subclass=14 north=30 east=0");
  measure(LC_Close, "C", "north=30 east=5");
  add("E", LC_Begin);
  measure(LC_Continue, "F", "north=0 east=9");
  measure(LC_Continue, "D", "north=1 east=9");
  measure(LC_Continue, "L", "subclass=14 north=3 east=9");
  measure(LC_Continue, "G", "north=3 east=12");
  overwrite("E", LC_Point);
  ABL::DeletePoint(Find(*site.job, "D"), ABL::DeletionT::Yes);
  measure(LC_Begin, "P", "north=50 east=0");
  overwrite("P", LC_Begin);
  measure(LC_Continue, "Q", "north=50 east=5");
  measure(LC_Continue, "R", "north=55 east=5");
  add("P", LC_Close);
  measure(LC_Begin, "X", "north=60 east=0");  // round
  measure(LC_Continue, "T", "north=65 east=5");
  add("T", LC_Arc);  // as was seen too late
  measure(LC_Continue, "U", "north=60 east=10");
  measure(LC_Arc, "V", "north=55 east=5");
  overwrite("X", LC_Close);
  int place = 0;
  for (const auto& [id, code] : {std::pair("a", LC_Begin), {"b", LC_Continue}, {"c", LC_Arc}, {"d", LC_Close}}) {
    measure(code, id, "north=" + std::to_string(70 + place * place) + " east=" + std::to_string(place));
    ++place;
  }
  ABL::DeletePoint(Find(*site.job, "b"), ABL::DeletionT::WithCorners);  // where the arc began: it is none any more
  measure(LC_Begin, "e", "north=90 east=0");
  measure(LC_Close, "f", "north=90 east=5");
  add("f", LC_Begin);  // the next wall begins there
  measure(LC_Continue, "g", "north=95 east=5");
  measure(LC_Close, "h", "north=95 east=9");
  overwrite("g", LC_Point);
  EXPECT_EQ(Arrange(*site.job),
            "ST1K1 A1 B2 C1 E1 F2 G1 P1 Q2 R2 P8 X1 T4 T7 U2 V4 X8 a1 c2 d8 e1 f8 f1 g2 h8 W1 N2 E2 W8 ");
}

TEST(DutchNormCodes, APointKeepsItsCodeAndAFailedOneIsNotWritten) {
  SIM::SiteC site("codes");
  Fill(*site.job, HALF_CIRCLE);
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  EXPECT_TRUE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", LC_Begin, Find(*site.job, "A")));
  EXPECT_FALSE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"M09", LC_Point, Find(*site.job, "A")));
  const PointCodesS stored = PointCodesC(*site.job).Get(Find(*site.job, "A"));
  EXPECT_EQ(stored.classCode, StringC(L"B01"));
  EXPECT_EQ(stored.lineCode.Left(2), StringC(L"1 "));

  // Measured once more within a wall, a point that stood alone is its corner. The wall begins where it began.
  EXPECT_TRUE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", LC_Point, Find(*site.job, "N")));
  EXPECT_TRUE(codes.StoreLine(LC_Begin, Find(*site.job, "A")));
  for (const auto& [id, lineCode] : {std::pair("N", L"2 "), {"A", L"1 "}}) {
    EXPECT_TRUE(codes.StoreLine(LC_Continue, Find(*site.job, id)));
    EXPECT_EQ(PointCodesC(*site.job).Get(Find(*site.job, id)).lineCode.Left(2), StringC(lineCode)) << id;
  }
  const auto getLineCode = [&](const PointT& sight) { return PointCodesC(*site.job).Get(sight).lineCode.Left(2); };
  const auto measureAgain = [&](LineCodeT code, const PointT& first) {
    PointT sight;
    ABL::WriteToJob(site.job, [&] {
      sight = ODM::CreateTechnicalPoint(*site.job, first->GetPointId(), first->GetPosition());
      return codes.StoreLine(code, sight);
    });
    return sight;
  };
  const PointT begin = Find(*site.job, "A"), corner = Find(*site.job, "N");
  EXPECT_TRUE(codes.StoreLine(LC_Continue, Find(*site.job, "W")));
  EXPECT_EQ(getLineCode(measureAgain(LC_Close, begin)), StringC(L"8 "));  // of the outline, at its first corner
  EXPECT_EQ(getLineCode(begin), StringC(L"1 "));

  EXPECT_TRUE(codes.StoreLine(LC_Begin, corner) && codes.StoreLine(LC_Continue, Find(*site.job, "W")));
  const PointT check = measureAgain(LC_Continue, corner);
  EXPECT_EQ(getLineCode(check), StringC(L"7 ")) << "the line doesn't go back to it";
  ABL::WriteToJob(site.job, [&] {
    SDI::PositionC place = corner->GetPosition();
    place.SetCoordinateClass(SDI::PositionC::CC_Averaged);
    EXPECT_EQ(getLineCode(ODM::CreateTechnicalPoint(*site.job, L"N", place)), StringC(L"7 ")) << "nor to their mean";
    return true;
  });
  ABL::DeletePoint(corner, ABL::DeletionT::Yes);
  EXPECT_EQ(getLineCode(check), StringC(L"1 ")) << "it is the corner now";

  ODM::FailNext(ODM::DbErrorC::EC_DiskFull, 1);
  site.s.Invoke(
      [&] { EXPECT_FALSE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B02", LC_Begin, Find(*site.job, "W"))); });
  EXPECT_EQ(QvbCodesHelperC::GetPointCode(Find(*site.job, "W")), StringC());
}

TEST(DutchNormCodes, TheTableMayBeUtf8) {
  SIM::SiteC site("codes");
  const std::filesystem::path folder = site.s.Host().Root() / "Local/Data";
  std::filesystem::create_directories(folder);
  std::ofstream(folder / BaseSurveyModelC::CODE_TABLE) << "\xEF\xBB\xBF"
                                                       << "B01,Caf\xC3\xA9,P\r\nM09,Lamp,P\r\n";
  const auto model = MakeModel();
  ASSERT_TRUE(model->ReadCodeFile() && model->GetClassCodes().size() == 2);
  EXPECT_EQ(model->GetClassCodes()[0].code, L"B01");
  EXPECT_EQ(model->GetClassCodes()[0].description, L"Caf\u00e9");
}

// ---- Exchange files

// Two points with long ids that differ at their end, one that is deleted, one whose distance has no room, and a
// relation. The second point lies 12.5 mm left of its prism. The coordinates of the second station have no room; it was
// oriented by a sight to a known point, the corner of a wall.
TEST(DutchNormFiles, RecordsOfTheTotalStationKeepTheirColumns) {
  SIM::SiteC site("observations");
  Fill(*site.job,
       "point ST9\n  position class=15 north=2000 east=1000 height=50\n"
       "setup ST9 method=2 height=1.6 orientation=0\n"
       "point PUNT000001\n  position class=35 north=2010 east=1000 height=50\n"
       "    tps hz=6.28318530 v=1.5707963268 slope=10 height=1.3 setup=ST9\n"
       "point PUNT000002\n  position class=35 north=2000 east=1010 height=50\n"
       "    tps hz=1.5707963268 v=1.5707963268 slope=10 height=1.3 setup=ST9\n"
       "point old\n  position class=35 north=2000 east=1010 height=50 status=9\n"
       "    tps hz=1 v=1 slope=10 height=1.3 setup=ST9\n"
       "point far\n  position class=35 north=2000 east=1010 height=50\n"
       "    tps hz=1 v=1 slope=1000000000 height=1.3 setup=ST9\n"
       "point ST8\n  position class=15 north=5763987.654 east=655123.456 height=50\n"
       "setup ST8 method=2 height=1.6 orientation=0\n"
       "point known\n  position class=35 north=5763997.654 east=655123.456 height=50\n"
       "    tps hz=0 v=1.5707963268 slope=10 height=1.3 setup=ST8\n"
       "point STN1\n  position class=20 north=0 east=60 height=51.6\n"  // of a levelling line
       "setup STN1 method=2 height=0 orientation=0\n"
       "point bolt\n  position class=35 north=2010 east=1000 height=50\n"
       "    tps hz=0 v=1.5707963268 slope=10 height=1.6 setup=STN1\n");
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC(model.p).StorePointCode(VIZ_CODEGROUP_NAME, L"B01", LC_Continue, Find(*site.job, "known"));
  QvbCodesHelperC(model.p).StorePointCode(VIZ_CODEGROUP_NAME, L"M09", LC_None, Find(*site.job, "ST8"));
  ASSERT_TRUE(ABL::WriteToJob(site.job, [&] {
    Find(*site.job, "ST9")->SetPosition(SDI::PositionC::InGrid(2000, 1000.5, 50));  // was mistyped
    for (const auto& measurement : ODM::DbTPSMeasurementExtentC(*site.job).Select()) {
      const StringC id = measurement->GetResultTechPoint()->GetPointId();
      if (id == L"known") {
        measurement->SetMeasKind(1);
        measurement->GetInstrumentSetup()->SetBacksightPoint(Find(*site.job, "known"));
        measurement->SetResultTechPoint({});
      }
      if (id != L"PUNT000002") continue;
      SDI::TPSMeasDataC data = measurement->GetMeasData();
      data.SetOffsetRight(-0.0125);
      data.SetValidFlags(data.GetValidFlags() | SDI::TPSMeasDataC::V_Offsets);
      measurement->SetMeasData(data);
    }
    ODM::DbGenericResultC record("GMR", 2);
    record.SetApplication(site.job->Add(ODM::DbApplicationC(L"GMR-DistPntLine", 2, 1)));
    record.SetTechnicalPoint(Find(*site.job, "PUNT000001"));
    const char* points[] = {"PUNT000001", "PUNT000002", "ST9"};
    for (int i = 0; i < 3; ++i)
      record.SetField(("Point" + std::to_string(i + 1)).c_str(), ODM::DbVariantC(Find(*site.job, points[i])));
    record.SetField("DefOffset", ODM::DbVariantC(ODM::DbVariantC::VT_Real, 1.2345));
    site.job->Add(record);
    return true;
  }));

  const std::filesystem::path path = site.s.Host().Root() / "out.SFN";
  ConfigModelC owner;
  owner.OwnerName = L"Office";
  const FileReportS report = WriteTpsFile(*site.job, owner, StringC::FromPath(path));
  EXPECT_EQ(report.leftOut, std::vector<StringC>{L"far"});
  EXPECT_EQ(report.notPlaced, (std::vector<StringC>{L"ST8", L"STN1"}));
  EXPECT_EQ(report.renamed, (std::vector<StringC>{L"PUNT000001 = NT000001", L"PUNT000002 = NT000002"}));
  const std::vector<std::string> lines = ReadLines(path);
  for (const std::string& line : lines) EXPECT_EQ(line.size(), 65u) << line;  // with the carriage return
  const char* const expected[] = {"07NOffice                                                     00",
                                  "90NVST9     M      0  H     1600X  1000500Y  2000000Z    5000000",
                                  "91NDNT000001M      0  H0       0V  1000000A    10000E      13000",
                                  "91NDNT000002M      0  H0  999204V  1000000A    10000EL   1313001",
                                  "90NVST8     MM09   9  H     1600X         Y         Z    5000000",
                                  "91NOknown   MB01   7  H0       0V  1000000A    10000E      13001",
                                  "90NVSTN1    M      0  H        0X         Y         Z    5160000",
                                  "92BNT000002 EST9                                              00",
                                  "92NNT000001 L     1235                                         0"};
  auto at = lines.begin();
  for (const char* line : expected)
    ASSERT_NE(at = std::find(at, lines.end(), line + std::string("\r")), lines.end()) << line;
}

TEST(DutchNormFiles, AStationThatBeginsAgainHasItsBacksight) {
  SIM::SiteC site("later");
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  const auto measure = [&](const char* id, LineCodeT code, int kind = 0) {
    ODM::MeasuredPointS sight{.pointId = StringC(id), .tps = SDI::TPSMeasDataC(), .measKind = kind};
    sight.position = SDI::PositionC::InGrid(2010, 1000 + id[0], 50);
    sight.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    sight.tps->SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_VAngle);
    sight.setup = TBL::STP::CurrentRecordsC::GetSetup();
    const PointT former = Find(*site.job, id);
    ABL::WriteToJob(site.job, [&] {
      const PointT now = site.job->StoreMeasuredPoint(sight).point;
      if (former.IsValid()) ABL::Replace({former}, now);
      codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", code, now);
      return codes.StoreLine(code, now);
    });
  };
  measure("K", LC_Point, ODMEx::MK_Orientation);
  measure("A", LC_Begin);
  measure("B", LC_Continue);
  measure("C", LC_Close);
  site.sim("setup ST2");
  measure("B", LC_Point);
  const std::filesystem::path path = site.s.Host().Root() / "out.SFN";
  WriteTpsFile(*site.job, ConfigModelC(), StringC::FromPath(path));
  std::string order;
  for (const std::string& line : ReadLines(path))
    if (line.starts_with("90") || line.starts_with("91")) order += line.substr(4, 3) + line[19] + ' ';
  EXPECT_EQ(order, "ST10 K  7 A  1 ST20 B  2 ST10 K  7 C  8 ");
}

// The surveyor goes on in a new job with the station that he has.
TEST(DutchNormFiles, AStationOfTheJobBeforeIsThereWithItsSights) {
  SIM::SiteC site("first", {"prism Q 1030 2040 51", "aim Q"});
  for (const char* line :
       {"main", "menu 1", "menu 1", "type 1 \"second\"", "f1", "answer 11150 4", "back", "command 10000", "f1", "back"})
    site.s.Do(line);
  const std::filesystem::path path = site.s.Host().Root() / "second.SFN";
  const FileReportS report = WriteTpsFile(*ABL::GetMeasJob(), ConfigModelC(), StringC::FromPath(path));
  EXPECT_TRUE(report.leftOut.empty());
  const std::vector<std::string> lines = ReadLines(path);
  const char* const expected[] = {"90NVST1     M      0  H     1600X  1000000Y  2000000Z    5000000\r",
                                  "91ND1       M      0  H0  409666V  1007641A    50004E        001\r"};
  for (const char* line : expected) EXPECT_NE(std::find(lines.begin(), lines.end(), line), lines.end()) << line;
}

struct PlaceCaseS {
  const char* text;
  std::array<double, 3> xyz;  // by another program
};

TEST(DutchNormFiles, PlacesOfTheSatellitesAreEarthCentred) {
  SIM::SiteC site("places");
  site.s.Do("job system \"UTM 31\" 2 0 31");
  const PlaceCaseS cases[] = {
      {"north=5700123.456 east=612345.678 height=45.5 crs=3,1,1", {3970874.7327, 320638.7860, 4964319.3410}},
      {"north=0.9102764714 east=0.0940208868 height=43.25 crs=2,0,1", {3904062.4944, 368148.8607, 5013437.2118}}};
  std::string points = "point flat\n  position class=35 subclass=4 north=5700000 east=600000\n";
  for (const PlaceCaseS& one : cases)
    points += "point " + std::to_string(&one - cases) + "\n  position class=35 subclass=4 " + one.text + "\n";
  points += std::string("  position class=30 subclass=4 ") + cases[1].text + "\n";
  Fill(*site.job, points);
  ASSERT_TRUE(ABL::WriteToJob(site.job, [&] {
    for (const auto& point : ODM::DbTechnicalPointExtentC(*site.job).Select()) {
      SDI::PositionC position = point->GetPosition();
      if (position.GetCoordinateSubClass() != SDI::PositionC::CSC_GPS) continue;
      position.SetInstrumentGroup(SDI::PositionC::IG_GPS);
      point->SetPosition(position);
    }
    return true;
  }));
  const Ptr<BaseSurveyModelC> model = MakeModel();
  QvbCodesHelperC codes(model.p);
  for (const auto& [code, id] : {std::pair(LC_Begin, "flat"), {LC_Continue, "0"}, {LC_Close, "1"}}) {
    const PointT corner = site.job->FindTechnicalPoint(StringC(id), SDI::PositionC::CCF_Measured);
    EXPECT_TRUE(codes.StorePointCode(VIZ_CODEGROUP_NAME, L"B01", code, corner) && codes.StoreLine(code, corner));
  }
  const std::filesystem::path path = site.s.Host().Root() / "out.cst";
  EXPECT_EQ(WriteGpsFile(*site.job, StringC::FromPath(path)).leftOut, std::vector<StringC>{L"flat"});
  const std::vector<std::string> lines = ReadLines(path);
  for (const PlaceCaseS& one : cases) {
    const std::string start = "@#" + std::to_string(&one - cases) + " ";
    const auto line = std::find_if(lines.begin(), lines.end(), [&](const auto& l) { return l.starts_with(start); });
    ASSERT_NE(line, lines.end());
    std::istringstream values(line->substr(start.size()));
    for (const double expected : one.xyz) {
      double value = 0;
      values >> value;
      EXPECT_NEAR(value, expected, 0.001) << *line;
    }
  }
  EXPECT_EQ(std::ranges::count_if(lines, [](const auto& line) { return line.starts_with("@-1 "); }), 1)
      << "the mean of a point is no further measurement";
  EXPECT_EQ(std::ranges::count_if(lines, [](const auto& line) { return line.starts_with("@A1 "); }), 1)
      << "the wall begins at its first corner that is there";
}
TEST(DutchNormFiles, AFullCardLeavesTheFormerFile) {
  SIM::SiteC site("full", {"prism P1 1010 2010 51.6"});
  std::string points;
  for (int i = 0; i < 300; ++i)
    points += "point " + std::to_string(i) + "\n  position class=35 north=2000 east=1010 height=50\n" +
              "    tps hz=1 v=1 slope=10 height=1.3 setup=ST9\n";
  Fill(*site.job, "point ST9\n  position class=15 north=1 east=1 height=1\nsetup ST9 method=2 height=1.6\n" + points);
  ASSERT_TRUE(ABL::WriteToJob(site.job, [&] {
    SDI::PositionC position = Find(*site.job, "0")->GetPosition();
    position.SetInstrumentGroup(SDI::PositionC::IG_TPS);
    Find(*site.job, "0")->SetPosition(position);
    return true;
  }));
  const auto path = site.s.Host().Root() / "Local/Data/full.SFN";
  std::filesystem::create_directories(path.parent_path());
  std::ofstream(path) << "former";
  site.s.AnswerAlways(0, 2);
  site.s.Invoke([] {
    const BSS::FullDeviceC full(10000);
    EXPECT_FALSE(WriteExchangeFiles(ConfigModelC()));
  });
  EXPECT_EQ(ReadLines(path), std::vector<std::string>{"former"});
  ASSERT_EQ(site.s.Messages().size(), 1u);
  EXPECT_GE(site.s.Messages().front().text.Find(L"full.SFN"), 0);
  site.s.Invoke([] { EXPECT_TRUE(WriteExchangeFiles(ConfigModelC())); });
  EXPECT_GT(ReadLines(path).size(), 300u);
}

// ---- The copy in the internal memory

TEST(DutchNormBackup, AFormerCopyStandsUntilTheNewOneIsWhole) {
  using SystemT = ABL::AppSystemInfoC;
  SIM::SiteC site("inside");
  EXPECT_TRUE(BackUpJob());  // nothing to do
  site.s.Host().InsertDevice(SystemT::eSDCard);
  site.s.Invoke([] {
    ABL::JobModelC card(SystemT::eSDCard);
    card.SetName(L"card");
    ASSERT_TRUE(ABL::JobManagementControllerC::CreateNewJob(&card, false));
    ASSERT_TRUE(ABL::JobComboBoxC::ActivateJob(&card.GetDBInfo(), SystemT::eSDCard));
  });
  const auto getJob = [] { return ABL::GetMeasJob(); };
  const auto openCopy = []() -> Ptr<ODM::DbDatabaseC> {
    StringC folder;
    EXPECT_TRUE(SystemT::GetDatabasePath(SystemT::eLocalMemory, folder));
    ODM::DbConnectionC jobs(folder);
    ODM::DbDatabaseInfoC info;
    for (bool more = jobs.First(info); more; more = jobs.Next(info))
      if (info.GetJobName() == L"card") return ODM::DbDatabaseC::Open(info);
    return nullptr;
  };
  const auto readCopy = [&] { return ODM::DbAbstractPointExtentC(*openCopy()).Count(); };
  const StringC file = IO::Path::Combine(IO::Utils::GetFolderPath(SystemT::eSDCard, IO::F_Data), L"card.SFN");
  const StringC copy = IO::Path::Combine(IO::Utils::GetFolderPath(SystemT::eLocalMemory, IO::F_Data), L"card.SFN");
  std::ofstream(file.ToPath()) << "first";

  Fill(*getJob(), "point A\n");
  site.s.Invoke([] { EXPECT_TRUE(BackUpJob() && CopyExchangeFiles()); });
  EXPECT_EQ(readCopy(), 1u);
  EXPECT_EQ(ReadLines(copy.ToPath()), std::vector<std::string>{"first"});

  Fill(*getJob(), "point B\n");
  site.s.Host().SetFreeSpace(SystemT::eLocalMemory, 1000);
  site.s.AnswerAlways(8002, 2);
  site.s.Invoke([] { EXPECT_TRUE(BackUpJob()); });  // the files may have room
  EXPECT_EQ(readCopy(), 1u);

  site.s.Host().SetFreeSpace(SystemT::eLocalMemory, 1 << 30);
  site.s.Invoke([] { EXPECT_TRUE(BackUpJob()); });
  EXPECT_EQ(readCopy(), 2u);

  Fill(*openCopy(), "point C\n  position class=35\n");  // measured there while the card was elsewhere
  site.s.Invoke([] { EXPECT_FALSE(BackUpJob()); });     // its files stay, too
  EXPECT_EQ(readCopy(), 3u);
}

// ---- Quality

struct GradeCaseS {
  double sigma;  // of the height; 0: unknown
  AveragedPointS::GradeT grade;
};

TEST(DutchNormQuality, AveragedPointsAreGraded) {
  SIM::SiteC site("quality");
  const GradeCaseS cases[] = {{0.005, AveragedPointS::G_Good},     {0.01, AveragedPointS::G_Good},
                              {0.0102, AveragedPointS::G_Warning}, {0.04, AveragedPointS::G_Warning},
                              {0.05, AveragedPointS::G_Error},     {0, AveragedPointS::G_Unknown}};
  std::string text = "point measured\n  position class=35 north=1 east=1 height=1\n";
  for (size_t i = 0; i < std::size(cases); ++i)  // the first one by satellites, without a grid
    text +=
        "point " + std::to_string(i) + "\n  position class=30 north=1 east=1 height=1" + (i ? "\n" : " crs=2,0,1\n");
  Fill(*site.job, text);
  ASSERT_TRUE(ABL::WriteToJob(site.job, [&] {
    for (size_t i = 0; i < std::size(cases); ++i) {
      const PointT point = Find(*site.job, std::to_string(i));
      SDI::PositionC position = point->GetPosition();
      SDI::QualityC quality;
      const double variance = cases[i].sigma * cases[i].sigma;
      quality.SetCovariance({1e-6, 0, 0, 1e-6, 0, variance}, variance > 0 ? 7 : 3);
      position.SetQuality(quality);
      point->SetPosition(position);
    }
    ABL::DMPointFilterSettingC none;  // in the list of points
    none.SetMode(ABL::PFM_Graphic);
    ABL::DMPointFilterAccessorC list;
    return list.Attach(*site.job) && list.SetSetting(none) && list.SetOn(true);
  }));
  const Ptr<ToleranceModelC> limits(new ToleranceModelC);
  const std::vector<AveragedPointS> points = ReadAveragedPoints(*site.job, *limits);
  ASSERT_EQ(points.size(), std::size(cases));
  for (size_t i = 0; i < points.size(); ++i) {
    EXPECT_EQ(points[i].heightGrade, cases[i].grade) << cases[i].sigma;
    EXPECT_EQ(points[i].planGrade, AveragedPointS::G_Good);
    EXPECT_EQ(points[i].place.IsEmpty(), i == 0);
  }
}
// ---- Hidden points

struct HiddenCaseS {
  const char* name;
  HiddenPtMethodT method;
  double azimuth, distance, distanceB;  // gon, metres
  HiddenPtModelC::LocationT location;
  double north, east;  // NaN: there is no such point
};

// From A at (100, 100) and B, 4 m east of it.
TEST(DutchNormHidden, PointsLieWhereGeometryDemands) {
  SIM::SiteC site("hidden");
  Fill(*site.job,
       "point A\n  position class=35 north=100 east=100 height=5\n"
       "point B\n  position class=35 north=100 east=104 height=5\n");
  const auto right = HiddenPtModelC::L_Right, left = HiddenPtModelC::L_Left;
  const HiddenCaseS cases[] = {{"azimuth", HP_Bearing, 50, std::sqrt(8), 0, right, 102, 102},
                               {"back azimuth", HP_BackBearing, 50, std::sqrt(8), 0, right, 98, 98},
                               {"right of A to B", HP_TwoDistances, 0, 3, 5, right, 97, 100},
                               {"left of A to B", HP_TwoDistances, 0, 3, 5, left, 103, 100},
                               {"too short", HP_TwoDistances, 0, 1, 2, left, NAN, NAN}};
  const Ptr<BaseSurveyModelC> common = MakeModel();
  for (const HiddenCaseS& one : cases) {
    SCOPED_TRACE(one.name);
    const Ptr<HiddenPtModelC> model(new HiddenPtModelC(common.p));
    model->Method = one.method;
    model->Point = Find(*site.job, "A");
    model->PointB = Find(*site.job, "B");
    model->Azimuth = one.azimuth * std::numbers::pi / 200;
    model->Distance = one.distance;
    model->DistanceB = one.distanceB;
    model->Location = one.location;
    EXPECT_EQ(model->ComputePoint().IsEmpty(), std::isfinite(one.north));
    if (!std::isfinite(one.north)) continue;
    EXPECT_NEAR(model->GetPositions().front().GetOrd1(), one.north, 1e-6);
    EXPECT_NEAR(model->GetPositions().front().GetOrd2(), one.east, 1e-6);
  }

  // B lies east of A: the hidden point lies there too, or on the other side, whichever way the azimuth counts.
  for (const HiddenPtMethodT method : {HP_Bearing, HP_BackBearing})
    for (const auto& [direction, east] :
         {std::pair(HiddenPtModelC::D_ToHidden, 102.0), {HiddenPtModelC::D_FromHidden, 98.0}}) {
      const Ptr<HiddenPtModelC> model(new HiddenPtModelC(common.p));
      model->Method = method;
      model->Point = Find(*site.job, "A");
      model->AzimuthPoint = Find(*site.job, "B");
      model->Direction = direction;
      model->Distance = 2;
      EXPECT_EQ(model->ComputeAzimuth(), StringC());
      ASSERT_EQ(model->ComputePoint(), StringC());
      EXPECT_NEAR(model->GetPositions().front().GetOrd2(), east, 1e-6) << method;
    }
}

TEST(DutchNormHidden, ThePictureShowsItAndNotTheWholeJob) {
  SIM::SiteC site("plot");
  Fill(*site.job,
       "point A\n  position class=35 north=100 east=100\npoint Far\n  position class=35 north=9100 east=100\n");
  site.s.Invoke([&] {
    const Ptr<HiddenPtModelC> model(new HiddenPtModelC(MakeModel().p));
    model->Method = HP_Bearing;
    model->Point = Find(*site.job, "A");
    model->Distance = 10;
    ASSERT_EQ(model->ComputePoint(), StringC());
    const HiddenPtResultControllerC result(model.p);
    const auto& map = dynamic_cast<GSV::GeospatialViewCtrlC&>(*result.GetTabbedDialog()->GetMapCtrl());
    EXPECT_LT(map.GetScene().GetViewport(GSV::GSV_Plan).metresPerPixel, 0.2);
  });
}
}
}
