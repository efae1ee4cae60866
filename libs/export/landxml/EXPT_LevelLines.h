#pragma once
#include "job/Lxml.h"

namespace EXPT {
constexpr uint32_t LEVELLING_APP = 16007;
// what the levelling app has stored with its record and its sights
QVB::LevelLineS ReadLevelLine(const ODM::DbApplicationRefC& line);
}
