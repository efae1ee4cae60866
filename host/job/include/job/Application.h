#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
class DbApplicationC : public DbObjectC {
 public:
  static constexpr int MAX_APPLICATION_ID_SIZE = 32;
  enum KindT { AK_Common=1, AK_TPS=2, AK_GPS=3 };
  enum ApplTypeT { AT_Stakeout=10005, AT_Causeway=10040, AT_Tunneling=10130, AT_Rail=12050, AT_RidazivaZeri=10312,
                   AT_Seismic_SO=16000, AT_Inventory=16020, AT_Pipeline=16021, AT_SwiftMark=16026 };  // else the app id
  enum StatusT { AS_HasResults=1, AS_HasPointResults=2, AS_HasPoints=4, AS_HasMeasurements=8 };
  DbApplicationC(const wchar_t* name, int kind, uint32_t applType, uint32_t version=0);   // free-standing; DbDatabaseC::Add stores it
  StringC GetName() const;  int GetKind() const;  uint32_t GetApplType() const;  uint32_t GetVersion() const;
  void SetName(const StringC&);  void SetKind(int);  void SetApplType(uint32_t);  void SetVersion(uint32_t);
  bool HasPointResults() const;
  DbInstrumentRefC GetInstrument() const;  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;  uint32_t GetSourceApplication() const;
  void SetInstrument(const DbInstrumentRefC&);  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);  void SetSourceApplication(uint32_t);
  DbGenericResultC* GetSettings(bool create=false);  DbGenericResultC* GetResults(bool create=false);
  SetC<DbPointResultC> GetPointResults() const;  SetC<DbTechnicalPointC> GetTechnicalPoints() const;
};
class DbPointResultC : public DbObjectC {
 public:
  static constexpr int MAX_ROLE_ID_SIZE = 16;
  std::string GetRoleName() const;  DbApplicationRefC GetApplication() const;
  void SetRoleName(const std::string&);  void SetApplication(const DbApplicationRefC&);
  DbTechnicalPointRefC GetTechnicalPoint() const;  int GetSection() const;
  void SetTechnicalPoint(const DbTechnicalPointRefC&);  void SetSection(int);
  DbGenericResultC* GetGenericResult(const char* typeName="", bool create=false);   // any number, told apart by name
};
class DbGenericResultC : public DbObjectC {    // ordered fields
 public:
  explicit DbGenericResultC(const char* typeName="", int kind=0, int type=0);      // (2, 0) stands alone, (0, 15000) hangs on a record
  std::string GetTypeName() const;  DbApplicationRefC GetApplication() const;  DbTechnicalPointRefC GetTechnicalPoint() const;
  void SetTypeName(const std::string&);  void SetApplication(const DbApplicationRefC&);  void SetTechnicalPoint(const DbTechnicalPointRefC&);
  bool GetField(const char* name, DbVariantC&) const;  void SetField(const char* name, const DbVariantC&);   // replaces, or appends
  bool RemoveField(const char* name);  bool First(std::string& name, DbVariantC&) const;  bool Next(std::string&, DbVariantC&) const;
  virtual void InitDefaults();                 // a resection app derives its scale record straight from this class
};
}

namespace ODM {
class DbGenericResultAccessorC : public API::BaseC {              // base of nearly every app's own accessors
 public:
  static constexpr int MAX_KEY_NAME_SIZE = 16;
  explicit DbGenericResultAccessorC(DbGenericResultC* = nullptr);
  virtual ~DbGenericResultAccessorC();
  virtual void OnAttached();                   // second virtual; no app overrides it
  virtual const char* GetAccessorName() const; // type name of the record; base: ""
  virtual void InitDefaults();                 // base: nothing
  bool Attach(DbGenericResultC*);              // no look at the type name
  bool AttachSettings(const DbApplicationRefC&, bool create=true);   // the application's settings record
  bool AttachResults(const DbApplicationRefC&, bool create=true);    // its results record
  bool Attach(const DbPointResultRefC&, bool create=true);  bool Attach(const DbTPSMeasurementRefC&, bool create=true);
  bool Attach(const DbTechnicalPointRefC&, bool create=true);  bool Attach(const DbFeatureRefC&, bool create=true);  bool Attach(DbDatabaseC&, bool create=true);
  void CreateNew();  DbGenericResultC* GetResult() const;  void Detach();          // free-standing record, to be handed to an owner
  bool ReadValue(const char* key, DbVariantC&) const;  bool StoreValue(const char* key, const DbVariantC&);
  void TraceName(const char*);                 // apps announce each setter with a text: kept for the next error message, else dropped
};
}
