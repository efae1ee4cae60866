#pragma once
#include "AZF_Model.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"

namespace AZF {
class AzimuthFixDlgC : public GUI::StandardDialogC {
 public:
  AzimuthFixDlgC();
};

// Measures the target and turns the station so that it lies in the azimuth of MI_ORI.
class AzimuthFixControllerC : public GUI::GControllerC, public TBL::MeasurementC {
 public:
  explicit AzimuthFixControllerC(AzimuthFixModelC*);
  ~AzimuthFixControllerC() override;

  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnTargetPointMeasFinished(int result) override;
  void UpdateDisplay(TBL::SurveyStateT) override {}  // one key measures, whatever the state

 private:
  void StartMeasurement();
  bool WriteOrientation();
  void OnStation(int, int);

  AzimuthFixModelC& m_model;
  SDI::PositionC m_station;  // the azimuth is one from here
  OBS::ObserverC m_onStation{this, &AzimuthFixControllerC::OnStation};
};
}
