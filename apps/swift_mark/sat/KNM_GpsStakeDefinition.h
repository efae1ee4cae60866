#pragma once
#include "definition/KNM_StakeDefinition.h"
#include "measure/GblMeasurement.h"

namespace KNM::GPS {
// With the antenna height. The receiver is on for it, and nothing is measured here.
class GpsStakeDefinitionControllerC : public StakeDefinitionControllerC, public GBL::MeasurementC {
 public:
  GpsStakeDefinitionControllerC();
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void UpdateDisplay(GBL::SurveyStateT) override;

 protected:
  std::unique_ptr<GUI::ComboLineCtrlC> CreateHeightLine() override;
};
}
