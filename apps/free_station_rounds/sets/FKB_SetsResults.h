#pragma once
#include "gui/ListCtrls.h"
#include "gui/TabbedController.h"
#include "resection/WZD_ResectionMapController.h"
#include "run/FKB_SurveyModel.h"

namespace FKB {
// When a Helmert transformation begins, which has no use for targets with a direction or a distance alone. Tells it.
void LeavePartsOut(SurveyModelC&);

// All targets with their statistics, and on a map. Closes with 1 when the station can be computed; Escape measures all
// anew.
class SetsResultsControllerC : public GUI::TabbedControllerC {
 public:
  // addSets: the user wants further ones, and can have them
  SetsResultsControllerC(SurveyModelC&, WZD::ResectionResultsModel&, std::function<void()> addSets);
  void OnInitController() override;
  void OnShown() override;
  bool ConfirmClose(bool esc) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;  // edits the target that is chosen in the list or on the map

 private:
  void Refresh();
  void OnConfig(int event, int);
  void OnRowChosen(int, int);
  void OnTapped(int, int);
  SurveyModelC& m_run;
  WZD::ResectionResultsModel& m_results;
  std::function<void()> m_addSets;
  bool m_hasNewChecks = false;
  class TargetsPageC* m_page = nullptr;
  WZD::ResectionMapController* m_map = nullptr;
  OBS::ObserverC m_onConfig{this, &SetsResultsControllerC::OnConfig},
      m_onRow{this, &SetsResultsControllerC::OnRowChosen}, m_onTapped{this, &SetsResultsControllerC::OnTapped};
};
}
