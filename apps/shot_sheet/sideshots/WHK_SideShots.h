#pragma once
#include "survey/WHK_BaseMeasurementController.h"

namespace WHK {
// Points beside the line. The last number or id is kept for the next start.
class SideShotMeasControllerC : public BaseMeasurementControllerC {
 public:
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnF6Pressed() override { Close(GUI::EC_KEY_CONT, true); }

 protected:
  SideShotMeasControllerC(ConfigModelC&, MeasModeT, unsigned keyFlags);
  double DefineScaleFactor() const override;
  double DefineReflectorHeight() const override;
};

// They carry whole numbers. Each shot in face I is a point.
class SideShotSeismicMeasControllerC : public SideShotMeasControllerC {
 public:
  explicit SideShotSeismicMeasControllerC(ConfigModelC&);
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override { return GetBaseModel().StoreMeasures({}); }

 private:
  void SetNumber(double);
  double m_dPointNumber = 1;
  GUI::ComboLineCtrlC* m_pPointId = nullptr;
  OBS::ObserverC m_onNumber{[this](int event, int) {
    if (event == GUI::CE_EditEnd) SetNumber(m_pPointId->GetValueInputCtrl()->GetValue());
  }};
};

// Anything else. They carry names, and are measured in both faces.
class SideShotNonSeismicMeasControllerC : public SideShotMeasControllerC {
 public:
  explicit SideShotNonSeismicMeasControllerC(ConfigModelC&);
  bool Store() override;

 protected:
  std::unique_ptr<GUI::BaseDialogC> CreateMeasDialog() override;
  bool StoreMeasurement() override { return GetBaseModel().StoreMeasures({}); }
  void AcceptFaces() override;
  void OnFacesStored() override;
  bool MayDropShots() override;
  void OnSurveyModelChanged() override;

 private:
  bool CheckName();
  void SetName(const StringC&);
  StringC m_strPointId;
  GUI::ComboLineCtrlC* m_pPointId = nullptr;
  std::array<GUI::ComboLineCtrlC*, 5> m_values = {};  // counts of both faces, easting, northing, height
  OBS::ObserverC m_onName{[this](int event, int) {
    if (event == GUI::CE_EditEnd) SetName(m_pPointId->GetStringInputCtrl()->GetString());
  }};
};
}
