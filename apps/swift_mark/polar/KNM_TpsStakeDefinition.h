#pragma once
#include "definition/KNM_StakeDefinition.h"
#include "measure/TblMeasurement.h"

namespace KNM::TPS {
// With the reflector height, and the backsight on F6.
class TpsStakeDefinitionControllerC : public TBL::MeasuringT<StakeDefinitionControllerC> {
 public:
  TpsStakeDefinitionControllerC();
  void OnF6Pressed() override;
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  std::unique_ptr<GUI::ComboLineCtrlC> CreateHeightLine() override;
};
}
