#include "gui/TableDialog.h"

namespace GUI {
TableDialogC::~TableDialogC() { DestroyOwned(); }

void TableDialogC::TakeTable(std::unique_ptr<ListCtrlBaseC> table) {
  if (m_table) Destroy(std::exchange(m_table, nullptr));
  ListCtrlBaseC* placed = table.get();
  if (placed && Place(Own(std::move(table)))) m_table = placed;
}

ListCtrlBaseC* TableDialogC::GetTable() const { return m_table; }

void TableDialogC::RefreshControls() {
  BaseDialogC::RefreshControls();
  DrawRows();
}

void TableDialogC::OnShow() {
  BaseDialogC::OnShow();
  DrawRows();
}

void TableDialogC::DrawRows() {
  if (auto* rows = dynamic_cast<ListDynCtrlC*>(m_table)) rows->Refresh(false);
}
}
