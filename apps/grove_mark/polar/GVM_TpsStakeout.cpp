#include "GVM_TpsStakeout.h"

namespace GVM {
TpsStakeoutControllerC::TpsStakeoutControllerC(STO::TPS::TpsStakeoutModelC* model) : TpsStakeoutBaseC(model) {
  m_onNewTarget.Attach(m_newTarget);
}

// The distance that brought the new tree is still being measured. While tracking, the telescope belongs to the prism.
void TpsStakeoutControllerC::OnNewTarget() {
  if (!FollowsPosition() && !IsMeasuringPoint()) FinishMeas();  // a first face that is held is the former tree's
  m_turns = true;
  m_newTarget.Post(0);
}
void TpsStakeoutControllerC::TurnToTree(int, int) {
  if (std::exchange(m_turns, false) && GetMeasState() != TBL::SS_Tracking) AutoPositTelescope();
}
bool TpsStakeoutControllerC::Store() {
  m_turns = false;
  return TpsStakeoutBaseC::Store();
}

void TpsStakeoutControllerC::UpdateDisplay(TBL::SurveyStateT state) {
  TpsStakeoutBaseC::UpdateDisplay(state);
  SetGridKeys();
}

void TpsStakeoutControllerC::AutoPositTelescope() {
  if (!IsInStore()) TpsStakeoutBaseC::AutoPositTelescope();  // the next tree is not chosen yet
}

void TpsStakeoutControllerC::SetGridKeys() {
  if (FollowsPosition())
    RemoveFunctionKey(GUI::FK5);
  else
    SetFunctionKey(GUI::FK5, Text(K_GVM_SELECTION), this);
  RefreshFunctionKeys();
}
}
