#include "jobs/JobRoles.h"

#include "SystemArchives.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "base/Log.h"
#include "base/Queue.h"
#include "base/TestHost.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "job/CoordSystem.h"
#include "job/JobFile.h"

namespace ABL {
namespace {
LOG::ChannelC& Log() { return LOG::ChannelC::Get("Jobs"); }

void Tell(int message, const std::string& text) {  // jobs are opened in the middle of anything
  BSS::EventQueueC::Ui().Post([=] { GUI::ShowHostMessage(message, 0, StringC::FromUtf8(text)); });
}
}

std::optional<ODM::DbDatabaseInfoC> FindJob(const std::string& databaseName, AppSystemInfoC::eDevicesT device) {
  StringC folder;
  return AppSystemInfoC::GetDatabasePath(device, folder) ? FindJob(databaseName, folder) : std::nullopt;
}
std::optional<ODM::DbDatabaseInfoC> FindJob(const std::string& databaseName, const StringC& folder) {
  ODM::DbConnectionC connection(folder);
  ODM::DbDatabaseInfoC info;
  for (bool more = connection.First(info); more; more = connection.Next(info)) {
    if (info.GetDatabaseName() == databaseName) return info;
  }
  return {};
}

Ptr<ODM::DbDatabaseC> OpenJob(const ODM::DbDatabaseInfoC& info, bool tells) {
  if (info.IsEmpty()) return {};
  try {
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(info);
    JobRolesC::Instance().CountEditsOf(*job);
    return job;
  } catch (const ODM::DbErrorC& error) {
    Log().Write(LOG::Error, "%s cannot be opened: %s", info.GetDatabaseName(), error.what());
    if (tells) Tell(MESSAGE_DatabaseError, error.what());
    return {};
  }
}

void UseCoordSystemOf(ODM::DbDatabaseC* job) {
  std::shared_ptr<const CVT::CoordSystemDefC> definition;
  if (job) {
    try {
      definition = std::make_shared<CVT::CoordSystemDefC>(ODM::ReadCoordSystem(*job));
    } catch (const ODM::DbErrorC& error) {
      Log().Write(LOG::Error, "The coordinate system of the job cannot be read: %s", error.what());
    }
  }
  CVT::SetActiveDefinition(definition);
}

JobRolesC& JobRolesC::Instance() {
  static JobRolesC& roles = *new JobRolesC;
  static const bool reset = (BSS::TestHostC::AtReset([] {
                               roles.m_roles = {};
                               roles.m_isLoaded = roles.m_hasDeleted = false;
                             }),
                             true);
  (void)reset;
  return roles;
}

JobRolesC::RoleT* JobRolesC::Find(ModeT mode) {
  if (mode < 0 || mode >= AppSystemInfoC::JM_None) return nullptr;
  Load();
  RoleT& role = m_roles[size_t(mode)];
  if (role.DatabaseName.empty()) return nullptr;
  if (role.Info.IsEmpty() && !role.IsFailureTold)
    role.Info = FindJob(role.DatabaseName, role.Device).value_or(ODM::DbDatabaseInfoC());
  return role.Info.IsEmpty() ? nullptr : &role;
}

ODM::DbDatabaseC* JobRolesC::GetDatabase(ModeT mode) {
  RoleT* role = Find(mode);
  if (!role && mode >= 0 && mode < AppSystemInfoC::JM_None) TellUnreadable(m_roles[size_t(mode)]);
  if (!role) return nullptr;
  if (role->Database && role->Database->IsOpen()) return role->Database.p;
  role->Database = OpenJob(role->Info, !role->IsFailureTold);
  role->IsFailureTold = !role->Database;
  if (mode == AppSystemInfoC::JM_MeasJob) UseCoordSystemOf(role->Database.p);
  return role->Database.p;
}

// A file that is no job any more is in no list.
void JobRolesC::TellUnreadable(RoleT& role) {
  StringC folder;
  std::error_code error;
  if (role.DatabaseName.empty() || role.IsFailureTold || !AppSystemInfoC::GetDatabasePath(role.Device, folder) ||
      !std::filesystem::exists(folder.ToPath() / role.DatabaseName, error))
    return;
  role.IsFailureTold = true;
  Tell(MESSAGE_JobDamaged, role.DatabaseName);
}

JobRolesC::ModeT JobRolesC::GetMode(const ODM::DbDatabaseC* database) {
  const auto path = database ? database->GetInfo().GetPath() : std::filesystem::path();
  if (path.empty()) return AppSystemInfoC::JM_None;
  for (int mode = 0; mode < AppSystemInfoC::JM_None; ++mode) {
    const RoleT* role = Find(ModeT(mode));
    if (role && role->Info.GetPath() == path) return ModeT(mode);
  }
  return AppSystemInfoC::JM_None;
}

bool JobRolesC::Activate(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device, ModeT mode) {
  if (mode < 0 || mode >= AppSystemInfoC::JM_None || info.IsEmpty()) return false;
  const RoleT* present = Find(mode);
  if (present && present->Device == device && present->DatabaseName == info.GetDatabaseName()) {
    if (mode == AppSystemInfoC::JM_DataJob) Subject.Notify(mode, 0);  // files beside it may be new
    return true;
  }
  if (!AppSystemInfoC::Instance()->CanChangeJob(mode)) return false;
  Ptr<ODM::DbDatabaseC> database = OpenJob(info, true);
  if (!database) return false;

  Subject.Notify(mode, 1);
  if (mode == AppSystemInfoC::JM_MeasJob) UseCoordSystemOf(database.p);
  const RoleT former = std::exchange(m_roles[size_t(mode)], RoleT{info.GetDatabaseName(), device, info, database});
  ++m_edits;
  Store();
  Subject.Notify(mode, 0);
  return true;  // the former job closes now, unless a helper still holds it
}

void JobRolesC::Clear(ModeT mode) {
  if (!Find(mode)) return;
  Subject.Notify(mode, 1);
  if (mode == AppSystemInfoC::JM_MeasJob) UseCoordSystemOf(nullptr);
  const RoleT former = std::exchange(m_roles[size_t(mode)], RoleT{});
  ++m_edits;
  Store();
  Subject.Notify(mode, 0);
}

void JobRolesC::FollowFiles() {
  if (GUI::AppMgntC::Instance()->GetCount() > 0) return;
  for (ODM::DbDatabaseC* job : ODM::FollowJobFiles()) {
    if (m_roles[AppSystemInfoC::JM_MeasJob].Database == job) UseCoordSystemOf(job);
    for (int mode = 0; mode < AppSystemInfoC::JM_None; ++mode)
      if (m_roles[size_t(mode)].Database == job) Subject.Notify(mode, 0);
  }
}

void JobRolesC::Load() {
  if (std::exchange(m_isLoaded, true)) return;
  CPI::SystemArchiveC archive(0, SAK_JobRoles);
  if (!archive.Open()) return;
  for (RoleT& role : m_roles) {
    unsigned device = 0;
    if (!archive.Read(role.DatabaseName) || !archive.Read(device)) return;
    role.Device = AppSystemInfoC::eDevicesT(device);
  }
}

void JobRolesC::Store() {
  CPI::SystemArchiveC archive(0, SAK_JobRoles);
  archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION);
  for (const RoleT& role : m_roles) {
    archive.Write(role.DatabaseName);
    archive.Write(unsigned(role.Device));
  }
  QTN_ASSERT(archive.Store());
}
}
