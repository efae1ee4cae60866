#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"

namespace ABL {
// a new TestHostC has already put roles, state and settings back
class AblTestC {
 public:
  // created and activated
  static ODM::DbDatabaseC* NewJob(const char* name, AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
  static std::vector<int> GetCommandLog();  // numbers executed, refused ones negative
  static void SetJobSpaceUsed(bool);
};
}
