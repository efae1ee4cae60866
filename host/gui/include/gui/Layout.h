#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
class LayoutC : public WidgetC {              // free arrangement, for the dialogs that are not simple columns of lines
 public:
  explicit LayoutC(int kind);                 // 0 stack of parts, 1 side by side, 3 lines below each other, 4 same, scrolling, 5 one child fills
  template<class T> T* Add(std::unique_ptr<T>) { VIREO_TODO(); }  bool InsertBefore(WidgetC* placed, WidgetC* kept);  bool Remove(WidgetC*);  void Clear();
};
class DialogC : public BaseDialogC {          // a dialog with a layout of its choice; about 12 dialogs use it directly
 public: template<class T> T* SetLayout(std::unique_ptr<T>) { VIREO_TODO(); }  LayoutC* GetLayout();
         CtrlC* GetCtrl(int id) const;  template<class T> T* GetCtrlAs(int id) const { VIREO_TODO(); }    // first in tree order; null when absent or of another class
         bool SetChildFocus(int id);  int GetFocusedId() const; };                       // 0 when none
}
