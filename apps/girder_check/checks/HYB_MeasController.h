#pragma once
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "checks/HYB_ResultsPage.h"
#include "checks/HYB_TaskCmd.h"
#include "job/KeptPoint.h"

namespace HYB {
// Measures points for a check and shows at once what each one gives. It is stored with the point.
class MeasController final : public TBLEx::TpsSurveyT<> {
 public:
  MeasController(const CheckT&, AppModel&);
  void OnControllerClosed(int result) override;
  void OnReturned() override;

 protected:
  void AddOwnPages(ABLEx::SurveyTabbedDialog&) override;
  std::unique_ptr<GSV::GeospatialViewCtrlC> CreateMap() override;
  void RefreshSurveyScreen() override;
  void UpdateCurrentPoint(const SDI::PositionC&, bool storing) override;
  bool CheckStore() override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  void TakePoint(const Point&);
  void TakeColumns();
  void Recalculate();
  void StoreInputs();
  void OnTap(int id, int kind);
  AppModel& m_model;
  GsvCanvas m_canvas;
  TaskCmd m_command;
  ResultsPage* m_page = nullptr;
  Point m_measured;
  ODM::KeptPointC m_tapped;  // the job's point that counts as measured
  bool m_isComputed = false;
  StringC m_enteredFor;  // the column with the height of its design
  OBS::ObserverC m_onTap{this, &MeasController::OnTap};
};
}
