#pragma once
#include "VIZ_Api.h"
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "gui/Application.h"

namespace VIZ {
class BaseSurveyModelC;

// What a sensor module offers.
class VIZ_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  // Comes before the survey and closes with EC_KEY_CONT when the instrument is ready, with EC_GoOnWithGps when the user
  // has changed to the satellites. Base: null, nothing comes before.
  virtual std::unique_ptr<GUI::ControllerC> CreateSetupController(BaseSurveyModelC*);
  // For a hidden point it measures one auxiliary point with a survey model of its own, and closes with EC_KEY_CONT.
  virtual std::unique_ptr<GUI::ControllerC> CreateSurveyController(BaseSurveyModelC*, bool isForHiddenPoint) = 0;
};

constexpr int EC_GoOnWithGps = 1001;

class VIZ_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
  ControllerFactoryI* GetActiveFactory() const;  // of the instrument in use; null: there is no such module
};
}
