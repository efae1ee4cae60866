#include "KNM_GpsStakeDefinition.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"

namespace KNM::GPS {
GpsStakeDefinitionControllerC::GpsStakeDefinitionControllerC() {
  SetSurveyModel(new GBL::SurveyModelC);
  AddGuardController(CTL_MeasStart, CreateMeasStartController(GBL::MSF_Null));
}
void GpsStakeDefinitionControllerC::OnControllerActivated() {
  StakeDefinitionControllerC::OnControllerActivated();
  ActivateMeasurement();
}
void GpsStakeDefinitionControllerC::OnControllerClosed(int result) {
  DeactivateMeasurement(result);
  StakeDefinitionControllerC::OnControllerClosed(result);
}
void GpsStakeDefinitionControllerC::UpdateDisplay(GBL::SurveyStateT state) {
  MeasurementC::UpdateDisplay(state);
  SetKeys();
  RefreshFunctionKeys();
}
std::unique_ptr<GUI::ComboLineCtrlC> GpsStakeDefinitionControllerC::CreateHeightLine() {
  return ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_ANTENNA_HEIGHT, GetSurveyModel());
}
}
