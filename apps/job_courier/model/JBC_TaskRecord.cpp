#include "model/JBC_TaskRecord.h"

#include "JBC_Texts.h"
#include "app/Helpers.h"
#include "brannlib/run/UTLEx_ThisApp.h"
#include "job/Filters.h"

namespace JBC {
namespace {
using VariantT = ODM::DbVariantC;
constexpr int UNIT_Area = 6;

std::string GetRemarkKey(int index) { return "Remark" + std::to_string(index); }
std::string GetCornerKey(size_t index) { return "Corner" + std::to_string(index); }

TaskRecordS ReadRecord(const ODM::DbDatabaseInfoC& info) {
  TaskRecordS record;
  try {
    const Ptr<ODM::DbDatabaseC> job = ODM::DbDatabaseC::Open(info, ODM::AS_Read_Only);
    const ODM::DbApplicationRefC application = job ? FindAppRecord(*job) : ODM::DbApplicationRefC();
    TaskDbAccessor task;
    if (!application.IsValid() || !task.AttachResults(application, false)) return record;
    record.id = application.GetUniqueId();
    record.status = task.GetStatus();
    record.stakedCount = task.GetCount("StakedNb");
    record.sent = task.GetDate("Sent");
    record.number = task.GetText("TaskNo");
    record.type = task.GetText("Type");
    record.typeEN = task.GetText("TypeEN");
    record.typeAR = task.GetText("TypeAR");
    record.zone = task.GetText("Zone");
    record.sector = task.GetText("Sector");
    record.plot = task.GetText("Plot");
    record.pointCount = task.GetCornerCount();
  } catch (const ODM::DbErrorC& error) {
    UTLEx::ThisAppC::Log().Write(LOG::Error, "Job %s: %s", info.GetJobName(), error.what());
  }
  return record;
}
}

bool ReadJob(ODM::DbDatabaseC* job, const std::function<void()>& work) {
  if (!QTN_ASSERT(job)) return false;
  ABL::TransactionManagerC transaction(job);
  try {
    transaction.Begin(false);
    work();
    transaction.End();
    return true;
  } catch (const ODM::DbErrorC& error) {
    transaction.HandleError(error);
    return false;
  }
}

ODM::DbApplicationRefC FindAppRecord(ODM::DbDatabaseC& job) {
  ODM::DbApplicationTypeFilterC isOurs({JBC_APP_ID});
  const ODM::DbApplicationFilterListC filters{&isOurs};
  ODM::DbApplicationIteratorC found;
  ODM::DbApplicationExtentC(job).Select(found, &filters);
  return found.Last() ? found.GetCurrent() : ODM::DbApplicationRefC();
}

// ---- TaskDbAccessor

void TaskDbAccessor::InitDefaults() {
  ClearRemarks();
  SetStatus(TS_New);
}

StringC TaskDbAccessor::GetRemark(int index) const { return GetText(GetRemarkKey(index).c_str()); }
void TaskDbAccessor::SetRemark(int index, const StringC& text) { SetText(GetRemarkKey(index).c_str(), text); }
void TaskDbAccessor::ClearRemarks() {
  VariantT value;
  for (int i = 0; ReadValue(GetRemarkKey(i).c_str(), value); ++i) SetRemark(i, {});
}

int TaskDbAccessor::GetCount(const char* key) const {
  VariantT value;
  return ReadValue(key, value) ? int(value.GetLong()) : 0;
}
void TaskDbAccessor::SetCount(const char* key, int count) { StoreValue(key, VariantT(VariantT::VT_Long, count)); }

double TaskDbAccessor::GetDate(const char* key) const {
  const double date = GetNumber(key);
  return std::isnan(date) ? 0 : date;
}
void TaskDbAccessor::SetDate(const char* key, double date) { SetNumber(key, date, VariantT::U_Time); }
void TaskDbAccessor::SetArea(const char* key, double squareMetres) { SetNumber(key, squareMetres, UNIT_Area); }

void TaskDbAccessor::SetCorners(const std::vector<StringC>& ids) {
  VariantT former;
  for (size_t i = 0;; ++i) {
    const std::string key = GetCornerKey(i);
    if (i >= ids.size() && !ReadValue(key.c_str(), former)) return;
    SetText(key.c_str(), i < ids.size() ? ids[i] : StringC());
  }
}

int TaskDbAccessor::GetCornerCount() const {
  size_t count = 0;
  while (!GetText(GetCornerKey(count).c_str()).IsEmpty()) ++count;
  return int(count);
}

// ---- JobListC

// A card first: there the jobs can be taken to the office.
void JobListC::Read(const StringC& user) {
  using SystemT = ABL::AppSystemInfoC;
  m_jobs.clear();
  for (const auto device : {SystemT::eSDCard, SystemT::eUsb, SystemT::eLocalMemory}) {
    StringC folder;
    if (!SystemT::GetDatabasePath(device, folder)) continue;
    ODM::DbConnectionC connection(folder);
    ODM::DbDatabaseInfoC info;
    for (bool more = connection.First(info); more; more = connection.Next(info)) {
      if (!(info.GetCreator() == user)) continue;
      QvbItem job{info, device, info.GetJobName()};
      const TaskRecordS& record = GetRecord(job);
      job.RecordId = record.id;
      if (!record.number.IsEmpty()) job.JobName = record.number;
      if (job.RecordId != ODM::NULL_ID) m_jobs.push_back(std::move(job));
    }
  }
}

std::vector<QvbItem> JobListC::GetReturned() const {
  std::vector<QvbItem> returned;
  std::ranges::copy_if(m_jobs, std::back_inserter(returned), [this](const QvbItem& job) {
    const int status = GetRecord(job).status;
    return status == TS_Sent || status == TS_Rejected;
  });
  return returned;
}

const QvbItem* JobListC::Find(const StringC& jobName) const {
  const auto found = std::ranges::find(m_jobs, jobName, &QvbItem::JobName);
  return found == m_jobs.end() ? nullptr : &*found;
}

const TaskRecordS& JobListC::GetRecord(const QvbItem& job) const {
  std::error_code error;
  const auto written = std::filesystem::last_write_time(job.DbInfo.GetPath(), error);
  const auto [cached, isNew] = m_records.try_emplace(job.DbInfo.GetPath());
  if (isNew || cached->second.written != written) cached->second = {written, ReadRecord(job.DbInfo)};
  return cached->second.record;
}

const TaskRecordS& JobListC::GetRecord(const StringC& jobName) const {
  static const TaskRecordS none;
  const QvbItem* job = Find(jobName);
  return job ? GetRecord(*job) : none;
}

void JobListC::Add(const QvbItem& job) { m_jobs.push_back(job); }
void JobListC::Remove(const QvbItem& job) {
  std::erase_if(m_jobs, [path = job.DbInfo.GetPath()](const QvbItem& one) { return one.DbInfo.GetPath() == path; });
}
void JobListC::DropDeleted() {
  std::erase_if(m_jobs, [](const QvbItem& job) {
    StringC folder;
    std::error_code error;
    return ABL::AppSystemInfoC::GetDatabasePath(job.Device, folder) &&
           !std::filesystem::exists(job.DbInfo.GetPath(), error) && !error;
  });
}
void JobListC::Forget(const ODM::DbDatabaseInfoC& info) { m_records.erase(info.GetPath()); }
}
