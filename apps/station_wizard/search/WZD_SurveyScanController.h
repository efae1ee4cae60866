#pragma once
#include "measure/SubControllers.h"
#include "survey/WZD_SurveyControllerBase.h"

namespace WZD {
// The instrument scans the horizon for prisms; then the telescope visits them, one after the other to the right, and
// each is measured. F4 skips one.
class SurveyScanController : public SurveyControllerBase {
 public:
  using SurveyControllerBase::SurveyControllerBase;
  void OnActiveControllerClosed(int id, int result) override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnF4Pressed() override;

 protected:
  void OnStart() override;
  void OnReflectorStored() override { JumpToNextTarget(); }
  void OnKnownReflector() override { JumpToNextTarget(); }
  void OnReflectorFailed(int error) override;
  void OnPositioned(bool there) override;
  void Resume() override;

 private:
  void StartScan();
  void OnScanClosed();
  void VisitTarget();
  void JumpToNextTarget();
  void OnSearchClosed();
  void OnScanCompleted();
  bool MeasuresByItself() const { return GetAppModel().GetConfigModel()->UseSameReflectorDataForNextTarget; }
  double m_initialHz = 0;
  size_t m_target = 0;  // of the model's scanned prisms: the one that is visited
  TPI::PrismSearchConfigC m_searchBefore;
  int m_searchEvent = 0, m_searchError = 0;  // of the search at the prism
};
}
