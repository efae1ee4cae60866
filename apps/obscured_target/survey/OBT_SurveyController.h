#pragma once
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "gui/TabbedController.h"
#include "screens/SurveyPages.h"
#include "survey/OBT_Measurement.h"

namespace OBT {
class HptSurveyPageDialogC;

// Measures the reflectors R1, R2 and R3 of the rod one after the other, with the auxiliary rod at two places.
class SurveyControllerC : public HiddenPtMeasurementC, public GUI::TabbedControllerC {
 public:
  SurveyControllerC(OBTModelC*, ReflectorHeightC&);
  ~SurveyControllerC() override;

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnShown() override;
  void OnControllerClosed(int result) override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool ConfirmClose(bool esc) override;  // ESC takes back one reflector; without any left it ends the survey
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF5Pressed() override;
  void OnSHF6Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool Store() override;
  void OnOperationDistEvent(int event, int operation) override;
  void OnTargetPointMeasFinished(int result) override;

 private:
  bool PrepareKey();  // the rod is entered, the reflector height is 0
  void FillCurrentPoint();
  void GoOnAfterStore();
  void AddReflector(RodC&);
  bool QualityCheck();  // false: the user measures the whole rod again
  void StartAgain();
  void OpenAuxiliaryRod();
  void TurnToThirdReflector();
  void UpdateTitleAndPrompt();
  void RefreshView();
  std::unique_ptr<ABL::DisplayMaskDialogC> CreateDisplayMaskPage();
  void OnConfigEvent(int event, int);
  void OnSystemEvent(int event, int);
  void OnQuickCode(int, int);
  void RenewMaskPage();

  OBTModelC& m_model;
  ReflectorHeightC& m_reflectorHeight;
  TBLEx::MeasKeysC m_keys;
  HptSurveyPageDialogC* m_page = nullptr;
  bool m_stored = false;  // by the measurement that is about to end
  TPI::InstrumentSetupC m_station;
  OBS::ObserverC m_configEvents, m_systemEvents, m_quickCodes;
};
}
