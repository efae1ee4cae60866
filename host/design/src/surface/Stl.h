#pragma once
#include "files/Dxf.h"

namespace QTN {
bool ReadStl(const std::filesystem::path&, DXF::FacesT&,
             const DXF::ReportT&);  // text or binary; false when damaged or cut off
}
