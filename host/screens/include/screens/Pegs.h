#pragma once
#include "job/Application.h"

namespace ABL {
// Called when Data has corrected the pole height of a peg, or of a point of a pipeline: its place and the host's
// differences have followed, what the app has stored beside them is to follow here. In the caller's transaction, also
// while the app is closed.
using PegFollowerT = std::function<void(const ODM::DbPointResultRefC&)>;
// applType: that of the app's runs. Pegs of an app without a follower keep their pole height.
bool AddPegFollower(uint32_t applType, PegFollowerT);  // true, for static objects

// Called when Data has corrected the height of a point, by that many metres: what an app has levelled from it is to
// follow. In the caller's transaction, also while the app is closed.
using HeightFollowerT = std::function<void(const ODM::DbTechnicalPointRefC&, double rise)>;
bool AddHeightFollower(HeightFollowerT);  // true, for static objects
}
