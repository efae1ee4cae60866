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
// A shape begins with two points: the first one of a line or an area waits in a record of it. Null: there is none, or
// it was deleted.
ODM::DbTechnicalPointRefC GetWaitingPoint(const ODM::DbFeatureRefC&);
void SetWaitingPoint(const ODM::DbFeatureRefC&, const ODM::DbTechnicalPointRefC&);

// Without a coordinate system, what satellites have measured has no place in the grid. A shape with such a corner keeps
// the order of all its points until there is one: their numbers, with a space after each.
StringC GetOrder(const ODM::DbFeatureRefC&);
void SetOrder(const ODM::DbFeatureRefC&, const StringC&);
void JoinCornersInOrder(ODM::DbDatabaseC&);  // the job has another coordinate system now

// All lines and areas with a corner at one of these positions, and those without a shape yet.
std::vector<ODM::DbFeatureRefC> FindCandidates(ODM::DbDatabaseC&, const std::vector<ODM::DbTechnicalPointRefC>&);
StringC ListNames(const std::vector<ODM::DbFeatureRefC>&);  // with commas
}
