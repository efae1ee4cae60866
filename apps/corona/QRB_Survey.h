#pragma once
#include "QRB_Model.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"

namespace QRB {
// Measures MIC1, MIC2, MIC3 and MET with the receiver, one after the other. The back key goes back by one point.
class SurveyControllerC : public GBLEx::GpsSurveyT<> {
 public:
  explicit SurveyControllerC(CoronaModelC*);
  ~SurveyControllerC() override;
  bool Store() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void RefreshSurveyScreen() override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  void OnStored(ABL::MeasResultsC&) override;
  bool OnBack() override;

 private:
  void GoOn();

  Ptr<CoronaModelC> m_model;
  class SurveyDialogC* m_page = nullptr;
  CoronaModelC::VerdictT m_verdict{};
  bool m_isPointDone = false;  // the next one follows once the editor of the average is closed
};
}
