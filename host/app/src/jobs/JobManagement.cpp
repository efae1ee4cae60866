#include "app/Helpers.h"
#include "app/Jobs.h"
#include "base/Log.h"
#include "job/Codes.h"
#include "job/CoordSystem.h"
#include "jobs/JobRoles.h"
#include "points/Codes.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;
LOG::ChannelC& Log() { return LOG::ChannelC::Get("Jobs"); }

template <class T>
std::vector<ODM::RefC<T>> GetAll(ODM::DbDatabaseC& job) {
  std::vector<ODM::RefC<T>> records;
  for (const auto& record : ODM::ExtentC<T>(job).Select()) records.push_back(record);
  return records;
}

void CopyCodeList(ODM::DbDatabaseC& from, ODM::DbDatabaseC& to) {
  std::map<uint32_t, ODM::DbCodeGroupRefC> groups;
  for (const auto& group : GetAll<ODM::DbCodeGroupC>(from)) groups[group.GetUniqueId()] = to.Add(*group);
  for (const auto& code : GetAll<ODM::DbCodeDescriptorC>(from)) {
    auto copy = CopyCode(code, to);
    if (!code->GetCodeGroup().IsNull()) copy->SetCodeGroup(groups[code->GetCodeGroup().GetUniqueId()]);
  }
}

// Everything by which the measuring job differs from an empty one, except what was measured.
void InheritSettings(ODM::DbDatabaseC& from, ODM::DbDatabaseC& to, bool withCoordSystem) {
  CopyCodeList(from, to);
  if (withCoordSystem) AttachCoordSystem(GetCoordSystem(from), to);
  ODM::DbMeasSettingsC &source = *from.GetJob()->GetMeasSettings(), &target = *to.GetJob()->GetMeasSettings();
  for (int group = 0; group < ODM::DbMeasSettingsC::UNIT_GROUPS; ++group) target.SetUnit(group, source.GetUnit(group));
  target.SetAveragingMode(source.GetAveragingMode());
}

// Also one that nobody has opened since the start.
bool IsInUse(const ODM::DbDatabaseInfoC& job) {
  for (int mode = 0; mode < InfoT::JM_None; ++mode)
    if (const auto* used = InfoT::Instance()->GetJobInfo(InfoT::JobModeT(mode)); used && *used == job) return true;
  return std::ranges::any_of(ControlDataC::Instance()->GetJobs(), [&](auto* used) { return used->GetInfo() == job; });
}
}

JobModelC::JobModelC(AppSystemInfoC::eDevicesT device) : m_device(device) {}
void JobModelC::SetDevice(AppSystemInfoC::eDevicesT device) { m_device = device; }
AppSystemInfoC::eDevicesT JobModelC::GetDevice() const { return m_device; }
ODM::DbDatabaseInfoC& JobModelC::GetDBInfo() { return m_info; }
void JobModelC::SetName(const StringC& name) { m_info.SetJobName(name); }
void JobModelC::SetCreator(const StringC& creator) { m_info.SetCreator(creator); }
void JobModelC::SetDescription(const StringC& description) { m_info.SetDescription(description); }
void JobModelC::SetTemplate(const ODM::DbDatabaseInfoC& job) { m_template = job; }
void JobModelC::SetCoordSystem(const ODM::DbTransformationSetRefC& system) {
  m_coordSystem = system;
  m_isCoordSystemChosen = true;
}

bool JobManagementControllerC::CreateNewJob(JobModelC* model, bool inheritSettings) {
  StringC folder;
  if (!model || model->m_info.GetJobName().IsEmpty() || !InfoT::GetDatabasePath(model->m_device, folder)) return false;
  ODM::DbConnectionC connection(folder);
  ODM::DbDatabaseInfoC present;
  for (bool more = connection.First(present); more; more = connection.Next(present)) {
    if (present.GetJobName() == model->m_info.GetJobName()) return false;
  }
  ODM::DbDatabaseInfoC created;
  try {
    created = connection.Create(model->m_info);
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(created);
    const Ptr<ODM::DbDatabaseC> settings = !model->m_template.IsEmpty() ? OpenJob(model->m_template)
                                           : inheritSettings            ? Ptr<ODM::DbDatabaseC>(GetMeasJob())
                                                                        : Ptr<ODM::DbDatabaseC>();
    TransactionManagerC transaction(job.p);
    transaction.Begin();
    if (settings) InheritSettings(*settings, *job, !model->m_isCoordSystemChosen);
    if (model->m_isCoordSystemChosen) AttachCoordSystem(model->m_coordSystem, *job);
    transaction.Commit();
    model->m_info = created;
    return true;
  } catch (const ODM::DbErrorC& error) {
    Log().Write(LOG::Error, "Job %s cannot be made: %s", model->m_info.GetJobName(), error.what());
    if (!created.IsEmpty())
      DeleteJob(&created, model->m_device);  // a job without its settings would pass for a good one
    return false;
  }
}

bool JobManagementControllerC::DeleteJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device) {
  StringC folder;
  if (!info || IsInUse(*info) || !InfoT::GetDatabasePath(device, folder)) return false;
  try {
    ODM::DbConnectionC(folder).Delete(*info);
    return true;
  } catch (const ODM::DbErrorC& error) {
    Log().Write(LOG::Warning, "Job %s stays: %s", info->GetJobName(), error.what());
    return false;
  }
}
}
