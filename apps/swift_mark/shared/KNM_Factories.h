#pragma once
#include "KNM_Api.h"
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "gui/Controller.h"
#include "stakeout/Config.h"

namespace KNM {
// What a sensor module offers.
class KNM_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual Ptr<STO::ConfigModelC> CreateConfig() = 0;  // the settings of the sensor, also a ConfigModelC
  virtual std::unique_ptr<GUI::ControllerC> CreateConfigController(class ConfigModelC&) = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateStakeoutController() = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateStakeDefinitionController() = 0;
};

class KNM_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
};
}
