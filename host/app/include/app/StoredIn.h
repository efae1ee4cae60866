#pragma once
#include "job/Points.h"

namespace ABL {
// Tells which line or area the point has just joined by LinesAreasManagerC::AddPoint. For after the commit.
void TellLineOf(const ODM::DbTechnicalPointRefC&);
}
