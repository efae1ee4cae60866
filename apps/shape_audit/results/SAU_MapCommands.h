#pragma once
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "results/SAU_ResultsView.h"

namespace SAU {
// What the menu of the results map offers beside the host's own entries.
struct MapActionsS {
  std::function<void()> storePoint, defineReference;  // empty: not offered
};
// Turns the total station to a place that the app has drawn.
void AddTurnCommand(ABLEx::GsvTool&, std::function<std::optional<Point>()> getTarget);
void AddMapCommands(ResultsViewC&, const MapActionsS&);
}
