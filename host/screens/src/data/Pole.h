#pragma once
#include "job/Points.h"

namespace ABL {
// The height of the reflector or antenna with which a point was measured. NaN: there is none, or something rests on it.
double ReadPole(const ODM::DbTechnicalPointRefC&);
// It was another one: the point is higher or lower by that. In the caller's transaction.
void CorrectPole(const ODM::DbTechnicalPointRefC&, double height);
}
