#include <benchmark/benchmark.h>

#include "FillDesign.h"
#include "app/AblTest.h"
#include "base/TestHost.h"
#include "causeway/business/CW_Business.h"

namespace {
// A road of 6 km with ten lines: points against its surface, each in its own section.
void PointsAgainstARoad(benchmark::State& state) {
  const BSS::TestHostC host;
  std::stringstream design;
  design << "job road\nline CL at 0 0 azimuth 0 station 0\n";
  for (int i = 0; i < 100; ++i) design << "arc 60 radius " << (i % 2 ? 400 : -400) << "\n";
  design << "profile 0 10 6000 20\n";
  for (int i = 1; i < 10; ++i) design << "parallel P" << i << " of CL " << i - 5.5 << " -0.1\n";
  design << "layer Top centreline CL lines P1 P2 P3 P4 P5 CL P6 P7 P8 P9\n";
  RCL::FillDesign(*ABL::AblTestC::NewJob("Road", ABL::AppSystemInfoC::JM_RoadJob), design);
  CW::RoadBusinessC business;
  business.LoadLayer(business.LoadLayers().at(0).UniqueId, ABL::AppSystemInfoC::JM_RoadJob);
  double along = 0;
  for (auto _ : state) {
    along = std::fmod(along + 7.3, 5500);
    benchmark::DoNotOptimize(business.CalculateProjection({1.7, along, 12}));
  }
}
BENCHMARK(PointsAgainstARoad)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
