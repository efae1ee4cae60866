#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
class LayoutC : public WidgetC {              // free arrangement, for the dialogs that are not simple columns of lines
 public:
  explicit LayoutC(int kind);                 // 0 stack of parts, 1 side by side, 3 lines below each other, 4 same, scrolling, 5 one child fills
  template<class T> T* Add(std::unique_ptr<T> part) { T* p = part.get();  return p && Place(Own(std::move(part))) ? p : nullptr; }
  bool InsertBefore(WidgetC* placed, WidgetC* kept);  bool Remove(WidgetC*);  void Clear();                 // removed parts are kept; Clear destroys all
  int GetKind() const;  ~LayoutC() override;
 private: int m_kind;
};
class DialogC : public BaseDialogC {          // a dialog with a layout of its choice; about 12 dialogs use it directly
 public: ~DialogC() override;
         template<class T> T* SetLayout(std::unique_ptr<T> layout) { T* p = layout.get();  TakeLayout(std::move(layout));  return p; }  LayoutC* GetLayout();
         CtrlC* GetCtrl(int id) const;  template<class T> T* GetCtrlAs(int id) const { return dynamic_cast<T*>(GetCtrl(id)); }    // first in tree order; null when absent or of another class
         bool SetChildFocus(int id);  int GetFocusedId() const;                          // 0 when none
 private: void TakeLayout(std::unique_ptr<LayoutC>);  LayoutC* m_layout = nullptr; };
}
