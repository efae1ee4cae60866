#pragma once
#include "stakeout/WHK_LayoutModel.h"
#include "survey/WHK_BaseMeasurementController.h"

namespace WHK {
// The way to one stake, and its measurement.
class LayoutMeasControllerC : public BaseMeasurementControllerC {
 public:
  explicit LayoutMeasControllerC(LayoutModelC&);
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override;
  double DefineScaleFactor() const override;
  double DefineReflectorHeight() const override;
  double GetTargetDirection() const override { return m_layout.GetLayoutData().layoutHz; }
  void OnSurveyModelChanged() override;

 private:
  LayoutModelC& m_layout;
  class LayoutPageDialogC* m_page = nullptr;
};
}
