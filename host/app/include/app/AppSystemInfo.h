#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "job/Database.h"

namespace ABL {
class AppSystemInfoC {
 public:
  enum eDevicesT : unsigned { eNone = 0, eLocalMemory = 1, eSystemMemory = 4, eSDCard = 8, eUsb = 16 };  // single bits

  enum JobModeT {
    JM_MeasJob = 0,
    JM_DataJob = 1,
    JM_DtmJob = 2,
    JM_RoadJob = 3,
    JM_RailJob = 4,
    JM_TunnelJob = 5,
    JM_None = 6
  };

  static AppSystemInfoC* Instance();
  // jobs by role
  bool IsJobUsed(JobModeT) const;              // a job is chosen for the role
  ODM::DbDatabaseC* GetJobDatabase(JobModeT);  // kept open by this object; null without a job. No fallback
  // null, eNone
  const ODM::DbDatabaseInfoC* GetJobInfo(JobModeT) const;
  eDevicesT GetJobDevice(JobModeT) const;
  unsigned GetUsageCount(JobModeT) const;  // JobHelperC objects that hold it open
  bool CanChangeJob(JobModeT) const;       // false for the measuring job while another app runs
  // around a copy of the job's files; helpers reopen on next use
  void ReleaseJob(JobModeT);
  bool ReopenJob(JobModeT);
  // (mode, 1) before the job of a role is closed, (mode, 0) after the role got another job
  OBS::SubjectC& GetSubject();
  // devices
  // the `Jobs/` folder of CPI::SensorC; false when the device is absent
  static bool GetDatabasePath(eDevicesT, StringC& path);
  static eDevicesT GetDefaultDevice();     // local memory
  static unsigned GetDeviceMask();         // present devices the user may choose: bits of 25
  static int64_t GetFreeSpace(eDevicesT);  // bytes; -1 unknown
  // coordinate systems
  ODM::DbDatabaseC* GetCoordSystemStore();  // the device's store
  // a null one: the job has none any more
  StringC GetCoordSystemName() const;
  bool CanSetCoordSystem() const;
  bool SetCoordSystem(const ODM::DbTransformationSetRefC&, bool toJob = true);
  bool GetAverageLimits(double& plan, double& height) const;  // user settings, 0.05 m and 0.075 m
  bool SetAverageLimits(double plan, double height);          // false unless both are positive
};
}

namespace ABL {
// the control-data mode: design points and lines from SEVERAL jobs instead of the one data job
class ControlDataC {
 public:
  static ControlDataC* Instance();
  bool IsUsed() const;  // off at start. On as long as the user has ticked jobs for it (main menu, jobs)
  std::vector<ODM::DbDatabaseC*> GetJobs() const;  // the ticked jobs, in their order; kept open by this object
  // the first of them: for apps that read, attach or fill ONE job. Null when not used
  ODM::DbDatabaseC* GetControlJob() const;

  struct LineT {
    uint32_t FeatureId;
    ODM::DbDatabaseC* Database;
  };

  // their lines. The newest one tells a list whether it must reload
  std::vector<LineT> QueryLines(bool newestFirst = false) const;
  // refused while an app runs; notice (JM_DataJob, 0)
  bool SetJobs(const std::vector<ODM::DbDatabaseInfoC>&, AppSystemInfoC::eDevicesT);

 private:
  void Load() const;

  struct JobT {
    std::string DatabaseName;
    AppSystemInfoC::eDevicesT Device;
    mutable Ptr<ODM::DbDatabaseC> Database;
  };

  mutable std::vector<JobT> m_jobs;
  mutable bool m_isLoaded = false;
};
}
