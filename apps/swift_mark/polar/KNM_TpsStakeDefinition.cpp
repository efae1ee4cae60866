#include "KNM_TpsStakeDefinition.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"

namespace KNM::TPS {
TpsStakeDefinitionControllerC::TpsStakeDefinitionControllerC() {
  SetSurveyModel(new TBL::SurveyModelC);
  AddGuardController(CTL_MeasStart, CreateMeasStartController(TBL::MSF_Null));
}
void TpsStakeDefinitionControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  MeasuringT::UpdateDisplay(state);
  SetKeys();
  SetFunctionKey(GUI::FK6, Text(K_KNM_BACKSIGHT), this);
  RefreshFunctionKeys();
}
std::unique_ptr<GUI::ComboLineCtrlC> TpsStakeDefinitionControllerC::CreateHeightLine() {
  return ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_REFLECTOR_HEIGHT, GetSurveyModel());
}
void TpsStakeDefinitionControllerC::OnF6Pressed() {
  QTN_ASSERT(Run(CTL_Backsight,
                 [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_CHECK_BACKSIGHT); }));
}
}
