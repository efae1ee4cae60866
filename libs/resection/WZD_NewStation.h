#pragma once
#include "base/Std.h"
#include "gui/Controller.h"
#include "gui/StandardDialog.h"
#include "resection/WZD_ResectionResultsModel.h"

namespace WZD {
// The first page of a station from known points: its id, the instrument height, a code, and where the known points are.
// Keys for scale and atmosphere. Closes with 1 when all is entered: the instrument height is in force then.
class NewStationController : public GUI::GControllerC {
 public:
  explicit NewStationController(ResectionResultsModel&);
  void OnInitController() override;
  void OnControllerActivated() override;
  void OnReturned() override;
  void OnUserEvent(int event, int id) override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF4Pressed() override;
  void OnF5Pressed() override;

 protected:
  // Hooks, for the app's lines about the job with the known points. Their ids begin with 30.
  virtual void AddJobLines(GUI::StandardDialogC&) = 0;
  virtual bool TakeJob() = 0;                          // the page is confirmed. False: it stays, and the user knows why
  virtual bool MayUseStationId(const StringC&) const;  // the same. Base: asks when the job has a point of that id

 private:
  void ShowScreen(int id, int hostController);
  ResectionResultsModel& m_model;
  const Ptr<ABL::CommonSurveyModelC> m_codes{new ABL::CommonSurveyModelC};
  GUI::ComboLineCtrlC *m_stationId = nullptr, *m_instrumentHeight = nullptr, *m_code = nullptr;
};
}
