#pragma once
#include "job/Points.h"

// Coordinates that somebody else gives: another job, the office, a device. The point that they become in this job notes
// who gave them, and which. It follows the giver until the surveyor corrects it; his own points stay where they are.
namespace ABL {
struct GivenPointS {
  StringC giver, id;           // the name of the job, or of the app; what the point is called there
  SDI::PositionC place;        // in the grid of this job
  ODM::DbApplicationRefC run;  // that takes it
};
// What it has become here, under whatever id. Null: nothing yet.
ODM::DbTechnicalPointRefC FindGiven(ODM::DbDatabaseC&, const GivenPointS&);
// The same for a mark, which another job may have given before. `id`: its own. Null: one that is free for it.
ODM::DbTechnicalPointRefC FindMark(ODM::DbDatabaseC&, const GivenPointS&, StringC& id);
// It lies elsewhere than there, where the surveyor has put it.
bool IsKept(const ODM::DbTechnicalPointRefC&, const GivenPointS&);
// It was corrected here and there, or comes from somebody else: the user decides which place counts.
bool IsInDoubt(const ODM::DbTechnicalPointRefC&, const GivenPointS&);
// Moves the mark when it was corrected there and not here. Or makes it, under a number when another point has its id.
// `own` is the mark from now on, wherever it was. In the caller's transaction.
ODM::DbTechnicalPointRefC PutGiven(ODM::DbDatabaseC&, const GivenPointS&, ODM::DbTechnicalPointRefC own = {});

// The id itself, else the first of 1_1, 1_2, ... that is not taken.
StringC FindFreeId(const StringC& id, const std::function<bool(const StringC&)>& isTaken);
// What the job has at this place under this id. Where another point has it, `id` gets a number: 2 becomes 2_1.
ODM::DbTechnicalPointRefC FindAt(ODM::DbDatabaseC&, const SDI::PositionC& place, StringC& id);
// Before a known point gets this id: another one that was measured under it, more than 1 m away, gets a number. So it
// stays there, with its code and its lines. In the caller's transaction; the user reads it at the end of TellWhatStays.
void MakeRoom(ODM::DbDatabaseC&, const SDI::PositionC& place, const StringC& id);
}
