#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"
#include "gui/ListCtrls.h"

namespace GUI {
class TableDialogC : public BaseDialogC {     // one list fills the dialog
 public: template<class T> T* SetTable(std::unique_ptr<T>) { VIREO_TODO(); }  ListCtrlBaseC* GetTable() const; };   // SetTable before or in OnInitDialog
}
