#include <benchmark/benchmark.h>

#include <random>

#include "job/Transaction.h"
#include "resection/WZD_Resection.h"
#include "resection/WZD_TechnicalPointSearcher.h"

namespace WZD {
namespace {
struct SceneS {  // points over a square kilometre; five prisms within 250 m
  std::vector<PointC> control, prisms;
  explicit SceneS(int64_t count) {
    std::mt19937 generator(1);
    std::uniform_real_distribution<double> plan(0, 1000), height(0, 10);
    std::normal_distribution<double> noise(0, 0.003);
    for (int64_t i = 0; i < count; ++i) control.push_back({plan(generator), plan(generator), height(generator)});
    for (const PointC& p : control)
      if (prisms.size() < 5 && std::hypot(p.x - 500, p.y - 500) < 125)
        prisms.push_back({p.x + noise(generator), p.y + noise(generator), p.z + noise(generator)});
  }
};

void BM_MatchPoints(benchmark::State& state) {
  const SceneS scene(state.range(0));
  size_t found = 0;
  for (auto _ : state) found = MatchingS{}.Find(scene.prisms, scene.control)->size();
  state.counters["found"] = double(found);
}
BENCHMARK(BM_MatchPoints)->Arg(1000)->Arg(5000)->Arg(10000)->Unit(benchmark::kMillisecond);

SDI::PositionC ToPosition(const PointC& p) {
  auto position = SDI::PositionC::InGrid(p.y, p.x, p.z);
  position.SetCoordinateClass(SDI::PositionC::CC_Control);
  return position;
}

void BM_SearchJob(benchmark::State& state) {  // with the points read from a job
  const SceneS scene(state.range(0));
  const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::OpenInMemory(L"bench");
  {
    ODM::DbTransactionC guard(job.p);
    guard.Begin();
    for (size_t i = 0; i < scene.control.size(); ++i) {
      const auto name = job->Create<ODM::DbAbstractPointC>();
      name->SetPointId(StringC(std::to_string(i)));
      const auto point = job->Create<ODM::DbTechnicalPointC>();
      point->SetPosition(ToPosition(scene.control[i]));
      point->SetAbstractPoint(name);
    }
    guard.Commit();
  }
  std::vector<std::shared_ptr<Reflector>> reflectors;
  for (const PointC& p : scene.prisms) {
    reflectors.push_back(Reflector::Create());
    reflectors.back()->SetObservation({}, ToPosition(p));
  }
  TechnicalPointSearcher searcher;
  for (auto _ : state) searcher.Search(reflectors, job.p);
  state.counters["found"] = double(searcher.GetTargets().size());
}
BENCHMARK(BM_SearchJob)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

void BM_Calculate(benchmark::State& state) {
  Resection resection;
  SDI::TPSSetupDataC old;
  old.SetSetupStatus(SDI::TPSSetupDataC::ISS_Active);
  resection.SetSetupOld(old);
  resection.SetTpsCorrection({});
  for (int64_t i = 0; i < state.range(0); ++i) {
    const double angle = 0.1 + 6.0 * double(i) / double(state.range(0)), distance = 50 + double(i);
    SDI::TPSMeasDataC sight;
    sight.SetHzAngle(angle);
    sight.SetHorizontalDist(distance);
    sight.SetValidFlags(SDI::TPSMeasDataC::V_HzAngle | SDI::TPSMeasDataC::V_HzDist | SDI::TPSMeasDataC::V_HeightDiff);
    const auto target = ResectionTarget::Create();
    target->SetObservation(sight, {});
    target->SetControlPoint(ToPosition({distance * std::sin(angle), distance * std::cos(angle), 0}));
    resection.Targets()->Add(target);
  }
  for (auto _ : state) resection.Calculate(false);
}
BENCHMARK(BM_Calculate)->Arg(4)->Arg(12)->Arg(30)->Unit(benchmark::kMillisecond);
}
}

BENCHMARK_MAIN();
