#pragma once
#include "job/Media.h"
#include "measure/Sensor.h"
#include "measure/Sim.h"

namespace TPI {
bool HasCamera(CFA::CameraT);
using RayFnT = std::function<SIM::RayC(double hz, double v)>;  // the ray that far beside the axis
std::vector<uint32_t> Render(const RayFnT&, double field, int width, int height);
// What the camera sees, as a picture of the measuring job; linked to the point when there is one. Null: not stored.
ODM::DbImgImageRefC StorePicture(CFA::CameraT, const ODM::DbTechnicalPointRefC&);
}
