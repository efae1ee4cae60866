#pragma once
#include <gtest/gtest.h>

#include "base/TestHost.h"
#include "job/Filters.h"
#include "job/Measurement.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace ODM {
class JobTest : public testing::Test {  // a folder for jobs, and one job in memory
 protected:
  JobTest() { std::filesystem::create_directories(folder); }
  DbDatabaseInfoC MakeJob(const wchar_t* name) {
    DbDatabaseInfoC info;
    info.SetJobName(name);
    return DbConnectionC(StringC::FromPath(folder)).Create(info);
  }
  static MeasuredPointS Measured(const std::wstring& id, double east = 100) {
    MeasuredPointS m;
    m.pointId = id;
    m.time = 60000.25;
    m.position = SDI::PositionC::InGrid(200, east, 50);
    m.position.SetCoordinateClass(SDI::PositionC::CC_Measured);
    m.tps.emplace().SetSlopeDist(12.345);
    return m;
  }
  template <class F>
  static int ErrorOf(F f) {
    try {
      f();
    } catch (const DbErrorC& error) {
      return error.GetErrorCode();
    }
    return 0;
  }

  BSS::TestHostC host;
  std::filesystem::path folder = host.Root() / "jobs";
  Ptr<DbDatabaseC> job = DbDatabaseC::OpenInMemory(L"Test");
};
}
