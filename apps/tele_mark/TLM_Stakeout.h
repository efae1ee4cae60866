#pragma once
#include "TLM_ComAdapter.h"
#include "link/IO_PeerSight.h"
#include "stakeout/Controller.h"

namespace TLM {
// The stake-out of the host, on points that the other device sends. That one is at port 4 of the device's settings.
class StakeoutControllerC : public STO::TPS::TpsStakeoutControllerC, private StakeoutCommandsI {
 public:
  StakeoutControllerC();
  ~StakeoutControllerC() override;
  StringC GetTitleText() const;  // tells whether the other device is there

  // ---- Calls of the framework

  void AutoPositTelescope() override {}  // a store brings no other point; one that arrives does it itself
  void OnControllerActivated() override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;
  bool Store() override;
  bool CheckDifferences() override;
  void OnOperationDistEvent(int event, int op) override;
  void OnTargetPointMeasFinished(int result) override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnSHF5Pressed() override;

 protected:
  bool ArmResults() override;
  bool TakeNextPoint() override;

 private:
  bool IsReady() const override;
  bool IsAtStation(const SDI::PositionC&) const override;
  void SetRemotePoint(const StringC& id, const SDI::PositionC&) override;
  bool PressKey(MessagesT) override;
  bool Stop(bool trackingAlone) override;
  void Connect();
  void OnLinkStateChanged(int, int);

  ComAdapter m_link{*this};
  IO::PeerSightC m_sight{*this, m_link};
  std::optional<std::pair<StringC, SDI::PositionC>> m_next;  // arrived while the user measures the former point
  int m_userKey = 0;     // the last one of F1 and F3; a point that the user measures goes out as an event
  std::string m_stored;  // the measurement of the last store
  OBS::ObserverC m_linkObserver{this, &StakeoutControllerC::OnLinkStateChanged};
};
}
