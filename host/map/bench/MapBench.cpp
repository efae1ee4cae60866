// Run by hand, in a release build: ninja bench_map && bin/bench_map
#include <benchmark/benchmark.h>

#include "JobIndex.h"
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
      point.position = SDI::PositionC::InGrid(1000 + i / SIDE * 1.7, 2000 + i % SIDE * 2.9, 50.0 + i % 7);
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

// A corner of one of 10,000 lines is measured again.
void MeasureACornerAgain(benchmark::State& state) {
  constexpr int LINES = 10'000, CORNERS = 10;
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"lines");
  ODM::DbTransactionC writing(job.p);
  writing.Begin();
  std::vector<ODM::DbFeatureRefC> lines;
  const auto getShape = [](int line, double north) {
    const Ptr<GMP::Polyline3DC> shape = new GMP::Polyline3DC;
    for (int i = 1; i < CORNERS; ++i)
      shape->AddSegment(GMP::LineC(GMP::Point3DC(i - 1.0, line + north, 0), GMP::Point3DC(i, line, 0)));
    return Ptr<GMP::GeometryBaseC>(shape.p);
  };
  for (int i = 0; i < LINES; ++i) {
    lines.push_back(job->Create<ODM::DbFeatureC>());
    lines.back()->SetFeatureKind(ODM::DbFeatureC::FK_Line3D);
    lines.back()->SetGeometry(getShape(i, 0));
  }
  writing.Commit();
  GSV::JobIndexC index(*job, [] {});
  index.GetPointCount();
  double north = 0;
  for (auto _ : state) {
    ODM::MeasuredPointS point;
    point.pointId = L"1";
    point.position = SDI::PositionC::InGrid(1, 1, 1);
    writing.Begin();
    job->StoreMeasuredPoint(point);
    lines[5000]->SetGeometry(getShape(5000, north += 1e-4));
    writing.Commit();
    index.GetPointCount();
  }
}
BENCHMARK(MeasureACornerAgain)->Unit(benchmark::kMillisecond);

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

// A million measured points, or the triangles between them, coloured one by one: a step of panning, and a tap.
void PanAndTapElements(benchmark::State& state) {
  constexpr size_t SIDE_LENGTH = 1000;
  const auto corners = static_cast<size_t>(state.range(0));
  std::vector<GSV::CoordPntC> points;
  for (size_t i = 0; i < SIDE_LENGTH * SIDE_LENGTH; ++i) {
    const double n = static_cast<double>(i / SIDE_LENGTH) * 0.05, e = static_cast<double>(i % SIDE_LENGTH) * 0.05;
    const GSV::CoordPntC triangle[] = {{n, e, std::sin(n)}, {n, e + 0.05, std::sin(n)}, {n + 0.05, e, std::sin(n)}};
    points.insert(points.end(), triangle, triangle + corners);
  }
  ShownMapC map(nullptr);
  map.AddView(GSV::GSV_Orbital);
  GSV::AppDataManagerI* data = map.GetViewAppDataManager(GSV::GSV_Plan);
  std::vector<uint32_t> colours(SIDE_LENGTH * SIDE_LENGTH, 0xFF00A000);
  const int item =
      data->AddMany(static_cast<int>(corners), std::move(points), std::move(colours), 3, GSV::ADF_Selectable);
  map.SetViewType(state.range(1) ? GSV::GSV_Orbital : GSV::GSV_Plan);
  const auto raster = GSV::RasterI::Create(800, 480);
  GSV::Paint(map, *raster, 800, 480);
  for (int64_t i = 0; i < state.range(2); ++i) map.OnZoom(2, 400, 240);
  int step = 3;
  for (auto _ : state) {
    if (state.range(3)) {
      map.OnTap(400 + (step = -step), 240, false);
      if (data->GetTappedElement(item) < 0) state.SkipWithError("nothing was hit");
    } else {
      map.OnPan(step = -step, 2);
      raster->Clear();
      GSV::Paint(map, *raster, 800, 480);
    }
  }
}
BENCHMARK(PanAndTapElements)
    ->ArgNames({"corners", "orbital", "zoomed", "tap"})
    ->ArgsProduct({{1, 3}, {0, 1}, {0, 4}, {0, 1}})
    ->Unit(benchmark::kMillisecond);
}
BENCHMARK_MAIN();
