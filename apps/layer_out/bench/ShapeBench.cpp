// Run by hand from a release build: bin/bench_layerout. TMPDIR chooses the device.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "SHP_Converter.h"
#include "app/AblTest.h"
#include "base/PeakMemory.h"
#include "gui/Script.h"
#include "job/BenchJob.h"
#include "job/Codes.h"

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
    guard.Commit();
    ODM::StoreBenchPoints(*job, 100000, [&](ODM::MeasuredPointS& point) {
      if (state.range(0)) point.codes = {kerb};
    });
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
