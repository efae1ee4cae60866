#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
class DbApplicationC : public DbObjectC {
 public:
  static constexpr int MAX_APPLICATION_ID_SIZE = 32;

  enum KindT { AK_Common = 1, AK_TPS = 2, AK_GPS = 3 };

  enum ApplTypeT {
    AT_Stakeout = 10005,
    AT_Causeway = 10040,
    AT_Tunneling = 10130,
    AT_Rail = 12050,
    AT_RidazivaZeri = 10312,
    // else the app id
    AT_Seismic_SO = 16000,
    AT_Inventory = 16020,
    AT_Pipeline = 16021,
    AT_SwiftMark = 16026
  };

  // set by what is linked to the record
  enum StatusT { AS_HasResults = 1, AS_HasPointResults = 2, AS_HasPoints = 4, AS_HasMeasurements = 8 };

  DbApplicationC() = default;
  // free-standing; DbDatabaseC::Add stores it
  DbApplicationC(const wchar_t* name, int kind, uint32_t applType, uint32_t version = 0);

  StringC GetName() const { return m_name; }

  int GetKind() const { return m_kind; }

  uint32_t GetApplType() const { return m_applType; }

  uint32_t GetVersion() const { return m_version; }

  void SetName(const StringC& v) { Change(m_name, v); }

  void SetKind(int v) { Change(m_kind, v); }

  void SetApplType(uint32_t v) { Change(m_applType, v); }

  void SetVersion(uint32_t v) { Change(m_version, v); }

  bool HasPointResults() const { return GetStatus() & AS_HasPointResults; }

  DbInstrumentRefC GetInstrument() const;
  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;

  uint32_t GetSourceApplication() const { return m_source; }

  void SetInstrument(const DbInstrumentRefC&);
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);

  void SetSourceApplication(uint32_t v) { Change(m_source, v); }

  DbGenericResultC* GetSettings(bool create = false);
  DbGenericResultC* GetResults(bool create = false);

  // a copy is kept
  void SetSettings(const DbGenericResultC* v) { SetNamedRecord(PL_Settings, v); }

  void SetResults(const DbGenericResultC*);
  SetC<DbPointResultC> GetPointResults() const;
  SetC<DbTechnicalPointC> GetTechnicalPoints() const;

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_kind = AK_Common;
  uint32_t m_applType = 0, m_version = 0, m_instrument = 0, m_setup = 0, m_source = 0;
};

class DbPointResultC : public DbObjectC {
 public:
  static constexpr int MAX_ROLE_ID_SIZE = 16;

  std::string GetRoleName() const { return m_role; }

  DbApplicationRefC GetApplication() const;

  void SetRoleName(const std::string& v) { Change(m_role, v); }

  void SetApplication(const DbApplicationRefC&);
  DbTechnicalPointRefC GetTechnicalPoint() const;

  int GetSection() const { return m_section; }

  void SetTechnicalPoint(const DbTechnicalPointRefC&);

  void SetSection(int v) { Change(m_section, v); }

  // any number, told apart by name
  DbGenericResultC* GetGenericResult(const char* typeName = "", bool create = false) {
    return NamedRecord(PL_Named, typeName, create);
  }

  void SetGenericResult(const DbGenericResultC* v) { SetNamedRecord(PL_Named, v); }  // a copy is kept

  SetC<DbGenericResultC> GetGenericResults() const;

 private:
  void Visit(ColumnsC&) override;
  void OnAdded() override;
  std::string m_role;
  uint32_t m_application = 0, m_point = 0;
  int m_section = 0;
};

// ordered fields
class DbGenericResultC : public DbObjectC {
 public:
  // (2, 0) stands alone, (0, 15000) hangs on a record
  explicit DbGenericResultC(const char* typeName = "", int kind = 0, int type = 0);

  std::string GetTypeName() const { return m_typeName; }

  int GetKind() const { return m_kind; }

  int GetType() const { return m_type; }

  DbApplicationRefC GetApplication() const;
  DbTechnicalPointRefC GetTechnicalPoint() const;

  void SetTypeName(const std::string& v) { Change(m_typeName, v); }

  void SetApplication(const DbApplicationRefC&);
  void SetTechnicalPoint(const DbTechnicalPointRefC&);
  // replaces, or appends
  bool GetField(const char* name, DbVariantC&) const;
  void SetField(const char* name, const DbVariantC&);
  bool RemoveField(const char* name);
  bool First(std::string& name, DbVariantC&) const;
  bool Next(std::string&, DbVariantC&) const;
  virtual void InitDefaults();  // a resection app derives its scale record straight from this class

 private:
  friend class CoreC;
  friend class DbObjectC;
  void Visit(ColumnsC&) override;

  FieldsC* GetFields() override { return &m_fields; }

  void OnAdded() override;
  void TakeValues(const DbGenericResultC&);  // fields and links, not the place
  std::string m_typeName;
  uint32_t m_owner = 0, m_application = 0, m_point = 0;
  int m_place = PL_Alone, m_kind = 0, m_type = 0;
  FieldsC m_fields;
  mutable size_t m_next = 0;
};

// base of nearly every app's own accessors
class DbGenericResultAccessorC : public ::API::BaseC {
 public:
  static constexpr int MAX_KEY_NAME_SIZE = 16;
  explicit DbGenericResultAccessorC(DbGenericResultC* = nullptr);
  virtual ~DbGenericResultAccessorC();
  virtual void OnAttached();                                          // second virtual; no app overrides it
  virtual const char* GetAccessorName() const;                        // type name of the record; base: ""
  virtual void InitDefaults();                                        // base: nothing
  bool Attach(DbGenericResultC*);                                     // no look at the type name
  bool AttachSettings(const DbApplicationRefC&, bool create = true);  // the application's settings record
  bool AttachResults(const DbApplicationRefC&, bool create = true);   // its results record
  bool Attach(const DbPointResultRefC&, bool create = true);
  bool Attach(const DbTPSMeasurementRefC&, bool create = true);
  bool Attach(const DbTechnicalPointRefC&, bool create = true);
  bool Attach(const DbFeatureRefC&, bool create = true);
  bool Attach(DbDatabaseC&, bool create = true);
  // free-standing record, to be handed to an owner
  void CreateNew();
  DbGenericResultC* GetResult() const;
  void Detach();
  bool ReadValue(const char* key, DbVariantC&) const;
  bool StoreValue(const char* key, const DbVariantC&);
  // ---- Named fields. A getter of another type than the field's answers as if it were not there.

  // NaN: not there. Setting NaN takes the field away. Unit: DbVariantC::UnitT
  double GetNumber(const char* key) const;
  void SetNumber(const char* key, double, int unit = 0);
  // empty: not there
  StringC GetText(const char* key) const;
  void SetText(const char* key, const StringC&);

  // apps announce each setter with a text: kept for the next error message, else dropped
  void TraceName(const char*);

 private:
  template <class Find>
  bool AttachTo(Find, bool create);
  DbGenericResultC* m_result = nullptr;
  std::shared_ptr<SlotS> m_slot;            // keeps the record of a job alive
  std::shared_ptr<DbGenericResultC> m_own;  // made by CreateNew
  std::string m_trace;
};

namespace API {
using BaseC = ::API::BaseC;
}
}
