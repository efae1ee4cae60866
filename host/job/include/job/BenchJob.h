#pragma once
#include <unistd.h>

#include "job/Points.h"
#include "job/Transaction.h"

// For benchmarks.
namespace ODM {
// A folder that goes with the object.
class BenchFolderC {
 public:
  BenchFolderC() {
    static int count = 0;
    const std::string name = "bench_" + std::to_string(getpid()) + "_" + std::to_string(++count);
    m_path = std::filesystem::temp_directory_path() / name;
    std::filesystem::create_directories(m_path);
  }
  ~BenchFolderC() { std::filesystem::remove_all(m_path); }
  BenchFolderC(const BenchFolderC&) = delete;
  BenchFolderC& operator=(const BenchFolderC&) = delete;

  const std::filesystem::path& GetPath() const { return m_path; }
  DbDatabaseInfoC MakeJob() const {
    DbDatabaseInfoC info;
    info.SetJobName(L"Bench");
    return DbConnectionC(StringC::FromPath(m_path)).Create(info);
  }

 private:
  std::filesystem::path m_path;
};

// The points lie on a line, every other one is a control point.
inline MeasuredPointS MakeBenchPoint(int i) {
  MeasuredPointS point;
  point.pointId = std::to_wstring(i);
  point.time = 60000 + i / 86400.0;
  point.position = SDI::PositionC::InGrid(200000 + i * 0.1, 100000 + i * 0.2, 50);
  point.position.SetCoordinateClass(i % 2 ? SDI::PositionC::CC_Measured : SDI::PositionC::CC_Control);
  return point;
}
inline void StoreBenchPoints(DbDatabaseC& job, int count, const std::function<void(MeasuredPointS&)>& complete = {}) {
  DbTransactionC guard(&job);
  guard.Begin();
  for (int i = 0; i < count; ++i) {
    MeasuredPointS point = MakeBenchPoint(i);
    if (complete) complete(point);
    job.StoreMeasuredPoint(point);
    if (i % 1000 == 999) guard.Save();
  }
  guard.Commit();
}
}
