#include "app/Jobs.h"

#include "app/Registry.h"
#include "base/Cpi.h"
#include "gui/Inputs.h"
#include "jobs/JobRoles.h"

namespace ABL {
namespace {
using InfoT = AppSystemInfoC;

// Design jobs have a kind of their own; the other roles take ordinary jobs.
std::set<int> KindsFor(InfoT::JobModeT mode) {
  constexpr int ordinary = 0, road = 1, rail = 2, tunnel = 3, terrain = 7;
  switch (mode) {
    case InfoT::JM_MeasJob:
    case InfoT::JM_DataJob:
      return {ordinary};
    case InfoT::JM_DtmJob:  // the file of a road may have held its terrain
      return {terrain, road, rail, tunnel};
    case InfoT::JM_RoadJob:
      return {road};
    case InfoT::JM_RailJob:
      return {rail};
    case InfoT::JM_TunnelJob:
      return {tunnel};
    default:
      return {};
  }
}
}

StringC RoadJobManagementModelC::GetJobName() const { return m_jobName; }
ODM::DbJobC::SubKindT RoadJobManagementModelC::GetSubKind() const { return m_subKind; }
AppSystemInfoC::eDevicesT RoadJobManagementModelC::GetDevice() const { return m_device; }
void RoadJobManagementModelC::SetJobName(const StringC& name) { m_jobName = name; }
void RoadJobManagementModelC::SetSubKind(ODM::DbJobC::SubKindT kind) { m_subKind = kind; }
void RoadJobManagementModelC::SetDevice(AppSystemInfoC::eDevicesT device) { m_device = device; }

DatabaseListIteratorC::DatabaseListIteratorC(unsigned deviceMask, std::set<int> kinds)
    : m_deviceMask(deviceMask), m_kinds(std::move(kinds)) {
  Refresh();
}
void DatabaseListIteratorC::SetDeviceMask(unsigned mask) {
  m_deviceMask = mask;
  Refresh();
}
void DatabaseListIteratorC::Refresh() {
  const StringC current = GetUniqueStr();
  const bool isNone = IsNoneSelected();
  std::map<StringC, int> count;
  m_jobs.clear();
  const unsigned devices = m_deviceMask ? m_deviceMask : InfoT::GetDeviceMask();
  for (unsigned device = 1; device <= InfoT::eUsb; device <<= 1) {
    StringC folder;
    if (!(devices & device) || !InfoT::GetDatabasePath(InfoT::eDevicesT(device), folder)) continue;
    ODM::DbConnectionC connection(folder);
    ODM::DbDatabaseInfoC info;
    for (bool more = connection.First(info); more; more = connection.Next(info)) {
      if (!m_kinds.empty() && !m_kinds.contains(info.GetKind())) continue;
      const StringC unique = StringC::FromPath(info.GetPath());  // a copy has the same database name
      m_jobs.push_back({info.GetJobName(), unique, info, InfoT::eDevicesT(device)});
      ++count[info.GetJobName()];
    }
  }
  std::stable_sort(m_jobs.begin(), m_jobs.end(), [](const JobT& a, const JobT& b) { return a.Text < b.Text; });
  for (JobT& job : m_jobs) {
    StringC device;
    if (count[job.Text] > 1 && CPI::Sensor()->GetDeviceName(job.Device, 0, device)) job.Text += L" (" + device + L")";
  }
  if (!SearchUnique(current)) Reset();
  SelectNone(isNone);
}
const DatabaseListIteratorC::JobT* DatabaseListIteratorC::GetCurrent() const {
  return m_jobs.empty() || IsNoneSelected() ? nullptr : &m_jobs[size_t(GetIndex())];
}
const StringC& DatabaseListIteratorC::GetElementStr() const {
  static const StringC none;
  return m_jobs.empty() ? none : m_jobs[size_t(GetIndex())].Text;
}
const StringC& DatabaseListIteratorC::GetUniqueStr() const {
  static const StringC none;
  return m_jobs.empty() ? none : m_jobs[size_t(GetIndex())].UniqueName;
}
int DatabaseListIteratorC::GetItemCount() const { return int(m_jobs.size()); }
bool DatabaseListIteratorC::SetFirst(const std::function<bool(const JobT&)>& is) {
  const auto found = std::ranges::find_if(m_jobs, is);
  if (found == m_jobs.end()) return false;
  SetIndex(int(found - m_jobs.begin()));
  return true;
}
bool DatabaseListIteratorC::Search(const StringC& name, bool nearest) {
  return SetFirst([&](const JobT& job) { return job.Text == name; }) ||
         SetFirst([&](const JobT& job) { return job.Info.GetJobName() == name; }) ||
         (nearest && IndexedListIteratorC::Search(name, true));
}
bool DatabaseListIteratorC::SearchUnique(const StringC& uniqueName, bool) {
  return SetFirst([&](const JobT& job) { return job.UniqueName == uniqueName; });
}
bool DatabaseListIteratorC::Select(const StringC& databaseName, AppSystemInfoC::eDevicesT device) {
  const std::string name = databaseName.ToUtf8();
  if (!SetFirst([&](const JobT& job) { return job.Info.GetDatabaseName() == name && job.Device == device; }))
    return false;
  SelectNone(false);
  return true;
}
const ODM::DbDatabaseInfoC* DatabaseListIteratorC::GetDbInfo() const {
  const JobT* job = GetCurrent();
  return job ? &job->Info : nullptr;
}
AppSystemInfoC::eDevicesT DatabaseListIteratorC::GetDevice() const {
  const JobT* job = GetCurrent();
  return job ? job->Device : InfoT::eNone;
}

JobComboBoxC::JobComboBoxC(AppSystemInfoC::JobModeT mode) : m_mode(mode) {}
DatabaseListIteratorC& JobComboBoxC::Jobs() const {
  if (m_jobs) return *m_jobs;
  m_jobs = std::make_unique<DatabaseListIteratorC>(m_deviceMask, KindsFor(m_mode));
  const ODM::DbDatabaseInfoC* info = InfoT::Instance()->GetJobInfo(m_mode);
  const bool isFound =
      info && m_jobs->Select(StringC::FromUtf8(info->GetDatabaseName()), InfoT::Instance()->GetJobDevice(m_mode));
  if (m_mode != InfoT::JM_None && !isFound) m_jobs->SelectNone();
  return *m_jobs;
}
GUI::ListIteratorC* JobComboBoxC::CreateListIterator() { return &Jobs(); }
// Jobs may have been made and deleted since the page was opened.
GUI::BaseDialogC* JobComboBoxC::ActivateSelection() {
  const StringC chosen = Jobs().GetUniqueStr();
  Jobs().Refresh();
  if (Jobs().GetUniqueStr() != chosen) Jobs().SelectNone();
  return ComboBoxDynCtrlC::ActivateSelection();
}
void JobComboBoxC::OnListCreated() {}  // the job that has the role is selected already
const ODM::DbDatabaseInfoC* JobComboBoxC::GetSelectedDbInfo() const {
  return IsNoneSelected() ? nullptr : Jobs().GetDbInfo();
}
AppSystemInfoC::eDevicesT JobComboBoxC::GetSelectedDevice() const { return Jobs().GetDevice(); }
bool JobComboBoxC::SetSelectedJobUnique(const StringC& uniqueName, AppSystemInfoC::eDevicesT device) {
  const auto select = [&] { return Jobs().Select(uniqueName, device); };
  const bool isFound = select() || (!uniqueName.IsEmpty() && (Jobs().Refresh(), select()));  // it may be new
  SetNoneSelected(!isFound);
  return isFound;
}
void JobComboBoxC::SelectJobInUse(AppSystemInfoC::JobModeT mode) {
  if (const ODM::DbDatabaseInfoC* job = InfoT::Instance()->GetJobInfo(mode))
    SetSelectedJobUnique(StringC::FromUtf8(job->GetDatabaseName()), InfoT::Instance()->GetJobDevice(mode));
}
void JobComboBoxC::SetDeviceMask(unsigned mask) {
  m_deviceMask = mask;
  if (m_jobs) m_jobs->SetDeviceMask(mask);
}
bool JobComboBoxC::Apply() { return ActivateJob(GetSelectedDbInfo(), GetSelectedDevice(), m_mode); }
bool JobComboBoxC::ActivateJob(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device,
                               AppSystemInfoC::JobModeT mode) {
  return info && JobRolesC::Instance().Activate(*info, device, mode);
}
void JobComboBoxC::ReleaseRole(AppSystemInfoC::JobModeT mode) {
  if (QTN_ASSERT(mode != InfoT::JM_MeasJob)) JobRolesC::Instance().Clear(mode);
}

JobComboLineC::JobComboLineC(AppSystemInfoC::JobModeT mode) {
  SetInputCtrl(std::make_unique<JobComboBoxC>(mode), IC_ComboBoxDyn);
}
JobComboBoxC* JobComboLineC::GetJobBox() { return dynamic_cast<JobComboBoxC*>(GetInputCtrl()); }
}
