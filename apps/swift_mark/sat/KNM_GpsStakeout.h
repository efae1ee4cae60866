#pragma once
#include "config/KNM_SensorConfig.h"
#include "stakeout/KNM_SensorStakeout.h"

namespace KNM::GPS {
using GpsConfigModelC = SensorConfigModelT<STO::GPS::StoGpsConfigModelC, SENSOR_Gps>;
using GpsStakeoutModelC = SensorStakeoutModelT<STO::GPS::StoGpsStakeoutModelC, GpsConfigModelC>;
using GpsStakeoutBaseC = SensorStakeoutT<STO::GPS::GpsStakeoutControllerC, STO::GPS::GpsStakeoutDialogC,
                                         STO::GPS::GpsStakePageDialogC, GpsStakeoutModelC>;

// F1 begins to measure, ends it, and stores.
class GpsStakeoutControllerC : public GpsStakeoutBaseC {
 public:
  explicit GpsStakeoutControllerC(GpsStakeoutModelC* model) : GpsStakeoutBaseC(model) {}
  void SetMeasFunctionKeys(GBL::SurveyStateT) override;
  void OnF4Pressed() override { SelectNeighbourPoint(true); }

 protected:
  void HandleBeepNearPoint() override;
  ODM::DbApplicationRefC MakeApplication() override;
};
}
