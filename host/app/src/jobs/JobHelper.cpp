#include "app/JobHelper.h"

#include "job/CoordSystem.h"
#include "jobs/JobHolders.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;
std::multiset<const ODM::DbDatabaseC*>& Holders() {
  static auto& holders = *new std::multiset<const ODM::DbDatabaseC*>;
  return holders;
}
void StartHolding(const ODM::DbDatabaseC* job) {
  if (job) Holders().insert(job);
}
void StopHolding(const ODM::DbDatabaseC* job) {
  auto it = Holders().find(job);
  if (it != Holders().end()) Holders().erase(it);
}
constexpr std::array<std::pair<JobHelperC::JobUsageT, InfoT::JobModeT>, 6> USAGES{{
    {JobHelperC::JUT_MeasJob, InfoT::JM_MeasJob},
    {JobHelperC::JUT_DataJob, InfoT::JM_DataJob},
    {JobHelperC::JUT_DtmJob, InfoT::JM_DtmJob},
    {JobHelperC::JUT_RoadJob, InfoT::JM_RoadJob},
    {JobHelperC::JUT_RailJob, InfoT::JM_RailJob},
    {JobHelperC::JUT_TunnelJob, InfoT::JM_TunnelJob},
}};
}

unsigned CountJobHolders(const ODM::DbDatabaseC* job) { return unsigned(Holders().count(job)); }

JobHelperC::JobHelperC() = default;
JobHelperC::JobHelperC(const JobHelperC& other) : m_database(other.m_database) { StartHolding(m_database.p); }
JobHelperC& JobHelperC::operator=(const JobHelperC& other) {
  Hold(other.m_database);
  return *this;
}
JobHelperC::~JobHelperC() { Close(); }

ODM::DbDatabaseC* JobHelperC::Hold(const Ptr<ODM::DbDatabaseC>& job) {
  StartHolding(job.p);
  StopHolding(m_database.p);
  m_database = job;
  return m_database.p;
}
void JobHelperC::Close() { Hold({}); }

ODM::DbDatabaseC* JobHelperC::Open(JobUsageT usage) {
  auto is = [usage](const auto& entry) { return entry.first == usage; };
  auto entry = std::find_if(USAGES.begin(), USAGES.end(), is);
  if (entry == USAGES.end()) return Hold({});
  ODM::DbDatabaseC* job = InfoT::Instance()->GetJobDatabase(entry->second);
  if (!job && usage == JUT_DataJob) job = GetMeasJob();
  return Hold(job);
}
ODM::DbDatabaseC* JobHelperC::Open(const StringC& uniqueName, AppSystemInfoC::eDevicesT device) {
  return Hold(OpenJob(FindJob(uniqueName.ToUtf8(), device).value_or(ODM::DbDatabaseInfoC())));
}
ODM::DbDatabaseC* JobHelperC::Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT) {
  return Hold(OpenJob(info));
}
bool JobHelperC::AttachDatabase(ODM::DbDatabaseC* job) { return Hold(job) != nullptr; }

bool JobHelperC::IsOpen() const { return GetDatabase() != nullptr; }
ODM::DbDatabaseC* JobHelperC::GetDatabase() const {
  return m_database && m_database->IsOpen() ? m_database.p : nullptr;
}
ODM::DbJobC* JobHelperC::GetJob() const {
  ODM::DbDatabaseC* job = GetDatabase();
  return job ? job->GetJob() : nullptr;
}
StringC JobHelperC::GetJobName() const {
  const ODM::DbJobC* job = GetJob();
  return job ? job->GetName() : StringC();
}
JobHelperC::JobUsageT JobHelperC::GetUsage() const {
  const auto mode = JobRolesC::Instance().GetMode(GetDatabase());
  auto is = [mode](const auto& entry) { return entry.second == mode; };
  auto entry = std::find_if(USAGES.begin(), USAGES.end(), is);
  return entry == USAGES.end() ? JUT_None : entry->first;
}
bool JobHelperC::GetJobTrfSet(ODM::DbTransformationSetC& system) const {
  ODM::DbDatabaseC* job = GetDatabase();
  if (!job) return false;
  try {
    ODM::DbTransformationSetIteratorC systems;
    ODM::DbTransformationSetExtentC(*job).Select(systems);
    if (!systems.First()) return false;
    system = *systems.GetCurrent();
    return true;
  } catch (const ODM::DbErrorC&) {
    return false;
  }
}

JobHelperRefC::JobHelperRefC() = default;
JobHelperRefC::JobHelperRefC(const JobHelperC& helper) : m_database(helper.GetDatabase()) {}
JobHelperRefC::JobHelperRefC(ODM::DbDatabaseC* job) : m_database(job) {}
ODM::DbDatabaseC* JobHelperRefC::GetDatabase() const { return m_database ? m_database.p : GetMeasJob(); }
}
