#include "lists/HVR_Table.h"

#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/ValueText.h"

namespace HVR {
TableC::TableC(GTK::RowDataListIteratorC& rows, const CellsT& titles) : m_rows(rows) {
  for (int col = 0; col < COLUMN_COUNT; ++col) AddCol(titles[size_t(col)], col);
  AddColSelection(0, 1, 2, 3);
  AddColSelection(0, 1, 4, 5);
  QTN_ASSERT(SetColSelection(0));
  AttachIterator(&rows);
}

bool TableC::FillRow(GUI::ListIteratorC*, GUI::ListRowC* row) {
  const auto* data = dynamic_cast<const RowC*>(m_rows.GetRowData());
  if (!data) return false;
  for (int col = 0; col < COLUMN_COUNT; ++col) row->SetItemText(col, data->cells[size_t(col)]);
  return true;
}

StringC FormatLength(double metres) {
  return std::isnan(metres) ? HostText(HOST_Dashes) : GUI::Value2String(metres, GUI::ComboLineCtrlC::IC_Distance);
}
}
