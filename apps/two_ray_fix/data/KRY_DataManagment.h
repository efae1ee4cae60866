#pragma once
#include "data/KRY_TableDlg.h"
#include "gui/TabbedController.h"
#include "model/KRY_Model.h"

namespace KRY {
class DataManagmentTableDlgC : public TableDlgC {  // one row for each point with observations
 public:
  explicit DataManagmentTableDlgC(TwoRayFixModelC&);
  void RefreshControls() override;
  void OnF2Pressed() override;  // turns the telescope to the point
  void OnF3Pressed() override { GetController()->OnF3Pressed(); }
  void OnF4Pressed() override;

 private:
  void FillRow(int rowId);
  void OnSelection();  // the selected point is the model's current one

  TwoRayFixModelC& m_model;
  OBS::ObserverC m_selection;
};

class DataManagmentTabbedControllerC : public GUI::TabbedControllerC {  // list and map of the intersected points
 public:
  explicit DataManagmentTabbedControllerC(TwoRayFixModelC&);
  void OnReturned() override;
  void OnActiveControllerClosed(int id, int result) override;
  void OnF1Pressed() override;  // the current point may be the next one to observe
  void OnF3Pressed() override;

 private:
  TwoRayFixModelC& m_model;
  DataManagmentTableDlgC* m_table;
};
}
