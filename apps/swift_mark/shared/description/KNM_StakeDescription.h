#pragma once
#include "app/Helpers.h"
#include "config/KNM_ConfigModel.h"

namespace KNM {
// What is not valid or empty leaves its element out, with its prefix.
struct StakeValuesS {
  StringC pointId, code, codeDescription, lineName;
  ABL::DoubleValueC chainage, offset, distance, distanceAlong, height;
  ABL::DoubleValueC heightDifference;  // design minus measured: above 0 fill
};

// The text that is kept with a staked point, for a point or for a place on a line.
KNM_API StringC ComposeStakeDescription(const StakeElementsT&, const StakeValuesS&, bool forLine);
}
