#include "GVM_GpsStakeout.h"

namespace GVM {
void GpsStakeoutControllerC::UpdateDisplay(GBL::SurveyStateT state) {
  GpsStakeoutBaseC::UpdateDisplay(state);
  SetGridKeys();
}

void GpsStakeoutControllerC::SetGridKeys() {
  constexpr std::pair<int, TextTokenT> KEYS[] = {{GUI::FK2, K_GVM_NEXT_POINT},
                                                 {GUI::FK3, K_GVM_NEXT_LINE},
                                                 {GUI::FK4, K_GVM_PREVIOUS_POINT},
                                                 {GUI::FK5, K_GVM_PREVIOUS_LINE}};
  for (const auto& [key, text] : KEYS) {
    if (FollowsPosition())
      RemoveFunctionKey(key);
    else
      SetFunctionKey(key, Text(text), this);
  }
  RefreshFunctionKeys();
}

void GpsStakeoutControllerC::OnNearClicked() {
  if (SelectClosestGridPoint()) OnGridPointChanged();
}

void GpsStakeoutControllerC::Step(void (GridCalculatorC::*step)()) {
  (ModelManagerC::Instance()->GetModel()->GetGridCalculator()->*step)();
  OnGridPointChanged();
}
}
