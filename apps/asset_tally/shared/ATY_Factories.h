#pragma once
#include "ATY_Texts.h"
#include "brannlib/run/UTLEx_SensorFactories.h"
#include "inventory/model/ATY_Model.h"

// Seen by the sensor modules.
#define ATY_API __attribute__((visibility("default")))

namespace ATY {
inline constexpr const wchar_t* RECORD_NAME = L"Inventory";

// What a sensor module offers: its survey of items.
class ATY_API ControllerFactoryI {
 public:
  virtual ~ControllerFactoryI();
  virtual std::unique_ptr<GUI::ControllerC> CreateSurveyController(InventoryModelC&) = 0;
};

class ATY_API ControllerFactoryContainerC : public UTLEx::SensorFactoriesT<ControllerFactoryI> {
 public:
  static ControllerFactoryContainerC* Instance();
};
}
