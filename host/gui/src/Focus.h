#pragma once
#include "gui/Ctrl.h"

namespace GUI {
// What dialogs and the input need of the controls beneath them. A dialog with pages has no focus of its own: ask its
// active page.
class FocusC {
 public:
  static CtrlC* Get(const BaseDialogC&);  // the control that gets the keys, or null
  static bool First(
      BaseDialogC&);  // for a page that is shown: keeps the focus it has, else gives it to the first control
  // To the next reachable control, -1: the previous one; of several choices only to the chosen one. False at the ends.
  static bool Move(BaseDialogC&, int step);
  static bool OnKey(BaseDialogC&, Key);  // for the focused control; cursor keys that it does not want move the focus
  static bool RunInput(
      const CtrlC&, const std::function<bool()>&);  // as a turn; false: its page is not in front, or the host is busy
  static bool Act(CtrlC&, const ActionT&);          // Perform without a turn of its own, for code that runs in one
  static CtrlC* Find(const WidgetC& root, int id);  // first in the order of the tree, pages left out
  static bool IsReachable(const CtrlC&);
  static bool IsVisible(const WidgetC&);  // neither itself nor anything around it is hidden

  // Every control below the widget in order, hidden ones too; pages of a dialog with pages only on request. The visitor
  // ends the walk with true.
  template <class F>
  static bool Walk(const WidgetC& root, F&& visit, bool pages = false) {
    for (WidgetC* w = root.m_firstChild; w; w = w->m_next) {
      if (auto* ctrl = dynamic_cast<CtrlC*>(w); ctrl && visit(*ctrl)) return true;
      if (w->m_firstChild && (pages || !IsDialog(*w)) && Walk(*w, visit, pages)) return true;
    }
    return false;
  }

 private:
  friend class CtrlC;
  friend class BaseCtrlC;
  friend class WidgetC;
  static bool IsDialog(const WidgetC&);
  static bool Give(BaseDialogC&, CtrlC& to);
  static bool MoveAndChoose(BaseDialogC&, int step);
  static void Take(BaseDialogC&);  // releases the focus, without touching an edit
  static void Check(BaseDialogC&,
                    const WidgetC* without = nullptr);  // moves it on when its control cannot be reached any more
  static CtrlC* Next(const BaseDialogC&, const CtrlC* from, int step, const WidgetC* without = nullptr);
};

// While one lives, controls that are deleted stay in memory: their own event may still be running.
class KeepCtrlsC {
 public:
  KeepCtrlsC();
  ~KeepCtrlsC();
  static void Destroy(std::unique_ptr<WidgetC>);  // at once, or when the outermost one ends
};
}
