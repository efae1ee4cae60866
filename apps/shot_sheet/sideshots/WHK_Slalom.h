#pragma once
#include "survey/WHK_BaseMeasurementController.h"

namespace WHK {
// Points along a line that winds: each stands at a set distance from the one before.
class SlalomModelC : public BaseModelC {
 public:
  explicit SlalomModelC(ConfigModelC&);  // goes on with the number that was stored last

  double GetPointNumber() const { return m_dPointNumber; }
  void SetPointNumber(double);
  double GetPrevPointNumber() const { return m_dPrevPointNumber; }
  double GetDistPrevPoint() const { return m_dDistPrevPoint; }  // by the numbers, on the ground
  double GetDeltaDist() const { return m_dDeltaDist; }          // that minus the measured one. NaN: nothing to compare

  void ComputeDistances();
  void SetStored(const SDI::PositionC&);  // the next distance counts from there

 private:
  double m_dPointNumber = 1, m_dPrevPointNumber = GMP::NaN(), m_dDistPrevPoint = GMP::NaN(), m_dDeltaDist = GMP::NaN();
};

class SlalomMeasControllerC : public BaseMeasurementControllerC {
 public:
  explicit SlalomMeasControllerC(ConfigModelC&);
  bool Store() override;
  void OnF4Pressed() override { Step(1); }
  void OnF5Pressed() override;
  void OnSHF4Pressed() override { Step(0.5); }
  void OnSHF5Pressed() override { Step(-0.5); }
  void UpdateDisplay(TBL::SurveyStateT) override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override;
  double DefineScaleFactor() const override { return GetModel().GetConfigModel().parameters.scaleFactor; }
  double DefineReflectorHeight() const override { return GetModel().GetConfigModel().GetPoleHeight(); }
  void OnSurveyModelChanged() override;

 private:
  SlalomModelC& GetModel() const { return static_cast<SlalomModelC&>(GetBaseModel()); }
  void Step(double);
  class SlalomAutoDialogC* m_page = nullptr;
};
}
