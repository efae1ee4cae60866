#pragma once
#include "app/AppConfig.h"
#include "base/Zeta.h"

namespace KRY {
struct ConfigDataC {  // metres and radians
  bool twoFaces = false;
  bool useToleranceAngle = true;  // compare the two faces
  double hzTolerance = 0.005 * ZETA::PI / 200;
  double vtTolerance = 0.005 * ZETA::PI / 200;
  bool useTolerances = true;  // of the standard deviations
  double positionTolerance = 0.02;
  double heightTolerance = 0.02;
  bool warningGlancing = false;
  double glancingAngle = 30 * ZETA::PI / 200;  // rays that meet below it are glancing
};

constexpr double MIN_ACCURACY = 0.0001, MAX_ACCURACY = 100, MAX_ANGLE = ZETA::PI / 2;

enum ConfigEventT { EV_TolerancesChanged = 3000 };

class ConfigModelC : public ABL::AppConfigModelC, public ConfigDataC {
 public:
  ConfigModelC();
  OBS::SubjectC& GetNotifier() { return m_notifier; }

 private:
  OBS::SubjectC m_notifier;
};
}
