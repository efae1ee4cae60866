#pragma once
#include "job/Features.h"
#include "job/Points.h"

namespace ABL {
enum class DeletionT { No, Yes, WithCorners };
// The user's answer. Lines: those that have one of the points as a corner. He decides what becomes of it. question: an
// app's own.
DeletionT AskDeletion(const StringC& what, const std::vector<ODM::DbFeatureRefC>& lines, const StringC& question = {});
// As the user has answered. A mean goes with the positions that it was made of, and with the last of them; a levelled
// height with those of its two faces. Gives a result of DBCommonFunctionsC::DeleteTechPoint.
int DeletePoint(const ODM::DbTechnicalPointRefC&, DeletionT);

// Asked before points are deleted, wherever that is done: it gives what has to follow when they are gone, or nothing.
using DeletionWatchT = std::function<std::function<void()>(const std::vector<ODM::DbTechnicalPointRefC>&)>;
bool AddDeletionWatch(DeletionWatchT);  // true, for static objects
// A direction that the user gave a point belongs to the thing, not to one of its measurements.
void HandOnDirections(const std::vector<ODM::DbTechnicalPointRefC>& from, const ODM::DbTechnicalPointRefC& to);
}
