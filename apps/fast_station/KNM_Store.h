#pragma once
#include "KNM_Model.h"

namespace KNM {
// From the station to its backsight as the job has them, or the data job. NaN: neither knows how they lie to each
// other.
double FindAzimuth(const FastSetupModelC&, double* distance = nullptr, double* rise = nullptr);

// Asks for marks that the data job has elsewhere. Before a measurement. True: they have other ids here.
bool AskForMarks(FastSetupModelC&);

// How far a backsight was measured from its coordinates. NaN: it has no distance.
struct OffS {
  double distance = GMP::NaN(), height = GMP::NaN();
};

// Asks when the distance on the screen is not that of the backsight, or the job has the station and nobody knows the
// azimuth. Before the direction is measured, which takes the distance away. False: the user corrects it.
bool IsBacksightSeen(const FastSetupModelC&, OffS&);

// Sets the station from the last measurement. Station point, its code, the job's counter of new stations and the setup
// are in the job together or not at all. A station that the job does not know gets provisional coordinates, apart from
// every other one. False: the user knows why.
bool StoreSetup(FastSetupModelC&);
}
