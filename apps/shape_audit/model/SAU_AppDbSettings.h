#pragma once
#include "job/Application.h"
#include "job/Points.h"

namespace SAU {
// What was chosen last, in the job itself: a job that is opened later offers the same points and scans again. The
// record is found again, and made by the first store.
class AppDbSettings {
 public:
  explicit AppDbSettings(ODM::DbDatabaseC*);
  ODM::DbTechnicalPointRefC GetPoint(const char* field) const;  // null: none
  double GetLength(const char* field) const;                    // 1.0 when missing
  bool Store(const std::vector<std::pair<const char*, ODM::DbTechnicalPointRefC>>& points,
             const std::vector<std::pair<const char*, double>>& lengths);
  std::vector<uint32_t> GetScans(bool reference) const;  // else the compared ones
  bool StoreScans(bool reference, const std::vector<uint32_t>&);

 private:
  bool Write(const std::function<void(ODM::DbGenericResultAccessorC&)>&);
  Ptr<ODM::DbDatabaseC> m_job;
};

// The newest record of that name that the app has in the job; null: none.
ODM::DbApplicationRefC FindAppRecord(ODM::DbDatabaseC&, const wchar_t* name);
// Within a write: makes it when there is none.
ODM::DbApplicationRefC GetAppRecord(ODM::DbDatabaseC&, const wchar_t* name);
}
