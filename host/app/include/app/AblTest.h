#pragma once
#include "base/Std.h"
#include "app/AppSystemInfo.h"

namespace ABL {
class AblTestC {                               // a new TestHostC has already put roles, state and settings back
 public:
  static ODM::DbDatabaseC* NewJob(const char* name, AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);   // created and activated
  static std::vector<int> GetCommandLog();     // numbers executed, refused ones negative
  static void SetJobSpaceUsed(bool);
};
}
