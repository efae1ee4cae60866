#pragma once
#include "TBU_Model.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"

namespace TBU {
constexpr int EC_OtherInstrument = 201;  // a survey screen closes: Tabuloplan wants the other one

// Surveys as Tabuloplan asks for it: one request after the other, each with its answer.
class TpsSurveyCtrlC : public TBLEx::TpsSurveyT<> {
 public:
  explicit TpsSurveyCtrlC(DeskLinkModelC*);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnF4Pressed() override;    // a picture
  void OnF5Pressed() override;    // a scan
  void OnF6Pressed() override;    // Tabuloplan
  void OnSHF3Pressed() override;  // tracking on and off, as Tabuloplan does it
  void OnSHF4Pressed() override;
  void OnOperationDistEvent(int event, int op) override;
  void OnTargetPointMeasFinished(int result) override;
  void OnImageStored(bool) override;
  bool OnReflectorChanged(int id, int type) override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  bool CheckStore() override;  // only from a station of this job

 private:
  void OnRequest(int event, int system);
  void OnProject(int event, int system);
  void OnCommandDone(int, int command);
  void StoreSight();  // that Tabuloplan has measured last
  void ForgetRequests();
  bool IsDistanceRequested() const;
  void StartNext();
  bool Start(int event);  // false: it is done already, and answered
  void Done();
  void MeasureAngles(int event);
  void StopFormer();
  bool StartDistance(int mode);
  bool ChangeFace(int event);
  bool TurnTelescope();
  bool RunCommand(int command);
  bool Search(int command);
  void TellSearch(int event);
  void ShowHostScreen(int controller);
  class DriverTpsC& GetDriver() const;

  DeskLinkModelC& m_link;
  std::deque<int> m_requests;
  int m_current = 0;  // that is being done; 0: none
  int m_command = 0;  // of the host, that does it
  int m_stopped = 0;  // measurements whose end is still to be told
  bool m_isScanning = false;
  bool m_hasError = false;  // of the instrument, since the last search began
  TBLEx::MeasErrorHandlerC m_errors{this};
  OBS::ObserverC m_onRequest{this, &TpsSurveyCtrlC::OnRequest}, m_onProject{this, &TpsSurveyCtrlC::OnProject},
      m_onCommand{this, &TpsSurveyCtrlC::OnCommandDone}, m_onError;
};
}
