#pragma once
#include "job/Application.h"
#include "job/Database.h"
#include "model/PLS_DesignPile.h"

namespace PLS {
// The record that a job has of the app itself.
class JobRecordC : public ODM::DbGenericResultAccessorC {
 public:
  JobRecordC(ODM::DbDatabaseC&, bool create);
  const char* GetAccessorName() const override;
};

// The app's records in a job. What writes belongs into the caller's transaction.
struct DatabaseHelperC {
  static ODM::DbApplicationRefC CreateApplication(ODM::DbDatabaseC&, const wchar_t* name);
  // A record of that name that stands alone, linked to both.
  static ODM::DbGenericResultRefC CreateRecord(ODM::DbDatabaseC&, const char* name, const ODM::DbApplicationRefC&,
                                               const ODM::DbTechnicalPointRefC&);

  // ---- Design piles

  // All of them, by the id of the point.
  static std::unordered_map<uint32_t, DesignPileC> LoadDesignPiles(ODM::DbDatabaseC&);
  static bool LoadDesignPile(const ODM::DbTechnicalPointRefC&, DesignPileC&);  // false: the point is none
  // A new point with its record. The name must be free among the control points.
  static void StoreDesignPile(DesignPileC&, const ODM::DbApplicationRefC&, ODM::DbDatabaseC&);
  // The record of a point that is there; it is made when there is none.
  static void StoreDesignRecord(const ODM::DbTechnicalPointRefC&, const DesignPileC&, const ODM::DbApplicationRefC&);
  static void DeleteDesignRecord(const ODM::DbTechnicalPointRefC&);
  static void WriteDesignFields(ODM::DbGenericResultAccessorC&, const DesignPileC&);  // into a record of results

  // ---- Measured points of a pile

  static void StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&, const char* type);
  // The check that the point counted for.
  static void LinkMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&);

  // ---- What a job remembers

  static ODM::DbTechnicalPointRefC LoadCurrentDesignPile(ODM::DbDatabaseC&);  // null: none
  static bool StoreCurrentDesignPile(
      const ODM::DbTechnicalPointRefC&);  // a transaction of its own. False: nothing is stored
};
}
