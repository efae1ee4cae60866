#pragma once
#include "app/AppConfig.h"

namespace KNM {
class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  bool m_bMeasOrientation = true;  // the setup takes a backsight and an azimuth
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
};
}
