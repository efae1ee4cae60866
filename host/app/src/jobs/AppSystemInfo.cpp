#include "app/AppSystemInfo.h"

#include "SystemArchives.h"
#include "app/Average.h"
#include "app/CoveredApps.h"
#include "app/StandardApp.h"
#include "base/Archive.h"
#include "base/Cpi.h"
#include "base/Log.h"
#include "base/TestHost.h"
#include "gui/AppMgnt.h"
#include "job/CoordSystem.h"
#include "job/Features.h"
#include "job/Filters.h"
#include "job/Transaction.h"
#include "jobs/JobHolders.h"
#include "jobs/JobRoles.h"
#include "points/Corners.h"
#include "points/NewCoordSystem.h"

namespace ABL {
namespace {
constexpr unsigned USER_DEVICES = AppSystemInfoC::eLocalMemory | AppSystemInfoC::eSDCard | AppSystemInfoC::eUsb;
constexpr double PLAN_LIMIT = 0.05, HEIGHT_LIMIT = 0.075;  // metres

JobRolesC& Roles() { return JobRolesC::Instance(); }
std::vector<std::function<bool()>>& JobHolds() {
  static auto& holds = *new std::vector<std::function<bool()>>;
  return holds;
}
}

void AddJobHold(std::function<bool()> isHeld) { JobHolds().push_back(std::move(isHeld)); }

AppSystemInfoC* AppSystemInfoC::Instance() {
  static AppSystemInfoC& info = *new AppSystemInfoC;
  return &info;
}

bool AppSystemInfoC::IsJobUsed(JobModeT mode) const { return Roles().Find(mode) != nullptr; }
ODM::DbDatabaseC* AppSystemInfoC::GetJobDatabase(JobModeT mode) { return Roles().GetDatabase(mode); }
const ODM::DbDatabaseInfoC* AppSystemInfoC::GetJobInfo(JobModeT mode) const {
  const auto* role = Roles().Find(mode);
  return role ? &role->Info : nullptr;
}
AppSystemInfoC::eDevicesT AppSystemInfoC::GetJobDevice(JobModeT mode) const {
  const auto* role = Roles().Find(mode);
  return role ? role->Device : eNone;
}
unsigned AppSystemInfoC::GetUsageCount(JobModeT mode) const {
  const auto* role = Roles().Find(mode);
  return role && role->Database ? CountJobHolders(role->Database.p) : 0;
}
bool AppSystemInfoC::CanChangeJob(JobModeT mode) const {
  if (mode != JM_MeasJob) return true;
  return GUI::AppMgntC::Instance()->GetCount() <= 1 && !StandardAppC::IsJobHeld() &&
         std::ranges::none_of(JobHolds(), [](const auto& isHeld) { return isHeld(); });
}
OBS::SubjectC& AppSystemInfoC::GetSubject() { return Roles().Subject; }

bool AppSystemInfoC::GetDatabasePath(eDevicesT device, StringC& path) {
  return CPI::SensorC::GetInstance()->GetPath(device, CPI::ftPointRelatedDB, path);
}
AppSystemInfoC::eDevicesT AppSystemInfoC::GetDefaultDevice() { return eLocalMemory; }
unsigned AppSystemInfoC::GetDeviceMask() { return CPI::SensorC::GetInstance()->GetPresentDevices() & USER_DEVICES; }
int64_t AppSystemInfoC::GetFreeSpace(eDevicesT device) {
  std::uint64_t bytes = 0;
  return CPI::SensorC::GetInstance()->GetFreeSpaceOnDevice(device, &bytes) == CPI::RC_OK ? int64_t(bytes) : -1;
}

StringC AppSystemInfoC::GetCoordSystemName() const {
  ODM::DbDatabaseC* job = Roles().GetDatabase(JM_MeasJob);
  if (!job) return {};
  const auto system = ABL::GetCoordSystem(*job);
  return system.IsNull() ? StringC() : system->GetName();
}
bool AppSystemInfoC::CanSetCoordSystem() const { return IsJobUsed(JM_MeasJob) && CanChangeJob(JM_MeasJob); }

ODM::DbDatabaseC* AppSystemInfoC::GetCoordSystemStore() {
  static Ptr<ODM::DbDatabaseC>& store = *new Ptr<ODM::DbDatabaseC>;
  static const bool reset = (BSS::TestHostC::AtReset([] { store.Reset(); }), true);
  (void)reset;
  if (!store || !store->IsOpen()) store = OpenCoordSystemStore();
  return store.p;
}

bool AppSystemInfoC::SetCoordSystem(const ODM::DbTransformationSetRefC& system, bool toJob) {
  ODM::DbDatabaseC* job = Roles().GetDatabase(JM_MeasJob);
  if (!job || (!system.IsNull() && !system.IsValid())) return false;
  try {
    CVT::CoordSystemDefC definition = system.IsNull() ? CVT::CoordSystemDefC() : system->GetDefinition();
    CVT::CoordSystemDefC former = ODM::ReadCoordSystem(*job);
    if (toJob && CVT::Describe(definition) == CVT::Describe(former)) return true;  // it has it
    if (!CanSetCoordSystem()) return false;
    const bool hadSystem = ABL::GetCoordSystem(*job).IsValid();
    if (toJob) {
      ODM::DbTransactionC transaction(job);
      transaction.Begin();
      FreeHiddenPoints(*job);
      BringBackCoordSystem(*job);  // what was measured in it goes along
      former = ODM::ReadCoordSystem(*job);
      AttachCoordSystem(system, *job);
      transaction.Commit();
      definition = ODM::ReadCoordSystem(*job);
    }
    CVT::SetActiveDefinition(std::make_shared<CVT::CoordSystemDefC>(definition));
    if (toJob) {
      MoveSightsWithSatellites(*job, former);
      RenewMeansOfSatellites(*job, hadSystem);
      JoinWaitingPoints(*job);
    }
  } catch (const ODM::DbErrorC& error) {
    LOG::ChannelC::Get("Jobs").Write(LOG::Error, "The coordinate system cannot be set: %s", error.what());
    return false;
  }
  Roles().Subject.Notify(JM_MeasJob, 0);
  return true;
}

bool AppSystemInfoC::GetAverageLimits(double& plan, double& height) const {
  plan = PLAN_LIMIT;
  height = HEIGHT_LIMIT;
  CPI::SystemArchiveC archive(0, SAK_AverageLimits);
  if (archive.Open()) archive.Read(plan) && archive.Read(height);
  return true;
}
bool AppSystemInfoC::SetAverageLimits(double plan, double height) {
  if (!(plan > 0) || !(height > 0)) return false;
  CPI::SystemArchiveC archive(0, SAK_AverageLimits);
  return archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION) && archive.Write(plan) && archive.Write(height) &&
         archive.Store();
}

ControlDataC* ControlDataC::Instance() {
  static ControlDataC& data = *new ControlDataC;
  static const bool reset = (BSS::TestHostC::AtReset([] {
                               data.m_jobs.clear();
                               data.m_isLoaded = false;
                             }),
                             true);
  (void)reset;
  return &data;
}

void ControlDataC::Load() const {
  if (std::exchange(m_isLoaded, true)) return;
  CPI::SystemArchiveC archive(0, SAK_ControlData);
  if (!archive.Open()) return;
  std::string name;
  unsigned device = 0;
  while (archive.Read(name) && archive.Read(device)) m_jobs.push_back({name, AppSystemInfoC::eDevicesT(device), {}});
}

bool ControlDataC::IsUsed() const { return GetControlJob() != nullptr; }

std::vector<ODM::DbDatabaseC*> ControlDataC::GetJobs() const {
  Load();
  std::vector<ODM::DbDatabaseC*> open;
  for (const JobT& job : m_jobs) {
    if (!job.Database || !job.Database->IsOpen()) {
      job.Database = OpenJob(FindJob(job.DatabaseName, job.Device).value_or(ODM::DbDatabaseInfoC()));
    }
    if (job.Database) open.push_back(job.Database.p);
  }
  return open;
}

ODM::DbDatabaseC* ControlDataC::GetControlJob() const {
  const auto jobs = GetJobs();
  return jobs.empty() ? nullptr : jobs.front();
}

std::vector<ControlDataC::LineT> ControlDataC::QueryLines(bool newestFirst) const {
  std::vector<std::pair<double, LineT>> found;
  ODM::DbFeatureKindFilterC ofKind(ODM::DbFeatureC::LINES);
  ODM::DbFeatureStatusFilterC present(0, ODM::DbFeatureC::DELETED);
  const ODM::DbFeatureFilterListC filter{&ofKind, &present};
  for (ODM::DbDatabaseC* job : GetJobs()) {
    for (const auto& line : ODM::DbFeatureExtentC(*job).Select(&filter)) {
      if (!line.IsNull()) found.push_back({line->GetTime(), {line.GetUniqueId(), job}});
    }
  }
  if (newestFirst) {
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) {
      return std::pair(a.first, a.second.FeatureId) > std::pair(b.first, b.second.FeatureId);
    });
  }
  std::vector<LineT> result;
  for (const auto& [time, line] : found) result.push_back(line);
  return result;
}

bool ControlDataC::SetJobs(const std::vector<ODM::DbDatabaseInfoC>& jobs, AppSystemInfoC::eDevicesT device) {
  if (GUI::AppMgntC::Instance()->GetCount() > 0) return false;
  m_isLoaded = true;
  m_jobs.clear();
  for (const auto& info : jobs) m_jobs.push_back({info.GetDatabaseName(), device, {}});
  CPI::SystemArchiveC archive(0, SAK_ControlData);
  archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION);
  for (const JobT& job : m_jobs) {
    archive.Write(job.DatabaseName);
    archive.Write(unsigned(job.Device));
  }
  const bool isStored = QTN_ASSERT(archive.Store());
  Roles().Subject.Notify(AppSystemInfoC::JM_DataJob, 0);
  return isStored;
}
}
