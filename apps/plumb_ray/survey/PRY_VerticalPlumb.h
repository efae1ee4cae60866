#pragma once
#include "brannlib/run/GUIEx_MessageAutocloser.h"
#include "brannlib/run/GUIEx_SleepTimer.h"
#include "brannlib/survey/instrument/TBLEx_FacePair.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "brannlib/survey/screen/ABLEx_SurveyTabbedDialog.h"
#include "gui/TabbedController.h"
#include "measure/MeasError.h"
#include "model/PRY_SessionGuard.h"

namespace PRY {
class VerticalPlumbDialog;
class InfoDialog;

class MeasErrorHandler : public TBL::MeasErrorHandlerC {  // of a run: nobody could answer a message
 public:
  int HandleMeasError(int error, int source, int detail) override;
};

// Measures the prism and shows how far it is from the plumb line: by the user's keys, or unattended at an interval.
class VerticalPlumbController : public GUI::TabbedControllerC, public TBL::MeasurementC {
 public:
  enum StartT { ByHand, ResumeRun };  // a run that was cut off goes on without anybody at the instrument
  VerticalPlumbController(AppModel*, SessionGuard&, TBLEx::OwnSightsC&, StartT);
  ~VerticalPlumbController() override;

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnReturned() override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override { m_keys.PressF1(); }
  void OnF2Pressed() override { m_keys.PressF2(); }
  void OnF3Pressed() override { m_keys.PressF3(); }
  void OnF5Pressed() override;
  void OnSHF6Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ExecuteAll() override;
  bool ExecuteStore() override;
  bool Store() override;
  bool HandleFirstFaceMeas(bool turn) override;
  bool HandleSecondFaceMeas() override;
  bool CreateTwoFaceAverageResult(bool) override;
  void OnDistMeasMethodEvent(int event, int operation) override;
  void OnTargetPointMeasFinished(int result) override;

  void OnConfigChanged(const AppConfigModel::SettingsT& former);
  void FollowReference();  // its point may be another one now

 private:
  bool IsOfOtherPoint(const StringC& id) const;
  bool MayRunUnderId() const;  // false: it is the id of another point, and the user keeps that to itself
  void RefreshDialogs();
  void FollowHeight(int, int);  // of the reflector, corrected after the distance
  void StoreReferenceRecord();

  bool MeasuresTwoFaces() const;  // one after the other by itself; the continuous modes take each face by its own key
  bool IsToleranceAccepted() const;
  bool StoreInJob();
  bool TakeUnattended();  // into the log also when the job refuses it
  void ShowStoreInfo() const;

  void LogResult();
  void CheckFreeSpace();
  void TellOnce(bool isDone, bool& isTold, const StringC& fault);  // again after it was done in between
  void TellFault(const StringC&);

  bool IsAutoMeasuring() const { return m_timer.IsRunning(); }
  void StartAutoMeasure();
  void StopAutoMeasure();
  void EndAutoMeasure();
  void OnAutoMeasureTimer(int, int);
  void MeasureByItself();
  void TakeAutomaticSettings();
  bool MeasureAtLastPlace();

  void PositTelescopeToZenith();
  void PositTelescopeToReference();
  void PositTelescope(double hz, double v);

  Ptr<AppModel> m_model;
  SessionGuard& m_session;
  TBLEx::OwnSightsC& m_sights;  // of the app
  TBLEx::MeasKeysC m_keys;
  ABLEx::DisplayMaskPagesBuilder m_masks;
  VerticalPlumbDialog* m_dlgPlumb = nullptr;
  InfoDialog* m_dlgInfo = nullptr;
  TBLEx::FacePairC m_faces;
  TPI::MeasDataC m_firstFace;

  OBS::ObserverC m_positions{this, &VerticalPlumbController::FollowHeight};

  GUIEx::SleepTimer m_timer;
  OBS::ObserverC m_ticks{this, &VerticalPlumbController::OnAutoMeasureTimer};
  MeasErrorHandler m_errors;
  GUIEx::MessageAutocloser m_boxes;
  std::optional<TBLEx::MeasConfigGuardC> m_userSettings;  // while a run has its own
  SightT m_sight;                                         // of the last stored measurement
  int m_failures = 0;                                     // one after the other
  bool m_resume, m_jobFaultTold = false, m_logFaultTold = false, m_portFaultTold = false;
};
}
