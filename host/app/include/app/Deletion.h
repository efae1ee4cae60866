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

// ---- A point that stays, and leaves lines or areas that it was a corner of

// It gets another code than it had, or none. Which of those with its former code it leaves is the user's to say: he is
// asked before the write, unless there are none.
std::vector<ODM::DbFeatureRefC> AskLinesToLeave(const ODM::DbTechnicalPointRefC&, const StringC& former,
                                                const StringC& code);
// With all its positions. In the caller's transaction.
void LeaveLines(const ODM::DbTechnicalPointRefC&, const std::vector<ODM::DbFeatureRefC>&);
}
