#pragma once
#include "gtk/GTK_RowDataListIterator.h"
#include "gui/ListCtrls.h"

namespace HVR {
constexpr int COLUMN_COUNT = 6;
using CellsT = std::array<StringC, COLUMN_COUNT>;

struct RowC : GTK::RowDataC {
  CellsT cells;  // the first one names the row
};

// Shows rows that live elsewhere in two views: columns 1 to 4, and 1, 2, 5, 6.
class TableC : public GUI::ListDynCtrlC {
 public:
  TableC(GTK::RowDataListIteratorC& rows, const CellsT& titles);
  GUI::ListIteratorC* GetIterator() override { return &m_rows; }
  void InitIterator(GUI::ListIteratorC*) override {}  // it stands on the chosen row
  bool FillRow(GUI::ListIteratorC*, GUI::ListRowC*) override;

 private:
  GTK::RowDataListIteratorC& m_rows;
};

StringC FormatLength(double metres);  // dashes for none
}
