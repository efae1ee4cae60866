#pragma once
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "model/CDT_Model.h"

namespace CDT {
// What a sensor module offers: its survey of the pipeline.
class CDT_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual std::unique_ptr<GUI::ControllerC> CreateSurveyController(PipelineModelC&) = 0;
};

class CDT_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
};
}
