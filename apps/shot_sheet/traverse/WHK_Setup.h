#pragma once
#include "traverse/WHK_ConfigMeasurementController.h"

namespace WHK {
// Sets the instrument up: station and backsight, then the backsight in both faces.
class SetupControllerC : public ConfigMeasurementControllerC {
 public:
  explicit SetupControllerC(ConfigModelC& config) : ConfigMeasurementControllerC(config) {}

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateBeginDialog() override;
  std::unique_ptr<GUI::ControllerC> CreateMeasController() override;
};
}
