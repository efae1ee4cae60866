#pragma once
#include "brannlib/jobs/GUIEx_PointList.h"
#include "checks/HYB_TaskCmd.h"
#include "columns/HYB_ColumnLine.h"
#include "gui/TabbedController.h"
#include "screens/PointLines.h"

namespace HYB {
// Where the user chooses what a check works on: columns, or a line or plane of the design. He may do it on the map, and
// measure what is missing. F1 leads to the results, or to the points that are to be measured.
class SelectController : public GUI::TabbedControllerC {
 public:
  SelectController(const CheckT&, AppModel&);
  void OnActiveControllerClosed(int id, int result) override;
  void OnReturned() override;
  void OnF1Pressed() override;
  void OnF5Pressed() override;
  void OnSHF2Pressed() override;

 private:
  std::unique_ptr<GUI::StandardDialogC> MakePage();
  void LoadChoice();
  void StoreChoice();
  bool TakeChoice();  // into the model. False: the line has no length
  bool CheckColumns();
  void ShowLines();  // those for the columns, or that for the design
  void Preview();
  void OnLine(int event, int id);
  AppModel& m_model;
  GsvCanvas m_canvas;
  TaskCmd m_command;
  GUI::CheckBoxCtrlC* m_usesDesign = nullptr;
  ABL::DataManagementFeatureCtrlC* m_feature = nullptr;
  std::vector<DataManagementColumnComboLine*> m_columns;
  DataManagementColumnComboLine* m_toMeasure = nullptr;  // had the focus when the user went to measure
  GSV::GeospatialViewCtrlC* m_map;
  GUIEx::GsvDataManagementBinding m_binding;
  OBS::ObserverC m_onLine{this, &SelectController::OnLine};
};
}
