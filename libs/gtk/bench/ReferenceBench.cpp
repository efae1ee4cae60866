#include <benchmark/benchmark.h>

#include "gtk/pages/GTK_ReferenceComboLine.h"
#include "gtk/reference/GTK_DesignPointsManager.h"
#include "job/Transaction.h"

using namespace GTK;
using GMP::CircularArcC, GMP::LineC, GMP::Point3DC;

namespace {
// A long road: straights and arcs in turn, with small angles between them.
Ptr<GtkReference2DC> Road(int count) {
  auto road = MakePtr<GtkReference2DC>();
  Point3DC from(0, 0, 0);
  for (int i = 0; i < count; ++i) {
    const double direction = std::numbers::pi / 2 + 0.1 * std::sin(i * 0.7);
    const Point3DC to(from.GetX() + 10 * std::cos(direction), from.GetY() + 10 * std::sin(direction), 0);
    CircularArcC arc;
    if (i % 4 == 3 && arc.Create(from, to, 200, i % 8 == 3) == 0)
      road->AddSegment(arc);
    else
      road->AddSegment(LineC(from, to));
    from = to;
  }
  return road;
}

void KeyPoints(benchmark::State& state) {
  const auto road = Road(int(state.range(0)));
  for (auto _ : state) {
    GtkDesignPointsManagerC manager(road.Get(), 2, 20, ~0u, 0, false, 0, 0, false);
    benchmark::DoNotOptimize(manager.GetCurrentPoint().m_dChainage);
  }
}
void OffsetLine(benchmark::State& state) {
  const auto road = Road(int(state.range(0)));
  for (auto _ : state) {
    state.PauseTiming();
    GtkReference2DC line(*road);
    state.ResumeTiming();
    if (line.CreateOffsetLine(2) != 0) state.SkipWithError("no offset line");
  }
}
void DesignPoint(benchmark::State& state) {
  const auto road = Road(int(state.range(0)));
  double chainage = 0;
  Point3DC point;
  for (auto _ : state) {
    chainage = std::fmod(chainage + 12345.678, road->GetLength());
    road->ComputeDesignPoint(chainage, 2, point);
  }
}
void BasePoint(benchmark::State& state) {
  const auto road = Road(int(state.range(0)));
  double chainage = 0, distance, offset;
  Point3DC point, foot;
  for (auto _ : state) {
    chainage = std::fmod(chainage + 12345.678, road->GetLength());
    road->ComputeDesignPoint(chainage, 7, point);
    road->ComputeBasePoint(point, foot, distance, offset);
  }
}
void ListOfLines(benchmark::State& state) {  // argument 0: the rows are kept, 1: read anew
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"bench");
  {
    ODM::DbTransactionC transaction(job.Get());
    transaction.Begin();
    for (int i = 0; i < 5000; ++i) {
      const auto line = job->Create<ODM::DbFeatureC>();
      line->SetName(StringC::Formatted(L"Line %d", i * 7919 % 5000));
      GMP::Polyline2DC geometry;
      for (int k = 0; k < 20; ++k) geometry.AddSegment(LineC({double(i), double(k)}, {double(i), k + 1.0}));
      line->SetGeometry(geometry.Clone());
    }
    transaction.Commit();
  }
  const auto model = MakePtr<GtkModelC>();
  model->SetDatabase(job.Get());
  GtkReferencesListIteratorC lines(model.Get());
  for (auto _ : state) {
    if (state.range(0)) lines.Refresh(true);
    benchmark::DoNotOptimize(lines.GetItemCount());
  }
}
}

BENCHMARK(KeyPoints)->Arg(2000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(OffsetLine)->Arg(2000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(DesignPoint)->Arg(10000);
BENCHMARK(BasePoint)->Arg(10000);
BENCHMARK(ListOfLines)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
