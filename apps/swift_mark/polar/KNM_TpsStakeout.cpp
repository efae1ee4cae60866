#include "KNM_TpsStakeout.h"

#include "app/HostNumbers.h"
#include "app/SystemState.h"

namespace KNM::TPS {
namespace {
using MeasT = SDI::TPSMeasDataC;
constexpr int RECORD_VERSION = 1;
}

TpsStakeoutControllerC::TpsStakeoutControllerC(TpsStakeoutModelC* model) : TpsStakeoutBaseC(model), m_tps(model) {
  AddActivateListener(static_cast<GUI::ActivateListenerI&>(*this));
}

ODM::DbApplicationRefC TpsStakeoutControllerC::MakeApplication() {
  return CreateApplication(L"SwiftMark", ODM::DbApplicationC::AK_TPS, ODM::DbApplicationC::AT_SwiftMark,
                           RECORD_VERSION);
}

// Whatever aims by itself: the target is found again by it.
void TpsStakeoutControllerC::Measure(bool isTracking) {
  TPI::MeasConfigC config = m_tps->GetMeasConfig();
  if (isTracking ? config.SetEdmModeTracking() : config.SetEDMMode(MeasT::EM_Standard)) {
    if (isTracking || m_tps->GetOwnConfig()->GetAutoLockForSingleMeasurement()) config.SetATRMode(MeasT::AM_Lock);
    using GuardT = TBLEx::MeasConfigGuardC;
    m_userSettings.Keep(GuardT::EdmMode | GuardT::Atr);
    m_tps->SetMeasConfig(config, false, true);
  }
  StartDist();
}

// The user's settings end the tracking in front.
void TpsStakeoutControllerC::OnDeactivated() {
  m_wasCovered = GetMeasState() == TBL::SS_Tracking;
  m_userSettings.Restore();
}
void TpsStakeoutControllerC::OnActivated() {  // also in the main menu, after a survey by satellites
  const bool isActive = ABL::SystemStateC::Instance()->Query(ABL::SystemStateC::MS_Tps);
  if (std::exchange(m_wasCovered, false) && isActive) Measure(true);
}

void TpsStakeoutControllerC::OnF1Pressed() {
  switch (GetMeasState()) {
    case TBL::SS_Tracking:
      ExecuteStore();
      break;
    case TBL::SS_Averaging:
      StopMeas();
      break;
    case TBL::SS_Ready:
      Measure(true);
      break;
  }
}
void TpsStakeoutControllerC::OnF2Pressed() {
  if (GetMeasState() == TBL::SS_Ready) return Measure(false);
  StopMeas();
  HandleBeepNearPoint();
}
// It leads to the point while the prism is followed; whoever has stopped there, or checks the peg, needs it no more.
void TpsStakeoutControllerC::HandleBeepNearPoint() {
  GetMeasState() == TBL::SS_Ready ? BeepNearPoint(false, 0) : TpsStakeoutBaseC::HandleBeepNearPoint();
}
void TpsStakeoutControllerC::HoldMeasurement() {
  m_wasTracking = GetMeasState() == TBL::SS_Tracking;
  if (!m_wasTracking) return;
  StopMeas();
  HandleBeepNearPoint();
}
void TpsStakeoutControllerC::ResumeMeasurement() {
  if (std::exchange(m_wasTracking, false)) Measure(true);
}

// A telescope that follows the prism stays with it.
void TpsStakeoutControllerC::AutoPositTelescope() {
  if (GetMeasState() == TBL::SS_Ready && !m_wasTracking && !IsFollowing()) TpsStakeoutBaseC::AutoPositTelescope();
}

void TpsStakeoutControllerC::OnSHF6Pressed() {
  m_userSettings.Restore();  // the check is no tracking
  QTN_ASSERT(Run(CTL_StakeBacksight,
                 [] { return ABL::ControllerFactoryContainerC::Instance()->Create(ABL::CTL_CHECK_BACKSIGHT); }));
}

void TpsStakeoutControllerC::SetMeasFunctionKeys(TBL::SurveyStateT state) {
  const bool isReady = state == TBL::SS_Ready;
  SetCommonKeys();
  SetFunctionKey(GUI::FK1, Text(isReady ? K_KNM_TRACK : state == TBL::SS_Tracking ? K_KNM_STORE : K_KNM_STOP), this);
  SetFunctionKey(GUI::FK2, Text(isReady ? K_KNM_DISTANCE : K_KNM_STOP), this);
  const bool canTurn = isReady && !IsFollowing();
  SetFunctionKey(GUI::FK3, canTurn ? Text(K_KNM_TURN) : StringC(), canTurn ? this : nullptr, canTurn);
  SetFunctionKey(GUI::SHFK3, canTurn ? Text(K_KNM_TURN_WITH_HEIGHT) : StringC(), canTurn ? this : nullptr, canTurn);
  OfferSettings(isReady);
  SetNeighbourKeys(state != TBL::SS_Averaging);
  if (isReady) {
    SetFunctionKey(GUI::FK6, Text(K_KNM_STORE), this);
    SetFunctionKey(GUI::SHFK6, Text(K_KNM_BACKSIGHT), this);
  } else {
    RemoveFunctionKey(GUI::FK6);
    RemoveFunctionKey(GUI::SHFK6);
  }
  SetFunctionKey(GUI::SHFK4, StringC(ABL::APP_STAKEOUT, 212), this);
  RemoveFunctionKey(GUI::SHFK5);  // the ids follow the settings
  RefreshFunctionKeys();
}
}
