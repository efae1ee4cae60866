#include <benchmark/benchmark.h>

#include "app/Helpers.h"
#include "app/Points.h"
#include "geometry/Line.h"
#include "job/BenchJob.h"
#include "job/Features.h"

namespace {
constexpr int LINES = 10000, CORNERS = 10;

void StoreLines(ODM::DbDatabaseC& job) {
  ODM::StoreBenchPoints(job, LINES * CORNERS);
  ODM::DbTransactionC guard(&job);
  guard.Begin();
  for (int line = 0; line < LINES; ++line) {
    Ptr<GMP::Polyline3DC> curve = new GMP::Polyline3DC;
    std::vector<GMP::Point3DC> corners(CORNERS);
    for (int i = 0; i < CORNERS; ++i) {
      const auto point = job.FindTechnicalPoint(StringC(std::to_wstring(line * CORNERS + i)), SDI::PositionC::CCF_All);
      ABL::DBCommonFunctionsC::GetPoint3dFromTechPointRef(point, corners[size_t(i)], false);
      if (i > 0) curve->AddSegment(GMP::LineC(corners[size_t(i) - 1], corners[size_t(i)]));
    }
    auto feature = job.Create<ODM::DbFeatureC>();
    feature->SetName(StringC(std::to_wstring(line)));
    feature->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    feature->SetGeometry(curve);
  }
  guard.Commit();
}

void RepeatAPoint(benchmark::State& state) {  // which is a corner of one of 10,000 lines
  const ODM::BenchFolderC folder;
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(folder.MakeJob());
  StoreLines(*job);
  ODM::DbTechnicalPointRefC former = job->FindTechnicalPoint(L"5005", SDI::PositionC::CCF_All);
  for (auto _ : state) {
    ODM::DbTransactionC guard(job.p);
    guard.Begin();
    ODM::MeasuredPointS point = ODM::MakeBenchPoint(5005);
    const auto now = job->StoreMeasuredPoint(point).point;
    ABL::LinesAreasManagerC::MoveCorners({former}, now);
    former.Delete();
    guard.Commit();
    former = now;
  }
}
BENCHMARK(RepeatAPoint)->Unit(benchmark::kMillisecond);
}
