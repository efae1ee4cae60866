#pragma once
#include "design/Ifc.h"

namespace IFC {
// The building models of a job. Those that can't be read are logged and left out. Null when none can be read. `report`
// is told how much is done, up to 1; false stops the work.
std::unique_ptr<ABL::IfcEngineI> MakeEngine(const std::vector<std::filesystem::path>&,
                                            const std::function<bool(double part)>& report = {});
}
