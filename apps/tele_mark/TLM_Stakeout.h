#pragma once
#include "TLM_ComAdapter.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "stakeout/Controller.h"

namespace TLM {
// The stake-out of the host, on points that the other device sends. It is reached at the device "RS232-LINK".
class StakeoutControllerC : public STO::TPS::TpsStakeoutControllerC, private StakeoutCommandsI {
 public:
  StakeoutControllerC();
  ~StakeoutControllerC() override;
  StringC GetTitleText() const;  // tells whether the other device is there

  // ---- Calls of the framework

  void OnControllerActivated() override;
  bool ConfirmClose(bool esc) override;
  bool Store() override;
  void OnOperationDistEvent(int event, int op) override;
  void OnTargetPointMeasFinished(int result) override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnSHF5Pressed() override;

 protected:
  bool ArmResults() override;

 private:
  bool IsReady() const override;
  bool IsAtStation(const SDI::PositionC&) const override;
  void SetRemotePoint(const StringC& id, const SDI::PositionC&) override;
  bool PressKey(MessagesT) override;
  bool Stop(bool trackingAlone) override;
  void OnLinkStateChanged(int, int);

  ComAdapter m_link{*this};
  TBLEx::MeasErrorHandlerC m_errors;  // while the peer measures: it has its answer, nobody is there for a box
  OBS::SubjectC m_distanceEnded;
  OBS::ObserverC m_onEnded{[this](int, int) {
    if (m_facesForPeer == 0) m_errors.Deactivate();
  }};
  int m_facesForPeer = 0;  // that may still be measured for its point, also when it has gone meanwhile
  int m_userKey = 0;       // 1 or 3, with which the user measures; his point goes out as an event
  std::string m_toStore;
  std::string m_stored;  // the measurement that the last list of steps has stored
  OBS::ObserverC m_linkObserver{this, &StakeoutControllerC::OnLinkStateChanged};
};
}
