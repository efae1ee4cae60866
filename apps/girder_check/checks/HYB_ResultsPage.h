#pragma once
#include "app/SettingsPage.h"
#include "checks/HYB_Check.h"
#include "columns/HYB_ColumnLine.h"

namespace HYB {
// The results of a check as its table row lays them out. Where the user chooses columns or enters numbers, the page
// tells what has changed.
class ResultsPage : public ABL::SettingsPageC {
 public:
  enum ChangeT { CHANGE_Columns, CHANGE_Input };
  // choosesColumns: else their names are shown.
  ResultsPage(const CheckT&, AppModel&, bool choosesColumns, std::function<void(ChangeT)> changed);
  ColumnsT GetColumns() const;  // those that are chosen, in their order
  void SetColumns(const ColumnsT&);

 private:
  GUI::CtrlC* AddLine(const CheckT&, const CheckT::LineT&, bool choosesColumns);
  void OnLine(int event, int id);
  AppModel& m_model;
  std::vector<DataManagementColumnComboLine*> m_columns;
  std::function<void(ChangeT)> m_changed;
  OBS::ObserverC m_onLine{this, &ResultsPage::OnLine};
};
}
