#pragma once
#include "run/FKB_SurveyModel.h"

// The records of a run in the measuring job. All inside the caller's transaction.
namespace FKB {
void WriteIsCompleted(const ODM::DbApplicationRefC&, bool);
// With the measurement of its first face. turn: what the circle of a new station adds to directions.
void WriteSet(const SetS&, double turn = 0);
// known: the point in the measuring job, when the target has it from another one.
void WriteTarget(const TargetRowDataC&, double turn = 0, ODM::DbTechnicalPointRefC known = {});
StringC GetUsageName(unsigned usage);  // "3D", "Hz only", ...
}
