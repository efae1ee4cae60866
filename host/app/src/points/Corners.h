#pragma once
#include "job/Features.h"
#include "job/Points.h"

// What holds for the lines and areas of surveys:
// - A corner is a point of the job. It lies at the mean of its sights, else where it was measured with corrections;
//   once it is typed anew, there.
// - Who measures a corner again moves it. At the first of three or more he also closes the shape, unless he has
//   overwritten that point. What he measures then without a code is no part of it.
// - A shape with a code whose last two corners were measured with that code takes no new points without one.
// - A point that is deleted leaves its corner where it was, unless the user wants to be rid of that, too.
// - A point whose code is corrected leaves the shapes of its former code only if the user says so: a valve is a bend.
// - A point belongs to the shapes of its code. Without one it belongs to the shape that was begun last, of
//   those that are not back at their beginning.
// - Only the app that has begun a shape adds points to it, until it ends or begins the next one with that code.

namespace ABL {
// Of a line or an area, in their order, without deleted ones. Its shape has them as corners. Until it can have all of
// them, they stand in a record: one point makes no shape, and without a coordinate system what satellites have measured
// has no place in the grid.
std::vector<ODM::DbAbstractPointRefC> GetPoints(const ODM::DbFeatureRefC&);
bool HasPoint(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);
bool IsBackAtBeginning(const ODM::DbFeatureRefC&);
// Joined by a straight, unless the point is a corner already. False: it has no place, or the job could not be written.
bool AddCorner(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC& sight);
void JoinWaitingPoints(ODM::DbDatabaseC&);  // the job has another coordinate system now

std::vector<ODM::DbFeatureRefC> GetWithPoint(const ODM::DbTechnicalPointRefC&);
StringC ListNames(const std::vector<ODM::DbFeatureRefC>&);  // with commas

// ---- Records of a job as a text

template <class T>
StringC WriteNumbers(const std::vector<ODM::RefC<T>>& records) {
  StringC text;
  for (const auto& record : records) text += StringC::Formatted(L"%u ", record.GetUniqueId());
  return text;
}
template <class T>
std::vector<ODM::RefC<T>> ReadNumbers(ODM::DbDatabaseC& job, const StringC& text) {  // those that are still there
  std::vector<ODM::RefC<T>> records;
  std::wistringstream numbers(text.str());
  for (uint32_t number; numbers >> number;)
    if (const auto record = job.Get<T>(number); record.IsValid()) records.push_back(record);
  return records;
}
}
