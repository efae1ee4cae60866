#pragma once
#include "base/Std.h"
#include "gui/Layout.h"
#include "gui/Validation.h"

namespace GUI {
// a column of lines: 300 uses, every app
class StandardDialogC : public DialogC {
 public:
  // at the end. Null pointer in, null out
  template <class T>
  T* AddCtrl(std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    return AddCtrl(Keep(std::move(ctrl))) ? p : nullptr;
  }

  // owned by the dialog, not placed: the twins for ReplaceCtrl
  template <class T>
  T* KeepCtrl(std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    Keep(std::move(ctrl));
    return p;
  }

  bool AddCtrl(CtrlC* kept);

  template <class T>
  T* InsertBeforeCtrl(CtrlC* placed, std::unique_ptr<T> ctrl) {
    T* p = ctrl.get();
    return InsertNew(placed, std::move(ctrl)) ? p : nullptr;
  }

  bool InsertBeforeCtrl(CtrlC* placed, CtrlC* kept);
  // outgoing first. Takes over place and group; values and focus stay with each control
  bool ReplaceCtrl(CtrlC* placed, CtrlC* kept);
  bool RemoveCtrl(CtrlC*);  // no longer placed, still owned
  bool DeleteCtrl(CtrlC*);  // placed or not; destroyed after the running notification
  // one frame around first..last
  bool Group(CtrlC* first, CtrlC* last);
  bool Group(int firstId, int lastId);
  virtual InputValidationC::ResultT ValidateInput(BaseCtrlC*& wrong);  // first line that fails, or 0 and null
  // For keys that take the values. False: a line lacks one, or holds a wrong one. The user is told and stands on that
  // line.
  bool ConfirmInput();

 private:
  CtrlC* Keep(std::unique_ptr<CtrlC>);
  bool InsertNew(CtrlC* placed, std::unique_ptr<CtrlC>);
  int m_groups = 0;
};
}
