#pragma once
#include "commands/KNM_CommandLines.h"
#include "gui/Controller.h"

// Forms with a map for the typed commands. Each begins with the command of the line. Accepted, it gives the line its
// command and tells it: CE_COMMAND_DEFINED on the line's subject. The line outlives the form.
namespace KNM {
std::unique_ptr<GUI::ControllerC> CreateAzimuthForm(AzimuthCommandCtrlC&);
std::unique_ptr<GUI::ControllerC> CreateDistanceForm(DistanceCommandCtrlC&);
std::unique_ptr<GUI::ControllerC> CreateSlopeForm(SlopeCommandCtrlC&);
std::unique_ptr<GUI::ControllerC> CreateLineForm(LineCommandCtrlC&);
std::unique_ptr<GUI::ControllerC> CreateArcForm(ArcCommandCtrlC&);
std::unique_ptr<GUI::ControllerC> CreatePointRangeForm(PointRangeCommandCtrlC&);
}
