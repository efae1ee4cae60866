// Run by hand from a release build: bin/bench_app.
#include <benchmark/benchmark.h>

#include "app/Points.h"
#include "base/PeakMemory.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace {
const ODM::DbDatabaseInfoC& LargeJob() {  // 100,000 points
  static const auto folder = std::filesystem::temp_directory_path() / ("bench_app_" + std::to_string(getpid()));
  static const std::shared_ptr<void> end(nullptr, [](void*) { std::filesystem::remove_all(folder); });
  static const ODM::DbDatabaseInfoC info = [] {
    std::filesystem::create_directories(folder);
    BSS::RunApart([] {
      ODM::DbDatabaseInfoC wanted;
      wanted.SetJobName(L"Bench");
      const Ptr<ODM::DbDatabaseC> job =
          ODM::DbDatabaseC::Open(ODM::DbConnectionC(StringC::FromPath(folder)).Create(wanted));
      ODM::DbTransactionC guard;
      guard.Begin();
      for (int i = 0; i < 100000; ++i) {
        ODM::MeasuredPointS point;
        point.pointId = L"P" + std::to_wstring(i);
        point.time = 60000 + i / 86400.0;
        point.position = SDI::PositionC::InGrid(200000 + i * 0.1, 100000 + i * 0.2, 50);
        point.position.SetCoordinateClass(i % 2 ? 35 : 15);
        job->StoreMeasuredPoint(point);
        if (i % 1000 == 999) guard.Save();
      }
      guard.Commit();
      job->Close();
    });
    ODM::DbDatabaseInfoC made;
    ODM::DbConnectionC(StringC::FromPath(folder)).First(made);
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
