#pragma once
#include "app/AppSystemInfo.h"
#include "base/Std.h"

namespace ABL {
// Holds a job open as long as it lives; a copy holds the same job.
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

  JobHelperC();
  JobHelperC(const JobHelperC&);
  ~JobHelperC();
  JobHelperC& operator=(const JobHelperC&);

  // Null when there is none. Without a data job the measuring job serves as one.
  ODM::DbDatabaseC* Open(JobUsageT);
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

 private:
  ODM::DbDatabaseC* Hold(const Ptr<ODM::DbDatabaseC>&);
  Ptr<ODM::DbDatabaseC> m_database;
};

// A job by value. Made without one it is the measuring job of the moment.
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
