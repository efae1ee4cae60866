#pragma once
#include "columns/HYB_ColumnListIterator.h"
#include "gui/Controller.h"

namespace HYB {
// The columns with their places and spreads. F1 takes one, F2 measures one, F3 edits, F4 deletes it.
class DataManagementColumnController : public GUI::ControllerC {
 public:
  DataManagementColumnController(AppModel&, SourceT);
  ~DataManagementColumnController() override;
  ColumnPtrT GetColumn() const;  // null: none
  void Select(const Column&);

  void OnInitController() override;
  void OnControllerClosed(int result) override;
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;
  void OnF2Pressed() override;
  void OnF3Pressed() override;
  void OnF4Pressed() override;

 private:
  void LayOutKeys();
  void OnModel(int event, int);
  AppModel& m_model;
  ColumnListIterator m_rows;
  class DMColumnListDynControl* m_list;
  OBS::ObserverC m_onModel{this, &DataManagementColumnController::OnModel}, m_onList;
};
}
