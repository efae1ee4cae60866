#include "sets/WPX_TablePage.h"

#include "base/HostTexts.h"
#include "gui/ValueText.h"

namespace WPX {
TablePage::TablePage(const std::vector<StringC>& titles, const std::vector<std::vector<int>>& views, bool ticks)
    : m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  for (size_t i = 0; i < titles.size(); ++i) m_list->AddCol(titles[i], int(i));
  for (std::vector<int> view : views) {
    view.resize(5, -1);
    m_list->AddColSelection(view[0], view[1], view[2], view[3], view[4]);
  }
  m_list->SetCheckable(ticks);
}

void TablePage::SetRows(const std::vector<RowT>& rows) {
  const int selected = GetSelected();
  m_list->RemoveAllRows();
  for (int row = 0; row < int(rows.size()); ++row) {
    m_list->AddRow(row);
    for (int column = 0; column < int(rows[size_t(row)].size()); ++column)
      m_list->SetCellText(column, row, rows[size_t(row)][size_t(column)]);
  }
  if (!rows.empty()) Select(std::clamp(selected, 0, int(rows.size()) - 1));
  RefreshControls();
}

int TablePage::GetSelected() const { return m_list->GetRowCount() ? m_list->GetSelectedId() : -1; }
void TablePage::Select(int row) { m_list->SetSelectedId(row); }

StringC ToText(double value, int kind) {
  return std::isfinite(value) ? GUI::Value2String(value, kind) : HostText(HOST_Dashes);
}
}
