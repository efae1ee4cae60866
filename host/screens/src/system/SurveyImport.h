#pragma once
#include "design/Import.h"

namespace ABL::Screens {
// The points, lines, areas and codes of a file as records of a new job. In the caller's transaction.
void StoreSurvey(ODM::DbDatabaseC&, const RCL::SurveyS&);
}
