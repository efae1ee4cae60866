#pragma once
#include "base/Std.h"

// For modules above this one that measure on beneath the app in front.
namespace ABL {
// As long as one of these says yes, no other measuring job can be chosen.
void AddJobHold(std::function<bool()> isHeld);
// Covered apps hear at once of what was edited in front of them, and not when they come back: before one of them
// stores.
void TellEditsToCoveredApps();
}
