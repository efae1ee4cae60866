#pragma once
#include "config/KNM_SensorConfig.h"

namespace KNM::TPS {
class TpsConfigModelC : public SensorConfigModelT<STO::TPS::TpsConfigModelC, SENSOR_Tps> {
 public:
  TpsConfigModelC();
  // A single distance locks on to the prism. On at start.
  bool GetAutoLockForSingleMeasurement() const { return m_autoLock; }
  void SetAutoLockForSingleMeasurement(bool lock) { m_autoLock = lock; }

 private:
  bool m_autoLock = true;
};
}
