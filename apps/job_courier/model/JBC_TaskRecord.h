#pragma once
#include "app/Jobs.h"
#include "model/JBC_Task.h"

namespace JBC {
// What the job of a task keeps of it, beside its points.
class TaskDbAccessor : public ODM::DbGenericResultAccessorC {
 public:
  static constexpr int REMARKS = 3;

  const char* GetAccessorName() const override { return "CourierTask"; }
  void InitDefaults() override;

  StringC GetRemark(int index) const;
  void SetRemark(int index, const StringC&);
  void ClearRemarks();  // all there are, of other versions too
  int GetCount(const char* key) const;
  void SetCount(const char* key, int);
  int GetStatus() const { return GetCount("Status"); }
  void SetStatus(int status) { SetCount("Status", status); }
  double GetDate(const char* key) const;  // 0: not there
  void SetDate(const char* key, double);
  void SetArea(const char* key, double squareMetres);
  void SetCorners(const std::vector<StringC>& ids);
  int GetCornerCount() const;
};

// The same as a list shows it.
struct TaskRecordS {
  uint32_t id = ODM::NULL_ID;  // none: the job was not made for a task
  int status = TS_New, stakedCount = 0, pointCount = 0;
  StringC number;  // of the task, when its job has another name
  StringC type, typeEN, typeAR, zone, sector, plot;
  double sent = 0;
};

// A job that was made for a task of the user. JobName: the number of the task, which the job has as its name unless
// somebody else's job had it before.
struct QvbItem {
  ODM::DbDatabaseInfoC DbInfo;
  ABL::AppSystemInfoC::eDevicesT Device = ABL::AppSystemInfoC::eNone;
  StringC JobName;
  uint32_t RecordId = ODM::NULL_ID;
};

// The jobs of one user on all devices. A job is read again only when its file has changed, so lists may ask for each
// row that they draw.
class JobListC {
 public:
  void Read(const StringC& user);
  std::vector<QvbItem> GetReturned() const;            // sent or rejected
  const QvbItem* Find(const StringC& jobName) const;   // null: there is none
  const TaskRecordS& GetRecord(const QvbItem&) const;  // empty for a job that cannot be read
  const TaskRecordS& GetRecord(const StringC& jobName) const;
  void Add(const QvbItem&);
  void Remove(const QvbItem&);
  void DropDeleted();                        // what another app has deleted; a card that is out keeps its jobs
  void Forget(const ODM::DbDatabaseInfoC&);  // it was written a moment ago

 private:
  struct CachedS {
    std::filesystem::file_time_type written;
    TaskRecordS record;
  };
  std::vector<QvbItem> m_jobs;
  mutable std::map<std::filesystem::path, CachedS> m_records;
};

// Reads in one piece. False: the job could not be read, and the user knows.
bool ReadJob(ODM::DbDatabaseC*, const std::function<void()>& work);

// The newest record of this app in a job; null when there is none.
ODM::DbApplicationRefC FindAppRecord(ODM::DbDatabaseC&);
}
