#include "ListPage.h"

#include "base/HostTexts.h"
#include "gui/ListCtrls.h"
#include "gui/TableDialog.h"

namespace GUI {
namespace {
class RowsC : public ListDynCtrlC {
 public:
  explicit RowsC(ComboBoxDynCtrlC& box) : m_box(box) { AddCol(StringC(), 0); }
  bool FillRow(ListIteratorC* rows, ListRowC* row) override { return row->SetItemText(0, rows->GetElementStr()); }
  ListIteratorC* GetIterator() override { return m_box.GetListIterator(); }
  void InitIterator(ListIteratorC*) override {}

 private:
  ComboBoxDynCtrlC& m_box;
};

class RowsDialogC : public TableDialogC {
 public:
  explicit RowsDialogC(ComboBoxDynCtrlC& box)
      : m_confirmed([this](int event, int) { event == CE_RowConfirmed ? OnF1Pressed() : void(); }) {
    m_confirmed.Attach(SetTable(std::make_unique<RowsC>(box))->GetSubject());
    SetFunctionKey(FK1, HostText(HOST_Ok), this);
  }

 private:
  OBS::ObserverC m_confirmed;
};
}

BaseDialogC* ListPageC::ActivateSelection() {
  ListIteratorC* rows = m_box.GetListIterator();
  m_none = rows->IsNoneSelected();
  m_unique = m_none ? StringC() : rows->GetUniqueStr();
  return AddDialog(0, std::make_unique<RowsDialogC>(m_box)) && SetActiveDialog(0) ? GetActiveDialog() : nullptr;
}

void ListPageC::OnActiveDialogClosed(int, int result) {
  ListIteratorC* rows = m_box.GetListIterator();
  if (result == EC_KEY_CONT || !rows) return;
  if (!m_none && !rows->IsEmpty()) rows->SearchUnique(m_unique);
  rows->SelectNone(m_none);
}
}
