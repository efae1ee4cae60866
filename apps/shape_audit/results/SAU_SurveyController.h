#pragma once
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "results/SAU_ResultsView.h"

namespace SAU {
// Measures points against the reference: the deviation of the position is shown while the user aims, and stored with
// the point.
class SurveyController : public ABLEx::SurveyControllerC {
 public:
  SurveyController(AppModel&, std::function<void()> defineReference, int resultKind);
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;  // to the results
  void OnF5Pressed() override;

 protected:
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  void RefreshSurveyScreen() override;
  void TakeReference(const ODM::DbApplicationRefC&) override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  void ShowCodingPage();  // unless building objects are the codes
  void LetPointGo();      // that was tapped
  AppModel& m_model;
  std::function<void()> m_defineReference;
  ResultsViewC m_view;
  bool m_hasCodingPage;
  OBS::ObserverC m_settings{[this](int, int) { ShowCodingPage(); }};
  double m_deviation = GMP::NaN();    // of the stored position
  ODM::DbApplicationRefC m_emptyRun;  // its record, until a point belongs to it
};

class SurveyTpsController : public TBLEx::TpsSurveyT<SurveyController> {
 public:
  SurveyTpsController(AppModel& model, std::function<void()> defineReference)
      : TpsSurveyT(model, std::move(defineReference), 80) {}
};

class SurveyGpsController : public GBLEx::GpsSurveyT<SurveyController> {
 public:
  SurveyGpsController(AppModel& model, std::function<void()> defineReference)
      : GpsSurveyT(model, std::move(defineReference), 52) {}
};
}
