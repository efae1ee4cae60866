#pragma once
#include "app/JobHelper.h"
#include "app/Points.h"
#include "base/Std.h"
#include "brannlib/run/GUIEx_Progress.h"

namespace ODMEx {
// Another point filter in a job for a while. The former one is kept in the job: call Restore at the start of the app
// too.
class PointFilterC {
 public:
  static bool Apply(ODM::DbDatabaseC*, const ABL::DMPointFilterSettingC&);
  static bool Restore(ODM::DbDatabaseC*);  // true as well when there is no former one
  static bool IsApplied(ODM::DbDatabaseC*);
};

// Does a job fit the coordinate system in use? The app shows its own text.
enum CoordSystemFitT { CSF_Fits, CSF_NotForGnss, CSF_Differs };

CoordSystemFitT CheckCoordSystem(const ABL::JobHelperC&);

// Copies and deletes whole jobs.
struct DbJob {
  enum ResultT { CJ_Done = 1, CJ_NoDevice = 2, CJ_Exists = 3, CJ_NoSpace = 4, CJ_Failed = 5 };

  // What to copy, and where to.
  struct CopyS {
    ODM::DbDatabaseInfoC source;
    unsigned fromDevice, toDevice;
    StringC newName;
    // An earlier copy stands until the new one is whole, and for good when somebody has measured in it. Another job of
    // that name always stays.
    bool replace = false, flag = true;
    StringC jobName;  // what users see; else the new name too
  };

  static bool Exists(const StringC& jobName, unsigned device, const std::filesystem::path& exceptIn = {});
  // A failed or cancelled copy leaves nothing behind.
  static ResultT Copy(const CopyS&, ODM::DbDatabaseInfoC& copy, GUIEx::ProgressI* = nullptr);
  static bool Delete(const ODM::DbDatabaseInfoC&, unsigned device);
};
}
