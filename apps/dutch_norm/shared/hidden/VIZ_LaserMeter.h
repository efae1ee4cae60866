#pragma once
#include "config/VIZ_Config.h"
#include "measure/Business.h"

namespace VIZ {
// The laser meter of the controller. Its reading counts from the edge that the settings name, and is level where the
// inclination is known.
class LaserMeterC : public ABL::RangeletHelperC {
 public:
  explicit LaserMeterC(const ConfigModelC& config) : m_config(config) {}
  bool IsUsed() const { return m_config.UsesLaserMeter && IsPresent(); }
  double GetDistance(bool& isLevel);  // of the last measurement; NaN: there is none

 private:
  const ConfigModelC& m_config;
};
}
