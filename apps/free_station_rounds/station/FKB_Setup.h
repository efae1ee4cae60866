#pragma once
#include "app/Jobs.h"
#include "resection/WZD_NewStation.h"
#include "run/FKB_SurveyModel.h"

namespace FKB {
// The first page. The known points are those of the measuring job, or of another one that the user chooses.
class SetupControllerC : public WZD::NewStationController {
 public:
  SetupControllerC(WZD::ResectionResultsModel&, SurveyModelC&);
  void OnInitController() override;
  void OnUserEvent(int event, int id) override;

 protected:
  void AddJobLines(GUI::StandardDialogC&) override;
  bool TakeJob() override;
  bool MayUseStationId(const StringC&) const override;  // only a new one

 private:
  SurveyModelC& m_run;
  GUI::CheckBoxCtrlC* m_isOtherJob = nullptr;
  GUI::ComboLineCtrlC* m_jobLine = nullptr;
  ABL::JobComboBoxC* m_job = nullptr;
};
}
