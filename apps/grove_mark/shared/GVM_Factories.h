#pragma once
#include "GVM_Api.h"
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "gui/Application.h"

namespace GVM {
// What a sensor module offers: its stake-out of trees.
class GVM_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual std::unique_ptr<GUI::ControllerC> CreateStakeoutController() = 0;
};

class GVM_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
};
}
