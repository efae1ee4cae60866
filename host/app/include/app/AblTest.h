#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"

namespace ABL {
// For tests. Roles, state and settings are as new with each BSS::TestHostC.
class AblTestC {
 public:
  // Made and given the role.
  static ODM::DbDatabaseC* NewJob(const char* name, AppSystemInfoC::JobModeT = AppSystemInfoC::JM_MeasJob);
  // The role loses its job and gets it back: what follows the job reads it anew.
  static void ChooseAgain(AppSystemInfoC::JobModeT);
  static std::vector<int> GetCommandLog();  // numbers executed, refused ones negative
  static void SetJobSpaceUsed(bool);
};
}
