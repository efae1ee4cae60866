#include "Site.h"
#include "base/Cpi.h"
#include "brannlib/files/IO_Files.h"
#include "export/run/EXP_BaseConverter.h"
#include "geometry/Cvt.h"
#include "job/Application.h"
#include "job/CoordSystem.h"

namespace {
using namespace EXP;
using FilesT = std::map<std::string, std::string>;

// Notes the calls of its hooks and writes a line for each point.
class WriterProbeC : public BaseConverterC {
 public:
  using BaseConverterC::BaseConverterC;
  std::string calls;
  std::vector<GMP::Point3DC> places;
  std::function<void()> onPoint;
  bool footer = true;

  void Reset() override {
    BaseConverterC::Reset();
    calls.clear();
    places.clear();
  }

 protected:
  bool Note(const char* call) { return calls += call, true; }
  ResultT WriteHeader() override {
    m_file.close();
    m_file.clear();
    m_file.open(NewFile());
    return Note("header ") ? RC_Ok : RC_File;
  }
  bool WritePointsHeader() override { return Note("points( "); }
  bool WritePointsFooter() override { return Note(") "); }
  bool WriteLinesHeader() override { return Note("lines( "); }
  bool WriteLinesFooter() override { return Note(") "); }
  bool WriteAreasHeader() override { return Note("areas( "); }
  bool WriteAreasFooter() override { return Note(") "); }
  void OnNoLineWritten() override { Note("none "); }
  bool WritePoint(const GMP::Point3DC& place, const ODM::DbTechnicalPointRefC& point) override {
    places.push_back(place);
    m_file << point->GetPointId().ToUtf8() << '\n';
    m_roExportConfig.GetDataInfo().AddPoint();
    if (onPoint) onPoint();
    return true;
  }
  bool WriteLine(const ODM::DbFeatureRefC& line) override {
    Note(line->GetName().ToUtf8().c_str());
    return !line->GetGeometry().IsNull() && (m_roExportConfig.GetDataInfo().AddLine(2), true);
  }
  bool WriteArea(const ODM::DbFeatureRefC& area) override { return Note(area->GetName().ToUtf8().c_str()); }
  bool WriteFooter() override {
    m_file.close();
    return Note("footer") && footer && m_file;
  }

 private:
  std::ofstream m_file;
};

BaseConfigC Config(const SiteC& site) {
  BaseConfigC config;
  config.SetJobDataBase(site.job);
  config.SetOutputPath(StringC::FromPath(site.folder));
  config.SetOutputFileName(L"a.txt");
  return config;
}

TEST(Run, CallsTheHooksInOrder) {
  SiteC site;
  BaseConfigC config = Config(site);
  WriterProbeC probe(config);
  ASSERT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(probe.calls, "header footer");

  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  const uint32_t excluded = site.AddPoint(L"1", {100, 200, 50}).GetUniqueId();
  site.AddPoint(L"height", {0, 0, 50}, {4, 1, 2});
  site.AddPoint(L"3", {101, 202, SDI::NO_HEIGHT});
  const auto levelled = site.AddPoint(L"STN1", {0, 60, 51});
  auto station = levelled->GetPosition();
  station.SetCoordinateClass(SDI::PositionC::CC_Adjusted);
  levelled->SetPosition(station);
  levelled->SetApplication(site.job->Add(ODM::DbApplicationC(L"HeightTraverse", ODM::DbApplicationC::AK_TPS, 16007)));
  const GMP::Point3DC a(0, 0, 0), b(1, 0, 0), c(0, 1, 0);
  site.AddLine(L"L ", {a, b, c});
  site.AddLine(L"A ", {a, b, c, a});
  site.AddLine(L"gone ", {a, b})->SetStatus(128);
  transaction.Commit();
  config.ExcludePoint(excluded);
  ASSERT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(probe.calls, "header points( ) lines( L ) areas( A ) footer");
  ASSERT_EQ(probe.places.size(), 1u);
  EXPECT_EQ(config.GetDataInfo().GetSkipped(), 2u);  // a height alone is no place
  EXPECT_EQ(probe.places[0].GetX(), 202);
  EXPECT_TRUE(GMP::IsNAN(probe.places[0].GetZ()));
  EXPECT_EQ(config.GetDataInfo().GetExtent().GetMax().GetX(), 202);
  EXPECT_EQ(config.GetDataInfo().GetExtent().GetMin().GetY(), 100);
  EXPECT_EQ(site.GetFiles(), (FilesT{{"a.txt", "3\n"}}));

  config.SetAreasAsAreas(false);
  config.SetOnlyPoints({});
  ASSERT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(probe.calls, "header lines( L ) lines( A ) footer");

  ABL::DMPointFilterSettingC filter;
  filter.SetMode(ABL::PFM_Pattern);
  filter.SetIdPattern(L"3*");
  probe.SetPointFilter(filter);
  ASSERT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(config.GetDataInfo().GetSkipped(), 3u);  // hidden by it

  transaction.Begin();
  ABL::DMPointFilterAccessorC ofJob;  // as set in the list of points
  EXPECT_TRUE(ofJob.Attach(*site.job) && ofJob.SetSetting(filter) && ofJob.SetOn(true));
  transaction.Commit();
  probe.SetPointFilter({});
  ASSERT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(config.GetDataInfo().GetSkipped(), 3u);
}

TEST(Run, FailureLeavesTheOldFile) {
  SiteC site;
  site.AddPoints(1200);
  Write(site.folder / "a.txt", "the old export");
  const FilesT before = site.GetFiles();
  BaseConfigC config = Config(site);
  WriterProbeC probe(config);
  const auto at = [&](size_t count, std::function<void()> act) {
    return [&probe, count, act = std::move(act)] {
      if (probe.places.size() == count) act();
    };
  };
  const struct {
    ResultT result;
    std::function<void()> onPoint;
  } cases[] = {
      {RC_NoSpace, at(600, [&] { site.s.Host().SetFreeSpace(1, 511999); })},
      {RC_File, at(3, [] { throw IO::IOException(L"StreamWriterC", L"Closing file failed."); })},
      {RC_File, at(3, [] { throw std::ios_base::failure("write"); })},
      {RC_Database, at(3, [] { throw ODM::DbErrorC(ODM::DbErrorC::EC_Corrupt, "damaged"); })},
      {RC_Database, at(700, [&] { site.job->Close(); })},
      {RC_NoJob, {}},
  };
  for (const auto& c : cases) {
    probe.onPoint = c.onPoint;
    EXPECT_EQ(probe.Convert(), c.result);
    EXPECT_EQ(site.GetFiles(), before) << c.result;
    site.s.Host().SetFreeSpace(1, 1 << 30);
  }
}

TEST(Run, FooterThatFailsAndForeignExceptions) {
  SiteC site;
  site.AddPoints(3);
  Write(site.folder / "a.txt", "the old export");
  const FilesT before = site.GetFiles();
  BaseConfigC config = Config(site);
  WriterProbeC probe(config);
  probe.footer = false;
  EXPECT_EQ(probe.Convert(), RC_File);
  EXPECT_EQ(site.GetFiles(), before);
  probe.onPoint = [] { throw 7; };
  EXPECT_THROW(probe.Convert(), int);
  EXPECT_EQ(site.GetFiles(), before);
}

TEST(Run, CanBeCancelledAndRunAgain) {
  SiteC site;
  site.AddPoints(1000);
  Write(site.folder / "a.txt", "the old export");
  const FilesT before = site.GetFiles();
  BaseConfigC config = Config(site);
  WriterProbeC probe(config);
  site.s.CancelAt(50);
  site.s.Invoke([&] {
    ExportProgress progress(0);
    probe.SetProgressListener(&progress);
    EXPECT_EQ(probe.Convert(), RC_Cancelled);
  });
  EXPECT_NEAR(double(probe.places.size()), 500, 10);
  EXPECT_EQ(site.GetFiles(), before);
  probe.SetProgressListener(nullptr);
  EXPECT_EQ(probe.Convert(), RC_Ok);
  EXPECT_EQ(config.GetDataInfo().GetPoints(), 1000u);
}

// The job's own system counts while it is read, the survey keeps that of the job in work.
TEST(Run, ReadsAJobInItsOwnCoordinateSystem) {
  SiteC site;
  ODM::DbTransactionC transaction(site.job);
  transaction.Begin();
  CVT::CoordSystemDefC utm;
  utm.name = L"UTM 32";
  utm.kind = CVT::CoordSystemDefC::CST_Classic;
  utm.ellipsoid = CVT::EllipsoidC{L"GRS 80", 6378137, 1 / 298.257222101};
  utm.projection = CVT::ProjectionC{L"UTM 32", 2, {0, 32}};
  site.job->Create<ODM::DbTransformationSetC>()->SetDefinition(utm);
  site.AddPoint(L"1", {0.8, 9 * CVT::CVT_PI / 180, 400}, {2, 0, 1});  // on the central meridian
  transaction.Commit();
  const auto survey = std::make_shared<CVT::CoordSystemDefC>();
  CVT::SetActiveDefinition(survey);

  BaseConfigC config = Config(site);
  WriterProbeC probe(config);
  ASSERT_EQ(probe.Convert(), RC_Ok);
  ASSERT_EQ(probe.places.size(), 1u);
  EXPECT_NEAR(probe.places[0].GetX(), 500000, 0.001);
  const auto& reference = probe.places[0].GetSpatialReference();
  ASSERT_TRUE(reference);
  EXPECT_EQ(reference->GetType(), GMP::SpatialReferenceC::SRT_Projected);
  EXPECT_TRUE(reference->IsLocal());
  EXPECT_EQ(CVT::GetActiveDefinition(), survey);
}
}
