#pragma once
#include "columns/HYB_ColumnListIterator.h"
#include "gui/ComboLine.h"

namespace HYB {
// A line that chooses a column. Its list is the table of columns, where they are also measured, edited and deleted.
class DataManagementColumnComboLine : public GUI::ComboLineCtrlC {
 public:
  DataManagementColumnComboLine(AppModel&, SourceT, int id, const StringC& caption);
  ColumnPtrT GetColumn() const;   // null: none is chosen, or the line does not count now
  bool SetColumn(const Column*);  // null: none. False: it is not offered, and nothing changes
  void SetRow(int);               // as far as there are rows

 private:
  class DataManagementColumnComboBox* m_box;
};

// The line with that caption on a page of the host; null: none.
GUI::ComboLineCtrlC* FindLine(const GUI::WidgetC& page, const StringC& caption);
}
