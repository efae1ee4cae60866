#pragma once
#include "MMR_Model.h"
#include "gui/StandardDialog.h"
#include "measure/TblMeasurement.h"

namespace MMR {
class SetupDlgC : public GUI::StandardDialogC {  // station, instrument height and the known direction of the target
 public:
  explicit SetupDlgC(MmrModelC*);
  void OnInitDialog() override;
  void RefreshControls() override;
  void UpdateData() override;
  bool Validate();  // takes the values over; false: something is missing, the user was told
  void ShowNewStation();
  void ShowAzimuth();  // for where the station lies now

 private:
  bool IsMagnetic() const { return m_model.setupType == SETUP_MagneticNorth; }
  void OnCtrlChanged(int event, int ctrlId);
  void ProposeHeight();  // known only where the instrument stands already

  MmrModelC& m_model;
  bool m_isHeightEntered = false;
  double m_proposedHeight = 0;
  OBS::ObserverC m_ctrlEvents;
};

// Measures the target and sets the station.
class SetupControllerC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  explicit SetupControllerC(MmrModelC*);
  void OnReturned() override;
  void OnF1Pressed() override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnTargetPointMeasFinished(int result) override;

 private:
  bool SetStation();
  void FindStation();  // where the instrument stands now
  MmrModelC& m_model;
  TPI::InstrumentSetupC m_setup;  // as the page proposes it
  ODM::DbTechnicalPointRefC m_proposed;
};
}
