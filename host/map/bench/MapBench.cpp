// Run by hand, in a release build: ninja bench_map && bin/bench_map
#include <benchmark/benchmark.h>

#include "Raster.h"
#include "base/TestHost.h"
#include "job/Points.h"
#include "job/Transaction.h"
#include "map/MapCtrl.h"

namespace {
constexpr int POINTS = 100'000, SIDE = 316;

const ODM::DbDatabaseInfoC& JobOf100000Points() {
  static BSS::TestHostC host;
  static const ODM::DbDatabaseInfoC info = [] {
    const std::filesystem::path folder = host.Root() / "Jobs";
    std::filesystem::create_directories(folder);
    ODM::DbConnectionC connection(StringC::FromPath(folder / ""));
    ODM::DbDatabaseInfoC created = connection.Create(ODM::DbDatabaseInfoC());
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(created);
    ODM::DbTransactionC writing(job.p);
    writing.Begin();
    for (int i = 0; i < POINTS; ++i) {
      ODM::MeasuredPointS point;
      point.pointId = StringC::FromUtf8("P" + std::to_string(i));
      point.position.GetCRS() = SDI::CrsC(3, 1, 2);
      point.position.SetCoordinates({1000 + i / SIDE * 1.7, 2000 + i % SIDE * 2.9, 50.0 + i % 7});
      point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
      job->StoreMeasuredPoint(point);
      if (i % 1000 == 999) writing.Save();
    }
    writing.Commit();
    return created;
  }();
  return info;
}

struct ShownMapC : GSV::GeospatialViewCtrlC {
  explicit ShownMapC(ODM::DbDatabaseC* job) {
    AddView(GSV::GSV_Plan);
    SetViewingVolumeJob(ABL::JobHelperRefC(job));
    OnViewShown(true);
  }
};

void OpenAndDraw(benchmark::State& state) {
  const ODM::DbDatabaseInfoC& info = JobOf100000Points();
  const auto raster = GSV::RasterI::Create(800, 480);
  for (auto _ : state) {
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(info);
    const ShownMapC map(job.p);
    GSV::Paint(map, *raster, 800, 480);
  }
}
BENCHMARK(OpenAndDraw)->Unit(benchmark::kMillisecond);

void Pan(benchmark::State& state) {
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(JobOf100000Points());
  ShownMapC map(job.p);
  const auto raster = GSV::RasterI::Create(800, 480);
  GSV::Paint(map, *raster, 800, 480);
  for (int64_t i = 0; i < state.range(0); ++i) map.OnZoom(2, 400, 240);
  int step = 3;
  for (auto _ : state) {
    map.OnPan(step = -step, 2);
    raster->Clear();
    GSV::Paint(map, *raster, 800, 480);
  }
}
BENCHMARK(Pan)->ArgName("zoomed")->Arg(0)->Arg(1)->Arg(3)->Arg(6)->Unit(benchmark::kMillisecond);
}
BENCHMARK_MAIN();
