#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"
#include "gui/ListCtrls.h"

namespace GUI {
class TableDialogC : public BaseDialogC {     // one list fills the dialog
 public: template<class T> T* SetTable(std::unique_ptr<T> table) { T* p = table.get();  TakeTable(std::move(table));  return p; }  ListCtrlBaseC* GetTable() const;    // SetTable before or in OnInitDialog
  void RefreshControls() override;            // draws the rows again, without reading them anew
  ~TableDialogC() override;
 private: void TakeTable(std::unique_ptr<ListCtrlBaseC>);  ListCtrlBaseC* m_table = nullptr; };
}
