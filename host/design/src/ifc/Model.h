#pragma once
#include "design/Ifc.h"

namespace IFC {
// The building models of a job. Those that can't be read are logged and left out.
std::unique_ptr<ABL::IfcEngineI> MakeEngine(const std::vector<std::filesystem::path>&);  // null when none can be read
}
