#pragma once
#include "base/Std.h"
#include "gui/BaseDialog.h"

namespace GUI {
// Arranges its parts: for dialogs that are no simple column of lines.
class LayoutC : public WidgetC {
 public:
  // 0 stack of parts, 1 side by side, 3 lines below each other, 4 same, scrolling, 5 one child fills
  explicit LayoutC(int kind);
  ~LayoutC() override;
  int GetKind() const;

  template <class T>
  T* Add(std::unique_ptr<T> part) {
    T* p = part.get();
    return p && Place(Own(std::move(part))) ? p : nullptr;
  }

  bool Remove(WidgetC*);  // it stays owned
  void Clear();           // destroys all

 private:
  int m_kind;
};

// A dialog with a layout of its choice. StandardDialogC is the column of lines that most pages want.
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

  CtrlC* GetCtrl(int id) const;  // first in tree order; null when absent

  // Null when absent or of another class.
  template <class T>
  T* GetCtrlAs(int id) const {
    return dynamic_cast<T*>(GetCtrl(id));
  }

  bool SetChildFocus(int id);
  int GetFocusedId() const;  // 0 when none

 private:
  void TakeLayout(std::unique_ptr<LayoutC>);
  LayoutC* m_layout = nullptr;
};
}
