#pragma once
#include "gui/TableDialog.h"

namespace KRY {
// A list that opens with the columns that the user looked at last. Its rows open with F3.
class TableDlgC : public GUI::TableDialogC {
 public:
  void OnDialogClosed(int result) override;

 protected:
  struct ColumnC {
    int id;
    StringC title;
  };
  using ViewT = std::array<int, 3>;  // columns beside the first one; -1: none
  TableDlgC(unsigned archiveKey, const std::vector<ColumnC>&, const std::vector<ViewT>&);

  GUI::ListMultiColCtrlC& GetList() { return *m_list; }
  // Selects that row, when it is gone the last one, and without a choice (-1) the first.
  void Fill(const std::vector<int>& rowIds, int selected, const std::function<void(int rowId)>& fillRow);
  void SetCell(int column, int rowId, const StringC& text) { QTN_ASSERT(m_list->SetCellText(column, rowId, text)); }

 private:
  const unsigned m_archiveKey;
  GUI::ListMultiColCtrlC* m_list;
  OBS::ObserverC m_onRow{[this](int event, int) {
    if (event == GUI::CE_RowConfirmed) OnF3Pressed();
  }};
};

StringC ToText(double value, int kind);  // with the user's unit; a mark for no value
}
