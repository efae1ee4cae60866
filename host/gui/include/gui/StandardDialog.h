#pragma once
#include "base/Std.h"
#include "gui/Layout.h"
#include "gui/Validation.h"

namespace GUI {
// A column of lines: the usual page.
class StandardDialogC : public DialogC {
 public:
  // ---- Lines

  // At the end. Null in, null out.
  template <class T>
  T* AddCtrl(std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    return AddCtrl(Keep(std::move(ctrl))) ? p : nullptr;
  }

  template <class T>
  T* InsertBeforeCtrl(CtrlC* placed, std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    return InsertNew(placed, std::move(ctrl)) ? p : nullptr;
  }

  bool RemoveCtrl(CtrlC*);  // no longer placed, still owned
  bool DeleteCtrl(CtrlC*);  // placed or not; destroyed after the running notification

  // One frame around first to last.
  bool Group(CtrlC* first, CtrlC* last);
  bool Group(int firstId, int lastId);

  // ---- Lines that take turns at one place

  // Owned by the dialog, not placed yet.
  template <class T>
  T* KeepCtrl(std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    Keep(std::move(ctrl));
    return p;
  }

  bool AddCtrl(CtrlC* kept);
  bool InsertBeforeCtrl(CtrlC* placed, CtrlC* kept);
  // The kept one takes over place and group; values and focus stay with each control.
  bool ReplaceCtrl(CtrlC* placed, CtrlC* kept);

  // ---- Input

  // The first line that fails, or 0 and null. Closing never asks it: whoever takes the values does.
  virtual InputValidationC::ResultT ValidateInput(BaseCtrlC*& wrong);
  // For keys that take the values. False: a line lacks one, or holds a wrong one. The user is told and stands on that
  // line.
  bool ConfirmInput();

 private:
  CtrlC* Keep(std::unique_ptr<CtrlC>);
  bool InsertNew(CtrlC* placed, std::unique_ptr<CtrlC>);
  int m_groups = 0;
};
}
