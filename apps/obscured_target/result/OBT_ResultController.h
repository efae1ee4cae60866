#pragma once
#include "gui/TabbedController.h"
#include "screens/SurveyPages.h"
#include "survey/OBT_Measurement.h"

namespace OBT {
class HptResultPageDialogC;

// Shows the hidden point, takes its code and stores it. Closes with EC_KEY_QUIT after F1, with EC_KEY_CONT after F5.
class ResultControllerC : public HiddenPtMeasurementC, public GUI::TabbedControllerC {
 public:
  explicit ResultControllerC(OBTModelC*);
  ~ResultControllerC() override;

  void OnControllerActivated() override;
  void OnControllerClosed(int result) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnTabChange(int newPage, int oldPage) override;
  bool ConfirmClose(bool esc) override;
  void OnF1Pressed() override;                       // store, then end the app
  void OnF5Pressed() override;                       // store, then the next hidden point
  void OnSHF5Pressed() override;                     // running or individual point ids
  void UpdateDisplay(TBL::SurveyStateT) override {}  // nothing is measured here: the keys stay

 private:
  enum StoreResultT { Refused, Stored, Averaging };  // Averaging: an editor is open, the end comes when it closes
  StoreResultT StoreCodeAndPoint();
  bool StoreHiddenPoint(const RodC&);
  void StartPointAveraging();
  void FinishPoint();  // deletes the reflector points when the settings say so, and closes
  void ShowIdKey();

  OBTModelC& m_model;
  ABL::PointCodePageC m_code;
  HptResultPageDialogC* m_page = nullptr;
  int m_codeTab = -1;  // -1: there is no code page
  bool m_codeSeen = false;
  bool m_finish = false;
};
}
