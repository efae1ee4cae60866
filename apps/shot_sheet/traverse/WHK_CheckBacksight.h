#pragma once
#include "survey/WHK_BaseMeasurementController.h"

namespace WHK {
// Is the backsight still where the setup has seen it? Within the tolerance the orientation can be turned back onto it.
class CheckBacksightMeasControllerC : public BaseMeasurementControllerC {
 public:
  explicit CheckBacksightMeasControllerC(ConfigModelC&);
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override;
  double GetTargetDirection() const override { return GetBaseModel().GetConfigModel().setup.backsightAzimuth; }
  void OnSurveyModelChanged() override;

 private:
  double GetHzAngleError() const;  // NaN: no instrument
  GUI::ComboLineCtrlC* m_pHzAngleError = nullptr;
};
}
