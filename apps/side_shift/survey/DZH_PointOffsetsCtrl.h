#pragma once
#include "brannlib/survey/screen/ABLEx_CodeRequest.h"
#include "brannlib/survey/screen/ABLEx_SurveyController.h"
#include "survey/DZH_PointOffModel.h"

namespace DZH {
class PointOffsetsTabbedDialogC
    : public ABLEx::SurveyTabbedDialog {  // with a key of the user's choice for the offset menu
 public:
  explicit PointOffsetsTabbedDialogC(PointOffModelC&);
  bool OnKeyPress(GUI::Key) override;

 private:
  PointOffModelC& m_model;
};

// The survey screen. An offset serves one point; while tracking it stays until it is switched off.
class PointOffsetsCtrlC : public TBLEx::TpsSurveyT<> {
 public:
  explicit PointOffsetsCtrlC(ConfigModelC*);

  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  bool OnBack() override;  // ESC first switches the offset off
  void OnF1Pressed() override;
  void OnF2Pressed() override;  // a distance without offset
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

  void UpdateDisplay(TBL::SurveyStateT) override;
  bool Store() override;  // true also while it waits for a code
  void OnTargetPointMeasFinished(int result) override;

 protected:
  std::unique_ptr<ABLEx::SurveyTabbedDialog> CreateSurveyDialog() override;
  bool OnStorePrepared(ABL::MeasResultsC&) override;
  bool StoreMeasuredPoint(const ODM::DbTechnicalPointRefC&, const ODM::DbApplicationRefC&) override;
  void OnStored(ABL::MeasResultsC&) override;

 private:
  PointOffModelC& GetModel() const { return *m_model; }
  void OpenOffsetSelectionMenu();
  void StartOffsetMeasurement();
  void StartConstruction(bool takeLatestPoints);
  bool TakePointsFromMap();
  void ReturnToConstruction();
  void OnCodeAnswered(ABLEx::CodeRequestC::WhenT);
  bool AskForCodeOfLastPoint();  // false: nothing to ask
  void MoveCodeToLastPoint();
  void TakeConfig();
  void CorrectOffsets();  // to those that the settings have now for the reflector of the distance
  void SwitchOffsetOff();
  void CorrectDistance();  // the one on the screen gets the offsets that are in force

  Ptr<PointOffModelC> m_model;
  ABLEx::CodeRequestC m_codes;
  struct WaitingS {
    TPI::MeasDataC data;
    TPI::InstrumentSetupC station;
  };
  std::optional<WaitingS> m_waiting;  // measured before the code was asked for
  bool m_storeFromDialog = false;     // a quick code has brought the code along
  ODM::DbTechnicalPointRefC m_lastPoint;
  ODM::DbCodeDescriptorRefC m_nextCode;  // kept while the code menu gives the last point its own
  OBS::ObserverC m_offsetMenu, m_dialogNotice, m_configEvents, m_distances;
};
}
