#pragma once
#include "WZD_AppModel.h"
#include "brannlib/survey/instrument/TBLEx_MeasConfigGuard.h"
#include "brannlib/survey/instrument/TBLEx_MeasErrorHandler.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "gui/TabbedController.h"
#include "resection/WZD_ResectionMapController.h"

namespace WZD {
// Measures prisms around the instrument, and finds out which known points they stand on. As it stands the user aims.
// Escape takes the last prism back. Closes with 1 when the resection is computed.
class SurveyControllerBase : public TBLEx::MeasuringT<GUI::TabbedControllerC> {
 public:
  enum ControllerIdT { CTL_MeasStart = 1, CTL_PrismSearch, CTL_PrismsScan, CTL_PositTelescope, CTL_ErrorHandler };

  SurveyControllerBase(AppModel&, TBLEx::OwnSightsC&);

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  bool ConfirmClose(bool esc) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF5Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool ExecuteAll() override;
  bool ExecuteStore() override;
  bool Store() override;
  bool ContinueMeas(int result, int done, int next) override;
  void OnTargetPointMeasFinished(int result) override;
  void OnImageStored(bool isStored) override;

  // Compares the prisms with the known points, and computes. False: the user knows why.
  bool CalculateResection();

 protected:
  // ---- Hooks of the automatic searches

  virtual void OnStart() {}                   // the screen was chosen, and is not in manual mode
  virtual void OnReflectorStored() {}         // a new prism is in the model; title, keys and map show it
  virtual void OnKnownReflector() {}          // it was measured before: nothing was stored, and the user has read it
  virtual void OnReflectorFailed(int error);  // TPI::MeasErrorT. Base: OnTilted, or nothing
  virtual void OnPositioned(bool) {}          // after PositTelescope and ChangeFace: has it got there?
  virtual void Resume() {}                    // the search goes on at the same prism: the instrument should work again
  virtual void RemoveLastReflector();         // the user takes it back

  // ---- What they need

  static bool IsTilted(int error);
  void AskToResume();  // the user knows why the search stands still: it goes on, or he does by hand
  // True: the connection is lost. The user has read it, and goes on or by hand.
  bool IsInterrupted();
  int TakeLastError() { return m_errors.TakeLastError(); }  // of the instrument
  // The instrument is not level: the user sees the level, or goes on without it or by hand. isTold: he knows already.
  void OnTilted(int error, bool isTold);
  bool Measure(bool unattended = false);       // in one or two faces, by the settings. False: not started
  void MeasureFound(bool unattended = false);  // the same with the settings of the search, also beneath another app
  void PositTelescope(double hz, double v);
  void ChangeFace();
  // For the rest of the run; the next one begins as the settings say.
  void SwitchToManualMode();
  bool IsManualMode() const { return m_isManual; }
  bool AskToContinue(int textToken) const;  // false: the user goes on by hand
  void ComputeAndClose();
  AppModel& GetAppModel() const { return m_model; }

 private:
  enum OutcomeT { OC_None, OC_Stored, OC_Known, OC_Pictured };
  bool IsFaceAllowed() const;
  bool HasTwoFaces() const;
  bool MeasureBothFaces(bool withDistance);
  void ShowState();  // title, keys, map
  AppModel& m_model;
  TBLEx::OwnSightsC& m_sights;
  TBLEx::MeasErrorHandlerC m_errors;
  ResectionMapController* m_map = nullptr;
  TBLEx::MeasConfigGuardC m_usersSearch;
  OutcomeT m_outcome = OC_None;
  bool m_isManual = true;
  OBS::SubjectC m_start;
  OBS::ObserverC m_onStart{[this](int, int) { OnStart(); }};
};
}
