#pragma once
#include "app/AppConfig.h"

namespace RLK {
enum MethodT { METHOD_HeightDiff = 1, METHOD_Ratio = 2 };

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();
  MethodT Method = METHOD_Ratio;
  double PositionLimit = 1;           // metres: a measurement belongs to a point that is nearer
  double HeightDiffTolerance = 0.01;  // metres
  double RatioTolerance = 10;         // percent
};

class ConfigControllerC : public ABL::AppConfigControllerC {
 public:
  explicit ConfigControllerC(ConfigModelC*);
};
}
