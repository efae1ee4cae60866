#pragma once
#include "model/KNM_Model.h"

namespace KNM {
// What is staked out, as the record of a stake-out has it for reports. It has one, written with its first point.
bool WriteStakeSettings(SwiftMarkModelC&, const ODM::DbApplicationRefC&);
}
