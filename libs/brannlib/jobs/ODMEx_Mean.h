#pragma once
#include "job/Points.h"

namespace ODMEx {
// Behind a mean, the newest first. Of any other point: none.
std::vector<ODM::DbTechnicalPointRefC> GetMeasurements(const ODM::DbTechnicalPointRefC& mean);
}
