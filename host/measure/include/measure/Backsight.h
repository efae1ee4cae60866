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
// Whoever stores a setup lets it note in which coordinates it lies, in the same transaction. Where one hasn't, as in
// older jobs, the sights to its station and its marks tell, as long as the job has them.
void NoteCoordinates(const ODM::DbTPSInstrumentSetupRefC&);
bool IsOnMap(const ODM::DbTechnicalPointRefC& station);  // also one that the job doesn't have yet
}
