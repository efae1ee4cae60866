#pragma once
#include "app/AppSystemInfo.h"

namespace ABL {
// The job of that database name on the device; nothing when there is none.
std::optional<ODM::DbDatabaseInfoC> FindJob(const std::string& databaseName, AppSystemInfoC::eDevicesT);
std::optional<ODM::DbDatabaseInfoC> FindJob(const std::string& databaseName, const StringC& folder);
// Null instead of an exception; the reason is logged, and shown to the user when `tells`.
Ptr<ODM::DbDatabaseC> OpenJob(const ODM::DbDatabaseInfoC&, bool tells = false);
// The device's own coordinate systems, apart from those of the jobs; made on first use.
Ptr<ODM::DbDatabaseC> OpenCoordSystemStore();
// The one that counts in the job; null when it has none.
ODM::DbTransformationSetRefC GetCoordSystem(ODM::DbDatabaseC& job);
// The job's system is a copy of that one from now on, or there is none any more; in the caller's transaction.
void AttachCoordSystem(const ODM::DbTransformationSetRefC&, ODM::DbDatabaseC& job);
// A job that has none any more has its last one again; likewise.
void BringBackCoordSystem(ODM::DbDatabaseC& job);

// Which job has which role, kept between runs.
class JobRolesC {
 public:
  using ModeT = AppSystemInfoC::JobModeT;
  struct RoleT {
    std::string DatabaseName;
    AppSystemInfoC::eDevicesT Device = AppSystemInfoC::eNone;
    ODM::DbDatabaseInfoC Info;  // empty while the device is not there
    Ptr<ODM::DbDatabaseC> Database;
    bool IsFailureTold = false;
  };
  static JobRolesC& Instance();
  RoleT* Find(ModeT);  // null when no job that exists has the role
  bool Activate(const ODM::DbDatabaseInfoC&, AppSystemInfoC::eDevicesT, ModeT);
  void Clear(ModeT);
  ODM::DbDatabaseC* GetDatabase(ModeT);
  ModeT GetMode(const ODM::DbDatabaseC*);  // JM_None for a job without a role
  // Grows when a role gets another job, and when any open job is edited, but not when it only gets more records,
  // unless a point was deleted before. The first mean of a point is an edit.
  unsigned GetEdits() const { return m_edits; }
  void CountEditsOf(ODM::DbDatabaseC& job) { m_onJob.Attach(job.GetSubject()); }
  void CountEdit() { ++m_edits; }
  void FollowFiles();  // what was put in the place of a job while no app runs counts
  OBS::SubjectC Subject;

 private:
  void Load();
  void Store();
  void TellUnreadable(RoleT&);
  std::array<RoleT, AppSystemInfoC::JM_None> m_roles;
  bool m_isLoaded = false;
  unsigned m_edits = 0;
  bool m_hasDeleted = false;  // a new point may take the place of a deleted one
  OBS::ObserverC m_onJob{[this](int event, int onlyAdds) {
    m_hasDeleted |= event == 3;
    m_edits += event == 1 && (!onlyAdds || m_hasDeleted);
  }};
};
// Positions are converted in the coordinate system of the measuring job.
void UseCoordSystemOf(ODM::DbDatabaseC*);
}
