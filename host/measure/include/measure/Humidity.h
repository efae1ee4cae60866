#pragma once
#include "records/Tps.h"

namespace TPI {
// Relative humidity in percent. The record has the temperature of a wet thermometer for it; without one the air counts
// as dry, as in the correction of distances.
double GetHumidity(const SDI::TPSCorrectionDataC& air);
void SetHumidity(SDI::TPSCorrectionDataC& air, double percent);  // at the temperature and pressure that it has
}
