#include "GVM_TpsStakeout.h"

namespace GVM {
void TpsStakeoutControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  TpsStakeoutBaseC::UpdateDisplay(state);
  SetGridKeys();
}

void TpsStakeoutControllerC::AimAtStakePoint() {
  if (!IsInStore()) TpsStakeoutBaseC::AimAtStakePoint();  // the next tree is not chosen yet
}

void TpsStakeoutControllerC::SetGridKeys() {
  if (FollowsPosition())
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, Text(K_GVM_SELECTION), this);
  RefreshFunctionKeys();
}
}
