#include "data/KRY_TableDlg.h"

#include "KRY_Texts.h"
#include "base/Archive.h"
#include "gui/ValueText.h"

namespace KRY {
namespace {
constexpr unsigned ARCHIVE_VERSION = 1;
}

TableDlgC::TableDlgC(unsigned archiveKey, const std::vector<ColumnC>& columns, const std::vector<ViewT>& views)
    : m_archiveKey(archiveKey), m_list(SetTable(std::make_unique<GUI::ListMultiColCtrlC>())) {
  for (const ColumnC& column : columns) QTN_ASSERT(m_list->AddCol(column.title, column.id));
  for (const ViewT& view : views) m_list->AddColSelection(columns.front().id, view[0], view[1], view[2]);
  m_onRow.Attach(m_list->GetSubject());
  CPI::ConfigSetArchiveC archive(KRY_APP_ID, m_archiveKey);
  unsigned long version = 0;
  uint16_t view = 0;
  if (archive.Open() && archive.GetVersionNumber(&version) && version == ARCHIVE_VERSION && archive.Read(view))
    m_list->SetColSelection(view);
}

void TableDlgC::OnDialogClosed(int result) {
  CPI::ConfigSetArchiveC archive(KRY_APP_ID, m_archiveKey);
  QTN_ASSERT(archive.SetVersionNumber(ARCHIVE_VERSION) && archive.Write(uint16_t(m_list->GetColSelection())) &&
             archive.Store());
  TableDialogC::OnDialogClosed(result);
}

void TableDlgC::Fill(const std::vector<int>& rowIds, int selected, const std::function<void(int rowId)>& fillRow) {
  m_list->RemoveAllRows();
  for (const int id : rowIds) {
    QTN_ASSERT(m_list->AddRow(id));
    fillRow(id);
  }
  const bool isThere = std::find(rowIds.begin(), rowIds.end(), selected) != rowIds.end();
  if (rowIds.empty()) return;
  QTN_ASSERT(m_list->SetSelectedId(isThere ? selected : selected < 0 ? rowIds.front() : rowIds.back()));
}

StringC ToText(double value, int kind) {
  return std::isfinite(value) ? GUI::Value2String(value, kind, true) : HostText(HOST_Dashes);
}
}
