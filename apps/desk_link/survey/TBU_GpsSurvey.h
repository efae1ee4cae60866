#pragma once
#include "TBU_Model.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "measure/Business.h"

namespace TBU {
// The same with the satellite receiver: positions stream until they are switched off, and points are occupied.
class GpsSurveyControllerC : public GBLEx::GpsSurveyT<> {
 public:
  explicit GpsSurveyControllerC(DeskLinkModelC*);
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  bool ConfirmClose(bool esc) override;
  void UpdateDisplay(GBL::SurveyStateT) override;
  void OnPositionUpdate(int event, int arg) override;
  void HandlePointAveraging() override;
  void OnF6Pressed() override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  void OnRequest(int event, int);
  void OnProject(int event, int system);
  void OnCommandDone(int, int command);
  void OnReceiver(int event, int arg);
  void Introduce();
  void StartOccupying();
  void EndOccupying();
  void TakeAntenna();
  class DriverGpsC& GetDriver() const;
  DeskLinkModelC& m_link;
  enum { I_None, I_Awaited, I_Done } m_introduction = I_None;  // of the receiver
  bool m_isStreaming = false;
  bool m_isAwaited = false;  // Tabuloplan has begun an occupation, and not ended it
  SDI::PositionC m_lastOccupied;
  std::shared_ptr<ABL::GpsPositionHelperI> m_receiver;
  OBS::ObserverC m_onRequest{this, &GpsSurveyControllerC::OnRequest},
      m_onProject{this, &GpsSurveyControllerC::OnProject}, m_onCommand{this, &GpsSurveyControllerC::OnCommandDone},
      m_onReceiver{this, &GpsSurveyControllerC::OnReceiver};
};
}
