#pragma once
#include "QRB_Model.h"
#include "map/MapCtrl.h"

namespace QRB {
std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap();           // of the measuring job
void DrawArray(GSV::GeospatialViewCtrlC&, const CoronaModelC&);  // lines from MIC1 to the microphones measured so far
}
