#pragma once
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "results/SAU_ResultsView.h"

namespace SAU {
// Turns the total station to a place that the app has drawn.
void AddTurnCommand(ABLEx::GsvTool&, std::function<std::optional<Point>()> getTarget);
// The menu of the results' map, and of the survey's.
void AddMapCommands(ResultsViewC&, std::function<void()> defineReference);
}
