#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"
#include "gui/ListCtrls.h"

namespace GUI {
// one list fills the dialog
class TableDialogC : public BaseDialogC {
 public:
  // SetTable before or in OnInitDialog
  template <class T>
  T* SetTable(std::unique_ptr<T> table) {
    T* p = table.get();
    TakeTable(std::move(table));
    return p;
  }

  ListCtrlBaseC* GetTable() const;
  void RefreshControls() override;  // draws the rows again, without reading them anew
  ~TableDialogC() override;

 private:
  void TakeTable(std::unique_ptr<ListCtrlBaseC>);
  ListCtrlBaseC* m_table = nullptr;
};
}
