#pragma once
#include "KNM_Store.h"
#include "gui/StandardDialog.h"
#include "job/KeptPoint.h"
#include "measure/TblMeasurement.h"
#include "screens/Marks.h"

namespace KNM {
class SetupDlgC : public GUI::StandardDialogC {
 public:
  explicit SetupDlgC(FastSetupModelC*);
  void RefreshControls() override;
  void UpdateData() override;
  bool Validate();  // false: something is missing, the user knows what
  void FollowSetup();
  void ShowMarks();  // that have other ids now
  void SetCtrlStates();
  void ForceAzimuth(double azimuth);

 private:
  void AddLines();
  void OnCtrlEvent(int event, int ctrlId);
  void ShowAzimuth();  // that of the job, else the telescope's
  void ShowDirection();
  void ShowStationCode();  // as the job has it, when the station is another one than before
  Ptr<FastSetupModelC> m_model;
  std::optional<double> m_azimuthBefore;  // while the line is edited: it doesn't follow the telescope
  double m_azimuthInJob = GMP::NaN();
  ODM::KeptPointC m_backsight;  // that has the entered id
  OBS::ObserverC m_ctrlEvents, m_directions;
};

// Measures once and sets the station. Also made by other apps, as ABL::CTL_QUICK_SETUP.
class SetupControllerC : public TBL::MeasuringT<GUI::ControllerC> {
 public:
  explicit SetupControllerC(GUI::ModelC*);  // null: a model of its own
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF1Pressed() override;
  void UpdateDisplay(TBL::SurveyStateT) override;
  void OnTargetPointMeasFinished(int result) override;
  bool ConfirmClose(bool esc) override;

 private:
  SetupDlgC* GetSetupDialog() const;
  Ptr<FastSetupModelC> m_model;
  ABL::FormerPoleC m_pole;
  OffS m_off;
  bool m_bStoreRequested = false;
};
}
