#pragma once
#include "checks/HYB_ResultsPage.h"
#include "checks/HYB_TaskCmd.h"
#include "gui/TabbedController.h"

namespace HYB {
// The result of a check that compares columns. The user may change them here and on the map: it is always that of the
// columns which are shown. F3 stores it.
class ResultsController : public GUI::TabbedControllerC {
 public:
  ResultsController(const CheckT&, AppModel&);
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF3Pressed() override;
  void OnSHF2Pressed() override;

 private:
  void OnTap(int id, int kind);
  void Recalculate();
  AppModel& m_model;
  GsvCanvas m_canvas;
  TaskCmd m_command;
  ResultsPage* m_page;
  GSV::GeospatialViewCtrlC* m_map;
  OBS::ObserverC m_onTap{this, &ResultsController::OnTap};
};
}
