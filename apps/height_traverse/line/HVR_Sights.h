#pragma once
#include "line/HVR_LevelPoint.h"
#include "line/HVR_Records.h"

namespace HVR {
// A stored sight with what belongs to it. References may be null.
struct SightS {
  ODM::DbPointResultRefC result;
  SightTypeT type;
  ODM::DbTechnicalPointRefC point, station;
  ODM::DbTPSMeasurementRefC measurement;  // in face I
};

SightTypeT GetSightType(const ODM::DbPointResultRefC&);  // ST_None: of no kind that is known
const char* GetRoleName(SightTypeT);                     // as the job has it
StringC GetRoleText(SightTypeT);                         // as the user reads it
// Of a levelling line, in the order in which they were stored. An intermediate sight ends with its point.
void ForEachSight(const ODM::DbApplicationRefC& line, const std::function<void(const SightS&)>&);
}
