#pragma once
#include "app/Points.h"
#include "base/Std.h"
#include "job/Application.h"
#include "job/Points.h"

// For apps that keep points of their own in a job. What writes belongs into the caller's transaction.
namespace ABLEx {
// The run of the app that has an archive here, in its present version and at this time.
ODM::DbApplicationRefC CreateApplicationEntry(ODM::DbDatabaseC&, const StringC& name);
// Metres: no place lies farther from the origin of its grid. What comes from a file or from outside may say so.
constexpr double FARTHEST = 1e8;
bool IsPossible(const SDI::PositionC& grid);  // a missing height is fine
// Of a control point whose coordinates were typed or imported, in metres; a NaN height is none.
SDI::PositionC MakeEnteredPosition(double easting, double northing, double height);
// At such a place. No other control point may have the id.
ODM::DbTechnicalPointRefC CreateControlPoint(ODM::DbDatabaseC&, const StringC& id, double easting, double northing,
                                             double height);

// The record of that name that belongs to the point. Fast; null: none.
ODM::DbGenericResultRefC FindPointRecord(const ODM::DbTechnicalPointRefC&, const char* name);

// What an app knows of a point: a record that stands alone, and to which a field of the point leads.
class PointRecordsC {
 public:
  PointRecordsC(const char* recordName, const char* linkName, const char* linkField);
  ODM::DbGenericResultRefC Find(const ODM::DbTechnicalPointRefC& point) const {
    return FindPointRecord(point, m_record);
  }
  ODM::DbGenericResultRefC Create(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) const;
  void Delete(const ODM::DbTechnicalPointRefC&) const;
  // All of them, with points that are there and not deleted.
  void ForEach(ODM::DbDatabaseC&,
               const std::function<void(const ODM::DbGenericResultRefC&, const ODM::DbTechnicalPointRefC&)>&) const;

 private:
  const char *m_record, *m_link, *m_field;
};

// Rows for tables and lines out of a list that the app holds already: reading all points of a job again takes seconds.
class ListedPointsIteratorC : public ABL::PointListIteratorC {
 public:
  struct SourceS {
    std::function<ODM::DbDatabaseC*()> job;
    std::function<unsigned()> revision;  // another number when the list is another one; never 0
    std::function<void(std::vector<uint32_t>& ids, std::vector<StringC>& names)> read;
  };
  explicit ListedPointsIteratorC(SourceS);
  bool Reload() override;
  GUI::ListIteratorC* Clone() const override;

 private:
  SourceS m_source;
  unsigned m_revision = 0;
};
}
