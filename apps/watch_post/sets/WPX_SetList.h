#pragma once
#include "sets/WPX_PositionSetModel.h"
#include "sets/WPX_TablePage.h"

namespace WPX {
// The sets of the job, with how often they were measured. The one that was selected last is selected again. F1 of the
// controller takes a set, and so does its row.
class SetListPage : public TablePage {
 public:
  // They live as long as the page. from: another job, whose selection is not kept.
  explicit SetListPage(const PositionSetModel& kind, ODM::DbDatabaseC* from = nullptr);
  void OnDialogActivated() override;
  void OnDialogClosed(int result) override;
  void Reload();
  void SelectSet(const ODM::DbApplicationRefC&);
  bool IsEmpty() const { return m_records.empty(); }
  ODM::DbApplicationRefC GetSelectedSet() const;  // null: the list is empty

 private:
  const PositionSetModel& m_kind;
  ODM::DbDatabaseC* const m_from;
  std::vector<ODM::DbApplicationRefC> m_records;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) GetController()->OnF1Pressed();
  }};
};
}
