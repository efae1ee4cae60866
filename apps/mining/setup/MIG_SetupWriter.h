#pragma once
#include "model/MIG_Model.h"
#include "setup/MIG_Traverse.h"

namespace MIG {
// A finished setup goes into the job as a whole: station, settings, every sight, the new pegs. With it the instrument
// gets the station. False: the job has nothing of it, the user knows why, and the same call can try again; bring the
// station from before back into force then.
bool WriteSetup(ModelC&, const TraverseC&, const SetupT&);
}
