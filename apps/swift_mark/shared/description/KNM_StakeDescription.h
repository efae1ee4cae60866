#pragma once
#include "config/KNM_ConfigModel.h"
#include "model/KNM_StakedPoint.h"

namespace KNM {
// The text that is kept with a staked point. What the point lacks is left out, with the text before it.
KNM_API StringC ComposeStakeDescription(const StakeElementsT&, const StakedPointS&);
}
