#pragma once
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "job/Database.h"
#include "model/VIZ_BaseSurveyModel.h"

namespace VIZ {
// The first page: the user chooses the job to measure in. It gets the codes of the table.
class BeginPanelControllerC : public GUI::ControllerC {
 public:
  BeginPanelControllerC(BaseSurveyModelC* common, std::function<void()> onChecked);
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;  // quality check
  void OnF5Pressed() override;  // the data of the chosen job

 private:
  void PutCodesIntoJob();
  Ptr<BaseSurveyModelC> m_common;
  ODM::DbDatabaseInfoC m_job;         // of the last survey
  std::function<void()> m_onChecked;  // points may have been edited in the quality check
};
}
