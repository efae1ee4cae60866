#pragma once
#include "base/Std.h"
#include "job/Database.h"
#include "base/Obs.h"

namespace ABL {
class AppSystemInfoC {
 public:
  enum eDevicesT : unsigned { eNone=0, eLocalMemory=1, eSystemMemory=4, eSDCard=8, eUsb=16 };       // single bits
  enum JobModeT { JM_MeasJob=0, JM_DataJob=1, JM_DtmJob=2, JM_RoadJob=3, JM_RailJob=4, JM_TunnelJob=5, JM_None=6 };
  static AppSystemInfoC* Instance();
  // jobs by role
  bool IsJobUsed(JobModeT) const;                                     // a job is chosen for the role
  ODM::DbDatabaseC* GetJobDatabase(JobModeT);                         // kept open by this object; null without a job. No fallback
  const ODM::DbDatabaseInfoC* GetJobInfo(JobModeT) const;  eDevicesT GetJobDevice(JobModeT) const;  // null, eNone
  unsigned GetUsageCount(JobModeT) const;                             // JobHelperC objects that hold it open
  bool CanChangeJob(JobModeT) const;                                  // false for the measuring job while another app runs
  void ReleaseJob(JobModeT);  bool ReopenJob(JobModeT);               // around a copy of the job's files; helpers reopen on next use
  OBS::SubjectC& GetSubject();                                        // (mode, 1) before the job of a role is closed, (mode, 0) after the role got another job
  // devices
  static bool GetDatabasePath(eDevicesT, StringC& path);              // the `Jobs/` folder of CPI::SensorC; false when the device is absent
  static eDevicesT GetDefaultDevice();                                // local memory
  static unsigned GetDeviceMask();                                    // present devices the user may choose: bits of 25
  static int64_t GetFreeSpace(eDevicesT);                             // bytes; -1 unknown
  // coordinate systems
  ODM::DbDatabaseC* GetCoordSystemStore();                            // the device's store
  StringC GetCoordSystemName() const;  bool CanSetCoordSystem() const;  bool SetCoordSystem(const ODM::DbTransformationSetRefC&, bool toJob=true);   // a null one: the job has none any more
  bool GetAverageLimits(double& plan, double& height) const;          // user settings, 0.05 m and 0.075 m
  bool SetAverageLimits(double plan, double height);                  // false unless both are positive
};
}

namespace ABL {
class ControlDataC {                           // the control-data mode: design points and lines from SEVERAL jobs instead of the one data job
 public:
  static ControlDataC* Instance();
  bool IsUsed() const;                         // off at start. On as long as the user has ticked jobs for it (main menu, jobs)
  std::vector<ODM::DbDatabaseC*> GetJobs() const;      // the ticked jobs, in their order; kept open by this object
  ODM::DbDatabaseC* GetControlJob() const;     // the first of them: for apps that read, attach or fill ONE job. Null when not used
  struct LineT { uint32_t FeatureId; ODM::DbDatabaseC* Database; };
  std::vector<LineT> QueryLines(bool newestFirst=false) const;   // their lines. The newest one tells a list whether it must reload
  bool SetJobs(const std::vector<ODM::DbDatabaseInfoC>&, AppSystemInfoC::eDevicesT);   // refused while an app runs; notice (JM_DataJob, 0)
 private:
  void Load() const;
  struct JobT { std::string DatabaseName;  AppSystemInfoC::eDevicesT Device;  mutable Ptr<ODM::DbDatabaseC> Database; };
  mutable std::vector<JobT> m_jobs;  mutable bool m_isLoaded = false;
};
}
