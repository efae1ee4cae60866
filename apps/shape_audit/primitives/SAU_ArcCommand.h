#pragma once
#include "brannlib/survey/map/ABLEx_GsvTool.h"
#include "screens/PointLines.h"

namespace SAU {
// Offers radius and centre of an arc that was pressed in the map, for the line that has the focus.
void AddArcCommands(ABLEx::GsvTool& menu, const std::vector<ABL::DataManagementPointCtrlC*>& points,
                    const std::vector<GUI::ComboLineCtrlC*>& lengths);
}
