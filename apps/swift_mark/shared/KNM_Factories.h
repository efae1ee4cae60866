#pragma once
#include "KNM_Api.h"
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "gui/Application.h"

namespace KNM {
// What a sensor module offers.
class KNM_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  // Its model is the configuration of the sensor, a ConfigModelC.
  virtual std::unique_ptr<GUI::ControllerC> CreateConfigController(GUI::ApplicationC*) = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateStakeoutController(GUI::ApplicationC*) = 0;
  virtual std::unique_ptr<GUI::ControllerC> CreateStakeDefinitionController(GUI::ApplicationC*) = 0;
};

class KNM_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
};
}
