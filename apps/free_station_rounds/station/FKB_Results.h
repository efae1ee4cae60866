#pragma once
#include "resection/WZD_ResectionResultsController.h"
#include "run/FKB_SurveyModel.h"

namespace FKB {
// The results of the resection; accepting them sets the station.
class ResectionResultsControllerC : public WZD::ResectionResultsController {
 public:
  ResectionResultsControllerC(WZD::ResectionResultsModel&, SurveyModelC&);

 protected:
  void OnUsageChanged(WZD::ResectionTarget&) override;

 private:
  SurveyModelC& m_run;
  int m_fullTargets;  // when the user changed one last
};
}
