#pragma once
#include "base/Std.h"
#include "base/StringC.h"

namespace VIZ {
// Gives the measuring job the national grid of that name. A job with another coordinate system keeps it, unless the
// user wants the change: he is asked for it when he has just confirmed his settings. One that began without the files
// of this grid takes them when he says so. Tells him what else he has to know.
void UseNationalGrid(const StringC& name, bool ask);
// A system of this name that came without the files of the national survey: its heights above the ellipsoid are no
// better than some decimetres.
bool IsNationalGridRough();
}
