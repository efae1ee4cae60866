#pragma once
#include "base/Std.h"
#include "gui/Model.h"
#include "job/Application.h"
#include "job/Points.h"

namespace GUIEx {
// Keeps items of a GModelC in records of the measuring job, as fields with names.
class GModelQvbPersistence {
 public:
  enum KindT { Settings = 1, Results = 2, PointResults = 3 };  // Settings, Results: of an application record

  explicit GModelQvbPersistence(int kind);
  // unit 1: a length. An empty item writes no field, a missing field leaves its item alone.
  GModelQvbPersistence& AddItem(int id, const char* field, int unit = 0);
  // Written beside the items; the number as it is now.
  GModelQvbPersistence& AddValue(const char* field, const StringC&);
  GModelQvbPersistence& AddValue(const char* field, const ODM::DbTechnicalPointRefC&);
  GModelQvbPersistence& AddValue(const char* field, const double*);
  void Clear();

  // ---- The record

  ODM::DbApplicationRefC m_refApp;
  // Finds the newest one. Only settings look for theirs; each check creates its own.
  bool LoadDbApplication(uint32_t appId, const StringC& name);
  static ODM::DbApplicationRefC CreateDbApplication(uint32_t appId, const StringC& name, int kind = 1);
  static ODM::DbPointResultRefC CreatePointResult(const char* role, const ODM::DbTechnicalPointRefC&,
                                                  const ODM::DbApplicationRefC&);
  static ODM::DbPointResultRefC FindPointResult(const char* role, const ODM::DbTechnicalPointRefC&,
                                                const ODM::DbApplicationRefC&);

  // ---- Each within the caller's transaction, or one of its own. False after a database error.

  bool Load(GUI::GModelC*);  // of m_refApp
  bool Save(GUI::GModelC*);
  bool Save(GUI::GModelC*, const ODM::DbApplicationRefC&);
  bool Load(GUI::GModelC*, const ODM::DbPointResultRefC&);
  bool SavePointResult(GUI::GModelC*, const ODM::DbPointResultRefC&);

 private:
  struct ItemT {
    int id;
    std::string field;
    int unit;
  };

  bool Write(ODM::DbGenericResultAccessorC&, const GUI::GModelC&) const;
  void Read(const ODM::DbGenericResultAccessorC&, GUI::GModelC&) const;
  bool Attach(ODM::DbGenericResultAccessorC&, const ODM::DbApplicationRefC&, bool create) const;
  int m_kind;
  std::vector<ItemT> m_items;
  std::vector<std::pair<std::string, ODM::DbVariantC>> m_values;
};
}
