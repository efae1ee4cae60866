#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
// free arrangement, for the dialogs that are not simple columns of lines
class LayoutC : public WidgetC {
 public:
  // 0 stack of parts, 1 side by side, 3 lines below each other, 4 same, scrolling, 5 one child fills
  explicit LayoutC(int kind);

  template <class T>
  T* Add(std::unique_ptr<T> part) {
    T* p = part.get();
    return p && Place(Own(std::move(part))) ? p : nullptr;
  }

  // removed parts are kept; Clear destroys all
  bool InsertBefore(WidgetC* placed, WidgetC* kept);
  bool Remove(WidgetC*);
  void Clear();
  int GetKind() const;
  ~LayoutC() override;

 private:
  int m_kind;
};

// a dialog with a layout of its choice; about 12 dialogs use it directly
class DialogC : public BaseDialogC {
 public:
  ~DialogC() override;

  template <class T>
  T* SetLayout(std::unique_ptr<T> layout) {
    T* p = layout.get();
    TakeLayout(std::move(layout));
    return p;
  }

  LayoutC* GetLayout();
  // first in tree order; null when absent or of another class
  CtrlC* GetCtrl(int id) const;

  template <class T>
  T* GetCtrlAs(int id) const {
    return dynamic_cast<T*>(GetCtrl(id));
  }

  // 0 when none
  bool SetChildFocus(int id);
  int GetFocusedId() const;

 private:
  void TakeLayout(std::unique_ptr<LayoutC>);
  LayoutC* m_layout = nullptr;
};
}
