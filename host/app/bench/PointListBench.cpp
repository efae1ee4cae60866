// Run by hand from a release build: bin/bench_app.
#include <benchmark/benchmark.h>

#include "app/Points.h"
#include "base/PeakMemory.h"
#include "job/BenchJob.h"

namespace {
const ODM::DbDatabaseInfoC& LargeJob() {  // 100,000 points
  static const ODM::BenchFolderC folder;
  static const ODM::DbDatabaseInfoC info = [] {
    BSS::RunApart([] { ODM::StoreBenchPoints(*ODM::DbDatabaseC::Open(folder.MakeJob()), 100000); });
    ODM::DbDatabaseInfoC made;
    ODM::DbConnectionC(StringC::FromPath(folder.GetPath())).First(made);
    return made;
  }();
  return info;
}

void OpenPointList(benchmark::State& state) {  // as the data page does: all points by id
  const ODM::DbDatabaseInfoC& info = LargeJob();
  const BSS::PeakMemoryC peak;
  for (auto _ : state) {
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(info);
    ABL::DMPointFilterSettingC filter;
    filter.SetPointMode(int16_t(state.range(0)));
    const ABL::PointListIteratorC points(job.p, filter);
    if (points.GetItemCount() != 100000) state.SkipWithError("wrong count");
  }
  state.counters["MB"] = peak.GetMegabytes();
}
BENCHMARK(OpenPointList)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond)->Iterations(3);
}
BENCHMARK_MAIN();
