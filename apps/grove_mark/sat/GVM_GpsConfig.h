#pragma once
#include "config/GVM_Config.h"

namespace GVM {
class GpsGroveMarkConfigModelC : public GridConfigModelT<STO::GPS::StoGpsConfigModelC> {
 public:
  GpsGroveMarkConfigModelC() : GridConfigModelT(SENSOR_Gps, STO::OR_North) {}
};

using GpsConfigControllerC = GridConfigControllerT<STO::GPS::GpsConfigControllerC>;
}
