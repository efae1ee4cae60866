#pragma once
#include "gui/Model.h"
#include "job/Database.h"
#include "sets/WPX_Fields.h"
#include "sets/WPX_Sets.h"

namespace WPX {
// One set in memory, and its way into the measuring job and back. Each write is one transaction: all of it or nothing.
class PositionSetModel : public GUI::GModelC {
 public:
  enum ResultT { E_Ok = 0, E_Failed = -1, E_NoSet = -3 };

  std::shared_ptr<PositionSet> GetSet() const { return m_set; }
  void SetSet(std::shared_ptr<PositionSet> set) { m_set = std::move(set); }

  // ---- Reading makes a new set object; after a failure the old one stays

  ResultT Load(const StringC& name);  // an empty name: the first one
  ResultT LoadFromApplication(const ODM::DbApplicationRefC&);
  ResultT Reload();  // what the job has, without the changes since

  // ---- Writing

  void CreateNew();  // with a free name and the stored settings; not in the job yet
  // A new set or a changed one, with a point in the job for each prism. False: the name is empty or another set has it,
  // or an error that was told.
  bool Save();
  // A new set of that name, with new records. It takes the place of an older one. Points of the job stay as they are.
  bool StoreCopy(const StringC& name);
  bool StoreAsOnly();  // a new set that takes the place of all others of this kind
  bool Delete();       // the set's records; its points stay

  bool ExistsSet(const StringC& name) const;  // another one than this
  StringC MakeUniqueSetName(
      const StringC& proposed = {}) const;  // that no set has, not even this; without a proposal: after the job

  std::vector<ODM::DbApplicationRefC> GetRecords() const;  // of all sets of this kind
  std::vector<ODM::DbApplicationRefC> GetRecords(ODM::DbDatabaseC&) const;
  static StringC GetName(const ODM::DbApplicationRefC&);

 protected:
  virtual std::shared_ptr<PositionSet> CreateSet() const = 0;
  virtual const wchar_t* GetSetTypeName() const = 0;
  virtual const char* GetPositionRoleName() const = 0;
  virtual const char* GetRecordName() const = 0;
  virtual void ApplyDefaults(PositionSet&) const = 0;          // what new sets of this kind begin with
  virtual void ExchangeOwn(FieldsC&, PositionSet&) const = 0;  // the fields of its kind, for reading and writing

 private:
  using RecordsT = std::vector<ODM::DbApplicationRefC>;
  bool StoreInPlaceOf(const RecordsT& older, ODM::DbDatabaseC&);
  void ExchangeSet(FieldsC&, PositionSet&) const;
  bool Write(PositionSet&, ODM::DbDatabaseC&) const;
  void WritePositions(PositionSet&, ODM::DbDatabaseC&) const;
  std::shared_ptr<PositionSet> m_set;
};

class MonitoringModel : public PositionSetModel {
 public:
  std::shared_ptr<MonitoringSet> GetMonitoringSet() const;

 protected:
  std::shared_ptr<PositionSet> CreateSet() const override;
  const wchar_t* GetSetTypeName() const override;
  const char* GetPositionRoleName() const override;
  const char* GetRecordName() const override;
  void ApplyDefaults(PositionSet&) const override;
  void ExchangeOwn(FieldsC&, PositionSet&) const override;

 private:
  static void ExchangeSegments(FieldsC&, MonitoringSet&);
};

class ResectionModel : public PositionSetModel {
 public:
  // The set of this job, else of the job before it, else a new one.
  void LoadLatest();
  std::shared_ptr<ResectionSet> GetResectionSet() const;

 protected:
  std::shared_ptr<PositionSet> CreateSet() const override;
  const wchar_t* GetSetTypeName() const override;
  const char* GetPositionRoleName() const override;
  const char* GetRecordName() const override;
  void ApplyDefaults(PositionSet&) const override;
  void ExchangeOwn(FieldsC&, PositionSet&) const override;

 private:
  bool ImportFromPreviousJob();
};

// A new job in place of the measuring job: "Dam_01" after "Dam". False: the old one stays in use.
bool CreateNextMeasJob();

// Names the prisms whose points were deleted since. Empty: none.
StringC GetDeletedText(const PositionSet&);
void TellDeleted(const PositionSet&);  // the next store of the set forgets them
// Behind a page where points may have been corrected or deleted. True: prisms were dropped, and the user knows it.
bool FollowAndTell(PositionSet&);
// Where a prism was measured last. Within the caller's transaction.
void WriteLastPlace(const Position&);

// Of one cycle, an application "WP_Measurements"; also how many cycles a set has.
class DbMonitoringMeasResultAccessor : public NamedRecordC {
 public:
  DbMonitoringMeasResultAccessor() : NamedRecordC("WP_SetMeasuring") {}

  uint32_t GetSetUniqueId() const;
  void SetSetUniqueId(uint32_t);
  int GetSetCount() const;  // 0: it was cut off and counts nowhere
  void SetSetCount(int);
  double GetSetBack() const;  // days by which the clock was set back since the cycle before
  void SetSetBack(double);
};

constexpr const wchar_t* APPLICATION_Measurements = L"WP_Measurements";
}
