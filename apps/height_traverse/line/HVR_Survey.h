#pragma once
#include "brannlib/pages/GUIEx_Menus.h"
#include "brannlib/survey/screen/ABLEx_MeasKeys.h"
#include "line/HVR_SurveyDialog.h"
#include "measure/TblMeasurement.h"

namespace HVR {
// Measures a levelling line, station after station: backsight, any number of intermediate sights, foresight. Closes
// with EC_KEY_CONT when an open station was removed, with EC_KEY_ESC when the line has ended or the user goes back.
class SurveyControllerC : public TBLEx::MeasuringT<GUI::ControllerC> {
 public:
  explicit SurveyControllerC(ModelC&);

  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  bool ConfirmClose(bool esc) override;
  void OnActiveDialogClosed(int id, int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;
  void OnF6Pressed() override;
  void OnSHF5Pressed() override;
  void OnSHF6Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool Store() override;  // takes a face of the sight that was current when its measurement began
  void OnTargetPointMeasFinished(int result) override;

 private:
  bool HasLeftBacksight() const;  // it is measured and current, but the telescope points elsewhere
  bool IsIntermediate() const { return m_model.GetSightType() == ST_Intermediate; }
  bool IsReady() const;  // nothing runs
  bool CanStore();       // asks what there is to ask
  void GoOn();           // after a stored sight and its code
  void BeginStation();
  void ProposeIdAfter(const StringC& id);  // the running one where none follows, as when it is as long as one can be
  void ShowSights();
  void MeasureIntermediateSights();
  void MeasureForesight();
  void AskAboutOpenStation(int proposed);
  bool MayDropSights();  // those that are measured and not stored

  ModelC& m_model;
  SurveyDialogC* m_dialog = nullptr;
  GUIEx::RadioButtonMenuDialog* m_lineEnd = nullptr;
  SightTypeT m_measured = ST_None;
  bool m_hasMotors = false, m_hasNewFace = false;
  StringC m_lastCode;
};
}
