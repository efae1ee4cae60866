#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"
#include "gui/ListCtrls.h"

namespace GUI {
// A page that one list fills.
class TableDialogC : public BaseDialogC {
 public:
  ~TableDialogC() override;

  // Before or in OnInitDialog.
  template <class T>
  T* SetTable(std::unique_ptr<T> table) {
    T* p = table.get();
    TakeTable(std::move(table));
    return p;
  }

  ListCtrlBaseC* GetTable() const;
  void RefreshControls() override;  // draws the rows again, without reading them anew
  void OnShow() override;           // the same: an app in front may have changed what they show

 private:
  void TakeTable(std::unique_ptr<ListCtrlBaseC>);
  void DrawRows();
  ListCtrlBaseC* m_table = nullptr;
};
}
