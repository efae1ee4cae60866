// Run by hand from a release build: bin/bench_job. TMPDIR chooses the device.
#include <benchmark/benchmark.h>
#include <sqlite3.h>

#include "Core.h"
#include "job/BenchJob.h"
#include "job/Filters.h"
#include "job/JobXml.h"
#include "job/Measurement.h"

namespace fs = std::filesystem;
using namespace ODM;

namespace {
constexpr int POINTS = 1000;

void Complete(MeasuredPointS& m) {
  m.tps.emplace().SetSlopeDist(12.345);
  m.annotations[0] = m.pointId;
}
MeasuredPointS Measured(int i) {
  MeasuredPointS m = MakeBenchPoint(i);
  Complete(m);
  return m;
}

void StorePoints(benchmark::State& state) {
  BenchFolderC folder;
  for (auto _ : state) {
    state.PauseTiming();
    const Ptr<DbDatabaseC> job = DbDatabaseC::Open(folder.MakeJob());
    state.ResumeTiming();
    for (int i = 0; i < POINTS; ++i) job->StoreMeasuredPoint(Measured(i));
    state.PauseTiming();
    job->Close();
    state.ResumeTiming();
  }
}
BENCHMARK(StorePoints)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();

// The rows that StorePoints leaves, written point by point through SQLite alone
void StoreSameRows(benchmark::State& state) {
  BenchFolderC folder;
  struct RowS {
    size_t statement;
    std::vector<sqlite3_value*> values;
  };
  std::vector<std::vector<RowS>> points(POINTS);
  std::vector<std::string> inserts;
  const auto source = folder.MakeJob();
  {
    const Ptr<DbDatabaseC> job = DbDatabaseC::Open(source);
    uint32_t first = 2;
    std::vector<uint32_t> starts;
    for (int i = 0; i < POINTS; ++i) {
      starts.push_back(first);
      job->StoreMeasuredPoint(Measured(i));
      first = uint32_t(
          CoreC::FindOpen(fs::weakly_canonical(source.GetPath()))->Sql().Number("SELECT max(id)+1 FROM object"));
    }
    job->Close();
    sqlite3* handle;
    sqlite3_open(source.GetPath().c_str(), &handle);
    for (const char* table : {"object", "point", "tech_point", "tps_measurement", "record", "field"}) {
      sqlite3_stmt* rows;
      sqlite3_prepare_v2(handle, (std::string("SELECT * FROM ") + table).c_str(), -1, &rows, nullptr);
      std::string insert = std::string("INSERT INTO ") + table + " VALUES(?";
      for (int i = 1; i < sqlite3_column_count(rows); ++i) insert += ", ?";
      inserts.push_back(insert + ")");
      while (sqlite3_step(rows) == SQLITE_ROW) {
        const uint32_t id = uint32_t(sqlite3_column_int64(rows, 0));
        if (id < 2) continue;
        RowS row{inserts.size() - 1, {}};
        for (int i = 0; i < sqlite3_column_count(rows); ++i)
          row.values.push_back(sqlite3_value_dup(sqlite3_column_value(rows, i)));
        points[size_t(std::upper_bound(starts.begin(), starts.end(), id) - starts.begin() - 1)].push_back(
            std::move(row));
      }
      sqlite3_finalize(rows);
    }
    sqlite3_close(handle);
  }
  for (auto _ : state) {
    state.PauseTiming();
    sqlite3* handle;
    sqlite3_open(folder.MakeJob().GetPath().c_str(), &handle);
    sqlite3_exec(
        handle,
        "PRAGMA journal_mode=DELETE; PRAGMA synchronous=FULL; PRAGMA locking_mode=EXCLUSIVE; PRAGMA foreign_keys=ON",
        nullptr, nullptr, nullptr);
    std::vector<sqlite3_stmt*> statements(inserts.size() + 2);
    for (size_t i = 0; i < inserts.size(); ++i)
      sqlite3_prepare_v2(handle, inserts[i].c_str(), -1, &statements[i], nullptr);
    sqlite3_prepare_v2(handle, "BEGIN IMMEDIATE", -1, &statements[inserts.size()], nullptr);
    sqlite3_prepare_v2(handle, "COMMIT", -1, &statements[inserts.size() + 1], nullptr);
    const auto run = [&](size_t i) {
      if (sqlite3_step(statements[i]) != SQLITE_DONE) state.SkipWithError(sqlite3_errmsg(handle));
      sqlite3_reset(statements[i]);
    };
    state.ResumeTiming();
    for (const auto& rows : points) {
      run(inserts.size());
      for (const RowS& row : rows) {
        for (size_t i = 0; i < row.values.size(); ++i)
          sqlite3_bind_value(statements[row.statement], int(i) + 1, row.values[i]);
        run(row.statement);
      }
      run(inserts.size() + 1);
    }
    state.PauseTiming();
    for (sqlite3_stmt* statement : statements) sqlite3_finalize(statement);
    sqlite3_close(handle);
    state.ResumeTiming();
  }
  for (auto& rows : points)
    for (RowS& row : rows)
      for (sqlite3_value* value : row.values) sqlite3_value_free(value);
}
BENCHMARK(StoreSameRows)->Unit(benchmark::kMillisecond)->Iterations(5)->UseRealTime();

const DbDatabaseInfoC& LargeJob() {  // 100,000 points
  static BenchFolderC folder;
  static const DbDatabaseInfoC info = [] {
    const DbDatabaseInfoC made = folder.MakeJob();
    const Ptr<DbDatabaseC> job = DbDatabaseC::Open(made);
    StoreBenchPoints(*job, 100000, Complete);
    return made;
  }();
  return info;
}

void OpenLargeJob(benchmark::State& state) {
  const DbDatabaseInfoC& info = LargeJob();
  for (auto _ : state) benchmark::DoNotOptimize(DbDatabaseC::Open(info)->GetJob());
}
BENCHMARK(OpenLargeJob)->Unit(benchmark::kMillisecond);

void ReadAllPoints(benchmark::State& state) {
  const Ptr<DbDatabaseC> job = DbDatabaseC::Open(LargeJob());
  for (auto _ : state) {
    DbTransactionC guard;
    guard.Begin(false);
    size_t letters = 0;
    for (const auto& point : DbTechnicalPointExtentC(*job).Select()) {
      letters += size_t(point->GetPointId().GetLength()) + size_t(point->GetPosition().GetNumOfDimensions());
    }
    benchmark::DoNotOptimize(letters);
  }
}
BENCHMARK(ReadAllPoints)->Unit(benchmark::kMillisecond);

void WriteXml(benchmark::State& state) {
  const Ptr<DbDatabaseC> job = DbDatabaseC::Open(LargeJob());
  const fs::path file = job->GetInfo().GetPath().parent_path() / "job.xml";
  for (auto _ : state)
    if (QVB::WriteJobXml({job.Get(), file}) != 8001) state.SkipWithError("not written");
}
BENCHMARK(WriteXml)->Unit(benchmark::kMillisecond);

void FilterByClassAndTime(benchmark::State& state) {
  const Ptr<DbDatabaseC> job = DbDatabaseC::Open(LargeJob());
  DbTechPointCoordinateClassFilterC measured(32);
  DbTechPointTimeRangeFilterC time(60000, 60001);
  const DbTechnicalPointFilterListC filters{&measured, &time};
  for (auto _ : state) {
    DbTechnicalPointIteratorC it;
    DbTechnicalPointExtentC(*job).Select(it, &filters);
    if (it.Count() != 43200) state.SkipWithError("wrong count");
  }
}
BENCHMARK(FilterByClassAndTime)->Unit(benchmark::kMillisecond);

// As somebody does who keeps all cycles of a long watch and reads the points of each
void SelectWhileHoldingRecords(benchmark::State& state) {
  const Ptr<DbDatabaseC> job = DbDatabaseC::Open(LargeJob());
  DbTechnicalPointIteratorC all;
  DbTechnicalPointExtentC(*job).Select(all);
  std::vector<DbTechnicalPointRefC> held;
  for (bool more = all.First(); more && held.size() < 40000; more = all.Next()) {
    held.push_back(all.GetCurrent());
    held.back()->GetPointId();
  }
  DbApplicationIteratorC it;
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) DbApplicationExtentC(*job).Select(it);
}
BENCHMARK(SelectWhileHoldingRecords)->Unit(benchmark::kMillisecond);

void FindByAnnotation(benchmark::State& state) {
  const Ptr<DbDatabaseC> job = DbDatabaseC::Open(LargeJob());
  DbTechPointAnnotationFilterC annotation(0, L"77777", int(state.range(0)));
  const DbTechnicalPointFilterListC filters{&annotation};
  for (auto _ : state) {
    DbTechnicalPointIteratorC it;
    DbTechnicalPointExtentC(*job).Select(it, &filters);
    if (it.Count() != 1) state.SkipWithError("wrong count");
  }
}
BENCHMARK(FindByAnnotation)->Arg(0)->Arg(2)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_MAIN();
