#pragma once
#include "job/Lxml.h"

namespace EXPT {
constexpr uint32_t LEVELLING_APP = 16007;  // type of its application records

// A levelling line with its setups and sights, as its application record and point results hold it. Lengths that are
// not stored are NaN.
QVB::LevelLineS ReadLevelLine(const ODM::DbApplicationRefC& line);
}
