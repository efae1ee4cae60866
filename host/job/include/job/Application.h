#pragma once
#include "base/Std.h"
#include "job/Database.h"

namespace ODM {
// One run of an app, or one kind of its data: what its points, results and measurements hang on.
class DbApplicationC : public DbObjectC {
 public:
  static constexpr int MAX_APPLICATION_ID_SIZE = 32;

  enum KindT { AK_Common = 1, AK_TPS = 2, AK_GPS = 3 };

  // whose record it is; other apps use their own id
  enum ApplTypeT {
    AT_Stakeout = 10005,
    AT_Causeway = 10040,
    AT_FreeStation = 10073,
    AT_Helmert = 10074,
    AT_Tunneling = 10130,
    AT_Rail = 12050,
    AT_Seismic_SO = 16000,
    AT_Inventory = 16020,
    AT_Pipeline = 16021,
    AT_SwiftMark = 16026
  };

  // status bits; the job sets all but the last when something is linked to the record
  enum StatusT {
    AS_HasResults = 1,
    AS_HasPointResults = 2,
    AS_HasPoints = 4,
    AS_HasMeasurements = 8,
    AS_KeepsPositions = 16  // they show how points move: no other survey replaces them or takes them into a mean
  };

  DbApplicationC() = default;
  // free-standing; DbDatabaseC::Add stores it
  DbApplicationC(const wchar_t* name, int kind, uint32_t applType, uint32_t version = 0);

  StringC GetName() const { return m_name; }
  void SetName(const StringC& v) { Change(m_name, v); }

  int GetKind() const { return m_kind; }
  void SetKind(int v) { Change(m_kind, v); }

  uint32_t GetApplType() const { return m_applType; }

  uint32_t GetVersion() const { return m_version; }
  void SetVersion(uint32_t v) { Change(m_version, v); }

  bool HasPointResults() const { return GetStatus() & AS_HasPointResults; }

  DbInstrumentRefC GetInstrument() const;
  void SetInstrument(const DbInstrumentRefC&);

  DbTPSInstrumentSetupRefC GetInstrumentSetup() const;
  void SetInstrumentSetup(const DbTPSInstrumentSetupRefC&);

  void SetSourceApplication(uint32_t v) { Change(m_source, v); }

  // ---- Two sets of named fields: what the user chose, and what came out. What is set is copied

  DbGenericResultC* GetSettings(bool create = false);

  DbGenericResultC* GetResults(bool create = false);
  void SetResults(const DbGenericResultC*);

  SetC<DbPointResultC> GetPointResults() const;
  SetC<DbTechnicalPointC> GetTechnicalPoints() const;

 private:
  void Visit(ColumnsC&) override;
  StringC m_name;
  int m_kind = AK_Common;
  uint32_t m_applType = 0, m_version = 0, m_instrument = 0, m_setup = 0, m_source = 0;
};

// Ties a point to an application, under a role: "Start", "HiddenPoint".
class DbPointResultC : public DbObjectC {
 public:
  static constexpr int MAX_ROLE_ID_SIZE = 16;  // longer roles are stored whole too

  std::string GetRoleName() const { return m_role; }
  void SetRoleName(const std::string& v) { Change(m_role, v); }

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

  DbTechnicalPointRefC GetTechnicalPoint() const;
  void SetTechnicalPoint(const DbTechnicalPointRefC&);

  int GetSection() const { return m_section; }
  void SetSection(int v) { Change(m_section, v); }

  // any number of them, told apart by name; the empty name is one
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

// Named fields that hang on another record, or stand alone in the job.
class DbGenericResultC : public DbObjectC {
 public:
  // (2, 0) stands alone, (0, 15000) hangs on a record
  explicit DbGenericResultC(const char* typeName = "", int kind = 0, int type = 0);

  std::string GetTypeName() const { return m_typeName; }
  void SetTypeName(const std::string& v) { Change(m_typeName, v); }

  int GetKind() const { return m_kind; }

  int GetType() const { return m_type; }

  DbApplicationRefC GetApplication() const;
  void SetApplication(const DbApplicationRefC&);

  DbTechnicalPointRefC GetTechnicalPoint() const;
  void SetTechnicalPoint(const DbTechnicalPointRefC&);

  // false: there is no such field. SetField replaces it, or appends it
  bool GetField(const char* name, DbVariantC&) const;
  void SetField(const char* name, const DbVariantC&);

  bool RemoveField(const char* name);
  bool First(std::string& name, DbVariantC&) const;
  bool Next(std::string&, DbVariantC&) const;
  virtual void InitDefaults();  // called when an accessor has made the record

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

// Base of classes that read and write the fields of one kind of record by name.
//
// Attach finds the owner's record of that name, or makes it. InitDefaults is called for a new record only. It writes
// nothing that was not measured or computed: a missing field is the honest default, a sample value becomes a result.
class DbGenericResultAccessorC : public ::API::BaseC {
 public:
  static constexpr int MAX_KEY_NAME_SIZE = 16;
  explicit DbGenericResultAccessorC(DbGenericResultC* = nullptr);
  virtual ~DbGenericResultAccessorC();
  virtual void OnAttached();
  virtual const char* GetAccessorName() const;  // type name of the record; base: ""
  virtual void InitDefaults();                  // base: nothing

  // ---- The record. False: there is none, and none was to be made

  bool Attach(DbGenericResultC*);                                     // whatever its type name is
  bool AttachSettings(const DbApplicationRefC&, bool create = true);  // the application's settings record
  bool AttachResults(const DbApplicationRefC&, bool create = true);   // its results record
  bool Attach(const DbPointResultRefC&, bool create = true);  // without a name of its own: the first record there
  bool Attach(const DbTPSMeasurementRefC&, bool create = true);
  bool Attach(const DbTechnicalPointRefC&, bool create = true);
  bool Attach(const DbFeatureRefC&, bool create = true);
  bool Attach(DbDatabaseC&, bool create = true);  // the one that stands alone
  // free-standing record, to be handed to an owner
  void CreateNew();
  DbGenericResultC* GetResult() const;
  void Detach();

  // ---- Its fields. False: missing, or no record; the value stays as it was

  bool ReadValue(const char* key, DbVariantC&) const;
  bool StoreValue(const char* key, const DbVariantC&);

  // ---- The same as numbers and texts. A field of another type answers as if it were not there

  double GetNumber(const char* key) const;                // NaN: not there
  void SetNumber(const char* key, double, int unit = 0);  // NaN takes the field away. unit: DbVariantC::UnitT
  StringC GetText(const char* key) const;                 // empty: not there
  void SetText(const char* key, const StringC&);

 private:
  template <class Find>
  bool AttachTo(Find, bool create);
  DbGenericResultC* m_result = nullptr;
  std::shared_ptr<SlotS> m_slot;            // keeps the record of a job alive
  std::shared_ptr<DbGenericResultC> m_own;  // made by CreateNew
};

namespace API {
using BaseC = ::API::BaseC;
}
}
