#pragma once
#include "base/Std.h"

// For modules above this one that measure on beneath the app in front.
namespace ABL {
// As long as one of these says yes, no other measuring job can be chosen.
void AddJobHold(std::function<bool()> isHeld);
// Covered apps hear at once of what was edited in front of them, and not when they come back: before one of them
// stores.
void TellEditsToCoveredApps();
// Changes points of the job on behalf of that app, which may be beneath others: the one in front then finds the change
// as after a visit above it.
void EditBeneath(int appId, const std::function<void()>& edit);
// For LinesAreasManagerC::AddPoint: whose lines get a corner that the pole can't reach, which takes an app of its own.
// As long as that has begun none, they are those of the survey beneath.
int GetAppWithLines(int appId);
}
