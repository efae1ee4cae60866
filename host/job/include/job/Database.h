#pragma once
#include "base/Std.h"
#include "job/Records.h"
#include "base/Obs.h"

namespace ODM {
constexpr uint32_t NULL_ID = 0xFFFFFFFF;
class DbErrorC : public std::runtime_error {   // caught by value type in every app
 public:
  enum { EC_OutOfMemory=10001, EC_DiskFull=10002, EC_Corrupt=10003, EC_NewerSchema=10004, EC_ReadOnly=10005, EC_Locked=10006,
         EC_NoTransaction=10007, EC_Closed=10008, EC_NotFound=10009, EC_Constraint=10010, EC_Aborted=10011, EC_Io=10012 };
  DbErrorC(int code, const char* text, const char* source="", const char* function="", const char* file="", int line=0);
  int GetErrorCode() const;  const char* what() const noexcept;  StringC GetText() const;  // short enough for a message box
};

class DbVariantC : public BSS::ValueTypesS {   // a typed field value; type, unit and value come back exactly as written
 public:
  enum UnitT { U_None=0, U_Length=1, U_Time=4, U_Angle=9 };       // unit tag of a real; other numbers are kept
  DbVariantC();                                                   // VT_None, the "empty value"
  template<class N> requires std::convertible_to<N, double> DbVariantC(ValueTypeT, N, int unit=0) { VIREO_TODO(); }   // numeric types by code; a plain 0 must not become a text
  DbVariantC(ValueTypeT, const wchar_t*, int length=-1);  DbVariantC(const StringC&);  DbVariantC(const char*);  explicit DbVariantC(std::same_as<bool> auto);
  explicit DbVariantC(const DbTechnicalPointRefC&);
  ValueTypeT GetValueType() const;  int GetUnit() const;  bool IsEmpty() const;
  long GetLong() const;  unsigned long GetULong() const;  double GetReal() const;  float GetFloat() const;  bool GetBoolean() const;
  StringC GetString() const;  std::string GetASCIIString() const;  DbTechnicalPointRefC GetTechPointRef() const;  // other type: 0, empty, null
  bool operator==(const DbVariantC&) const;    // type and value; the unit does not count
};
}

namespace ODM {
class DbDatabaseInfoC {                        // a description, no open file
 public:
  static constexpr int MAX_JOB_NAME = 32;
  StringC GetJobName() const;                  // what users see; from the job record
  std::string GetDatabaseName() const;         // what the file is called; compared byte for byte
  StringC GetCreator() const;  StringC GetDescription() const;    // description: at most 64 characters
  int GetKind() const;                         // 0 ordinary job, 1..3 design jobs, 7 DTM job
  std::filesystem::path GetPath() const;  bool IsEmpty() const;  bool operator==(const DbDatabaseInfoC&) const;
};

class DbConnectionC {                          // lists, makes and deletes the jobs of one folder
 public:
  static constexpr const char* c_szSTORAGE_FACTORY_NAME = "Orrin_VireoDb";
  bool SelectStorageType(const char* name);    // only that name is known; anything else: false
  void SetPath(const StringC& folder);  explicit DbConnectionC(const StringC& folder);
  bool First(DbDatabaseInfoC&);  bool Next(DbDatabaseInfoC&);     // sorted by job name; unreadable files are skipped and logged
  DbDatabaseInfoC Create(const DbDatabaseInfoC&);                 // throws EC_Constraint when the name is taken
  void Delete(const DbDatabaseInfoC&);                            // throws EC_Locked while the job is open
};
}

namespace ODM {
enum AccessT { AS_Read_Only=1, AS_Read_Write=2 };
class DbDatabaseC : public UTL::RefCounterC {  // apps hold plain pointers
 public:
  static Ptr<DbDatabaseC> Open(const DbDatabaseInfoC&, AccessT = AS_Read_Write);
  // the same file opened twice is the same object: apps compare jobs by pointer
  static Ptr<DbDatabaseC> OpenInMemory(const StringC& name);      // for tests
  bool IsOpen() const;  void Close();          // also when the last counted pointer goes; rolls back an open transaction and asserts
  DbDatabaseInfoC GetInfo() const;  StringC GetPath() const;      // the device's job folder, closing separator included
  DbJobC* GetJob();                            // the job's own record; never null in an open database
  uint32_t GetSize() const;                    // bytes, for free-space tests
  StringC GetProperty(const char*) const;  void SetProperty(const char* name, const char* value);  // "SecurityLevel": "LOW" | "HIGH"

  template<class T> RefC<T> Create() { VIREO_TODO(); }                             // a new empty record, already in the job
  template<class T> RefC<T> Add(const T& record) { VIREO_TODO(); }                 // a copy of a free-standing record
  template<class T> RefC<T> Reserve() { VIREO_TODO(); }                            // an id without a record: not null, IsInDB() false until a store fills it. Other records may point to it
  template<class T> RefC<T> Get(uint32_t id) { VIREO_TODO(); }                     // null when the id is unknown or of another kind
  DbAbstractPointRefC  FindPoint(const StringC& pointId, bool ignoreCase=false);
  DbTechnicalPointRefC FindTechnicalPoint(const StringC& pointId, unsigned classMask, bool withDeleted=false); // highest class, then newest
  DbApplicationRefC    FindApplication(const wchar_t* name, uint32_t applType);    // the record's kind does not count
  DbGenericResultRefC  FindGenericResult(const char* typeName);
  DbFeatureRefC        FindFeature(const StringC& name, unsigned kindMask);
  StoredPointS         StoreMeasuredPoint(const MeasuredPointS&); // a measured point with all that belongs to it
  OBS::SubjectC& GetSubject();                 // after an outermost commit: (2, id) for each new technical point, (3, id) for each removed one, then
                                               // (1, 0) once when anything changed. Lists and maps refresh on it; an app that changed the point filter sends (3, 2) itself
};

class DbJobC {
 public:
  enum SubKindT { SK_None=0, SK_Road=1, SK_Rail=2, SK_Tunnel=3 };
  static constexpr int MAX_JOB_NAME_SIZE = 32;
  StringC GetName() const, GetCreator() const, GetDescription() const, GetComment() const, GetClient() const, GetFieldParty() const, GetStreet() const, GetMapRef() const;
  void SetName(const StringC&);  void SetCreator(const StringC&);  void SetDescription(const StringC&);  void SetComment(const StringC&);
  void SetClient(const StringC&);  void SetFieldParty(const StringC&);  void SetStreet(const StringC&);  void SetMapRef(const StringC&);
  double GetCreated() const, GetModified() const;  int GetKind() const;  SubKindT GetSubKind() const;
  void SetCreated(double);  void SetModified(double);  void SetKind(int);  void SetSubKind(SubKindT);
  bool GetTimeZone(double&) const;  bool GetLeapSeconds(int&) const;       // flags bit 0 and bit 1
  StringC GetSubFolder() const;                // folder of this job below GetPath(); found on opening, never stored: copies are renamed
  DbMeasSettingsC* GetMeasSettings();          // unit groups, extent of the job (lower and upper corner), point-averaging mode
  bool SetFlag(bool);                          // kept as given (the job converter marks a copy)
};
}
