#pragma once
#include "app/Points.h"
#include "gui/TableDialog.h"

namespace WPX {
// A table of texts. Rows are numbered from 0, as they were given.
class TablePage : public GUI::TableDialogC {
 public:
  using RowT = std::vector<StringC>;  // a text for each column

  // views: which columns show together, by their numbers; at most five each.
  TablePage(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views, bool ticks = false);
  void SetRows(const std::vector<RowT>&);  // the selection stays at its number, the ticks go
  int GetSelected() const;                 // -1: the table is empty
  void Select(int row);
  bool IsTicked(int row) const { return m_list->IsRowChecked(row); }
  void Tick(int row, bool on) { m_list->SetRowChecked(row, on); }
  GUI::ListMultiColCtrlC& GetList() { return *m_list; }

 private:
  GUI::ListMultiColCtrlC* m_list;
};

// A table of many rows, of which only those on the screen are made. Typing goes through the names of all.
class LongTablePage : public GUI::TableDialogC {
 public:
  struct RowsS {
    std::function<StringC(int row)> GetName;           // the first column
    std::function<TablePage::RowT(int row)> GetCells;  // the others
  };

  LongTablePage(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views, RowsS);
  void SetRowIcons(std::function<StringC(int row)> getUrl);
  void SetCheckable() { GetTable()->SetCheckable(true); }
  bool IsTicked(int row) const;
  void Tick(int row, bool on);
  void SetRowCount(int);    // the first one is selected, the ticks go
  int GetSelected() const;  // -1: the table is empty
  void Select(int row);
  GUI::ListCtrlBaseC& GetList() { return *GetTable(); }
  void KeepView(unsigned archive);  // the choice of columns comes back the next time
  void OnDialogClosed(int result) override;

 private:
  unsigned m_viewArchive = 0;
  class ListC;
  ListC* m_list;
};

// A triangle in front of what needs attention; empty without a warning.
StringC GetWarningIcon(bool isWarning);

// Metres or radians as the user reads them; dashes for no value. kind: GUI::ComboLineCtrlC::InputControlT
StringC ToText(double value, int kind);
}
