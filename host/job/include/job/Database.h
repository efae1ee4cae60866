#pragma once
#include "base/Obs.h"
#include "base/Std.h"
#include "job/Records.h"
#include "records/Position.h"

namespace ODM {
constexpr uint32_t NULL_ID = 0xFFFFFFFF;

// caught by value type in every app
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

  // short enough for a message box
  int GetErrorCode() const { return m_code; }

  const char* what() const noexcept override;
  StringC GetText() const;
  std::string GetPlace() const;  // source, function, file and line, as far as given; for the log

 private:
  int m_code;
  std::string m_place;
};

// a typed field value; type, unit and value come back exactly as written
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

  long GetLong() const;
  unsigned long GetULong() const;
  double GetReal() const;
  float GetFloat() const;
  bool GetBoolean() const;
  // other type: 0, empty, null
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

// ordered values by name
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

// a description, no open file
class DbDatabaseInfoC {
 public:
  static constexpr int MAX_JOB_NAME = 32;

  StringC GetJobName() const { return m_jobName; }  // what users see; from the job record

  // what the file is called; compared byte for byte
  std::string GetDatabaseName() const { return m_databaseName; }

  // description: at most 64 characters
  StringC GetCreator() const { return m_creator; }

  StringC GetDescription() const { return m_description; }

  int GetKind() const { return m_kind; }  // 0 ordinary job, 1..3 design jobs, 7 DTM job

  std::filesystem::path GetPath() const { return m_path; }

  bool IsEmpty() const { return m_path.empty() && m_jobName.IsEmpty() && m_databaseName.empty(); }

  void SetJobName(const StringC& v) { m_jobName = v; }

  void SetDatabaseName(const std::string& v) { m_databaseName = v; }

  void SetCreator(const StringC& v) { m_creator = v; }

  // of the file; brings the database name
  void SetDescription(const StringC& v) { m_description = v.Left(64); }

  void SetKind(int v) { m_kind = v; }

  void SetPath(const std::filesystem::path&);

  bool operator==(const DbDatabaseInfoC& other) const {
    return m_path == other.m_path && m_databaseName == other.m_databaseName;
  }

 private:
  StringC m_jobName, m_creator, m_description;
  std::string m_databaseName;
  int m_kind = 0;
  std::filesystem::path m_path;
};

// lists, makes and deletes the jobs of one folder
class DbConnectionC {
 public:
  static constexpr const char* c_szSTORAGE_FACTORY_NAME = "Orrin_VireoDb";
  bool SelectStorageType(const char* name);  // only that name is known; anything else: false
  void SetPath(const StringC& folder);
  explicit DbConnectionC(const StringC& folder);
  // sorted by job name; unreadable files are skipped and logged
  bool First(DbDatabaseInfoC&);
  bool Next(DbDatabaseInfoC&);
  DbDatabaseInfoC Create(const DbDatabaseInfoC&);  // throws EC_Constraint when the name is taken
  void Delete(const DbDatabaseInfoC&);             // throws EC_Locked while the job is open

 private:
  std::filesystem::path m_folder;
  std::vector<DbDatabaseInfoC> m_jobs;
  size_t m_next = 0;
};

enum AccessT { AS_Read_Only = 1, AS_Read_Write = 2 };

// apps hold plain pointers
class DbDatabaseC : public UTL::RefCounterC {
 public:
  static Ptr<DbDatabaseC> Open(const DbDatabaseInfoC&, AccessT = AS_Read_Write);
  // the same file opened twice is the same object: apps compare jobs by pointer
  static Ptr<DbDatabaseC> OpenInMemory(const StringC& name);  // for tests
  ~DbDatabaseC() override;
  // also when the last counted pointer goes; rolls back an open transaction and asserts
  bool IsOpen() const;
  void Close();
  // the device's job folder, closing separator included
  DbDatabaseInfoC GetInfo() const;
  StringC GetPath() const;
  DbJobC* GetJob();          // the job's own record; never null in an open database
  uint32_t GetSize() const;  // bytes, for free-space tests
  // "SecurityLevel": "LOW" | "HIGH"
  StringC GetProperty(const char*) const;
  void SetProperty(const char* name, const char* value);

  // a new empty record, already in the job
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

  DbAbstractPointRefC FindPoint(const StringC& pointId, bool ignoreCase = false);
  // highest class, then newest
  DbTechnicalPointRefC FindTechnicalPoint(const StringC& pointId, unsigned classMask, bool withDeleted = false);
  // the record's kind does not count
  DbApplicationRefC FindApplication(const wchar_t* name, uint32_t applType);
  DbGenericResultRefC FindGenericResult(const char* typeName);  // the oldest that stands alone
  DbFeatureRefC FindFeature(const StringC& name, unsigned kindMask);
  // a measured point with all that belongs to it
  StoredPointS StoreMeasuredPoint(const MeasuredPointS&);

  // after an outermost commit: (2, id) for each new technical point, (3, id) for each removed one, then (1,
  // 0) once when anything changed. Lists and maps refresh on it; an app that changed the point filter sends
  // (3, 2) itself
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

class DbJobC : public DbObjectC {
 public:
  enum SubKindT : int { SK_None = 0, SK_Road = 1, SK_Rail = 2, SK_Tunnel = 3 };

  static constexpr int MAX_JOB_NAME_SIZE = 32;

  StringC GetName() const { return m_name; }

  StringC GetCreator() const { return m_creator; }

  StringC GetDescription() const { return m_description; }

  StringC GetComment() const { return m_comment; }

  StringC GetClient() const { return m_client; }

  StringC GetFieldParty() const { return m_fieldParty; }

  StringC GetStreet() const { return m_street; }

  StringC GetMapRef() const { return m_mapRef; }

  void SetName(const StringC& v) { Change(m_name, v); }

  void SetCreator(const StringC& v) { Change(m_creator, v); }

  void SetDescription(const StringC& v) { Change(m_description, v); }

  void SetComment(const StringC& v) { Change(m_comment, v); }

  void SetClient(const StringC& v) { Change(m_client, v); }

  void SetFieldParty(const StringC& v) { Change(m_fieldParty, v); }

  void SetStreet(const StringC& v) { Change(m_street, v); }

  void SetMapRef(const StringC& v) { Change(m_mapRef, v); }

  double GetCreated() const { return GetTime(); }

  double GetModified() const { return GetModificationTime(); }

  int GetKind() const { return m_kind; }

  SubKindT GetSubKind() const { return SubKindT(m_subKind); }

  void SetCreated(double v) { SetTime(v); }

  void SetModified(double v) { SetModificationTime(v); }

  void SetKind(int v) { Change(m_kind, v); }

  void SetSubKind(SubKindT v) { Change(m_subKind, v); }

  // flags bit 0 and bit 1
  bool GetTimeZone(double&) const;
  bool GetLeapSeconds(int&) const;
  void SetTimeZone(double);
  void SetLeapSeconds(int);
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
