#pragma once
#include "traverse/WHK_ConfigMeasurementController.h"

namespace WHK {
// Measures the next station in both faces and shows where it lies.
class ForesightControllerC : public ConfigMeasurementControllerC {
 public:
  explicit ForesightControllerC(ConfigModelC& config) : ConfigMeasurementControllerC(config) {}
  void OnActiveDialogClosed(int id, int result) override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateBeginDialog() override;
  std::unique_ptr<GUI::ControllerC> CreateMeasController() override;
  void OnMeasured() override;
};
}
