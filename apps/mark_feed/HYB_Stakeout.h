#pragma once
#include "HYB_ComAdapter.h"
#include "brannlib/pages/GUIEx_InterfaceCfg.h"
#include "link/IO_PeerSight.h"
#include "stakeout/Controller.h"

namespace HYB {
// The stake-out of the host, driven from its keys and by the other device alike.
class StakeoutControllerC : public STO::TPS::TpsStakeoutControllerC, private StakeoutCommandsI {
 public:
  StakeoutControllerC();

  void OnPointSelected();  // another stake point is on the page
  bool IsConnected() const { return m_link.IsConnected(); }
  StringC GetTitleText() const;  // tells whether the other device is there

  // ---- Calls of the framework

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnOperationDistEvent(int event, int op) override;
  void OnMeasPosChanged(int event, int handle) override;
  void OnTargetPointMeasFinished(int result) override;
  bool Store() override;
  void SetMeasFunctionKeys(TBL::SurveyStateT) override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 protected:
  std::unique_ptr<GUI::ControllerC> MakeConfig() override;

 private:
  bool IsReady() const override;
  bool CmdStartDistance() override;
  bool CmdStopDistance() override { return m_sight.Stop(); }
  bool CmdStore() override;
  bool CmdNextPoint() override { return StepAlone(true); }
  bool CmdPrevPoint() override { return StepAlone(false); }
  bool CmdSearchReflector(int kind) override;
  bool StepPoint(bool forward);
  bool StepAlone(bool forward);

  void TakeStakeJob();
  void Connect();
  void OnLinkStateChanged(int event, int);
  void OnTurned(int, int);                      // by hand, after a distance
  void TellPlace(const SDI::PositionC& shown);  // the peer gets what the page shows
  void SendMeasurement(const SDI::PositionC& measured);
  void ShowSendFailure();

  Ptr<GUIEx::InterfaceCfgModel> m_interface;
  ComAdapter m_link{*this};
  IO::PeerSightC m_sight{*this, m_link};
  StringC m_toldId;            // of the stake point, as the other device knows it
  SDI::PositionC m_toldPlace;  // that was measured, likewise
  double m_failureShown = 0;   // when
  bool m_isFailureTold = false;
  OBS::ObserverC m_linkObserver{this, &StakeoutControllerC::OnLinkStateChanged},
      m_onTurned{this, &StakeoutControllerC::OnTurned};
};
}
