#pragma once
#include "app/AppConfig.h"

namespace QRB {
struct ConfigModelC : ABL::AppConfigModelC {
  ConfigModelC();

  double Tolerance = 0.03;  // metres; the 3D quality of a microphone must be below it
};

struct ConfigControllerC : ABL::AppConfigControllerC {
  explicit ConfigControllerC(ConfigModelC*);
};
}
