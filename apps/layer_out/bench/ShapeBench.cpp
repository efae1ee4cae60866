// Run by hand from a release build: bin/bench_layerout. TMPDIR chooses the device.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "SHP_Converter.h"
#include "app/AblTest.h"
#include "base/PeakMemory.h"
#include "gui/Script.h"
#include "job/Codes.h"
#include "job/Transaction.h"

namespace {
double GetSeconds(int who) {
  rusage used{};
  getrusage(who, &used);
  return double(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
         1e-6 * double(used.ru_utime.tv_usec + used.ru_stime.tv_usec);
}

// 100,000 points as shapes, and the same layer copied by the reference tool. Processor time of both.
void ExportPoints(benchmark::State& state) {
  GUI::ScriptC script;
  ODM::DbDatabaseC* job = ABL::AblTestC::NewJob("site");
  {
    ODM::DbTransactionC guard(job);
    guard.Begin();
    const auto kerb = job->Create<ODM::DbCodeDescriptorC>();
    kerb->SetName(L"Kerb");
    for (int i = 0; i < 100000; ++i) {
      ODM::MeasuredPointS point;
      point.pointId = L"P" + std::to_wstring(i);
      point.time = 60000 + i / 86400.0;
      point.position = SDI::PositionC::InGrid(200000 + i * 0.1, 100000 + i * 0.2, 50);
      point.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
      if (state.range(0)) point.codes = {kerb};
      job->StoreMeasuredPoint(point);
      if (i % 1000 == 999) guard.Save();
    }
    guard.Commit();
  }
  const auto folder = script.Host().Root() / "Local" / "Data";
  std::filesystem::create_directories(folder);
  SHP::ShpConfigModelC settings;
  EXP::BaseConfigC run;
  SHP::ShpConverterC converter(run, settings);
  run.SetJobDataBase(job);
  run.SetOutputPath(StringC::FromPath(folder));
  run.SetOutputFileName(L"site");
  run.SetCopyImages(false), run.SetCopyScans(false);
  const BSS::PeakMemoryC peak;
  double copying = 0;
  for (auto _ : state) {
    std::filesystem::remove_all(folder / "site"), std::filesystem::remove_all(folder / "copy");
    const double start = GetSeconds(RUSAGE_SELF);
    if (converter.Convert() != EXP::RC_Ok) state.SkipWithError("not exported");
    state.SetIterationTime(GetSeconds(RUSAGE_SELF) - start);
    const double others = GetSeconds(RUSAGE_CHILDREN);
    const std::string copy = "ogr2ogr '" + (folder / "copy").string() + "' '" + (folder / "site").string() + "'";
    if (std::system(copy.c_str()) != 0) state.SkipWithError("not copied");
    copying += GetSeconds(RUSAGE_CHILDREN) - others;
  }
  state.counters["copy_ms"] = 1000 * copying / double(state.iterations());
  state.counters["peak_MB"] = peak.GetMegabytes();
}
BENCHMARK(ExportPoints)
    ->ArgName("coded")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3)
    ->UseManualTime();
}
BENCHMARK_MAIN();
