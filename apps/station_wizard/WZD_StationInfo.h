#pragma once
#include "WZD_AppModel.h"
#include "app/Jobs.h"
#include "gui/Controller.h"

namespace WZD {
// The first page: name and height of the instrument, and the job with the known points.
class StationInfoController : public GUI::GControllerC {
 public:
  explicit StationInfoController(AppModel&);
  void OnInitController() override;
  void OnUserEvent(int event, int id) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 private:
  void ShowControlJob();
  bool TakeControlJob();  // false: the jobs cannot change now
  void ShowScreen(int id, int hostController);
  AppModel& m_model;
  const Ptr<ABL::CommonSurveyModelC> m_codes{new ABL::CommonSurveyModelC};
  GUI::ComboLineCtrlC *m_stationId = nullptr, *m_instrumentHeight = nullptr, *m_code = nullptr;
  ABL::JobComboBoxC* m_controlJob = nullptr;
};
}
