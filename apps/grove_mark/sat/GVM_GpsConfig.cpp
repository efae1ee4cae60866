#include "GVM_GpsConfig.h"

namespace GVM {
GpsConfigControllerC::GpsConfigControllerC(STO::GPS::StoGpsConfigModelC* config)
    : ConfigControllerC(config, SENSOR_Gps) {
  if (!config->IsConfigLoaded()) LoadConfigData();
}

void GpsConfigControllerC::UpdateModel(unsigned key, CPI::ArchiveC* archive) {
  ConfigControllerC::UpdateModel(key, archive);
  if (!archive) GetConfig().SetOrientation(STO::OR_North);
}

OrientationsT GpsConfigControllerC::GetOrientations() const {
  using namespace STO;
  return {{OR_App, Text(V_GVM_ORI_REFLINE)}, {OR_LastPoint, StakeText(36)}, {OR_PointStake, StakeText(37)},
          {OR_PointStore, StakeText(83)},    {OR_LineStake, StakeText(38)}, {OR_LineStore, StakeText(84)},
          {OR_North, StakeText(34)},         {OR_Sun, StakeText(35)},       {OR_Arrow, StakeText(39)}};
}
}
