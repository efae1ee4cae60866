#include <gtest/gtest.h>

#include <fstream>

#include "base/Archive.h"
#include "base/Cpi.h"
#include "geometry/Cvt.h"
#include "gui/Unattended.h"
#include "job/Filters.h"
#include "measure/Sim.h"
#include "model/PRY_Records.h"

namespace {
using namespace PRY;
namespace fs = std::filesystem;

std::vector<std::string> ReadLines(const fs::path& path) {
  std::ifstream file(path);
  std::vector<std::string> lines;
  for (std::string line; std::getline(file, line);) lines.push_back(line);
  return lines;
}

TEST(PlumbRay, LogRowsAreWholeAndInTheirColumns) {
  BSS::TestHostC host;
  PrismCalcResult result{.valid = true, .deltaX = 0.003, .deltaY = -0.004, .deltaZ = GMP::NaN()};
  result.measurement.SetHzAngle(ZETA::PI);
  result.measurement.SetSlopeDist(28.5);
  result.measurement.SetFaceKind(SDI::TPSMeasDataC::FK_Mean);
  result.measurement.SetTime(60311 + (23 * 3600 + 59 * 60 + 59.96) / 86400);  // shown to a tenth of a second
  const StringC row = FormatLogLine(L"ST1", L"A,1", result, 0);
  EXPECT_EQ(row,
            L"ST1,\"A,1\",0.003000,-0.004000,,Mean,200.00000,0.00000,28.5000,0.00000,0.00000,0.00000,"
            L"03/01/2024,00:00:00.0");

  const StringC folder = StringC::FromPath(host.Root());
  const fs::path file = host.Root() / "Tower.log";
  std::ofstream(file) << "StationID\ncut of";  // by a power failure
  PlumbLogC log;
  EXPECT_TRUE(log.WriteLine(folder, L"Tower", row));
  log.Close();
  EXPECT_TRUE(log.WriteLine(folder, L"Tower", row));
  EXPECT_EQ(ReadLines(file), (std::vector<std::string>{"StationID", "cut of", row.ToUtf8(), row.ToUtf8()}));
  EXPECT_TRUE(log.WriteLine(folder, L"New.csv", row));
  EXPECT_EQ(ReadLines(host.Root() / "New.csv").size(), 2u);
  fs::rename(host.Root() / "New.csv", host.Root() / "Fetched.csv");  // while the run goes on
  EXPECT_TRUE(log.WriteLine(folder, L"New.csv", row));
  EXPECT_EQ(ReadLines(host.Root() / "New.csv").size(), 2u);
  EXPECT_FALSE(log.WriteLine(folder, L"../Tower", row));
  EXPECT_FALSE(log.WriteLine(folder + L"/missing", L"Tower", row));
  EXPECT_FALSE(log.SendLine(0, row));
  log.Stop();
  EXPECT_FALSE(log.WriteLine(folder, L"Tower", row));
}

// The instrument looks up from under the prism, 28.5 m higher.
struct SiteC : SIM::SiteC {
  SiteC() : SIM::SiteC("tower", {"prism P1 1000.003 2000.004 78.5", "turn 0 0.02"}) {}
  // Settings as the user makes them; each word of GUI::ScriptC, "tab" included.
  void Start(std::initializer_list<const char*> settings) {
    s.Start(15018);
    s.ShF(1);
    for (const char* word : settings) s.Do(word);
    s.F(1);
    s.F(1);
  }
  std::vector<std::array<double, 3>> Offsets() const {
    ODM::DbGenericResultNameFilterC named("PRY_Measure", 2);
    const ODM::DbGenericResultFilterListC filters{&named};
    std::vector<std::array<double, 3>> all;
    for (const auto& record : ODM::DbGenericResultExtentC(*job).Select(&filters)) {
      const DbOffsetAccessor fields(&*record);
      std::array<double, 3> one{};
      const char* names[] = {"OffsetX", "OffsetY", "OffsetZ"};
      for (size_t i = 0; i < 3; ++i) {
        ODM::DbVariantC value;
        EXPECT_TRUE(fields.ReadValue(names[i], value));
        one[i] = value.GetReal();
      }
      EXPECT_TRUE(record->GetTechnicalPoint().IsValid());
      all.push_back(one);
    }
    return all;
  }
  std::vector<std::string> Log() const {
    StringC data;
    CPI::Sensor()->GetPath(CPI::deviceLocalMemory, CPI::ftUserAscii, data);
    return ReadLines(data.ToPath() / "PlumbRay.log");
  }
};

constexpr const char *LOG_PAGE = "tab 2", *QUALITY_PAGE = "tab 1";

TEST(PlumbRay, AsksBeforeItStoresADeviationByHand) {
  SiteC site;
  site.Start({QUALITY_PAGE, "tick 1", "type 2 \"0.004\""});
  {
    const GUI::UnattendedC alone;
    site.s.F(1);
    site.s.Advance(21);  // nobody answers
  }
  EXPECT_TRUE(site.Offsets().empty());
  site.s.F(1);
  site.s.Answer(6617, 32);
  EXPECT_TRUE(site.Offsets().empty());
  EXPECT_EQ(ODM::DbTPSMeasurementExtentC(*site.job).Count(), 0u);
  site.s.F(2);
  site.s.F(3);
  site.s.Answer(6617, 2);
  site.sim("move P1 1000.001 2000.001 78.5");
  site.s.F(1);
  site.s.Answer(65, 1);  // the id is known: one more measurement
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  ASSERT_EQ(site.Offsets().size(), 2u);
  EXPECT_NEAR(site.Offsets()[0][0], 0.003, 2e-5);
  EXPECT_NEAR(site.Offsets()[0][1], 0.004, 2e-5);
  EXPECT_NEAR(site.Offsets()[0][2], 28.5, 2e-4);
}

TEST(PlumbRay, TakesAReferenceThatAReceiverHasMeasured) {
  SiteC site;
  constexpr double degree = ZETA::PI / 180;
  const CVT::CoordSystemDefC grid{.name = L"Site",
                                  .kind = CVT::CoordSystemDefC::CST_Classic,
                                  .ellipsoid = CVT::EllipsoidC{L"WGS84"},
                                  .projection = CVT::ProjectionC{L"TM", 1, {0, 0, 9 * degree, 47 * degree, 0, 1}}};
  site.s.Invoke([&] {
    CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(grid));
    ODM::MeasuredPointS mark{.pointId = L"GNSS"};
    mark.position = SDI::PositionC::InGrid(2000, 1000, 50);
    mark.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    CVT::ConverterC().ToWgs84Geodetic(mark.position);
    ASSERT_LT(mark.position.GetOrd1(), 1);  // a latitude
    site.job->StoreMeasuredPoint(mark);
  });
  site.s.Start(15018);
  site.s.Do("radio 2");
  site.s.Do("type 3 \"GNSS\"");
  site.s.F(1);
  site.s.F(2);
  site.s.Do("tab 1");
  site.s.Do("see 2 \"0.003 m\"");
  site.s.Do("see 3 \"0.004 m\"");
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}

TEST(PlumbRay, TwoFacesCancelTheErrorsOfTheInstrument) {
  SiteC site;
  site.sim("error c=0.001 index=0.001");
  site.Start({"tick 3", LOG_PAGE, "tick 1"});
  site.s.F(1);
  site.sim("move P1 1000 2000 78.5");  // right above: the index error leads past the zenith
  site.s.F(2);
  site.s.F(3);
  site.s.Answer(65, 1);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
  const auto offsets = site.Offsets();
  ASSERT_EQ(offsets.size(), 2u);
  for (size_t i = 0; i < 2; ++i) {
    EXPECT_NEAR(offsets[i][0], i ? 0 : 0.003, 5e-5);
    EXPECT_NEAR(offsets[i][1], i ? 0 : 0.004, 5e-5);
  }
  ASSERT_EQ(site.Log().size(), 3u);
  EXPECT_NE(site.Log()[2].find(",Mean,"), std::string::npos);
}

TEST(PlumbRay, AnAutomaticRunNeverWaitsForAnybody) {
  SiteC site;
  site.s.Do("remote COM1");
  site.Start({"type 1 \"0:00:02\"", QUALITY_PAGE, "tick 1", LOG_PAGE, "tick 1", "tick 3"});
  site.s.F(5);
  site.s.Advance(4);
  EXPECT_EQ(site.Offsets().size(), 3u);  // at once and at each interval, out of tolerance and under one id
  EXPECT_TRUE(site.job->FindTechnicalPoint(L"ST1", SDI::PositionC::CCF_Averaged).IsNull());  // each stands for itself
  site.sim("hide P1");
  site.s.Advance(4);
  site.sim("tilt 0.1 0");
  site.s.Advance(2);
  site.sim("tilt 0 0");
  site.sim("show P1");
  site.sim("turn 100 80");  // somebody has knocked against it
  site.s.Advance(2);
  EXPECT_EQ(site.Offsets().size(), 4u);
  EXPECT_TRUE(site.s.Messages().empty());
  const auto file = site.job->GetInfo().GetPath(), away = file.parent_path() / "away";
  site.job->Close();
  std::filesystem::rename(file, away);
  site.s.Advance(4);  // there is no job for its points: the log has them
  std::filesystem::rename(away, file);
  site.job = ABL::GetMeasJob();
  site.s.Host().SetFreeSpace(CPI::deviceLocalMemory, 51'199);
  site.s.Advance(2);  // the last bytes are the job's
  site.s.F(5);
  site.s.Advance(10);
  EXPECT_EQ(site.Offsets().size(), 5u);
  EXPECT_EQ(site.Log().size(), 7u);
  testing::internal::CaptureStdout();
  site.s.Do("remote COM1 read");
  std::string sent = testing::internal::GetCapturedStdout();
  EXPECT_EQ(std::count(sent.begin(), sent.end(), '\n'), 7);
  EXPECT_EQ(sent.substr(0, 4), "ST1,");
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}

TEST(PlumbRay, ARunThatWasCutOffGoesOn) {
  SiteC site;
  site.Start({"type 1 \"0:01:00\"", "tick 2"});  // nothing into the job
  const fs::path config = site.s.Host().Root() / "config", saved = site.s.Host().Root() / "saved";
  site.s.F(5);
  fs::copy(config, saved, fs::copy_options::recursive);
  site.s.Back();
  site.s.Back();
  EXPECT_TRUE(site.Offsets().empty());

  const auto startAfterTheCut = [&] {
    fs::remove_all(config);
    fs::copy(saved, config, fs::copy_options::recursive);
    site.s.Start(15018);
  };
  startAfterTheCut();
  site.s.Answer(999, 8);
  site.s.Back();
  site.s.Start(15018);  // declined: not offered again
  EXPECT_FALSE(GUI::Screen().message);
  site.s.Back();

  startAfterTheCut();
  site.sim("turn 150 80");  // the instrument has been switched off, too
  site.s.Advance(11);       // nobody answers
  site.s.Do("expect title \"Plumb line, automatic\"");
  site.s.Advance(5);
  site.s.Do("tab 1");
  site.s.Do("see 2 \"0.003 m\"");
  site.s.Do("see 7 \"ST1\"");
  site.s.Quit();  // for the night
  site.s.Start(15018);
  site.s.ExpectMessage(999);
  site.s.Answer(4);
  site.s.Back();
  site.s.Back();
  site.s.Finish();
}
}
