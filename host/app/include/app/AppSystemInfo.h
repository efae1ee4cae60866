#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "job/Database.h"

namespace ABL {
// The jobs the user works with, each in a role, and where they lie.
class AppSystemInfoC {
 public:
  enum eDevicesT : unsigned { eNone = 0, eLocalMemory = 1, eSystemMemory = 4, eSDCard = 8, eUsb = 16 };  // single bits

  enum JobModeT {
    JM_MeasJob = 0,  // what is measured goes there
    JM_DataJob = 1,  // points and lines to stake out
    JM_DtmJob = 2,
    JM_RoadJob = 3,
    JM_RailJob = 4,
    JM_TunnelJob = 5,
    JM_None = 6
  };

  static AppSystemInfoC* Instance();

  // ---- Jobs by role

  bool IsJobUsed(JobModeT) const;                          // a job is chosen for the role
  ODM::DbDatabaseC* GetJobDatabase(JobModeT);              // kept open by this object; null without a job. No fallback
  const ODM::DbDatabaseInfoC* GetJobInfo(JobModeT) const;  // null without a job
  eDevicesT GetJobDevice(JobModeT) const;                  // eNone without a job
  unsigned GetUsageCount(JobModeT) const;                  // JobHelperC objects that hold it open
  bool CanChangeJob(JobModeT) const;                       // not the measuring job while two apps run or one holds it
  // (mode, 1) before the job of a role is closed, (mode, 0) after the role got another job.
  OBS::SubjectC& GetSubject();

  // ---- Devices

  static bool GetDatabasePath(eDevicesT, StringC& path);  // folder of the jobs; false when the device is absent
  static eDevicesT GetDefaultDevice();                    // local memory
  static unsigned GetDeviceMask();                        // present devices that the user may choose
  static int64_t GetFreeSpace(eDevicesT);                 // bytes; -1 unknown

  // ---- The coordinate system of the measuring job

  ODM::DbDatabaseC* GetCoordSystemStore();  // all systems of the device
  StringC GetCoordSystemName() const;
  bool CanSetCoordSystem() const;
  bool SetCoordSystem(const ODM::DbTransformationSetRefC&, bool toJob = true);  // a null one: the job has none any more

  // ---- How far measurements of one point may lie apart, in metres

  bool GetAverageLimits(double& plan, double& height) const;  // start 0.05 and 0.075
  bool SetAverageLimits(double plan, double height);          // false unless both are positive
};

// Where what is measured goes; null without a job.
inline ODM::DbDatabaseC* GetMeasJob() { return AppSystemInfoC::Instance()->GetJobDatabase(AppSystemInfoC::JM_MeasJob); }

// Control data: design points and lines from SEVERAL jobs instead of the one data job.
class ControlDataC {
 public:
  static ControlDataC* Instance();
  bool IsUsed() const;                             // off at start; on as long as the user has ticked jobs for it
  std::vector<ODM::DbDatabaseC*> GetJobs() const;  // the ticked jobs, in their order; kept open by this object
  ODM::DbDatabaseC* GetControlJob() const;         // the first of them; null when not used
  // Refused while an app runs. Notice of AppSystemInfoC: (JM_DataJob, 0).
  bool SetJobs(const std::vector<ODM::DbDatabaseInfoC>&, AppSystemInfoC::eDevicesT);

  struct LineT {
    uint32_t FeatureId;
    ODM::DbDatabaseC* Database;
  };

  std::vector<LineT> QueryLines(bool newestFirst = false) const;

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
