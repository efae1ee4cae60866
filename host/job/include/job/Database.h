#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "job/Records.h"
#include "records/Position.h"

namespace ODM {
constexpr uint32_t NULL_ID = 0xFFFFFFFF;

// What every operation of a job throws that fails. A search that finds nothing doesn't fail: its reference is null.
class DbErrorC : public std::runtime_error {
 public:
  enum {
    EC_OutOfMemory = 10001,
    EC_DiskFull = 10002,
    EC_Corrupt = 10003,
    EC_NewerSchema = 10004,
    EC_ReadOnly = 10005,
    EC_Locked = 10006,
    EC_NoTransaction = 10007,
    EC_Closed = 10008,
    EC_NotFound = 10009,
    EC_Constraint = 10010,
    EC_Aborted = 10011,
    EC_Io = 10012
  };

  DbErrorC(int code, const char* text, const char* source = "", const char* function = "", const char* file = "",
           int line = 0);

  int GetErrorCode() const { return m_code; }

  // short enough for a message box
  const char* what() const noexcept override;
  StringC GetText() const;
  std::string GetPlace() const;  // source, function, file and line, as far as given; for the log

 private:
  int m_code;
  std::string m_place;
};

// A value with its type, as the fields of a record hold it. Type, unit and value come back exactly as written.
class DbVariantC : public BSS::ValueTypesS {
 public:
  enum UnitT { U_None = 0, U_Length = 1, U_Time = 4, U_Angle = 9 };  // unit tag of a real; other numbers are kept

  DbVariantC() = default;  // VT_None, the "empty value"

  // numeric types by code; a plain 0 must not become a text
  template <class N>
  requires std::convertible_to<N, double> DbVariantC(ValueTypeT type, N value, int unit = 0)
      : m_type(type), m_unit(unit) {
    if constexpr (std::is_floating_point_v<N>)
      SetReal(double(value));
    else
      SetInteger(int64_t(value));
  }

  DbVariantC(ValueTypeT, const wchar_t*, int length = -1);
  DbVariantC(const StringC&);
  DbVariantC(const char*);

  explicit DbVariantC(std::same_as<bool> auto value) : m_type(VT_Boolean), m_integer(value) {}

  explicit DbVariantC(const DbTechnicalPointRefC&);

  ValueTypeT GetValueType() const { return m_type; }

  int GetUnit() const { return m_unit; }

  bool IsEmpty() const { return m_type == VT_None; }

  // ---- The value. Of another type: 0, empty, null

  long GetLong() const;
  unsigned long GetULong() const;
  double GetReal() const;
  bool GetBoolean() const;
  StringC GetString() const;
  std::string GetASCIIString() const;
  DbTechnicalPointRefC GetTechPointRef() const;
  bool operator==(const DbVariantC&) const;  // type and value; the unit does not count

 private:
  friend class ColumnsC;
  friend class CoreC;

  bool IsReal() const { return m_type == VT_Float || m_type == VT_Real; }

  void SetInteger(int64_t);
  void SetReal(double);
  ValueTypeT m_type = VT_None;
  int m_unit = 0;
  int64_t m_integer = 0;  // also the id of a record
  double m_real = 0;
  std::string m_text;             // UTF-8, of a narrow text its own bytes
  std::shared_ptr<SlotS> m_slot;  // of a technical point
};

// The fields of a record: values by name, in the order in which they came.
class FieldsC {
 public:
  struct FieldS {
    std::string name;
    DbVariantC value;
    int position = 0;
    bool changed = true;
  };

  const DbVariantC* Find(std::string_view name) const;  // null: missing
  void Set(std::string_view name, const DbVariantC&);
  bool Remove(std::string_view name);

  const std::vector<FieldS>& GetAll() const { return m_fields; }

 private:
  friend class CoreC;
  std::vector<FieldS> m_fields;
  std::vector<std::string> m_removed;
};

// What a list of jobs shows of one, and where its file lies. The file need not be open.
class DbDatabaseInfoC {
 public:
  static constexpr int MAX_JOB_NAME = 32;

  // what users see; it stands in the job itself
  StringC GetJobName() const { return m_jobName; }
  void SetJobName(const StringC& v) { m_jobName = v; }

  // what the file is called, without folder and extension; compared byte for byte
  std::string GetDatabaseName() const { return m_databaseName; }
  void SetDatabaseName(const std::string& v) { m_databaseName = v; }

  StringC GetCreator() const { return m_creator; }
  void SetCreator(const StringC& v) { m_creator = v; }

  // at most 64 characters, the rest is cut off
  StringC GetDescription() const { return m_description; }
  void SetDescription(const StringC& v) { m_description = v.Left(64); }

  // 0 an ordinary job, 1 to 3 road, railway, tunnel, 7 terrain
  int GetKind() const { return m_kind; }
  void SetKind(int v) { m_kind = v; }

  // of the file. SetPath brings the database name along
  std::filesystem::path GetPath() const { return m_path; }
  void SetPath(const std::filesystem::path&);

  bool IsEmpty() const { return m_path.empty() && m_jobName.IsEmpty() && m_databaseName.empty(); }

  bool operator==(const DbDatabaseInfoC& other) const {
    return m_path == other.m_path && m_databaseName == other.m_databaseName;
  }

 private:
  StringC m_jobName, m_creator, m_description;
  std::string m_databaseName;
  int m_kind = 0;
  std::filesystem::path m_path;
};

// Lists, makes and deletes the jobs of one folder.
class DbConnectionC {
 public:
  static constexpr const char* c_szSTORAGE_FACTORY_NAME = "Orrin_VireoDb";

  explicit DbConnectionC(const StringC& folder);
  void SetPath(const StringC& folder);
  bool SelectStorageType(const char* name);  // false for every name but the one above

  // The jobs, sorted by name. Files that can't be read are left out and logged
  bool First(DbDatabaseInfoC&);
  bool Next(DbDatabaseInfoC&);

  // EC_Constraint when the name is taken
  DbDatabaseInfoC Create(const DbDatabaseInfoC&);
  // EC_Locked while the job is open
  void Delete(const DbDatabaseInfoC&);

 private:
  std::filesystem::path m_folder;
  std::vector<DbDatabaseInfoC> m_jobs;
  size_t m_next = 0;
};

enum AccessT { AS_Read_Only = 1, AS_Read_Write = 2 };

// An open job: its records, and how to find them.
//
// Ids count from 1 over all kinds of record and are never given out twice, so a greater id was made later. Times are
// days; 0 is not set. They come back bit for bit, so a record can be found by its exact time. A real that is missing is
// NaN, a height that is missing SDI::NO_HEIGHT.
//
// Whoever reads needs no transaction; whoever writes needs one (DbTransactionC).
class DbDatabaseC : public UTL::RefCounterC {
 public:
  // A file that is open already gives the same object, so jobs can be compared by pointer
  static Ptr<DbDatabaseC> Open(const DbDatabaseInfoC&, AccessT = AS_Read_Write);
  static Ptr<DbDatabaseC> OpenInMemory(const StringC& name);  // for tests
  ~DbDatabaseC() override;

  bool IsOpen() const;
  // Happens by itself when the last counted pointer goes. What an open transaction has written is undone, with an
  // assertion
  void Close();

  // ---- The job as a whole

  DbDatabaseInfoC GetInfo() const;
  // the folder with the jobs of its device, closing separator included
  StringC GetPath() const;
  DbJobC* GetJob();          // the job's own record; never null while it is open
  uint32_t GetSize() const;  // bytes

  // "SecurityLevel" is "HIGH" or "LOW". With "LOW" DbTransactionC::Save doesn't wait for the device: for changes of
  // many records. Closing the job sets "HIGH" again
  StringC GetProperty(const char*) const;
  void SetProperty(const char* name, const char* value);

  // ---- Records

  // a new empty one, already in the job
  template <class T>
  RefC<T> Create() {
    return RefC<T>(AddRecord(KIND_OF<T>, nullptr));
  }

  // a copy of a free-standing record
  template <class T>
  RefC<T> Add(const T& record) {
    return RefC<T>(AddRecord(KIND_OF<T>, &record));
  }

  // an id without a record: not null, IsInDB() false until a store fills it (MeasuredPointS::reserved).
  // Other records may point to it
  template <class T>
  RefC<T> Reserve() {
    return RefC<T>(ReserveId(KIND_OF<T>));
  }

  // null when the id is unknown or of another kind
  template <class T>
  RefC<T> Get(uint32_t id) {
    return RefC<T>(FindRecord(id, KIND_OF<T>));
  }

  // ---- Searches. Nothing found: null

  DbAbstractPointRefC FindPoint(const StringC& pointId, bool ignoreCase = false);
  // Of several positions the one of the best class, of these the newest. classMask: SDI::PositionC::CCF_ bits
  DbTechnicalPointRefC FindTechnicalPoint(const StringC& pointId, unsigned classMask, bool withDeleted = false);
  // whatever the kind of the record is
  DbApplicationRefC FindApplication(const wchar_t* name, uint32_t applType);
  DbGenericResultRefC FindGenericResult(const char* typeName);  // the oldest that stands alone
  // kindMask: 1 << DbFeatureC::KindT for each kind
  DbFeatureRefC FindFeature(const StringC& name, unsigned kindMask);

  // a measured point with all that belongs to it
  StoredPointS StoreMeasuredPoint(const MeasuredPointS&);

  // Notifies after an outermost commit: (2, id) for each new technical point, (3, id) for each removed one, (4, id) for
  // each line or area that is new, changed or gone, (4, 0) when layers changed, (5, id) for each point name or
  // technical point that was edited, then once (1, 0), or (1, 1) when the job only got more records and no lines.
  // Whoever changes the filter of points sends (3, 2)
  OBS::SubjectC& GetSubject() { return m_subject; }

 private:
  friend class CoreC;
  friend class ExtentBaseC;
  friend class DbTransactionC;
  friend class DbAccessBracketC;
  explicit DbDatabaseC(std::shared_ptr<CoreC>);
  std::shared_ptr<SlotS> AddRecord(int kind, const DbObjectC* record, uint32_t reserved = 0);
  std::shared_ptr<SlotS> ReserveId(int kind);
  std::shared_ptr<SlotS> FindRecord(uint32_t id, int kind);
  std::shared_ptr<CoreC> m_core;
  OBS::SubjectC m_subject;
};

// How a job measures: units and averaging.
class DbMeasSettingsC {
 public:
  static constexpr int UNIT_GROUPS = 8;

  // as the settings number groups and units; 0 in a new job
  int GetUnit(int group) const;
  void SetUnit(int group, int unit);

  int GetAveragingMode() const { return m_averaging; }
  void SetAveragingMode(int);

  // of the grid positions in the job, deleted ones left out; false without any
  bool GetExtent(SDI::CoordinatePointC& low, SDI::CoordinatePointC& high) const;

 private:
  friend class DbJobC;

  explicit DbMeasSettingsC(DbJobC& job) : m_job(job) {}

  DbJobC& m_job;
  std::array<int, UNIT_GROUPS> m_units{};
  int m_averaging = 0;
};

// The record that each job has of itself.
class DbJobC : public DbObjectC {
 public:
  enum SubKindT : int { SK_None = 0, SK_Road = 1, SK_Rail = 2, SK_Tunnel = 3 };

  static constexpr int MAX_JOB_NAME_SIZE = 32;

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  StringC GetCreator() const { return m_creator; }
  void SetCreator(const StringC& v) { Change(m_creator, v); }

  StringC GetDescription() const { return m_description; }
  void SetDescription(const StringC& v) { Change(m_description, v); }

  StringC GetComment() const { return m_comment; }
  void SetComment(const StringC& v) { Change(m_comment, v); }

  StringC GetClient() const { return m_client; }

  StringC GetFieldParty() const { return m_fieldParty; }

  StringC GetStreet() const { return m_street; }

  StringC GetMapRef() const { return m_mapRef; }

  double GetCreated() const { return GetTime(); }
  void SetCreated(double v) { SetTime(v); }

  double GetModified() const { return GetModificationTime(); }
  void SetModified(double v) { SetModificationTime(v); }

  int GetKind() const { return m_kind; }
  void SetKind(int v) { Change(m_kind, v); }

  SubKindT GetSubKind() const { return SubKindT(m_subKind); }
  void SetSubKind(SubKindT v) { Change(m_subKind, v); }

  // hours; false: not set
  bool GetTimeZone(double&) const;

  bool GetLeapSeconds(int&) const;

  // folder of this job below GetPath(); found on opening, never stored: copies are renamed
  StringC GetSubFolder() const;

  // unit groups, extent of the job (lower and upper corner), point-averaging mode
  DbMeasSettingsC* GetMeasSettings() { return &m_settings; }

  // kept as given (the job converter marks a copy)
  bool SetFlag(bool);

  bool GetFlag() const { return m_flag; }

 private:
  friend class CoreC;
  friend class DbMeasSettingsC;
  template <class T>
  friend std::shared_ptr<DbObjectC> MakeRecord();

  DbJobC() : m_settings(*this) {}

  DbJobC(const DbJobC&) = delete;
  DbJobC& operator=(const DbJobC&) = delete;
  void Visit(ColumnsC&) override;
  StringC m_name, m_creator, m_description, m_comment, m_client, m_fieldParty, m_street, m_mapRef;
  int m_kind = 0, m_subKind = 0, m_flags = 0, m_leapSeconds = 0;
  double m_timeZone = 0;
  bool m_flag = false;
  DbMeasSettingsC m_settings;
};

template <>
inline constexpr int KIND_OF<DbJobC> = 33;
}
