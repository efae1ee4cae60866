#pragma once
#include "job/Points.h"

// Each assumed station lies in coordinates of its own, with all that was measured from it and over the next tripods.
// The rest of a job lies on the site's map. An azimuth is one between two places in the same coordinates.
namespace TBL::STP {
// Where the job has the backsight in the coordinates of the station. Without dimensions: nowhere. Guessed: it is near
// enough to lie in them, and no measurement tells.
SDI::PositionC FindBacksight(const ODM::DbTechnicalPointRefC& station, const ODM::DbTechnicalPointRefC& backsight,
                             bool* isGuessed = nullptr);
// Of a point that new stations have measured, too, its place on the map instead of the mean with theirs.
void TakeFromMap(const ODM::DbTechnicalPointRefC& point, SDI::PositionC& place);
bool IsOnMap(const ODM::DbTechnicalPointRefC& station);  // also one that the job doesn't have yet
}
