#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"

namespace ABL {
// most used class of the module; a member of models, or a local
class JobHelperC {
 public:
  enum JobUsageT {
    JUT_None = 0,
    JUT_MeasJob = 1,
    JUT_DataJob = 2,
    JUT_DtmJob = 4,
    JUT_RoadJob = 5,
    JUT_RailJob = 6,
    JUT_TunnelJob = 7
  };

  // a copy holds the same job; the destructor closes
  JobHelperC();
  JobHelperC(const JobHelperC&);
  ~JobHelperC();
  ODM::DbDatabaseC* Open(JobUsageT);  // null when there is none
  ODM::DbDatabaseC* Open(const StringC& uniqueName, AppSystemInfoC::eDevicesT);
  ODM::DbDatabaseC* Open(const ODM::DbDatabaseInfoC&, AppSystemInfoC::eDevicesT);
  bool AttachDatabase(ODM::DbDatabaseC*);  // shares a job that somebody else opened
  bool IsOpen() const;
  void Close();
  ODM::DbDatabaseC* GetDatabase() const;
  ODM::DbJobC* GetJob() const;
  StringC GetJobName() const;
  JobUsageT GetUsage() const;
  bool GetJobTrfSet(ODM::DbTransformationSetC&) const;  // the job's coordinate system
  JobHelperC& operator=(const JobHelperC&);

 private:
  ODM::DbDatabaseC* Hold(const Ptr<ODM::DbDatabaseC>&);
  mutable Ptr<ODM::DbDatabaseC> m_database;
};

// a job by value; made without one: the measuring job of the moment
class JobHelperRefC {
 public:
  JobHelperRefC();
  JobHelperRefC(const JobHelperC&);
  explicit JobHelperRefC(ODM::DbDatabaseC*);
  ODM::DbDatabaseC* GetDatabase() const;

 private:
  Ptr<ODM::DbDatabaseC> m_database;
};
}
