#include <benchmark/benchmark.h>

#include <random>

#include "design/Deviation.h"

// 900,000 points on a million triangles: a hilly square kilometre, surveyed from near and from far.
namespace {
using PointT = ZETA::Vector3T;
double GetHeight(double x, double y) { return 400 + 20 * std::sin(x / 90) * std::cos(y / 70); }

const std::shared_ptr<QTN::Calculation3D::Surface>& GetHills() {
  static const auto hills = [] {
    constexpr uint32_t side = 708;  // a million triangles
    std::vector<PointT> vertices;
    std::vector<uint32_t> corners;
    for (uint32_t i = 0; i < side; ++i) {
      for (uint32_t k = 0; k < side; ++k) {
        const double x = 1.4 * i, y = 1.4 * k;
        vertices.push_back({500000 + x, 5300000 + y, GetHeight(x, y)});
        if (i == 0 || k == 0) continue;
        const uint32_t v = i * side + k;
        corners.insert(corners.end(), {v, v - 1, v - side, v - 1, v - side - 1, v - side});
      }
    }
    auto surface = std::make_shared<QTN::Calculation3D::Surface>();
    surface->SetTriangles(vertices, corners);
    return surface;
  }();
  return hills;
}

void Deviations(benchmark::State& state) {  // how far off the points are, in centimetres
  const QTN::SurfaceProjectorC hills(GetHills());
  std::mt19937 random(3);
  std::uniform_real_distribution<double> place(0, 980),
      off(-0.01 * double(state.range(0)), 0.01 * double(state.range(0)));
  std::vector<PointT> points;
  for (int i = 0; i < 900000; ++i) {
    const double x = place(random), y = place(random);
    points.push_back({500000 + x, 5300000 + y, GetHeight(x, y) + off(random)});
  }
  std::vector<double> deviations(points.size());
  for (auto _ : state) {
    QTN::ComputeDeviations(hills, points, {}, [&](size_t i, const QTN::ProjectionData& data) {
      deviations[i] = data[QTN::ProjectionData::S_Distance];
    });
  }
}
BENCHMARK(Deviations)->Arg(5)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

void BuildTree(benchmark::State& state) {
  for (auto _ : state) QTN::SurfaceProjectorC{GetHills()};
}
BENCHMARK(BuildTree)->Unit(benchmark::kMillisecond);

void Cut(benchmark::State& state) {
  const QTN::SurfaceProjectorC hills(GetHills());
  QTN::Calculation3D calculation;
  std::vector<std::vector<PointT>> chains;
  double north = 0;
  for (auto _ : state) {
    north = std::fmod(north + 0.97, 980);
    const double y = 5300000 + north;
    calculation.CutWithPlane(*GetHills(), {0, y, 0}, {1, y, 0}, {0, y, 1}, chains);
  }
}
BENCHMARK(Cut)->Unit(benchmark::kMicrosecond);
}
BENCHMARK_MAIN();
