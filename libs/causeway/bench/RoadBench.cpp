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

// A tunnel of 5 km with 250 profiles: points against them, and the whole surface.
std::string DescribeTunnel() {
  std::stringstream design;
  design << "job tunnel\nline CL at 0 0 azimuth 0 station 0\n";
  for (int i = 0; i < 10; ++i) design << "arc 500 radius " << (i % 2 ? 1000 : -1000) << "\n";
  design << "profile 0 10 5000 60\nlayer Tube centreline CL lines (CL)\n";
  for (int i = 0; i <= 250; ++i)
    design << "section " << i * 20 << " of Tube -4 0 line -4 2 arc 4 2 radius 4 line 4 0 line -4 0\n";
  return design.str();
}
template <class F>
void WithTunnel(benchmark::State& state, F&& run) {
  const BSS::TestHostC host;
  std::stringstream design(DescribeTunnel());
  RCL::FillDesign(*ABL::AblTestC::NewJob("Tunnel", ABL::AppSystemInfoC::JM_TunnelJob), design);
  CWT::TunnelBusinessC business;
  business.LoadLayer(business.LoadLayers().at(0).UniqueId, ABL::AppSystemInfoC::JM_TunnelJob);
  for (auto _ : state) run(business);
}
void PointsAgainstATunnel(benchmark::State& state) {
  double along = 0;
  WithTunnel(state, [&](CWT::TunnelBusinessC& business) {
    along = std::fmod(along + 7.3, 4500);
    benchmark::DoNotOptimize(business.CalculateProjection({1.7, along, 12}));
  });
}
BENCHMARK(PointsAgainstATunnel)->Unit(benchmark::kMicrosecond);

void SurfaceOfATunnel(benchmark::State& state) {
  double end = 5000;
  WithTunnel(state, [&](CWT::TunnelBusinessC& business) { business.CreateDtm(nullptr, 0, end -= 0.001); });
}
BENCHMARK(SurfaceOfATunnel)->Unit(benchmark::kMillisecond)->Iterations(3);
}

BENCHMARK_MAIN();
