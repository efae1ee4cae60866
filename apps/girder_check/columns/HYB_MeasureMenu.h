#pragma once
#include "gui/Controller.h"
#include "model/HYB_AppModel.h"

namespace HYB {
// What to measure: a new column by its flanges or corners, points, or a column again.
class MeasureMenuController : public GUI::ControllerC {
 public:
  // closes: with the first measurement, with its result.
  MeasureMenuController(AppModel&, bool closes);
  const ColumnPtrT& GetLastMeasured() const { return m_last; }  // null: nothing was stored
  void OnControllerActivated() override;
  void OnActiveControllerClosed(int id, int result) override;

 private:
  void LayOutEntries();
  void OnMenu(int event, int entry);
  void Measure(const Column&, bool goesOn = false);
  void MeasurePoints();
  AppModel& m_model;
  const bool m_closes;
  class DataManagementColumnComboLine* m_column;
  ColumnPtrT m_last;
  OBS::ObserverC m_onMenu{this, &MeasureMenuController::OnMenu};
};
}
